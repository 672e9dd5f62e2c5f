#include "Applications/WMX/RefLine/Reference.h"

#include "Common/LineToolkit/Geometry/Elements.h"
#include "Numerix/Angle.h"

namespace REF {
namespace {
using GMP::Point3DC;

Point3DC Step(Point3DC point, double bearing, double distance)
{
    point.SetX(point.GetX() + distance * std::sin(bearing));
    point.SetY(point.GetY() + distance * std::cos(bearing));
    return point;
}

void AddSpatialValues(ReductionT& result, const ReferenceC& reference, const FootT& foot, double height)
{
    const double gradient = (reference.GetEnd().GetZ() - reference.GetStart().GetZ()) / reference.GetLength();
    const double below = foot.point.GetZ() - height, sloped = foot.along * std::hypot(1, gradient);
    if (std::isnan(below) || std::isnan(gradient))
        return;
    if (reference.GetRadius()) {
        result.perpendicular = std::hypot(below, foot.offset);
        result.perpendicularHeight = below;
        result.spatialAlong = std::abs(sloped);
        return;
    }
    const double grade = std::atan(gradient), square = below * std::cos(grade);
    result.perpendicular = (below > 0 ? -1 : 1) * std::hypot(square, foot.offset);
    result.perpendicularHeight = -square;
    result.spatialAlong = sloped - below * std::sin(grade);
}
} // namespace

ValueC Known(double value)
{
    return std::isnan(value) ? ValueC() : value;
}

ValueC Sum(ValueC a, ValueC b)
{
    return a && b ? ValueC(*a + *b) : ValueC();
}

ValueC Difference(ValueC a, ValueC b)
{
    return a && b ? ValueC(*a - *b) : ValueC();
}

bool OffsetsT::IsAny() const
{
    return std::max({std::abs(offset), std::abs(shift), std::abs(rotation), std::abs(height)}) > 1e-10;
}

std::optional<ReferenceC> ReferenceC::Move(const OffsetsT& by) const
{
    const auto* const arc = GTK::AsArc(*m_poElement);
    if (IsBeyondCentre(by.offset))
        return std::nullopt;
    Point3DC start = GetPoint(arc ? 0 : by.shift, by.offset);
    Point3DC end = arc ? GetPoint(GetLength(), by.offset) : Step(start, GetBearing(0) + by.rotation, GetLength());
    start.SetZ(GetStart().GetZ() + by.height);
    end.SetZ(GetEnd().GetZ() + by.height);
    if (!arc)
        return ReferenceC(UTL::MakeRef<GMP::LineC>(start, end));
    const auto moved = UTL::MakeRef<GMP::CircularArcC>();
    if (moved->Create(start, end, arc->GetCenterPoint(), arc->IsClockwise(), 0.001) != 0)
        return std::nullopt;
    return ReferenceC(moved);
}

double ReferenceC::GetBearing(double along) const
{
    const ValueC radius = GetRadius();
    return MAT::AdjustAngle(GTK::GetBearing(*m_poElement, GTK::EndT::Start) + (radius ? along / *radius : 0));
}

ValueC ReferenceC::GetHeight(double along) const
{
    return Known(GetStart().GetZ() + (GetEnd().GetZ() - GetStart().GetZ()) * along / GetLength());
}

bool ReferenceC::IsBeyondCentre(double offset) const
{
    return GTK::IsBeyondCentre(*m_poElement, offset);
}

Point3DC ReferenceC::GetPoint(double along, double offset) const
{
    Point3DC point;
    m_poElement->ComputePointAlongCurve(along, offset, point, GMP::PT_CURVE, GMP::SE_CURVE_BOTH);
    return point;
}

Point3DC ReferenceC::GetGridPoint(double along, double across) const
{
    return Step(GetPoint(along, 0), GetBearing(0) + std::numbers::pi / 2, across);
}

std::optional<FootT> ReferenceC::Project(const Point3DC& point) const
{
    FootT foot{0, 0, Point3DC()};
    const auto result = m_poElement->ProjectPointToCurve(point, GMP::PT_CURVE, foot.point, GMP::SE_CURVE_BOTH,
                                                         &foot.along, &foot.offset);
    return result == 0 ? std::optional(foot) : std::nullopt;
}

double ReferenceC::GetWayAlong(double from, double to) const
{
    const ValueC radius = GetRadius();
    return radius ? std::remainder(to - from, 2 * std::numbers::pi * *radius) : to - from;
}

ReductionT Reduce(const ReferenceC& reference, const Point3DC& point)
{
    if (point.IsEmpty())
        return {};
    ReductionT result{.aboveStart = Known(point.GetZ() - reference.GetStart().GetZ()),
                      .toStartPoint = GTK::GetDistance(point, reference.GetStart()),
                      .toEndPoint = GTK::GetDistance(point, reference.GetEnd())};
    if (const auto foot = reference.Project(point)) {
        result.along = foot->along;
        result.toEnd = reference.GetLength() - foot->along;
        result.offset = foot->offset;
        AddSpatialValues(result, reference, *foot, point.GetZ());
    }
    return result;
}
} // namespace REF
