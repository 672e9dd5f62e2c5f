#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Common/StationBase/SetupAppl/SetupHelper.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Observer.h"

namespace ODM {
class DbDatabaseC;
}

namespace WBL {
class SetupConfigModelC : public ABL::AppConfigModelC, public SetupSettingsT {
public:
    SetupConfigModelC();
    bool StoreConfigData() override;

    // Told by the commands that start the setup; not stored
    bool m_bContinueOpenSetup = false;
    bool m_bSkipBeginPanel = false;
    bool m_bStartedByCommand = false;

private:
    void SetDefaults() override;
    void Fields(ABL::FieldsC&) override;
};

// Their screen, with the pages General, Parameters, Checks and Logfile
class SetupConfigControllerC : public ABL::AppConfigControllerC {
public:
    // Loads the settings into the model when that has none
    SetupConfigControllerC(GUI::ControllerC* parent, SetupConfigModelC*);

    void OnInitController() override;

private:
    void OnConfigChanged(unsigned short event, unsigned long record);

    OBS::ObserverC m_oConfigObserver;
};

// For the setup's record in the job; empty when it is longer than the 12 characters that the record holds
StringC GetSetupLogFileName();

// Appends the stored setup to the log file, when the settings say so
void WriteSetupLogFile(ODM::DbDatabaseC*, const ODM::DbApplicationRefC&);
} // namespace WBL
