#include "Common/Converters/Extrusion.h"

namespace EXP {
namespace {
using GMP::VectorC;
using GMP::VertexC;

VectorC Cross(const VectorC& a, const VectorC& b)
{
    return {a.GetY() * b.GetZ() - a.GetZ() * b.GetY(), a.GetZ() * b.GetX() - a.GetX() * b.GetZ(),
            a.GetX() * b.GetY() - a.GetY() * b.GetX()};
}
} // namespace

// The arbitrary-axis rule of DXF
ExtrusionC::ExtrusionC(double x, double y, double z)
{
    if (VectorC(x, y, z).GetLength() < 1e-12)
        return;
    m_oZ = VectorC(x, y, z).Normalized();
    const bool isNearZ = std::abs(m_oZ.GetX()) < 1.0 / 64 && std::abs(m_oZ.GetY()) < 1.0 / 64;
    m_oX = Cross(isNearZ ? VectorC(0, 1, 0) : VectorC(0, 0, 1), m_oZ).Normalized();
    m_oY = Cross(m_oZ, m_oX).Normalized();
}

VertexC ExtrusionC::ObjectToWorld(const VertexC& point) const
{
    const bool hasHeight = !std::isnan(point.GetZ());
    const auto world = [&](double (VectorC::*get)() const) {
        return point.GetX() * (m_oX.*get)() + point.GetY() * (m_oY.*get)() +
               (hasHeight ? point.GetZ() : 0) * (m_oZ.*get)() + 0.0; // never -0
    };
    return {world(&VectorC::GetX), world(&VectorC::GetY), hasHeight ? world(&VectorC::GetZ) : NAN};
}

VertexC ExtrusionC::WorldToObject(const VertexC& point) const
{
    const auto along = [&](const VectorC& axis) {
        return point.GetX() * axis.GetX() + point.GetY() * axis.GetY() + point.GetZ() * axis.GetZ();
    };
    return {along(m_oX), along(m_oY), along(m_oZ)};
}

VertexC GetPointOnArc(const VertexC& from, const VertexC& to, const VertexC& centre, double turn, double part)
{
    if (part == 0 || part == 1)
        return part == 0 ? from : to;
    const double x = from.GetX() - centre.GetX(), y = from.GetY() - centre.GetY();
    const double cos = std::cos(part * turn), sin = std::sin(part * turn);
    return {centre.GetX() + x * cos - y * sin, centre.GetY() + x * sin + y * cos,
            from.GetZ() + part * (to.GetZ() - from.GetZ())};
}
} // namespace EXP
