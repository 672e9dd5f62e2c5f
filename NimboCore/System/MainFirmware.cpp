#include "NimboCore/System/MainFirmware.h"

#include "Baselink/System.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/System/NimboSystem.h"
#include "Proofkit/TestController.h"

namespace {
// What stopFirmware() leads to while it lives.
class StopRequestC {
public:
    StopRequestC()
    {
        setStopFirmware([this] { m_oRequested.signal(); });
    }
    ~StopRequestC() { setStopFirmware({}); }
    void Wait() { m_oRequested.wait(); }

private:
    BSS::TSK::SemaphoreC m_oRequested;
};

int RunSystem(StopRequestC& oStop)
{
    NMN::NimboSystemC oSystem;
    const NMN::StartResultT eResult = oSystem.Start();
    if (eResult == NMN::StartResultT::Running)
        oStop.Wait();
    const bool bReboot = eResult == NMN::StartResultT::Reboot;
    oSystem.Stop(bReboot ? BSS::TSK::PM_REBOOT : BSS::TSK::PM_NORMAL);
    return bReboot ? 1 : eResult == NMN::StartResultT::Failed ? -1 : 0;
}
} // namespace

int mainFirmware()
{
    if (PRF::TestControllerC::Instance().RunInstead())
        return 0;
    StopRequestC oStop;
    if (!SEN::loadSensor())
        return 0;
    const int iResult = RunSystem(oStop);
    SEN::releaseSensor();
    return iResult;
}
