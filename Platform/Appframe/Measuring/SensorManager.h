#pragma once

#include "Toolbox/Observer.h"

#include <functional>
#include <memory>

namespace GUI {
class TimerC;
}

namespace ABL {
// One per measuring screen: the sensor measures while any is active
class SensorManagerC {
public:
    // 0 total station, 1 GNSS antenna
    explicit SensorManagerC(unsigned long platform = 0);

    // Deactivates
    virtual ~SensorManagerC();

    // Twice does nothing more
    void Activate();
    void Deactivate();

    // Platform 1: data without measuring
    void ActivateStatusMode();

    // When the screen above has ended, and this one is the last again
    void SetOnLastAgain(std::function<void()> call) { m_fnOnLastAgain = std::move(call); }

    // Keeps the instrument from powering down while an antenna measures. The instrument's own sensor does so by itself.
    void SetMeasurementState(bool measuring);

    // This one, of all active, was activated last
    bool IsActivatedLast() const;

    static bool IsActivated(unsigned long platform);
    static bool IsZephStationActivated();

    // Raw GNSS observations are counted, not kept. In the background logging ends after the delay; 0: never
    static void StartLogging(unsigned long intervalMs, unsigned long backgroundDelayMs);
    static void StopLogging();

    // 0: nothing is being logged
    static long GetLoggedEpochs();

    // Logging goes on after the occupation
    static void KeepLoggingInBackground();
    static bool IsBackGroundLogging();
    static void StopBackgroundLogging();

    // Notifies often while some screen is in measurement state: whoever powers the instrument down observes it
    static OBS::SubjectC* GetActivitySubject();

private:
    const unsigned long m_ulPlatform;
    bool m_bActive = false;
    std::function<void()> m_fnOnLastAgain;
    std::unique_ptr<GUI::TimerC> m_poActivity;
};
} // namespace ABL
