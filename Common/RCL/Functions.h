#pragma once

#include "Common/RCL/Double.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Segment.h"

#include <string>

// Directions count from the x axis towards the y axis, in radians.
namespace RCL {
DoubleC RCL_Abs(const DoubleC& value);

// Characters beyond U+00FE become spaces.
std::string RCL_WCharToAscii(const std::wstring& text);

// The distance from b to a, and the direction: NaN below the tolerance, else [0, 2π)
double RCL_RectToPolar(const GMP::VertexC& a, const GMP::VertexC& b, double* direction, double* distance = nullptr,
                       double tolerance = GMP::GetQuietNAN4Double());

// Goes along the direction and then across to its right. The height of `to` stays; a missing value empties its plan.
void RCL_Traverse(const GMP::VertexC& from, double direction, double along, double across, GMP::VertexC& to);

// To [0, 2π) and [−π, π]; NaN stays
void RCL_RectifyAngleZeroToTwoPi(double& angle);
void RCL_RectifyAngleMinusPiToPi(double& angle);

// From the first direction to the second, [−π, π]
double RCL_DeflectionAngle(double from, double to);

double RCL_ZenithAngleFromGrade(double grade);
double RCL_GradeFromZenithAngle(double zenithAngle);

// The smaller of both end radii without sign, NaN when both ends are straight
double RCL_GetSmallestRadius(const GMP::RefCountPtrC<GMP::SegmentC>& segment);
} // namespace RCL
