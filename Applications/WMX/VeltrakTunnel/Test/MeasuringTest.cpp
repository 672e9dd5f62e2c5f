// POSIT and the scan in a simulated tube, by the keys
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/WMX/VeltrakTunnel/AngularLimits.h"
#include "Applications/WMX/VeltrakTunnel/ScanMethod.h"
#include "Applications/WMX/VeltrakTunnel/Test/TestTunnel.h"
#include "Baselink/Hardware.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFilter.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Commands.h"

#include <gmock/gmock.h>

using namespace VKT;
using namespace GUI;

namespace {
constexpr double PI = std::numbers::pi;

// The design is a circle of 5 m around a point 2 m above the centreline. The instrument stands at chainage 550.
class TunnelMeasuring : public TestTunnelC {
protected:
    struct ScannedT {
        double definedChainage, chainage, offset, deviation;
    };

    TunnelMeasuring()
    {
        const auto circle = GMP::MakeRef<GMP::CircularArcC>();
        circle->Create({0, -3}, {0, -3}, {0, 2}, true, 0.001);
        m_oTunnel.profiles = {{500, {circle}}};
        m_oTunnel.profileType = ProfileTypeT::SquareToAxis;
        m_iPace = 20;
    }

    // With the face 30 m from the telescope, ahead or behind
    void PlaceTube(double radius, double way = 1) const
    {
        const double rise = std::atan(m_oTunnel.grade);
        Place((std::ostringstream() << std::setprecision(12) << "tube " << (way > 0 ? 313 : 113) << " "
                                    << 100 - way * rise / GON << " " << way * 1.2 << " " << 2 - 1.5 * std::cos(rise)
                                    << " " << radius << " 30")
                  .str());
    }

    // To the measuring screen
    void Begin(
        long type, const std::function<void(TunnelConfigModelC&)>& settings = [](auto&) {},
        const std::function<void()>& define = [] {})
    {
        AddTunnel();
        SetUpAt(550, m_dStationOffset);
        Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.3F, MeasT::DS_Entered); });
        PlaceTube(5.1);
        ChangeSettings<TunnelConfigModelC>(MODEL_Settings, [&](auto& tunnel) {
            tunnel.m_eScanIncrementMethod = ScanIncrementT::Angle;
            settings(tunnel);
        });
        ChangeLimits([this](AngularLimitsModelC& limits) {
            AngularLimitT limit = limits.GetLimits().front();
            static_cast<SectorT&>(limit) = {120 * GON, 280 * GON, true, m_dIncrement * GON, 4};
            limit.isFullScan = m_bFullScan;
            EXPECT_TRUE(limits.Store(limit));
        });
        Do([=] {
            VK::StoreChoice(APPL_Road, VK::KEY_Variant, static_cast<unsigned long>(APPL_Tunnel));
            VK::StoreChoice(APPL_Tunnel, VK::KEY_SetoutKind, short(VK::IsCheckType(type) ? 1 : 2));
            VK::StoreChoice(APPL_Tunnel, VK::IsCheckType(type) ? VK::KEY_CheckMethod : VK::KEY_StakeMethod,
                            short(type));
            VK::StoreChoice(APPL_Tunnel, VK::KEY_Mode, long(VK::ModeT::Standard));
        });
        Start();
        Press({KEY_F1}, L"Define");
        define();
        Press({KEY_F1}, m_dStationOffset < -5 ? L"not stand in the tunnel" : L"Point ID");
        if (type == ST_ScanProfile && m_bTurnsAtFirst)
            Expect(L"at the first limit");
    }

    // Until the key bar has that label
    static void PressFor(std::initializer_list<unsigned short> keys, const StringC& label)
    {
        Press(keys);
        Await([&](const auto& screen) { return !screen.modal && std::ranges::count(screen.keys, label) > 0; }, label);
    }

    static void ChangeLimits(const std::function<void(AngularLimitsModelC&)>& change)
    {
        Do([&] {
            const auto job = VK::OpenJob({L"Hill", CARD}, JOB_Tunnel);
            AngularLimitsModelC limits(job->database, CARD);
            change(limits);
        });
    }

    static void Fill(std::initializer_list<std::pair<StringC, StringC>> lines)
    {
        for (const auto& [label, text] : lines) {
            GoTo(label);
            Enter(text);
        }
    }

    static void Scan()
    {
        Press({KEY_F1}, L"scan has ended");
        PressFor({KEY_F4}, L"START");
    }

    // Those that are not deleted
    static std::vector<ScannedT> Scanned()
    {
        return Do([] {
            std::vector<ScannedT> all;
            ABL::TransactionManagerC::RunRead([&] {
                for (const auto& run : ODM::DbApplicationExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false))
                                           .Select(ODM::DbApplTypeFilterC(RECORD_Scan)))
                {
                    for (const auto& result : ODM::Each(run->GetPointResultSet())) {
                        PointsAccessorC point(result->GetGenericResult(PointsAccessorC().GetAccessorName()));
                        if (!(result->GetTechnicalPoint()->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted))
                            all.push_back({point.DefinedChainage, point.CurrentChainage, point.OffsetCentreLine,
                                           point.DeltaTunnel});
                    }
                }
                return true;
            });
            return all;
        });
    }

    static std::map<long, int> CountByChainage()
    {
        std::map<long, int> counts;
        for (const ScannedT& point : Scanned())
            ++counts[std::lround(point.definedChainage)];
        return counts;
    }

    static void AwaitPoints(std::size_t count)
    {
        ASSERT_TRUE(Until([=] { return ReadPoints().size() >= count; }));
    }

    double m_dStationOffset = -1.2;

    // From 120 to 280 gon, and around the handle: 120, 40, 360 and 280
    double m_dIncrement = 80;
    bool m_bFullScan = false, m_bTurnsAtFirst = true;
};

