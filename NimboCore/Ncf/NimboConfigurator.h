#pragma once

#include "Baselink/Configurator.h"
#include "Baselink/ReturnCode.h"
#include "NimboCore/Ncf/SensorTypeProperties.h"

namespace BSS::HAL {
class HardwareControllerC;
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
    ITF::NimboInterfControllerC* getNimboInterfaceController();
    void getCommonConfigSet(CCF::USR::CommonUserConfigSetC*&) override;
    void getCommonConfigSet(CCF::SYS::CommonSystemConfigSetC*&) override;
    RetCodeT getActiveConfigSetProxy(CCF::ConfigSetPtrT&) override;
    RetCodeT createConfigSetProxy(CCF::ConfigSetPtrT&) override;
    void getFirmwareVersion(CCF::CommonVersionC&) override;

    // Never null; does nothing without an on-board user interface
    SyncManagerI* getSyncManager();

    // Null before it is connected
    SUP::SupervisorControllerC* getSupervisor();

    // GNSS antenna on the instrument: the simulator has none
    RetCodeT setGpsMode(bool bOn);
    RetCodeT resetGpsMode();
    RetCodeT switchRemoteZephAntenna(bool bOn);
    bool getGpsMode();
    bool isZephAntennaAttached();

private:
    struct PartsT;
    std::unique_ptr<PartsT> m_poParts;
};
} // namespace NCF
