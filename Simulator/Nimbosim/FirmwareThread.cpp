#include "Simulator/Nimbosim/FirmwareThread.h"

#include "Baselink/Hardware.h"
#include "Baselink/System.h"
#include "Common/StationBase/Component.h"
#include "NimboCore/System/MainFirmware.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Toolbox/Log.h"
#include "Toolbox/Observer.h"

#include <exception>

namespace {
void PrepareInstrument()
{
    const auto Configured = [](const char* szName) { return GetHostNumber("Configuration", szName); };
    auto& oInstrument = BSS::HAL::SimulationC::Instance();
    oInstrument.SetInstrument(static_cast<unsigned short>(Configured("SensorType")), Configured("SerialNumber"),
                              Configured("ColourDisplay") != 0, Configured("Robotics") != 0);
    oInstrument.SetInternalMemory(Configured("InternalMemory") != 0);
}

int RunFirmware()
{
    try {
        WBL::WBLFactoryC oFactory;
        return mainFirmware();
    } catch (const std::exception& oError) {
        UTL_LOG(UTL::LL_ASSERT, "The firmware has ended with an error: %s\n", oError.what());
    } catch (...) {
        UTL_LOG(UTL::LL_ASSERT, "The firmware has ended with an unknown error.\n");
    }
    return -1;
}
} // namespace

FirmwareThreadC::~FirmwareThreadC()
{
    if (!IsRunning())
        return;
    stopFirmware();
    m_oThread.join();
}

void FirmwareThreadC::Start()
{
    if (IsRunning())
        return;
    PrepareInstrument();
    m_oThread = std::thread([this] {
        m_iResult = RunFirmware();
        OAL::GetHostSubject().Notify(OAL::HM_FIRMWARE_ENDED);
    });
}

void FirmwareThreadC::RequestStop(bool bAsked)
{
    if (bAsked)
        return GUI::DesktopC::Post([] {
            if (auto* const poHandler = GUI::SubSystemC::GetStopFirmwareHandler())
                poHandler->PowerOff();
        });
    GUI::HostC::Key(GUI::KEY_ONOFF, true);
    GUI::HostC::Key(GUI::KEY_ONOFF, false);
}

void FirmwareThreadC::Finish()
{
    if (!IsRunning())
        return;
    m_oThread.join();
    emit Ended(m_iResult);
}
