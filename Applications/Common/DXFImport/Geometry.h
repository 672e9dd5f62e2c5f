#pragma once

#include "Shapecalc/Point3D.h"

#include <vector>

// The points and arcs of a drawing, from object coordinates into the world. A height that is missing is NaN.
namespace DXF {
using GMP::VertexC;

// The plane that an entity is drawn in, by its normal
class ExtrusionC {
public:
    ExtrusionC() = default;

    // Of any length; none is the z axis
    ExtrusionC(double x, double y, double z);

    VertexC ObjectToWorld(const VertexC&) const;

    // The sine of the plane's slope
    double GetTilt() const { return std::hypot(m_oZ.GetX(), m_oZ.GetY()); }

private:
    GMP::VectorC m_oX{1, 0, 0}, m_oY{0, 1, 0}, m_oZ{0, 0, 1};
};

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
