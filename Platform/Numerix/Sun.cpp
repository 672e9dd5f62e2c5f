#include "Numerix/Sun.h"

#include "Numerix/Angle.h"
#include "Numerix/GridPoint.h"
#include "Numerix/Inverse.h"
#include "Toolbox/Angles.h"

#include <cmath>
#include <numbers>

namespace MAT {
namespace {
using UTL::DEGREE;
} // namespace

ResultT CalcWGS84SunAzimuth(double& azimuth, const SDI::PositionC& position, double mjdUtc)
{
    azimuth = 0;
    GridPointT point;
    if (const ResultT code = ReadWgs84Point(point, position); code != RC_OK)
        return code;
    if (!point.HasPlan() || !std::isfinite(mjdUtc))
        return RC_CONVERSION;

    // The low-precision formulas of the astronomical almanac, good to 0.01° between 1950 and 2050.
    const double days = mjdUtc - 51544.5;
    const double anomaly = (357.528 + 0.9856003 * days) * DEGREE;
    const double longitude =
        (280.460 + 0.9856474 * days + 1.915 * std::sin(anomaly) + 0.020 * std::sin(2 * anomaly)) * DEGREE;
    const double obliquity = (23.439 - 0.0000004 * days) * DEGREE;
    const double ascension = std::atan2(std::cos(obliquity) * std::sin(longitude), std::cos(longitude));
    const double declination = std::asin(std::sin(obliquity) * std::sin(longitude));
    const double siderealTime = std::fmod(280.46061837 + 360.98564736629 * days, 360) * DEGREE;
    const double hourAngle = siderealTime + point.east - ascension;
    azimuth = AdjustAngle(std::atan2(-std::cos(declination) * std::sin(hourAngle),
                                     std::cos(point.north) * std::sin(declination) -
                                         std::sin(point.north) * std::cos(declination) * std::cos(hourAngle)));
    return RC_OK;
}

ResultT CalcMeridianConvergence(double& convergence, const SDI::PositionC& position)
{
    constexpr double STEP = 50; // metres
    convergence = 0;
    GridPointT point;
    if (const ResultT code = ReadPlanPoint(point, position); code != RC_OK)
        return code == RC_NO_SOLUTION ? ResultT{RC_CONVERSION} : code;

    // The true azimuth of a short line to grid north, from both of its ends: this takes in every part of the coordinate
    // system, a turned local grid too.
    SDI::PositionC south, north;
    WriteGridPoint(south, point.north - STEP, point.east);
    WriteGridPoint(north, point.north + STEP, point.east);
    double forward = 0, backward = 0, zenith = 0, slope = 0, length = 0, height = 0;
    for (const bool back : {false, true}) {
        const ResultT code = Inverse(back ? backward : forward, zenith, slope, length, height, back ? north : south,
                                     back ? south : north, DK_GRID, 0, 0, CO_WGS84);
        if (code != RC_POSITION)
            return code == RC_NO_SOLUTION ? ResultT{RC_CONVERSION} : code;
    }
    const double turned = CalcDirectionDifference(std::numbers::pi, backward);
    convergence = CalcDirectionDifference(0, forward) + CalcDirectionDifference(forward, turned) / 2;
    return RC_OK;
}
} // namespace MAT
