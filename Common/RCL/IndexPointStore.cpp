#include "Common/RCL/IndexPointStore.h"

#include "Common/RCL/Double.h"
#include "Common/RCL/PolylineInfo.h"
#include "Shapecalc/Line.h"

namespace RCL {
namespace {
constexpr double TOUCH = 1e-8; // metres

// By so much a chord's direction may differ from that of a stretch that counts as straight, in radians.
constexpr double ASKEW = 0.003;

// Joins stretches that follow each other without a break.
class AreaListC {
public:
    void Add(const AreaOfInterestC& area)
    {
        if (m_bOpen)
            areas.back().end = area.end;
        else
            areas.push_back(area);
        m_bOpen = true;
    }
    void Break() { m_bOpen = false; }

    std::vector<AreaOfInterestC> areas;

private:
    bool m_bOpen = false;
};
} // namespace

void IndexPointStoreC::SetPoints(IndexPointListC points)
{
    m_oPoints = std::move(points);
    m_aChain.clear();
    m_aBoxes.clear();
    for (std::size_t i = 0; i < m_oPoints.hz.size(); ++i) {
        const IndexPointHzC& point = m_oPoints.hz[i];
        if (!m_aChain.empty()) {
            CornerC& last = m_aChain.back();
            const double dx = point.x - last.x, dy = point.y - last.y, length = std::hypot(dx, dy);
            if (length == 0) {
                last.index = i;
                continue;
            }
            last.ux = dx / length;
            last.uy = dy / length;
        }
        m_aChain.push_back({point.x, point.y, 0, 0, i});
    }
    if (m_aChain.size() < 2)
        return m_aChain.clear();
    m_aChain.back().ux = m_aChain[m_aChain.size() - 2].ux;
    m_aChain.back().uy = m_aChain[m_aChain.size() - 2].uy;
    for (std::size_t i = 0; i < m_aChain.size(); i += BLOCK) {
        GMP::EnvelopeC box;
        for (std::size_t k = i; k <= std::min(i + BLOCK, m_aChain.size() - 1); ++k)
            box.Union(GMP::VertexC(m_aChain[k].x, m_aChain[k].y));
        m_aBoxes.push_back(box);
    }
}

const IndexPointHzC* IndexPointStoreC::FindHzIndexPoint(double distance) const
{
    const auto& points = m_oPoints.hz;
    if (points.empty() || std::isnan(distance))
        return nullptr;
    const auto next = std::partition_point(points.begin(), points.end(), [&](const IndexPointHzC& p) {
        return p.GetDistance() <= distance + DoubleC::TOLERANCE;
    });
    if (next == points.begin())
        return &*next;
    const auto previous = next - 1;
    const bool bNext =
        next != points.end() && DoubleC(previous->GetDistance() + next->GetDistance()) < DoubleC(2 * distance);
    return bNext ? &*next : &*previous;
}

const IndexPointVtC* IndexPointStoreC::FindVtIndexPoint(double value, bool useX) const
{
    const auto& points = m_oPoints.vt;
    if (points.empty() || std::isnan(value))
        return nullptr;
    const auto next = std::partition_point(points.begin(), points.end(), [&](const IndexPointVtC& p) {
        return (useX ? p.GetX() : p.GetDistance()) < value;
    });
    return next == points.begin() ? &*next : &*(next - 1);
}

// Where the stretch that begins at an index point ends: at the next one on another element
ElementPositionC IndexPointStoreC::GetEnd(std::size_t index) const
{
    const IndexPointHzC& start = m_oPoints.hz[index];
    for (std::size_t i = index + 1; i < m_oPoints.hz.size(); ++i) {
        const IndexPointHzC& next = m_oPoints.hz[i];
        if (!next.HasSameIndices(start) || next.extStatus != start.extStatus)
            return next;
    }
    ElementPositionC end = start;
    ++end.subSegmentIndex;
    return end;
}

IndexPointHzC IndexPointStoreC::GetStartExtension() const
{
    IndexPointHzC start;
    start.x = m_aChain.front().x;
    start.y = m_aChain.front().y;
    start.extStatus = EXT_START;
    start.pathStart = -PolylineInfoC::EXTENSION;
    return start;
}

// How far a point lies ahead of a place, in a direction
double IndexPointStoreC::GetAhead(const GMP::VertexC& point, const CornerC& place, const CornerC& direction)
{
    return (point.GetX() - place.x) * direction.ux + (point.GetY() - place.y) * direction.uy;
}

double IndexPointStoreC::GetMargin(const GMP::VertexC& point, const CornerC& place)
{
    return TOUCH + ASKEW * (std::abs(point.GetX() - place.x) + std::abs(point.GetY() - place.y));
}

// Round a corner the alignment keeps within the triangle with its neighbours, and its directions between those of both
// chords. It may have a foot there when the point is ahead of some of these places and behind others.
bool IndexPointStoreC::MayHaveFoot(std::size_t index, const GMP::VertexC& point) const
{
    const CornerC &corner = m_aChain[index], &before = m_aChain[index > 0 ? index - 1 : 0];
    const CornerC& after = m_aChain[std::min(index + 1, m_aChain.size() - 1)];
    const auto [least, most] =
        std::minmax({GetAhead(point, before, before), GetAhead(point, corner, before), GetAhead(point, after, before),
                     GetAhead(point, before, corner), GetAhead(point, corner, corner), GetAhead(point, after, corner)});
    const double margin = GetMargin(point, corner);
    return least <= margin && most >= -margin;
}

std::vector<AreaOfInterestC> IndexPointStoreC::FindProjectionAreas(const GMP::VertexC& point, double farthest) const
{
    AreaListC list;
    if (m_aChain.empty())
        return list.areas;
    const CornerC &first = m_aChain.front(), &last = m_aChain.back();
    if (GetAhead(point, first, first) <= GetMargin(point, first))
        list.Add({GetStartExtension(), m_oPoints.hz.front()});
    for (std::size_t block = 0; block < m_aBoxes.size(); ++block) {
        double distance = 0;
        m_aBoxes[block].GetClosestDistance(GMP::Point3DC(point), distance, GMP::GeometryC::DIM_PLAN);
        const std::size_t end = distance > farthest ? 0 : std::min((block + 1) * BLOCK, m_aChain.size());
        if (end == 0)
            list.Break();
        for (std::size_t i = block * BLOCK; i < end; ++i) {
            if (MayHaveFoot(i, point))
                list.Add({m_oPoints.hz[m_aChain[i > 0 ? i - 1 : 0].index], GetEnd(m_aChain[i].index)});
            else
                list.Break();
        }
    }
    if (GetAhead(point, last, last) >= -GetMargin(point, last))
        list.Add({m_oPoints.hz.back(), GetEnd(m_oPoints.hz.size() - 1)});
    return list.areas;
}

std::vector<AreaOfInterestC> IndexPointStoreC::FindIntersectionAreas(const GMP::LineC& line) const
{
    const GMP::VertexC& from = line.GetFromPoint();
    const double ux = std::cos(line.GetDirection()), uy = std::sin(line.GetDirection());
    const auto getSide = [&](double x, double y) { return ux * (y - from.GetY()) - uy * (x - from.GetX()); };
    const auto crosses = [](double a, double b, double length = PolylineInfoC::EXTENSION) {
        const double margin = TOUCH + ASKEW * length;
        return std::min(a, b) <= margin && std::max(a, b) >= -margin;
    };

    AreaListC list;
    double least = std::numeric_limits<double>::infinity(), most = -least;
    for (const PerimeterPointC& corner : m_oPoints.perimeter) {
        const double side = getSide(corner.x, corner.y);
        least = std::min(least, side), most = std::max(most, side);
    }
    if (line.IsEmpty() || m_aChain.empty() || !crosses(least, most))
        return list.areas;

    // The ends of the chain, pushed out along its first and last chord
    const auto getFarSide = [&](const CornerC& end, double distance) {
        return getSide(end.x + end.ux * distance, end.y + end.uy * distance);
    };
    double side = getSide(m_aChain.front().x, m_aChain.front().y);
    if (crosses(getFarSide(m_aChain.front(), -PolylineInfoC::EXTENSION), side))
        list.Add({GetStartExtension(), m_oPoints.hz.front()});
    for (std::size_t i = 0; i + 1 < m_aChain.size(); ++i) {
        const double next = getSide(m_aChain[i + 1].x, m_aChain[i + 1].y);
        const double length = GetAhead({m_aChain[i + 1].x, m_aChain[i + 1].y}, m_aChain[i], m_aChain[i]);
        if (crosses(side, next, length))
            list.Add({m_oPoints.hz[m_aChain[i].index], GetEnd(m_aChain[i].index)});
        else
            list.Break();
        side = next;
    }
    if (crosses(getFarSide(m_aChain.back(), PolylineInfoC::EXTENSION), side))
        list.Add({m_oPoints.hz.back(), GetEnd(m_oPoints.hz.size() - 1)});
    return list.areas;
}
} // namespace RCL
