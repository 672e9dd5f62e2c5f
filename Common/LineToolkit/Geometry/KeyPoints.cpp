#include "Common/LineToolkit/Geometry/KeyPoints.h"

#include "Shapecalc/Parabola2.h"

namespace GTK {
namespace {
using GMP::SegmentC;
using PointsT = std::vector<GtkDesignPointC>;

// Where two lines or arcs meet
class CornerC {
public:
    CornerC(const GtkReferenceGeometryC& reference, std::size_t before, std::size_t after, double offset)
        : m_oBefore(reference.PlaceOnElement(DP_ANGLE_BACK, reference.GetSegmentChainage(before + 1), before)),
          m_oAfter(reference.PlaceOnElement(DP_ANGLE_FORWARD, reference.GetSegmentChainage(after), after)),
          m_dOffset(offset),
          m_dDeflection(GetDeflection(*m_oBefore.element, *m_oAfter.element))
    {}

    bool IsOfLinesAndArcs() const { return IsLineOrArc(*m_oBefore.element) && IsLineOrArc(*m_oAfter.element); }
    bool IsTangent() const { return std::abs(m_dDeflection) < TANGENT_TOLERANCE; }
    bool IsOutside() const { return (m_dDeflection >= 0) == (m_dOffset < 0); }

    // The offset points of the two elements are more than a centimetre apart, and their lines meet.
    bool NeedsIntersection() const
    {
        const double least = std::max(0.01 / std::abs(m_dOffset), TANGENT_TOLERANCE);
        return std::abs(m_dDeflection) >= least && std::numbers::pi - std::abs(m_dDeflection) >= least;
    }

    // Square to the end of the element before, or to the start of that after
    std::optional<GtkDesignPointC> GetSquarePoint(bool isForward) const
    {
        GtkDesignPointC point = isForward ? m_oAfter : m_oBefore;
        const double along = isForward ? 0 : point.element->GetLength();
        if (IsBeyondCentre(*point.element, m_dOffset) ||
            point.element->ComputePointAlongCurve(along, m_dOffset, point.position) != 0)
            return std::nullopt;
        return point;
    }

