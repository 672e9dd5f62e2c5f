#include "Common/LineToolkit/Geometry/BasePointCalculator.h"

namespace GTK {
namespace {
using GMP::Point3DC;

GMP::SegmentExtensionT Beyond(EndT end)
{
    return end == EndT::Start ? GMP::SE_TANGENT_BEFORE : GMP::SE_TANGENT_AFTER;
}

// How far a foot lies beyond that end of its element
double GetOverhang(const GtkDesignPointC& foot, EndT end)
{
    return end == EndT::Start ? foot.elementStart - foot.chainage : foot.chainage - foot.GetElementEnd();
}

// From that end outwards, a metre farther than the overhang
GMP::LineC MakeExtension(const GMP::SegmentC& element, EndT end, double overhang)
{
    const double length = std::max(overhang, TOLERANCE) + 1;
    return MakeTangent(element, end, 0, end == EndT::Start ? -length : length);
}

// Along the tangent at that end, to a metre beyond two distances from it
GMP::LineC MakeSpan(const GMP::SegmentC& element, EndT end, double a, double b)
{
    return MakeTangent(element, end, std::min(a, b) - 1, std::max(a, b) + 1);
}

bool ExtendToFoot(GtkBasePointC& foot, EndT end)
{
    const double overhang = GetOverhang(foot, end);
    if (overhang >= -TOLERANCE)
        foot.extension = MakeExtension(*foot.element, end, overhang);
    return overhang >= -TOLERANCE;
}

EndT GetNearerEnd(const GtkReferenceGeometryC& reference, double chainage)
{
    return chainage - reference.GetStartChainage() < TOLERANCE ? EndT::Start : EndT::End;
}
} // namespace

GMP::LineC GetExtensionLine(const GtkReferenceGeometryC& reference, const GtkDesignPointC& point)
{
    if (point.type != DP_EXTENSION || reference.IsEmpty())
        return GMP::LineC();
    if (GetNearerEnd(reference, point.chainage) == EndT::Start)
        return MakeExtension(*reference.GetSegment(0), EndT::Start, reference.GetStartChainage() - point.chainage);
    return MakeExtension(*reference.GetSegment(reference.GetSegmentCount() - 1), EndT::End,
                         point.chainage - reference.GetEndChainage());
}

bool GtkBasePointCalculatorC::SetDesignPoint(const Point3DC& position, TYPE_DesignPointT type, double chainage,
                                             double offset)
{
    const GtkDesignPointC stored{.chainage = chainage, .type = type, .position = position};
    const auto placed = m_oReference.IsEmpty() ? std::nullopt : Place(stored, offset);
    m_oPoint = placed.value_or(stored);
    m_oPoint.position = position;
    return placed.has_value();
}

std::optional<GtkDesignPointC> GtkBasePointCalculatorC::Place(const GtkDesignPointC& stored, double offset) const
{
    const double chainage = stored.chainage;
    const bool isBefore = chainage <= m_oReference.GetStartChainage();
    if (stored.Is(DP_EXTENSION) && !isBefore && chainage < m_oReference.GetEndChainage())
        return std::nullopt;
    if (stored.Is(DP_EXTENSION | DP_BEGIN_ON_EXTENSION | DP_END_ON_EXTENSION))
        return m_oReference.PlaceOnExtension(stored.type, chainage,
                                             isBefore || stored.Is(Kinds::BEGIN) ? EndT::Start : EndT::End);

    auto index = m_oReference.FindSegmentAtChainage(chainage);
    if (stored.Is(Kinds::BEGIN))
        index = 0;
    else if (stored.Is(Kinds::END))
        index = m_oReference.GetSegmentCount() - 1;
    else if (stored.Is(Kinds::INTERSECTION))
        index = FindIntersection(stored, offset);
    else if (stored.Is(Kinds::AT_END) && index && !IsSame(chainage, m_oReference.GetEndChainage()))
        index = *index > 0 ? std::optional(*index - 1) : std::nullopt;
    if (!index)
        return std::nullopt;
    return m_oReference.PlaceOnElement(stored.type, chainage, *index);
}

// The element along whose tangent the position has the stored chainage and offset
std::optional<std::size_t> GtkBasePointCalculatorC::FindIntersection(const GtkDesignPointC& stored, double offset) const
{
    const bool isBack = stored.Is(Kinds::AT_END);
    const std::size_t count = m_oReference.GetSegmentCount();
    for (std::size_t step = 1; step < count; ++step) {
        const std::size_t joint = isBack ? count - step : step, index = isBack ? joint - 1 : joint;
        const auto found =
            MeasureFromTangent(*m_oReference.GetSegment(index), isBack ? EndT::End : EndT::Start, stored.position);
        if (IsSame(m_oReference.GetSegmentChainage(joint) + found.along, stored.chainage) &&
            IsSame(found.offset, offset))
            return index;
    }
    return std::nullopt;
}

std::optional<GtkBasePointC> GtkBasePointCalculatorC::ProjectPointToCurve(const Point3DC& position,
                                                                          double goodEnough) const
{
    FootT foot = m_oPoint.element && m_oPoint.IsComputed() ? ProjectNearby(position) : std::nullopt;
    if (!foot)
        foot = m_oReference.ProjectPoint(position, goodEnough);
    if (foot && foot->type == DP_EXTENSION)
        foot->extension = GetExtensionLine(m_oReference, *foot);
    return foot;
}

GtkBasePointCalculatorC::FootT GtkBasePointCalculatorC::ProjectNearby(const Point3DC& position) const
{
    const bool isArc = AsArc(*m_oPoint.element);
    if (m_oPoint.Is(Kinds::ALONG_LINE) && IsLine(*m_oPoint.element))
        return ProjectAlongLine(position);
    if (m_oPoint.Is(Kinds::ALONG_ARC) && isArc)
        return ProjectAlongArc(position);
    if (m_oPoint.Is(Kinds::CORNER | Kinds::SHIFTED))
        return ProjectAtCorner(position);
    if (m_oPoint.Is(DP_EXTENSION))
        return ProjectOnExtension(position, GetNearerEnd(m_oReference, m_oPoint.chainage));
    if (m_oPoint.Is(DP_BEGIN | DP_END))
        return ProjectAtEnd(position, m_oPoint.Is(DP_BEGIN) ? EndT::Start : EndT::End);
    if (m_oPoint.Is(DP_JOINT_TO_ARC | DP_ARC_TO_LINE))
        return ProjectAtJoint(position);
    if (m_oPoint.Is(DP_ARC_CENTRE) && isArc)
        return ProjectOnTangent(position, DP_ARC_CENTRE, EndT::Start, GMP::SE_TANGENT_BOTH);
    return std::nullopt;
}

SegmentPtrT GtkBasePointCalculatorC::GetNeighbour(EndT end) const
{
    if (end == EndT::End)
        return m_oReference.GetSegment(m_oPoint.index + 1);
    return m_oPoint.index > 0 ? m_oReference.GetSegment(m_oPoint.index - 1) : nullptr;
}

// No element goes on there in the same direction.
bool GtkBasePointCalculatorC::IsOpen(EndT end) const
{
    const auto neighbour = GetNeighbour(end);
    return !neighbour || !(end == EndT::Start ? CheckTangency(*neighbour, *m_oPoint.element)
                                              : CheckTangency(*m_oPoint.element, *neighbour));
}

GtkBasePointCalculatorC::FootT GtkBasePointCalculatorC::ProjectAlongLine(const Point3DC& position) const
{
    FootT foot = ProjectOn(m_oPoint, position, GMP::SE_TANGENT_BOTH);
    if (!foot)
        return foot;
    foot->type = DP_ON_LINE;
    for (const EndT end : {EndT::Start, EndT::End}) {
        if (GetOverhang(*foot, end) > 0 && !IsOpen(end))
            return std::nullopt;
        if (ExtendToFoot(*foot, end))
            foot->type = DP_ON_LINE_EXTENSION;
    }
    return foot;
}

GtkBasePointCalculatorC::FootT GtkBasePointCalculatorC::ProjectAlongArc(const Point3DC& position) const
{
    const bool isMiddle = m_oPoint.Is(Kinds::ARC_MIDDLE);
    FootT foot = ProjectOn(m_oPoint, position, GMP::SE_NONE);
    if (foot)
        foot->type = isMiddle ? DP_ARC_MIDDLE : DP_ON_ARC;
    for (const EndT end : {EndT::Start, EndT::End})
        if (!foot && IsOpen(end))
            foot =
                ProjectOnTangent(position, isMiddle ? DP_ARC_MIDDLE_EXTENSION : DP_ON_ARC_EXTENSION, end, Beyond(end));
    return foot;
}

GtkBasePointCalculatorC::FootT GtkBasePointCalculatorC::ProjectAtCorner(const Point3DC& position) const
{
    const EndT end = m_oPoint.Is(Kinds::AT_END) ? EndT::End : EndT::Start;
    if (AsArc(*m_oPoint.element) && m_oPoint.Is(Kinds::CORNER))
        return ProjectOnTangent(position, m_oPoint.type, end, GMP::SE_TANGENT_BOTH);
    FootT foot = IsLine(*m_oPoint.element) ? ProjectOn(m_oPoint, position, GMP::SE_TANGENT_BOTH) : std::nullopt;
    const double corner = m_oPoint.GetReferenceChainage();
    if (foot)
        foot->extension = MakeSpan(*m_oPoint.element, end, foot->chainage - corner, m_oPoint.chainage - corner);
    return foot;
}

// Between lines the first and the last go on beyond their inner ends too.
GtkBasePointCalculatorC::FootT GtkBasePointCalculatorC::ProjectAtEnd(const Point3DC& position, EndT end) const
{
    const EndT inner = end == EndT::Start ? EndT::End : EndT::Start;
    const auto neighbour = GetNeighbour(inner);
    const bool goesOn = IsLine(*m_oPoint.element) && (!neighbour || IsLine(*neighbour));
    FootT foot = ProjectOn(m_oPoint, position, goesOn ? Beyond(inner) : GMP::SE_NONE);
    if (foot && goesOn)
        ExtendToFoot(*foot, inner);
    return foot ? foot : ProjectOnExtension(position, end);
}

GtkBasePointCalculatorC::FootT GtkBasePointCalculatorC::ProjectAtJoint(const Point3DC& position) const
{
    const FootT foot = ProjectOn(m_oPoint, position, GMP::SE_NONE);
    if (foot || m_oPoint.index == 0)
        return foot;
    return ProjectOn(m_oReference.PlaceOnElement(m_oPoint.type, 0, m_oPoint.index - 1), position, GMP::SE_NONE);
}

// The foot's element is the metre of the tangent that lies beyond the arc.
GtkBasePointCalculatorC::FootT GtkBasePointCalculatorC::ProjectOnTangent(const Point3DC& position,
                                                                         TYPE_DesignPointT type, EndT end,
                                                                         GMP::SegmentExtensionT extension) const
{
    const GMP::SegmentC& arc = *m_oPoint.element;
    const double joint = end == EndT::Start ? m_oPoint.elementStart : m_oPoint.GetElementEnd();
    const double from = end == EndT::Start ? -1 : 0;
    FootT foot = ProjectOn({.type = type,
                            .element = UTL::MakeRef<GMP::LineC>(MakeTangent(arc, end, from, from + 1)),
                            .elementStart = joint + from},
                           position, extension);
    if (foot)
        foot->extension = extension == GMP::SE_TANGENT_BOTH ? MakeSpan(arc, end, 0, foot->chainage - joint)
                                                            : MakeExtension(arc, end, std::abs(foot->chainage - joint));
    return foot;
}

GtkBasePointCalculatorC::FootT GtkBasePointCalculatorC::ProjectOnExtension(const Point3DC& position, EndT end) const
{
    return ProjectOn(m_oReference.PlaceOnExtension(DP_EXTENSION, 0, end), position, Beyond(end));
}
} // namespace GTK
