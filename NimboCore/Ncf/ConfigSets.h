#pragma once

#include "NimboCore/Ncf/InterfaceConfigs.h"
#include "NimboCore/Ncf/MeasurementConfig.h"
#include "NimboCore/Ncf/SystemConfigs.h"
#include "NimboCore/Ncf/UserConfigs.h"

namespace NCF {
// The platform's records and those of the total station: one set for the instrument …
namespace SYS {
class NimboSystemConfigSetC : public CCF::SYS::CommonSystemConfigSetC {
public:
    NimboSystemConfigSetC();

private:
    CalibrationConfigC m_oCalibration;
    CorrectionConfigC m_oCorrection;
    InstrumentSetupConfigC m_oSetup;
    LightsConfigC m_oLights;
    AccessoriesConfigC m_oAccessories;
};
} // namespace SYS

// … and one for each user.
namespace USR {
class NimboUserConfigSetC : public CCF::USR::CommonUserConfigSetC {
public:
    NimboUserConfigSetC();

private:
    MeasurementConfigC m_oMeasurement;
    BeepsConfigC m_oBeeps;
    PowerConfigC m_oPower;
    QZFOutputConfigC m_oQzfOutput;
    QuorixConfigC m_oQuorix;
    TlkConfigC m_oTlk;
    PrismSearchConfigC m_oPrismSearch;
    OffsetConfigC m_oOffset;
    RemoteInstrumentConfigC m_oRemoteInstrument;
};
} // namespace USR
} // namespace NCF
