#pragma once

#include <cmath>

// Triangulation of a surface within its boundary, and its volumes. Plain computation in the caller's unit.
namespace TRI {
// Coordinates and heights count in these steps.
inline constexpr double GRID = 0.0001;

// Halves go away from zero.
inline double RoundToGrid(double value)
{
    return std::round(value / GRID) * GRID;
}

// East, north, height
struct NodeC {
    double x = 0, y = 0, z = 0;
    bool operator==(const NodeC&) const = default;
};

// Thrown. The user is shown the number.
struct TriangulationErrorC {
    enum CodeT {
        EdgeMeetsBoundary = 20000,
        InvalidConstraint = 20002,
        TooFewNodes = 20009,
        InvalidArgument = 20010,
        Inconsistent = 30001
    };
    CodeT code;
};
} // namespace TRI
