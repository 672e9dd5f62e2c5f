#pragma once

#include "Sensorik/Nimbo/Field/Direction.h"

#include <optional>

namespace SEN {

// Radians: c, a, i and the index errors l and t of the compensator.
struct AxisErrorsT {
    double dHzCollimation = 0, dTiltingAxis = 0, dVIndex = 0, dLength = 0, dCross = 0;
};

// The errors that aiming cannot show, of compensator and target recognition, come out larger by so much.
inline constexpr double ERROR_DRIFT = 1e-6;

// The errors in force, and what two sights to one target show beyond them; either may be the one in face I. The tilting
// axis error needs a sight more than 20 gon off the horizon. Half a turn without a change of face gives l and t alone,
// and no numbers for the others; any other two sights in one face give nothing.
std::optional<AxisErrorsT> DetermineErrors(const AxisErrorsT& oInForce, DirectionT oFirst, DirectionT oSecond);

} // namespace SEN
