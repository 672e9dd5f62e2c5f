#pragma once

#include "Baselink/Task.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>

namespace CMH {
// Keeps the code with which a subject of the board tells the end of some work, for whoever waits for it.
class ResultObserverC {
public:
    using MillisecondsT = std::chrono::milliseconds;

    explicit ResultObserverC(BSS::TSK::SubjectC& oSubject) { m_oObserver.Attach(oSubject); }

    // Forgets what was told before.
    void clear();

    // Takes the code; RC_TIME_OUT when the limit passes first.
    RetCodeT wait(std::optional<MillisecondsT> oLimit = {});

    // In place of the board.
    void tell(RetCodeT);

    // Unless the board tells a code by then, the wait ends with RC_STOPPED.
    void giveUpAfter(MillisecondsT);

private:
    using TimeT = std::chrono::steady_clock::time_point;

    std::mutex m_oMutex;
    std::condition_variable m_oChanged;
    std::optional<RetCodeT> m_olCode;
    TimeT m_oGiveUp = TimeT::max();
    OBS::ObserverC m_oObserver{[this](unsigned short, unsigned long ulCode) { tell(static_cast<RetCodeT>(ulCode)); },
                               OBS::UM_DIRECT};
};
} // namespace CMH

namespace AUT {
// The jobs of automation and motors, one at a time. A job is an operation (CMH::OperationC) that answers at once
// whether it has begun, and whose end the board tells later.
class JobRunnerC {
public:
    explicit JobRunnerC(BSS::TSK::SubjectC& oResultSubject) : m_oResult(oResultSubject) {}

    // The job's final code, or the reason why it has not begun.
    RetCodeT Run(const auto& oJob, auto&&... arguments)
    {
        const std::lock_guard oGuard(m_oMutex);
        return Finish(Begin(oJob, arguments...));
    }

    // A job whose values are fetched after it, also when it has failed. The job's code; when that is 0, the fetch's.
    RetCodeT RunAndFetch(const auto& oJob, const auto& oFetch, auto&... values)
    {
        const std::lock_guard oGuard(m_oMutex);
        m_oResult.clear();
        const std::optional<RetCodeT> olBegun = oJob.Try();
        if (!olBegun)
            return CPI::RC_NOT_AVAILABLE;
        const RetCodeT lJob = Finish(*olBegun), lFetch = oFetch(values...);
        return lJob != RC_OK ? lJob : lFetch;
    }

    // Only begins the job; Wait gives its code.
    RetCodeT Start(const auto& oJob, auto&&... arguments)
    {
        const std::lock_guard oGuard(m_oMutex);
        return Begin(oJob, arguments...);
    }
    RetCodeT Wait(std::uint32_t ulMilliseconds) { return m_oResult.wait(std::chrono::milliseconds(ulMilliseconds)); }

    // An operation that drives the motors waits until no job does.
    RetCodeT Between(const auto& oOperation, auto&&... arguments)
    {
        const std::lock_guard oGuard(m_oMutex);
        return oOperation(arguments...);
    }

    // The board is left some time to tell the end, which might else be taken for that of the next job.
    RetCodeT Abort(const auto& oAbort)
    {
        m_oResult.giveUpAfter(std::chrono::seconds(2));
        return oAbort();
    }

    // When the board will tell no end.
    void End(RetCodeT lCode) { m_oResult.tell(lCode); }

private:
    RetCodeT Begin(const auto& oJob, auto&... arguments)
    {
        m_oResult.clear();
        return oJob(arguments...);
    }
    RetCodeT Finish(RetCodeT lBegun) { return lBegun == RC_OK ? m_oResult.wait() : lBegun; }

    std::mutex m_oMutex;
    CMH::ResultObserverC m_oResult;
};
} // namespace AUT
