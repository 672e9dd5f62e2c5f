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
class NimboConfiguratorC;
class NimboVersionC;
class SensorTypePropertiesC;
} // namespace NCF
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
// NimboCore/Ncf/SyncManager.h: a SEN::SyncI
class SyncManagerI;

// NimboCore/Ncf/NimboInterfController.h: a CCF::ITF::CommonInterfControllerC
namespace ITF {
class NimboInterfControllerC;
}

class NimboVersionC : public CCF::CommonVersionC {};
class NimboConfiguratorC : public CCF::CommonConfiguratorC {
public:
    NimboConfiguratorC();
    ~NimboConfiguratorC() override;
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
    ITF::NimboInterfControllerC* getNimboInterfaceController();

    // Never null; does nothing without an on-board user interface
    SyncManagerI* getSyncManager();

    // Null before it is connected
    SUP::SupervisorControllerC* getSupervisor();

    RetCodeT setGpsMode(bool bOn);
    RetCodeT resetGpsMode();
    RetCodeT switchRemoteZephAntenna(bool bOn);
    bool getGpsMode();
    bool isZephAntennaAttached();
};
} // namespace NCF
