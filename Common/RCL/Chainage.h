#pragma once

#include "Common/RCL/Double.h"

#include <cstdint>

namespace RCL {
// A station value in the scope of one station equation: 0 before the first, n after the n-th
class ChainageC {
public:
    static constexpr std::uint16_t NO_SCOPE = 0xFFFF;

    ChainageC() = default;
    ChainageC(double chainage) : m_oChainage(chainage) {}
    ChainageC(const DoubleC& chainage) : m_oChainage(chainage) {}
    ChainageC(const ChainageC&) = default;
    ChainageC& operator=(const ChainageC&) = default;
    virtual ~ChainageC() = default;

    virtual void Init();

    // With a value and a scope
    virtual bool IsValid() const { return IsChainageValid() && m_usScopeId != NO_SCOPE; }
    bool IsChainageValid() const { return m_oChainage.IsValid(); }

    const DoubleC& GetChainage() const { return m_oChainage; }
    void SetChainage(const DoubleC& chainage) { m_oChainage = chainage; }
    std::uint16_t GetScopeId() const { return m_usScopeId; }
    void SetScopeId(std::uint16_t id) { m_usScopeId = id; }

    // False unless both are valid. < and > go by scope, then by value; <= and >= hold only when both do.
    bool operator==(const ChainageC& other) const;
    bool operator!=(const ChainageC& other) const;
    bool operator<(const ChainageC& other) const;
    bool operator>(const ChainageC& other) const { return other < *this; }
    bool operator<=(const ChainageC& other) const;
    bool operator>=(const ChainageC& other) const { return other <= *this; }

private:
    DoubleC m_oChainage;
    std::uint16_t m_usScopeId = NO_SCOPE;
};

// From where to where the stations of a stringline run. With station equations the smallest and the largest need not be
// at the ends.
class ChainageInfoC {
public:
    void Init() { *this = ChainageInfoC(); }
    bool IsValid() const;
    const DoubleC& GetChainageSta() const { return m_oStart; }
    const DoubleC& GetChainageEnd() const { return m_oEnd; }
    const DoubleC& GetChainageMin() const { return m_oMin; }
    const DoubleC& GetChainageMax() const { return m_oMax; }
    void SetChainageSta(const DoubleC& value) { m_oStart = value; }
    void SetChainageEnd(const DoubleC& value) { m_oEnd = value; }
    void SetChainageMin(const DoubleC& value) { m_oMin = value; }
    void SetChainageMax(const DoubleC& value) { m_oMax = value; }

    // Shifts all four; an invalid shift changes nothing.
    ChainageInfoC& operator+=(const DoubleC& shift);
    ChainageInfoC& operator-=(const DoubleC& shift) { return *this += -shift; }

private:
    DoubleC m_oMin;
    DoubleC m_oMax;
    DoubleC m_oStart;
    DoubleC m_oEnd;
};
} // namespace RCL
