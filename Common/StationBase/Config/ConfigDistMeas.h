#pragma once

#include "Appframe/Settings/Config.h"
#include "Baselink/Config.h"
#include "NimboCore/Sensor/Config.h"

namespace WBL {
// Distance meter, target recognition, reflector
class ConfigDistMeasModelC : public ABL::ConfigModelC {
public:
    static constexpr unsigned short unConfigVersionNo = 2;

    // Kept for each use; one of them is in force
    enum SettingsT : unsigned long { ST_Survey = 171, ST_Setup = 172 };

    // Never null
    WPI::MeasConfigC* GetData() { return &m_oData; }

    bool LoadConfigData() override;
    bool StoreConfigData() override;

    // False: none, unchanged
    static bool LoadSettings(SettingsT, WPI::MeasConfigC&, const CCF::ConfigSetPtrT& = {});

    static bool StoreSettings(SettingsT, const WPI::MeasConfigC&, const CCF::ConfigSetPtrT& = {});

private:
    WPI::MeasConfigC m_oData;
};
} // namespace WBL
