#include "NimboCore/Ncf/ConfigSets.h"

namespace NCF {

SYS::NimboSystemConfigSetC::NimboSystemConfigSetC()
{
    for (CCF::ConfigBaseC* poRecord : std::initializer_list<CCF::ConfigBaseC*>{&m_oCalibration, &m_oCorrection,
                                                                               &m_oSetup, &m_oLights, &m_oAccessories})
        addRecord(*poRecord);
}

USR::NimboUserConfigSetC::NimboUserConfigSetC()
{
    for (CCF::ConfigBaseC* poRecord :
         std::initializer_list<CCF::ConfigBaseC*>{&m_oMeasurement, &m_oBeeps, &m_oPower, &m_oQzfOutput, &m_oQuorix,
                                                  &m_oTlk, &m_oPrismSearch, &m_oOffset, &m_oRemoteInstrument})
        addRecord(*poRecord);
}

} // namespace NCF