struct TunnelMeasuringSlowly : TunnelMeasuring {
    TunnelMeasuringSlowly() { m_iPace = 1; }
};

using CountsT = std::map<long, int>;
} // namespace

TEST_F(TunnelMeasuring, PositFindsTheRockOfAProfileAndGivesTheSettingsBack)
{
    AddPoint(L"Bolt 7", 4, 5, 0);
    Begin(ST_StakeProfile);
    Fill({{L"Def Chainage", L"562"}});
    GoTo(L"Job Point");
    Press({KEY_ENTER}, L"Select Point");
    TestScreen::Tap(L"Bolt 7");
    if (Screen().title == L"Select Point")
        Press({KEY_F1});
    Expect(L"5.0000");
    Press({KEY_SHIFT, KEY_F4}, L"has been reached");
    Press({KEY_F3});
    const auto point = WaitForPoint(1);
    const double rise = std::atan(0.01);
    const GMP::Point3DC rock =
        m_oTunnel.GetPlace(562 - 5 * std::sin(rise), std::sqrt(5.1 * 5.1 - 9), 5 / std::cos(rise));
    EXPECT_LT(std::hypot(point.position.GetEast() - rock.GetX(), point.position.GetNorth() - rock.GetY(),
                         point.position.GetHeight() - rock.GetZ()),
              0.005);

    Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
    Change<WPI::MeasConfigC>([](auto& config) { EXPECT_EQ(config.GetReflectorHeight(), 1.3F); });
}

TEST_F(TunnelMeasuring, NoHoleIsStakedOrNamedThatNobodyHasChosen)
{
    AddPoint(L"Bolt 7", 4, 5, 0);
    Begin(ST_StakeProfile);
    Fill({{L"Stake Offset", L"1.5"}, {L"Stake ΔHeight", L"2"}});
    EXPECT_EQ(Shown(L"Job Point"), L"<None>");
    GoTo(L"Job Point");
    Press({KEY_ENTER}, L"Select Point");
    Press({KEY_ESC}, L"<None>");
    EXPECT_EQ(Shown(L"Stake Offset").substr(0, 6), L"1.5000");
    Press({KEY_RIGHT}, L"Bolt 7");
    EXPECT_EQ(Shown(L"Stake Offset").substr(0, 6), L"4.0000");
    Press({KEY_ENTER}, L"Select Point");
    Press({KEY_ESC}, L"Bolt 7");
    Fill({{L"Stake Offset", L"3"}});
    Expect(L"<None>");
}

TEST_F(TunnelMeasuring, AHoleFollowsItsPointWhenThatIsCorrected)
{
    AddPoint(L"Bolt 7", 4, 5, 0);
    Begin(ST_StakeProfile);
    GoTo(L"Job Point");
    Press({KEY_RIGHT}, L"Bolt 7");
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    Expect(L"Reflectors");
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            const auto bolt =
                ABL::DBCommonFunctionsC::GetMain(L"Bolt 7", ABL::AppSystemInfoC::GetMeasJobDatabase(false));
            auto position = bolt->GetPosition();
            position.SetCoords({4.5, 3.2, 0});
            bolt->SetPosition(position);
            return true;
        });
    });
    Press({KEY_ESC}, L"Bolt 7");
    EXPECT_EQ(Shown(L"Stake Offset").substr(0, 6), L"3.2000");
    EXPECT_EQ(Shown(L"Stake ΔHeight").substr(0, 6), L"4.5000");
}

TEST_F(TunnelMeasuring, StepSaysThatItHasSetAPointOnlyWhenItHas)
{
    Begin(ST_StakeProfile);
    Fill({{L"Def Chainage", L"560"}});
    GoTo(L"Stake by");
    Press({KEY_RIGHT}, L"Dist on Profile");
    const struct {
        const wchar_t *from, *step, *next;
    } cases[] = {{L"2", L"1.5", L"3.5000"}, {L"2", L"-5", L"0.0000"}, {L"0", L"-5", nullptr}, {L"2", L"0", nullptr}};
    for (const auto& [from, step, next] : cases) {
        GoTo(L"Profile Offset");
        Press({KEY_UP});
        Enter(from);
        Fill({{L"Step", step}});
        Press({KEY_F5});
        EXPECT_EQ(Screen().message, next ? L"The next point has been set." : L"") << UTL::ToUtf8(step);
        if (next)
            Expect(next);
    }
}

