"""The document that gnss-landxml.keys leaves in the folder given."""
import math
import pathlib
import sys

from readers import LandXml


def cartesian(latitude, longitude, height):
    """On WGS84"""
    a, f = 6378137, 1 / 298.257223563
    phi, lam = math.radians(latitude), math.radians(longitude)
    normal = a / math.sqrt(1 - f * (2 - f) * math.sin(phi) ** 2)
    return ((normal + height) * math.cos(phi) * math.cos(lam), (normal + height) * math.cos(phi) * math.sin(lam),
            (normal * (1 - f) ** 2 + height) * math.sin(phi))


document = LandXml(*pathlib.Path(sys.argv[1]).glob("*.xml"))
HEIGHT = 1.5  # of the antenna
base = cartesian(47.4, 9.6, 452.1 - HEIGHT)
for name, *antenna in ("G1", 47.401, 9.601, 460), ("G2", 47.399, 9.602, 441.7):
    setup = f"//GPSSetup[@stationName = '{name}']"
    assert float(document.value(f"{setup}/@antennaHeight")) == HEIGHT
    assert document.value(f"//GPSReceiverDetails/@id = {setup}/@GPSReceiverDetailsID") == "true"
    vector = f"//GPSVector[@setupID_B = {setup}/@id]"
    assert document.value(f"//GPSSetup[@id = {vector}/@setupID_A]/@stationName") == "BASE"
    place = cartesian(*antenna[:2], antenna[2] - HEIGHT)
    measured = [float(document.value(f"{vector}/@{axis}")) for axis in ("dX", "dY", "dZ")]
    assert math.dist(measured, [b - a for a, b in zip(base, place)]) < 0.001, (name, measured)
