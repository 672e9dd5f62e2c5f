#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Observer.h"

namespace ODM {
class DbDatabaseC;
}

namespace WBL {
// The settings of the station setup; radians, metres
class SetupConfigModelC : public ABL::AppConfigModelC {
public:
    SetupConfigModelC();
    bool StoreConfigData() override;

    bool m_bTwoFaces = false;
    bool m_bUseScale = false;
    bool m_bReserved = false;
    double m_dHzAccOri = 0;
    double m_dPosAccTarget = 0;
    double m_dHtAccTarget = 0;

    // 0 2D, 1 3D, 2 off
    short m_nAutoPosition = 2;

    // Known backsight
    bool m_bPosCheckEnabled = false;
    double m_dPosLimit = 0;
    bool m_bHeightCheckEnabled = false;
    double m_dHeightLimit = 0;

    bool m_bSetupReminder = false;

    // The closing message tells that the angle right has been set, too
    bool m_bDisplayAR = false;

    // Axis from target 1 to target 2 of a local resection: 0 northing, 1 easting
    unsigned long m_nLocalResDefine = 0;

    // 0: 1/distance, 1: 1/distance²
    long m_nHelmertHtWeighting = 1;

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
