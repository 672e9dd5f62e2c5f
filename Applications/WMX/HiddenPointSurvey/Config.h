#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Applications/WMX/HiddenPointSurvey/Rod.h"
#include "Registry/Commands.h"

namespace THP {
inline constexpr unsigned long APPLICATION = CMD::HiddenPoint;
SDI::VersionInfoC GetVersion();

// What is kept in the configuration set, beside the display mask
struct SettingsT : RodT {
    bool m_bDelAuxPoints = true;

    // The telescope turns to reflector 3 by itself.
    bool m_bAutoPosition = false;
};

class ConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    ConfigModelC();

    // The instrument has motors or target recognition.
    const bool m_bMotorized;

private:
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {}; }
    void Fields(ABL::FieldsC&) override;
};

// The settings screen. It takes no rod that cannot be built.
class ConfigControllerC : public ABL::AppConfigControllerC {
public:
    explicit ConfigControllerC(ConfigModelC&);

    // Opens it with the focus on the rod length
    void AskForRod();

private:
    GUI::StandardDialogC* m_poPage;
};

// Tells the user what is wrong with the rod.
void ShowRodFault(RodT::FaultT);
} // namespace THP
