#pragma once

#include "Baselink/Configurator.h"
#include "Baselink/ReturnCode.h"
#include "NimboCore/Settings/SensorTypeProperties.h"

namespace BSS::HAL {
class HardwareControllerC;
}
namespace CDV::COM {
class ExtSioPortC;
}
namespace COM {
class QuorixControllerC;
}
namespace CSV {
class ServiceControllerC;
}
namespace ICD {
class CalDataControllerC;
}
namespace NCF {
class SyncManagerI;
class SyncManagerOnboardI;
} // namespace NCF
namespace NCF::SYS {
class NimboSystemConfigSetC;
}
namespace NCF::USR {
class NimboUserConfigSetC;
}
namespace NCF::ITF {
class NimboInterfControllerC;
}
namespace NIO {
class NioControllerC;
}
namespace NIO::KDM {
class KeyboardDisplayControllerC;
}
namespace NSC {
class NimboSystemControllerC;
}
namespace SEN {
class AngI;
class AtaI;
class AutI;
class CentralServicesI;
class EdmI;
class MotI;
class RemoteSensorLoaderI;
class ScoI;
class TmcI;
} // namespace SEN
namespace SUP {
class SupervisorControllerC;
}
namespace NCF {
class NimboVersionC : public CCF::CommonVersionC {};

// For keys and touches of a keyboard that the firmware reads itself. The simulator's are the window's: it hears none.
class KeyTouchAdaptorI {
public:
    virtual ~KeyTouchAdaptorI() = default;
    virtual void onKey(unsigned short unKey, bool bPressed) = 0;
    virtual void onTouch(unsigned short unX, unsigned short unY, bool bPressed) = 0;
};

// Where the firmware finds its configuration: the sets, the instrument's properties, the ports.
class NimboConfiguratorC : public CCF::CommonConfiguratorC {
public:
    NimboConfiguratorC();
    ~NimboConfiguratorC() override;

    RetCodeT configure() override;
    RetCodeT unconfigure() override;

    using CommonConfiguratorC::connect;
    using CommonConfiguratorC::disconnect;
    void connect(ICD::CalDataControllerC&);
    void connect(NIO::KDM::KeyboardDisplayControllerC&);
    void connect(CSV::ServiceControllerC&);
    void connect(COM::QuorixControllerC&);
    void connect(SEN::AtaI&);
    void connect(SEN::AutI&);
    void connect(SEN::TmcI&);
    void connect(SEN::EdmI&);
    void connect(SEN::MotI&);
    void connect(SEN::ScoI*);
    void connect(SEN::RemoteSensorLoaderI*);
    void connect(SEN::CentralServicesI&);
    void connect(NIO::NioControllerC&);
    void connect(NSC::NimboSystemControllerC&);
    void connect(SUP::SupervisorControllerC&);
    void connect(SEN::AngI&);
    void connect(BSS::HAL::HardwareControllerC&);
    void disconnect(BSS::HAL::HardwareControllerC&);

    SensorTypePropertiesC* getSensorTypeProperties() override;
    CCF::ITF::CommonInterfControllerC* getCommonInterfaceController() override;
    BSS::HAL::MeasEngControllerC* getMeasEngController() override;
    ITF::NimboInterfControllerC* getNimboInterfaceController();
    void getCommonConfigSet(CCF::USR::CommonUserConfigSetC*&) override;
    void getCommonConfigSet(CCF::SYS::CommonSystemConfigSetC*&) override;
    RetCodeT getActiveConfigSetProxy(CCF::ConfigSetPtrT&) override;
    RetCodeT createConfigSetProxy(CCF::ConfigSetPtrT&) override;
    void getNimboConfigSet(SYS::NimboSystemConfigSetC*&);
    void getNimboConfigSet(USR::NimboUserConfigSetC*&);
    CCF::CommonDbgPortCfgC* getCommonDbgPortConfigurator();
    void configureSensorTypeProps() override;

    void getFirmwareVersion(CCF::CommonVersionC&) override;

    // With the parts of the sensor; the entry of one that does not answer stays
    void getVersion(CCF::CommonVersionC&) override;

    // All that the sensor must know, for one that has just come. 0 when it has taken all that a measurement depends on.
    RetCodeT sendSettingsToSensor();

    // One part with each call, from the first when the flag is set; RC_FAILED behind the last
    enum LoadedFirmwareT {
        LF_FIRMWARE = 32,
        LF_BOOT,
        LF_DISTANCE_METER,
        LF_TARGET_RECOGNITION,
        LF_PRISM_SEARCH,
        LF_KEYBOARD_DISPLAY,
        LF_EF_INTERFACE,
        LF_TELESCOPE,
        LF_SENSOR_BOARD
    };
    RetCodeT getLoadedFirmware(bool bRestart, LoadedFirmwareT&, SDI::VersionInfoC&);

    // Never null; do nothing without an on-board user interface
    SyncManagerI* getSyncManager();
    SyncManagerOnboardI* getSyncManagerOnboardInterface();

    // Null before they are connected
    SUP::SupervisorControllerC* getSupervisor();
    CSV::ServiceControllerC* getCentralServices();

    void setKeyTouchAdaptor(KeyTouchAdaptorI*);
    void setAngleInterpolation(bool);
    bool getAngleInterpolation();

    // Bit 0 keeps the distance meter from starting its communication, bit 1 target recognition
    void setKBXTestMode(unsigned long ulMode);

    // See the interface controller
    void setQuorixBaudRate(unsigned long);
    void setStartUpMessageMode(bool);
    CDV::COM::ExtSioPortC* getRS232Port(unsigned char ucPort, bool bExclusive);
    RetCodeT releaseRS232Port(unsigned char ucPort);
    bool hasSharedPortCompetition();

    // GNSS antenna on the instrument; RC_NOT_AVAILABLE without the side cover's hot shoe
    RetCodeT setGpsMode(bool bOn);
    RetCodeT resetGpsMode();
    bool getGpsMode();
    bool isZephAntennaAttached();

    // From a field controller; else RC_NOT_AVAILABLE
    RetCodeT switchRemoteZephAntenna(bool bOn);

private:
    void ConfigureSensor();

    struct PartsT;
    std::unique_ptr<PartsT> m_poParts;
};
} // namespace NCF
