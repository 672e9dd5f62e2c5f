#pragma once

#include "Baselink/ReturnCode.h"

#include <condition_variable>
#include <mutex>

namespace SEN {

// Jobs take their time in the caller's task, one after the other.
class JobsC {
public:
    // The calling task's turn; waits until the jobs before it have ended.
    class TurnC {
    public:
        explicit TurnC(JobsC&);
        ~TurnC();

        // 0 when the time has passed, else the code with which the job was ended.
        RetCodeT Wait(double dMilliseconds);

    private:
        JobsC& m_oJobs;
    };

    // Ends the running job; never waits.
    void Abort(RetCodeT lCode = CPI::RC_STOPPED);

    // While closed every job ends at once with that code.
    void Close(RetCodeT lCode);
    void Open() { Close(RC_OK); }

private:
    std::mutex m_oMutex;
    std::condition_variable m_oChange;
    bool m_bBusy = false;
    RetCodeT m_lAborted = RC_OK, m_lClosed = RC_OK;
};

} // namespace SEN
