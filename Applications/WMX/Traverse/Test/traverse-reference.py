#!/usr/bin/env python3
"""Writes Reference.h: observations of two traverses, made from chosen coordinates with known errors, and what a
surveyor computes from them by hand. It shares nothing with the application.

usage: traverse-reference.py > Reference.h
"""
from math import atan2, cos, hypot, pi, sin, sqrt

GON = pi / 200
RADIUS, REFRACTION, SCALE = 6378137, 0.13, 1.0004

# North, east, height. The legs from A to E lie in all four quadrants; X is almost in line with A, seen from B.
TRUE = {"R": (2100, 950, 102), "A": (2000, 1000, 100), "B": (2080, 1110, 104), "C": (1990, 1190, 98),
        "D": (1900, 1120, 101.5), "E": (1960, 1040, 123), "F": (1850, 900, 110), "X": (2040, 1055, 103),
        "S1": (2100, 1130, 105), "S2": (1950, 1020, 121)}
INSTRUMENT = {"A": 1.5, "B": 1.625, "C": 1.375, "D": 1.75, "E": 1.25, "R": 1.5625}
REFLECTOR = {"R": 2.0, "A": 1.125, "B": 1.25, "C": 2.125, "D": 1.5, "E": 1.875, "F": 0.0, "X": 1.0, "S1": 2.5,
             "S2": 0.5}


def azimuth(a, b):
    return atan2(b[1] - a[1], b[0] - a[0]) % (2 * pi)


def signed(angle):
    return (angle + pi) % (2 * pi) - pi


def reduce(slope, zenith):
    """Grid distance, and height from axis to reflector"""
    flat, up = slope * sin(zenith), slope * cos(zenith)
    flat -= (1 - REFRACTION / 2) / RADIUS * flat * up
    return flat * SCALE, up + (1 - REFRACTION) / (2 * RADIUS) * flat ** 2


def sight(station, target):
    """The true reading in face I, on a circle whose zero lies at 123 gon"""
    a, b = TRUE[station], TRUE[target]
    grid, rise = hypot(b[0] - a[0], b[1] - a[1]), b[2] + REFLECTOR[target] - a[2] - INSTRUMENT[station]
    flat, up = grid, rise
    for _ in range(9):
        got = reduce(hypot(flat, up), atan2(flat, up))
        flat, up = flat + grid - got[0], up + rise - got[1]
    return (azimuth(a, b) - 123 * GON) % (2 * pi), atan2(flat, up), hypot(flat, up)


def face2(reading):
    return (reading[0] + pi) % (2 * pi), 2 * pi - reading[1], reading[2]


def observe(station, target, errors):
    """Two sets in both faces, with a collimation and an index error that cancel"""
    hz, v, slope = sight(station, target)
    readings = []
    for number in range(2):
        seed = (ord(station) * 7 + ord(target) * 3 + number * 5) % 11 - 4 if errors else 0
        hz_error = (0.9 - 2 * number) * 0.001 * GON if target == "X" and errors else seed * 0.0012 * GON
        if target == "X" and errors:
            hz_error += ((ord(station) * 7 + ord("A") * 3 + number * 5) % 11 - 4) * 0.0012 * GON
        one = (hz + hz_error, v + seed * 0.0011 * GON, slope + seed * 0.003)
        readings.append(((one[0] + 0.002 * GON) % (2 * pi), one[1] + 0.003 * GON, one[2] + 0.001))
        readings.append(face2((one[0] - 0.002 * GON, one[1] - 0.003 * GON, one[2] - 0.001)))
    return readings


def pair_means(readings):
    return [(one[0] + signed(two[0] - pi - one[0]) / 2, (one[1] + 2 * pi - two[1]) / 2, (one[2] + two[2]) / 2)
            for one, two in zip(readings[::2], readings[1::2])]


def means(backsight, readings):
    """Arc from the backsight, zenith angle and slope distance; the standard deviation of the mean arc"""
    sets = pair_means(readings)
    arcs = [one[0] - back[0] for one, back in zip(sets, pair_means(backsight))]
    arcs = [arcs[0] + signed(arc - arcs[0]) for arc in arcs]
    arc = sum(arcs) / len(arcs)
    deviation = sqrt(sum((a - arc) ** 2 for a in arcs) / (len(arcs) - 1) / len(arcs))
    return arc % (2 * pi), sum(s[1] for s in sets) / len(sets), sum(s[2] for s in sets) / len(sets), deviation


