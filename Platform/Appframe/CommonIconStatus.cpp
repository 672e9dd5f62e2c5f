#include "Appframe/AppSystemInfo.h"
#include "Appframe/MainMenu.h"
#include "Baselink/Hardware.h"
#include "Baselink/System.h"
#include "Baselink/Time.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Timer.h"
#include "Toolbox/Observer.h"

namespace ABL {
namespace {
// Code 0 shows nothing. Card and job: 1; clock: 1 + minutes since midnight
enum IconT : short { IC_Card = 5, IC_Job = 6, IC_Clock = 9 };

void ShowCard()
{
    const bool isInserted = AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::DEV_Card;
    GUI::DesktopC::IconStatusSet(IC_Card, isInserted ? 1 : 0);
}

void ShowJob()
{
    GUI::DesktopC::IconStatusSet(IC_Job, AppSystemInfoC::GetMeasJobDbInfo() ? 1 : 0);
}

BSS::TIM::YmdhmsC Now()
{
    BSS::TIM::ModJulC now;
    now.setFromLocalTime();
    return now.getYmdhms();
}

// Ticks with the minute.
class ClockC : public GUI::TimerC {
public:
    void Show()
    {
        const auto now = Now();
        GUI::DesktopC::IconStatusSet(IC_Clock, 1 + 60 * now.m_ucHour + now.m_ucMinute);
        SetTimerMs(1000 * (60 - now.m_ucSecond));
    }

protected:
    void OnTimer() override { Show(); }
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
    m_poState->clock.Show();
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
