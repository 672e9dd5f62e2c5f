#pragma once

#include "Baselink/ReturnCode.h"
#include "Toolbox/Observer.h"

#include <condition_variable>
#include <mutex>
#include <optional>
#include <vector>

// Keeps what a subject tells, whatever the thread.
class EventsC {
public:
    using EventT = std::pair<unsigned short, RetCodeT>;

    explicit EventsC(OBS::SubjectC* poSubject) { m_oObserver.Attach(poSubject); }

    // The event after those already taken.
    std::optional<EventT> Next(std::chrono::milliseconds oWait = std::chrono::seconds(10))
    {
        std::unique_lock oLock(m_oMutex);
        if (!m_oChanged.wait_for(oLock, oWait, [this] { return m_nTaken < m_vecEvents.size(); }))
            return {};
        return m_vecEvents[m_nTaken++];
    }

private:
    std::mutex m_oMutex;
    std::condition_variable m_oChanged;
    std::vector<EventT> m_vecEvents;
    std::size_t m_nTaken = 0;
    OBS::ObserverC m_oObserver{[this](unsigned short unEvent, unsigned long ulData) {
                                   const std::lock_guard oGuard(m_oMutex);
                                   m_vecEvents.emplace_back(unEvent, static_cast<RetCodeT>(ulData));
                                   m_oChanged.notify_all();
                               },
                               OBS::UM_DIRECT};
};
