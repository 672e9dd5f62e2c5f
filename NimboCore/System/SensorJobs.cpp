#include "NimboCore/System/SensorJobs.h"

namespace NSC {

void SensorJobsC::Run(JobT fnJob, EndT fnEnd)
{
    Abort();
    unsigned uiJob;
    {
        const std::lock_guard oGuard(m_oMutex);
        uiJob = ++m_uiLastJob;
    }
    m_oTask.Post([=, this] { Work(uiJob, fnJob, fnEnd); });
}

void SensorJobsC::Abort()
{
    using namespace std::chrono_literals;
    std::unique_lock oLock(m_oMutex);
    ++m_uiLastJob;
    // Again, when the sensor had not yet begun the job; more and more seldom, as it may take its time to stop.
    for (auto oPause = 20ms; m_bBusy && !m_oTask.IsCurrent(); oPause *= 2) {
        oLock.unlock();
        m_fnAbort();
        oLock.lock();
        m_oEnded.wait_for(oLock, oPause, [this] { return !m_bBusy; });
    }
}

void SensorJobsC::Stop(BSS::TSK::StopModeT eMode)
{
    Abort();
    m_oTask.stop(eMode);
    m_oTask.waitForStop(eMode);
}

bool SensorJobsC::Begin(unsigned uiJob)
{
    const std::lock_guard oGuard(m_oMutex);
    return m_bBusy = uiJob == m_uiLastJob;
}

// True when the job was aborted.
bool SensorJobsC::End(unsigned uiJob)
{
    const std::lock_guard oGuard(m_oMutex);
    m_bBusy = false;
    m_oEnded.notify_all();
    return uiJob != m_uiLastJob;
}

void SensorJobsC::Work(unsigned uiJob, const JobT& fnJob, const EndT& fnEnd)
{
    const RetCodeT lCode = Begin(uiJob) ? fnJob() : CPI::RC_STOPPED;
    fnEnd(lCode, End(uiJob));
}

} // namespace NSC
