#pragma once

#include "Baselink/Config.h"
#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"
#include "Toolbox/VersionInfo.h"

#include <atomic>
#include <list>
#include <memory>
#include <string>
#include <vector>

namespace BSS {
class BasicSysServiceControllerC;
}
namespace BSS::HAL {
class MeasEngControllerC;
}
namespace CCF {
class SensorTypePropertiesC;
}
namespace CCF::ITF {
class CommonInterfControllerC;
}
namespace CDT {
class DatControllerC;
}
namespace CDT::FIL {
class DeviceListC;
}
namespace CDV {
class DeviceDataControllerC;
}
namespace KBX {
class CommonSystemControllerC;
}
namespace LOD {
class CommonLoaderC;
}

namespace CCF {
// 0 firmware, build, boot, measurement engine, its boot, 5 navigation, EF interface, API; from the core 8 target
// recognition, distance meter, 10 telescope's distance meter, prism search, keyboard/display, 13 sensor board
class CommonVersionC {
public:
    SDI::VersionInfoC m_aoEntries[14];
};

// Kind 3: no lights and beeps of its own
struct RxVersionInfoT {
    unsigned char ucKind;
    unsigned short unVersion, unRelease;
};

namespace ANT {
class AntennaProxyCollectionC;
}

// Holds the configuration sets, the ports and what the instrument is. The core derives from it.
class CommonConfiguratorC : public BSS::TSK::SysComponentContainerC {
public:
    // The one instance, null before the firmware runs.
    static CommonConfiguratorC* c_poInstance;

    // Record id that stands for a whole set.
    static constexpr unsigned short WHOLE_SET = 0xFFFE;

    CommonConfiguratorC();
    ~CommonConfiguratorC() override;

    // Runs from init to cleanup.
    BSS::TSK::TaskC& getCommandTask() { return m_oCommandTask; }

    RetCodeT init(BSS::TSK::StartModeT) override;
    RetCodeT cleanup(BSS::TSK::StopModeT) override;

    // Connects the devices with the instrument's device list unless they have one, makes the sets that are missing,
    // loads and activates the system set and the active user set and tells everybody.
    virtual RetCodeT configure();

    virtual RetCodeT unconfigure();
    virtual void connect(CDT::DatControllerC*) {}
    virtual void connect(CDV::DeviceDataControllerC*) {}
    virtual void connect(KBX::CommonSystemControllerC*) {}
    virtual void connect(LOD::CommonLoaderC* po) { m_poCommonLoader = po; }
    virtual void connect(BSS::BasicSysServiceControllerC*) {}
    virtual void disconnect(CDT::DatControllerC*) {}
    virtual void disconnect(CDV::DeviceDataControllerC*) {}
    virtual void disconnect(KBX::CommonSystemControllerC*) {}
    virtual void disconnect(LOD::CommonLoaderC*) { m_poCommonLoader = nullptr; }
    virtual void disconnect(BSS::BasicSysServiceControllerC*) {}

    virtual ITF::CommonInterfControllerC* getCommonInterfaceController() = 0;
    virtual void getCommonConfigSet(USR::CommonUserConfigSetC*&) = 0;
    virtual void getCommonConfigSet(SYS::CommonSystemConfigSetC*&) = 0;
    virtual SensorTypePropertiesC* getSensorTypeProperties() = 0;
    virtual RetCodeT getActiveConfigSetProxy(ConfigSetPtrT&) = 0;

    // A new, detached pair with default values.
    virtual RetCodeT createConfigSetProxy(ConfigSetPtrT&) = 0;

    virtual void getFirmwareVersion(CommonVersionC&) = 0;
    virtual void getVersion(CommonVersionC& oVersion) { getFirmwareVersion(oVersion); }

    // Gives the properties the sensor type of the simulated instrument.
    virtual void configureSensorTypeProps();

    // Kept for the instrument.
    virtual RetCodeT setInstrumentId(const std::wstring&);
    virtual ANT::AntennaProxyCollectionC* getAntennaCollection();

