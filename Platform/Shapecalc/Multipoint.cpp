#include "Shapecalc/Multipoint.h"

#include "Shapecalc/Envelope.h"
#include "Shapecalc/Stream.h"

namespace GMP {
void MultipointC::AddPoint(const Point3DC& point, bool enabled)
{
    m_aItems.push_back({point, enabled});
}

void MultipointC::RemovePoint(unsigned index)
{
    if (index < m_aItems.size())
        m_aItems.erase(m_aItems.begin() + index);
}

void MultipointC::SetPoint(unsigned index, const Point3DC& point)
{
    if (index < m_aItems.size())
        m_aItems[index].point = point;
}

unsigned MultipointC::GetEnabledPointCount() const
{
    return static_cast<unsigned>(
        std::count_if(m_aItems.begin(), m_aItems.end(), [](const ItemC& item) { return item.enabled; }));
}

ResultT MultipointC::GetPoint(unsigned index, Point3DC& point) const
{
    if (index >= m_aItems.size())
        return E_NO_RESULT;
    point = m_aItems[index].point;
    return 0;
}

void MultipointC::SetEnabled(unsigned index, bool enabled)
{
    if (index < m_aItems.size())
        m_aItems[index].enabled = enabled;
}

ResultT MultipointC::GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const
{
    ResultT result = E_EMPTY;
    double best = std::numeric_limits<double>::infinity();
    for (const ItemC& item : m_aItems) {
        double one = 0;
        if (item.point.GetClosestDistance(point, one, dim) == 0 && one < best)
            best = one, result = 0;
    }
    if (result == 0)
        distance = best;
    return result;
}

ResultT MultipointC::GetEnvelope(EnvelopeC& envelope) const
{
    EnvelopeC all(GetSpatialReference());
    for (const ItemC& item : m_aItems)
        all.Union(item.point);
    if (all.IsEmpty())
        return E_EMPTY;
    envelope = all;
    return 0;
}

ResultT MultipointC::Remap(const PointMapC& map)
{
    std::vector<ItemC> images = m_aItems;
    for (ItemC& item : images) {
        if (const ResultT result = item.point.IsEmpty() ? 0 : map.apply(item.point); result != 0)
            return result;
    }
    m_aItems = std::move(images);
    return 0;
}

void MultipointC::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    Stream::Put(out, GetPointCount());
    for (const ItemC& item : m_aItems) {
        Stream::Put(out, item.point.GetVertex());
        Stream::Put(out, item.enabled);
    }
}

ResultT MultipointC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](MultipointC& points, auto& rest) {
        std::uint32_t count = 0;
        if (!Stream::TakeCount(rest, count, Stream::VERTEX_SIZE + 1))
            return false;
        points.m_aItems.resize(count);
        for (ItemC& item : points.m_aItems) {
            if (!Stream::Take(rest, static_cast<VertexC&>(item.point)) || !Stream::Take(rest, item.enabled))
                return false;
        }
        return true;
    });
}
} // namespace GMP
