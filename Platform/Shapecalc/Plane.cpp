#include "Shapecalc/Plane.h"

#include "Shapecalc/Stream.h"

namespace GMP {
ResultT PlaneC::Create(const Point3DC& point, const VectorC& normal)
{
    const double length = normal.GetLength();
    if (!std::isfinite(point.GetX() + point.GetY() + point.GetZ()) || std::isnan(length))
        return E_EMPTY;
    if (length == 0 || std::isinf(length))
        return E_DEGENERATE;
    m_oPoint = point;
    m_oNormal = normal.Normalized();
    if (!GetSpatialReference())
        SetSpatialReference(point.GetSpatialReference());
    return 0;
}

ResultT PlaneC::QueryNormal(VectorC& normal) const
{
    if (IsEmpty())
        return E_EMPTY;
    normal = m_oNormal;
    return 0;
}

double PlaneC::GetHeightAbove(const VertexC& point) const
{
    const VectorC way(m_oPoint, point);
    return way.GetX() * m_oNormal.GetX() + way.GetY() * m_oNormal.GetY() + way.GetZ() * m_oNormal.GetZ();
}

ResultT PlaneC::ProjectPointToPlane(const Point3DC& point, Point3DC& foot) const
{
    const double height = GetHeightAbove(point);
    if (IsEmpty() || std::isnan(height))
        return E_EMPTY;
    Point3DC found(GetSpatialReference());
    found.SetCoords(point.GetX() - height * m_oNormal.GetX(), point.GetY() - height * m_oNormal.GetY(),
                    point.GetZ() - height * m_oNormal.GetZ());
    foot = found;
    return 0;
}

ResultT PlaneC::GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const
{
    const double height = std::abs(GetHeightAbove(point));
    if (IsEmpty() || std::isnan(height))
        return E_EMPTY;
    const double part = dim == DIM_SPACE    ? 1
                        : dim == DIM_HEIGHT ? std::abs(m_oNormal.GetZ())
                                            : std::hypot(m_oNormal.GetX(), m_oNormal.GetY());
    if (part < 1e-12)
        return E_NO_RESULT;
    distance = height / part;
    return 0;
}

ResultT PlaneC::Remap(const PointMapC& map)
{
    if (IsEmpty())
        return E_EMPTY;
    // Two directions in the plane span its image; a point above it tells the side.
    const VectorC& n = m_oNormal;
    const bool bSteep = std::abs(n.GetZ()) < 0.5;
    const VectorC u =
        VectorC(bSteep ? n.GetY() : 0, bSteep ? -n.GetX() : n.GetZ(), bSteep ? 0 : -n.GetY()).Normalized();
    const VectorC v(n.GetY() * u.GetZ() - n.GetZ() * u.GetY(), n.GetZ() * u.GetX() - n.GetX() * u.GetZ(),
                    n.GetX() * u.GetY() - n.GetY() * u.GetX());
    Point3DC images[4];
    const VectorC ways[] = {VectorC(), u, v, n};
    for (int i = 0; i < 4; ++i) {
        images[i] = m_oPoint;
        images[i].SetCoords(m_oPoint.GetX() + ways[i].GetX(), m_oPoint.GetY() + ways[i].GetY(),
                            m_oPoint.GetZ() + ways[i].GetZ());
        if (const ResultT result = map.apply(images[i]); result != 0)
            return result;
    }
    const VectorC a(images[0], images[1]), b(images[0], images[2]), up(images[0], images[3]);
    const double x = a.GetY() * b.GetZ() - a.GetZ() * b.GetY(), y = a.GetZ() * b.GetX() - a.GetX() * b.GetZ(),
                 z = a.GetX() * b.GetY() - a.GetY() * b.GetX();
    const double side = x * up.GetX() + y * up.GetY() + z * up.GetZ() < 0 ? -1 : 1;
    return Create(images[0], VectorC(side * x, side * y, side * z));
}

void PlaneC::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    Stream::Put(out, m_oPoint.GetVertex());
    for (const double value : {m_oNormal.GetX(), m_oNormal.GetY(), m_oNormal.GetZ()})
        Stream::Put(out, value);
}

ResultT PlaneC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](PlaneC& plane, auto& rest) {
        Point3DC point;
        double x = 0, y = 0, z = 0;
        if (!Stream::Take(rest, static_cast<VertexC&>(point)) || !Stream::TakeAll(rest, x, y, z))
            return false;
        return point.IsEmpty() || plane.Create(point, VectorC(x, y, z)) == 0;
    });
}
} // namespace GMP
