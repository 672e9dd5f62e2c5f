#pragma once

#include "Numerix/ResultCode.h"

namespace SDI {
class PositionC;
}

namespace MAT {

// Leaves an angle inside [low, high], both ends included, as it is and shifts any other into [low, high): a full circle
// between 0 and 2π keeps its 2π. RC_ARGUMENT and no change when the angle is not finite or high <= low.
ResultT AdjustAngle(double& angle, double low, double high);

// Brought into [0, 2π); NaN stays NaN.
double AdjustAngle(double angle);

// π/2 − angle in [0, 2π): a mathematical direction to an azimuth and back, a zenith angle to a slope angle and back. A
// downward slope comes out near 2π.
double SwitchMathSurveyAngle(double angle);

// to − from in (−π, π]; positive = turn clockwise.
double CalcDirectionDifference(double from, double to);

// Units: 0 rad, 1 gon, 2 degrees, 3 degrees as ddd.mmss, 4 mil (6400 to the circle). Unknown ones leave the value.
double ConvertAngle(double value, int toUnit, int fromUnit);

// Units: 0 m, 1 km, 2 US mile, 3 US survey foot, 4 international foot. Unknown ones leave the value.
double ConvertDist(double value, int toUnit, int fromUnit);

// Clockwise angle at b from a to c in [0, 2π). False and unchanged when a or c lies at b or has no plan coordinates.
bool CalcAngleFromThreePoints(const SDI::PositionC& a, const SDI::PositionC& b, const SDI::PositionC& c, double& angle);
} // namespace MAT
