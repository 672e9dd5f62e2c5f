#include "Shapecalc/CurveIndex.h"

#include "Shapecalc/Envelope.h"

namespace GMP {
using namespace Plan;

// At a foot the way to the point is square to the tangent: their product must be able to change its sign.
bool CurveIndexC::NodeC::MayHaveFoot(VecC p) const
{
    const auto products = [](double a, double b, double c, double d) {
        return std::minmax({a * c, a * d, b * c, b * d});
    };
    const auto [xLow, xHigh] = products(p.x - xMax, p.x - xMin, tangents.xMin, tangents.xMax);
    const auto [yLow, yHigh] = products(p.y - yMax, p.y - yMin, tangents.yMin, tangents.yMax);
    constexpr double MARGIN = 1e-6;
    return xLow + yLow <= MARGIN && xHigh + yHigh >= -MARGIN;
}

void CurveIndexC::Update(std::size_t index, const SegmentC& segment)
{
    NodeC box;
    EnvelopeC envelope;
    if (segment.GetEnvelope(envelope) == 0) {
        // Rounding must not hide an element.
        const double margin = SNAP + 1e-15 * (std::abs(envelope.GetXMax()) + std::abs(envelope.GetYMax()));
        box = {{envelope.GetXMin() - margin, envelope.GetYMin() - margin, envelope.GetXMax() + margin,
                envelope.GetYMax() + margin},
               TangentBox(segment.GetFromDir(), segment.GetTurn())};
    }
    if (m_aLevels.empty())
        m_aLevels.emplace_back();
    for (std::size_t level = 0;; ++level) {
        auto& boxes = m_aLevels[level];
        if (index == boxes.size())
            boxes.emplace_back();
        boxes[index] = box;
        if (boxes.size() == 1)
            return;
        if (level + 1 == m_aLevels.size())
            m_aLevels.emplace_back();
        const std::size_t group = index / GROUP;
        box = NodeC();
        auto& lower = m_aLevels[level];
        for (std::size_t i = group * GROUP; i < std::min((group + 1) * GROUP, lower.size()); ++i)
            box.Add(lower[i]);
        // A new level begins with what lay in the level below.
        if (m_aLevels[level + 1].empty() && group > 0) {
            NodeC first;
            for (std::size_t i = 0; i < GROUP; ++i)
                first.Add(lower[i]);
            m_aLevels[level + 1].push_back(first);
        }
        index = group;
    }
}

template <class Distance, class Visit>
void CurveIndexC::VisitNear(VecC p, std::size_t level, std::size_t first, std::size_t last, const Distance& distance,
                            Visit& visit, bool feetOnly) const
{
    struct ChildC {
        double squared;
        std::size_t index;
    };
    const auto& boxes = m_aLevels[level];
    last = std::min(last, boxes.size());
    ChildC aChildren[GROUP];
    std::size_t count = 0;
    for (std::size_t i = first; i < last; ++i) {
        if (feetOnly && !boxes[i].MayHaveFoot(p))
            continue;
        const ChildC child{boxes[i].SquaredDistance(p), i};
        std::size_t at = count++;
        for (; at > 0 && aChildren[at - 1].squared > child.squared; --at)
            aChildren[at] = aChildren[at - 1];
        aChildren[at] = child;
    }
    for (std::size_t i = 0; i < count; ++i) {
        const auto [squared, index] = aChildren[i];
        const double limit = distance();
        if (!(squared <= limit * limit))
            return;
        if (level == 0)
            visit(index);
        else
            VisitNear(p, level - 1, index * GROUP, (index + 1) * GROUP, distance, visit, feetOnly);
    }
}

void CurveIndexC::VisitFeet(const VertexC& point, const std::function<double()>& distance,
                            const std::function<void(std::size_t)>& visit) const
{
    if (!m_aLevels.empty())
        VisitNear({point.GetX(), point.GetY()}, m_aLevels.size() - 1, 0, 1, distance, visit, true);
}

bool CurveIndexC::FindNearest(const SegmentsT& segments, const VertexC& point, bool closed, FootC& foot) const
{
    if (m_aLevels.empty())
        return false;
    bool bFound = false;
    const auto take = [&](const FootC& candidate) {
        // At one distance the first along the path counts, wherever the search began.
        const bool bSame = bFound && std::abs(candidate.distance - foot.distance) <= 1e-12;
        if (bSame ? candidate.index < foot.index : candidate.distance < foot.distance)
            foot = candidate, bFound = true;
    };
    const auto next = [&](std::size_t i) -> const SegmentC* {
        for (std::size_t step = 1; step < segments.size(); ++step) {
            if (++i == segments.size()) {
                if (!closed)
                    return nullptr;
                i = 0;
            }
            if (segments[i]->GetLength() > 0)
                return segments[i].Get();
        }
        return nullptr;
    };
    auto visit = [&](std::size_t i) {
        const SegmentC& segment = *segments[i];
        if (!(segment.GetLength() > 0))
            return;
        const VecC p = Between(segment.GetFromPoint(), point);
        FootC candidate{.index = i};
        if (segment.FindFoot(p.x, p.y, candidate.along, candidate.offset)) {
            candidate.distance = std::abs(candidate.offset);
            take(candidate);
        }
        // Beyond the end, and still before the start of what follows
        const VecC way = Between(segment.GetToPoint(), point), tangent = Unit(segment.GetToDir());
        if (tangent.Dot(way) < 0)
            return;
        const SegmentC* following = next(i);
        if (!following || Unit(following->GetFromDir()).Dot(way) > 0)
            return;
        const double aside = tangent.Right().Dot(way) + Unit(following->GetFromDir()).Right().Dot(way);
        candidate.distance = way.Length();
        candidate.offset = std::copysign(candidate.distance, aside);
        candidate.along = segment.GetLength();
        candidate.corner = candidate.distance > SNAP;
        take(candidate);
    };
    VisitNear(
        {point.GetX(), point.GetY()}, m_aLevels.size() - 1, 0, 1, [&] { return foot.distance; }, visit);
    return bFound;
}

double CurveIndexC::FindDistance(const SegmentsT& segments, const Point3DC& point, double limit,
                                 std::size_t& index) const
{
    if (m_aLevels.empty())
        return limit;
    auto visit = [&](std::size_t i) {
        double distance = 0;
        if (segments[i]->GetClosestDistance(point, distance, GeometryC::DIM_PLAN) == 0 && distance < limit)
            limit = distance, index = i;
    };
    VisitNear(
        {point.GetX(), point.GetY()}, m_aLevels.size() - 1, 0, 1, [&] { return limit; }, visit);
    return limit;
}
} // namespace GMP
