#include "Applications/Common/COGO/Geometry/Arc.h"

#include "Numerix/Angle.h"
#include "Numerix/Cogo.h"
#include "Numerix/GridPoint.h"

#include <cmath>
#include <numbers>

namespace COG {
namespace {
using std::numbers::pi;

// The foot without height, and the centre
FootT FindFoot(ArcT& arc, const PositionC& point)
{
    FootT foot{.base = {}, .point = point};
    if (arc.second)
        Check(MAT::CalcArcBase(foot.base, arc.centre, arc.radius, foot.along, foot.offset, arc.start, *arc.second,
                               arc.end, point, arc.kind));
    else
        Check(MAT::CalcArcBase(foot.base, arc.centre, foot.along, foot.offset, arc.start, arc.end, arc.radius, point,
                               arc.kind));
    return foot;
}

ArcT Complete(ArcT arc)
{
    arc.length = FindFoot(arc, arc.end).along;
    arc.centre = WithHeightOf(arc.centre, arc.start);
    return arc;
}

PositionC GetPoint(const ArcT& arc, double along, double offset)
{
    PositionC point, centre, base;
    double radius = 0;
    if (arc.second)
        Check(MAT::CalcArcOffset(point, centre, radius, arc.start, *arc.second, arc.end, along, offset, arc.kind));
    else
        Check(MAT::CalcArcOffset(point, centre, base, arc.start, arc.end, arc.radius, along, offset, arc.kind));
    return WithHeightOf(point, arc.start);
}

double GetBearing(const FootT& foot)
{
    return MAT::Inverse(foot.base, foot.point, {}).azimuth;
}

// So far on the grid from the vertex towards the other point
PositionC GetTangentPoint(const PositionC& vertex, const PositionC& towards, double distance)
{
    const auto tangent = MAT::Inverse(vertex, towards, {});
    PositionC point;
    Check(MAT::Traverse(point, vertex, distance, tangent.azimuth, true,
                        distance / tangent.horizDist * tangent.heightDiff));
    return point;
}
} // namespace

double TangentsT::GetDeflection() const
{
    const double deflection = MAT::CalcDirectionDifference(CalcAzimuth(back, vertex), CalcAzimuth(vertex, forward));
    const double shorter = std::min(CalcDistance(back, vertex), CalcDistance(vertex, forward));
    if (std::abs(std::sin(deflection)) * shorter < MAT::SAME_PLACE)
        throw FaultT{FaultT::InLine};
    return deflection;
}

ArcT ArcByPoints(const PositionC& start, const PositionC& second, const PositionC& end, KindT kind)
{
    TangentsT{start, second, end}.GetDeflection(); // refuses points in line
    return Complete({.start = start, .end = end, .second = second, .kind = kind});
}

ArcT ArcByRadius(const PositionC& start, const PositionC& end, double signedRadius, KindT kind)
{
    if (const double least = CalcDistance(start, end, kind) / 2; std::abs(signedRadius) < least - MAT::SAME_PLACE)
        throw FaultT{.kind = FaultT::RadiusTooSmall, .value = least};
    return Complete({.start = start, .end = end, .kind = kind, .radius = signedRadius});
}

ArcT ArcByTangents(const TangentsT& tangents, ArcSizeT given, double size, KindT kind)
{
    const double deflection = tangents.GetDeflection();
    const double angle = std::abs(deflection);
    if (!(size > 0))
        throw FaultT{FaultT::ZeroDistance};
    const double radius = given == ArcSizeT::Radius   ? size
                          : given == ArcSizeT::Length ? size / angle
                                                      : size / (2 * std::sin(angle / 2));

    // As for every arc, the scale to the grid is that of the chord, which in turn depends a little on it.
    PositionC start, end;
    double scale = 1;
    for (int step = 0; step < 3; ++step) {
        const double tangentLength = radius * scale * std::tan(angle / 2);
        start = GetTangentPoint(tangents.vertex, tangents.back, tangentLength);
        end = GetTangentPoint(tangents.vertex, tangents.forward, tangentLength);
        scale = CalcDistance(start, end) / CalcDistance(start, end, kind);
    }
    return ArcByRadius(start, end, std::copysign(radius, deflection), kind);
}

FootT Project(const ArcT& arc, const PositionC& point)
{
    auto copy = arc;
    auto foot = FindFoot(copy, point);
    foot.base = WithHeightOf(foot.base, arc.start);
    foot.bearing = GetBearing(foot);
    return foot;
}

FootT SetOff(const ArcT& arc, double along, double offset)
{
    const double circumference = 2 * pi * std::abs(arc.radius);
    if (std::abs(along) > circumference + MAT::SAME_PLACE)
        throw FaultT{.kind = FaultT::BeyondCircumference, .value = circumference};
    FootT foot{GetPoint(arc, along, 0), GetPoint(arc, along, offset), along, offset};
    foot.bearing = GetBearing(foot);
    return foot;
}
} // namespace COG
