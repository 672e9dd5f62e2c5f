#pragma once

#include "Common/Converters/Extrusion.h"

// An arc of a job is a circle in plan and climbs evenly; one of a drawing is a circle in a plane of its own, an ellipse in
// plan. Neither can be the other: short pieces, which meet in ends and middle, follow it to the tolerance both ways.
namespace EXP {
constexpr double ARC_TOLERANCE = 0.001;

// The drawing's circle through the ends and the middle of a job's arc; its centre in object coordinates
struct TiltedCircleT {
    ExtrusionC plane;
    GMP::VertexC centre;
    double radius;

    // The turn is positive to the left.
    TiltedCircleT(const GMP::VertexC& from, const GMP::VertexC& to, const GMP::VertexC& centreInPlan, double turn);

    double GetDistance(const GMP::VertexC&) const;
};

// How far a drawing's arc may turn, in radians, to be one piece of a job. The tilt is the sine of its plane's slope and
// positive.
double GetLongestTurn(double radius, double tilt);
} // namespace EXP
