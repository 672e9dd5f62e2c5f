#pragma once

#include "Baselink/ReturnCode.h"
#include "Toolbox/Observer.h"
#include "Toolbox/RequestQueue.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace BSS::TSK {
enum StartModeT { SM_NORMAL = 0, SM_REBOOT = 1 };
enum StopModeT { PM_NORMAL = 0, PM_REBOOT = 1 };

// A part of the system with a common life cycle. Every step answers 0 by default.
class SysComponentC {
public:
    virtual ~SysComponentC();
    virtual RetCodeT init(StartModeT);
    virtual RetCodeT start(StartModeT);
    virtual RetCodeT stop(StopModeT);
    virtual RetCodeT waitForStop(StopModeT);
    virtual RetCodeT kill(StopModeT);
    virtual RetCodeT cleanup(StopModeT);
    virtual RetCodeT test();
};

// Does each step for its members: init and start in the order added, ending with the first failure, the others in the
// reverse order for all. Not the owner of its members: remove them before they are destroyed.
class SysComponentContainerC : public SysComponentC {
public:
    void addComponent(SysComponentC*);
    void removeComponent(SysComponentC*);

    RetCodeT init(StartModeT) override;
    RetCodeT start(StartModeT) override;
    RetCodeT stop(StopModeT) override;
    RetCodeT waitForStop(StopModeT) override;
    RetCodeT kill(StopModeT) override;
    RetCodeT cleanup(StopModeT) override;

    // The first failure of a member.
    RetCodeT test() override;

private:
    using StepT = std::function<RetCodeT(SysComponentC&)>;
    RetCodeT ForAll(const StepT&);
    RetCodeT ForAllReverse(const StepT&);
    bool HasComponent(const SysComponentC*) const;
    std::vector<SysComponentC*> CopyComponents() const;

    mutable std::mutex m_oMutex;
    std::vector<SysComponentC*> m_vecComponents;
};

// A thread with a request queue. It can be started again after it has been stopped.
class TaskC : public SysComponentC {
public:
    // The numbers only document.
    explicit TaskC(const char* szName, unsigned unPriority = 0, unsigned unDepth = 0);

    // Ends the thread when nobody has. A class that overrides main or the two hooks stops its task itself.
    ~TaskC() override;

    // Runs later in the task, in order; what is posted before the start runs after it.
    void Post(std::function<void()>);

    // Runs in the task and waits; at once when called from it. RC_NOT_AVAILABLE while the task does not run, RC_FAILED
    // when the function throws.
    RetCodeT Call(std::function<RetCodeT()>);

    bool IsCurrent() const;
    std::shared_ptr<UTL::RequestQueueC> GetQueue() const { return m_poQueue; }

    // Returns after OnTaskStart.
    RetCodeT start(StartModeT) override;

    // Asks the loop to end; what is queued by then still runs.
    RetCodeT stop(StopModeT) override;

    // Joins the thread.
    RetCodeT waitForStop(StopModeT) override;

    // Threads are never killed: logs one that has not ended.
    RetCodeT kill(StopModeT) override;

protected:
    // First and last thing that runs in the task.
    virtual void OnTaskStart() {}
    virtual void OnTaskEnd() {}

    // OnTaskStart, requests until stop, OnTaskEnd. An override that has a loop of its own calls SetStarted before it
    // and ends when IsStopping.
    virtual void main();

    void SetStarted();
    bool IsStopping() const { return m_bStopping; }

    // Waits for a request at most so long, then runs what is queued; what a request throws is logged.
    void RunRequests(std::chrono::milliseconds = {});

private:
    enum StateT { Idle, Starting, Running, Ending };

    void Run();
    void SetState(StateT);

    const std::string m_strName;
    const std::shared_ptr<UTL::RequestQueueC> m_poQueue = std::make_shared<UTL::RequestQueueC>();
    std::mutex m_oMutex;
    std::condition_variable m_oChanged;
    StateT m_eState = Idle;
    std::atomic<bool> m_bStopping = false;
    std::atomic<std::thread::id> m_oThreadId;
    std::thread m_oThread;
};
using SubjectC = OBS::SubjectC;

// Recursive; fits std::lock_guard.
class MutexC {
public:
    void lock() { m_oMutex.lock(); }
    void unlock() { m_oMutex.unlock(); }
    bool try_lock() { return m_oMutex.try_lock(); }

private:
    std::recursive_mutex m_oMutex;
};

using LockC = MutexC;
using GuardC = std::lock_guard<MutexC>;

// Counts signals. An observer that signals one must use OBS::UM_DIRECT.
class SemaphoreC {
public:
    static constexpr long WAIT_FOREVER = -1;
    explicit SemaphoreC(unsigned unCount = 0) : m_unCount(unCount) {}
    void signal();
    void clear();

    // 0 or RC_TIME_OUT; 0 ms only asks.
    RetCodeT wait(long lMilliseconds = WAIT_FOREVER);

private:
    std::mutex m_oMutex;
    std::condition_variable m_oSignalled;
    unsigned m_unCount;
};

class TimerC;

// A timer whose callback runs in a task.
class TimeServiceRequestC {
public:
    TimeServiceRequestC(TaskC&, std::function<void()>);

    // Stops.
    ~TimeServiceRequestC();
    TimeServiceRequestC(const TimeServiceRequestC&) = delete;
    TimeServiceRequestC& operator=(const TimeServiceRequestC&) = delete;

    // Period 0 = once; restarts a running one. A tick that finds its predecessor still queued is dropped.
    void start(unsigned long ulFirstMs, unsigned long ulPeriodMs = 0);

    // Afterwards the callback does not run any more. On another thread than the task's it waits for a running one: hold
    // no lock that the callback takes.
    void stop();

    bool isRunning() const;

private:
    const std::shared_ptr<TimerC> m_poTimer;
};
} // namespace BSS::TSK
