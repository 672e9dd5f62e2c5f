#include "Obsrecords/WMXMeasData.h"

namespace SDI {

bool WMXMeasDataC::IsEqual(const WMXMeasDataC& other) const
{
    WMXMeasDataC sameTime = other;
    sameTime.m_dTimeStamp = m_dTimeStamp;
    return sameTime == *this;
}
} // namespace SDI
