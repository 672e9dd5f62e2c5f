#include "Numerix/Statistics.h"

#include "Numerix/Angle.h"
#include "Numerix/Measurement.h"

#include <algorithm>
#include <cmath>

namespace MAT {

ResultT CalcStatisticValues(unsigned n, const double* values, const double* weights, double* residuals, double& mean,
                            double& s0, double& stdDev)
{
    if (n == 0 || !values)
        return RC_ARGUMENT;
    const auto weight = [&](unsigned i) { return weights ? weights[i] : 1; };
    double weightSum = 0, sum = 0;
    for (unsigned i = 0; i < n; ++i) {
        if (!std::isfinite(values[i]) || !std::isfinite(weight(i)) || weight(i) < 0)
            return RC_ARGUMENT;
        weightSum += weight(i);
        sum += weight(i) * (values[i] - values[0]); // small numbers keep all digits
    }
    if (weightSum <= 0)
        return RC_ARGUMENT;

    const double result = values[0] + sum / weightSum;
    double squares = 0;
    for (unsigned i = 0; i < n; ++i) {
        const double residual = result - values[i];
        squares += weight(i) * residual * residual;
        if (residuals)
            residuals[i] = residual;
    }
    mean = result;
    s0 = n > 1 ? std::sqrt(squares / (n - 1)) : 0;
    stdDev = s0 / std::sqrt(weightSum);
    return RC_OK;
}

ResultT AverageTwoFaceMeasurement(const SDI::WMXMeasDataC& first, const SDI::WMXMeasDataC& second,
                                  SDI::WMXMeasDataC& result, std::uint32_t& toleranceCheck, double tolHz, double tolV,
                                  double tolDist, double tolReflectorHeight, double tolOffset)
{
    enum CheckT : std::uint32_t { HORIZONTAL = 1, VERTICAL = 2, DISTANCE = 4, REFLECTOR = 8, OFFSET = 16 };
    using MeasT = SDI::WMXMeasDataC;
    constexpr unsigned long ANGLES = MeasT::MS_HorizontalAngle | MeasT::MS_VerticalAngle;
    constexpr unsigned long DISTANCES = MeasT::MS_SlopeDistance | MeasT::MS_HorizontalDistance;

    toleranceCheck = 0;
    const unsigned long both = first.GetMeasurementStatus() & second.GetMeasurementStatus();
    if ((both & ANGLES) != ANGLES || IsFaceTwo(first) == IsFaceTwo(second))
        return RC_ARGUMENT;

    const FaceOneT a = GetFaceOne(first);
    const FaceOneT b = GetFaceOne(second);
    const double hz = CalcDirectionDifference(a.horizontal, b.horizontal);
    const double v = b.zenith - a.zenith;
    const auto check = [&](double difference, double tolerance, CheckT bit) {
        if (!(std::abs(difference) <= tolerance))
            toleranceCheck |= bit;
    };
    check(hz, tolHz, HORIZONTAL);
    check(v, tolV, VERTICAL);
    if (both & MeasT::MS_SlopeDistance)
        check(second.GetSlopeDistance() - first.GetSlopeDistance(), tolDist, DISTANCE);
    else if (both & MeasT::MS_HorizontalDistance)
        check(second.GetHorizontalDistance() - first.GetHorizontalDistance(), tolDist, DISTANCE);
    check(static_cast<double>(second.GetReflectorHeight() - first.GetReflectorHeight()), tolReflectorHeight, REFLECTOR);
    check(std::max({std::abs(second.GetOffsetLength() - first.GetOffsetLength()),
                    std::abs(second.GetOffsetRight() - first.GetOffsetRight()),
                    std::abs(second.GetOffsetUp() - first.GetOffsetUp())}),
          tolOffset, OFFSET);
    if (toleranceCheck & (HORIZONTAL | VERTICAL))
        return RC_NO_SOLUTION;

    const double zenith = a.zenith + v / 2;
    MeasT average = first.GetMeasurementStatus() & DISTANCES ? first : second;
    if (both & DISTANCES) {
        average.SetSlopeDistance((first.GetSlopeDistance() + second.GetSlopeDistance()) / 2);
        average.SetHorizontalDistance((first.GetHorizontalDistance() + second.GetHorizontalDistance()) / 2);
        average.SetHeightDiff((first.GetHeightDiff() + second.GetHeightDiff()) / 2);
    } else if (average.IsSlopeDistValid()) {
        // Measured in one face, it lies in the direction of both.
        const double before = GetFaceOne(average).zenith;
        const double slope = average.GetSlopeDistance();
        average.SetHorizontalDistance(average.GetHorizontalDistance() + slope * (std::sin(zenith) - std::sin(before)));
        average.SetHeightDiff(average.GetHeightDiff() + slope * (std::cos(zenith) - std::cos(before)));
    }
    average.ModifyMeasurementStatus(0, ~(both | (both & DISTANCES ? 0 : DISTANCES | MeasT::MS_HeightDiff)));
    average.SetHorizontalAngle(AdjustAngle(a.horizontal + hz / 2));
    average.SetVerticalAngle(zenith);
    average.SetFaceKind(MeasT::FK_Face1);
    result = average;
    return RC_OK;
}
} // namespace MAT
