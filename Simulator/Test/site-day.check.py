"""The files that site-day.keys leaves in the folder given: both hold what was staked and measured, to a millimetre."""
import math
import pathlib
import sys

from readers import LandXml, read_dxf

folder = pathlib.Path(sys.argv[1])
# East, north, height. Seen from the station, the pegs stand too far: that of the crossing X, which is 36.401 m away, and
# K0 at 18.028 m by 10 mm, K10 at 26.926 m by 5 mm.
PLACES = {"ST1": (500, 300, 100), "X": (510, 335, 100), "PEG": (510.0027, 335.0096, 100),
          "K0": (515.0083, 289.9945, 99.5), "K10": (525.0046, 289.9981, 99.5), "G1": (470, 260, 99),
          "G2": (480, 260, 99), "G3": (480, 270, 99), "G4": (470, 270, 99), "G5": (475, 265, 102)}

lines = read_dxf(folder / "Site.dxf")
drawn = [[float(number) for number in line.split("POINT ")[1].split()] for line in lines if "] POINT " in line]
document = LandXml(folder / "Site.xml")
for point, place in PLACES.items():
    assert any(math.dist(place, found) < 0.001 for found in drawn), (point, place, drawn)
    north, east, height = document.place(f"//CgPoint[@oID = '{point}']")
    assert math.dist(place, (east, north, height)) < 0.001, (point, east, north, height)
    assert document.value(f"count(//CgPoint[@oID = '{point}'])") == "1", point

# Three targets of the resection, three pegs and the five points of the heap
assert document.recompute_targets(tolerance=0.002) == 11
assert "LINE 515 290 99.5 > 545 290 99.5" in lines, lines