TEST_F(TunnelMeasuring, WhatIsChosenWhileAPointIsMeasuredIsForTheNext)
{
    AddPoint(L"Bolt 7", 4, 5, 0);
    Begin(ST_StakeProfile);
    Fill({{L"Def Chainage", L"560"}, {L"Stake Offset", L"1.5"}, {L"Stake ΔHeight", L"2"}});
    Place("tube off");
    const struct {
        const wchar_t* line;
        std::vector<unsigned short> keys;
        std::pair<const char*, double> stored;
        const wchar_t* next;
    } cases[] = {
        {L"Job Point", {KEY_RIGHT}, {"_StakeOffset", 1.5}, L"4.0000"},
        {L"Stake by", {KEY_RIGHT, KEY_DOWN, '2', KEY_ENTER}, {"_StakeOffset", 4}, L"2.0000"},
        {L"Step", {'1', '.', '5', KEY_ENTER, KEY_F5}, {"_DistAlongProf", 2}, L"3.5000"},
        {L"Profile Offset", {KEY_UP, '6', KEY_ENTER}, {"_DistAlongProf", 3.5}, L"6.0000"},
    };
    for (std::size_t points = 0; auto [line, keys, stored, next] : cases) {
        SCOPED_TRACE(UTL::ToUtf8(line));
        GoTo(line);
        const GMP::Point3DC reflector = m_oTunnel.GetPlace(560 + static_cast<double>(points), 4, 2);
        AimAt(reflector.GetX(), reflector.GetY(), reflector.GetZ());
        keys.insert(keys.begin(), KEY_F1);
        PressAtOnce(keys);
        WaitForPoint(++points);
        Expect(next);
        Do([&] {
            ABL::TransactionManagerC::RunRead([&] {
                const auto last = ODM::DbPointResultExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false))
                                      .SetupIterator({ODM::SO_Descending, 0})
                                      .GetElement();
                ExpectKeys(last->GetGenericResult(PointsAccessorC().GetAccessorName()), {stored});
                return true;
            });
        });
    }
}

TEST_F(TunnelMeasuringSlowly, WhatWasTypedForTheNextPointIsShownWhenThisOneIsGivenUp)
{
    Begin(ST_CheckProfile, [](auto& tunnel) { tunnel.m_bProfileExtraOffset = true; });
    UseMode(MeasT::EM_Precise);
    GoTo(L"Reflector Radius");
    PressAtOnce({KEY_F1, '0', '.', '1', KEY_ENTER, KEY_ESC});
    Expect(L"No point was stored");
    EXPECT_NEAR(Number(L"Reflector Radius"), 0.1, 1e-6);
}

// The sight to a hole 3 m right of the instrument and 2.5 m above it, 30 m away, against an axis that rises by 1 %
TEST_F(TunnelMeasuring, PositFindsTheFaceAndTheAnglesToTheAxisEitherWay)
{
    Begin(ST_StakeFace, [](auto& tunnel) { tunnel.m_eJumboMode = JumboModeT::AlongAxis; });
    for (const double way : {1, -1}) {
        PlaceTube(5.1, way);
        Fill({{L"Def Chainage", way > 0 ? L"575" : L"525"}, {L"Stake Offset", L"1.8"}, {L"Stake ΔHeight", L"4"}});
        Press({KEY_SHIFT, KEY_F4}, L"Angles for the boom");
        Press({KEY_F4});
        Do([=] {
            const double rise = std::atan(0.01), above = 4 - 1.5 * std::cos(rise);
            const double ahead = 30 * std::cos(rise) - way * above * std::sin(rise),
                         up = way * 30 * std::sin(rise) + above * std::cos(rise);
            EXPECT_NEAR(GetValues().GetChainage(VAL::DefinedChainage).GetChainage().GetDbl(),
                        550 + (way * 30 + 1.5 * std::sin(rise)) * std::cos(rise), 0.001);
            EXPECT_NEAR(GetValues().GetDouble(VAL::JumboAlpha).GetDbl(), way * std::atan2(3, ahead), 0.1 * GON / 1000);
            EXPECT_NEAR(GetValues().GetDouble(VAL::JumboBeta).GetDbl(),
                        std::atan2(up, std::hypot(3, ahead)) - way * rise, 0.1 * GON / 1000);
        });
    }
}

TEST_F(TunnelMeasuring, TheJumboIsCheckedByADistanceToItsBoom)
{
    Begin(
        ST_StakeFace, [](auto& tunnel) { tunnel.m_eJumboMode = JumboModeT::AlongAxis; },
        [] {
            GoTo(L"Check Boom");
            Press({KEY_RIGHT}, L"Yes");
        });
    Fill({{L"Def Chainage", L"580"}, {L"Stake Offset", L"-1.2"}, {L"Stake ΔHeight", L"1.5"}});
    Press({KEY_SHIFT, KEY_F4}, L"has been reached");
    for (const auto& [wall, text] :
         {std::pair("wall 313 100 27.7", L"Move the boom"), {"wall 313 100 28.05", L"β: 0.00"}}) {
        Place(wall);
        Press({KEY_SHIFT, KEY_F5}, L"Check Jumbo Position");
        TestScreen::Tap(L"Check Jumbo Position");
        Expect(text);
        Press({KEY_F4});
    }

    // One that has no distance is not made up for at the next hole.
    Place("signal 0");
    Press({KEY_SHIFT, KEY_F5}, L"Check Jumbo Position");
    TestScreen::Tap(L"Check Jumbo Position");
    Expect(L"signal is too weak");
    Press({KEY_ESC}, L"Stake Offset");
    Place("signal 100");
    Fill({{L"Stake Offset", L"-1"}});
    Press({KEY_SHIFT, KEY_F4}, L"has been reached");
    EXPECT_FALSE(Screen().modal);
    Press({KEY_F2});
    EXPECT_TRUE(Until([] { return !WPI::Sensor()->IsDistanceMeasurementRunning(); }));
    EXPECT_FALSE(Screen().modal);
}

TEST_F(TunnelMeasuring, AScanGivesTheDeviationOfTheTubeAtEveryPoint)
{
    Begin(ST_ScanProfile);
    Fill({{L"Distance Back", L"4"}, {L"Interval Back", L"4"}, {L"Interval Ahead", L"6"}});
    Place("wall 313 100 9");
    Place("target 313 100");
    Press({KEY_F3}, L"9.014");
    Place("wall off");
    Scan();
    EXPECT_EQ(CountByChainage(), (CountsT{{546, 4}, {550, 4}, {556, 4}, {559, 4}}));
    for (const ScannedT& point : Scanned()) {
        EXPECT_NEAR(point.deviation, 0.1, 1e-4);
        EXPECT_NEAR(point.chainage, point.definedChainage, 0.08);
    }
    EXPECT_GT(Scanned().front().offset, 4);
    EXPECT_LT(Scanned()[3].offset, -4);
}

