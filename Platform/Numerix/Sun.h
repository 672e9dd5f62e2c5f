#pragma once

#include "Numerix/ResultCode.h"

namespace SDI {
class PositionC;
}

namespace MAT {
// True azimuth of the sun
ResultT CalcWGS84SunAzimuth(double& azimuth, const SDI::PositionC& position, double mjdUtc);

// True azimuth − grid azimuth
ResultT CalcMeridianConvergence(double& convergence, const SDI::PositionC& position);
} // namespace MAT
