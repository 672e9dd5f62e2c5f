"""The files that field-book.keys leaves in the folder given say what the field book says."""
import math
import pathlib
import re
import sys

from readers import LandXml, read_dxf

folder = pathlib.Path(sys.argv[1])
# Name, code, and the corners: point id, east, north
LINES = {"LINE1": ("KERB", [("5", 0, 30), ("6", 0, 50)]), "LINE2": ("KERB", [("8", 30, 0), ("9", 40, 0)]),
         "LINE3": ("WALL", [("10", 0, -30), ("11", 0, -70)])}
LAWN = [("12", 100, 0), ("13", 200, 0), ("14", 200, 50), ("15", 100, 50)]
TREES = {"2": None, "3": "Oak", "4": "Spruce"}

document = LandXml(folder / "Street.xml")


def check(feature, code, sides):
    assert document.value(f"{feature}/Feature/Property[@label = 'code']/@value") == code, (feature, code)
    assert document.value(f"count({feature}//Line)") == str(len(sides)), feature
    for number, side in enumerate(sides, 1):
        for end, (point, east, north) in zip(("Start", "End"), side):
            corner = f"{feature}//Line[{number}]/{end}"
            assert document.value(f"{corner}/@pntRef") == point, (feature, number, end)
            assert math.dist(document.place(corner)[:2], (north, east)) < 0.001, (feature, number, end)


assert document.value("count(//PlanFeature)") == "3" and document.value("count(//Parcel)") == "1"
for name, (code, corners) in LINES.items():
    check(f"//PlanFeature[@name = '{name}']", code, [corners])
check("//Parcel", "LAWN", list(zip(LAWN, LAWN[1:] + LAWN[:1])))
assert abs(float(document.value("//Parcel/@area")) - 5000) < 0.1

assert document.value("count(//CgPoint[@name = '7'])") == "0", "deleted"
coded = "//CgPoints[CgPoint[@name = '{}']]/Feature[@code = 'pointCode']"
assert document.value("count(//CgPoint[@code != 'TREE'])") == "0"
for tree, species in TREES.items():
    assert document.value(f"{coded.format(tree)}/Property[@label = 'code']/@value") == "TREE", tree
    if species:
        assert document.value(f"{coded.format(tree)}/Property[@label = 'Species']/@value") == species, tree

drawn = [re.sub(r"-?\d+\.\d+", lambda number: f"{round(float(number[0]), 2) + 0.0:g}", line)
         for line in read_dxf(folder / "Street.dxf") if line.startswith("LINE")]
sides = [corners for _, corners in LINES.values()] + list(zip(LAWN, LAWN[1:] + LAWN[:1]))
assert drawn == [f"LINE {a[1]} {a[2]} 0 > {b[1]} {b[2]} 0" for a, b in sides], drawn
