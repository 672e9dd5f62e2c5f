#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/WMX/Brinmor/Test/TestLink.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Commands.h"
#include "Unitswap/Test/TestUtm.h"

namespace {
using namespace BMR;
using namespace GUI;
using ApplStatusT::Ready;
using enum SearchModeT;
using testing::ElementsAre;

// The prism M stands 30 m to the east of the telescope, 40 m to the north and 2 m above it, on a pole of 1.8 m.
class Tracking : public LinkC {
protected:
    void SetUp() override
    {
        LinkC::SetUp();
        SetTargetOffset(0.25);
        Place("prism M 10.966553 97.454878 50.039984");
        Place("target 10.9666 97.4549");
    }

    void Begin()
    {
        LinkC::Begin();
        Command(MID_WMX_C_SetReflectorHeight(1.8));
    }

    void Track()
    {
        Command(MID_WMX_C_StartTracking(false));
        rover.Await(MID_WMX_V_TrackingData);
    }

    void StopTracking()
    {
        Command(MID_WMX_C_StopTracking());
        rover.Await(MID_WMX_V_TrackingStopped);
        rover.Forget();
    }

    // The first measured position that lies there
    void ExpectPosition(double east, double north, double height)
    {
        const auto [time, e, n, h, present, accuracy, heightAccuracy, isPredicted, hz, v, slope] =
            rover.Await(MID_WMX_V_TrackingData);
        EXPECT_NEAR(e, east, 1e-4);
        EXPECT_NEAR(n, north, 1e-4);
        EXPECT_NEAR(h, height, 1e-4);
        EXPECT_FALSE(isPredicted);
    }

    // Without positions and mirrored boxes
    std::vector<int> EventsUntil(const auto& last)
    {
        auto ids = rover.IdsUntil(last.id);
        std::erase_if(ids,
                      [](int id) { return id == MID_WMX_V_TrackingData.id || id == MID_WMX_V_InstrumentMessage.id; });
        return ids;
    }

