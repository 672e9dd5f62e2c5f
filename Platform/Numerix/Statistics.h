#pragma once

#include "Numerix/ResultCode.h"

#include <cstdint>

namespace SDI {
class WMXMeasDataC;
}

namespace MAT {
ResultT CalcStatisticValues(unsigned n, const double* values, const double* weights, double* residuals, double& mean,
                            double& s0, double& stdDev);
ResultT AverageTwoFaceMeasurement(const SDI::WMXMeasDataC& first, const SDI::WMXMeasDataC& second,
                                  SDI::WMXMeasDataC& result, std::uint32_t& toleranceCheck, double tolHz, double tolV,
                                  double tolDist, double tolReflectorHeight, double tolOffset);
} // namespace MAT
