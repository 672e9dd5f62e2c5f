"""The files that exchange-units.keys leaves in the folder given."""
import math
import pathlib
import sys

import ezdxf
from readers import LandXml, read_dxf

FROM, TO = (2000, 1000, 100), (2060, 1000, 100)
folder = pathlib.Path(sys.argv[1])


def is_curve(a, b):
    return min(max(math.dist(a, FROM), math.dist(b, TO)), max(math.dist(a, TO), math.dist(b, FROM))) < 1e-4


for name, unit, metres, curves in (("Sample Site.dxf", 6, 1, 1), ("In km.dxf", 7, 1000, 1), ("Twice.dxf", 7, 1000, 2)):
    read_dxf(folder / name)
    drawing = ezdxf.readfile(str(folder / name))
    assert drawing.units == unit, name
    arcs = drawing.modelspace().query("ARC")
    assert len(arcs) == curves, name
    for arc in arcs:
        ends = [[ordinate * metres for ordinate in end] for end in (arc.start_point, arc.end_point)]
        assert is_curve(*ends), (name, ends)

document = LandXml(folder / "Sample Site.xml")
north, east, height = (1000 * ordinate for ordinate in document.place("//Curve/Start"))
assert math.dist((east, north, height), FROM) < 1e-4, document.text
