#!/usr/bin/env python3
"""Prints the expected values of ResectionTest.cpp and of the setup-resection key sequence.

It shares nothing with the instrument's code: plain least squares with numerical derivatives. Metres and gon.
"""
from math import atan2, cos, hypot, pi, sin, sqrt

GON = pi / 200
RADIUS, REFRACTION = 6378000, 0.13
INSTRUMENT_HEIGHT, ACCURACY = 1.55, 0.025
LEVEL_RANGE = 50  # nearer heights are no better

# East, north, height; Hz, V, slope distance, reflector height. They were made from a station at 600100, 4800200, 450
# with the circle turned by 70.484 gon, and errors of some millimetres.
TARGETS = {
    "A": ((600060, 4800280, 452.10), (300.0003, 98.4688, 89.4725, 1.60)),
    "B": ((600190, 4800245, 448.30), (399.9978, 101.0425, 100.6337, 1.60)),
    "C": ((600150, 4800110, 455.75), (97.2328, 96.0804, 103.1572, 2.15)),
    "D": ((600010, 4800150, 447.90), (197.2316, 101.2696, 102.9748, 1.60)),
}


def reduce(name, slope_error=0):
    (east, north, height), (hz, v, slope, reflector) = TARGETS[name]
    x, y = (slope + slope_error) * cos(v * GON), (slope + slope_error) * sin(v * GON)
    distance = y - (1 - REFRACTION / 2) / RADIUS * x * y
    rise = x + (1 - REFRACTION) / 2 / RADIUS * y * y + INSTRUMENT_HEIGHT - reflector
    return dict(name=name, e=east - 600000, n=north - 4800000, h=height, hz=hz * GON, d=distance, rise=rise,
                slope=slope + slope_error)


def invert(matrix):
    size = len(matrix)
    rows = [row[:] + [float(i == j) for j in range(size)] for i, row in enumerate(matrix)]
    for i in range(size):
        rows[i] = [value / rows[i][i] for value in rows[i]]
        for j in set(range(size)) - {i}:
            rows[j] = [a - rows[j][i] * b for a, b in zip(rows[j], rows[i])]
    return [row[size:] for row in rows]


def solve(residuals, free):
    """East, north, orientation and scale with their deviations; residuals(x) are divided by their own deviations."""
    x = [100, 200, 70.484 * GON, 1]
    for _ in range(20):
        v = residuals(x)
        moved = lambda k, step: residuals([value + step * (i == k) for i, value in enumerate(x)])
        columns = [[(a - b) / 2e-6 for a, b in zip(moved(k, 1e-6), moved(k, -1e-6))] for k in free]
        dot = lambda a, b: sum(p * q for p, q in zip(a, b))
        cofactors = invert([[dot(a, b) for b in columns] for a in columns])
        for k, row in zip(free, cofactors):
            x[k] -= dot(row, [dot(column, v) for column in columns])
    variance = dot(v, v) / (len(v) - len(free))
    deviations = dict(zip(free, (sqrt(variance * cofactors[i][i]) for i in range(len(free)))))
    return x, [deviations.get(k, 0) for k in range(4)]


def polar(t, x):
    turn = atan2(t["e"] - x[0], t["n"] - x[1]) - t["hz"] - x[2]
    return (turn + pi) % (2 * pi) - pi, hypot(t["e"] - x[0], t["n"] - x[1]) / x[3] - t["d"]


def grid(t, x):
    return (x[0] + x[3] * t["d"] * sin(t["hz"] + x[2]) - t["e"], x[1] + x[3] * t["d"] * cos(t["hz"] + x[2]) - t["n"])


def weighted(t, x):
    direction, distance = polar(t, x)
    return direction / hypot(4.712e-6, ACCURACY / t["d"]), distance / hypot(0.002 + 2e-6 * t["d"], ACCURACY)


def report(title, targets, model, free, exponent=2):
    x, s = solve(lambda x: [v for t in targets for v in model(t, x)], free)
    weights = [max(t["slope"], LEVEL_RANGE) ** -exponent for t in targets]
    heights = [t["h"] - t["rise"] for t in targets]
    height = sum(p * h for p, h in zip(weights, heights)) / sum(weights)
    s_height = sqrt(sum(p * (height - h) ** 2 for p, h in zip(weights, heights)) / (len(targets) - 1) / sum(weights))
    print(f"{title}\n  station {x[0] + 600000:.5f}, {x[1] + 4800000:.5f}, {height:.5f}, {x[2] / GON:.5f}, scale {x[3]:.7f}")
    print(f"  sigma {s[0]:.5f}, {s[1]:.5f}, {s_height:.5f}, {s[2] / GON:.5f}")
    for t, h in zip(targets, heights):
        (hz, distance), (east, north) = polar(t, x), grid(t, x)
        print(f"  {t['name']} {hz / GON:.5f}, {distance:.5f}, {height - h:.5f}, {east:.5f}, {north:.5f}")


ALL = [reduce(name) for name in TARGETS]
report("Resection", ALL, weighted, [0, 1, 2])
report("Resection with scale", ALL, weighted, [0, 1, 2, 3])
report("Resection with scale, distances 200 ppm short", [reduce(n, -2e-4 * TARGETS[n][1][2]) for n in TARGETS], weighted,
       [0, 1, 2, 3])
report("Resection without C", [t for t in ALL if t["name"] != "C"], weighted, [0, 1, 2])
report("Resection, distance to C 0.08 m long", [reduce(n, 0.08 * (n == "C")) for n in TARGETS], weighted, [0, 1, 2])
report("Helmert, heights by 1/D", ALL, grid, [0, 1, 2], exponent=1)
report("Orientation and height transfer", ALL, weighted, [2])

# A is the origin, B lies to the north.
a, b = ALL[:2]
seen = [t["d"] * complex(cos(t["hz"]), sin(t["hz"])) for t in (a, b)]
base = seen[1] - seen[0]
station = -seen[0] * abs(base) / base
print(f"Local resection\n  station {station.imag:.5f}, {station.real:.5f}, {-a['rise']:.5f}, "
      f"{-atan2(base.imag, base.real) / GON % 400:.5f}\n  B 0, {abs(base):.5f}, {b['rise'] - a['rise']:.5f}")
