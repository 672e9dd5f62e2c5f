#pragma once

#include "Applications/Common/SurfacesVolumes/Kernel/Node.h"

#include <compare>
#include <cstdint>
#include <span>
#include <vector>

namespace TRI {
// A position in plan in whole steps of the grid. What lies left or right is decided without rounding, however large
// the coordinates are.
struct PlaceT {
    std::int64_t x = 0, y = 0;
    auto operator<=>(const PlaceT&) const = default;
};

// Throws InvalidArgument for a node with a coordinate that is no number or absurd.
std::vector<PlaceT> ToPlaces(std::span<const NodeC>);

// 1: a, b, c run counter-clockwise, -1: clockwise, 0: on one line
inline int Orientation(const PlaceT& a, const PlaceT& b, const PlaceT& c)
{
    const auto left = static_cast<__int128>(b.x - a.x) * (c.y - a.y);
    const auto right = static_cast<__int128>(b.y - a.y) * (c.x - a.x);
    return (left > right) - (left < right);
}

// In one point that is an end of neither
inline bool SegmentsCross(const PlaceT& a, const PlaceT& b, const PlaceT& c, const PlaceT& d)
{
    return Orientation(a, b, c) * Orientation(a, b, d) < 0 && Orientation(c, d, a) * Orientation(c, d, b) < 0;
}

// Beyond doubt inside the circle through the counter-clockwise a, b, c
bool IsInCircle(const PlaceT& a, const PlaceT& b, const PlaceT& c, const PlaceT& p);

// How a point lies beside the line from a to b, which differ
struct BesideT {
    // Of its foot, from a towards b
    double along = 0;

    // Positive to the left
    double across = 0;
};
BesideT LookBeside(const PlaceT& a, const PlaceT& b, const PlaceT& p);

// The indexes in the order of x, then y; of equal places only the first
std::vector<int> SortDistinct(std::span<const PlaceT>);

// Of those that SortDistinct gave: the corners, clockwise from the southernmost, of several the eastern one. Fewer than
// three when all lie on a line.
std::vector<int> ComputeConvexHull(std::span<const PlaceT>, std::span<const int> sorted);

// No two sides of the closed polygon cross; they may touch.
bool IsFreeOfCrossings(std::span<const PlaceT> polygon);
} // namespace TRI
