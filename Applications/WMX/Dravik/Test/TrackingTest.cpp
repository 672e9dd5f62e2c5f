#include "Appframe/Shell/CommandFactory.h"
#include "Applications/WMX/Dravik/Test/TestGuidance.h"
#include "Baselink/GnssAntenna.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Commands.h"

namespace {
using namespace DVK;
using namespace GUI;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

class Tracking : public GuidanceC {
protected:
    // The machine 30 m east, 40 m north and 2 m above the telescope, which points to it
    void SetUp() override
    {
        GuidanceC::SetUp();
        SetTargetOffset(0.25);
        Place(Prism("M", 30, 40, 2));
        Place("target 10.9666 97.4549");
    }

    void ExpectPosition(double east, double north, double height)
    {
        const auto [azimuth, v, slope, e, n, h] = pc.Await(MID_V_TrackingData);
        EXPECT_NEAR(e, east, 1e-4);
        EXPECT_NEAR(n, north, 1e-4);
        EXPECT_NEAR(h, height, 1e-4);
    }

    // Without positions and mirrored boxes
    std::vector<int> EventsUntil(const auto& last)
    {
        auto ids = pc.IdsUntil(last.id);
        std::erase_if(ids, [](int id) { return id == MID_V_TrackingData.id || id == MID_V_InstrumentMessage.id; });
        return ids;
    }

    static void SetWorkingArea(double hz, double rangeHz)
    {
        Change<SearchT>([=](auto& search) {
            MLK::SetWorkingArea(search, {(hz - rangeHz / 2) * GON, (hz + rangeHz / 2) * GON, 60 * GON, 140 * GON});
        });
    }
};

TEST_F(Tracking, SendsThePrismsPositionInBothFaces)
{
    Begin();
    for (const bool isFace2 : {false, true}) {
        Place(isFace2 ? "target 210.9666 302.5451" : "target 10.9666 97.4549");
        Command(MID_C_TrackingStart());
        EXPECT_THAT(EventsUntil(MID_V_PrismFound), ElementsAre(0x1409, 0x1401, 0x140D));
        const auto [azimuth, v, slope, east, north, height] = pc.Await(MID_V_TrackingData);
        EXPECT_NEAR(azimuth / GON, isFace2 ? 240.96655 : 40.96655, 1e-4);
        EXPECT_NEAR(v / GON, isFace2 ? 302.54512 : 97.45488, 1e-4);
        EXPECT_NEAR(slope, 50.03998, 1e-4);
        ExpectPosition(2030, 1040, 103.5);
        EXPECT_EQ(Do([] {
                      WPI::MeasConfigC c;
                      c.Get();
                      return c.GetReflectorConstant();
                  }),
                  0.0231F);
        Command(MID_C_TrackingStop());
        pc.Await(MID_V_TrackingStopped);
        Do(WBL::LockOut);
    }
}

TEST_F(Tracking, KeysStartItAndAskBeforeTheyStopIt)
{
    Begin();
    Press({KEY_F1}, L"Machine Guidance: Tracking");
    Press({KEY_SHIFT, KEY_F2}, L"Meas Rate");
    Await(
        [](const auto& screen) { return std::wcstod(TestScreen::ValueOf(screen, L"Meas Rate").c_str(), nullptr) > 1; },
        L"a rate");
    Press({KEY_F1}, L"Stop tracking?");
    const auto [type, number, text] = pc.Await(MID_V_InstrumentMessage);
    EXPECT_TRUE(type == 2 && number == 6503 && text.starts_with(L"Stop tracking?"));
    pc.Await(MID_V_TrackingData);
    Press({KEY_F4}, L"Machine Guidance: Tracking");
    Press({KEY_F1, KEY_F6}, L"Machine Guidance: Ready");
    pc.Await(MID_V_TrackingStopped);

    Press({KEY_F1}, L"Machine Guidance: Tracking");
    Press({KEY_ESC}, L"Machine Guidance: Ready");
    Press({KEY_ESC}, L"Machine Guidance Begin");
    Press({KEY_ESC}, L"Leave machine guidance?");
    Press({KEY_F4}, L"Fixpoint Job");
    Press({KEY_ESC, KEY_F6}, L"Main Menu");
    pc.Await(MID_V_DravikShutdown);
}

TEST_F(Tracking, PausesWhileTheUserIsAtWorkAboveIt)
{
    Begin();
    Track();
    const auto machines = GetReflector();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    pc.Await(MID_V_TrackingStopped);
    EXPECT_EQ(Ask(MID_C_TrackingStart()), MID_E_InstrumentNotReady.id);
    Change<WPI::MeasConfigC>([](auto& config) { EXPECT_TRUE(config.SetReflector(L"Circular Prism")); });
    EXPECT_NE(GetReflector(), machines);
    pc.Forget();
    Press({KEY_ESC}, L"Machine Guidance: Tracking");
    ExpectPosition(2030, 1040, 103.5);
    EXPECT_EQ(GetReflector(), machines);
}

TEST_F(Tracking, ComesBackHoweverSoonTheNextProgramIsOpened)
{
    const auto open = [this](unsigned long command) {
        On([=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); });
    };
    Begin();
    for (const bool searchesAlready : {false, true}) {
        Track();
        open(CMD::ReflectorManagement);
        pc.Await(MID_V_TrackingStopped);
        pc.Forget();
        HostC::Press({KEY_ESC});
        if (searchesAlready)
            pc.Await(MID_V_QTKSearch);
        open(CMD::SearchWindows);
        pc.Forget();
        Press({KEY_ESC}, L"Machine Guidance: Tracking");
        ExpectPosition(2030, 1040, 103.5);
        Command(MID_C_TrackingStop());
        pc.Await(MID_V_TrackingStopped);
    }
}