    static void AwaitReady()
    {
        ASSERT_TRUE(Until([] { return Application().GetApplStatus() == Ready && !GUI::DesktopC::IsModalActive(); }));
    }
};

TEST_F(Tracking, SendsThePrismsPosition)
{
    Begin();
    Command(MID_WMX_C_StartTracking(false));
    EXPECT_THAT(EventsUntil(MID_WMX_V_PrismFound), ElementsAre(0x2462, 0x2411, 0x2464));
    const auto [time, east, north, height, present, accuracy, heightAccuracy, isPredicted, hz, v, slope] =
        rover.Await(MID_WMX_V_TrackingData);
    EXPECT_NEAR(hz / GON, 10.96655, 1e-4);
    EXPECT_NEAR(v / GON, 97.45488, 1e-4);
    EXPECT_NEAR(slope, 50.03998, 1e-4);
    ExpectPosition(2030, 1040, 101.7);
    Expect(L"GNSS Link: Tracking");
    EXPECT_EQ(Ask(MID_WMX_C_StartTracking(false), MID_WMX_E_StateFailure), std::tuple(ApplStatusT::Tracking));
    StopTracking();
    Expect(L"GNSS Link: Ready");
    EXPECT_EQ(Ask(MID_WMX_C_StopTracking(), MID_WMX_E_StateFailure), std::tuple(Ready));
}

TEST_F(Tracking, StartsByItselfUntilTheKeyStopsIt)
{
    Begin();
    Command(MID_WMX_C_StartTracking(true));
    rover.Await(MID_WMX_V_TrackingData);
    Do([] { Application().GetMainTrack().StopDist(); });
    rover.Await(MID_WMX_V_TrackingStopped);
    rover.Await(MID_WMX_V_TrackingStarted);
    Press({KEY_F1}, L"GNSS Link: Ready");
    EXPECT_FALSE(Application().GetConfigModel().autoTracking);
    Press({KEY_F1}, L"GNSS Link: Tracking");
}

TEST_F(Tracking, WarnsOutsideTheOperatingRange)
{
    Begin();
    Command(MID_WMX_C_SetOperationRange(40, 60));
    Expect(L"Range[40-60]");
    Track();
    for (const auto& [factor, event] : {std::pair(0.7, MID_WMX_V_MinDist.id), {1.3, MID_WMX_V_MaxDist.id}}) {
        Place(Prism("M", 30 * factor, 40 * factor, 2));
        EXPECT_EQ(EventsUntil(MLK::MessageT<>{event, ""}).size(), 1U);
    }
}

TEST_F(Tracking, PredictsWhileThePrismIsHidden)
{
    Begin();
    Track();
    for (int i = 0; i < 20; ++i)
        ExpectPosition(2030, 1040, 101.7);
    Place("prism M off");
    while (!std::get<7>(rover.Await(MID_WMX_V_TrackingData))) {
    }
    rover.Await(MID_WMX_V_PredictionSearch);
}

TEST_F(Tracking, TurnsForTheRover)
{
    Begin();
    Command(MID_WMX_C_PositTelescopeAngles(2 * std::numbers::pi, 90 * GON));
    rover.Await(MID_WMX_V_PositDone);
    EXPECT_NEAR(std::remainder(TelescopeHz(), 400), 0, 1e-3);

    // To the prism on a pole above that point
    AwaitReady();
    Command(MID_WMX_C_PositTelescope(1970, 1040, 101.7));
    rover.Await(MID_WMX_V_PositDone);
    EXPECT_NEAR(TelescopeHz(), 400 - 40.96655 - 30, 1e-3);
    EXPECT_NEAR(SEN::ReadScene().oTelescope.dV / GON, 97.45488, 1e-3);

    AwaitReady();
    EXPECT_EQ(Ask(MID_WMX_C_PositTelescopeAngles(-0.0001, 1)), MID_WMX_E_ParameterInvalid.id);
    EXPECT_EQ(Ask(MID_WMX_C_PositTelescope(1970, NAN, 100)), MID_WMX_E_ParameterInvalid.id);
    EXPECT_EQ(Ask(MID_WMX_C_PositTelescope(1970, 1040, -9999)), MID_WMX_E_CmdFailed.id);
    EXPECT_EQ(Ask(MID_WMX_C_PositTelescope(2000, 1000, 110)), MID_WMX_E_CmdFailed.id);
}

TEST_F(Tracking, TakesTheHeightOfAKnownPoint)
{
    Begin();
    EXPECT_EQ(Ask(MID_WMX_C_SetBenchingHeight(110), MID_WMX_E_StateFailure), std::tuple(Ready));
    Track();
    EXPECT_EQ(Ask(MID_WMX_C_SetBenchingHeight(NAN)), MID_WMX_E_ParameterInvalid.id);
    Command(MID_WMX_C_SetBenchingHeight(110));
    EXPECT_EQ(rover.Await(MID_WMX_V_StationChanged), std::tuple(StationSetupStatusT::Benching));
    const auto setup = Ask(MID_WMX_C_GetSetupResults(), MID_WMX_D_SetupResults);
    EXPECT_EQ(std::get<0>(setup), StationSetupStatusT::Benching);
    EXPECT_NEAR(std::get<5>(setup), 108.3, 1e-4);
    Place(Prism("M", 30, 41, 2));
    rover.Forget();
    while (std::abs(std::get<2>(rover.Await(MID_WMX_V_TrackingData)) - 1041) > 1e-3) {
    }
    ExpectPosition(2030, 1041, 110);
}

// On the central meridian of a UTM zone: -400 ppm, and -156.7 ppm at 1000 m
TEST_F(Tracking, AComputedScaleFollowsTheHeightThatTheRoverSets)
{
    SetStation(500000, 5200000, 100, 1.5F, 30);
    Do([] { CVT::UseUtm32(); });
    Change<WPI::InstrumentSetupC>([](auto& setup) { setup.SetSetupMethod(SDI::WMXSetupDataC::SM_KnownAzimuth); });
    Change<WPI::CorrectionC>(
        [](auto& correction) { correction.SetGeometricCalcMode(WPI::CorrectionC::GCM_Automatic); });
    Begin();
    Track();
    Command(MID_WMX_C_SetBenchingHeight(1001.7));
    rover.Await(MID_WMX_V_StationChanged);
    rover.Forget();
    while (std::get<3>(rover.Await(MID_WMX_V_TrackingData)) < 1000) {
    }
    constexpr double SCALE = 1 - 556.7e-6;
    ExpectPosition(500000 + 30 * SCALE, 5200000 + 40 * SCALE, 1001.7);
}

// The station in force is wrong: it stands at E 5000, N 3000, and its azimuths are 100 gon larger.
TEST_F(Tracking, SetsTheStationUpFromTheRover)
{
    Begin();
    Track();
    double scale = 1;
    const auto send = [&](double east, double north, bool isNew = false) {
        Place(Prism("M", east, north, 2));
        for (;;) {
            const auto [time, e, n, h, present, accuracy, heightAccuracy, isPredicted, hz, v, slope] =
                rover.Await(MID_WMX_V_TrackingData);
            if (std::abs(slope - std::hypot(east, north, 2)) < 1e-4)
                return Command(
                    MID_WMX_C_CalcResection(isNew, 5000 + north * scale, 3000 - east * scale, -9999, hz, v, slope));
        }
    };
    const auto awaitResult = [&] { return std::get<0>(rover.Await(MID_WMX_V_ResectionResult)); };

    // On the ground, and in a grid whose scale the rover tells
    for (const double ofGrid : {1.0, 0.9985}) {
        SCOPED_TRACE(ofGrid);
        scale = ofGrid;
        Command(MID_WMX_C_SetGeoPpm(scale, 0, 0, 0));
        send(30, 40, true);
        if (ofGrid == 1)
            rover.Answer(rover.Await(MID_GPS_C_GetResectionTargetPointAccuracy.id),
                         MID_GPS_D_ResectionTargetPointsAccuracy(0.01, 0.02));
        EXPECT_EQ(awaitResult(), ResectionResultT::NoStation);
        send(-20, 50);
        EXPECT_EQ(awaitResult(), ResectionResultT::NoStation);
        send(10, -60);
        EXPECT_EQ(rover.Await(MID_WMX_V_StationChanged), std::tuple(StationSetupStatusT::Resection));
        EXPECT_EQ(awaitResult(), ResectionResultT::NewStation);
        rover.Forget();
        Command(MID_WMX_C_TestLink());
        rover.Forget();
        ExpectPosition(5000 - 60 * scale, 3000 - 10 * scale, 101.7);

        // It stays until the rover releases it.
        send(30, 40);
        send(-20, 50);
        send(10, -60);
        Command(MID_WMX_C_TestLink());
        rover.Say(MID_GPS_V_StationChanged(StationSetupStatusT::None).GetBytes());
    }
}

TEST_F(Tracking, SearchesALostPrismAsTheRoverHasChosen)
{
    const struct {
        U8 strategy;
        const char* prism;
        std::vector<int> events;
    } cases[] = {{0, "prism N 12.5 97.5 50", {0x2461, 0x2412, 0x2465}},
                 {2, "prism N 12.5 97.5 50", {0x2461, 0x2412, 0x2462, 0x2411, 0x2464}},
                 {1, "prism N 212 97.5 50", {0x2461, 0x2412, 0x2463, 0x2411, 0x2464}},
                 {1, "prism N 212 50 50", {0x2461, 0x2412, 0x2463, 0x2465}}};
    Begin();
    EXPECT_EQ(Ask(MID_WMX_C_SetSearchStrategy(3)), MID_WMX_E_ParameterInvalid.id);
    for (const auto& [strategy, prism, events] : cases) {
        SCOPED_TRACE(prism);
        Command(MID_WMX_C_SetSearchStrategy(strategy));
        EXPECT_EQ(Ask(MID_WMX_C_GetSearchStrategy(), MID_WMX_D_SearchStrategy), std::tuple(strategy));
        Place("prism M 10.966553 97.454878 50.039984");
        Place("target 10.9666 97.4549");
        Track();
        rover.Forget();
        Place(prism);
        Place("prism M off");
        EXPECT_EQ(EventsUntil(MLK::MessageT<>{U16(events.back()), ""}), events);
        if (events.back() == MID_WMX_V_PrismFound.id)
            StopTracking();
        AwaitReady();
        Do(WBL::LockOut);
        Place("prism N off");
    }
}

TEST_F(Tracking, SearchesWhereTheRoverWantsIt)
{
    // M was at 11 gon.
    const struct {
        SearchModeT mode;
        double from, found;
    } cases[] = {{FullTurn, 390, 20},     {FullTurn, 30, 20},   {FullTurnLeft, 390, 20},
                 {AroundSight, 390, 370}, {NextPrism, 30, 200}, {WorkingArea, 390, 200}};
    Begin();
    Track();
    StopTracking();
    Do(WBL::LockOut);
    Place("prism M off");
    for (const double hz : {20, 200, 370})
        Place("prism P" + std::to_string(int(hz)) + ' ' + std::to_string(hz) + " 100 50");
    Command(MID_WMX_C_SetSearchWindow(9, 200 * GON, 100 * GON, 40 * GON, 40 * GON));
    for (const auto& [mode, from, found] : cases) {
        SCOPED_TRACE(testing::Message() << int(mode) << ' ' << from);
        Place("target " + std::to_string(from) + " 100");
        Command(MID_WMX_C_SearchPrism(U8(mode)));
        rover.Await(MID_WMX_V_Zenscan);
        rover.Await(MID_WMX_V_TrackingData);
        EXPECT_NEAR(TelescopeHz(), found, 1e-3);
        StopTracking();
        Do(WBL::LockOut);
    }
    EXPECT_EQ(Ask(MID_WMX_C_SearchPrism(10)), MID_WMX_E_CmdFailed.id);
    EXPECT_EQ(Ask(MID_WMX_C_SetSearchWindow(8, 0, 0, 0, 0)), MID_WMX_E_ParameterInvalid.id);

    // From a search in vain the telescope comes back.
    Place("target 300 100");
    Command(MID_WMX_C_SearchPrism(U8(AroundSight)));
    rover.Await(MID_WMX_V_PrismNotFound);
    AwaitReady();
    EXPECT_NEAR(TelescopeHz(), 300, 1e-3);
}

// M was to the right of the telescope.
TEST_F(Tracking, TurnsTheWayThatAParticipantWithoutRoverChooses)
{
    const auto command = [this](const ComProtocolC& each) {
        EXPECT_EQ(rover.Ask(By(CommandOriginT::Participant, each)).GetMsgId(), MID_WMX_A_Ok.id);
    };
    Do([] { Start10142(0, 0); });
    Expect(L"GNSS Link: Ready");
    command(MID_WMX_C_StartTracking(false));
    rover.Await(MID_WMX_V_TrackingData);
    command(MID_WMX_C_StopTracking());
    rover.Await(MID_WMX_V_TrackingStopped);
    rover.Forget();
    Do(WBL::LockOut);
    Place("prism M off");
    Place("prism P20 20 100 50");
    Place("prism P370 370 100 50");
    Place("target 390 100");
    command(MID_WMX_C_SearchPrism(U8(FullTurnLeft)));
    rover.Await(MID_WMX_V_TrackingData);
    EXPECT_NEAR(TelescopeHz(), 370, 1e-3);
}

TEST_F(Tracking, SearchesTowardsTheRover)
{
    // From the prism at 11 gon it is to the right or to the left; the last time it is silent.
    const struct {
        bool isFace2 = false;
        double east = 0, found = 0;
    } cases[] = {{false, 2050, 100}, {false, 1950, 300}, {true, 2050, 300}, {true, 1950, 100}, {}};
    Begin();
    Command(MID_WMX_C_SetSearchStrategy(1));
    for (const auto& [isFace2, east, found] : cases) {
        SCOPED_TRACE(testing::Message() << isFace2 << ' ' << east);
        rover.Say(MID_GPS_V_StationChanged(StationSetupStatusT::Resection).GetBytes());
        Place("prism M 10.966553 97.454878 50.039984");
        Place(isFace2 ? "target 210.9666 302.5451" : "target 10.9666 97.4549");
        Track();
        rover.Forget();
        Place("prism P100 100 100 50");
        Place("prism P300 300 100 50");
        Place("prism M off");
        const auto request = rover.Await(MID_GPS_C_GetGpsPosition.id);
        if (east != 0)
            rover.Answer(request, MID_GPS_D_GPSPosition(true, east, 1000, -9999));
        rover.Await(MID_WMX_V_Zenscan);
        rover.Await(MID_WMX_V_PrismFound);
        if (east != 0) {
            EXPECT_NEAR(TelescopeHz(), found, 1e-3);
        }
        StopTracking();
        Do(WBL::LockOut);
        Place("prism P100 off");
        Place("prism P300 off");
    }
}

TEST_F(Tracking, TellsTheRoverOfSensorErrors)
{
    Begin();
    Track();
    Place("signal 3");
    const auto [source, error, datum] = rover.Await(MID_WMX_V_SensorError);
    EXPECT_EQ(std::pair(source, error), std::pair(U16(2), U16(7)));
    Place("signal 65");
    EXPECT_FALSE(Do(GUI::DesktopC::IsModalActive));
}

class TrackingWithJob : public Tracking {
protected:
    TrackingWithJob() { m_bWithJob = true; }

