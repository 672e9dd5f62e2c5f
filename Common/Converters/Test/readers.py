#!/usr/bin/python3
"""What readers made elsewhere find in exported files: ezdxf and ogrinfo in DXF, xmllint in LandXML.

usage: readers.py FILE ...

Prints the entities of a drawing, or how many observations of a LandXML document give their target. Whatever a reader
finds wrong ends the program with an error.
"""
import math
import pathlib
import re
import subprocess
import sys


def run(*command, text=None):
    done = subprocess.run(command, input=text, capture_output=True, encoding="utf-8", errors="replace")
    assert done.returncode == 0 and not done.stderr, f"{command}: {done.stderr}"
    return done.stdout


def numbers(*values):
    """To 0.1 mm"""
    return " ".join(f"{round(value, 4) + 0.0:.4f}".rstrip("0").rstrip(".") for value in values)


def sweep(arc):
    return (arc.dxf.end_angle - arc.dxf.start_angle) % 360


def pieces(entity):
    return list(entity.virtual_entities()) if entity.dxftype() == "POLYLINE" else [entity]


def arc_length(arc):
    """In plan"""
    if arc.dxf.extrusion.z == 1:
        return math.radians(sweep(arc)) * arc.dxf.radius
    points = [point.vec2 for point in arc.vertices(arc.angles(2000))]
    return sum(map(math.dist, points, points[1:]))


def plan_length(entity):
    return sum(arc_length(piece) if piece.dxftype() == "ARC" else (piece.dxf.end - piece.dxf.start).magnitude_xy
               for piece in pieces(entity) if piece.dxftype() in ("ARC", "LINE"))


def compare_with_ogr(path, entities):
    listing = run("ogrinfo", "-ro", "-q", "--config", "OGR_ARC_STEPSIZE", "0.05", "--config", "DXF_INLINE_BLOCKS",
                  "FALSE", str(path), "entities")
    features = listing.split("OGRFeature(")[1:]
    assert len(features) == len(entities), f"{path}: ogrinfo has {len(features)} features, ezdxf {len(entities)}"
    for feature, entity in zip(features, entities):
        assert f"Layer (String) = {entity.dxf.layer}\n" in feature, feature
        shape = re.search(r"^  (?:POINT|LINESTRING)[ Z]*\((.*)\)", feature, re.MULTILINE).group(1)
        points = [tuple(map(float, point.split()[:2])) for point in shape.split(",")]
        length = sum(map(math.dist, points, points[1:]))
        assert abs(length - plan_length(entity)) < 1e-4, f"{path}: {entity} is {length} long for ogrinfo"
        if entity.dxftype() == "ARC":
            assert min(math.dist(end, entity.start_point.vec2) for end in (points[0], points[-1])) < 1e-4, feature
        if entity.dxftype() in ("POINT", "INSERT"):
            place = entity.dxf.location if entity.dxftype() == "POINT" else entity.dxf.insert
            assert math.dist(points[0], place.vec2) < 1e-4, feature


def describe_piece(piece):
    """An arc counter-clockwise: start, middle, end"""
    if piece.dxftype() == "LINE":
        return f"LINE {numbers(*piece.dxf.start)} > {numbers(*piece.dxf.end)}"
    angles = [piece.dxf.start_angle + part * sweep(piece) for part in (0, 0.5, 1)]
    return "ARC " + " > ".join(numbers(*point) for point in piece.vertices(angles))


def describe(entity):
    dxf, kind = entity.dxf, entity.dxftype()
    if kind == "POINT":
        return [f"[{dxf.layer}] POINT {numbers(*dxf.location)}"]
    if kind == "INSERT":
        return [f"[{dxf.layer}] INSERT {dxf.name} {numbers(*dxf.insert)}"]
    if kind == "TEXT":
        align, place, _ = entity.get_placement()
        return [f"[{dxf.layer}] {dxf.color} TEXT '{entity.plain_text()}' {align.name} {numbers(*place)}"]
    head = f"[{dxf.layer}] {dxf.color} {dxf.linetype} "
    if kind == "POLYLINE":
        return [f"{head}POLYLINE {dxf.flags}"] + [describe_piece(piece) for piece in pieces(entity)
                                                  if plan_length(piece) > 0]
    return [head + describe_piece(entity)]


