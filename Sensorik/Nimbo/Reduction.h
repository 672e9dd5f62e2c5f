#pragma once

#include "Sensorik/Common/SensorTypes.h"

namespace SEN {

// A slope distance with what earth curvature and refraction leave of it; metres.
struct ReducedT {
    double dSlope, dHorizontal, dHeightDiff;
};

// At the zenith angle dV, in either face.
ReducedT ReduceSlope(double dSlope, double dV, const TMC_REFRACTION&);

// The same for a known horizontal distance. A line of sight that never reaches it gives NaN for the two others.
ReducedT ReduceHorizontal(double dHorizontal, double dV, const TMC_REFRACTION&);

} // namespace SEN
