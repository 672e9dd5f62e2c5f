#pragma once

#include "Numerix/ResultCode.h"

namespace SDI {
class PositionC;
}

// For any position that the active coordinate system can bring to WGS 84. RC_OK, else RC_CONVERSION … RC_NO_COORDSYS
// and the output is 0.
namespace MAT {

// True azimuth of the sun, to 0.02°. The time is a modified Julian date, UTC.
ResultT CalcWGS84SunAzimuth(double& azimuth, const SDI::PositionC& position, double mjdUtc);

// True azimuth − azimuth in the local grid.
ResultT CalcMeridianConvergence(double& convergence, const SDI::PositionC& position);
} // namespace MAT
