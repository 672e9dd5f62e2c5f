"""The files that exchange-dxf.keys leaves in the folder given."""
import math
import pathlib
import re
import sys

from readers import LandXml, read_dxf

folder = pathlib.Path(sys.argv[1])
assert sorted(file.name for file in folder.iterdir()) == ["Office.dxf", "Office.xml", "Park.dxf"]


def entities(name):
    """To a centimetre: the simulated angles jitter."""
    return [re.sub(r"-?\d+\.\d+", lambda number: f"{round(float(number[0]), 2) + 0.0:g}", line)
            for line in read_dxf(folder / name)]


park, office = entities("Park.dxf"), entities("Office.dxf")
assert "[POINT_ID] 1 TEXT '2' RIGHT -0.1 30.1 0" in park, park
for expected in ("[TREE] POINT 0 30 0", "[KERB] 0 Solid_Line POLYLINE 8", "LINE 25 0 0 > 14.14 -14.14 0",
                 "LINE 14.14 -14.14 0 > 0 -15 0"):
    assert park.count(expected) == 1 and office.count(expected) == 2, (expected, park, office)

assert any(line.endswith("POINT 0 30.05 0") for line in office), office
document = LandXml(folder / "Office.xml")
assert document.recompute_targets(tolerance=0.001) == 1
assert math.dist(document.place("//CgPoint[@name = //TargetPoint/@pntRef]"), (30.05, 0, 0)) < 0.001
assert document.value("count(//PlanFeature/CoordGeom/Line)") == "4"
