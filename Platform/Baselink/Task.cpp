#include "Baselink/Task.h"

#include "Toolbox/Log.h"
#include "Toolbox/Thrown.h"

#include <pthread.h>

namespace BSS::TSK {
namespace {
// Long enough that an idle task costs nothing; a request wakes it at once.
constexpr std::chrono::hours IDLE{24};

RetCodeT First(RetCodeT rcFirst, RetCodeT rcNext)
{
    return rcFirst != RC_OK ? rcFirst : rcNext;
}

// The answer of a function that runs in another thread; one that is dropped counts as ended without it.
class AnswerC {
public:
    void Set(RetCodeT rc)
    {
        const std::lock_guard oGuard(m_oMutex);
        if (!m_orc)
            m_orc = rc;
        m_oSet.notify_all();
    }
    RetCodeT Wait()
    {
        std::unique_lock oLock(m_oMutex);
        m_oSet.wait(oLock, [this] { return m_orc.has_value(); });
        return *m_orc;
    }

private:
    std::mutex m_oMutex;
    std::condition_variable m_oSet;
    std::optional<RetCodeT> m_orc;
};

// Held by the queued function alone: its end is the end of the function, run or dropped.
struct AnswerGuardC {
    explicit AnswerGuardC(std::shared_ptr<AnswerC> po) : poAnswer(std::move(po)) {}
    ~AnswerGuardC() { poAnswer->Set(CPI::RC_STOPPED); }
    std::shared_ptr<AnswerC> poAnswer;
};

RetCodeT RunGuarded(const std::function<RetCodeT()>& fn)
{
    try {
        return fn();
    } catch (...) {
        UTL::ReportThrown();
    }
    return CPI::RC_FAILED;
}
} // namespace

SysComponentC::~SysComponentC() = default;
RetCodeT SysComponentC::init(StartModeT)
{
    return RC_OK;
}
RetCodeT SysComponentC::start(StartModeT)
{
    return RC_OK;
}
RetCodeT SysComponentC::stop(StopModeT)
{
    return RC_OK;
}
RetCodeT SysComponentC::waitForStop(StopModeT)
{
    return RC_OK;
}
RetCodeT SysComponentC::kill(StopModeT)
{
    return RC_OK;
}
RetCodeT SysComponentC::cleanup(StopModeT)
{
    return RC_OK;
}
RetCodeT SysComponentC::test()
{
    return RC_OK;
}

void SysComponentContainerC::addComponent(SysComponentC* po)
{
    const std::lock_guard oGuard(m_oMutex);
    if (po && std::find(m_vecComponents.begin(), m_vecComponents.end(), po) == m_vecComponents.end())
        m_vecComponents.push_back(po);
}

void SysComponentContainerC::removeComponent(SysComponentC* po)
{
    const std::lock_guard oGuard(m_oMutex);
    std::erase(m_vecComponents, po);
}

bool SysComponentContainerC::HasComponent(const SysComponentC* po) const
{
    const std::lock_guard oGuard(m_oMutex);
    return std::find(m_vecComponents.begin(), m_vecComponents.end(), po) != m_vecComponents.end();
}

std::vector<SysComponentC*> SysComponentContainerC::CopyComponents() const
{
    const std::lock_guard oGuard(m_oMutex);
    return m_vecComponents;
}

// A step may remove members, so each is looked up again.
RetCodeT SysComponentContainerC::ForAll(const StepT& fnStep)
{
    for (SysComponentC* po : CopyComponents()) {
        const RetCodeT rc = HasComponent(po) ? fnStep(*po) : RC_OK;
        if (rc != RC_OK)
            return rc;
    }
    return RC_OK;
}

RetCodeT SysComponentContainerC::ForAllReverse(const StepT& fnStep)
{
    RetCodeT rc = RC_OK;
    const std::vector<SysComponentC*> vecComponents = CopyComponents();
    for (auto it = vecComponents.rbegin(); it != vecComponents.rend(); ++it) {
        if (HasComponent(*it))
            rc = First(rc, fnStep(**it));
    }
    return rc;
}

RetCodeT SysComponentContainerC::init(StartModeT eMode)
{
    return ForAll([=](SysComponentC& o) { return o.init(eMode); });
}
RetCodeT SysComponentContainerC::start(StartModeT eMode)
{
    return ForAll([=](SysComponentC& o) { return o.start(eMode); });
}
RetCodeT SysComponentContainerC::stop(StopModeT eMode)
{
    return ForAllReverse([=](SysComponentC& o) { return o.stop(eMode); });
}
RetCodeT SysComponentContainerC::waitForStop(StopModeT eMode)
{
    return ForAllReverse([=](SysComponentC& o) { return o.waitForStop(eMode); });
}
RetCodeT SysComponentContainerC::kill(StopModeT eMode)
{
    return ForAllReverse([=](SysComponentC& o) { return o.kill(eMode); });
}
RetCodeT SysComponentContainerC::cleanup(StopModeT eMode)
{
    return ForAllReverse([=](SysComponentC& o) { return o.cleanup(eMode); });
}
RetCodeT SysComponentContainerC::test()
{
    return ForAll([](SysComponentC& o) { return o.test(); });
}

TaskC::TaskC(const char* szName, unsigned, unsigned) : m_strName(szName ? szName : "") {}

TaskC::~TaskC()
{
    if (m_oThread.joinable()) {
        TaskC::stop(PM_NORMAL);
        m_oThread.join();
    }
    m_poQueue->Clear(); // what was posted after the end may hold the queue
}

void TaskC::Post(std::function<void()> fn)
{
    m_poQueue->Post(std::move(fn));
}

RetCodeT TaskC::Call(std::function<RetCodeT()> fn)
{
    if (IsCurrent())
        return RunGuarded(fn);
    const auto poAnswer = std::make_shared<AnswerC>();
    {
        const std::lock_guard oGuard(m_oMutex);
        if (m_eState != Running && m_eState != Starting)
            return CPI::RC_NOT_AVAILABLE;
        m_poQueue->Post([poGuard = std::make_shared<AnswerGuardC>(poAnswer), fn = std::move(fn)] {
            poGuard->poAnswer->Set(RunGuarded(fn));
        });
    }
    return poAnswer->Wait();
}

bool TaskC::IsCurrent() const
{
    return m_oThreadId.load() == std::this_thread::get_id();
}

RetCodeT TaskC::start(StartModeT)
{
    if (m_oThread.joinable()) {
        if (!m_bStopping)
            return RC_OK;
        if (IsCurrent())
            return CPI::RC_FAILED;
        m_oThread.join(); // it ends just now
    }
    std::unique_lock oLock(m_oMutex);
    m_bStopping = false;
    m_eState = Starting;
    m_oThread = std::thread(&TaskC::Run, this);
    m_oChanged.wait(oLock, [this] { return m_eState != Starting; });
    return RC_OK;
}

RetCodeT TaskC::stop(StopModeT)
{
    m_bStopping = true;
    m_poQueue->Post([] {});
    return RC_OK;
}

RetCodeT TaskC::waitForStop(StopModeT)
{
    if (IsCurrent())
        return CPI::RC_FAILED;
    if (m_oThread.joinable())
        m_oThread.join();
    return RC_OK;
}

RetCodeT TaskC::kill(StopModeT)
{
    const std::lock_guard oGuard(m_oMutex);
    if (m_eState != Idle)
        UTL_LOG(UTL::LL_DEBUG, "Task %s has not ended\n", m_strName.c_str());
    return RC_OK;
}

void TaskC::SetState(StateT eState)
{
    const std::lock_guard oGuard(m_oMutex);
    m_eState = eState;
    m_oChanged.notify_all();
}

void TaskC::SetStarted()
{
    SetState(Running);
}

void TaskC::RunRequests(std::chrono::milliseconds oWait)
{
    for (;; oWait = {}) {
        try {
            m_poQueue->WaitAndRun(oWait);
            return;
        } catch (...) {
            UTL::ReportThrown();
        }
    }
}

void TaskC::main()
{
    OnTaskStart();
    SetStarted();
    while (!m_bStopping)
        RunRequests(IDLE);
    OnTaskEnd();
}

void TaskC::Run()
{
    m_oThreadId = std::this_thread::get_id();
    pthread_setname_np(pthread_self(), m_strName.substr(0, 15).c_str());
    {
        const UTL::QueueScopeC oQueue(m_poQueue);
        main();
        // Whoever called meanwhile gets its answer.
        SetState(Ending);
        RunRequests();
    }
    m_poQueue->Clear();
    m_oThreadId = std::thread::id();
    m_bStopping = true; // also a loop that ended by itself can be started again
    SetState(Idle);
}

void SemaphoreC::signal()
{
    const std::lock_guard oGuard(m_oMutex);
    ++m_unCount;
    m_oSignalled.notify_one();
}

void SemaphoreC::clear()
{
    const std::lock_guard oGuard(m_oMutex);
    m_unCount = 0;
}

RetCodeT SemaphoreC::wait(long lMilliseconds)
{
    std::unique_lock oLock(m_oMutex);
    const auto IsSignalled = [this] { return m_unCount > 0; };
    if (lMilliseconds < 0)
        m_oSignalled.wait(oLock, IsSignalled);
    else if (!m_oSignalled.wait_for(oLock, std::chrono::milliseconds(lMilliseconds), IsSignalled))
        return CPI::RC_TIME_OUT;
    --m_unCount;
    return RC_OK;
}
} // namespace BSS::TSK
