#pragma once

#include "Numerix/ResultCode.h"

namespace SDI {
class PositionC;
}

namespace MAT {
ResultT AdjustAngle(double& angle, double low, double high);

// Brought into [0, 2π); NaN stays NaN
double AdjustAngle(double angle);

double SwitchMathSurveyAngle(double angle);
double CalcDirectionDifference(double from, double to);

// 0 rad, 1 gon, 2 degrees, 3 degrees as ddd.mmss (chosen), 4 mil (6400 to the circle)
double ConvertAngle(double value, int toUnit, int fromUnit);

// 0 m, 1 km, 2 US mile, 3 US survey foot, 4 international foot
double ConvertDist(double value, int toUnit, int fromUnit);

bool CalcAngleFromThreePoints(const SDI::PositionC& a, const SDI::PositionC& b, const SDI::PositionC& c, double& angle);
} // namespace MAT
