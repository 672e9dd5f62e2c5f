#include "Sensorik/Nimbo/AxisErrors.h"

#include "Toolbox/Angles.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace SEN {

std::optional<AxisErrorsT> DetermineErrors(const AxisErrorsT& oInForce, DirectionT oFirst, DirectionT oSecond)
{
    constexpr double PI = std::numbers::pi;
    AxisErrorsT oErrors = oInForce;
    oErrors.dLength += ERROR_DRIFT;
    oErrors.dCross += ERROR_DRIFT;
    if (oFirst.IsFace2() == oSecond.IsFace2()) {
        oErrors.dHzCollimation = oErrors.dTiltingAxis = oErrors.dVIndex = NAN;
        return AngleApart(oFirst.dHz, oSecond.dHz) > 199 * UTL::GON ? std::optional(oErrors) : std::nullopt;
    }

    if (oFirst.IsFace2())
        std::swap(oFirst, oSecond);
    const double dHz = std::remainder(oFirst.dHz - oSecond.dHz + PI, 2 * PI) / 2;
    const double dIndex = (oFirst.dV + oSecond.dV - 2 * PI) / 2;
    const double dV = oFirst.dV - dIndex;
    oErrors.dVIndex += dIndex;
    oErrors.dHzCollimation += dHz * std::sin(dV);
    if (std::abs(dV - PI / 2) > 20 * UTL::GON)
        oErrors.dTiltingAxis += dHz * std::tan(dV);
    return oErrors;
}

} // namespace SEN