TEST_F(Tracking, IsRefusedUnderAnAntenna)
{
    Begin();
    BSS::HAL::GnssAntennaC::Attach(true);
    Press({}, L"LOCK is switched off");
    Press({KEY_ENTER}, L"Machine Guidance: Ready");
    EXPECT_EQ(Ask(MID_C_TrackingStart()), MID_E_TrackingNotStarted.id);
    EXPECT_EQ(Ask(MID_C_SearchManual()), MID_E_CmdFailed.id);
    Press({KEY_F1}, L"LOCK is switched off");
    Press({KEY_ENTER}, L"Machine Guidance: Ready");
    BSS::HAL::GnssAntennaC::Attach(false);
    ASSERT_TRUE(Until([] { return !ABL::CommandFactoryContainerC::ExecuteCommand(CMD::IsAntennaAttached); }));
    Track();
}

TEST_F(Tracking, LeavesWhatTheUserTracksAboveAlone)
{
    const auto follows = [] { return WPI::Sensor()->IsTrackDistance() && WPI::Sensor()->IsTrackTarget(); };
    Begin();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    UseMode(MeasT::EM_SyncTracking, MeasT::AM_Lock);
    m_strSettings = GetSettings();
    Press({KEY_F2}, L"50.000 m");
    EXPECT_TRUE(Until(follows));
    EXPECT_EQ(MID_E_InstrumentNotReady.Unpack(pc.Ask(MID_C_SearchManual())), std::tuple(DravikStateT::Screen));
    EXPECT_EQ(Ask(MID_C_TrackingStop()), MID_E_StopRefused.id);
    Command(MID_C_StopDravik());
    pc.Await(MID_V_DravikShutdown);
    EXPECT_TRUE(Do(follows));
}

TEST_F(Tracking, GivesTheSettingsBackAfterAPowerFailure)
{
    Begin();
    Track();
    FailPower();
}

TEST_F(Tracking, SendsNothingFromAFixedPrismAndSearchesOn)
{
    AddPoint(L"FIX", 2030.05, 1040, 50);
    Place(Prism("N", 40, 30, 1));
    SearchLostPrism(SearchT::SK_Zenscan);
    Begin();
    Command(MID_C_TrackingStart());
    const auto ids = pc.IdsUntil(MID_V_PrismFound.id);
    EXPECT_THAT(ids, Not(Contains(MID_V_TrackingData.id)));
    EXPECT_THAT(ids, testing::IsSupersetOf({MID_V_WrongPrism.id, MID_V_TrackingStopped.id, MID_V_Zenscan.id}));
    ExpectPosition(2040, 1030, 102.5);
}

TEST_F(Tracking, ChecksThePrismOnWhichTheLockComesBack)
{
    AddPoint(L"FIX", 2060, 1080, 105.5);
    Begin([](auto& config) { config.lossOfLockDelay = 10; });
    Track();
    Place("prism M off");
    ASSERT_TRUE(Until([] { return WBL::GetAutomationState() == WBL::AS_Relocking; }));
    Command(MID_C_TestDravik());
    pc.Forget();
    Place(Prism("BEHIND", 60, 80, 4));
    EXPECT_THAT(pc.IdsUntil(MID_V_PrismNotFound.id), ElementsAre(0x140B, 0x1402, 0x140C));
}

