#include "Sensorik/Nimbo/Reduction.h"

#include <cmath>
#include <limits>

namespace SEN {

namespace {
// Shares of Y² by which the curved line of sight shortens the horizontal and raises the vertical component.
struct CurvatureT {
    double dHorizontal = 0, dVertical = 0;

    explicit CurvatureT(const TMC_REFRACTION& oRefraction)
    {
        if (!oRefraction.eRefOn || !(oRefraction.dEarthRadius > 0))
            return;
        dHorizontal = (1 - oRefraction.dRefractiveScale / 2) / oRefraction.dEarthRadius;
        dVertical = (1 - oRefraction.dRefractiveScale) / (2 * oRefraction.dEarthRadius);
    }
};
} // namespace

ReducedT ReduceSlope(double dSlope, double dV, const TMC_REFRACTION& oRefraction)
{
    const CurvatureT oCurvature(oRefraction);
    const double x = dSlope * std::cos(dV), y = dSlope * std::abs(std::sin(dV));
    return {dSlope, y - oCurvature.dHorizontal * x * y, x + oCurvature.dVertical * y * y};
}

ReducedT ReduceHorizontal(double dHorizontal, double dV, const TMC_REFRACTION& oRefraction)
{
    const CurvatureT oCurvature(oRefraction);
    const double dSin = std::abs(std::sin(dV)), dCot = std::cos(dV) / dSin;
    // Y - A·cot·Y² = HD, solved for the small root.
    const double dRoot = 1 - 4 * oCurvature.dHorizontal * dCot * dHorizontal;
    if (dSin < 1e-6 || dRoot < 0) {
        constexpr double NONE = std::numeric_limits<double>::quiet_NaN();
        return {NONE, dHorizontal, NONE};
    }
    const double y = 2 * dHorizontal / (1 + std::sqrt(dRoot));
    return {y / dSin, dHorizontal, y * dCot + oCurvature.dVertical * y * y};
}

} // namespace SEN
