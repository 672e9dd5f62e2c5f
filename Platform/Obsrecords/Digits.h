#pragma once

#include <algorithm>
#include <cmath>

namespace SDI {

// Equal to 13 digits (below 1: to 13 decimals). Two missing values (NaN) are equal.
inline bool EqualTo13Digits(double a, double b)
{
    if (std::isnan(a) || std::isnan(b))
        return std::isnan(a) && std::isnan(b);
    return a == b || std::abs(a - b) < 0.5e-13 * std::max({1.0, std::abs(a), std::abs(b)});
}
} // namespace SDI