    std::optional<GtkDesignPointC> GetIntersection(TYPE_DesignPointT type) const
    {
        const auto position = IntersectOffsetElements(*m_oBefore.element, *m_oAfter.element, m_dOffset);
        if (!position)
            return std::nullopt;
        const bool isBack = type & Kinds::AT_END;
        GtkDesignPointC point = isBack ? m_oBefore : m_oAfter;
        point.type = type;
        point.position = *position;
        point.chainage += MeasureFromTangent(*point.element, isBack ? EndT::End : EndT::Start, *position).along;
        return point;
    }

private:
    GtkDesignPointC m_oBefore;
    GtkDesignPointC m_oAfter;
    double m_dOffset;
    double m_dDeflection;
};

// What stands for a vertex at a corner: outside it the two square points with the intersection between them, inside it
// the intersection alone. An area has the second half of its corner at the start and the first half at the end.
void AddCorner(PointsT& points, const GtkDesignPointC& vertex, const CornerC& corner, bool useForwardTangent)
{
    const auto add = [&](const std::optional<GtkDesignPointC>& point) {
        if (point)
            points.push_back(*point);
        return point.has_value();
    };
    const bool isBegin = vertex.type == DP_BEGIN, isEnd = vertex.type == DP_END;
    if (!corner.NeedsIntersection()) {
        const bool isBetweenLines = vertex.type == DP_ANGLE_POINT;
        const bool staysAsItIs = isBegin || isEnd || (!isBetweenLines && corner.IsTangent());
        add(staysAsItIs ? vertex : corner.GetSquarePoint(!isBetweenLines || useForwardTangent));
        return;
    }
    const auto intersection = corner.GetIntersection(isBegin             ? DP_BEGIN_INTERSECTION
                                                     : isEnd             ? DP_END_INTERSECTION
                                                     : useForwardTangent ? DP_INTERSECTION_FORWARD
                                                                         : DP_INTERSECTION_BACK);
    if (!intersection && (isBegin || isEnd || !corner.IsOutside())) {
        add(vertex);
        return;
    }
    if (corner.IsOutside() && !isBegin)
        add(corner.GetSquarePoint(false));
    add(intersection);
    if (corner.IsOutside() && !isEnd)
        add(corner.GetSquarePoint(true));
}

void AddVertex(PointsT& points, const GtkReferenceGeometryC& reference, GtkDesignPointC vertex,
               const DesignSettingsT& settings)
{
    if (vertex.type == DP_ARC_TO_LINE && IsBeyondCentre(*reference.GetSegment(vertex.index - 1), settings.offset))
        vertex.type = DP_ARC_TO_LINE_AFTER_SHIFT;
    const bool closesArea = reference.IsArea() && vertex.Is(DP_BEGIN | DP_END);
    if (closesArea || vertex.Is(DP_ANGLE_POINT | DP_JOINT_TO_ARC | DP_ARC_TO_LINE)) {
        const CornerC corner(reference, (closesArea ? reference.GetSegmentCount() : vertex.index) - 1,
                             closesArea ? 0 : vertex.index, settings.offset);
        if (corner.IsOfLinesAndArcs())
            return AddCorner(points, vertex, corner, settings.useForwardTangent);
    }
    points.push_back(vertex);
}

void AddCurveKeyPoints(PointsT& points, const GtkReferenceGeometryC& reference, std::size_t index, double offset)
{
    auto point = reference.PlaceOnElement(DP_ARC_CENTRE, reference.GetSegmentChainage(index), index);
    const auto* const arc = AsArc(*point.element);
    if (!arc)
        return;
    point.position = arc->GetCenterPoint();
    points.push_back(point);
    point.type = DP_ARC_MIDDLE;
    point.chainage += arc->GetLength() / 2;
    if (!IsBeyondCentre(*arc, offset) && arc->ComputePointAlongCurve(arc->GetLength() / 2, offset, point.position) == 0)
        points.push_back(point);
}

PointsT ComputePlanKeyPoints(const GtkReferenceGeometryC& reference, const DesignSettingsT& settings)
{
    PointsT points;
    points.reserve(reference.GetSegmentCount() + 1);
    for (std::size_t i = 0; i <= reference.GetSegmentCount(); ++i) {
        const auto vertex = reference.ComputePointAtChainage(reference.GetSegmentChainage(i), settings.offset);
        if (!vertex.IsComputed())
            continue;
        AddVertex(points, reference, vertex, settings);
        if (i < reference.GetSegmentCount())
            AddCurveKeyPoints(points, reference, i, settings.offset);
    }
    std::erase_if(points, [&](const auto& point) { return !point.Is(settings.filter); });
    return points;
}

struct ProfileKeyT {
    double chainage;
    TYPE_DesignPointT type;
};

// Within a curve of the profile; the chainage counts from the start of the curve.
std::optional<ProfileKeyT> FindHighOrLowPoint(const SegmentC& element)
{
    const double from = element.GetFromPoint().GetX(), width = element.GetToPoint().GetX() - from;
    ProfileKeyT found{NAN, DP_UNSET};
    if (const auto* const arc = AsArc(element))
        found = {arc->GetCenterPoint().GetX() - from, arc->IsClockwise() ? DP_HIGH_POINT : DP_LOW_POINT};
    if (const auto* const parabola = dynamic_cast<const GMP::Parabola2C*>(&element)) {
        const double change = parabola->GetGradeOut() - parabola->GetGradeIn();
        found = {-parabola->GetGradeIn() * width / change, change < 0 ? DP_HIGH_POINT : DP_LOW_POINT};
    }
    return found.chainage >= TOLERANCE && width - found.chainage >= TOLERANCE ? std::optional(found) : std::nullopt;
}

std::vector<ProfileKeyT> FindProfileKeys(const GtkReference3DC& reference, std::uint32_t filter)
{
    std::vector<ProfileKeyT> keys;
    const auto addVertex = [&](const GMP::Point3DC& vertex) {
        const double chainage = reference.GetStartChainage() + vertex.GetX();
        keys.push_back({chainage, reference.ClassifyProfilePoint(chainage).type});
    };
    const GtkReference2DC& profile = reference.GetProfile();
    for (std::size_t i = 0; i < profile.GetSegmentCount(); ++i) {
        addVertex(profile.GetSegment(i)->GetFromPoint());
        if (const auto extreme = FindHighOrLowPoint(*profile.GetSegment(i)))
            keys.push_back({keys.back().chainage + extreme->chainage, extreme->type});
    }
    if (!profile.IsEmpty())
        addVertex(*profile.GetEndPoint());
    std::erase_if(keys, [=](const auto& key) { return !(key.type & filter); });
    return keys;
}

PointsT MergeProfile(const PointsT& plan, const GtkReference3DC& reference, const DesignSettingsT& settings)
{
    PointsT points;
    points.reserve(plan.size());
    auto next = plan.begin();
    for (const auto& key : FindProfileKeys(reference, settings.verticalFilter)) {
        const auto isHere = [&] { return next != plan.end() && IsSame(next->GetReferenceChainage(), key.chainage); };
        while (next != plan.end() && !isHere() && next->GetReferenceChainage() < key.chainage)
            points.push_back(*next++);
        auto point = isHere() ? *next++ : reference.ComputePointAtChainage(key.chainage, settings.offset);
        point.verticalType = key.type;
        if (point.IsComputed())
            points.push_back(point);
    }
    points.insert(points.end(), next, plan.end());
    return points;
}

// A reference in stretches that have one increment each: the tangent before the start, each element from its start to
// just before its end, and the rest.
class StretchesC {
public:
    StretchesC(const GtkReferenceGeometryC& reference, const DesignSettingsT& settings)
        : m_oReference(reference), m_oSettings(settings), m_lLast(static_cast<long>(reference.GetSegmentCount()))
    {}

