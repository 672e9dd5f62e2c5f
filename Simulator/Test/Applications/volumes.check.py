"""The drawings and the log file that volumes.keys leaves in the folder given."""
import pathlib
import re
import sys

import ezdxf

folder = pathlib.Path(sys.argv[1])
assert sorted(file.name for file in folder.iterdir()) == ["Feet.DXF", "Gravel.dxf", "Volumes.txt"]

for name, unit, number in (("Gravel.dxf", 1, 6), ("Feet.DXF", 0.3048, 2)):
    drawing = ezdxf.readfile(folder / name)
    assert drawing.units == number, name
    faces = [face.dxf for face in drawing.modelspace()]
    assert [(face.dxftype, face.layer) for face in faces] == [("3DFACE", "Triangulation")] * 4
    area = sum((face.vtx1 - face.vtx0).cross(face.vtx2 - face.vtx0).z / 2 for face in faces) * unit**2
    top = max(corner.z for face in faces for corner in (face.vtx0, face.vtx1, face.vtx2)) * unit
    assert abs(area - 100) < 0.01 and abs(top - 2) < 0.001, (name, area, top)

log = (folder / "Volumes.txt").read_text()


def values(key):
    return re.findall(rf"^{key} = (.*?)\r?$", log, re.MULTILINE)


assert values("No Triangles") == ["4", "4"], log
assert values("Method") == ["Stockpile", "Surface to Height", "Surface to Height", "Surface to Point"], log
assert values("Ref Point ID") == ["G5"], log
for key, expected in (("Volume Total", [100, 0, 100, -200]), ("Volume Fill", [0, 29.63, 100, 0]),
                      ("Volume Cut", [0, -29.63, 0, -200])):
    assert all(abs(float(a.split()[0]) - b) < 0.02 for a, b in zip(values(key), expected, strict=True)), (key, log)