def read_dxf(path):
    """One line for each symbol, entity and piece of a polyline"""
    import ezdxf
    drawing = ezdxf.readfile(str(path))
    audit = drawing.audit()
    assert not audit.errors and not audit.fixes, [finding.message for finding in audit.errors + audit.fixes]
    entities = list(drawing.modelspace())
    compare_with_ogr(path, entities)
    lines = [f"BLOCK {block.name} " + "".join(entity.dxftype()[0] for entity in block)
             for block in drawing.blocks if block.name[0] not in "*$_"]
    return lines + [line for entity in entities for line in describe(entity)]


class LandXml:
    """A document that is well-formed, with unique names and ids, and whose references all lead somewhere"""

    def __init__(self, path):
        run("xmllint", "--noout", str(path))
        # Without its namespace, which the XPath of xmllint cannot name
        self.text = pathlib.Path(path).read_text(encoding="utf-8").replace(" xmlns=", " namespace=", 1)
        for faulty in ("//@pntRef[not(. = //CgPoint/@name)]",
                       "//Property[@label='pntRef'][not(@value = //CgPoint/@name)]",
                       "//@setupID[not(. = //InstrumentSetup/@id)]",
                       "(//@setupID_A | //@setupID_B)[not(. = //GPSSetup/@id)]",
                       "//@instrumentDetailsID[not(. = //InstrumentDetails/@id)]",
                       "//@GPSReceiverDetailsID[not(. = //GPSReceiverDetails/@id)]",
                       "//CgPoint[@name = preceding::CgPoint/@name]", "//*[@id = preceding::*/@id]"):
            assert self.value(f"count({faulty})") == "0", f"{path}: {faulty}"

    def value(self, xpath):
        return run("xmllint", "--xpath", f"string({xpath})", "-", text=self.text).rstrip("\n")

    def place(self, xpath):
        """North, east, height"""
        return [float(number) for number in self.value(xpath).split()]

    def radians(self, text):
        unit = self.value("//@angularUnit")
        if unit != "decimal dd.mm.ss":
            return float(text) * {"radians": 1, "grads": math.pi / 200, "decimal degrees": math.pi / 180}[unit]
        sign, degrees, minutes, seconds, fraction = re.fullmatch(r"(-?)(\d+)\.([0-5]\d)([0-5]\d)(\d*)", text).groups()
        return math.radians(int(degrees) + int(minutes) / 60 + float(f"{seconds}.{fraction}") / 3600) * (-1 if sign else 1)

    def recompute_targets(self, tolerance=1e-4):
        """Every observation with a distance must lead from its station to its target. Answers how many there are."""
        observations = "//RawObservation[@slopeDistance][TargetPoint != '']"
        count = int(self.value(f"count({observations})"))
        for number in range(1, count + 1):
            this = f"({observations})[{number}]"
            names = ("@horizAngle", "../@orientationAzimuth", "@zenithAngle", "@slopeDistance", "../@instrumentHeight",
                     "@targetHeight")
            values = self.value("concat(" + ", ' ', ".join(f"{this}/{name}" for name in names) + ")").split()
            direction, orientation, zenith = map(self.radians, values[:3])
            slope, instrument, reflector = map(float, values[3:])
            level = slope * math.sin(zenith)
            way = (level * math.cos(direction + orientation), level * math.sin(direction + orientation),
                   slope * math.cos(zenith) + instrument - reflector)
            station, target = self.place(f"{this}/../InstrumentPoint"), self.place(f"{this}/TargetPoint")
            assert all(abs(a + d - b) < tolerance for a, d, b in zip(station, way, target)), (station, way, target)
        return count


if __name__ == "__main__":
    for name in sys.argv[1:]:
        found = [f"{LandXml(name).recompute_targets()} targets"] if name.endswith(".xml") else read_dxf(name)
        sys.stdout.buffer.write("".join(line + "\n" for line in found).encode())
