#include "Common/RCL/IndexPointBuilder.h"

#include "Common/RCL/Functions.h"
#include "Common/RCL/PolylineInfo.h"

#include <numbers>
#include <optional>

namespace RCL {
namespace {
constexpr double RIGHT_ANGLE = std::numbers::pi / 2;
constexpr double SAME_DIRECTION = 0.001; // rad

GMP::RefCountPtrC<const GMP::PolycurveC> AsPolycurve(const GMP::RefCountPtrC<GMP::Polyline2DC>& alignment)
{
    return alignment;
}

// A place with the direction of the alignment there
struct TangentC {
    GMP::VertexC place;
    double direction;
};

std::optional<GMP::VertexC> Meet(const TangentC& a, const TangentC& b)
{
    const double x = a.place.GetX(), y = a.place.GetY(), u = b.place.GetX(), v = b.place.GetY();
    GMP::VertexC meeting;
    double mx = 0, my = 0;
    if (!IntersectLines(x, y, x + std::cos(a.direction), y + std::sin(a.direction), u, v, u + std::cos(b.direction),
                        v + std::sin(b.direction), mx, my))
        return std::nullopt;
    return GMP::VertexC(mx, my);
}

// How an alignment has turned along a stretch, counted on beyond a half turn
class TurningC {
public:
    TurningC& Add(double turn)
    {
        m_dTotal += turn;
        m_dLeast = std::min(m_dLeast, m_dTotal);
        m_dMost = std::max(m_dMost, m_dTotal);
        m_bLeft = m_bLeft || m_dTotal - m_dLeast > SAME_DIRECTION;
        m_bRight = m_bRight || m_dMost - m_dTotal > SAME_DIRECTION;
        return *this;
    }

    bool IsStraight() const { return !m_bLeft && !m_bRight; }

    // It keeps within the triangle of its chord and the tangents at its ends.
    bool IsSimple() const { return !(m_bLeft && m_bRight) && std::abs(m_dTotal) <= RIGHT_ANGLE; }

private:
    double m_dTotal = 0, m_dLeast = 0, m_dMost = 0;
    bool m_bLeft = false, m_bRight = false;
};

bool IsAhead(const GMP::VertexC& point, const TangentC& of)
{
    return (point.GetX() - of.place.GetX()) * std::cos(of.direction) +
               (point.GetY() - of.place.GetY()) * std::sin(of.direction) >
           0;
}

class HzBuilderC {
public:
    HzBuilderC(const GMP::Polyline3DC& polyline, bool absoluteX, std::uint32_t elements)
        : m_oWalker(absoluteX), m_uElements(elements)
    {
        if (!m_oWalker.SetPolyline(AsPolycurve(polyline.GetHorizontalAlignment())))
            return;
        m_dEnd = m_oWalker.GetPolyline()->GetFromDir();
        while (m_oWalker.MoveNext())
            Visit();
    }
    std::vector<IndexPointHzC> points;

private:
    void Add(const GMP::VertexC& place, const IndexPointC& position)
    {
        points.push_back({position, place.GetX(), place.GetY()});
    }

    void Visit()
    {
        const SubSegmentInfoC& element = m_oWalker.GetSubSegment();
        const bool bStraight = element.GetLength() == 0; // has no direction of its own
        const double start = bStraight ? m_dEnd : element.GetStartDirection();
        const double end = bStraight ? m_dEnd : element.GetEndDirection();
        const double kink = RCL_DeflectionAngle(m_dEnd, start), within = GetTurn();
        const bool bLongBend = std::abs(within) > RIGHT_ANGLE;
        ++m_uCount;
        if (m_oWalker.GetPath().IsFirst() || m_uCount > m_uElements || m_bAfterLongBend || bLongBend ||
            !TurningC(m_oTurning).Add(kink).Add(within).IsSimple())
            Begin(start);
        else
            m_oTurning.Add(kink);
        if (bLongBend)
            FollowBend(within, start);
        else
            m_oTurning.Add(within);
        m_bAfterLongBend = bLongBend;
        m_dEnd = end;
    }

    // An index point at the element's start, and one before it where the tangents since the last one meet
    void Begin(double direction)
    {
        const TangentC end{m_oWalker.GetSubSegment().GetStartPoint(), m_dEnd};
        const auto meeting = m_oTurning.IsStraight() ? std::nullopt : Meet(m_oLast, end);
        if (meeting && IsAhead(*meeting, m_oLast) && !IsAhead(*meeting, end))
            Add(*meeting, points.back());
        Add(end.place, m_oWalker.MakeIndexPoint());
        m_oLast = {end.place, direction};
        m_oTurning = {};
        m_uCount = 0;
    }

