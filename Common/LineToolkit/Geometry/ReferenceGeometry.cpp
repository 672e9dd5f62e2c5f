#include "Common/LineToolkit/Geometry/ReferenceGeometry.h"

#include "Numerix/Angle.h"
#include "Shapecalc/MultipointCurve.h"

namespace GTK {
namespace {
using GMP::Point3DC;
using GMP::SegmentC;
using StatusT = GtkDesignPointC::StatusT;

TYPE_DesignPointT GetKindOn(const SegmentC& element)
{
    return IsLine(element) ? DP_ON_LINE : AsArc(element) ? DP_ON_ARC : DP_NONE;
}

TYPE_DesignPointT GetKindOfJoint(const SegmentC& before, const SegmentC& after)
{
    if (AsArc(after))
        return DP_JOINT_TO_ARC;
    if (!IsLine(after))
        return DP_NONE;
    return IsLine(before) ? DP_ANGLE_POINT : AsArc(before) ? DP_ARC_TO_LINE : DP_NONE;
}

bool IsOfKnownKind(const SegmentC& element)
{
    return element.GetGeometryType() != SegmentC::GT_MULTIPOINT_CURVE;
}

// Through these points, where their chords follow it to the millimetre; else null
SegmentPtrT MakeArc(std::span<const Point3DC> points)
{
    constexpr double CLOSE = 0.001;
    const auto arc = GMP::MakeRef<GMP::CircularArcC>();
    if (arc->Create(points.front(), points[points.size() / 2], points.back()) != 0)
        return nullptr;
    const double radius = std::abs(arc->GetRadius());
    const auto getDistance = [](const Point3DC& a, const Point3DC& b) { return GMP::Plan::Between(a, b).Length(); };
    for (std::size_t i = 1; i < points.size(); ++i) {
        const double chord = getDistance(points[i - 1], points[i]);
        if (chord * chord > 8 * radius * CLOSE ||
            std::abs(getDistance(arc->GetCenterPoint(), points[i]) - radius) > CLOSE)
            return nullptr;
    }
    return arc;
}

// An irregular line, as the edge of a road, becomes arcs in its curves and lines from corner to corner.
std::vector<SegmentPtrT> GetPieces(const SegmentPtrT& element)
{
    const auto chords = element.Cast<const GMP::MultipointCurveC>();
    if (!chords)
        return {element};
    std::vector<Point3DC> points{chords->GetFromPoint()};
    for (Point3DC point; chords->GetPoint(static_cast<unsigned>(points.size()) - 1, point) == 0;)
        points.push_back(point);
    points.push_back(chords->GetToPoint());

    std::vector<SegmentPtrT> pieces;
    for (std::size_t from = 0, to = 1; to < points.size(); from = to++) {
        SegmentPtrT piece = GMP::MakeRef<GMP::LineC>(points[from], points[to]);
        while (to + 1 < points.size()) {
            const auto arc = MakeArc(std::span(points).subspan(from, to + 2 - from));
            if (!arc)
                break;
            piece = arc;
            ++to;
        }
        pieces.push_back(piece);
    }
    return pieces;
}

SegmentPtrT Copy(const SegmentC& element)
{
    return element.Clone().Cast<SegmentC>();
}

bool Fill(GMP::PolycurveC& target, const GtkReference2DC& source)
{
    for (std::size_t i = 0; i < source.GetSegmentCount(); ++i)
        if (target.AddSegment(*source.GetSegment(i)) != 0)
            return false;
    return true;
}

// The first joint, from the one before the element given, at which the measure exceeds the tolerance
template <class MeasureT>
std::optional<BreakT> FindBreak(const GtkReference2DC& chain, double tolerance, std::size_t first, MeasureT measure)
{
    for (std::size_t i = std::max<std::size_t>(first, 1); i < chain.GetSegmentCount(); ++i)
        if (const double value = measure(*chain.GetSegment(i - 1), *chain.GetSegment(i)); value > tolerance + 1e-10)
            return BreakT{i, value};
    return std::nullopt;
}
} // namespace

GtkReference2DC::GtkReference2DC(ReferenceTypeT type, bool isProfile) : m_eType(type), m_bProfile(isProfile) {}

const GtkReference3DC* GtkReference2DC::As3D() const
{
    return dynamic_cast<const GtkReference3DC*>(this);
}

GtkReference3DC* GtkReference2DC::As3D()
{
    return dynamic_cast<GtkReference3DC*>(this);
}

SegmentPtrT GtkReference2DC::GetSegment(std::size_t index) const
{
    return index < m_aSegments.size() ? m_aSegments[index] : nullptr;
}

const Point3DC* GtkReference2DC::GetStartPoint() const
{
    return IsEmpty() ? nullptr : &m_aSegments.front()->GetFromPoint();
}

const Point3DC* GtkReference2DC::GetEndPoint() const
{
    return IsEmpty() ? nullptr : &m_aSegments.back()->GetToPoint();
}

GMP::SpatialReferencePtrT GtkReference2DC::GetSpatialReference() const
{
    return IsEmpty() ? nullptr : m_aSegments.front()->GetSpatialReference();
}

double GtkReference2DC::GetDirection(const SegmentC& element, EndT end) const
{
    const double bearing = GetBearing(element, end);
    return std::isnan(bearing) || (m_bProfile && bearing >= std::numbers::pi) ? 0 : bearing;
}

TYPE_SpiralTypeT GtkReference2DC::GetSpiralType() const
{
    const auto last = std::find_if(m_aSegments.rbegin(), m_aSegments.rend(), [](const auto& element) {
        const auto kind = element->GetGeometryType();
        return kind == SegmentC::GT_CLOTHOID || kind == SegmentC::GT_PARABOLA3;
    });
    const bool isCubic = last != m_aSegments.rend() && (*last)->GetGeometryType() == SegmentC::GT_PARABOLA3;
    return isCubic ? ST_CubicParabola : ST_Clothoid;
}

bool GtkReference2DC::HasBlossCurve() const
{
    return std::ranges::any_of(m_aSegments, [](auto& e) { return e->GetGeometryType() == SegmentC::GT_BLOSS; });
}

bool GtkReference2DC::ContainsOnlyLinesAndArcs() const
{
    return std::ranges::all_of(m_aSegments, [](auto& element) { return IsLineOrArc(*element); });
}

bool GtkReference2DC::Is3DPoints() const
{
    bool isRaised = false;
    for (const auto& element : m_aSegments) {
        for (const double height : {element->GetFromPoint().GetZ(), element->GetToPoint().GetZ()}) {
            if (std::isnan(height))
                return false;
            isRaised = isRaised || m_bTechPoints || std::abs(height) >= TOLERANCE;
        }
    }
    return isRaised;
}

// --- Building

bool GtkReference2DC::BuildFromPolyline(const GMP::PolycurveC& source, const ToLocalT& toLocal)
{
    SegmentsT segments;
    std::size_t skipped = 0;
    for (unsigned p = 0; p < source.GetPathCount(); ++p) {
        const GMP::PathC& path = *source.GetPath(p);
        for (unsigned i = 0; i < path.GetSegmentCount(); ++i) {
            const SegmentPtrT element = toLocal ? toLocal(path[i]) : Copy(path[i]);
            if (!element)
                return false;
            for (const SegmentPtrT& piece : GetPieces(element))
                piece->GetLength() >= TOLERANCE ? segments.push_back(piece) : void(++skipped);
        }
    }
    if (segments.size() + skipped > MAX_ELEMENTS)
        return false;
    GtkReference2DC::Clear();
    SetSegments(segments);
    m_dStartChainage = 0;
    m_bTechPoints = bool(toLocal);
    return true;
}

GMP::RefCountPtrC<GMP::PolycurveC> GtkReference2DC::ExportToPolyline() const
{
    if (const auto* const inSpace = As3D()) {
        const auto line = UTL::MakeRef<GMP::Polyline3DC>(GetSpatialReference());
        return Fill(*line, *this) && Fill(*line->GetVerticalAlignment(), inSpace->GetProfile()) ? line : nullptr;
    }
    GMP::RefCountPtrC<GMP::PolycurveC> plan = UTL::MakeRef<GMP::Polyline2DC>(GetSpatialReference());
    if (IsArea())
        plan = UTL::MakeRef<GMP::Area2DC>(GetSpatialReference());
    return Fill(*plan, *this) ? plan : nullptr;
}

void GtkReference2DC::Clear()
{
    SetSegments({});
    m_strName.clear();
    m_bTechPoints = false;
}

void GtkReference2DC::Append(const SegmentPtrT& element)
{
    const double width = element->GetToPoint().GetX() - element->GetFromPoint().GetX();
    m_adStarts.push_back(m_adStarts.back() + (m_bProfile ? width : element->GetLength()));
    m_oIndex.Append(*element);
    m_aSegments.push_back(element);
}

void GtkReference2DC::SetSegments(const SegmentsT& segments)
{
    m_aSegments.clear();
    m_adStarts = {0};
    m_oIndex = {};
    for (const auto& element : segments)
        Append(element);
}

// --- Chainage and offset

std::optional<std::size_t> GtkReference2DC::FindSegmentAtChainage(double chainage) const
{
    const double along = chainage - m_dStartChainage;
    if (IsEmpty() || !IsSame(along, std::clamp(along, 0.0, GetLength())))
        return std::nullopt;
    if (IsSame(along, 0))
        return 0;
    const std::size_t next = std::ranges::upper_bound(m_adStarts, along) - m_adStarts.begin();
    const bool isAtNext = next < m_adStarts.size() && IsSame(along, m_adStarts[next]);
    return std::min(isAtNext ? next : next - 1, m_aSegments.size() - 1);
}

GtkDesignPointC GtkReference2DC::PlaceOnElement(TYPE_DesignPointT type, double chainage, std::size_t index) const
{
    return {.chainage = chainage,
            .type = type,
            .element = m_aSegments.at(index),
            .index = index,
            .elementStart = GetSegmentChainage(index)};
}

GtkDesignPointC GtkReference2DC::PlaceOnExtension(TYPE_DesignPointT type, double chainage, EndT end) const
{
    const bool isBefore = end == EndT::Start;
    const auto tangent =
        isBefore ? MakeTangent(*m_aSegments.front(), end, -1, 0) : MakeTangent(*m_aSegments.back(), end, 0, 1);
    return {.chainage = chainage,
            .type = type,
            .element = UTL::MakeRef<GMP::LineC>(tangent),
            .elementStart = isBefore ? m_dStartChainage - 1 : GetEndChainage()};
}

GtkDesignPointC GtkReference2DC::Locate(double chainage) const
{
    const auto index = FindSegmentAtChainage(chainage);
    if (!index)
        return PlaceOnExtension(DP_EXTENSION, chainage, chainage < m_dStartChainage ? EndT::Start : EndT::End);
    if (IsSame(chainage, m_dStartChainage))
        return PlaceOnElement(DP_BEGIN, m_dStartChainage, 0);
    if (IsSame(chainage, GetEndChainage()))
        return PlaceOnElement(DP_END, GetEndChainage(), *index);
    const SegmentC& element = *m_aSegments[*index];
    const bool isJoint = *index > 0 && IsSame(chainage, GetSegmentChainage(*index));
    return PlaceOnElement(isJoint ? GetKindOfJoint(*m_aSegments[*index - 1], element) : GetKindOn(element), chainage,
                          *index);
}

// The ends of such an arc are taken from what adjoins it; between them there is no point.
void GtkReference2DC::AvoidCentre(GtkDesignPointC& point, double offset) const
{
    if (!IsBeyondCentre(*point.element, offset))
        return;
    const auto before = point.type == DP_JOINT_TO_ARC ? m_aSegments[point.index - 1] : nullptr;
    if (point.type == DP_BEGIN) {
        point = PlaceOnExtension(DP_BEGIN_ON_EXTENSION, point.chainage, EndT::Start);
    } else if (point.type == DP_END) {
        point = PlaceOnExtension(DP_END_ON_EXTENSION, point.chainage, EndT::End);
    } else if (before && IsLineOrArc(*before) && !IsBeyondCentre(*before, offset)) {
        point = PlaceOnElement(DP_JOINT_ON_PREVIOUS, point.chainage, point.index - 1);
    } else {
        point.type = DP_NONE;
        point.status = StatusT::BeyondCentre;
    }
}

GtkDesignPointC GtkReference2DC::ComputePointAtChainage(double chainage, double offset) const
{
    const GtkDesignPointC failed{.chainage = chainage, .status = StatusT::Failed};
    if (IsEmpty() || !std::isfinite(chainage))
        return failed;
    GtkDesignPointC point = Locate(chainage);
    AvoidCentre(point, offset);
    if (!point.IsComputed())
        return point;
    const int result = point.element->ComputePointAlongCurve(point.chainage - point.elementStart, offset,
                                                             point.position, GMP::PT_CURVE, GMP::SE_TANGENT_BOTH);
    return result == 0 ? point : failed;
}

std::optional<GtkBasePointC> GtkReference2DC::ProjectPoint(const Point3DC& position, double goodEnough) const
{
    std::map<std::size_t, GtkBasePointC> feet;
    double nearest = INFINITY;
    const auto reach = [&] { return std::max(nearest + TOLERANCE, goodEnough); };
    m_oIndex.VisitFeet(position, reach, [&](std::size_t i) {
        if (const auto foot = ProjectOn(PlaceOnElement(GetKindOn(*m_aSegments[i]), 0, i), position, GMP::SE_NONE)) {
            nearest = std::min(nearest, std::abs(foot->offset));
            feet.emplace(i, *foot);
        }
    });
    for (const auto& [index, foot] : feet)
        if (std::abs(foot.offset) < nearest + TOLERANCE || std::abs(foot.offset) <= goodEnough)
            return foot;
    return IsEmpty() ? std::nullopt : ProjectOnExtensions(position);
}

std::optional<GtkBasePointC> GtkReference2DC::ProjectOnExtensions(const Point3DC& position) const
{
    const auto before = ProjectOn(PlaceOnExtension(DP_EXTENSION, 0, EndT::Start), position, GMP::SE_TANGENT_BEFORE);
    const auto after = ProjectOn(PlaceOnExtension(DP_EXTENSION, 0, EndT::End), position, GMP::SE_TANGENT_AFTER);
    const bool isBefore = before && (!after || std::abs(after->offset) - std::abs(before->offset) >= TOLERANCE);
    return isBefore ? before : after;
}

// --- Checks

std::optional<BreakT> GtkReference2DC::CheckContinuity(double tolerance, std::size_t first) const
{
    return FindBreak(*this, tolerance, first, [](const SegmentC& before, const SegmentC& after) {
        return GetDistance(before.GetToPoint(), after.GetFromPoint());
    });
}

std::optional<BreakT> GtkReference2DC::CheckTangentContinuity(double radians, std::size_t first) const
{
    return FindBreak(*this, radians, first, [this](const SegmentC& before, const SegmentC& after) {
        return std::abs(
            MAT::CalcDirectionDifference(GetDirection(before, EndT::End), GetDirection(after, EndT::Start)));
    });
}

std::optional<BreakT> GtkReference2DC::CheckClosure(double tolerance) const
{
    if (m_aSegments.size() < 2)
        return BreakT{0, 0};
    const Point3DC &start = *GetStartPoint(), &end = *GetEndPoint();
    const double gap = m_bProfile ? std::abs(end.GetY() - start.GetY()) : GetDistance(start, end);
    return gap > tolerance + 1e-10 ? std::optional(BreakT{m_aSegments.size() - 1, gap}) : std::nullopt;
}

ComparisonT GtkReference2DC::Compare(const GtkReference2DC& other) const
{
    const auto isSame = [](const SegmentPtrT& a, const SegmentPtrT& b) { return IsSameElement(*a, *b); };
    const auto [own, others] = std::ranges::mismatch(m_aSegments, other.m_aSegments, isSame);
    if (m_eType != other.m_eType || others != other.m_aSegments.end())
        return ComparisonT::Different;
    const auto profile =
        As3D() && other.As3D() ? As3D()->GetProfile().Compare(other.As3D()->GetProfile()) : ComparisonT::Equal;
    return profile == ComparisonT::Equal && own != m_aSegments.end() ? ComparisonT::Longer : profile;
}

// --- Editing

bool GtkReference2DC::AddSegment(const SegmentC& element)
{
    if (!IsOfKnownKind(element))
        return false;
    if (!element.IsEmpty())
        Append(Copy(element));
    return true;
}

bool GtkReference2DC::InsertSegment(const SegmentC& element, std::size_t index, AdjustT adjust)
{
    SegmentsT segments = m_aSegments;
    if (index >= segments.size() || element.IsEmpty() || !IsOfKnownKind(element) ||
        !Join(segments, index, element.GetToPoint(), GetDirection(element, EndT::End), adjust))
        return false;
    segments.insert(segments.begin() + index, Copy(element));
    SetSegments(segments);
    return true;
}

bool GtkReference2DC::RemoveSegment(std::size_t index, AdjustT adjust)
{
    SegmentsT segments = m_aSegments;
    if (index >= segments.size())
        return false;
    if (index + 1 < segments.size()) {
        const Point3DC joint = index > 0 ? segments[index - 1]->GetToPoint() : segments[0]->GetFromPoint();
        const double bearing =
            index > 0 ? GetDirection(*segments[index - 1], EndT::End) : GetDirection(*segments[1], EndT::Start);
        if (!Join(segments, index + 1, joint, bearing, adjust))
            return false;
    }
    segments.erase(segments.begin() + index);
    SetSegments(segments);
    return true;
}

// What is moved keeps the gap and the angle that it had to the old element.
bool GtkReference2DC::ReplaceSegment(std::size_t index, const SegmentC& element, AdjustT adjust, ReplaceT kind)
{
    const SegmentPtrT old = GetSegment(index);
    if (!old || element.IsEmpty() || !IsOfKnownKind(element) ||
        (kind == ReplaceT::SameKind && old->GetGeometryType() != element.GetGeometryType()))
        return false;
    SegmentsT segments = m_aSegments;
    const double bearing = GetDirection(element, EndT::End);
    const bool isJoined = adjust == AdjustT::MoveAll || index + 1 == segments.size()
                              ? Transform(segments, GMP::Plan::Between(old->GetToPoint(), element.GetToPoint()),
                                          bearing - GetDirection(*old, EndT::End), index + 1)
                              : Join(segments, index + 1, element.GetToPoint(), bearing, adjust);
    if (!isJoined)
        return false;
    segments[index] = Copy(element);
    SetSegments(segments);
    return true;
}

bool GtkReference2DC::ReshapeSegment(std::size_t index, const Point3DC& start, std::optional<double> bearing)
{
    SegmentsT segments = m_aSegments;
    if (index >= segments.size() ||
        !Join(segments, index, start, bearing.value_or(0), bearing ? AdjustT::KeepTangent : AdjustT::KeepRadius))
        return false;
    SetSegments(segments);
    return true;
}

bool GtkReference2DC::TransformSegments(GMP::Plan::VecC shift, double turn, std::size_t first)
{
    SegmentsT segments = m_aSegments;
    if (!Transform(segments, shift, turn, first))
        return false;
    SetSegments(segments);
    return true;
}

bool GtkReference2DC::Join(SegmentsT& segments, std::size_t index, const Point3DC& joint, double bearing,
                           AdjustT adjust) const
{
    const SegmentPtrT next = segments[index];
    if (adjust == AdjustT::MoveAll)
        return Transform(segments, GMP::Plan::Between(next->GetFromPoint(), joint),
                         bearing - GetDirection(*next, EndT::Start), index);
    segments[index] = Reshape(*next, joint, adjust == AdjustT::KeepTangent ? std::optional(bearing) : std::nullopt);
    return RunsForwards(segments[index]);
}

bool GtkReference2DC::Transform(SegmentsT& segments, GMP::Plan::VecC shift, double turn, std::size_t first) const
{
    if (first >= segments.size())
        return true;
    const GMP::VertexC pivot = segments[first]->GetFromPoint();
    for (auto& element : std::span(segments).subspan(first)) {
        const auto moved = MoveElement(*element, pivot, turn, shift);
        if (!RunsForwards(moved))
            return false;
        // What follows a parabola goes on from where that now ends.
        if (element->GetGeometryType() == SegmentC::GT_PARABOLA2) {
            const auto chord =
                MoveElement(GMP::LineC(element->GetFromPoint(), element->GetToPoint()), pivot, turn, shift);
            shift = shift + GMP::Plan::Between(chord->GetToPoint(), moved->GetToPoint());
        }
        element = moved;
    }
    return true;
}

bool GtkReference2DC::RunsForwards(const SegmentPtrT& element) const
{
    return element && (!m_bProfile || element->GetToPoint().GetX() >= element->GetFromPoint().GetX());
}
} // namespace GTK
