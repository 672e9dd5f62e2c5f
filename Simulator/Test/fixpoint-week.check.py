"""The files that fixpoint-week.keys leaves in the folder given: each point lies where it really is, to a millimetre."""
import math
import pathlib
import sys

from readers import LandXml, read_dxf

folder = pathlib.Path(sys.argv[1])


def seen(azimuth, distance):
    """From Monday's station, in gon"""
    return distance * math.sin(azimuth * math.pi / 200), distance * math.cos(azimuth * math.pi / 200), 0


# East, north, height. The fixpoints are those of the office, and W5 was led into its grid by PROJ's cct.
FIXPOINTS = {"1": (1650.3095, 5044.5577, 452.0084), "2": (2041.4123, 5551.1646, 482.0157)}
PLACES = FIXPOINTS | {"3": (2398.0189, 4935.4343, 421.9901), "4": (1910.2594, 4468.8435, 466.9859),
                      "W5": (2066.0772, 5173.2070, 444.5039), "1_1": (0, 0, 0), "11": seen(30, 25), "12": seen(150, 40),
                      "A": (1700, 5000, 450), "B": (1740, 5000, 450), "C": (1748, 5030, 450), "D": (1700, 5030, 450),
                      "E": (1690, 5015, 450)}
PARCEL = [PLACES[corner][:2] for corner in "ABCD"]

lines = read_dxf(folder / "Week.dxf")
drawn = [[float(number) for number in line.split("POINT ")[1].split()] for line in lines if "] POINT " in line]
document = LandXml(folder / "Week.xml")
for point, place in PLACES.items():
    assert any(math.dist(place, found) < 0.001 for found in drawn), (point, place, drawn)
    role = "[@role = 'control point']" if point in FIXPOINTS else ""
    north, east, height = document.place(f"//CgPoint[@oID = '{point}']{role}")
    assert math.dist(place, (east, north, height)) < 0.001, (point, east, north, height)

sides = [[tuple(map(float, end.split()[:2])) for end in line[5:].split(" > ")] for line in lines if line[:5] == "LINE "]
assert len(sides) == len(PARCEL), sides
for corner, following in zip(PARCEL, PARCEL[1:] + PARCEL[:1]):
    assert any(math.dist(corner, a) < 0.001 and math.dist(following, b) < 0.001 for a, b in sides), (corner, sides)
area = abs(sum(a[0] * b[1] - b[0] * a[1] for a, b in zip(PARCEL, PARCEL[1:] + PARCEL[:1]))) / 2
assert abs(float(document.value("//Parcel/@area")) - area) < 0.01, area