TEST_F(Tracking, SearchesALostPrismAsTheSettingsSay)
{
    struct {
        SearchT::SearchKindT kind;
        const char* prism;
        std::vector<int> events;
    } const cases[] = {
        {SearchT::SK_None, nullptr, {0x1408, 0x1402, 0x140C}},
        {SearchT::SK_Qtk, "prism N 12.5 97.5 50", {0x1408, 0x1402, 0x1409, 0x1401, 0x140D}},
        {SearchT::SK_Qtk, "prism N 20 97.5 50", {0x1408, 0x1402, 0x1409, 0x140C}},
        {SearchT::SK_Zenscan, "prism N 365 110 50", {0x1408, 0x1402, 0x140A, 0x1401, 0x140D}},
        {SearchT::SK_Zenscan, "prism N 355 100 50", {0x1408, 0x1402, 0x140A, 0x140C}},
    };
    Begin();
    for (const auto& [kind, prism, events] : cases) {
        SearchLostPrism(kind);
        Place(Prism("M", 30, 40, 2));
        Place("target 10.9666 97.4549");
        Track();
        if (prism)
            Place(prism);
        Place("prism M off");
        EXPECT_EQ(EventsUntil(MLK::MessageT<>{U16(events.back()), ""}), events) << kind;
        Command(MID_C_TestDravik());
        if (events.back() == MID_V_PrismFound.id) {
            Command(MID_C_TrackingStop());
            pc.Await(MID_V_TrackingStopped);
        }
        AwaitState(DravikStateT::Ready);
        Do(WBL::LockOut);
        if (prism)
            Place("prism N off");
    }
    SearchLostPrism(SearchT::SK_None);
}

TEST_F(Tracking, SearchesTheWorkingAreaAndTurnsBack)
{
    SearchLostPrism(SearchT::SK_Zenscan);
    SetWorkingArea(200, 40);
    AddPoint(L"FIX", 2000, 960, 100);
    Place("prism FIX 170 100 40");
    Place("prism HIGH 200 70 40");
    Place("prism N 210 100 40");
    Begin();
    Track();
    Place("prism M off");
    pc.Await(MID_V_PrismFound);
    EXPECT_NEAR(std::get<0>(pc.Await(MID_V_TrackingData)) / GON, 240, 1e-4);

    // Only the fixed prism is left, at the window's edge: from there the telescope comes back.
    Command(MID_C_TrackingStop());
    Do(WBL::LockOut);
    Place("prism N off");
    Place("target 100 100");
    SetWorkingArea(185, 40);
    pc.Forget();
    Command(MID_C_SearchManual());
    EXPECT_THAT(EventsUntil(MID_V_PrismNotFound), testing::IsSupersetOf({0x140A, 0x140B}));
    EXPECT_TRUE(Until([] { return std::abs(TelescopeHz() - 100) < 1e-3; }));
    SetWorkingArea(200, 40);
}

// The fixed prism stands where a sweep comes after the machine's.
TEST_F(Tracking, FindsThePrismThatHasNotMoved)
{
    AddPoint(L"FIX", 2040, 1030, 102.5);
    Place(Prism("FIX", 40, 30, 1));
    SearchLostPrism(SearchT::SK_Zenscan);
    SetWorkingArea(10, 100);
    Begin();
    Track();
    Place("prism M off");
    pc.Await(MID_V_Zenscan);
    Place(Prism("M", 30, 40, 2));
    pc.Await(MID_V_PrismFound);
    pc.Forget();
    for (int times = 0; times < 2; ++times) {
        Command(MID_C_SearchManual());
        pc.Await(MID_V_PrismFound);
        ExpectPosition(2030, 1040, 103.5);
    }
}

TEST_F(Tracking, StartsAtAPositionOrInAWindowAcrossZero)
{
    Place("target 300 80");
    Place("prism N 399 100 60");
    Begin([](auto& config) { config.startWithBeginPanel = true; });
    EXPECT_EQ(Ask(MID_C_TrackingStartAtPos(2000, 1000, 120)), MID_E_TrackingNotStarted.id);
    EXPECT_EQ(Ask(MID_C_TrackingStartAtPos(2030, NAN, 100)), MID_E_ParameterInvalid.id);
    Command(MID_C_TrackingStartAtPos(2030, 1040, 103.5));
    ExpectPosition(2030, 1040, 103.5);

    // Azimuths 24.2 and 34.4 gon
    EXPECT_EQ(Ask(MID_C_SearchManualInWin(2020, 1050, 105, 2030, 1050, 105.4)), MID_E_CmdFailed.id);
    EXPECT_EQ(Ask(MID_C_SearchManualInWin(2020, 1050, 105, 2020.5, 1050, 98)), MID_E_CmdFailed.id);
    Command(MID_C_SearchManualInWin(2020, 1050, 105, 2030, 1050, 98));
    pc.Await(MID_V_PrismFound);
    ExpectPosition(2026.39635, 1053.88165, 101.5);
}

