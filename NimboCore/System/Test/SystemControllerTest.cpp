#include "Baselink/Hardware.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/ReturnCodes.h"
#include "NimboCore/System/SensorJobs.h"
#include "NimboCore/System/Test/RunningFirmware.h"

#include <future>

namespace {
using namespace std::chrono_literals;

// A sensor that works until it is told to stop, and that does not hear an abort before it has begun.
TEST(SensorJobs, AbortEndsAJobThatIsJustBeginning)
{
    std::atomic<bool> bWorking = false, bStop = false;
    std::atomic<int> iAborts = 0;
    BSS::TSK::SemaphoreC oBeginning;
    NSC::SensorJobsC oJobs([&] {
        if (bWorking)
            bStop = true;
        ++iAborts;
    });
    oJobs.Start(BSS::TSK::SM_NORMAL);
    const auto Work = [&] {
        const int iBefore = iAborts;
        oBeginning.signal();
        while (iAborts == iBefore)
            std::this_thread::sleep_for(1ms);
        bStop = false;
        bWorking = true;
        while (!bStop)
            std::this_thread::sleep_for(1ms);
        bWorking = false;
        return CPI::RC_STOPPED;
    };
    std::atomic<int> iAborted = 0, iEnded = 0;
    const auto Count = [&](RetCodeT, bool bAborted) { ++(bAborted ? iAborted : iEnded); };
    oJobs.Run(Work, Count);
    oBeginning.wait();
    oJobs.Run(Work, Count); // ends the first
    oBeginning.wait();
    oJobs.Abort();
    EXPECT_FALSE(bWorking);
    std::promise<void> oLast;
    oJobs.Run([] { return RC_OK; },
              [&](RetCodeT lCode, bool bAborted) {
                  Count(lCode, bAborted);
                  oLast.set_value();
              });
    oLast.get_future().wait();
    EXPECT_EQ(iAborted, 2);
    EXPECT_EQ(iEnded, 1);
    oJobs.Stop(BSS::TSK::PM_NORMAL);
}

TEST(SystemController, ReportsTheEndOfEachSearchAndTurnByItsNumber)
{
    constexpr double SLOW = 1e-6; // a turn lasts until it is stopped
    UseFreshFolders();
    for (const char* szAngle : {"fHzAngle", "fVAngle"})
        BSS::UTI::RegistryC::Instance().SetDouble("Settings", szAngle, 1);
    RunningFirmwareC oFirmware({}, SLOW);
    auto& oSystem = *NMN::NimboSystemAccessorC::getNimboSystemController();
    EventsC oSearches(oSystem.getSearchSubject()), oTurns(oSystem.getPositioningSubject());
    EXPECT_EQ(oSystem.startSearch(NSC::NimboSystemControllerC::SM_QTK), RC_OK);
    EXPECT_EQ(oSearches.Next(), EventsC::EventT(oSystem.getSearchId(), RC_OK));

    BSS::UTI::RegistryC::Instance().SetDword("Settings", "bDistValid", 0);
    oSystem.retrySearch(NSC::NimboSystemControllerC::SM_ZS_WINDOW);
    EXPECT_EQ(oSearches.Next(), EventsC::EventT(oSystem.getSearchId(), NSC::RCE::AUT_RC_NO_TARGET));

    oSystem.startPositioning(1, 1); // it points there
    EXPECT_EQ(oTurns.Next(), EventsC::EventT(oSystem.getSearchId(), RC_OK));
    oSystem.startRandomPositioningTest();
    oSystem.stopRandomPositioningTest();
    oSystem.startPositioning(2, 1);
    const auto unTurn = oSystem.getSearchId();
    oSystem.startFineAdjust(); // takes its place
    EXPECT_EQ(oTurns.Next(), EventsC::EventT(unTurn, CPI::RC_STOPPED));
}

TEST(SystemController, DeterminesTheInstrumentErrorsInTwoFaces)
{
    UseFreshFolders();
    RunningFirmwareC oFirmware;
    auto& oSystem = *NMN::NimboSystemAccessorC::getNimboSystemController();
    EventsC oMeasurements(oSystem.getCalibrationMeasSubject());
    NSC::CalibrationT oResult{};
    ASSERT_EQ(oSystem.startNewCalibration(true), RC_OK);
    for (const double dV : {1.5, 4.8}) {
        EXPECT_EQ(oSystem.getCalibrationMeas(oResult), CPI::RC_INVALID_VALUE);
        BSS::UTI::RegistryC::Instance().SetDouble("Settings", "fVAngle", dV);
        oSystem.doCalibrationMeas();
        EXPECT_EQ(oMeasurements.Next(), EventsC::EventT(0, RC_OK));
    }
    ASSERT_EQ(oSystem.getCalibrationMeas(oResult), RC_OK);
    EXPECT_GT(oResult.dHzCollimation, 0);
    EXPECT_GT(oResult.dQtkV2, 0);
    EXPECT_EQ(oResult.dTemperature, 20);
    EXPECT_GT(oResult.dTime, 50000);
}

TEST(StatusController, KnowsTheInstrument)
{
    UseFreshFolders();
    BSS::HAL::SimulationC::Instance().SetInstrument(60, 123456, true, false);
    RunningFirmwareC oFirmware;
    auto& oStatus = *NMN::NimboSystemAccessorC::getNimboStatusController();
    NSC::InstrumentInfoStatusC oInfo;
    ASSERT_EQ(oStatus.getInstrumentInfo(oInfo), RC_OK);
    EXPECT_EQ(oInfo.getInstrumentSerialNum(), "123456");
    EXPECT_EQ(oInfo.getReflectorlessClass(), 4);
    EXPECT_TRUE(oInfo.isDeviceAvailable(4 | 8 | 16 | 32 | 128 | 512 | 2048));
    EXPECT_FALSE(oInfo.isDeviceAvailable(64)) << "the laser guide is not fitted";
    EXPECT_EQ(oInfo.getData().GetInstrumentFwVersion(), SDI::VersionInfoC::Build(9, 3, 3751));

    EventsC oConnection(oStatus.getSensorConnectionSubject()), oRemoteControl(oStatus.getTLKStatusSubject());
    BSS::UTI::RegistryC::Instance().SetDword("Settings", "bConnected", 0);
    EXPECT_EQ(oConnection.Next(), EventsC::EventT(NSC::NimboStatusControllerC::NC_CONNECTION_STATE_CHANGED, 0));
    EXPECT_FALSE(oStatus.isSensorConnected());
    BSS::HAL::SimulationC::Instance().AttachRemoteControl(true);
    EXPECT_EQ(oRemoteControl.Next()->first, 1);
    BSS::HAL::SimulationC::Instance().AttachRemoteControl(false);
}
} // namespace