    bool Has(long stretch) const { return stretch >= -1 && stretch <= m_lLast; }

    long Find(double chainage) const
    {
        if (chainage >= GetStart(m_lLast))
            return m_lLast;
        const auto index = m_oReference.FindSegmentAtChainage(chainage);
        return index ? static_cast<long>(*index) : -1;
    }

    double GetStart(long stretch) const
    {
        return stretch < 0         ? -INFINITY
               : stretch > m_lLast ? INFINITY
                                   : m_oReference.GetSegmentChainage(stretch) - TOLERANCE;
    }

    // All points of a stretch are of one kind, but for that on its start: two tell whether any is wanted.
    std::optional<GtkDesignPointC> FindPoint(long stretch, double low, double high, bool isForward) const
    {
        const double step = GetIncrement(stretch);
        if (!(step >= TOLERANCE))
            return std::nullopt;
        const double first = std::ceil(std::max(low, GetStart(stretch)) / step);
        const double last = std::ceil(std::min(high, GetStart(stretch + 1)) / step) - 1;
        for (const double multiple : {isForward ? first : last, isForward ? first + 1 : first}) {
            if (multiple < first || multiple > last)
                continue;
            const auto point = m_oReference.ComputePointAtChainage(multiple * step + 0.0, m_oSettings.offset);
            if (point.IsComputed() && point.Is(m_oSettings.filter))
                return point;
        }
        return std::nullopt;
    }

private:
    double GetIncrement(long stretch) const
    {
        const auto element = stretch < 0 ? nullptr : m_oReference.GetSegment(stretch);
        const auto* const arc = element ? AsArc(*element) : nullptr;
        const bool isSmall = arc && std::abs(arc->GetRadius()) <= m_oSettings.smallRadius + 1e-8;
        return m_oSettings.densify && isSmall ? m_oSettings.curveIncrement : m_oSettings.increment;
    }

    const GtkReferenceGeometryC& m_oReference;
    const DesignSettingsT& m_oSettings;
    const long m_lLast;
};
} // namespace

PointsT ComputeKeyPoints(const GtkReferenceGeometryC& reference, const DesignSettingsT& settings)
{
    PointsT plan = ComputePlanKeyPoints(reference, settings);
    if (plan.empty() || !reference.As3D())
        return plan;
    return MergeProfile(plan, *reference.As3D(), settings);
}

std::optional<GtkDesignPointC> FindIncrementedPoint(const GtkReferenceGeometryC& reference,
                                                    const DesignSettingsT& settings, double from, double limit)
{
    const bool isForward = limit > from;
    const double low = std::min(from, limit) + TOLERANCE, high = std::max(from, limit) - TOLERANCE;
    const StretchesC stretches(reference, settings);
    for (long stretch = stretches.Find(from); stretches.Has(stretch); stretch += isForward ? 1 : -1) {
        if (isForward ? stretches.GetStart(stretch) > high : stretches.GetStart(stretch + 1) < low)
            break;
        if (const auto point = stretches.FindPoint(stretch, low, high, isForward))
            return point;
    }
    return std::nullopt;
}
} // namespace GTK
