#include "Common/RCL/Chainage.h"

namespace RCL {
void ChainageC::Init()
{
    m_oChainage.Init();
    m_usScopeId = NO_SCOPE;
}

bool ChainageC::operator==(const ChainageC& other) const
{
    return IsValid() && other.IsValid() && m_oChainage == other.m_oChainage && m_usScopeId == other.m_usScopeId;
}
bool ChainageC::operator!=(const ChainageC& other) const
{
    return IsValid() && other.IsValid() && (m_oChainage != other.m_oChainage || m_usScopeId != other.m_usScopeId);
}
bool ChainageC::operator<(const ChainageC& other) const
{
    if (!IsValid() || !other.IsValid())
        return false;
    return m_usScopeId == other.m_usScopeId ? m_oChainage < other.m_oChainage : m_usScopeId < other.m_usScopeId;
}
bool ChainageC::operator<=(const ChainageC& other) const
{
    return IsValid() && other.IsValid() && m_usScopeId <= other.m_usScopeId && m_oChainage <= other.m_oChainage;
}

bool ChainageInfoC::IsValid() const
{
    return m_oStart.IsValid() && m_oEnd.IsValid() && m_oMin.IsValid() && m_oMax.IsValid();
}

ChainageInfoC& ChainageInfoC::operator+=(const DoubleC& shift)
{
    if (shift.IsValid()) {
        for (DoubleC* value : {&m_oStart, &m_oEnd, &m_oMin, &m_oMax})
            *value += shift;
    }
    return *this;
}
} // namespace RCL
