#pragma once

#include "NimboCore/Settings/DefaultConfigSet.h"
#include "NimboCore/Settings/InterfaceConfigs.h"
#include "NimboCore/Settings/MeasurementConfig.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "NimboCore/Settings/UserConfigs.h"

namespace NCF {
// The platform's records and those of the total station: one set for the instrument …
namespace SYS {
class NimboSystemConfigSetC : public CCF::SYS::CommonSystemConfigSetC {
public:
    NimboSystemConfigSetC();

    // The instrument errors come from the calibration store, also when the file has lost them.
    RetCodeT load(const char* szName) override;

private:
    std::string getFactoryRecords() const override { return GetFactoryRecords(); }
    std::string getFactorySettings() const override { return GetFactorySettings(); }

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

    RetCodeT activate() override;

    // 4 on an instrument that is worked from a field controller, else 2; 0 while the firmware does not run.
    unsigned long getPortLayoutCode() override;
    CCF::USR::DefaultConfigSetI* getDefaultConfigSet() override { return &m_oDefaults; }

private:
    MeasurementConfigC m_oMeasurement;
    BeepsConfigC m_oBeeps;
    PowerConfigC m_oPower;
    QZFOutputConfigC m_oQzfOutput;
    TlkConfigC m_oTlk;
    QuorixConfigC m_oQuorix;
    PrismSearchConfigC m_oPrismSearch;
    OffsetConfigC m_oOffset;
    RemoteInstrumentConfigC m_oRemoteInstrument;
    DefaultConfigSetC m_oDefaults;
};
} // namespace USR

// The list has no such GNSS antenna, or it is one with data of its own that is not made for the instrument.
bool IsForeignAntenna(const std::wstring& strName);
} // namespace NCF
