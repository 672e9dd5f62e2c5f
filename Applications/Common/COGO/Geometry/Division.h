#pragma once

#include "Applications/Common/COGO/Geometry/Boundary.h"

#include <array>

// A parcel cut in two by a straight line. All lengths and areas are those of the grid.
namespace COG {
// A parallel line runs like A B, a perpendicular one a quarter turn to the left of it, a swinging one away from A.
enum class DividingLineT : std::int16_t { Parallel, Perpendicular, Swing };

struct CutT {
    DividingLineT line = DividingLineT::Parallel;

    // A swinging line turns about A, which lies on the boundary or outside, and needs no B.
    PositionC a{};
    PositionC b{};

    // What places the line, the first that is given: the area of part 1, a point on it, its offset
    std::optional<double> area{};
    std::optional<PositionC> through{};
    double offset = 0;
};

struct DivisionT {
    struct PartT {
        double area = 0;

        // With the two new points
        unsigned long corners = 0;
    };

    // In the order of the boundary, and at its height
    std::array<PositionC, 2> points;

    // Part 1 lies to the left of the line.
    std::array<PartT, 2> parts;

    double direction = 0;

    // Of the line to the right of A; for a perpendicular one that is along A B.
    double offset = 0;

    double GetPercent(size_t part) const { return 100 * parts[part].area / (parts[0].area + parts[1].area); }
};

// The boundary has passed CheckBoundaryCrossing.
DivisionT Divide(const BoundaryT&, const CutT&);
} // namespace COG