TEST_F(TunnelMeasuring, TheKeysOfAScanWaitForWhatIsBeingMeasured)
{
    Begin(ST_ScanProfile);
    Fill({{L"Interval Ahead", L"6"}});
    Place("signal 0");
    PressAtOnce({KEY_F3, KEY_F1});
    Expect(L"signal is too weak");
    PressFor({KEY_ESC}, L"START");
    Place("signal 100");
    Place("wall 313 100 9");
    Place("target 313 100");
    PressAtOnce({KEY_F3, KEY_F1});
    Expect(L"scan has ended");
    EXPECT_EQ(CountByChainage().rbegin()->first, 559);
    PressFor({KEY_F4}, L"START");

    PressFor({KEY_F4}, L"ALL");
    Place("target 13 70");
    const std::size_t scanned = Points().size();
    PressAtOnce({KEY_F1, KEY_SHIFT, KEY_F4});
    Expect(L"Angular Limits");
    EXPECT_EQ(Points().size(), scanned + 1);
    Press({KEY_F3}, L"Limit 1");
    PressAtOnce({KEY_F2, KEY_F1});
    Expect(L"Angular Limits");
    Press({KEY_F3}, L"Limit 1");
    EXPECT_NEAR(Number(L"Limit 1"), 70, 1e-3);
}

// Every 4 m, under a platform 1.1 m above the telescope: the left wall is in sight again from 95 gon on.
TEST_F(TunnelMeasuring, BeyondWhatIsLeftOutTheRockHasItsPointsAgain)
{
    Begin(ST_ScanProfile, [](auto& tunnel) {
        tunnel.m_eScanIncrementMethod = ScanIncrementT::Distance;
        tunnel.m_eScanToleranceMode = ScanToleranceModeT::Reject;
    });
    Place("wall 313 0 1.1");
    Scan();
    EXPECT_EQ(CountByChainage(), (CountsT{{550, 3}}));
}

TEST_F(TunnelMeasuring, ATiltedFullScanKeepsOnlyPointsInItsPlaneAndFillsTheFloor)
{
    m_oTunnel.grade = 0.12;
    m_bFullScan = true;
    Begin(ST_ScanProfile, [](auto& tunnel) {
        tunnel.m_eScanMode = ScanModeT::Tilted;
        tunnel.m_dScanChainLimit = 0.005;
    });
    Fill({{L"Scan Chainage", L"558"}});
    Scan();

    // 160, 80, 386, 306 and 240 gon, and one in the 5.7 m between the last and the first
    EXPECT_EQ(CountByChainage(), (CountsT{{558, 6}}));
    for (const ScannedT& point : Scanned()) {
        EXPECT_NEAR(point.deviation, 0.1, 1e-4);
        EXPECT_NEAR(point.chainage, 558, 0.005);
    }
}

// The only way without motors
TEST_F(TunnelMeasuring, PointsMeasuredByHandStayInATiltedScan)
{
    Begin(ST_ScanProfile, [](auto& tunnel) { tunnel.m_eScanMode = ScanModeT::Tilted; });
    PressFor({KEY_F4}, L"ALL");
    Place("target 13 70");
    Measure();
    EXPECT_EQ(Scanned().size(), 1U);
}

// A wall 2 m left of the instrument takes the last two points of the sweep 1.8 m into the profile.
TEST_F(TunnelMeasuring, ToleranceModesAndOutlierLimitDecideWhatIsStored)
{
    using enum ScanToleranceModeT;
    Begin(ST_ScanProfile);
    Place("wall 213 100 2");
    std::size_t before = 0;
    for (const auto& [mode, outlier, warnings, stored] : {std::tuple(NoCheck, 0.0, 0, 4U),
                                                          {Reject, 0.0, 0, 2U},
                                                          {WarnAndStore, 0.0, 2, 4U},
                                                          {WarnAndReject, 0.0, 2, 2U},
                                                          {WarnAndStore, 1.0, 0, 2U}})
    {
        Do([=] {
            GetSettings().m_eScanToleranceMode = mode;
            GetSettings().m_dScanOutlierLimit = outlier;
        });
        Press({KEY_F1});
        for (int i = 0; i < warnings; ++i) {
            Expect(L"Profile Offset: -1.");
            PressFor({KEY_F4}, L"RESUM");
            Press({KEY_F2});
        }
        Expect(L"scan has ended");
        PressFor({KEY_F4}, L"START");
        EXPECT_EQ(Scanned().size() - std::exchange(before, before + stored), stored);
    }
}

TEST_F(TunnelMeasuring, ALostDistancePausesAndAPointByHandJoinsTheNextProfiles)
{
    Begin(ST_ScanProfile);
    Fill({{L"Distance Ahead", L"3"}, {L"Interval Ahead", L"3"}});
    Place("signal 0");
    Press({KEY_F1}, L"signal is too weak");
    PressFor({KEY_ESC}, L"RESUM");
    EXPECT_TRUE(Points().empty());
    Place("signal 100");
    PressFor({KEY_F4}, L"ALL");
    Place("target 13 70");
    Measure();
    Press({KEY_F4}, L"scan has ended");
    EXPECT_EQ(CountByChainage(), (CountsT{{550, 5}, {553, 5}}));
}

