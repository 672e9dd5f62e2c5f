#pragma once

// Comparison and rounding of measured values. A comparison with a NaN is false.
namespace CTT {
// |a − b| <= 1e-10; floats are widened, so equal floats are equal.
bool Equal(double a, double b);

// a <= b + 1e-10
bool IsLessEqual(double a, double b);

// a >= b − 1e-10
bool IsGreaterEqual(double a, double b);

// |a − b| < 0.5·10^−decimals (the name is spelled so everywhere)
bool EqualIngoreDigits(double a, double b, int decimals);

// Nearest multiple of step, halves away from zero. Step 0 leaves the value, a NaN stays one.
double Round(double value, double step);

// Nearest integer, halves away from zero, limited to the range of int. 0 for a NaN.
int RoundToInt(double value);
} // namespace CTT
