#include "Baselink/Task.h"

#include "Baselink/Debug.h"
#include "Baselink/System.h"

#include <gtest/gtest.h>
#include <thread>

using namespace BSS::TSK;

TEST(Task, RunsRequestsInOrderAndAnswersCalls)
{
    TaskC oTask("test");
    std::vector<int> vecRun;
    oTask.Post([&] { vecRun.push_back(1); });
    EXPECT_EQ(oTask.Call([] { return RC_OK; }), CPI::RC_NOT_AVAILABLE);
    for (int i = 0; i < 2; ++i) {
        ASSERT_EQ(oTask.start(SM_NORMAL), RC_OK);
        oTask.Post([&] { throw std::runtime_error("logged, the task goes on"); });
        oTask.Post([&] { vecRun.push_back(2); });
        EXPECT_EQ(oTask.Call([&] { return oTask.Call([] { return CPI::RC_STOPPED; }); }), CPI::RC_STOPPED);
        EXPECT_EQ(oTask.Call([]() -> RetCodeT { throw std::runtime_error("no answer"); }), CPI::RC_FAILED);
        oTask.Post([&] { vecRun.push_back(3); });
        oTask.stop(PM_NORMAL); // the next start waits for its end
    }
    EXPECT_EQ(oTask.waitForStop(PM_NORMAL), RC_OK);
    EXPECT_EQ(vecRun, std::vector({1, 2, 3, 2, 3}));
}

TEST(Task, NoCallWaitsForATaskThatEnds)
{
    for (int i = 0; i < 50; ++i) {
        TaskC oTask("test");
        oTask.start(SM_NORMAL);
        std::thread oCaller([&] {
            while (oTask.Call([] { return RC_OK; }) == RC_OK)
                ;
        });
        oTask.stop(PM_NORMAL);
        oTask.waitForStop(PM_NORMAL);
        oCaller.join();
    }
}

TEST(Task, ObserversOfATaskHearInIt)
{
    TaskC oTask("test");
    oTask.start(SM_NORMAL);
    SubjectC oSubject;
    SemaphoreC oHeard;
    bool bInTask = false;
    OBS::ObserverC oObserver([&](unsigned short, unsigned long) {
        bInTask = oTask.IsCurrent();
        oHeard.signal();
    });
    oTask.Call([&] { return oObserver.Attach(oSubject) ? RC_OK : CPI::RC_FAILED; });
    oSubject.Notify();
    EXPECT_EQ(oHeard.wait(10000), RC_OK);
    EXPECT_TRUE(bInTask);
    EXPECT_EQ(oHeard.wait(0), CPI::RC_TIME_OUT);
    oObserver.Detach();
}

TEST(Container, StartsInOrderAndStopsInReverse)
{
    struct PartC : SysComponentC {
        PartC(std::string& str, char c, RetCodeT rc) : strLog(str), cName(c), rcStart(rc) {}
        RetCodeT start(StartModeT) override
        {
            strLog += cName;
            return rcStart;
        }
        RetCodeT stop(StopModeT) override
        {
            strLog += cName;
            return RC_OK;
        }
        std::string& strLog;
        char cName;
        RetCodeT rcStart;
    };
    std::string strLog;
    PartC a(strLog, 'a', RC_OK), b(strLog, 'b', CPI::RC_MISSING), c(strLog, 'c', RC_OK);
    SysComponentContainerC oContainer;
    for (PartC* po : {&a, &b, &c})
        oContainer.addComponent(po);
    EXPECT_EQ(oContainer.start(SM_NORMAL), CPI::RC_MISSING);
    EXPECT_EQ(oContainer.stop(PM_NORMAL), RC_OK);
    oContainer.removeComponent(&b);
    EXPECT_EQ(oContainer.start(SM_NORMAL), RC_OK);
    EXPECT_EQ(strLog, "abcbaac");
}

TEST(Timer, TicksDoNotPileUpAndEndWithStop)
{
    TaskC oTask("test");
    oTask.start(SM_NORMAL);
    std::atomic<int> iTicks = 0;
    SemaphoreC oTicked;
    TimeServiceRequestC oTimer(oTask, [&] {
        ++iTicks;
        oTicked.signal();
    });
    oTask.Call([&] {
        oTimer.start(1, 1);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        oTask.Post([&] { EXPECT_LE(iTicks, 1); }); // behind all ticks that have waited meanwhile
        return RC_OK;
    });
    oTask.Call([] { return RC_OK; });
    oTicked.clear();
    EXPECT_EQ(oTicked.wait(10000), RC_OK);
    oTimer.stop();
    EXPECT_FALSE(oTimer.isRunning());
    const int iStopped = iTicks;
    oTask.Call([] { return RC_OK; });
    EXPECT_EQ(iTicks, iStopped);

    oTicked.clear();
    oTimer.start(1);
    EXPECT_EQ(oTicked.wait(10000), RC_OK);
    oTask.Call([] { return RC_OK; });
    EXPECT_FALSE(oTimer.isRunning());
    EXPECT_EQ(iTicks, iStopped + 1);
}

TEST(Timer, ATickThatNeverRunsDoesNotKeepTheQueue)
{
    auto poTask = std::make_unique<TaskC>("test");
    const std::weak_ptr<UTL::RequestQueueC> poQueue = poTask->GetQueue();
    SemaphoreC oPosted;
    poTask->GetQueue()->SetWakeUp([&] { oPosted.signal(); });
    TimeServiceRequestC oTimer(*poTask, [] {});
    oTimer.start(1);
    ASSERT_EQ(oPosted.wait(10000), RC_OK);
    oTimer.stop();
    poTask->Post([poHeld = poTask->GetQueue()] {});
    poTask.reset();
    EXPECT_TRUE(poQueue.expired());
}

TEST(Timer, ACallbackMayStopItsOwnTimer)
{
    TaskC oTask("test");
    oTask.start(SM_NORMAL);
    SemaphoreC oDone;
    std::unique_ptr<TimeServiceRequestC> poTimer;
    poTimer = std::make_unique<TimeServiceRequestC>(oTask, [&] {
        poTimer.reset();
        oDone.signal();
    });
    poTimer->start(0, 1);
    EXPECT_EQ(oDone.wait(10000), RC_OK);
}

TEST(Panic, TellsTheHostStopsTheFirmwareOnceAndReturns)
{
    std::vector<std::string> vecMessages;
    int iStops = 0;
    BSS::DBG::SetPanicHandler([&](const char* szMessage) { vecMessages.push_back(szMessage); });
    setStopFirmware([&] { ++iStops; });
    EXPECT_TRUE(PANIC_UNLESS(1 + 1 == 2));
    const void* pm_pAng = nullptr;
    EXPECT_FALSE(PANIC_UNLESS(pm_pAng != nullptr));
    PANIC("false");
    BSS::DBG::SetPanicHandler({});
    ASSERT_EQ(vecMessages.size(), 2u);
    EXPECT_NE(vecMessages[0].find("pm_pAng != nullptr"), std::string::npos);
    EXPECT_EQ(iStops, 1);
}