TEST_F(TunnelMeasuring, AScanPausesSkipsStopsAndOutlastsAFullDisk)
{
    m_dIncrement = 1;
    Begin(ST_ScanProfile);
    Fill({{L"Distance Ahead", L"50"}, {L"Interval Ahead", L"0.5"}});
    Press({KEY_F1});
    AwaitPoints(2);
    Do([] { FillDisk(true); });
    Expect(L"The memory is full");
    PressFor({KEY_F4}, L"RESUM");
    FillDisk(false);
    const std::size_t swept = Points().size();
    Press({KEY_F3});
    AwaitPoints(2 * swept + 1);
    Press({KEY_F1}, L"End the scan?");
    Press({KEY_F6}, L"scan has ended");
    const auto points = Scanned();
    EXPECT_NEAR(points[swept - 1].definedChainage, 550, 1e-6);
    EXPECT_NEAR(points[swept].definedChainage, 550.5, 1e-6);
    EXPECT_NEAR(points[2 * swept].definedChainage, 551, 1e-6);
}

TEST_F(TunnelMeasuring, AScanGoesOnUnderAMenuThatEscCloses)
{
    m_dIncrement = 1;
    Begin(ST_ScanProfile);
    PressFor({KEY_F1}, L"PAUSE");
    for (int i = 0; i < 8; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(7 * i)); // at any moment of a point
        Press({KEY_PROG}, L"Programs");
        PressFor({KEY_ESC}, L"PAUSE");
    }
    AwaitPoints(Points().size() + 2);
    Press({KEY_ESC}, L"paused");
}

TEST_F(TunnelMeasuring, APulledCardPausesAScanAndItsPointsStay)
{
    m_dIncrement = 1;
    m_oSurvey = {L"Rock", CARD};
    AddJob(m_oSurvey, VK::JOB_Points);
    Begin(ST_ScanProfile);
    Press({KEY_F1});
    AwaitPoints(2);
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    Expect(L"card");
    PressFor({KEY_F4}, L"RESUM");
    const std::size_t stored = Points().size();
    Press({KEY_SHIFT, KEY_F4}, L"Angular Limits");
    Press({KEY_F4}, L"Delete this limit?");
    Press({KEY_F6}, L"card");
    BSS::HAL::SimulationC::Instance().InsertCard(true);
    ASSERT_TRUE(Until([] { return (ABL::AppSystemInfoC::GetAvailableDevices() & CARD) != 0; }));
    PressFor({KEY_F4, KEY_F1}, L"RESUM");
    Press({KEY_F2});
    AwaitPoints(stored + 2);
    Press({KEY_ESC}, L"paused");
}

TEST_F(TunnelMeasuring, QuitAndOffLeaveNothingRunning)
{
    m_dIncrement = 1;
    Begin(ST_ScanProfile);
    for (const bool isQuit : {true, false}) {
        Press({KEY_F1});
        AwaitPoints(Points().size() + 2);
        if (!isQuit)
            break;
        Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
        const std::size_t stored = Points().size();
        Start();
        Press({KEY_F1}, L"Define");
        Press({KEY_F1}, L"at the first limit");
        EXPECT_EQ(Points().size(), stored);
    }
    const std::size_t stored = Points().size();
    WBL::StopSystem();
    EXPECT_EQ(AwaitOff(), 0);
    SwitchOn();
    EXPECT_GE(Points().size(), stored);
}

TEST_F(TunnelMeasuringSlowly, PauseStopAndQuitWorkWhileTheTelescopeTurns)
{
    Begin(ST_ScanProfile);
    Place("target 213 100");
    PressFor({KEY_F1, KEY_F2}, L"MANUL");
    EXPECT_TRUE(Points().empty());
    Place("target 213 100");
    Press({KEY_F2, KEY_F1}, L"End the scan?");
    Press({KEY_F6}, L"scan has ended");
    PressFor({KEY_F4}, L"MANUL");
    Place("target 213 100");
    Press({KEY_F1, KEY_SHIFT, KEY_F6}, L"Main Menu");
    EXPECT_TRUE(Points().empty());
}

TEST_F(TunnelMeasuring, NothingIsScannedFromBesideTheTunnel)
{
    m_dStationOffset = -12;
    m_bTurnsAtFirst = false;
    Begin(ST_ScanProfile);
    Press({KEY_F4, KEY_F1}, L"not stand in the tunnel");
    PressFor({KEY_F4}, L"START");
    EXPECT_TRUE(Points().empty());
}

TEST_F(TunnelMeasuring, ALimitWithoutIncrementIsRefusedTypedOrStored)
{
    m_dIncrement = 0;
    Begin(ST_ScanProfile);
    Press({KEY_F1}, L"increment of limit 1");
    Press({KEY_F4, KEY_SHIFT, KEY_F4}, L"Angular Limits");
    Press({KEY_F3}, L"Limit 1");
    Press({KEY_F1}, L"increment of limit 1");
}

