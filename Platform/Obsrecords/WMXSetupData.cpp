#include "Obsrecords/WMXSetupData.h"

#include "Obsrecords/Digits.h"

namespace SDI {

bool WMXSetupDataC::IsEqual(const WMXSetupDataC& other) const
{
    WMXSetupDataC a = *this;
    WMXSetupDataC b = other;
    for (double WMXSetupDataC::*number :
         {&WMXSetupDataC::m_dCreationTime, &WMXSetupDataC::m_dHorizOrientationCorrection,
          &WMXSetupDataC::m_dHorizOrientationStdDev, &WMXSetupDataC::m_dDeltaAzimuthCorrection,
          &WMXSetupDataC::m_dDeltaAngleRightCorrection})
    {
        if (!EqualTo13Digits(a.*number, b.*number))
            return false;
        a.*number = b.*number = 0;
    }
    return a == b;
}
} // namespace SDI
