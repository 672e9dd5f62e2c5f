#include "Appframe/Measuring/SensorManager.h"

#include "Baselink/Sensor.h"
#include "Screenkit/Timer.h"

namespace ABL {
namespace {
enum PlatformT : unsigned long { PF_TotalStation = 0, PF_Gnss = 1 };

// In the order of activation
std::vector<const SensorManagerC*>& Active()
{
    static std::vector<const SensorManagerC*> managers;
    return managers;
}

using ClockT = std::chrono::steady_clock;

struct LoggingT {
    ClockT::time_point begin;
    std::chrono::milliseconds interval;
    std::chrono::milliseconds backgroundDelay;
    std::optional<ClockT::time_point> inBackgroundSince{};
};

std::optional<LoggingT>& Logging()
{
    static std::optional<LoggingT> logging;
    if (logging && logging->inBackgroundSince && logging->backgroundDelay.count() != 0 &&
        ClockT::now() - *logging->inBackgroundSince >= logging->backgroundDelay)
        logging.reset();
    return logging;
}

class ActivityTimerC : public GUI::TimerC {
protected:
    void OnTimer() override { SensorManagerC::GetActivitySubject()->Notify(); }
};
} // namespace

SensorManagerC::SensorManagerC(unsigned long platform) : m_ulPlatform(platform) {}

SensorManagerC::~SensorManagerC()
{
    Deactivate();
}

void SensorManagerC::Activate()
{
    if (m_bActive)
        return;
    const bool isFirst = !IsActivated(m_ulPlatform);
    m_bActive = true;
    Active().push_back(this);
    if (isFirst && m_ulPlatform == PF_TotalStation)
        CPI::Sensor()->Activate();
}

// The simulated antenna sends whenever it is attached.
void SensorManagerC::ActivateStatusMode()
{
    Activate();
}

void SensorManagerC::Deactivate()
{
    if (!m_bActive)
        return;
    SetMeasurementState(false);
    m_bActive = false;
    const bool wasLast = IsActivatedLast();
    std::erase(Active(), this);
    if (m_ulPlatform == PF_TotalStation && !IsActivated(PF_TotalStation))
        CPI::Sensor()->Deactivate();
    if (wasLast && !Active().empty() && Active().back()->m_fnOnLastAgain)
        Active().back()->m_fnOnLastAgain();
}

void SensorManagerC::SetMeasurementState(bool measuring)
{
    constexpr unsigned long OFTEN = 20000; // ms; the shortest power-down time is a minute
    if (measuring == (m_poActivity != nullptr))
        return;
    if (!measuring)
        return m_poActivity.reset();
    m_poActivity = std::make_unique<ActivityTimerC>();
    m_poActivity->SetTimerMs(OFTEN, OFTEN);
    GetActivitySubject()->Notify();
}

bool SensorManagerC::IsActivatedLast() const
{
    return !Active().empty() && Active().back() == this;
}

bool SensorManagerC::IsActivated(unsigned long platform)
{
    return std::ranges::any_of(Active(),
                               [platform](const SensorManagerC* manager) { return manager->m_ulPlatform == platform; });
}

bool SensorManagerC::IsZephStationActivated()
{
    return IsActivated(PF_Gnss);
}

void SensorManagerC::StartLogging(unsigned long intervalMs, unsigned long backgroundDelayMs)
{
    using std::chrono::milliseconds;
    Logging() = LoggingT{ClockT::now(), milliseconds(std::max(intervalMs, 1UL)), milliseconds(backgroundDelayMs)};
}

void SensorManagerC::StopLogging()
{
    Logging().reset();
}

long SensorManagerC::GetLoggedEpochs()
{
    const auto& logging = Logging();
    return logging ? 1 + (ClockT::now() - logging->begin) / logging->interval : 0;
}

void SensorManagerC::KeepLoggingInBackground()
{
    if (auto& logging = Logging())
        logging->inBackgroundSince = ClockT::now();
}

bool SensorManagerC::IsBackGroundLogging()
{
    const auto& logging = Logging();
    return logging && logging->inBackgroundSince;
}

void SensorManagerC::StopBackgroundLogging()
{
    if (IsBackGroundLogging())
        StopLogging();
}

OBS::SubjectC* SensorManagerC::GetActivitySubject()
{
    static auto* const subject = new OBS::SubjectC;
    return subject;
}
} // namespace ABL
