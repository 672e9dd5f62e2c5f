#include "Applications/Common/COGO/Geometry/Intersections.h"

#include "Numerix/Cogo.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

#include <cmath>

namespace COG {
namespace {
PositionC IntersectStraight(const RayT& a, const RayT& b, MAT::LineExtensionT extension, KindT kind)
{
    // Azimuths from coordinates are this uncertain: lines that are parallel would meet far out in space.
    constexpr double PARALLEL = 1e-8;
    if (std::abs(std::sin(a.azimuth - b.azimuth)) < PARALLEL)
        throw FaultT{FaultT::NoIntersection};
    PositionC point;
    Check(MAT::IntersectLineLine(point, a.start, b.start, a.azimuth, b.azimuth, a.offset, b.offset, extension, kind),
          FaultT::NoIntersection);
    return WithHeightOf(point, a.start);
}

std::vector<PositionC> ToSolutions(MAT::ResultT code, const PositionC& first, const PositionC& second,
                                   const PositionC& level)
{
    Check(code, FaultT::NoIntersection);
    if (code == MAT::RC_TWO_SOLUTIONS)
        return {WithHeightOf(first, level), WithHeightOf(second, level)};
    return {WithHeightOf(first, level)};
}

double Level(const SightT& sight, const PositionC& target)
{
    const CVT::ActiveCoordSysC system;
    const auto* const own = system.GetRefEllipsoid();
    const auto& ellipsoid = own ? *own : CVT::WGS84;
    const double distance = own ? CalcDistance(sight.station, target, MAT::DK_GROUND)
                                : CalcDistance(sight.station, target, MAT::DK_GRID) / sight.scale;
    double height = 0;
    Check(MAT::TrigonometricLeveling(height, sight.station, distance, sight.zenith, sight.instrumentHeight,
                                     sight.reflectorHeight, 0, ellipsoid.GetSemiMajorAxis(), sight.refraction));
    return height;
}

double Combine(double a, double b, ComputeHeightT rule)
{
    return rule == ComputeHeightT::Upper   ? std::max(a, b)
           : rule == ComputeHeightT::Lower ? std::min(a, b)
                                           : (a + b) / 2;
}
} // namespace

RayT RayThrough(const PositionC& start, const PositionC& towards, double offset)
{
    constexpr int IN_PLAN = 1, EACH_ORDINATE = 1;
    const double azimuth = CalcAzimuth(start, towards);
    if (MAT::SamePosition(start, towards, IN_PLAN, EACH_ORDINATE, 0.05, 0.0001) == MAT::RC_SAME)
        throw FaultT{FaultT::TooClose};
    return {start, azimuth, offset};
}

PositionC IntersectRays(const RayT& a, const RayT& b, KindT kind)
{
    if (a.offset == 0 && b.offset == 0)
        CalcAzimuth(a.start, b.start); // refuses starts at one place
    return IntersectStraight(a, b, MAT::LE_FORWARD, kind);
}

PositionC IntersectLines(const RayT& a, const RayT& b, KindT kind)
{
    return IntersectStraight(a, b, MAT::LE_BOTH, kind);
}

std::vector<PositionC> Intersect(const RayT& ray, const CircleT& circle, KindT kind)
{
    if (circle.radius == 0)
        throw FaultT{FaultT::ZeroDistance};
    PositionC first, second;
    const auto code = MAT::IntersectLineCircle(first, second, ray.start, circle.centre, circle.radius, ray.azimuth,
                                               ray.offset, MAT::LE_FORWARD, kind);
    return ToSolutions(code, first, second, ray.start);
}

std::vector<PositionC> Intersect(const CircleT& a, const CircleT& b, KindT kind)
{
    PositionC first, second;
    const auto code = MAT::IntersectCircleCircle(first, second, a.centre, b.centre, a.radius, b.radius, kind);
    return ToSolutions(code, first, second, a.centre);
}

SightedT Intersect(SightT first, SightT second, ComputeHeightT rule, KindT kind)
{
    const bool hasHeights = HasHeight(first.station) && HasHeight(second.station);
    if (hasHeights && !MatchHeightKinds(first.station, second.station))
        throw FailedConversion(CVT::ErrorC::EK_NO_SET);
    const auto plan =
        WithHeightOf(IntersectRays({first.station, first.azimuth}, {second.station, second.azimuth}, kind), {});
    SightedT sighted{.point = plan, .heightDiff = NAN};
    if (hasHeights) {
        const double height1 = Level(first, plan), height2 = Level(second, plan);
        sighted.point = WithHeightOf(plan, first.station);
        sighted.point.GetCoords().SetOrd3(Combine(height1, height2, rule));
        sighted.heightDiff = std::abs(height2 - height1);
    }
    sighted.distance1 = CalcDistance(first.station, sighted.point, kind);
    sighted.distance2 = CalcDistance(second.station, sighted.point, kind);
    return sighted;
}
} // namespace COG
