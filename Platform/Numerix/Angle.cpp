#include "Numerix/Angle.h"

#include "Numerix/GridPoint.h"
#include "Unitswap/Unit.h"

#include <cmath>
#include <numbers>

namespace MAT {
namespace {
constexpr double PI = std::numbers::pi;
constexpr double FULL_CIRCLE = 2 * PI;
constexpr int PACKED_DEGREES = 3;

// Length of the unit circle in each angle unit.
constexpr double CIRCLE[] = {FULL_CIRCLE, 400, 360, 360, 6400};
constexpr double US_FOOT = 1200.0 / 3937;
constexpr double METRES[] = {1, 1000, 5280 * US_FOOT, US_FOOT, 0.3048};

template <std::size_t N>
bool IsUnit(int unit, const double (&)[N])
{
    return unit >= 0 && unit < static_cast<int>(N);
}

double FromPackedDegrees(double value)
{
    // The small additions keep 10.3 from becoming 10° 29′ 99.99…″.
    const double packed = std::abs(value);
    const double degrees = std::floor(packed + 1e-11);
    const double minutes = std::floor((packed - degrees) * 100 + 1e-9);
    const double seconds = ((packed - degrees) * 100 - minutes) * 100;
    return std::copysign(degrees + minutes / 60 + seconds / 3600, value);
}
} // namespace

ResultT AdjustAngle(double& angle, double low, double high)
{
    if (!std::isfinite(angle) || !std::isfinite(low) || !std::isfinite(high) || high <= low)
        return RC_ARGUMENT;
    if (angle >= low && angle <= high)
        return RC_OK;
    const double range = high - low;
    angle -= std::floor((angle - low) / range) * range;
    if (!(angle >= low && angle < high)) // rounding
        angle = low;
    return RC_OK;
}

double AdjustAngle(double angle)
{
    const double rest = std::fmod(angle, FULL_CIRCLE);
    const double result = rest < 0 ? rest + FULL_CIRCLE : rest;
    return result == FULL_CIRCLE ? 0 : result;
}

double SwitchMathSurveyAngle(double angle)
{
    return AdjustAngle(PI / 2 - angle);
}

double CalcDirectionDifference(double from, double to)
{
    const double difference = std::remainder(to - from, FULL_CIRCLE);
    return difference == -PI ? PI : difference;
}

double ConvertAngle(double value, int toUnit, int fromUnit)
{
    if (toUnit == fromUnit || !IsUnit(toUnit, CIRCLE) || !IsUnit(fromUnit, CIRCLE))
        return value;
    const double plain = fromUnit == PACKED_DEGREES ? FromPackedDegrees(value) : value;
    if (toUnit == PACKED_DEGREES)
        return Unit::Rad2DMS(plain / CIRCLE[fromUnit] * FULL_CIRCLE, 8);
    return plain / CIRCLE[fromUnit] * CIRCLE[toUnit];
}

double ConvertDist(double value, int toUnit, int fromUnit)
{
    if (toUnit == fromUnit || !IsUnit(toUnit, METRES) || !IsUnit(fromUnit, METRES))
        return value;
    return value * METRES[fromUnit] / METRES[toUnit];
}

bool CalcAngleFromThreePoints(const SDI::PositionC& a, const SDI::PositionC& b, const SDI::PositionC& c, double& angle)
{
    GridPointT from, at, to;
    if (ReadPlanPoint(from, a) != RC_OK || ReadPlanPoint(at, b) != RC_OK || ReadPlanPoint(to, c) != RC_OK)
        return false;
    if (std::hypot(from.north - at.north, from.east - at.east) < SAME_PLACE ||
        std::hypot(to.north - at.north, to.east - at.east) < SAME_PLACE)
        return false;
    angle = AdjustAngle(std::atan2(to.east - at.east, to.north - at.north) -
                        std::atan2(from.east - at.east, from.north - at.north));
    return true;
}
} // namespace MAT
