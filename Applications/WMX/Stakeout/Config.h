#pragma once

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Settings/AppConfig.h"
#include "Applications/WMX/Stakeout/Settings.h"

namespace STO {
SDI::VersionInfoC GetVersion();

// The settings of the stake-out. An application that stakes with settings of its own derives, and sets its own
// application number and fields.
class ConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    ConfigModelC();

protected:
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {}; }
    void Fields(ABL::FieldsC&) override;
};

// The page of the limits and the beep
class ChecksPageDialogC : public GUI::StandardDialogC {
public:
    explicit ChecksPageDialogC(SettingsT&);
    void RefreshControls() override;

private:
    void AddCheck(long id, int label, YesNoT& isOn, int limitLabel, double& limit);
    void EnableLimits();

    OBS::MultipleObserverC m_oObserver{&ChecksPageDialogC::EnableLimits, this};
};

class ConfigControllerC : public ABL::AppConfigControllerC {
public:
    explicit ConfigControllerC(ConfigModelC&);
    bool IsDtmJobUsed() const override { return GetModelAs<ConfigModelC>()->m_bDtmUse; }
};

// The jobs that the begin panels of the stake-out and the reference line offer first
struct LastJobsT {
    ABL::JobChoiceT stakeoutJob;
    ABL::JobChoiceT dtmJob;

    static LastJobsT Load();
    bool Store() const;
};
} // namespace STO
