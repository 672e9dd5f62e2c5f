#pragma once

#include "Numerix/ResultCode.h"

#include <cstdint>

namespace SDI {
class WMXMeasDataC;
}

namespace MAT {

// Weighted mean, deviation s0 of one value of weight 1 and of the mean; residual = mean − value. Weights (1) and
// residuals may be null; angles must lie near each other. RC_ARGUMENT for no values, a NaN or unusable weights.
ResultT CalcStatisticValues(unsigned n, const double* values, const double* weights, double* residuals, double& mean,
                            double& s0, double& stdDev);

// Mean of the measurements in both faces, as face I; a distance that only one of them has counts. toleranceCheck gets a
// bit for each exceeded tolerance: 1 horizontal angle, 2 vertical angle, 4 distance, 8 reflector height, 16 offsets.
// RC_ARGUMENT for two of one face or without angles; RC_NO_SOLUTION when the angles differ by more than the tolerance,
// because two targets were aimed at.
ResultT AverageTwoFaceMeasurement(const SDI::WMXMeasDataC& first, const SDI::WMXMeasDataC& second,
                                  SDI::WMXMeasDataC& result, std::uint32_t& toleranceCheck, double tolHz, double tolV,
                                  double tolDist, double tolReflectorHeight, double tolOffset);
} // namespace MAT