class Traverse:
    def __init__(self, route, closes_angle_on, others, side_shots, errors=True):
        """route: backsight, stations, closing point"""
        self.route, self.angle_point, self.side_shots = route, closes_angle_on, side_shots
        self.stations = []
        points = route + ([closes_angle_on] if closes_angle_on else [])
        for back, at, fore in zip(points, points[1:], points[2:]):
            targets = [back, fore] + others.get(at, [])
            self.stations.append((at, {t: observe(at, t, errors) for t in targets}))

    def leg(self, index, target):
        at, readings = self.stations[index]
        arc, zenith, slope, _ = means(next(iter(readings.values())), readings[target])
        length, up = reduce(slope, zenith)
        return arc, length, up + INSTRUMENT[at] - REFLECTOR[target]

    def side_leg(self, index, target):
        at, readings = self.stations[index]
        hz, zenith, slope = sight(at, target)
        length, up = reduce(slope, zenith)
        return hz - next(iter(readings.values()))[0][0], length, up + INSTRUMENT[at] - REFLECTOR[target]

    def run(self, angle_correction):
        """The points from the start on, the lengths of the legs, and the angular misclosure"""
        points, lengths, back = [TRUE[self.route[1]]], [], azimuth(TRUE[self.route[1]], TRUE[self.route[0]])
        for index, target in enumerate(self.route[2:]):
            arc, length, up = self.leg(index, target)
            ahead = back + arc + angle_correction
            north, east, height = points[-1]
            points.append((north + length * cos(ahead), east + length * sin(ahead), height + up))
            lengths.append(length)
            back = ahead + pi
        if not self.angle_point:
            return points, lengths, signed(back - azimuth(TRUE[self.route[1]], TRUE[self.route[0]]))
        ahead = back + self.leg(-1, self.angle_point)[0] + angle_correction
        return points, lengths, signed(ahead - azimuth(TRUE[self.route[-1]], TRUE[self.angle_point]))

    def misclosure(self):
        points, lengths, angle = self.run(0)
        return [a - b for a, b in zip(points[-1], TRUE[self.route[-1]])] + [angle, sum(lengths)]

    def adjust(self, balances, transit, height_by_length):
        points, lengths, _ = self.run(-self.run(0)[2] / len(self.stations) if balances else 0)
        error = [a - b for a, b in zip(points[-1], TRUE[self.route[-1]])]
        steps = [[abs(b[i] - a[i]) for a, b in zip(points, points[1:])] for i in range(2)]
        weights = (steps if transit else [lengths, lengths]) + [lengths if height_by_length else [1] * len(lengths)]
        points = [tuple(p[i] - error[i] * sum(weights[i][:n]) / sum(weights[i]) for i in range(3))
                  for n, p in enumerate(points)]
        adjusted = list(zip(self.route[2:], points[1:]))
        for index, (at, readings) in enumerate(self.stations):
            back = azimuth(points[index], points[index - 1] if index else TRUE[self.route[0]])
            legs = [(t, self.leg(index, t)) for t in list(readings)[2:]]
            legs += [(t, self.side_leg(index, t)) for t in self.side_shots.get(at, [])]
            north, east, height = points[index]
            adjusted += [(t, (north + length * cos(back + arc), east + length * sin(back + arc), height + up))
                         for t, (arc, length, up) in legs]
        return adjusted


def numbers(values, digits=10):
    return "{" + ", ".join(f"{v:.{digits}f}" for v in values) + "}"


def write_sights(name, traverse):
    print(f"inline const std::vector<SightsT> {name} = {{")
    for at, readings in traverse.stations:
        print(f"    {{{INSTRUMENT[at]}F, {{")
        for target, values in readings.items():
            print(f'        {{L"{target}", {REFLECTOR[target]}F, {{')
            for one, two in zip(values[::2], values[1::2]):
                print(f"            {numbers(one)}, {numbers(two)},")
            print("        }},")
        shots = [f'{{L"{t}", {REFLECTOR[t]}F, {{{numbers(face2(sight(at, t)) if t == "S1" else sight(at, t))}}}}}'
                 for t in traverse.side_shots.get(at, [])]
        print(f"    }}, {{{', '.join(shots)}}}}},")
    print("};")


def write_points(name, points):
    print(f"inline const PlacesT {name} = {{")
    for point, place in points:
        print(f'    {{L"{point}", {numbers(place, 5)}}},')
    print("};")


print('// Made by traverse-reference.py. Do not edit.\n#pragma once\n\n#include "Applications/WMX/Traverse/Test/TestTraverse.h"\n')
print("// clang-format off\nnamespace REFERENCE {")
print("using PlacesT = std::map<StringC, TRA::PointCoordC>;")
write_points("CHOSEN", TRUE.items())
LINE = (list("RABCDE"), "F", {"B": ["X"]}, {"B": ["S1"], "E": ["S2"]})
line, loop = Traverse(*LINE), Traverse(list("RABRA"), None, {}, {})
write_sights("WITHOUT_ERRORS", Traverse(*LINE, errors=False))
write_sights("LINE", line)
write_sights("LOOP", loop)
print("// Arc, zenith angle, slope distance, standard deviation of the arc")
at_b = line.stations[1][1]
print(f"inline constexpr double MEANS_B_X[] = {numbers(means(at_b['A'], at_b['X']))};")
print("// North, east, height, angle; total distance")
print(f"inline constexpr double LINE_MISCLOSURE[] = {numbers(line.misclosure())};")
print(f"inline constexpr double LOOP_MISCLOSURE[] = {numbers(loop.misclosure())};")
write_points("LINE_BALANCED_COMPASS_EQUAL", line.adjust(True, False, False))
write_points("LINE_TRANSIT_BY_LENGTH", line.adjust(False, True, True))
write_points("LOOP_BALANCED_TRANSIT_EQUAL", loop.adjust(True, True, False))
print("} // namespace REFERENCE")
