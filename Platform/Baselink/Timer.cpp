#include "Baselink/Task.h"

namespace BSS::TSK {
using ClockT = std::chrono::steady_clock;

// What a timer and its queued callbacks share.
class TimerC {
public:
    TimerC(std::weak_ptr<UTL::RequestQueueC> poQueue, std::function<void()> fnCallback)
        : m_poQueue(std::move(poQueue)), m_fnCallback(std::move(fnCallback))
    {}

    // Each start and stop begins a new run; callbacks of an older one do nothing.
    unsigned long BeginRun(bool bRunning, bool bOnce)
    {
        m_bOnce = bOnce;
        m_bRunning = bRunning;
        return ++m_ulRun;
    }

    void WaitForCallback() { const std::lock_guard oGuard(m_oCallbackMutex); }
    bool IsRunning() const { return m_bRunning; }

    static void Tick(const std::shared_ptr<TimerC>& poTimer, unsigned long ulRun)
    {
        const auto poQueue = poTimer->m_poQueue.lock();
        if (!poQueue || poTimer->m_ulQueuedRun.exchange(ulRun) == ulRun)
            return;
        poQueue->Post([poTimer, ulRun] { poTimer->RunCallback(ulRun); });
    }

private:
    void RunCallback(unsigned long ulRun)
    {
        unsigned long ulQueued = ulRun;
        m_ulQueuedRun.compare_exchange_strong(ulQueued, 0);
        const std::lock_guard oGuard(m_oCallbackMutex);
        if (m_ulRun != ulRun)
            return;
        if (m_bOnce)
            m_bRunning = false;
        m_fnCallback();
    }

    const std::weak_ptr<UTL::RequestQueueC> m_poQueue; // weak: its requests hold the timer
    const std::function<void()> m_fnCallback;
    std::recursive_mutex m_oCallbackMutex; // held while the callback runs, which may stop its own timer
    std::atomic<unsigned long> m_ulRun = 0;
    std::atomic<unsigned long> m_ulQueuedRun = 0;
    std::atomic<bool> m_bRunning = false, m_bOnce = false;
};

namespace {
// One thread that waits for the next due timer. It lives as long as the process.
class TimeServiceC {
public:
    static TimeServiceC& Instance()
    {
        static TimeServiceC& oInstance = *new TimeServiceC;
        return oInstance;
    }

    void Add(std::shared_ptr<TimerC> poTimer, unsigned long ulRun, unsigned long ulFirstMs, unsigned long ulPeriodMs)
    {
        const std::lock_guard oGuard(m_oMutex);
        std::erase_if(m_mapDue, [&](const auto& oEntry) { return oEntry.second.poTimer == poTimer; });
        m_mapDue.emplace(ClockT::now() + std::chrono::milliseconds(ulFirstMs),
                         EntryT{std::move(poTimer), ulRun, std::chrono::milliseconds(ulPeriodMs)});
        m_oChanged.notify_one();
    }

    void Remove(const std::shared_ptr<TimerC>& poTimer)
    {
        const std::lock_guard oGuard(m_oMutex);
        std::erase_if(m_mapDue, [&](const auto& oEntry) { return oEntry.second.poTimer == poTimer; });
    }

private:
    struct EntryT {
        std::shared_ptr<TimerC> poTimer;
        unsigned long ulRun;
        std::chrono::milliseconds oPeriod;
    };

    TimeServiceC()
    {
        std::thread([this] { Run(); }).detach();
    }

    [[noreturn]] void Run()
    {
        std::unique_lock oLock(m_oMutex);
        for (;;) {
            if (m_mapDue.empty())
                m_oChanged.wait(oLock);
            else if (const auto oDue = m_mapDue.begin()->first; oDue > ClockT::now())
                m_oChanged.wait_until(oLock, oDue);
            else
                Fire(m_mapDue.extract(m_mapDue.begin()));
        }
    }

    void Fire(std::multimap<ClockT::time_point, EntryT>::node_type oNode)
    {
        TimerC::Tick(oNode.mapped().poTimer, oNode.mapped().ulRun);
        if (oNode.mapped().oPeriod.count() == 0)
            return;
        // After a break (a suspended computer) it goes on from now instead of catching up.
        oNode.key() = std::max(oNode.key() + oNode.mapped().oPeriod, ClockT::now());
        m_mapDue.insert(std::move(oNode));
    }

    std::mutex m_oMutex;
    std::condition_variable m_oChanged;
    std::multimap<ClockT::time_point, EntryT> m_mapDue;
};
} // namespace

TimeServiceRequestC::TimeServiceRequestC(TaskC& oTask, std::function<void()> fnCallback)
    : m_poTimer(std::make_shared<TimerC>(oTask.GetQueue(), std::move(fnCallback)))
{}

TimeServiceRequestC::~TimeServiceRequestC()
{
    stop();
}

void TimeServiceRequestC::start(unsigned long ulFirstMs, unsigned long ulPeriodMs)
{
    const unsigned long ulRun = m_poTimer->BeginRun(true, ulPeriodMs == 0);
    TimeServiceC::Instance().Add(m_poTimer, ulRun, ulFirstMs, ulPeriodMs);
}

void TimeServiceRequestC::stop()
{
    m_poTimer->BeginRun(false, true);
    TimeServiceC::Instance().Remove(m_poTimer);
    m_poTimer->WaitForCallback();
}

bool TimeServiceRequestC::isRunning() const
{
    return m_poTimer->IsRunning();
}
} // namespace BSS::TSK
