#include "Toolbox/RequestQueue.h"

#include <utility>

namespace UTL {
namespace {
thread_local std::shared_ptr<RequestQueueC> s_poCurrent;
}

void RequestQueueC::Post(std::function<void()> fnRequest)
{
    std::shared_ptr<const std::function<void()>> poWakeUp;
    {
        std::lock_guard oLock(m_oMutex);
        m_oRequests.push_back(std::move(fnRequest));
        poWakeUp = m_poWakeUp;
    }
    m_oPosted.notify_one();
    if (poWakeUp)
        (*poWakeUp)();
}

bool RequestQueueC::RunPending()
{
    std::unique_lock oLock(m_oMutex);
    const std::uint64_t ulEnd = m_ulTaken + m_oRequests.size();
    const bool bAny = !m_oRequests.empty();
    while (m_ulTaken < ulEnd) {
        auto fnRequest = std::move(m_oRequests.front());
        m_oRequests.pop_front();
        ++m_ulTaken;
        oLock.unlock();
        fnRequest();
        fnRequest = nullptr;
        oLock.lock();
    }
    return bAny;
}

bool RequestQueueC::WaitAndRun(std::chrono::milliseconds oTimeOut)
{
    {
        std::unique_lock oLock(m_oMutex);
        m_oPosted.wait_for(oLock, oTimeOut, [this] { return !m_oRequests.empty(); });
    }
    return RunPending();
}

void RequestQueueC::Clear()
{
    std::deque<std::function<void()>> oDropped; // destroyed without the lock
    std::lock_guard oLock(m_oMutex);
    m_ulTaken += m_oRequests.size();
    oDropped.swap(m_oRequests);
}

void RequestQueueC::SetWakeUp(std::function<void()> fnWakeUp)
{
    std::lock_guard oLock(m_oMutex);
    m_poWakeUp = fnWakeUp ? std::make_shared<const std::function<void()>>(std::move(fnWakeUp)) : nullptr;
}

std::shared_ptr<RequestQueueC> RequestQueueC::Current()
{
    return s_poCurrent;
}

QueueScopeC::QueueScopeC(std::shared_ptr<RequestQueueC> poQueue)
    : m_poOuter(std::exchange(s_poCurrent, std::move(poQueue)))
{}

QueueScopeC::~QueueScopeC()
{
    s_poCurrent = std::move(m_poOuter);
}
} // namespace UTL
