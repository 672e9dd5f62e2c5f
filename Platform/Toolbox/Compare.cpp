#include "Toolbox/Compare.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace CTT {
namespace {
constexpr double TOLERANCE = 1e-10;
}

bool Equal(double a, double b)
{
    return a == b || std::abs(a - b) <= TOLERANCE;
}

bool IsLessEqual(double a, double b)
{
    return a <= b + TOLERANCE;
}

bool IsGreaterEqual(double a, double b)
{
    return a >= b - TOLERANCE;
}

bool EqualIngoreDigits(double a, double b, int decimals)
{
    return a == b || std::abs(a - b) < 0.5 * std::pow(10.0, -decimals);
}

double Round(double value, double step)
{
    if (step == 0 || !std::isfinite(value) || !std::isfinite(step))
        return value;
    // A decimal step such as 0.001 has no exact double: dividing by the whole number 1000 gives the decimal result.
    const double inverse = std::round(1 / step);
    const bool fractional = std::abs(inverse) > 1 && std::abs(inverse * step - 1) < 1e-12;
    const double multiples = fractional ? value * inverse : value / step;
    const double representation = 1 + 4 * std::numeric_limits<double>::epsilon();
    const double rounded = std::round(multiples * representation);
    return fractional ? rounded / inverse : rounded * step;
}

int RoundToInt(double value)
{
    if (std::isnan(value))
        return 0;
    using LimitsT = std::numeric_limits<int>;
    return static_cast<int>(std::clamp(std::round(value), double(LimitsT::min()), double(LimitsT::max())));
}
} // namespace CTT