TEST_F(TunnelMeasuring, LimitsAreMeasuredTurnedToAndDeletedOnlyOnYes)
{
    Begin(ST_ScanProfile);
    Press({KEY_SHIFT, KEY_F4}, L"Angular Limits");
    Press({KEY_F2}, L"New Angular Limit");
    Place("target 213 70");
    Press({KEY_F2}, L"330.0000");
    Press({KEY_F1}, L"both limits");
    Press({KEY_F4});
    Enter(L"50");
    GoTo(L"Limit 2");
    Press({KEY_F4});
    EXPECT_TRUE(Until([] { return std::abs(SEN::ReadScene().oTelescope.dV - 50 * GON) < 1e-6; }));
    EXPECT_NEAR(SEN::ReadScene().oTelescope.dHz, 13 * GON, 1e-6);
    PressFor({}, L"CONT");
    Press({KEY_F1}, L"Angular Limits");
    Press({KEY_UP, KEY_F4}, L"Delete this limit?");
    Press({KEY_ESC, KEY_UP, KEY_F4}, L"Delete this limit?");
    Press({KEY_F6, KEY_SHIFT, KEY_F6}, L"Main Menu");
    ChangeLimits([](AngularLimitsModelC& limits) {
        ASSERT_EQ(limits.GetLimits().size(), 2U);
        EXPECT_EQ(limits.GetLimits()[0].limitId, L"2");
        EXPECT_NEAR(limits.GetLimits()[1].angleStart, 50 * GON, 1e-6);
        EXPECT_NEAR(limits.GetLimits()[1].angleEnd, 330 * GON, 1e-6);
    });
}

TEST_F(TunnelMeasuring, LimitsOutlastAFailedChangeAndTheRecordsOfAScan)
{
    AddTunnel();
    Converse(
        [] {
            const auto job = VK::OpenJob({L"Hill", CARD}, JOB_Tunnel);
            AngularLimitsModelC limits(job->database, CARD);
            ODM::DbTransactionC transaction;
            transaction.Begin();
            const ODM::DbApplicationC run(L"Scan", ODM::DbApplicationC::AD_Survey, RECORD_Scan);
            ODM::DbApplicationC::CreateApplication(&job->database, &run);
            transaction.Commit();
            AngularLimitT added = limits.GetLimits().front();
            added.record = {};
            EXPECT_TRUE(limits.Store(added));
            FillDisk(true);
            EXPECT_FALSE(limits.Store(added) || limits.Delete(0) || limits.WriteDefaults());
            FillDisk(false);
            EXPECT_EQ(limits.GetLimits().size(), 3U);
            EXPECT_EQ(AngularLimitsModelC(job->database, CARD).GetLimits().size(), 3U);
            EXPECT_TRUE(limits.WriteDefaults());
            EXPECT_EQ(AngularLimitsModelC(job->database, CARD).GetLimits().size(), 2U);
        },
        {{L"The memory is full", KEY_F4}, {L"The memory is full", KEY_F4}, {L"The memory is full", KEY_F4}});
}

TEST_F(TunnelMeasuring, TheProfilesAreReadOnAsTheyComeAndAnewForAnotherJob)
{
    ProfilesContainerC container;
    const auto read = [&] {
        return container.ReadProfiles(*ABL::AppSystemInfoC::GetMeasJobDatabase(false)) ? container.GetProfiles().size()
                                                                                       : 0;
    };
    Begin(ST_ScanProfile);
    Scan();
    EXPECT_EQ(Do(read), 1U);
    Fill({{L"Scan Chainage", L"545"}});
    Scan();
    ASSERT_EQ(Do(read), 2U);
    EXPECT_EQ(container.GetProfiles()[0].points.size(), 4U);
    EXPECT_EQ(container.GetProfiles()[1].points.size(), 8U);
    Converse(
        [&] {
            FillDisk(true);
            EXPECT_FALSE(container.DeleteProfile(1));
            FillDisk(false);
            EXPECT_TRUE(container.DeletePoint(0, 2) && container.DeleteProfile(1));
        },
        {{L"The memory is full", KEY_F4}});
    EXPECT_EQ(CountByChainage(), (CountsT{{545, 3}}));

    AddJob({L"Other", INTERNAL}, VK::JOB_Points);
    Do([&] { container.ReadProfiles(VK::OpenJob({L"Other", INTERNAL}, VK::JOB_Points)->database); });
    EXPECT_TRUE(container.GetProfiles().empty());
    EXPECT_EQ(Do(read), 1U);
}

TEST_F(TunnelMeasuring, TheEditorTurnsToATappedPointAndDeletesAProfileOnlyOnYes)
{
    Begin(ST_ScanProfile);
    Scan();
    Press({KEY_SHIFT, KEY_F5}, L"Edit Profiles");
    Press({KEY_F1}, L"550.0000");
    Press({KEY_F6, KEY_F6}, L"Off:-4");
    TestScreen::Tap(300, 170);
    Expect(L"Off:4");
    Press({KEY_SHIFT, KEY_F4});
    EXPECT_TRUE(Until([] {
        return std::abs(SEN::ReadScene().oTelescope.dV - 280 * GON) < 1e-4 &&
               std::abs(SEN::ReadScene().oTelescope.dHz - 213 * GON) < 1e-4;
    }));
    PressFor({}, L"CH+");
    Press({KEY_F6, KEY_F4}, L"Delete this profile");
    Press({KEY_ESC});
    EXPECT_EQ(Scanned().size(), 4U);
    Press({KEY_F4}, L"Delete this profile");
    Press({KEY_F6, KEY_F6, KEY_F6, KEY_F3, KEY_SIGN}, L"Edit Profiles");
    EXPECT_TRUE(Scanned().empty());
}

