#pragma once

#include "Shapecalc/Point3D.h"

namespace EXP {
// The plane that an entity of DXF is drawn in, by its normal
class ExtrusionC {
public:
    ExtrusionC() = default;

    // Of any length; none is the z axis
    ExtrusionC(double x, double y, double z);

    // A point without a height stays without one.
    GMP::VertexC ObjectToWorld(const GMP::VertexC&) const;
    GMP::VertexC WorldToObject(const GMP::VertexC& withHeight) const;

    const GMP::VectorC& GetNormal() const { return m_oZ; }

    // The sine of the plane's slope
    double GetTilt() const { return std::hypot(m_oZ.GetX(), m_oZ.GetY()); }

private:
    GMP::VectorC m_oX{1, 0, 0}, m_oY{0, 1, 0}, m_oZ{0, 0, 1};
};

// Part: 0 … 1. The turn is positive to the left, and the height goes evenly from end to end.
GMP::VertexC GetPointOnArc(const GMP::VertexC& from, const GMP::VertexC& to, const GMP::VertexC& centre, double turn,
                           double part);
} // namespace EXP
