#include "Sensorik/Common/SensorI.h"

#include <cmath>
#include <numbers>

namespace SEN {

namespace {
constexpr double SEA_PRESSURE = 1013.25, SCALE_HEIGHT = 7990, MIN_RADIUS = 6'000'000;
constexpr double REFERENCE_TEMP = 12, REFERENCE_WET_TEMP = 8.264284245;

// Saturation vapour pressure over water, over ice below 0 °C of the air.
struct VapourT {
    double a, b, c;

    double Saturation(double t) const { return std::pow(10, a * t / (t + b) + 0.7857); }
    double Slope(double t) const { return Saturation(t) * std::numbers::ln10 * a * b / ((t + b) * (t + b)); }

    // Partial pressure from dry and wet-bulb temperature.
    double Partial(double p, double dDry, double dWet) const { return Saturation(dWet) - (dDry - dWet) * p * c; }
};

const VapourT& VapourAt(double dDryTemp)
{
    static constexpr VapourT WATER{7.5, 237.3, 0.000662}, ICE{9.5, 265.5, 0.000583};
    return dDryTemp < 0 ? ICE : WATER;
}

bool IsBetween(double dValue, double dMin, double dMax)
{
    return dValue >= dMin && dValue <= dMax;
}

bool IsAir(double dPressure, double dDryTemp)
{
    return IsBetween(dPressure, 288, 1302) && IsBetween(dDryTemp, -50, 100);
}

// Group refractive index of air for a carrier of 0.78 µm.
double RefractiveIndex(double dPressure, double dDryTemp, double dWetTemp)
{
    constexpr double LAMBDA2 = 0.78 * 0.78,
                     STANDARD = (287.6155 + 4.88661 / LAMBDA2 + 0.068 / (LAMBDA2 * LAMBDA2)) * 1e-6;
    const double dKelvin = 273.16 + dDryTemp;
    return 1 + STANDARD * dPressure / SEA_PRESSURE * 273.16 / dKelvin -
           11.27e-6 * VapourAt(dDryTemp).Partial(dPressure, dDryTemp, dWetTemp) / dKelvin;
}
} // namespace

bool TmcMathI::geomReduction(double dHeight, double dRadius, double& dPpm)
{
    if (!std::isfinite(dHeight) || !(dRadius + dHeight >= MIN_RADIUS))
        return false;
    dPpm = -dHeight * 1e6 / (dRadius + dHeight);
    return true;
}

bool TmcMathI::geomProjection(double dOffset, double dScale, double dRadius, double& dPpm)
{
    if (!std::isfinite(dOffset) || !std::isfinite(dScale) || !(dRadius >= MIN_RADIUS))
        return false;
    dPpm = (dScale * dOffset * dOffset / (2 * dRadius * dRadius) + dScale - 1) * 1e6;
    return true;
}

bool TmcMathI::atmCorr(double dPressure, double dDryTemp, double dWetTemp, double& dPpm)
{
    double dDriest = 0;
    if (!convDryRel2Wet(dPressure, dDryTemp, 0, dDriest) || !IsBetween(dWetTemp, dDriest - 1, dDryTemp))
        return false;
    dPpm = (RefractiveIndex(SEA_PRESSURE, REFERENCE_TEMP, REFERENCE_WET_TEMP) -
            RefractiveIndex(dPressure, dDryTemp, dWetTemp)) *
           1e6;
    return true;
}

bool TmcMathI::convHgt2Press(double dHeight, double& dPressure)
{
    if (!IsBetween(dHeight, -2000, 10000))
        return false;
    dPressure = SEA_PRESSURE * std::exp(-dHeight / SCALE_HEIGHT);
    return true;
}

bool TmcMathI::convPress2Hgt(double dPressure, double& dHeight)
{
    if (!IsBetween(dPressure, 288, 1302))
        return false;
    dHeight = -SCALE_HEIGHT * std::log(dPressure / SEA_PRESSURE);
    return true;
}

bool TmcMathI::convDryRel2Wet(double dPressure, double dDryTemp, double dHumidity, double& dWetTemp)
{
    if (!IsAir(dPressure, dDryTemp) || !IsBetween(dHumidity, 0, 100))
        return false;
    const VapourT& oVapour = VapourAt(dDryTemp);
    const double dPartial = dHumidity / 100 * oVapour.Saturation(dDryTemp);
    double dWet = dDryTemp;
    for (int i = 0; i < 20; ++i) {
        const double dStep =
            (oVapour.Partial(dPressure, dDryTemp, dWet) - dPartial) / (oVapour.Slope(dWet) + dPressure * oVapour.c);
        dWet -= dStep;
        if (std::abs(dStep) <= 0.0001) {
            dWetTemp = dWet;
            return true;
        }
    }
    return false;
}

bool TmcMathI::convWetDry2Rel(double dPressure, double dWetTemp, double dDryTemp, double& dHumidity)
{
    double dDriest = 0;
    if (!convDryRel2Wet(dPressure, dDryTemp, 0, dDriest) || !IsBetween(dWetTemp, dDriest - 1, dDryTemp))
        return false;
    const VapourT& oVapour = VapourAt(dDryTemp);
    dHumidity =
        std::clamp(100 * oVapour.Partial(dPressure, dDryTemp, dWetTemp) / oVapour.Saturation(dDryTemp), 0.0, 100.0);
    return true;
}

} // namespace SEN
