#pragma once

namespace CTT {
// |a − b| <= 1e-10; floats are widened, so equal floats are equal
bool Equal(double a, double b);

// A <= b + 1e-10
bool IsLessEqual(double a, double b);

// A >= b − 1e-10
bool IsGreaterEqual(double a, double b);

// |a − b| < 0.5·10^−decimals; the name is spelled so
bool EqualIngoreDigits(double a, double b, int decimals);

// Nearest multiple of step, halves away from zero; step 0: unchanged
double Round(double value, double step);

// Nearest integer, halves away from zero, limited to the range of int
int RoundToInt(double value);
} // namespace CTT
