#!/usr/bin/env python3
"""Makes the readings of a run and adjusts them by least squares. Gon and metres.

    ./sets-reference.py | clang-format --assume-filename=Reference.h > Reference.h
"""
import math
import random

# The second target stands above the first, so that its reduced direction lies on both sides of 0. The last one is a
# church spire.
TARGETS = [(399.9995, 98.7654, 152.345), (399.9996, 91.2345, 153.678), (121.3579, 103.4567, 48.912),
           (263.2468, 95.5555, None)]
CIRCLE = [0, 0.0011, 137.4321, -0.0007]
COLLIMATION, INDEX = 0.0021, -0.0034

random.seed(27)


def wrap(angle):
    return (angle + 200) % 400 - 200


def read(target, turn, face):
    hz, v, distance = target
    hz += turn + random.gauss(0, 0.0008) + (200 - COLLIMATION if face else COLLIMATION)
    v = (400 - v if face else v) + INDEX + random.gauss(0, 0.0008)
    return round(hz % 400, 5), round(v, 5), distance and round(distance + random.gauss(0, 0.002), 4)


READINGS = [[[read(target, turn, face) for face in (0, 1)] for target in TARGETS] for turn in CIRCLE]


def solve(design, observed):
    """The unknowns, the corrections and the standard deviation of one observation."""
    n = len(design[0])
    rows = [[sum(a[i] * a[j] for a in design) for j in range(n)] + [sum(a[i] * b for a, b in zip(design, observed))]
            for i in range(n)]
    for i in range(n):
        rows[i] = [x / rows[i][i] for x in rows[i]]
        rows = [row if j == i else [x - row[i] * y for x, y in zip(row, rows[i])] for j, row in enumerate(rows)]
    unknowns = [row[-1] for row in rows]
    corrections = [sum(x * y for x, y in zip(a, unknowns)) - b for a, b in zip(design, observed)]
    return unknowns, corrections, math.sqrt(sum(c * c for c in corrections) / (len(observed) - n))


def observe(s, t, q):
    one, two = READINGS[s][t]
    return (one[0] + wrap(two[0] - 200 - one[0]) / 2, (one[1] + 400 - two[1]) / 2, one[2] and (one[2] + two[2]) / 2)[q]


def adjust(q, sets, targets):
    """Directions have one orientation for each set, and the first is 0."""
    targets = [t for t in targets if q < 2 or TARGETS[t][2]]
    pairs = [(s, t) for s in sets for t in targets]
    if q == 0:
        design = [[int(t == u) for u in targets[1:]] + [int(s == u) for u in sets] for s, t in pairs]
        near = [TARGETS[t][0] + CIRCLE[s] for s, t in pairs]
        x, corrections, sigma = solve(design, [n + wrap(observe(s, t, 0) - n) for n, (s, t) in zip(near, pairs)])
        means = [m % 400 for m in [0] + x[:len(targets) - 1]]
    else:
        means, corrections, sigma = solve([[int(t == u) for u in targets] for s, t in pairs],
                                          [observe(s, t, q) for s, t in pairs])
    # The residuals of directions refer to the first target.
    residuals = dict(zip(pairs, corrections))
    last = {t: residuals[sets[-1], t] - (residuals[sets[-1], targets[0]] if q == 0 else 0) for t in targets}
    return dict(zip(targets, means)), last, sigma


def text(value):
    if isinstance(value, (list, tuple)):
        return '{' + ', '.join(map(text, value)) + '}'
    return 'NONE' if value is None else f'{value:.7f}'.rstrip('0').rstrip('.')


def case(sets, targets):
    fits = [adjust(q, sets, targets) for q in range(3)]
    table = lambda part: [[fit[part].get(t) for fit in fits] for t in range(4)]
    return text([table(0), table(1), [fit[2] for fit in fits], [fit[2] / math.sqrt(len(sets)) for fit in fits]])


def one_face(t, q):
    values = [READINGS[s][t][0][q] for s in (0, 1, 3)]
    if values[0] is None:
        return None, None
    mean, _, sigma = solve([[1]] * 3, [values[0] + wrap(v - values[0]) for v in values])
    return mean[0] % 400, sigma


print(f'''#pragma once

// Written by sets-reference.py. Gon and metres; direction, zenith angle, distance.
namespace Reference {{
inline constexpr double NONE = -999;

// By set, target and face
inline constexpr double READINGS[4][4][2][3] = {text(READINGS)};

struct FitT {{
    double means[4][3];
    double residualsOfLastSet[4][3];
    double single[3];
    double ofMean[3];
}};
inline constexpr FitT ALL = {case([0, 1, 2, 3], [0, 1, 2, 3])};
inline constexpr FitT WITHOUT_SECOND_SET = {case([0, 2, 3], [0, 1, 2, 3])};
inline constexpr FitT WITHOUT_FIRST_TARGET = {case([0, 1, 2, 3], [1, 2, 3])};

// Face I of the sets in which the circle was not turned: by target and quantity, mean and standard deviation
inline constexpr double ONE_FACE[4][3][2] = {text([[one_face(t, q) for q in range(3)] for t in range(4)])};
}} // namespace Reference''')