TEST_F(TunnelMeasuring, TheMeanOfAPointFollowsWhatIsDeletedInItsProfile)
{
    Begin(ST_ScanProfile);
    PressFor({KEY_F4}, L"ALL");
    for (const auto* const aim : {"target 13 70", "target 13.01 70"}) {
        Fill({{L"Point ID", L"A7"}});
        Place(aim);
        Measure();
    }
    const auto getKind = [] {
        long kind = SDI::PositionC::CC_None;
        ABL::TransactionManagerC::RunRead([&] {
            const auto main = ABL::DBCommonFunctionsC::GetMain(L"A7", ABL::AppSystemInfoC::GetMeasJobDatabase(false));
            if (!main.IsNull())
                kind = main->GetCoordinateClass();
            return true;
        });
        return kind;
    };
    EXPECT_EQ(Do(getKind), SDI::PositionC::CC_Averaged);
    Press({KEY_SHIFT, KEY_F5}, L"Edit Profiles");
    Press({KEY_F1}, L"550.0000");
    Press({KEY_F6}, L"Chainage 550");
    for (const auto left : {SDI::PositionC::CC_Measured, SDI::PositionC::CC_None}) {
        Press({KEY_F4}, L"Delete this point");
        Press({KEY_F6});
        EXPECT_EQ(Do(getKind), left);
    }
}

TEST_F(TunnelMeasuring, AnEditedPointIsShownInItsProfileAlsoWhenOneBeforeItHasLostAllItsPoints)
{
    Begin(ST_ScanProfile);
    for (const auto* const chainage : {L"545", L"550", L"555"}) {
        Fill({{L"Scan Chainage", chainage}});
        Scan();
    }
    Press({KEY_SHIFT, KEY_F5}, L"Edit Profiles");
    Press({KEY_F1}, L"545.0000");
    Press({KEY_UP, KEY_UP, KEY_F6}, L"Chainage 545");
    for (int points = 4; points > 0; --points) {
        Press({KEY_F4}, L"Delete this point");
        Press({KEY_F6});
    }
    Press({KEY_F6, KEY_F6}, L"550.0000");
    TestScreen::Tap(L"550.0000");
    Press({KEY_F6}, L"Chainage 550");
    Press({KEY_F3}, L"Edit Point");
    Press({KEY_F1}, L"Profiles");
    EXPECT_EQ(Screen().title, L"Chainage 550.0000 - Excavation");
}

// Behind 555 the chainages begin again with 545: there is one 548 behind the instrument, and one 8 m ahead.
TEST_F(TunnelMeasuring, TwoProfilesOfOneChainageStayTwo)
{
    m_oTunnel.jump = {555, 545};
    const auto scanAt = [](unsigned short scope) {
        Do([=] {
            RCL::ChainageC chainage(548.0);
            chainage.SetScopeId(scope);
            GetMethod().SetDefChainage(chainage);
            dynamic_cast<ScanProfileMethodC&>(GetMethod()).TakeUserChainage();
        });
        Scan();
    };
    Begin(ST_ScanProfile);
    scanAt(0);
    scanAt(1);
    ProfilesContainerC container;
    const auto read = [&] {
        container.ReadProfiles(*ABL::AppSystemInfoC::GetMeasJobDatabase(false));
        std::vector<std::pair<double, std::size_t>> profiles;
        for (const auto& profile : container.GetProfiles())
            profiles.emplace_back(GetDistanceOf(profile.chainage).GetDbl(), profile.points.size());
        return profiles;
    };
    using testing::ElementsAre, testing::Pair, testing::DoubleNear;
    EXPECT_THAT(Do(read), ElementsAre(Pair(DoubleNear(48, 1e-6), 4), Pair(DoubleNear(58, 1e-6), 4),
                                      Pair(DoubleNear(50, 1e-6), 8)));
    Converse([&] { EXPECT_TRUE(container.DeleteProfile(1)); }, {});
    EXPECT_THAT(Do(read), ElementsAre(Pair(DoubleNear(48, 1e-6), 4), Pair(DoubleNear(50, 1e-6), 8)));
}

TEST_F(TunnelMeasuring, TheEditorHasThePointsAsTheyAreNow)
{
    const auto open = [](const StringC& expected) {
        Press({KEY_SHIFT, KEY_F5}, L"Edit Profiles");
        Press({KEY_F1}, expected);
    };
    Begin(ST_ScanProfile);
    Scan();
    open(L"550.0000");
    Press({KEY_F6});
    PressFor({KEY_F1}, L"START");
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
            const auto points = ReadPoints();
            const auto moved = ABL::DBCommonFunctionsC::GetMain(points.at(0).id, job);
            auto position = moved->GetPosition();
            position.SetCoords({position.GetNorth(), position.GetEast(), 250});
            moved->SetPosition(position);
            moved->GetAbstractPoint()->SetPointId(L"ROCK");
            ABL::DBCommonFunctionsC::GetMain(points.at(1).id, job)
                ->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
            return true;
        });
    });
    open(L"ROCK");
    auto& profiles = dynamic_cast<ScanModelC&>(GetValues()).m_oProfiles.GetProfiles();
    ASSERT_EQ(profiles.at(0).points.size(), 3U);
    EXPECT_NEAR(std::ranges::find(profiles[0].points, L"ROCK", &ProfilePointC::pointId)->height, 250, 1e-9);
}

TEST_F(TunnelMeasuring, PositTurnsToAPointStraightAboveAndSaysWhyNotToOneBelow)
{
    Begin(ST_ScanProfile);
    PressFor({KEY_F4}, L"ALL");
    for (const auto* const aim : {"target 13 0", "target 13 200"}) {
        Place(aim);
        Measure();
    }
    Place("target 13 90");
    Press({KEY_SHIFT, KEY_F5}, L"Edit Profiles");
    Press({KEY_F1}, L"550.0000");
    PressFor({KEY_F6}, L"EDIT");
    const auto turnTo = [](const StringC& id) {
        TestScreen::Tap(id);
        HostC::Press({KEY_SHIFT, KEY_F4});
    };
    const auto points = Points();
    turnTo(points.at(1).id);
    Expect(L"cannot aim that steeply down");
    turnTo(points.at(0).id);
    EXPECT_TRUE(Until([] { return std::abs(std::sin(SEN::ReadScene().oTelescope.dV)) < 1e-6; }));
}

