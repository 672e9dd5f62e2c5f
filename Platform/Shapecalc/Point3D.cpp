#include "Shapecalc/Point3D.h"

#include "Shapecalc/Envelope.h"
#include "Shapecalc/Plan.h"
#include "Shapecalc/Stream.h"

namespace GMP {
RefCountPtrC<GeometryBaseC> Point3DC::Clone() const
{
    return new Point3DC(*this);
}

void Point3DC::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    Stream::Put(out, GetVertex());
}

ResultT Point3DC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(
        *this, in, [](Point3DC& point, auto& rest) { return Stream::Take(rest, static_cast<VertexC&>(point)); });
}

ResultT Point3DC::GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const
{
    const double plan = std::hypot(point.GetX() - GetX(), point.GetY() - GetY());
    const double height = std::abs(point.GetZ() - GetZ());
    const double answer = dim == DIM_PLAN ? plan : dim == DIM_HEIGHT ? height : std::hypot(plan, height);
    if (std::isnan(answer))
        return E_EMPTY;
    distance = answer;
    return 0;
}

ResultT Point3DC::GetEnvelope(EnvelopeC& envelope) const
{
    if (std::isnan(GetX() + GetY()))
        return E_EMPTY;
    envelope.SetSpatialReference(GetSpatialReference());
    envelope.SetCoords(GetX(), GetY(), GetX(), GetY());
    return 0;
}

ResultT Point3DC::Remap(const PointMapC& map)
{
    VertexC image = *this;
    const ResultT result = IsEmpty() ? E_EMPTY : map.apply(image);
    if (result == 0)
        static_cast<VertexC&>(*this) = image;
    return result;
}

VectorC::VectorC(const VertexC& from, const VertexC& to)
    : m_dX(to.GetX() - from.GetX()), m_dY(to.GetY() - from.GetY()), m_dZ(to.GetZ() - from.GetZ())
{}

double VectorC::GetLength() const
{
    return std::hypot(m_dX, m_dY, m_dZ);
}

VectorC VectorC::Normalized() const
{
    const double length = GetLength();
    return {m_dX / length, m_dY / length, m_dZ / length};
}

double VectorC::GetAzimuth() const
{
    if (m_dX == 0 && m_dY == 0)
        return GetQuietNAN4Double();
    return Plan::Normalise(std::atan2(m_dX, m_dY));
}

double VectorC::GetInclination() const
{
    const double plan = std::hypot(m_dX, m_dY);
    return plan == 0 && m_dZ == 0 ? GetQuietNAN4Double() : std::atan2(plan, m_dZ);
}
} // namespace GMP
