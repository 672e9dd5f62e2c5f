#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Start/MainMenu.h"
#include "Baselink/Hardware.h"
#include "Baselink/System.h"
#include "Baselink/Time.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Timer.h"
#include "Toolbox/Observer.h"

namespace ABL {
namespace {
using GUI::DesktopC;

void ShowCard()
{
    const bool isInserted = AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::DEV_Card;
    DesktopC::IconStatusSet(DesktopC::ICON_CARD, isInserted ? 1 : 0);
}

void ShowJob()
{
    DesktopC::IconStatusSet(DesktopC::ICON_JOB, AppSystemInfoC::GetMeasJobDbInfo() ? 1 : 0);
}

BSS::TIM::YmdhmsC Now()
{
    BSS::TIM::ModJulC now;
    now.setFromLocalTime();
    return now.getYmdhms();
}

// Looks every second: the time zone or the time itself may be set at any moment.
class ClockC : public GUI::TimerC {
public:
    ClockC()
    {
        constexpr unsigned long SECOND = 1000;
        Show();
        SetTimerMs(SECOND, SECOND);
    }

protected:
    void OnTimer() override { Show(); }

private:
    static void Show()
    {
        const auto now = Now();
        DesktopC::IconStatusSet(DesktopC::ICON_CLOCK, 1 + 60 * now.m_ucHour + now.m_ucMinute);
    }
};

CommonIconStatusC* s_poInstance = nullptr;
} // namespace

struct CommonIconStatusC::StateT {
    ClockC clock;
    OBS::ObserverC cardObserver{[](unsigned short, unsigned long) { ShowCard(); }};
    OBS::ObserverC jobObserver{[](unsigned short, unsigned long) { ShowJob(); }};
};

CommonIconStatusC::CommonIconStatusC() : m_poState(std::make_unique<StateT>())
{
    if (auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController())
        m_poState->cardObserver.Attach(hardware->getMemDeviceController().getSubject());
    m_poState->jobObserver.Attach(AppSystemInfoC::GetSubject());
    ShowCard();
    ShowJob();
}

CommonIconStatusC::~CommonIconStatusC() = default;

CommonIconStatusC* CommonIconStatusC::Instance()
{
    if (!s_poInstance)
        s_poInstance = new CommonIconStatusC;
    return s_poInstance;
}

void CommonIconStatusC::Cleanup()
{
    delete std::exchange(s_poInstance, nullptr);
}
} // namespace ABL
