#include "Common/StationBase/StopFirmware.h"

#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DbHelpers.h"
#include "Appframe/Settings/BluetoothConnectionState.h"
#include "Appframe/Shell/Message.h"
#include "Appframe/Shell/SystemState.h"
#include "Appframe/Start/MainMenu.h"
#include "Baselink/Hardware.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/System.h"
#include "Common/StationBase/Status/IconStatus.h"
#include "NimboCore/Settings/UserConfigs.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Drawing/Draw.h"
#include "Screenkit/HourGlas.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
constexpr unsigned char OS_Hosted = 2;

bool IsHosted()
{
    return BSS::HAL::OSConfigC::getOperatingSystem() == OS_Hosted;
}

void StayOn()
{
    GUI::StopFirmwareI::GetStaysOnSubject()->Notify();
}

void ShowOnlyInMainMenu()
{
    GUI::DesktopC::MessageShow(TXT::TurnOffRefused, 0, GUI::MessageDialogC::MT_Note, true);
    StayOn();
}

// Unused codes and coordinate systems go, lines and areas take no more points.
void TidyJobs()
{
    ABL::CompactHelperC::CompactCodeLists();
    ABL::CompactHelperC::CompactGlobalTrafoSet();
    ABL::LinesAreasManagerC::CloseAllLines();
    ABL::LinesAreasManagerC::CloseAllAreas();
}

// Asks when the settings want it; true: go on
bool IsStopConfirmed()
{
    if (CCF::HasProperty(CCF::PROP_REMOTE))
        return true;
    NCF::PowerConfigC power;
    if (power.get() != CPI::RC_OK || !power.getPowerDownWithConfirmation())
        return true;
    return ABL::ShowMessage(MSG::AskSwitchOff) == ABL::AnswerT::MBR_Yes;
}
} // namespace

void StopFirmwareC::StopFirmware(bool force)
{
    UTL_LOG(UTL::LL_TRACE, "StopFirmwareC::StopFirmware\n");
    if (m_bAsking)
        return; // the key once more
    if (!force && !IsStopAllowed())
        return ShowOnlyInMainMenu();
    m_bAsking = true;
    const bool bConfirmed = IsStopConfirmed();
    m_bAsking = false;
    if (!bConfirmed)
        return StayOn();
    m_bStopping = true;
    CloseEverything();
    if (IsHosted())
        OAL::GuiFrameworkNotificatorC::CloseFirmware();
    else
        stopFirmware();
}

void StopFirmwareC::PowerOff()
{
    UTL_LOG(UTL::LL_TRACE, "StopFirmwareC::PowerOff\n");
    if (!IsStopAllowed())
        return ShowOnlyInMainMenu();
    CloseEverything();
    if (IsHosted())
        OAL::GuiFrameworkNotificatorC::OSShutDown();
    else
        stopFirmware();
}

void StopFirmwareC::CloseEverything()
{
    ABL::SystemStateC::SetApplShutDownActive(true);
    PrepareForStop();
    ABL::SystemStateC::SetApplShutDownActive(false);
    TidyJobs();
}

void StopFirmwareC::Suspend()
{
    if (!IsHosted())
        return;
    UTL_LOG(UTL::LL_TRACE, "StopFirmwareC::Suspend\n");
    if (!IsStopAllowed() && !m_bSuspend)
        return ShowOnlyInMainMenu();
    GUI::SubSystemC::EnableUserInputLock(true);
    const GUI::HourGlasC busy;
    if (auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController())
        system->suspend();
    TidyJobs();
    IconStatusC::Cleanup();
    ABL::CommonIconStatusC::Cleanup();
    ABL::LinesAreasManagerC::Cleanup();
    ABL::BluetoothConnectionStateC::Cleanup();
    ABL::AppSystemInfoC::Release(true);
    GUI::BeginEndDrawC::Lock();
    OAL::GuiFrameworkNotificatorC::OSSuspend(m_bSuspend);
}

void StopFirmwareC::OnRestart()
{
    if (!IsHosted())
        return;
    UTL_LOG(UTL::LL_TRACE, "StopFirmwareC::OnRestart\n");
    GUI::SubSystemC::LocalScreenRefresh();
    GUI::BeginEndDrawC::Unlock();
    const GUI::HourGlasC busy;
    ABL::CommonIconStatusC::Instance();
    IconStatusC::Instance();
    ABL::BluetoothConnectionStateC::Instance();
    ABL::AppSystemInfoC::GetMeasJobDatabase(false);
    ABL::AppSystemInfoC::GetDataJobDatabase(false);
    GUI::SubSystemC::EnableUserInputLock(false);
    if (auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController())
        system->wakeup();
}
} // namespace WBL