TEST_F(Tracking, WarnsBeyondTheDistanceLimitAndWithoutCompensator)
{
    Begin([](auto& config) {
        config.maxDistance = 60;
        config.compTimeout = 0.01;
    });
    Track();
    Place(Prism("M", 36.1, 48, 2));
    pc.Await(MID_V_MaxDist);
    ExpectPosition(2036.1, 1048, 103.5);

    Place("tilt 0.1 0");
    pc.Await(MID_V_CompUpdateTimeout);
    Place("tilt 0.02 -0.01");
    auto ids = pc.IdsUntil(MID_V_TrackingData.id);
    if (std::ranges::count(ids, MID_V_CompUpdated.id) == 0) {
        EXPECT_NEAR(std::get<0>(pc.Await(MID_V_CompUpdated)) / GON, 0.02, 1e-4);
    }
}

TEST_F(Tracking, SendsNoPositionWhileOutOfLevel)
{
    Begin([](auto& config) { config.compTimeout = 0.02; });
    Track();
    Place("tilt 0.1 0");
    Place(Prism("M", 31, 40, 2));
    for (auto message = pc.Next(); message.GetMsgId() != MID_V_CompUpdateTimeout.id; message = pc.Next()) {
        if (const auto data = MID_V_TrackingData.Unpack(message)) {
            EXPECT_NEAR(std::get<3>(*data), 2030, 1e-4);
        }
    }
}

TEST_F(Tracking, RestartsByItself)
{
    Begin([](auto& config) { config.autoRestart = true; });
    ExpectPosition(2030, 1040, 103.5);
}

// Each measurement that the sensor makes is counted beside the application.
class Stream : public Tracking {
protected:
    Stream() { m_iPace = 1; }

    // Of the positions sent up to the stop
    long CountUntilStopped(long sent)
    {
        Command(MID_C_TrackingStop());
        return sent + std::ranges::count(pc.IdsUntil(MID_V_TrackingStopped.id), MID_V_TrackingData.id);
    }

    std::atomic<long> m_lMeasured = 0;
    OBS::ObserverC m_oSensor{[this](unsigned short, unsigned long) { ++m_lMeasured; }, OBS::UM_DIRECT};
};

TEST_F(Stream, LosesNoMeasurementWhileTheScreenIsBusy)
{
    Begin();
    Track();
    m_oSensor.Attach(WPI::Sensor()->GetDistOperation()->GetSubject());
    Do([&] {
        for (const double north : {41, 42, 43}) {
            Place(Prism("M", 30, north, 2));
            for (const long before = m_lMeasured; m_lMeasured < before + 2;)
                std::this_thread::yield();
        }
    });
    std::vector<long> norths;
    while (norths.empty() || norths.back() != 1043)
        norths.push_back(std::lround(std::get<4>(pc.Await(MID_V_TrackingData))));
    EXPECT_THAT(norths, testing::IsSupersetOf({1041, 1042}));
}

TEST_F(Stream, ThinsToEverySecondMeasurement)
{
    m_oSensor.Attach(WPI::Sensor()->GetDistOperation()->GetSubject());
    Begin([](auto& config) { config.thinning = true; });
    Track();
    for (int i = 1; i < 10; ++i)
        pc.Await(MID_V_TrackingData);
    const long sent = CountUntilStopped(10);
    EXPECT_GE(m_lMeasured, 2 * sent - 1);
}

TEST_F(Stream, PredictsAlongTheSightWhileThePrismIsHidden)
{
    Begin([](auto& config) {
        config.predictionOn = true;
        config.predictionSamples = 4;
        config.predictionOrder = 1;
    });

    // Half a metre farther with each distance, eight times; then it is gone.
    int steps = 0;
    OBS::ObserverC machine(
        [&](unsigned short, unsigned long) {
            const double scale = 1 + 0.01 * ++steps;
            Place(steps <= 8 ? Prism("M", 30 * scale, 40 * scale, 2 * scale) : "prism M off");
        },
        OBS::UM_DIRECT);
    machine.Attach(WPI::Sensor()->GetDistOperation()->GetSubject());
    Track();
    double farthest = 0;
    for (auto message = pc.Next(); message.GetMsgId() != MID_V_PredictionSearch.id; message = pc.Next()) {
        const auto [azimuth, v, slope, east, north, height] = MID_V_TrackingData.Unpack(message).value();
        const double scale = slope / 50.039984;
        EXPECT_NEAR(east, 2000 + 30 * scale, 1e-4);
        EXPECT_NEAR(north, 1000 + 40 * scale, 1e-4);
        EXPECT_NEAR(height, 101.5 + 2 * scale, 1e-4);
        farthest = std::max(farthest, scale);
    }
    EXPECT_GT(farthest, 1.081);
    EXPECT_LT(farthest, 1.3) << "for a second at most";
}
} // namespace
