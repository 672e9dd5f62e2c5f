#pragma once

#include "Toolbox/RefCounter.h" // GMP::RefCountC, GMP::RefCountPtrC<T>, GMP::MakeRef<T>(…), GMP::RefCast<T>(p)

#include <cmath>
#include <limits>

namespace GMP {
// The "no value"; safe during static initialisation
inline double GetQuietNAN4Double() noexcept
{
    return std::numeric_limits<double>::quiet_NaN();
}

inline bool IsNAN(double value) noexcept
{
    return std::isnan(value);
}
} // namespace GMP
