#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

namespace CIO::BEE {
class CommonBeepControllerC;
}
namespace NIO {
class NioControllerC;
}
namespace SEN {
class CentralServicesI;
}

namespace NIO {
// Board I/O
class NioControllerC : public BSS::TSK::SysComponentC {
public:
    static NioControllerC& getInstance();
    static void removeInstance();

    // By the firmware core once the sensor layer is loaded; null takes it back
    void connect(SEN::CentralServicesI*);

    // Asks the sensor's central services
    RetCodeT getBoardTemperature(double& dCelsius);

    // Embedded; beepNormal, beepLong, beepInfo, beepAlarm, setBeepMode(kind, mode)
    CIO::BEE::CommonBeepControllerC& getBeepController();
};
} // namespace NIO
