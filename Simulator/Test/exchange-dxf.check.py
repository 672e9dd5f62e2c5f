"""The drawing that exchange-dxf.keys leaves in the folder given."""
import pathlib
import re
import sys

from readers import read_dxf

folder = pathlib.Path(sys.argv[1])
assert [file.name for file in folder.iterdir()] == ["Park.dxf"]
lines = read_dxf(folder / "Park.dxf")
print("\n".join(lines))

# To a centimetre: the simulated angles jitter.
found = [re.sub(r"-?\d+\.\d+", lambda number: f"{round(float(number[0]), 2) + 0.0:g}", line) for line in lines]
for expected in ("[TREE] POINT 0 30 0", "[POINT_ID] 1 TEXT '2' RIGHT -0.1 30.1 0", "[KERB] POINT 25 0 0",
                 "[KERB] 0 Solid_Line POLYLINE 8", "LINE 25 0 0 > 14.14 -14.14 0", "LINE 14.14 -14.14 0 > 0 -15 0"):
    assert expected in found, expected