    double GetTurn() const
    {
        const double turn = m_oWalker.GetSegment().GetSegment()->GetTurn();
        return std::isnan(turn) ? 0 : turn; // chords are straight
    }

    // Round a long bend the chain follows the tangents of its parts, none of which turns by more than a right angle.
    void FollowBend(double turn, double start)
    {
        const auto& element = *m_oWalker.GetSegment().GetSegment();
        const auto parts = static_cast<int>(std::ceil(std::abs(turn) / RIGHT_ANGLE)) * 2;
        TangentC last{element.GetFromPoint(), start};
        for (int i = 1; i <= parts; ++i) {
            GMP::Point3DC place;
            double direction = 0;
            element.ComputePointAlongCurve(element.GetLength() * i / parts, 0, place, GMP::PT_CURVE, GMP::SE_NONE,
                                           &direction);
            const TangentC next{place, direction};
            if (const auto meeting = Meet(last, next))
                Add(*meeting, m_oWalker.MakeIndexPoint());
            last = next;
        }
    }

    PolylineInfoC m_oWalker;
    std::uint32_t m_uElements;
    std::uint32_t m_uCount = 0; // elements since the last index point
    TangentC m_oLast{};         // at that index point
    TurningC m_oTurning;        // since then
    bool m_bAfterLongBend = false;
    double m_dEnd = 0; // direction at the end of the previous element
};

std::vector<IndexPointVtC> BuildVt(const GMP::Polyline3DC& polyline, bool absoluteX, std::uint32_t elements)
{
    std::vector<IndexPointVtC> points;
    PolylineInfoC walker(absoluteX);
    if (!walker.SetPolyline(AsPolycurve(polyline.GetVerticalAlignment())))
        return points;
    for (std::uint32_t count = 1; walker.MoveNext(); ++count) {
        if (!walker.GetPath().IsFirst() && count <= elements)
            continue;
        points.push_back({walker.MakeIndexPoint(), walker.GetPathStartX(), walker.GetPath().GetStartX(),
                          walker.GetSegment().GetStartX()});
        count = 0;
    }
    return points;
}

// The far end of a chain, pushed out along its first chord that has a length
std::optional<GMP::VertexC> PushOut(auto begin, auto end)
{
    const auto same = [&](const auto& p) { return p.x == begin->x && p.y == begin->y; };
    const auto next = std::find_if_not(begin, end, same);
    if (next == end)
        return std::nullopt;
    double direction = 0;
    GMP::VertexC far;
    const GMP::VertexC from(begin->x, begin->y);
    RCL_RectToPolar(from, {next->x, next->y}, &direction);
    RCL_Traverse(from, direction, PolylineInfoC::EXTENSION, 0, far);
    return far;
}

std::vector<PerimeterPointC> BuildPerimeter(const std::vector<IndexPointHzC>& points)
{
    if (points.empty())
        return {};
    const auto first = PushOut(points.begin(), points.end()), last = PushOut(points.rbegin(), points.rend());
    if (!first || !last)
        return {};
    std::vector<PerimeterPointC> all{{first->GetX(), first->GetY()}, {last->GetX(), last->GetY()}};
    for (const IndexPointHzC& point : points)
        all.push_back({point.x, point.y});
    std::sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.x < b.x || (a.x == b.x && a.y < b.y); });

    // Along the upper side from left to right, along the lower side back
    std::vector<PerimeterPointC> hull;
    const auto follow = [&](auto begin, auto end) {
        const std::size_t start = hull.size();
        for (auto it = begin; it != end; ++it) {
            const auto turnsLeft = [&] {
                const PerimeterPointC &a = hull[hull.size() - 2], &b = hull.back();
                return (b.x - a.x) * (it->y - b.y) - (b.y - a.y) * (it->x - b.x) >= 0;
            };
            while (hull.size() >= start + 2 && turnsLeft())
                hull.pop_back();
            hull.push_back(*it);
        }
        hull.pop_back();
    };
    follow(all.begin(), all.end());
    follow(all.rbegin(), all.rend());
    const auto lowest = std::min_element(hull.begin(), hull.end(),
                                         [](auto& a, auto& b) { return a.y < b.y || (a.y == b.y && a.x > b.x); });
    std::rotate(hull.begin(), lowest, hull.end());
    return hull;
}
} // namespace

IndexPointListC BuildIndexPoints(const GMP::Polyline3DC& polyline, bool absoluteX, std::uint32_t elements)
{
    IndexPointListC list;
    list.hz = HzBuilderC(polyline, absoluteX, elements).points;
    list.perimeter = BuildPerimeter(list.hz);
    list.vt = BuildVt(polyline, absoluteX, elements);
    return list;
}
} // namespace RCL
