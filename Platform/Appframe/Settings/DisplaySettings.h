#pragma once

#include "Appframe/Settings/Config.h"
#include "Appframe/Settings/SettingsPage.h"
#include "Baselink/CommonRecords.h"

#include <optional>

namespace ABL {
using DisplayT = CCF::KeyboardDisplayConfigC;

// Touch screen and screen beep of the instrument's record come into force
void UseDisplaySettings();

bool IsRemoteUnitConnected();

// Display and beeps of the remote-control unit; the defaults where the set has none
class ConfLightsBeepModelC : public ConfigModelC {
public:
    DisplayT m_oRemoteDisplay;
    DisplayT::BeepT m_eRemoteWarningBeeps = DisplayT::BP_Loud, m_eRemoteKeyBeeps = DisplayT::BP_Loud;

    bool LoadConfigData() override;
    bool StoreConfigData() override;

private:
    // No screen shows them
    short m_sKept = 0;
    unsigned short m_usKept = 0;
};

// Off, soft, loud
SettingsPageC::EntriesT BeepLevels();

// Touch screen, illumination, and contrast and heating or brightness, of the instrument or of the remote-control unit
class ConfDisplayDlgC : public SettingsPageC {
public:
    // Copies one setting
    using CopyT = std::function<void(const DisplayT& from, DisplayT& to)>;

    struct OptionsT {
        bool hasTouchScreen = true;

        // Empty: always
        std::function<bool()> enabled{};

        // Called for a setting that acts while the user changes it; empty: none does
        std::function<void(const CopyT&)> tryOut{};
        bool triesOutTouchScreen = false;
    };

    ConfDisplayDlgC(GUI::ModelC&, DisplayT&, OptionsT);

private:
    template <class V>
    RuleT TriedOut(V DisplayT::*setting) const;
    void AddRange(unsigned short label, short DisplayT::*setting, long min, long max);

    DisplayT& m_oDisplay;
    const OptionsT m_oOptions;
};
} // namespace ABL
