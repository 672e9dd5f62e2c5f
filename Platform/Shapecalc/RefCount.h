#pragma once

#include "Toolbox/RefCounter.h" // GMP::RefCountC, GMP::RefCountPtrC<T>, GMP::MakeRef<T>(…), GMP::RefCast<T>(p)
namespace GMP {
// The "no value"; safe during static initialisation
double GetQuietNAN4Double() noexcept;

bool IsNAN(double value) noexcept;
} // namespace GMP
