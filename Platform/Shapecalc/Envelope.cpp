#include "Shapecalc/Envelope.h"

#include "Shapecalc/Plan.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Stream.h"

namespace GMP {
void EnvelopeC::SetCoords(double xMin, double yMin, double xMax, double yMax)
{
    if (std::isnan(xMin + yMin + xMax + yMax))
        return SetEmpty();
    std::tie(m_dXMin, m_dXMax) = std::minmax({xMin, xMax});
    std::tie(m_dYMin, m_dYMax) = std::minmax({yMin, yMax});
}

void EnvelopeC::SetEmpty()
{
    m_dXMin = m_dYMin = m_dXMax = m_dYMax = GetQuietNAN4Double();
}

ResultT EnvelopeC::Union(const EnvelopeC& other)
{
    if (other.IsEmpty())
        return 0;
    if (IsEmpty())
        SetCoords(other.m_dXMin, other.m_dYMin, other.m_dXMax, other.m_dYMax);
    else
        SetCoords(std::min(m_dXMin, other.m_dXMin), std::min(m_dYMin, other.m_dYMin), std::max(m_dXMax, other.m_dXMax),
                  std::max(m_dYMax, other.m_dYMax));
    return 0;
}

ResultT EnvelopeC::Union(const VertexC& vertex)
{
    if (std::isnan(vertex.GetX() + vertex.GetY()))
        return E_EMPTY;
    return Union(EnvelopeC(vertex.GetX(), vertex.GetY(), vertex.GetX(), vertex.GetY()));
}

bool EnvelopeC::Overlaps(const EnvelopeC& other) const
{
    return m_dXMin <= other.m_dXMax && other.m_dXMin <= m_dXMax && m_dYMin <= other.m_dYMax && other.m_dYMin <= m_dYMax;
}

bool EnvelopeC::Contains(const VertexC& vertex) const
{
    return m_dXMin <= vertex.GetX() && vertex.GetX() <= m_dXMax && m_dYMin <= vertex.GetY() && vertex.GetY() <= m_dYMax;
}

RefCountPtrC<GeometryBaseC> EnvelopeC::Clone() const
{
    return new EnvelopeC(*this);
}

void EnvelopeC::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    for (const double value : {m_dXMin, m_dYMin, m_dXMax, m_dYMax})
        Stream::Put(out, value);
}

ResultT EnvelopeC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](EnvelopeC& envelope, auto& rest) {
        double xMin = 0, yMin = 0, xMax = 0, yMax = 0;
        if (!Stream::TakeAll(rest, xMin, yMin, xMax, yMax))
            return false;
        envelope.SetCoords(xMin, yMin, xMax, yMax);
        return true;
    });
}

ResultT EnvelopeC::GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const
{
    if (IsEmpty() || std::isnan(point.GetX() + point.GetY()))
        return E_EMPTY;
    if (dim != DIM_PLAN)
        return E_NO_RESULT;
    const Plan::BoxC box{m_dXMin, m_dYMin, m_dXMax, m_dYMax};
    distance = std::sqrt(box.SquaredDistance({point.GetX(), point.GetY()}));
    return 0;
}

ResultT EnvelopeC::GetEnvelope(EnvelopeC& envelope) const
{
    if (IsEmpty())
        return E_EMPTY;
    envelope = *this;
    return 0;
}

ResultT EnvelopeC::Remap(const PointMapC& map)
{
    if (IsEmpty())
        return E_EMPTY;
    // Edges may be bent by the map: their middles count too.
    EnvelopeC image;
    for (const double x : {m_dXMin, GetXCenter(), m_dXMax}) {
        for (const double y : {m_dYMin, GetYCenter(), m_dYMax}) {
            VertexC corner(x, y);
            if (const ResultT result = map.apply(corner); result != 0)
                return result;
            image.Union(corner);
        }
    }
    SetCoords(image.m_dXMin, image.m_dYMin, image.m_dXMax, image.m_dYMax);
    return 0;
}
} // namespace GMP