    static double GetStationHeight()
    {
        return Do([] {
            double height = 0;
            ABL::TransactionManagerC::RunRead([&] {
                height = WBL::MeasJobInfoC::Instance()
                             ->GetInstrumentSetup()
                             ->GetStationTechPoint()
                             ->GetPosition()
                             .GetHeight();
                return true;
            });
            return height;
        });
    }
};

TEST_F(TrackingWithJob, BringsTheJobsStationUpToDateWithoutAsking)
{
    Begin();
    EXPECT_NEAR(GetStationHeight(), 100, 1e-4);
    Track();
    Command(MID_WMX_C_SetBenchingHeight(110));
    Stop();
    EXPECT_NEAR(GetStationHeight(), 108.3, 1e-4);
    SetStation(2000, 1000, 50, 1.5F);
    Begin();
    EXPECT_NEAR(GetStationHeight(), 50, 1e-4);
}

TEST_F(TrackingWithJob, WhatIsMeasuredAfterItBelongsToTheStationFromTheRover)
{
    const auto getStationOfLast = [] {
        return Do([] {
            std::pair<bool, double> station;
            ABL::TransactionManagerC::RunRead([&] {
                ODM::DbWMXMeasurementRefC last;
                for (const auto& each :
                     ODM::DbWMXMeasurementExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false)).SetupIterator())
                    last = each;
                const auto point = last->GetWMXInstrumentSetup()->GetStationTechPoint();
                station = {point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted, point->GetPosition().GetHeight()};
                return true;
            });
            return station;
        });
    };
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    Press({KEY_F1}, L"Point ID");
    Enter(L"1");
    Press({KEY_F1}, L"Point 1 stored");
    EXPECT_EQ(getStationOfLast(), std::pair(false, 100.0));
    Begin();
    Track();
    Command(MID_WMX_C_SetBenchingHeight(110));
    Command(MID_WMX_C_StopApplication());
    rover.Await(MID_WMX_V_ApplicationShutdown);
    Expect(L"Point ID");
    Press({KEY_F1}, L"Point 2 stored");
    EXPECT_FALSE(getStationOfLast().first);
    EXPECT_NEAR(getStationOfLast().second, 108.3, 1e-4);
}
} // namespace
