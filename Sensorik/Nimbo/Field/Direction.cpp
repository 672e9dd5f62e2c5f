#include "Sensorik/Nimbo/Field/Direction.h"

#include <cmath>
#include <numbers>

namespace SEN {

namespace {
constexpr double PI = std::numbers::pi, FULL_CIRCLE = 2 * PI;
constexpr double RESOLUTION = 1e-6; // more than the jitter of the readings
} // namespace

bool DirectionT::IsFace2() const
{
    return dV > PI;
}

double WrapAngle(double dAngle)
{
    const double dRest = std::fmod(dAngle, FULL_CIRCLE);
    return dRest < 0 ? dRest + FULL_CIRCLE : dRest;
}

double AngleApart(double dFrom, double dTo)
{
    return std::abs(std::remainder(dTo - dFrom, FULL_CIRCLE));
}

DirectionT OtherFace(DirectionT oDirection)
{
    return {WrapAngle(oDirection.dHz + PI), FULL_CIRCLE - oDirection.dV};
}

DirectionT InFace1(DirectionT oDirection)
{
    return oDirection.IsFace2() ? OtherFace(oDirection) : oDirection;
}

DirectionT InFaceOf(DirectionT oDirection, DirectionT oOther)
{
    return oDirection.IsFace2() == oOther.IsFace2() ? oDirection : OtherFace(oDirection);
}

bool IsSameReading(DirectionT a, DirectionT b)
{
    return AngleApart(a.dHz, b.dHz) < RESOLUTION && AngleApart(a.dV, b.dV) < RESOLUTION;
}

bool SectorT::Holds(double dAngle) const
{
    const double dWidth = dEnd >= dBegin ? dEnd - dBegin : WrapAngle(dEnd - dBegin);
    return WrapAngle(dAngle - dBegin + RESOLUTION) <= dWidth + 2 * RESOLUTION;
}

} // namespace SEN
