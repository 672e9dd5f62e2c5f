#!/usr/bin/python3
"""Writes a drawing with ezdxf, each entity on a layer of its own, and prints what ezdxf says of them in the world.

usage: make-drawings.py VERSION FILE

A line for each entity: its layer, whether it is tilted, its length in plan, and x y z of places on it, the first being its start.
"""
import sys

import ezdxf
from ezdxf.math import Vec3

version, file = sys.argv[1:]
drawing = ezdxf.new(version)
drawing.blocks.new("TREE").add_line((0, 0), (1, 1))
space = drawing.modelspace()
X, Y = 512345.678, 5412345.678
BENDS = [(X, Y, -0.5), (X + 10, Y, 0), (X + 20, Y + 5, 2), (X + 25, Y + 9, 1), (X + 12, Y + 20, -3), (X + 6, Y + 20, 0.2)]

space.add_point((X, Y, 401.5))
space.add_line((X, Y, 1), (X - 30, Y + 40, 2))
space.add_polyline3d([(X, Y, 1), (X + 5, Y, 2), (X + 5, Y + 5, 4)], dxfattribs={"extrusion": (0, 0, -1)})
space.add_3dface([(0, 0, 1), (4, 0, 2), (4, 3, 3), (4, 3, 3)])
for normal in (0, 0, 1), (0, 0, -1), (0.3, -0.4, 0.8), (0.01, 0.01, -1), (1, 0, 0):
    plane = {"extrusion": Vec3(normal).normalize()}
    space.add_blockref("TREE", (X, Y, 7), dxfattribs=plane)
    space.add_circle((X, Y, 3), 5, dxfattribs=plane)
    for start, end in (0, 90), (0, 270), (350, 10), (200, 20):
        space.add_arc((X, Y, 3), 12, start, end, dxfattribs=plane)
    space.add_polyline2d(BENDS, format="xyb", close=True, dxfattribs={**plane, "elevation": (0, 0, 5)})
    if version != "R12":
        space.add_lwpolyline(BENDS, format="xyb", dxfattribs={**plane, "elevation": 5})


def places(piece, count):
    if piece.dxftype() == "LINE":
        return [piece.dxf.start, piece.dxf.end]
    start = piece.dxf.start_angle if piece.dxftype() == "ARC" else 0
    sweep = (piece.dxf.end_angle - start) % 360 if piece.dxftype() == "ARC" else 360
    return list(piece.vertices(start + sweep * i / count for i in range(count + 1)))


for number, entity in enumerate(space):
    kind, dxf = entity.dxftype(), entity.dxf
    dxf.layer = f"L{number}"
    if kind in ("POINT", "INSERT"):
        length, found = 0, [dxf.location if kind == "POINT" else entity.ocs().to_wcs(dxf.insert)]
    elif kind == "3DFACE":
        length, found = 12, entity.wcs_vertices()
    else:
        pieces = list(entity.virtual_entities()) if "POLYLINE" in kind else [entity]
        dense = [places(piece, 2000) for piece in pieces]
        length = sum((b - a).magnitude_xy for each in dense for a, b in zip(each, each[1:]))
        found = [place for piece in pieces for place in places(piece, 14)]
        if "POLYLINE" in kind and not (kind == "POLYLINE" and entity.is_3d_polyline):
            found.insert(0, entity.ocs().to_wcs((X, Y, 5)))
    is_tilted = kind != "INSERT" and Vec3(dxf.extrusion if dxf.is_supported("extrusion") else (0, 0, 1)).magnitude_xy > 0
    print(dxf.layer, int(is_tilted), length, *(ordinate for place in found for ordinate in place))
drawing.saveas(file)
