#pragma once

#include "Common/Converters/Extrusion.h"

#include <vector>

// The points and arcs of a drawing, from object coordinates into the world. A height that is missing is NaN.
namespace DXF {
using EXP::ExtrusionC;
using GMP::VertexC;

// A straight, or an arc of at most half a circle
struct SegmentT {
    VertexC from, to;
    VertexC centre{}; // empty: straight
    bool isClockwise = false;
};
using SegmentsT = std::vector<SegmentT>;

// A vertex of a polyline. The bulge is that of the way to the next one: the tangent of a quarter of its angle, negative
// for clockwise.
struct PointLiteT {
    VertexC place{};
    double bulge = 0;
};

// Counter-clockwise in its plane; radians, the sweep up to a full turn. One line, or two for more than half a circle.
std::vector<SegmentsT> ArcsFromAngles(const VertexC& centre, double radius, double start, double sweep,
                                      const ExtrusionC&);

// A vertex that repeats the one before gives no segment.
SegmentsT BuildPolyline(std::vector<PointLiteT>, bool isClosed, const ExtrusionC&);
} // namespace DXF
