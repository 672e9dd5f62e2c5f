#pragma once

#include "Shapecalc/RefCount.h"

namespace RCL {
// A number that knows whether it holds a value. Arithmetic with an invalid value gives an invalid one, comparisons with
// one are false, `!=` too. Values within 1e-10 count as equal.
class DoubleC {
public:
    static constexpr double TOLERANCE = 1e-10;

    DoubleC() = default;
    DoubleC(double value) { SetDbl(value); }
    DoubleC(const DoubleC&) = default;
    DoubleC& operator=(const DoubleC&) = default;
    virtual ~DoubleC() = default;

    virtual void Init();
    virtual bool IsValid() const { return m_bValid; }

    // NaN when invalid
    double GetDbl() const { return m_dValue; }
    void SetDbl(double value)
    {
        m_dValue = value;
        m_bValid = !GMP::IsNAN(value);
    }
    DoubleC& operator=(double value)
    {
        SetDbl(value);
        return *this;
    }

    DoubleC& operator+=(const DoubleC& other);
    DoubleC& operator-=(const DoubleC& other);
    DoubleC& operator*=(const DoubleC& other);

    // Invalid for a divisor below the smallest normal number
    DoubleC& operator/=(const DoubleC& other);

    DoubleC operator-() const { return DoubleC(-m_dValue); }

    friend DoubleC operator+(DoubleC a, const DoubleC& b) { return a += b; }
    friend DoubleC operator-(DoubleC a, const DoubleC& b) { return a -= b; }
    friend DoubleC operator*(DoubleC a, const DoubleC& b) { return a *= b; }
    friend DoubleC operator/(DoubleC a, const DoubleC& b) { return a /= b; }

    friend bool operator==(const DoubleC& a, const DoubleC& b)
    {
        return AreValid(a, b) && std::abs(a.m_dValue - b.m_dValue) < TOLERANCE;
    }
    friend bool operator!=(const DoubleC& a, const DoubleC& b)
    {
        return AreValid(a, b) && std::abs(a.m_dValue - b.m_dValue) >= TOLERANCE;
    }
    friend bool operator<(const DoubleC& a, const DoubleC& b)
    {
        return AreValid(a, b) && a.m_dValue < b.m_dValue - TOLERANCE;
    }
    friend bool operator>(const DoubleC& a, const DoubleC& b)
    {
        return AreValid(a, b) && a.m_dValue > b.m_dValue + TOLERANCE;
    }
    friend bool operator<=(const DoubleC& a, const DoubleC& b)
    {
        return AreValid(a, b) && a.m_dValue <= b.m_dValue + TOLERANCE;
    }
    friend bool operator>=(const DoubleC& a, const DoubleC& b)
    {
        return AreValid(a, b) && a.m_dValue >= b.m_dValue - TOLERANCE;
    }

private:
    static bool AreValid(const DoubleC& a, const DoubleC& b) { return a.IsValid() && b.IsValid(); }

    double m_dValue = GMP::GetQuietNAN4Double();
    bool m_bValid = false;
};

// Both invalid, or equal
bool IsEqualOrBothInvalid(const DoubleC& a, const DoubleC& b);
} // namespace RCL
