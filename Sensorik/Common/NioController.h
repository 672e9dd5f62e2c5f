#pragma once

#include "Baselink/Hardware.h"
#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <atomic>

namespace SEN {
class CentralServicesI;
}

namespace NIO {
// Board I/O: temperature and loudspeaker.
class NioControllerC : public BSS::TSK::SysComponentC {
public:
    static NioControllerC& getInstance();
    static void removeInstance();

    // By the firmware core once the sensor layer is loaded; null takes it back.
    void connect(SEN::CentralServicesI*);

    // °C, from the sensor's central services; RC_MISSING and unchanged before connect.
    RetCodeT getBoardTemperature(double& dCelsius);

    CIO::BEE::CommonBeepControllerC& getBeepController() { return m_oBeepController; }

private:
    std::atomic<SEN::CentralServicesI*> m_poCentralServices = nullptr;
    CIO::BEE::CommonBeepControllerC m_oBeepController;
};
} // namespace NIO