    // GNSS engine; null in the simulator.
    virtual BSS::HAL::MeasEngControllerC* getMeasEngController() { return nullptr; }

    // Port-use bits, see Interface.h.
    unsigned long IsPortUsed(unsigned char ucPort, ConfigSetPtrT = {});

    bool isRtmeInConfigured();

    // Remote-control unit; false when none answers.
    bool getRxVersionInfo(RxVersionInfoT&);

    // True: every activation reaches the file at once.
    void setWriteThrough(bool bOn) { m_bWriteThrough = bOn; }
    bool isWriteThrough() const { return m_bWriteThrough; }

    // Names of the user sets. They are compared ignoring case.
    std::vector<std::wstring> getUserConfigSets();

    std::wstring getActiveUserConfigSet();

    // Saves the old set, loads the new one and puts it into force. RC_NOT_AVAILABLE, and the old one stays, when it
    // does not load. The active set's name reads its file again.
    RetCodeT activateUserConfigSet(const std::wstring&);

    // Without a set to copy the new one has default values. RC_NO_ACTION when there is one of that name.
    RetCodeT createUserConfigSet(const std::wstring& strName, const std::wstring& strCopyOf);

    // The instrument was delivered with it; the next start would bring it back.
    bool isBuiltInSet(const std::wstring&);

    // As the instrument was delivered; a set of the user's own gets the values of the first one built in. The active
    // set comes into force so.
    RetCodeT restoreUserConfigSet(const std::wstring&);

    // RC_INVALID_VALUE for the active one and those built in, RC_NOT_AVAILABLE when there is none.
    RetCodeT removeUserConfigSet(const std::wstring&);

    // Edit a set's archives on a copy, which everybody uses meanwhile …
    virtual RetCodeT createCopyOfArchiveFile(const std::wstring& strSet);

    // … and keep …
    virtual RetCodeT replaceOrigWithCopyOfArchiveFile(const std::wstring& strSet);

    // … or drop the changes.
    virtual RetCodeT discardCopyOfArchiveFile(const std::wstring& strSet);

    // Event = record id; 0xFFFE = a whole set; datum 0.
    OBS::SubjectC* getNewConfigSubject() { return &m_oNewConfigSubject; }

    // Event = record id or archive key that changed in the set.
    OBS::SubjectC* getConfigSetArchiveSubject() { return &m_oConfigSetArchiveSubject; }

protected:
    // Null before it is connected.
    LOD::CommonLoaderC* getCommonLoader() const { return m_poCommonLoader; }

private:
    void ConnectDeviceList();
    void PrepareSystemFiles(SYS::CommonSystemConfigSetC&);
    void PrepareUserFiles();
    void MakeBuiltInSets();
    void LoadActiveSet(USR::CommonUserConfigSetC&);
    void StoreActiveName(const std::wstring&);

    BSS::TSK::TaskC m_oCommandTask{"Configurator"};
    BSS::TSK::MutexC m_oSetsMutex; // held while user sets come and go
    std::atomic<bool> m_bWriteThrough = true;
    std::unique_ptr<ANT::AntennaProxyCollectionC> m_poAntennas;
    std::unique_ptr<CDT::FIL::DeviceListC> m_poDeviceList;
    LOD::CommonLoaderC* m_poCommonLoader = nullptr;
    OBS::SubjectC m_oNewConfigSubject, m_oConfigSetArchiveSubject;
};
namespace ANT {
struct AntennaProxyC {
    std::wstring strName;
    bool bHasData = false;
};

class AntennaProxyCollectionC {
public:
    virtual ~AntennaProxyCollectionC() = default;

    // Null = none.
    virtual const AntennaProxyC* findByName(const std::wstring&) const;

    // Those that are missing.
    virtual void addDefaultAntennas();

private:
    std::list<AntennaProxyC> m_lstAntennas;
};
} // namespace ANT

// The simulator's ports have no debug line: nothing to configure.
class CommonDbgPortCfgC : public BSS::TSK::SysComponentC {
public:
    explicit CommonDbgPortCfgC(CommonConfiguratorC*) {}
};
} // namespace CCF
