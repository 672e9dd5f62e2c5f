#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Baselink/Config.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXSetupData.h"
#include "Toolbox/Command.h"

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Command 968: the total-station side, for code that does not link it
class ChildrenCommandC : public UTL::CommandI {
public:
    // Not owned; null: the measurement job
    void SetInstrumentInfoQueryJob(ODM::DbDatabaseC* job);

    ODM::DbDatabaseC* GetInstrumentInfoQueryJob() const;

    // Sets the query job, then GetInstrumentInfoRef()
    ODM::DbInstrumentInfoRefC GetJobInstrumentInfoRef(ODM::DbDatabaseC* job);

    virtual ODM::DbInstrumentInfoRefC GetInstrumentInfoRef() = 0;
    virtual ODM::DbWMXInstrumentSetupRefC GetWMXInstrumentSetupRef() = 0;
    virtual SDI::WMXSetupDataC GetSystemRamSetupData() = 0;
    virtual void SetSystemRamSetupData(const SDI::WMXSetupDataC& data) = 0;
    virtual SDI::PositionC GetWMXStationPosition() = 0;
    virtual bool HasOpenSetupSession(ODM::DbDatabaseC* job) = 0;
    virtual bool ComputeWMXAutoGeometricPPM(const SDI::PositionC& station) = 0;
    virtual bool ComputeWMXAutoGeometricPPM() = 0;
    virtual bool CheckCompensator(bool showMessage) = 0;
    virtual unsigned short GetWmxAutState() = 0;
    virtual bool IsSensorConnected() = 0;

private:
    JobPtrC m_poQueryJob;
};

// Command 836; Execute() fills the fields
class RemoteInstrumentBatteryStatusCmdC : public UTL::CommandI {
public:
    unsigned char m_ucState = 0, m_ucLevel2 = 0, m_ucLevel0 = 0;
    unsigned short m_usValue2 = 0, m_usValue0 = 0;
};

// Command 833; Execute() fills the fields
class HWOptionsCmdC : public UTL::CommandI {
public:
    bool m_bQtk = false, m_bGuideLight = false, m_bReflectorless = false, m_bZenscan = false, m_bDevice8 = false,
         m_bDevice128 = false;
};

// A check command that looks at one configuration set
class ConfigWizardCmdC : public UTL::CommandI {
public:
    void SetConfigSetProxy(const CCF::ConfigSetPtrT& set);

    // Empty: the active set
    CCF::ConfigSetPtrT GetConfigSetProxy() const;

private:
    CCF::ConfigSetPtrT m_oConfigSet;
};
} // namespace ABL
