#pragma once

#include "Baselink/ReturnCode.h"
#include "Toolbox/Observer.h"

#include <functional>
#include <memory>
#include <mutex>

namespace BSS::TSK {
class MutexC;
class SemaphoreC;
class SysComponentC;
class SysComponentContainerC;
class TaskC;
class TimeServiceRequestC;
} // namespace BSS::TSK
namespace UTL {
class RequestQueueC;
}

namespace BSS::TSK {
enum StartModeT { SM_NORMAL = 0, SM_REBOOT = 1 };
enum StopModeT { PM_NORMAL = 0, PM_REBOOT = 1 };

// A part of the system with a common life cycle
class SysComponentC {
public:
    virtual ~SysComponentC();
    virtual RetCodeT init(StartModeT);
    virtual RetCodeT start(StartModeT);
    virtual RetCodeT stop(StopModeT);
    virtual RetCodeT waitForStop(StopModeT);
    virtual RetCodeT kill(StopModeT);
    virtual RetCodeT cleanup(StopModeT);

    // All answer 0 by default
    virtual RetCodeT test();
};

// Does each step for its members; not their owner
class SysComponentContainerC : public SysComponentC {
public:
    void addComponent(SysComponentC*);
    void removeComponent(SysComponentC*);
};

// A thread with a request queue
class TaskC : public SysComponentC {
public:
    // The numbers only document
    explicit TaskC(const char* szName, unsigned unPriority = 0, unsigned unDepth = 0);

    // Runs later in the task, in order
    void Post(std::function<void()>);

    // Runs in the task and waits; at once when called from it
    RetCodeT Call(std::function<RetCodeT()>);

    bool IsCurrent() const;
    std::shared_ptr<UTL::RequestQueueC> GetQueue() const;

    // Returns after OnTaskStart
    RetCodeT start(StartModeT) override;

    // Asks the loop to end
    RetCodeT stop(StopModeT) override;

    // Joins the thread
    RetCodeT waitForStop(StopModeT) override;

protected:
    // First and last thing that runs in the task
    virtual void OnTaskStart() {}

    virtual void OnTaskEnd() {}

    // OnTaskStart, requests until stop, OnTaskEnd
    virtual void main();
};
using SubjectC = OBS::SubjectC;

// Recursive; fits std::lock_guard
class MutexC {
public:
    void lock();
    void unlock();
    bool try_lock();
};

using LockC = MutexC;
using GuardC = std::lock_guard<MutexC>;

class SemaphoreC {
public:
    static constexpr long WAIT_FOREVER = -1;
    explicit SemaphoreC(unsigned unCount = 0);
    void signal();
    void clear();

    // 0 or RC_TIME_OUT; 0 ms only asks
    RetCodeT wait(long lMilliseconds = WAIT_FOREVER);
};

// A timer whose callback runs in a task
class TimeServiceRequestC {
public:
    TimeServiceRequestC(TaskC&, std::function<void()>);

    // 0 = once; restarts a running one
    void start(unsigned long ulFirstMs, unsigned long ulPeriodMs = 0);

    // Afterwards the callback does not run any more
    void stop();

    bool isRunning() const;
};
} // namespace BSS::TSK