TEST_F(TunnelMeasuring, TheDefineScreenWidensTheProfileAndThePointKeepsItsRecords)
{
    Begin(
        ST_CheckProfile, [](auto&) {}, [] { Enter(L"0.04"); });
    const GMP::Point3DC rock = m_oTunnel.GetPlace(560, -5.1, 2);
    Place("tube off");
    AimAt(rock.GetX(), rock.GetY(), rock.GetZ() + 1.3);
    Measure();
    Do([] {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        const auto run = ODM::DbApplicationExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false))
                             .Select(ODM::DbApplTypeFilterC(RECORD_CheckProfile))
                             .GetElement();
        ASSERT_FALSE(run.IsNull());
        HeaderAccessorC header;
        header.AttachApplSettings(run.Ptr());
        EXPECT_EQ(header.SetoutType.Get(), "Check Profile");
        EXPECT_EQ(header.ShiftTunnelTask.Get(), L"Constant");
        EXPECT_EQ(header.ShiftTunnel.Get(), 0.04);
        EXPECT_EQ(header.StrLineProfBack.Get(), L"Profile 1");
        for (const auto& result : ODM::Each(run->GetPointResultSet()))
            ExpectKeys(result->GetGenericResult(PointsAccessorC().GetAccessorName()), {{"_DeltaTunnelSurf", 0.06}},
                       1e-4);
    });
}

TEST_F(TunnelMeasuring, ItsSettingsAndThoseOfTheLogFileOutlastOff)
{
    ChangeSettings<TunnelConfigModelC>(MODEL_Settings, [](auto& tunnel) {
        tunnel.m_eGuidance = VK::GuidanceT::Arrows;
        tunnel.m_eJumboMode = JumboModeT::AtAngles;
        tunnel.SetLogFileName(L"rock.txt");
    });
    SwitchOff();
    SwitchOn();
    ChangeSettings<TunnelConfigModelC>(MODEL_Settings, [](auto& tunnel) {
        EXPECT_EQ(tunnel.m_eGuidance, VK::GuidanceT::Arrows);
        EXPECT_EQ(tunnel.m_eJumboMode, JumboModeT::AtAngles);
        EXPECT_EQ(tunnel.GetLogFileName(), L"rock.txt");
    });
}

// The axis of the second layer begins at 600 m and is 200 m long.
TEST_F(TunnelMeasuring, TheShiftOfATaskHasTheChainagesOfTheLayerThatWasChosenLast)
{
    AddTunnel();
    ChangeJob({L"Hill", CARD}, JOB_Tunnel, [](ODM::DbDatabaseC& job) {
        const auto axis = GMP::MakeRef<GMP::Polyline3DC>();
        axis->AddSegment(GMP::LineC({2100, 3100}, {2300, 3100}));
        axis->GetVerticalAlignment()->AddSegment(GMP::LineC({0, 100}, {200, 101}));
        RCL::WriteLayer(job, L"Lining",
                        {{RCL::WriteStringline(job, L"Axis", axis, 600), ODM::DbFeatureRelationC::FR_Centreline}});
    });
    SetUpAt(550, 0);
    Do([] {
        VK::StoreChoice(APPL_Road, VK::KEY_Variant, static_cast<unsigned long>(APPL_Tunnel));
        VK::StoreChoice(APPL_Tunnel, VK::KEY_Mode, long(VK::ModeT::Tasks));
    });
    const auto goToShift = [] {
        Press({KEY_F1}, L"Choose Elements");
        Press({KEY_F1}, L"Use Ch Limits");
        Press({KEY_F1}, L"Shift at Begin");
    };
    const auto goBack = [] {
        Press({KEY_F6}, L"Use Ch Limits");
        Press({KEY_F6}, L"Choose Elements");
        Press({KEY_F6}, L"Choose Layer");
    };
    Start();
    Press({KEY_F1}, L"Date");
    Press({KEY_F2}, L"Task Name");
    GoTo(L"Tunnel Shift");
    Press({KEY_RIGHT, KEY_F1}, L"Choose Layer");
    goToShift();
    Enter(L"620");
    goBack();
    goToShift();
    EXPECT_NEAR(Number(L"Begin Chainage"), 620, 1e-4);
    goBack();
    Press({KEY_RIGHT}, L"Lining");
    goToShift();
    EXPECT_NEAR(Number(L"Begin Chainage"), 600, 1e-4);
}

namespace {
class TunnelOnInstrumentWithout : public TunnelMeasuring,
                                  public testing::WithParamInterface<std::pair<const char*, const wchar_t*>> {
    void SetUp() override
    {
        BSS::UTI::RegistryC::Instance().SetString("Configuration", GetParam().first, "0");
        TunnelMeasuring::SetUp();
    }
};
} // namespace

TEST_P(TunnelOnInstrumentWithout, SaysWhyItCannotScan)
{
    m_bTurnsAtFirst = GetParam().first != std::string("HWOptionMotor");
    Begin(ST_ScanProfile);
    Press({KEY_F1}, GetParam().second);
    PressFor({KEY_F4}, L"START");
}

INSTANTIATE_TEST_SUITE_P(Option, TunnelOnInstrumentWithout,
                         testing::Values(std::pair("HWOptionMotor", L"with motors"),
                                         std::pair("HWOptionReflectorless", L"without reflector")),
                         [](const auto& info) { return std::string(info.param.first); });
