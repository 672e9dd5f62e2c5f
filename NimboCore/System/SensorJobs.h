#pragma once

#include "Baselink/Task.h"

#include <condition_variable>
#include <functional>
#include <mutex>

namespace NSC {

// Long jobs of the sensor, one at a time in a task of their own.
class SensorJobsC {
public:
    using JobT = std::function<RetCodeT()>;                          // works until the job has ended
    using EndT = std::function<void(RetCodeT lCode, bool bAborted)>; // afterwards, in the same task

    // The first function asks the sensor to end its running job.
    explicit SensorJobsC(std::function<void()> fnAbort) : m_fnAbort(std::move(fnAbort)) {}

    RetCodeT Start(BSS::TSK::StartModeT eMode) { return m_oTask.start(eMode); }
    void Stop(BSS::TSK::StopModeT);

    // Aborts what runs or waits, queues the job and returns.
    void Run(JobT, EndT);

    // Returns when the sensor has stopped.
    void Abort();

private:
    void Work(unsigned uiJob, const JobT&, const EndT&);
    bool Begin(unsigned uiJob);
    bool End(unsigned uiJob);

    const std::function<void()> m_fnAbort;
    std::mutex m_oMutex; // guards the next three
    std::condition_variable m_oEnded;
    unsigned m_uiLastJob = 0; // the only one that may run
    bool m_bBusy = false;     // the sensor works on a job
    BSS::TSK::TaskC m_oTask{"SensorJobs"};
};

} // namespace NSC
