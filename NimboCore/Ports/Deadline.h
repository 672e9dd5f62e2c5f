#pragma once

#include "Baselink/Task.h"

#include <chrono>
#include <optional>

namespace NCF::ITF {
// A timer for things under a mutex: it is started and cancelled while that is held, and its callback runs holding it.
class DeadlineC {
public:
    DeadlineC(BSS::TSK::TaskC& oTask, BSS::TSK::MutexC& oMutex, std::function<void()> fnDue)
        : m_oMutex(oMutex), m_fnDue(std::move(fnDue)), m_oTimer(oTask, [this] { OnTimer(); })
    {}

    // Begins anew when it runs.
    void Start(unsigned long ulMilliseconds)
    {
        m_ooDue = ClockT::now() + std::chrono::milliseconds(ulMilliseconds);
        m_oTimer.start(ulMilliseconds);
    }
    void Cancel() { m_ooDue.reset(); }
    bool IsRunning() const { return m_ooDue.has_value(); }

private:
    using ClockT = std::chrono::steady_clock;

    // A tick of an earlier start may have waited for the mutex.
    void OnTimer()
    {
        const BSS::TSK::GuardC oGuard(m_oMutex);
        if (!m_ooDue || ClockT::now() < *m_ooDue)
            return;
        m_ooDue.reset();
        m_fnDue();
    }

    BSS::TSK::MutexC& m_oMutex;
    const std::function<void()> m_fnDue;
    std::optional<ClockT::time_point> m_ooDue;
    BSS::TSK::TimeServiceRequestC m_oTimer;
};
} // namespace NCF::ITF
