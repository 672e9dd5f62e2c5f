#pragma once

#include <utility>

namespace UTL {
// A value that holds until the scope ends, also by an exception
template <class T>
class ValueScopeC {
public:
    ValueScopeC(T& oPlace, T oValue) : m_oPlace(oPlace), m_oOuter(std::exchange(oPlace, oValue)) {}
    ~ValueScopeC() { m_oPlace = m_oOuter; }
    ValueScopeC(const ValueScopeC&) = delete;
    ValueScopeC& operator=(const ValueScopeC&) = delete;

private:
    T& m_oPlace;
    const T m_oOuter;
};
} // namespace UTL
