#pragma once

#include "Baselink/Config.h"
#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"
#include "Toolbox/VersionInfo.h"

#include <string>
#include <vector>

namespace BSS {
class BasicSysServiceControllerC;
}
namespace BSS::HAL {
class MeasEngControllerC;
}
namespace CCF {
class CommonConfiguratorC;
class CommonDbgPortCfgC;
class CommonVersionC;
class SensorTypePropertiesC;
struct RxVersionInfoT;
} // namespace CCF
namespace CCF::ANT {
class AntennaProxyCollectionC;
struct AntennaProxyC;
} // namespace CCF::ANT
namespace CCF::ITF {
class CommonInterfControllerC;
}
namespace CDT {
class DatControllerC;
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
namespace OBS {
class SubjectC;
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

class CommonConfiguratorC : public BSS::TSK::SysComponentContainerC {
public:
    // The one instance, null before the firmware runs
    static CommonConfiguratorC* c_poInstance;

    BSS::TSK::TaskC& getCommandTask();

    // Load and activate the sets, see below
    virtual RetCodeT configure();

    virtual RetCodeT unconfigure();
    virtual void connect(CDT::DatControllerC*);
    virtual void connect(CDV::DeviceDataControllerC*);
    virtual void connect(KBX::CommonSystemControllerC*);
    virtual void connect(LOD::CommonLoaderC*);
    virtual void connect(BSS::BasicSysServiceControllerC*);
    virtual void disconnect(CDT::DatControllerC*);
    virtual void disconnect(CDV::DeviceDataControllerC*);
    virtual void disconnect(KBX::CommonSystemControllerC*);
    virtual void disconnect(LOD::CommonLoaderC*);
    virtual void disconnect(BSS::BasicSysServiceControllerC*);

    virtual ITF::CommonInterfControllerC* getCommonInterfaceController() = 0;
    virtual void getCommonConfigSet(USR::CommonUserConfigSetC*&) = 0;
    virtual void getCommonConfigSet(SYS::CommonSystemConfigSetC*&) = 0;
    virtual SensorTypePropertiesC* getSensorTypeProperties() = 0;
    virtual RetCodeT getActiveConfigSetProxy(ConfigSetPtrT&) = 0;

    // A new, detached pair with default values
    virtual RetCodeT createConfigSetProxy(ConfigSetPtrT&) = 0;

    virtual void getFirmwareVersion(CommonVersionC&) = 0;
    virtual void getVersion(CommonVersionC&);
    virtual void configureSensorTypeProps();
    virtual RetCodeT setInstrumentId(const std::wstring&);
    virtual ANT::AntennaProxyCollectionC* getAntennaCollection();

    // GNSS engine; null in the simulator
    virtual BSS::HAL::MeasEngControllerC* getMeasEngController();

    // port-use bits
    unsigned long IsPortUsed(unsigned char ucPort, ConfigSetPtrT = {});

    bool isRtmeInConfigured();

    // remote-control unit; false when none answers
    bool getRxVersionInfo(RxVersionInfoT&);

    // True: every activation reaches the file at once
    void setWriteThrough(bool);
    bool isWriteThrough() const;

    // Names
    std::vector<std::wstring> getUserConfigSets();

    std::wstring getActiveUserConfigSet();
    RetCodeT activateUserConfigSet(const std::wstring&);
    RetCodeT createUserConfigSet(const std::wstring& strName, const std::wstring& strCopyOf);

    // RC_INVALID_VALUE for the active one
    RetCodeT removeUserConfigSet(const std::wstring&);

    // Edit a set's archives on a copy …
    virtual RetCodeT createCopyOfArchiveFile(const std::wstring& strSet);

    // … and keep
    virtual RetCodeT replaceOrigWithCopyOfArchiveFile(const std::wstring& strSet);

    // … or drop the changes
    virtual RetCodeT discardCopyOfArchiveFile(const std::wstring& strSet);

    // Event = record id; 0xFFFE = a whole set; datum 0
    OBS::SubjectC* getNewConfigSubject();

    // Event = record id or archive key that changed in the set
    OBS::SubjectC* getConfigSetArchiveSubject();
};
namespace ANT {
struct AntennaProxyC {
    std::wstring strName;
    bool bHasData = false;
};

// Null = none
class AntennaProxyCollectionC {
public:
    virtual ~AntennaProxyCollectionC() = default;
    virtual const AntennaProxyC* findByName(const std::wstring&) const;

    // Those that are missing
    virtual void addDefaultAntennas();
};
} // namespace ANT
class CommonDbgPortCfgC : public BSS::TSK::SysComponentC {
public:
    explicit CommonDbgPortCfgC(CommonConfiguratorC*);
};
} // namespace CCF
