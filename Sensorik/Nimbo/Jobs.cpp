#include "Sensorik/Nimbo/Jobs.h"

namespace SEN {

JobsC::TurnC::TurnC(JobsC& oJobs) : m_oJobs(oJobs)
{
    std::unique_lock oLock(m_oJobs.m_oMutex);
    m_oJobs.m_oChange.wait(oLock, [this] { return !m_oJobs.m_bBusy; });
    m_oJobs.m_bBusy = true;
    m_oJobs.m_lAborted = m_oJobs.m_lClosed;
}

JobsC::TurnC::~TurnC()
{
    const std::lock_guard oGuard(m_oJobs.m_oMutex);
    m_oJobs.m_bBusy = false;
    m_oJobs.m_oChange.notify_all();
}

RetCodeT JobsC::TurnC::Wait(double dMilliseconds)
{
    std::unique_lock oLock(m_oJobs.m_oMutex);
    m_oJobs.m_oChange.wait_for(oLock, std::chrono::duration<double, std::milli>(dMilliseconds),
                               [this] { return m_oJobs.m_lAborted != RC_OK; });
    return m_oJobs.m_lAborted;
}

void JobsC::Abort(RetCodeT lCode)
{
    const std::lock_guard oGuard(m_oMutex);
    m_lAborted = lCode;
    m_oChange.notify_all();
}

void JobsC::Close(RetCodeT lCode)
{
    const std::lock_guard oGuard(m_oMutex);
    m_lClosed = lCode;
    if (lCode != RC_OK)
        m_lAborted = lCode;
    m_oChange.notify_all();
}

} // namespace SEN
