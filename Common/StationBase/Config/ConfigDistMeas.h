#pragma once

#include "Appframe/Settings/Config.h"
#include "Baselink/Config.h"
#include "NimboCore/Sensor/Config.h"

#include <optional>

namespace WBL {
// Distance meter, target recognition, reflector
class ConfigDistMeasModelC : public ABL::ConfigModelC {
public:
    static constexpr unsigned short unConfigVersionNo = 2;

    // Surveying and the station setup each have settings of their own. One of them is in force, the set keeps the other
    enum SettingsT : unsigned long { ST_Survey = 171, ST_Setup = 172 };

    // Empty: a power failure has come between, it may be either
    static std::optional<SettingsT> GetInForce(const CCF::ConfigSetPtrT& = {});

    // With the pole's height typed last in that use; until one has been typed there, the other's. False: refused, or
    // the instrument has only one
    static bool PutIntoForce(SettingsT);

    // The settings in force have changed: keeps their pole height for the use that they belong to. They are the user's,
    // without what applications have borrowed.
    static void KeepPoleHeight(const WPI::MeasConfigC& users);

    // Never null
    WPI::MeasConfigC* GetData() { return &m_oData; }

    bool LoadConfigData() override;
    bool StoreConfigData() override;

    // False: there are none yet, and it begins with these, but with a reflector
    static bool LoadSettings(SettingsT, WPI::MeasConfigC&, const CCF::ConfigSetPtrT& = {});

    static bool StoreSettings(SettingsT, const WPI::MeasConfigC&, const CCF::ConfigSetPtrT& = {});

private:
    WPI::MeasConfigC m_oData;
};
} // namespace WBL
