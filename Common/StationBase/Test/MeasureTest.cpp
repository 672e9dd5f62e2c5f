#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Common/StationBase/MeasCtrl/DistanceMeasProcedure.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/MeasResults.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Common/StationBase/MeasCtrl/PositTelescope.h"
#include "Common/StationBase/MeasCtrl/PrismSearch.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/SetupAppl/MeasJobUpdate.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Jobstore/DbError.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Registry/Commands.h"
#include "Registry/Lines.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/StandardDialog.h"

namespace {
using GUI::HostC;
using enum WBL::MeasMethodC::MeasItemT;
using enum WBL::MeasMethodC::MeasResultT;

// A plain measuring screen: ALL, DIST, REC, two faces
class ScreenC : public GUI::ControllerC, public WBL::MeasurementC {
public:
    ScreenC()
    {
        auto* const model = new WBL::SurveyModelC;
        SetModel(model);
        SetSurveyModel(model);
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        dialog->AddCtrl(ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(LIN::SlopeDistance, model));
        dialog->SetTitleStr(L"Points");
        AddDialog(0, std::move(dialog), true);
        SetFunctionKey(F1, L"ALL", [this] {
            AllPressed(true);
            ExecuteAll();
        });
        SetFunctionKey(F2, L"DIST", [this] {
            if (GetSurveyState() == WBL::SS_Ready)
                StartDist();
            else
                StopDist();
        });
        SetFunctionKey(F3, L"REC", [this] {
            AllPressed(false);
            MeasTargetPoint({MI_Store}, 0, 0);
        });
        SetFunctionKey(F4, L"FACES", [this] { ExecuteTwoFace(true); });
    }

    void OnControllerActivated() override
    {
        GetIdGenerator()->GenerateFirstPointId();
        GetMeasResults()->SetApplication(CreateApplication(L"ApplTest", ODM::DbApplicationC::AD_Survey, 10999, 1));
        ActivateMeasurement();
        ControllerC::OnControllerActivated();
    }

    void OnControllerClosed(long code) override
    {
        DeactivateMeasurement(code);
        ControllerC::OnControllerClosed(code);
    }

    bool Store() override
    {
        if (const auto once = std::exchange(m_fnBeforeStore, {}))
            once();
        return StoreModelPoint([] { return true; });
    }

    bool ContinueMeas(MeasResultT result, MeasItemT done, MeasItemT next) override
    {
        if (m_fnBetweenSteps)
            m_fnBetweenSteps(result);
        return MeasurementC::ContinueMeas(result, done, next);
    }

    void OnTargetPointMeasFinished(MeasResultT) override { ++m_iFinished; }
    void OnWMXInstrumentSetupChanged() override { ++m_iSetups; }

    std::function<void()> m_fnBeforeStore;
    std::function<void(MeasResultT)> m_fnBetweenSteps;
    int m_iFinished = 0;
    int m_iSetups = 0;
};
static_assert(!std::is_copy_constructible_v<WBL::MeasurementC>, "two would free what one has made");

// Takes every error without a word
class SilentHandlerC : public WBL::MeasErrorHandlerC {
public:
    HandlingKindT HandleMeasError(MeasErrorT, MeasErrorSourceT, unsigned long) override { return HK_Handled; }
};

class Measuring : public TestMeasuringC {
protected:
    void Open()
    {
        Do([this] {
            auto screen = std::make_unique<ScreenC>();
            m_poScreen = screen.get();
            GUI::AppMgntC::ShowController(std::move(screen));
        });
    }

    // The instrument stands elsewhere when it comes back to the job.
    void MeasureAndMoveStation()
    {
        Open();
        Do([this] { m_poScreen->GetSurveyModel()->SetPointId(L"K1"); });
        Aim(0, 100, 100);
        Measure();
        HostC::Press({GUI::KEY_ESC});
        GUI::DesktopC::Post([] {
            WPI::InstrumentSetupC setup;
            setup.Get();
            setup.SetStationPosition({SDI::LOCAL_GRID, {10, 20, 30}});
            setup.Activate();
            WBL::MeasJobInfoC::Cleanup();
            WBL::MeasJobInfoC::Instance()->Init();
        });
    }

    // In the screen thread
    const WPI::MeasDataC& Meas() const { return m_poScreen->GetSurveyModel()->GetMeas(); }

    testing::AssertionResult Reaches(WBL::SurveyStateT state) const
    {
        return Until([=, this] { return m_poScreen->GetSurveyState() == state; });
    }

    testing::AssertionResult LooksAt(double hz, double v) const
    {
        return Until([=, this] {
            return std::abs(Meas().GetHorizontalAngle() - hz * GON) < 1e-6 &&
                   std::abs(Meas().GetVerticalAngle() - v * GON) < 1e-6;
        });
    }

    static testing::AssertionResult HasConnection(bool is)
    {
        return Until([=] { return WBL::CheckSensorConnection(false) == is; });
    }

    // ALL; the change follows before the distance can have come.
    void AllThen(const std::function<void()>& change)
    {
        Do([&] {
            m_poScreen->AllPressed(true);
            m_poScreen->ExecuteAll();
            change();
        });
    }

    // In an application of its own; the exit code follows in m_ulExitCode.
    void Run(std::function<std::unique_ptr<GUI::ControllerC>()> make)
    {
        m_ulExitCode = 0;
        GUI::DesktopC::Post([=, this] {
            auto application = std::make_unique<GUI::SingleControllerAppC>();
            application->SetController(make());
            m_oExitObserver.Attach(application->GetOnApplicationClosedSubject());
            GUI::AppMgntC::SetActiveApp(std::move(application));
        });
    }

    void Turn(std::function<void(WBL::PositTelescopeControllerC&)> aim)
    {
        Run([=] {
            auto positioning = std::make_unique<WBL::PositTelescopeControllerC>();
            aim(*positioning);
            return positioning;
        });
    }

    unsigned long AwaitExit()
    {
        EXPECT_TRUE(Until([this] { return m_ulExitCode != 0; }));
        return m_ulExitCode;
    }

    ScreenC* m_poScreen = nullptr;
    std::atomic<unsigned long> m_ulExitCode = 0;
    OBS::ObserverC m_oExitObserver{[this](unsigned short, unsigned long code) { m_ulExitCode = code; }};
};

TEST_F(Measuring, AllStoresThePointWhereItIs)
{
    SetStation(1000, 2000, 500, 1.5F);
    Open();
    struct CaseT {
        double hz, v, slope, east, north, height;
    };
    // 100 m to each quadrant, both faces; 30 gon up: 100·sin 70 gon = 89.1007, 100·cos 70 gon = 45.3990
    const CaseT cases[] = {
        {50, 100, 100, 1070.7107, 2070.7107, 501.5},    {150, 100, 100, 1070.7107, 1929.2893, 501.5},
        {250, 100, 100, 929.2893, 1929.2893, 501.5},    {350, 100, 100, 929.2893, 2070.7107, 501.5},
        {50, 70, 100, 1063.0037, 2063.0037, 546.8990},  {250, 300, 100, 1070.7107, 2070.7107, 501.5},
        {150, 330, 100, 936.9963, 2063.0037, 546.8990},
    };
    for (const auto& c : cases) {
        Aim(c.hz, c.v, c.slope);
        ExpectAt(Measure(), c.east, c.north, c.height);
    }
}

TEST_F(Measuring, APrismStaysWhereItIsWhenTheCircleIsOriented)
{
    UseMode(MeasT::EM_Fast, MeasT::AM_On);
    Place("prism A 380 100 20");
    Place("target 381.5 101");
    Change<WPI::InstrumentSetupC>([](auto& setup) { setup.SetHorizOrientationCorrection(120 * GON); });
    Open();
    HostC::Press({GUI::KEY_F4}); // both faces
    ExpectAt(WaitForPoint(1), 20, 0, 0);
}

TEST_F(Measuring, ALockedTelescopeFollowsItsPrismAndSearchesAnotherWhenItIsGone)
{
    UseMode(MeasT::EM_Tracking, MeasT::AM_Lock);
    SearchLostPrism(WPI::PrismSearchConfigC::SK_Zenscan);
    Place("prism Pole 0.5 100 20");
    Place("prism Fixed 200 95 70");
    Open();
    const auto measures = [this](double slope) {
        return Until([=, this] { return WPI::Sensor()->IsTrackTarget() && Meas().GetSlopeDistance() == slope; });
    };
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(measures(20));
    Place("prism Pole 30 98 25");
    EXPECT_TRUE(measures(25));
    EXPECT_TRUE(LooksAt(30, 98));
    Place("prism Pole off");
    EXPECT_TRUE(measures(70));
    EXPECT_TRUE(LooksAt(200, 95));
}

// 100 m on the ground and as many above the telescope
TEST_F(Measuring, ASightToCoordinatesIsOneOnTheGround)
{
    SetGridScale(400);
    const SDI::CrsC grid(3, 1, 2);
    const auto sight = Do([&] { return WBL::CalcSight({grid, {0, 0, 10}}, {grid, {0, 100.04, 109.5}}, 1.5, 2); });
    EXPECT_NEAR(sight.azimuth / GON, 100, 1e-4);
    EXPECT_NEAR(sight.zenith / GON, 50, 1e-4);
    EXPECT_NEAR(sight.slopeDist, 141.42136, 1e-4);
}

// The values come from the triangle of instrument, prism and the earth's centre, solved without the series that the
// instrument uses: R = 6378 km, the ray bent by k·s·sin z / 2R with k = 0.13, the slope distance 20 ppm longer and
// the horizontal one 5 ppm more.
TEST_F(Measuring, AllCorrectionsHoldInEachQuadrantAndFace)
{
    Change<WPI::CorrectionC>([](auto& correction) {
        correction.SetRefractionMode(true);
        correction.ModifyCorrectionFlag(0, SDI::WMXCorrectionDataC::CF_AtmosphereFromWeather);
        correction.SetReferenceRadius(6378000);
        correction.SetRefractionCoefficient(0.13);
        correction.SetAtmosphericPPM(20);
        correction.SetHeightReductionPPM(-5);
        correction.SetIndividualPPM(10);
    });
    Change<WPI::OffsetC>([](auto& offset) {
        offset.SetOffsetRight(0.5);
        offset.SetOffsetLength(2);
        offset.SetOffsetUp(-0.25);
        offset.SetOffsetMode(0);
    });
    Change<WPI::MeasConfigC>([](auto& config) {
        EXPECT_TRUE(config.SetReflector(L"Mini Prism"));
        config.SetReflectorHeight(1.7F, MeasT::DS_Entered);
    });
    SetStation(654321, 5123456, 432.1, 1.6F, 12.3456);
    Open();
    struct CaseT {
        double hz, v, slope, east, north, height;
    };
    const CaseT cases[] = {{37.1234, 88.5, 412.345, 654607.18819, 5123746.28953, 505.84492},
                           {141.9876, 104.25, 287.654, 654510.61907, 5123237.87590, 412.56605},
                           {263.5, 72.75, 150.5, 654191.77087, 5123405.00995, 494.22361},
                           {237.1234, 311.5, 412.345, 654607.18819, 5123746.28953, 505.84492},
                           {63.5, 290.25, 333.333, 654012.94462, 5123333.70545, 380.90489},
                           {388.0421, 99.9, 399.999, 654323.94820, 5123857.99797, 432.38924}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.hz);
        Aim(c.hz, c.v, c.slope);
        const auto point = Measure();
        ExpectAt(point, c.east, c.north, c.height);
        EXPECT_FLOAT_EQ(point.meas.GetReflectorConstant(), 0.0175F);
    }

    // The mean of both faces is calculated on another way.
    const auto& first = cases[0];
    UseMode(MeasT::EM_Fast, MeasT::AM_On);
    Aim(first.hz, first.v, first.slope);
    HostC::Press({GUI::KEY_F4});
    ExpectAt(WaitForPoint(std::size(cases) + 1), first.east, first.north, first.height);
}

TEST_F(Measuring, AFailedDistanceIsReportedOnceAndNeverStored)
{
    struct CaseT {
        const char* setting;
        double value;
        double before;
        const wchar_t* message;
    };
    const CaseT cases[] = {
        {"bDistValid", 0, 1, L"reflector in sight"},     {"fSignal", 2, 65, L"signal is too weak"},
        {"fSignal", 150, 65, L"signal is too strong"},   {"fSlopeDist", 5000, 100, L"out of range"},
        {"fInclineLength", 0.01, 1e-5, L"out of level"}, {"bConnected", 0, 1, L"connection"},
    };
    Open();
    Aim(50, 100, 100);
    const auto expectRefusal = [this](const CaseT& c) {
        ASSERT_TRUE(Shows(c.message));
        Set(c.setting, c.before);
        HostC::Press({GUI::KEY_ENTER});
        ASSERT_TRUE(HasConnection(true));
        ASSERT_TRUE(Until([this] { return !m_poScreen->GetDistanceProc()->IsStarted(); }));
        ASSERT_FALSE(Screen().modal) << Failure().message();
        EXPECT_EQ(Points().size(), 0U);
        EXPECT_TRUE(Reaches(WBL::SS_Ready));
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.setting);
        Set(c.setting, c.value);
        HostC::Press({GUI::KEY_F1});
        ASSERT_NO_FATAL_FAILURE(expectRefusal(c));
        EXPECT_FALSE(Do([this] { return Meas().IsHorizontalDistValid(); }));
    }

    // The same while the distance runs
    const std::pair<MeasT::EDMModeT, const CaseT&> running[] = {{MeasT::EM_Standard, cases[0]},
                                                                {MeasT::EM_Standard, cases[4]},
                                                                {MeasT::EM_Standard, cases[5]},
                                                                {MeasT::EM_Average, cases[1]},
                                                                {MeasT::EM_Average, cases[5]}};
    for (const auto& one : running) {
        SCOPED_TRACE(testing::Message() << one.second.setting << " in mode " << one.first);
        UseMode(one.first);
        AllThen([&] { Set(one.second.setting, one.second.value); });
        ASSERT_NO_FATAL_FAILURE(expectRefusal(one.second));
    }
    UseMode(MeasT::EM_Tracking);
    for (const auto& c : {cases[1], cases[5]}) {
        SCOPED_TRACE(c.setting);
        HostC::Press({GUI::KEY_F2});
        ASSERT_TRUE(Until([this] { return m_poScreen->GetDistanceProc()->IsMeasAvailable(); }));
        Set(c.setting, c.value);
        ASSERT_NO_FATAL_FAILURE(expectRefusal(c));
    }
    UseMode(MeasT::EM_Fast, MeasT::AM_On); // which is sought before it is measured
    ExpectAt(Measure(), 70.7107, 70.7107, 0);
}

// ALL comes here from the distance's news, REC from its key.
TEST_F(Measuring, AJobThatCannotBeReadBeforeStoringIsTold)
{
    Open();
    Aim(50, 100, 100);
    for (const auto key : {GUI::KEY_F1, GUI::KEY_F3}) {
        Do([this] { m_poScreen->m_fnBeforeStore = [] { throw ODM::DbErrorC(ODM::DbErrorC::EK_Io, "Job 'Site'"); }; });
        HostC::Press({key});
        ASSERT_TRUE(Shows(L"cannot be read or written"));
        HostC::Press({GUI::KEY_ENTER});
        EXPECT_EQ(Points().size(), 0U);
    }
    HostC::Press({GUI::KEY_F3});
    EXPECT_EQ(WaitForPoint(1).meas.GetSlopeDistance(), 100);
}

TEST_F(Measuring, TheLineOfTheDistanceComplainsOnlyAfterOneHasFailed)
{
    Open();
    Aim(10, 100, 100);
    ASSERT_TRUE(LooksAt(10, 100));
    EXPECT_FALSE(Screen().modal) << "nothing was measured yet";
    SilentHandlerC silent;
    Do([&] { silent.Attach(); });
    Set("fSignal", 2);
    HostC::Press({GUI::KEY_F2});
    EXPECT_TRUE(Shows(L"No valid distance"));
    HostC::Press({GUI::KEY_ENTER});
    Aim(20, 100, 100);
    EXPECT_TRUE(LooksAt(20, 100));
    EXPECT_FALSE(Screen().modal) << "not again so soon";
    Do([&] { silent.Detach(); });
}

TEST_F(Measuring, WithoutLockATrackedPointIsNotStored)
{
    SearchLostPrism(WPI::PrismSearchConfigC::SK_None);
    UseMode(MeasT::EM_Tracking, MeasT::AM_Lock);
    Open();
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Until([] { return WPI::Sensor()->IsTrackTarget(); }));
    Set("bDistValid", 0);
    ASSERT_TRUE(Until([] { return WBL::GetAutomationState() == WBL::AS_Relocking; }));
    HostC::Press({GUI::KEY_F3});
    EXPECT_TRUE(Shows(L"not locked"));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(Points().size(), 0U);
}

// A tree is measured to a prism beside it, and then its middle is aimed at.
TEST_F(Measuring, TurnedByHandTheTelescopeGivesTheDistanceAnotherDirection)
{
    constexpr long RUNNING = 0, HELD = 1;
    Open();
    const auto record = [](long mode, const std::function<void()>& then) {
        const auto count = Points().size();
        Change<WPI::MeasConfigC>([=](auto& config) { config.SetVerticalAngleMode(mode); });
        Aim(0, 100, 100);
        HostC::Press({GUI::KEY_F2});
        EXPECT_TRUE(Shows(L"100.000 m"));
        then();
        HostC::Press({GUI::KEY_F3});
        return WaitForPoint(count + 1);
    };
    const auto aim = [] { Aim(1, 50, 70); };
    ExpectAt(record(RUNNING, aim), 1.5707, 99.9877, 100);
    ExpectAt(record(HELD, aim), 1.5707, 99.9877, 0);

    // What was aimed at when another screen opened counts; turned on after that, the telescope changes nothing.
    const auto lookAway = [this] {
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Offsets); });
        ASSERT_TRUE(Shows(L"Offset Cross"));
        AimSteadily(5, 90, 70);
        HostC::Press({GUI::KEY_ESC});
    };
    ExpectAt(record(RUNNING, lookAway), 0, 100, 0);
    const auto aimAndLookAway = [&] {
        aim();
        ASSERT_TRUE(Until([this] { return std::abs(Meas().GetHorizontalAngle() - 1 * GON) < 1e-6; }));
        lookAway();
    };
    ExpectAt(record(RUNNING, aimAndLookAway), 1.5707, 99.9877, 100);
    ExpectAt(record(HELD, aimAndLookAway), 1.5707, 99.9877, 0);
}

TEST_F(Measuring, AShotStaysWhatItWasWhateverTheTelescopeDoes)
{
    Place("prism Pole 0 100 50");
    Place("prism Other 100 100 70");
    const auto openAnother = [this] {
        auto* const first = m_poScreen;
        Open();
        Place("target 100 100");
        HostC::Press({GUI::KEY_F2});
        ASSERT_TRUE(Shows(L"70.000 m"));
        HostC::Press({GUI::KEY_ESC});
        m_poScreen = first;
    };
    struct CaseT {
        const char* name;
        MeasT::QTKModeEnumT recognition;
        std::function<void()> happens;
    };
    const CaseT cases[] = {
        {"the pole walks on", MeasT::AM_Lock, [] { Place("prism Pole 5 99 52"); }},
        {"the telescope is plunged", MeasT::AM_Off, [] { Place("target 200 300"); }},
        {"another screen measures", MeasT::AM_Off, openAnother},
    };
    Open();
    Do([this] { m_poScreen->GetMeasResults()->SetLockCheck(false); }); // the points lie at one place
    for (float pole = 0; const auto& c : cases) {
        SCOPED_TRACE(c.name);
        UseMode(MeasT::EM_Fast, c.recognition);
        Place("prism Pole 0 100 50");
        Place("target 0 100");
        HostC::Press({GUI::KEY_F2});
        ASSERT_TRUE(Shows(L"50.000 m"));
        ASSERT_TRUE(Until([&] { return WPI::Sensor()->IsTrackTarget() == (c.recognition == MeasT::AM_Lock); }));
        c.happens();
        ASSERT_TRUE(Until([this] { return WPI::Sensor()->GetMeasHandleLast() != 0 && Meas().IsSlopeDistValid(); }));

        // What is corrected before REC counts: the pole, and where the point lies beside it.
        ++pole;
        Change<WPI::MeasConfigC>([=](auto& config) { config.SetReflectorHeight(pole, MeasT::DS_Entered); });
        Change<WPI::OffsetC>([=](auto& offset) {
            offset.SetOffsetMode(0);
            offset.SetOffsetRight(pole / 10);
        });
        const auto count = Points().size();
        HostC::Press({GUI::KEY_F3});
        ExpectAt(WaitForPoint(count + 1), pole / 10, 50, -pole);
        EXPECT_TRUE(Until([this] { return !Meas().IsSlopeDistValid(); })) << "it is stored once";
    }
}

TEST_F(Measuring, ALineBegunWhileAllMeasuresBeginsWithTheNextPoint)
{
    using ManagerT = ABL::LinesAreasManagerC;
    Open();
    Do([this] {
        m_poScreen->GetSurveyModel()->SetPointId(L"K1");
        ManagerT::Start(false, L"KERB");
    });
    AllThen([] { ManagerT::Start(false, L"WALL"); });
    std::vector<StringC> ids{WaitForPoint(1).id};
    Aim(50, 100, 100);
    ids.push_back(Measure().id);
    Do([&] {
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        ABL::TransactionManagerC::RunRead([&] {
            const auto linesOf = [&](const StringC& id) {
                return ABL::GetFeaturesThrough(ABL::DBCommonFunctionsC::GetMain(id, job), job);
            };
            EXPECT_EQ(linesOf(ids[0]), std::vector<StringC>{L"LINE1"});
            EXPECT_EQ(linesOf(ids[1]), std::vector<StringC>{L"LINE2"});
            return true;
        });
    });
}

TEST_F(Measuring, WhatIsTypedWhileAllMeasuresIsTheNextPoints)
{
    const auto* const model = [this] {
        Open();
        return m_poScreen->GetSurveyModel();
    }();
    const auto type = [this](const StringC& id, float height, const StringC& code) {
        auto& point = *m_poScreen->GetSurveyModel();
        point.SetPointId(id);
        point.SetStandardCodeValue(code);
        auto config = point.GetConfig();
        config.SetReflectorHeight(height, MeasT::DS_Entered);
        point.SetConfig(config, true, true);
    };
    Do([&] { type(L"OWN", 1.5F, L"TREE"); });
    AllThen([&] { type(L"NEXT", 3, L"POLE"); });
    const auto own = WaitForPoint(1);
    ExpectAt(own, 0, 100, -1.5);
    EXPECT_EQ(own.id + own.code, L"OWNTREE");
    EXPECT_FLOAT_EQ(own.meas.GetReflectorHeight(), 1.5F);
    EXPECT_TRUE(Until([&] { return model->GetPointId() == L"NEXT"; }));
    const auto next = Measure();
    ExpectAt(next, 0, 100, -3);
    EXPECT_EQ(next.id + next.code, L"NEXTPOLE");

    // A point that is refused keeps its own until REC stores it.
    const auto refused = Do([&] { return model->GetPointId(); });
    const auto beRefused = [=, this] {
        GUI::DesktopC::Post([=, this] {
            m_poScreen->AllPressed(true);
            m_poScreen->ExecuteAll();
            type(L"LATER", 0, L"KERB");
        });
        EXPECT_TRUE(Shows(L"lies at the same place"));
        HostC::Press({GUI::KEY_ESC});
    };
    beRefused();
    EXPECT_EQ(Do([&] { return model->GetPointId(); }), refused);
    HostC::Press({GUI::KEY_F3});
    ASSERT_TRUE(Shows(L"lies at the same place"));
    HostC::Press({GUI::KEY_ENTER});
    const auto last = WaitForPoint(3);
    ExpectAt(last, 0, 100, -3);
    EXPECT_EQ(last.id + last.code, refused + L"POLE");
    EXPECT_TRUE(Until([&] { return model->GetPointId() == L"LATER" && model->GetConfig().GetReflectorHeight() == 0; }));

    // Typed anew, that counts and not what had been put aside.
    Do([&] { type(L"T1", 3, L"TREE"); });
    beRefused();
    Do([&] { type(L"T5", 2, L"POLE"); });
    Aim(50, 100, 100);
    EXPECT_EQ(Measure().id, L"T5");
    EXPECT_TRUE(Until([&] { return model->GetPointId() == L"T6" && model->GetConfig().GetReflectorHeight() == 2; }));
}

// The length was for one point only.
TEST_F(Measuring, AnOffsetTypedWhileAllMeasuresDoesNotBringBackTheOthers)
{
    constexpr long FOR_ONE_POINT = 1;
    const auto type = [this](double length, double right) {
        auto& model = *m_poScreen->GetSurveyModel();
        auto offset = model.GetOffset();
        offset.SetOffsetMode(FOR_ONE_POINT);
        offset.SetOffsetLength(length);
        offset.SetOffsetRight(right);
        model.SetOffset(offset, true, true);
    };
    Open();
    Do([&] { type(1.7, 0); });
    AllThen([&] { type(1.7, 0.4); });
    ExpectAt(WaitForPoint(1), 0, 101.7, 0);
    EXPECT_TRUE(Until([this] { return m_poScreen->GetSurveyModel()->GetOffset().GetOffsetRight() == 0.4; }));
    ExpectAt(Measure(), 0.4, 100, 0);
    ExpectAt(Measure(), 0, 100, 0);
}

TEST_F(Measuring, ADistanceMeterChosenWhileAllMeasuresIsForTheNextPoint)
{
    Place("prism Pole 0 100 50");
    UseMode(MeasT::EM_Fast, MeasT::AM_On); // which is sought before it is measured
    Place("wall 0 100 60");
    Place("target 0.5 100");
    Open();
    On([this] {
        auto& page = static_cast<GUI::StandardDialogC&>(*m_poScreen->GetActiveDialog());
        page.AddCtrl(ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(LIN::EdmType, m_poScreen->GetSurveyModel()));
        m_poScreen->GetMeasResults()->SetLockCheck(false); // the points lie at one place
    });
    HostC::Press({GUI::KEY_DOWN});
    PressAhead({GUI::KEY_F1, GUI::KEY_RIGHT}, L"Reflctrless (RL)");
    ExpectAt(WaitForPoint(1), 0, 50, 0);
    ExpectAt(Measure(), 0, 60, 0);

    // It waits with a point that does not come.
    HostC::Press({GUI::KEY_LEFT});
    ASSERT_TRUE(Shows(L"Reflector (IR)"));
    Place("prism Pole off");
    PressAhead({GUI::KEY_F1, GUI::KEY_RIGHT}, L"No prism was found");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(Points().size(), 2U);
    Place("prism Pole 0 100 50");
    ExpectAt(Measure(), 0, 50, 0);
    ExpectAt(Measure(), 0, 60, 0);
}

TEST_F(Measuring, AnotherPrismThanTheOneThatWasAimedAtIsRefused)
{
    UseMode(MeasT::EM_Fast, MeasT::AM_On);
    Place("prism Own 0 100 50");
    Place("prism Other 100 100 70");
    Open();
    Place("target 0.5 100.2");
    AllThen([] { Place("target 100.5 100"); });
    ASSERT_TRUE(Shows(L"has moved"));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(Points().empty());
    Place("target 0.5 100.2");
    ExpectAt(Measure(), 0, 50, 0);
}

TEST_F(Measuring, AnAverageIsThatOfOnePlace)
{
    UseMode(MeasT::EM_Average);
    Change<WPI::MeasConfigC>([](auto& config) { config.SetAveragedDistCountMax(10); });
    Open();
    const auto hasCome = [this] { return Meas().GetAveragedDistCount() > 0; };
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Until(hasCome));
    Aim(0, 100, 110); // the pole was carried on in the line of sight
    ASSERT_TRUE(Shows(L"not steady"));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(Points().empty());

    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Until(hasCome));
    Aim(100, 100, 90);
    ASSERT_TRUE(Reaches(WBL::SS_Ready));
    HostC::Press({GUI::KEY_F3});
    ExpectAt(WaitForPoint(1), 90, 0, 0);
}

TEST_F(Measuring, WithoutItsPrismATrackedDistanceIsNotShown)
{
    SearchLostPrism(WPI::PrismSearchConfigC::SK_None);
    UseMode(MeasT::EM_Tracking, MeasT::AM_Lock);
    Place("prism Pole 0 100 50");
    Place("target 0 100");
    Open();
    const auto shows = [this](bool is) { return Until([=, this] { return Meas().IsSlopeDistValid() == is; }); };
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(shows(true));
    Place("prism Pole 0.3 100 51");
    ASSERT_TRUE(Until([this] { return Meas().GetSlopeDistance() == 51; }));
    Set("bDistValid", 0);
    EXPECT_TRUE(shows(false));
    Place("prism Pole 0.6 100 52"); // in sight, wherever the telescope saw it last
    Set("bDistValid", 1);
    ASSERT_TRUE(shows(true));
    EXPECT_NEAR(Do([this] { return Meas().GetHorizontalAngle(); }), 0.6 * GON, 1e-6) << "with the direction of then";
}

TEST_F(Measuring, TwoFacesAreAveragedAndTheTelescopeTurnsBack)
{
    Open();
    Aim(50, 90, 100);
    HostC::Press({GUI::KEY_F4});
    ASSERT_TRUE(Shows(L"other face"));
    // Aimed a little beside, and the instrument has a collimation error: 250.01, 310.02
    Aim(250.01, 310.02, 100.002);
    HostC::Press({GUI::KEY_ENTER});
    auto point = WaitForPoint(1);
    // Hz 50.005, V 89.99; horizontal 98.7674, height 15.6591
    ExpectAt(point, 69.8446, 69.8336, 15.6591);
    const ABL::TwoFaceMeasResultsAccessorC differences(&point.result);
    EXPECT_NEAR(differences.GetDeltaHz(), 0.01 * GON, 1e-6);
    EXPECT_NEAR(differences.GetDeltaV(), -0.02 * GON, 1e-6);
    EXPECT_NEAR(differences.GetDeltaSlopeDist(), 0.002, 1e-6);
    EXPECT_TRUE(Until([] { return WBL::MeasurementC::GetFace() == MeasT::FK_Face1; }));
}

TEST_F(Measuring, FacesOfTwoTargetsAndAFaceOutOfLevelAreRefused)
{
    Open();
    Aim(50, 90, 100);
    Do([this] {
        m_poScreen->ExecuteTwoFace(true);
        Set("fInclineLength", 0.01);
    });
    ASSERT_TRUE(Shows(L"out of level"));
    Set("fInclineLength", 1e-5);
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_FALSE(Do([this] { return m_poScreen->IsTwoFaceMeasRunning(); }));

    HostC::Press({GUI::KEY_F4});
    ASSERT_TRUE(Shows(L"other face"));
    Aim(250, 310, 101);
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(Shows(L"differ by more"));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(Points().empty());
}

TEST_F(Measuring, RefusesToStoreWhenTheTelescopeMovedSinceAll)
{
    Open();
    Do([this] {
        m_poScreen->ExecuteTwoFace(true);
        m_poScreen->AbortMeasurement(); // which leaves no trace
    });
    for (const auto& [hz, v] : {std::pair(-0.0032, 100.0), std::pair(0.0032, 100.0), std::pair(0.0, 100.0032)}) {
        Aim(0, 100, 100);
        AllThen([=] { Aim(hz, v, 100); });
        EXPECT_TRUE(Shows(L"has moved"));
        HostC::Press({GUI::KEY_ENTER});
        EXPECT_TRUE(Points().empty());
    }
    Aim(0, 100, 100);
    Do([this] {
        m_poScreen->ExecuteTwoFace(true);
        Aim(10, 100, 50);
    });
    EXPECT_TRUE(Shows(L"has moved"));
    HostC::Press({GUI::KEY_ENTER});
    Aim(0, 100, 100);
    AllThen([] { Aim(-0.0028, 100.0028, 100); });
    WaitForPoint(1);
}

TEST_F(Measuring, AnAllThatWasLeftDoesNotStoreALaterDistance)
{
    Open();
    AllThen([this] {
        m_poScreen->DeactivateMeasurement(GUI::FunctionKeyI::EC_KEY_CONT);
        m_poScreen->ActivateMeasurement();
    });
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Shows(L"100.000 m"));
    EXPECT_TRUE(Points().empty());
}

TEST_F(Measuring, ASequenceQueuedWhileAQueuedOneStartsRunsToo)
{
    Open();
    Do([this] {
        m_poScreen->MeasTargetPoint({MI_Distance}, 0, 0);
        m_poScreen->DefineNextTargetPointMeas({MI_Store}, 0, 0);
        m_poScreen->m_fnBeforeStore = [this] {
            m_poScreen->DefineNextTargetPointMeas({MI_PositFace1, MI_Distance, MI_Store}, 50 * GON, 100 * GON);
        };
    });
    ASSERT_TRUE(Until([this] { return m_poScreen->m_iFinished == 3; }));
    ExpectAt(WaitForPoint(2), 70.7107, 70.7107, 0);
}

TEST_F(Measuring, TracksUntilStopped)
{
    UseMode(MeasT::EM_Tracking);
    Open();
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Reaches(WBL::SS_Continuous));
    Aim(0, 100, 110);
    ASSERT_TRUE(Shows(L"110.000 m"));
    HostC::Press({GUI::KEY_F3});
    ExpectAt(WaitForPoint(1), 0, 110, 0);
    HostC::Press({GUI::KEY_F2});
    EXPECT_TRUE(Reaches(WBL::SS_Ready));
    EXPECT_FALSE(Do([] { return WPI::Sensor()->IsDistanceMeasurementRunning(); }));
}

TEST_F(Measuring, AStoppedAverageKeepsItsDistancesButNotClearedOnes)
{
    UseMode(MeasT::EM_Average);
    Change<WPI::MeasConfigC>([](auto& config) { config.SetAveragedDistCountMax(999); });
    Open();
    const auto hasTwo = [this] { return Meas().GetAveragedDistCount() >= 2; };
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Until(hasTwo));
    Do([this] {
        m_poScreen->ClearDistAvg();
        m_poScreen->StopDist();
    });
    EXPECT_TRUE(Points().empty());

    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Until([&] { return hasTwo() && m_poScreen->GetDistanceProc()->IsMeasAvailable(); }));
    HostC::Press({GUI::KEY_F2});
    EXPECT_TRUE(Reaches(WBL::SS_Ready));
    EXPECT_TRUE(Do([this] { return Meas().IsHorizontalDistValid(); }));
}

TEST_F(Measuring, EscPutsBackWhatTheScreenChanged)
{
    Open();
    const auto change = [this](float height, bool temporary) {
        Do([=, this] {
            auto* const model = m_poScreen->GetSurveyModel();
            auto config = model->GetConfig();
            config.SetReflectorHeight(height, MeasT::DS_Entered);
            model->SetConfig(config, temporary, true);
        });
    };
    const auto inForce = [] {
        WPI::MeasConfigC config;
        Do([&] { config.Get(); });
        return config.GetReflectorHeight();
    };
    change(1.8F, true);
    change(1.9F, true);
    EXPECT_FLOAT_EQ(inForce(), 1.9F);
    HostC::Press({GUI::KEY_ESC});
    EXPECT_FLOAT_EQ(inForce(), 0);
    Open();
    change(1.8F, true);
    change(2.0F, false);
    HostC::Press({GUI::KEY_ESC});
    EXPECT_FLOAT_EQ(inForce(), 2.0F);
}

// Elsewhere: in a program above, by an icon or with USER
TEST_F(Measuring, EscLeavesAloneWhatWasChangedElsewhere)
{
    const auto type = [this](float height, double right) {
        Do([=, this] {
            auto& model = *m_poScreen->GetSurveyModel();
            auto config = model.GetConfig();
            config.SetReflectorHeight(height, MeasT::DS_Entered);
            model.SetConfig(config, true, true);
            auto offset = model.GetOffset();
            offset.SetOffsetRight(right);
            model.SetOffset(offset, true, true);
        });
    };
    const auto changeConfig = [](const std::function<void(WPI::MeasConfigC&)>& change) {
        return [=] { Change<WPI::MeasConfigC>(change); };
    };
    struct CaseT {
        const char* name;
        std::function<void()> change;
        std::function<bool(const WPI::MeasConfigC&, const WPI::OffsetC&)> isKept;
    };
    const CaseT cases[] = {
        {"reflector", changeConfig([](auto& config) { config.SetReflector(L"Mini Prism"); }),
         [](auto& config, auto&) { return config.GetReflector() == L"Mini Prism"; }},
        {"compensator", changeConfig([](auto& config) { config.SetCompensatorMode(false); }),
         [](auto& config, auto&) { return !config.GetCompensatorMode(); }},
        {"kind", changeConfig([](auto& config) { config.SetEDMKind(MeasT::EK_RL); }),
         [](auto& config, auto&) { return config.GetEDMKind() == MeasT::EK_RL; }},
        {"offset", [] { Change<WPI::OffsetC>([](auto& offset) { offset.SetOffsetLength(2); }); },
         [](auto&, auto& offset) { return offset.GetOffsetLength() == 2; }},
    };
    for (const auto& [name, change, isKept] : cases) {
        SCOPED_TRACE(name);
        Change<WPI::MeasConfigC>([](auto& config) { config.SetEDMKind(MeasT::EK_IR); });
        Open();
        type(1.8F, 0.5);
        change();
        type(1.9F, 0.6);
        HostC::Press({GUI::KEY_ESC});
        Do([&] {
            WPI::MeasConfigC config;
            WPI::OffsetC offset;
            EXPECT_TRUE(config.Get() && offset.Get());
            EXPECT_TRUE(isKept(config, offset));
            EXPECT_EQ(config.GetReflectorHeightLastUsed(MeasT::EK_IR), 0);
            EXPECT_EQ(offset.GetOffsetRight(), 0);
        });
    }
}

TEST_F(Measuring, EscTakesBackTheChoiceOfAReflectorButNotItsDefinition)
{
    Open();
    Do([this] {
        auto* const model = m_poScreen->GetSurveyModel();
        auto config = model->GetConfig();
        config.SetReflectorDef({L"Pole", MeasT::RK_UserPrism, 0.02F, NCF::RT_Prism, L"me"});
        config.SetReflector(L"Pole");
        model->SetConfig(config, true, true);
    });
    HostC::Press({GUI::KEY_ESC});
    WPI::MeasConfigC config;
    Do([&] { config.Get(); });
    EXPECT_EQ(config.GetReflector(), L"Circular Prism");
    EXPECT_TRUE(config.SetReflector(L"Pole"));
}

TEST_F(Measuring, ASearchWithoutPrismIsRepeatedOnRequest)
{
    UseMode(MeasT::EM_Fast, MeasT::AM_On);
    Open();
    Set("bDistValid", 0);
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"switch QTK off"));
    HostC::Press({GUI::KEY_F5});
    ASSERT_TRUE(Shows(L"Search again?"));
    Set("bDistValid", 1);
    HostC::Press({GUI::KEY_F5});
    ExpectAt(WaitForPoint(1), 0, 100, 0);
}

TEST_F(Measuring, ASearchThatRanOutOfTimeIsRepeatedOnRequest)
{
    using HandlerT = WBL::MeasErrorHandlerC;
    std::atomic answer = HandlerT::HK_None;
    GUI::DesktopC::Post([&] {
        answer = WBL::SensorSupervisorC::Instance()->NotifyHandlers(HandlerT::ME_Search, HandlerT::MS_Search,
                                                                    NSC::RCE::AUT_RC_TIMEOUT);
    });
    ASSERT_TRUE(Shows(L"did not reach"));
    HostC::Press({GUI::KEY_F5});
    EXPECT_TRUE(Until([&] { return answer == HandlerT::HK_Retry; }));
}

TEST_F(Measuring, ASearchOfItsOwnTellsHowItEnded)
{
    UseMode(MeasT::EM_Fast, MeasT::AM_Lock);
    const auto search = [] {
        return std::make_unique<WBL::PrismSearchControllerC>(WBL::PrismSearchC::SK_ZsClockwise, false);
    };
    Set("bDistValid", 0);
    Run(search);
    ASSERT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.keys[2] == L"JSTCK"; }, PATIENCE_MS));
    HostC::SaveScreenshot("no-prism.png");
    HostC::Press({GUI::KEY_F6});
    EXPECT_EQ(AwaitExit(), 2UL);

    Set("bDistValid", 1);
    Run(search);
    EXPECT_EQ(AwaitExit(), 1UL);
    EXPECT_TRUE(Until([] { return WPI::Sensor()->IsTrackTarget(); }));

    Run([&] {
        Set("bConnected", 0);
        return search();
    });
    ASSERT_TRUE(Shows(L"connection"));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(AwaitExit(), 3UL);

    Run(search); // the loss has been told before it begins
    ASSERT_TRUE(Shows(L"connection"));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(AwaitExit(), 3UL);
}

TEST_F(Measuring, TrackingGoesOnWhenTheLostPrismIsFound)
{
    SearchLostPrism(WPI::PrismSearchConfigC::SK_Qtk);
    UseMode(MeasT::EM_Tracking, MeasT::AM_Lock);
    Open();
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Until([] { return WPI::Sensor()->IsTrackTarget(); }));

    Set("bDistValid", 0);
    ASSERT_TRUE(Shows(L"No prism was found"));
    EXPECT_FALSE(Screen().Contains(L"QTK")); // LOCK is what was asked for
    Set("bDistValid", 1);
    HostC::Press({GUI::KEY_F5});
    EXPECT_TRUE(Reaches(WBL::SS_Continuous));
    EXPECT_TRUE(Do([] { return WPI::Sensor()->IsTrackTarget(); }));
}

TEST_F(Measuring, TurnsToADirectionAndKeepsTheAngleThatWasNotGiven)
{
    Open();
    Turn([](auto& positioning) { positioning.SetDirection(50 * GON, 80 * GON); });
    EXPECT_EQ(AwaitExit(), 1UL);
    EXPECT_TRUE(LooksAt(50, 80));
    Turn([](auto& positioning) { positioning.SetDirectionV(90 * GON); });
    EXPECT_EQ(AwaitExit(), 1UL);
    EXPECT_TRUE(LooksAt(50, 90));
    Turn([](auto& positioning) { positioning.SetDirection(250 * GON); });
    ASSERT_TRUE(Shows(L"Instrument turns"));
    HostC::Press({GUI::KEY_F1}); // STOP
    EXPECT_EQ(AwaitExit(), 2UL);
    EXPECT_TRUE(LooksAt(50, 90));
}

TEST_F(Measuring, ADirectionStoredRightAfterATurnIsTheNewOne)
{
    Open();
    GUI::DesktopC::Post([this] { m_poScreen->MeasTargetPoint({MI_PositFace1, MI_Store}, 10 * GON, 90 * GON); });
    const auto point = WaitForPoint(1);
    EXPECT_NEAR(point.meas.GetHorizontalAngle(), 10 * GON, 1e-6);
    EXPECT_NEAR(point.meas.GetVerticalAngle(), 90 * GON, 1e-6);
}

TEST_F(Measuring, NothingIsMeasuredWhereTheTelescopeDidNotArrive)
{
    Open();
    std::vector<WBL::MeasMethodC::MeasResultT> results;
    Do([&] { m_poScreen->m_fnBetweenSteps = [&](auto result) { results.push_back(result); }; });
    const auto measureAt = [this](double hz, bool isConnected) {
        GUI::DesktopC::Post([=, this] {
            Set("bConnected", isConnected);
            m_poScreen->MeasTargetPoint({MI_PositFace1, MI_Distance, MI_Store}, hz, 100 * GON);
        });
    };
    measureAt(std::numeric_limits<double>::quiet_NaN(), true); // which the motors refuse
    ASSERT_TRUE(Shows(L"error"));
    HostC::Press({GUI::KEY_ENTER});
    measureAt(200 * GON, false);
    ASSERT_TRUE(Shows(L"connection"));
    HostC::Press({GUI::KEY_ENTER});
    ASSERT_TRUE(Until([&] { return results.size() == 2; }));
    EXPECT_EQ(results, (std::vector{MR_Stopped, MR_Failed})) << "exit codes 2 and 3";
    EXPECT_TRUE(Points().empty());
}

TEST_F(Measuring, TurningByHandShowsWhatIsLeft)
{
    Aim(50, 90, 100);
    Open();
    ASSERT_TRUE(LooksAt(50, 90));
    Run([] { return std::make_unique<WBL::ChangeFaceControllerC>(true, false, true); });
    ASSERT_TRUE(Shows(L"200.0000"));
    Aim(249, 310, 100);
    EXPECT_TRUE(Shows(L"-1.0000"));
    HostC::SaveScreenshot("by-hand.png");
    HostC::Press({GUI::KEY_F4});
    EXPECT_TRUE(Shows(L"0.5gon"));
    HostC::SaveScreenshot("by-hand-beside.png");
    HostC::Press({GUI::KEY_ENTER});
    Aim(250.1, 310, 100);
    EXPECT_TRUE(Shows(L"0.1000"));
    HostC::Press({GUI::KEY_F4});
    EXPECT_EQ(AwaitExit(), 1UL);
}

TEST_F(Measuring, AStationElsewhereUnderTheSameIdIsRenamed)
{
    Change<WPI::InstrumentSetupC>([](auto& setup) { setup.SetSetupMethod(SDI::WMXSetupDataC::SM_SetAzimuth); });
    MeasureAndMoveStation();
    ASSERT_TRUE(Shows(L"Station ID trying"));
    HostC::Press({GUI::KEY_F4});
    ASSERT_EQ(Screen().title, L"Rename Station ID");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(Screen().title, L"Rename Station ID");
    HostC::Type(L"ST2");
    HostC::Press({GUI::KEY_F1});
    Do([] {
        WPI::InstrumentSetupC setup;
        setup.Get();
        EXPECT_EQ(setup.GetStationId(), L"ST2");
        const auto record = WBL::MeasJobInfoC::Instance()->GetInstrumentSetup();
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        ASSERT_FALSE(record.IsNull());
        EXPECT_EQ(record->GetStationTechPoint()->GetPosition().GetNorth(), 10);
    });
}

// The setup in force keeps its id: the fixpoint is called so.
TEST_F(Measuring, AStationThatNobodyHasSetUpGetsAnotherIdWhenItIsAnotherMark)
{
    MeasureAndMoveStation();
    ASSERT_TRUE(Shows(L"it is another mark"));
    HostC::Press({GUI::KEY_F4});
    EXPECT_TRUE(Shows(L"Station 1 without a setup is now 1_1"));
    Do([] {
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        for (const auto& [id, north] : {std::pair(L"1", 10), {L"1_1", 0}, {L"K1", 100}})
            EXPECT_NEAR(ABL::DBCommonFunctionsC::GetMain(id, job)->GetPosition().GetNorth(), north, 1e-6) << north;
    });
}

TEST_F(Measuring, AnotherJobGetsItsOwnSetup)
{
    Open();
    Aim(0, 100, 100);
    Measure();
    Do([] { MakeTestJob(L"Second"); });
    Do([this] {
        m_poScreen->GetMeasResults()->SetApplication(
            m_poScreen->CreateApplication(L"ApplTest", ODM::DbApplicationC::AD_Survey, 10999, 1));
    });
    Aim(100, 100, 100);
    ExpectAt(Measure(), 100, 0, 0);
    Do([this] {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        const auto meas = m_poScreen->GetMeasResults()->GetMeasurement();
        ASSERT_TRUE(meas->GetWMXInstrumentSetup().IsInDB());
        EXPECT_TRUE(meas->GetWMXCorrection().IsInDB());
        EXPECT_TRUE(meas->GetWMXCalibration().IsInDB());
        const auto station = meas->GetWMXInstrumentSetup()->GetStationTechPoint();
        EXPECT_EQ(station->GetAbstractPoint()->GetPointId(), L"1");
        EXPECT_EQ(station->GetCoordinateClass(), SDI::PositionC::CC_Reference);
    });
}

TEST_F(Measuring, ANewInstrumentHeightLeavesEarlierPointsAlone)
{
    SetStation(0, 0, 0, 1.5F);
    Open();
    Aim(0, 100, 100);
    Measure();
    const auto heightOf = [](const ODM::DbWMXInstrumentSetupRefC& setup) {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        return setup->GetWMXSetupData().GetInstrumentHeight();
    };
    Do([&] {
        const auto before = WBL::MeasJobInfoC::Instance()->GetInstrumentSetup();
        EXPECT_TRUE(WBL::MeasJobUpdateControllerC::UpdateInstrumentHeight(1.6F));
        const auto after = WBL::MeasJobInfoC::Instance()->GetInstrumentSetup();
        EXPECT_FLOAT_EQ(heightOf(before), 1.5F);
        EXPECT_FLOAT_EQ(heightOf(after), 1.6F);
        EXPECT_TRUE(WBL::MeasJobUpdateControllerC::UpdateInstrumentHeight(1.6F));
        EXPECT_EQ(WBL::MeasJobInfoC::Instance()->GetInstrumentSetup(), after);
    });
}

TEST_F(Measuring, AnOpenScreenHearsOfANewSetupAfterTheJobsRecordsWereForgotten)
{
    Open();
    Measure();
    Do([] {
        WBL::MeasJobInfoC::Cleanup();
        WBL::MeasJobInfoC::Instance()->Init();
    });
    const auto before = Do([this] { return m_poScreen->m_iSetups; });
    Do([] { EXPECT_TRUE(WBL::MeasJobUpdateControllerC::UpdateInstrumentHeight(1.6F)); });
    EXPECT_TRUE(Until([&] { return m_poScreen->m_iSetups > before; }));
}

TEST_F(Measuring, ALostPrismIsSoughtWhereTheLastPointWas)
{
    SearchLostPrism(WPI::PrismSearchConfigC::SK_LastPoint);
    Open();
    Aim(100, 90, 100);
    for (int i = 0; i < 2; ++i) { // the newest record is their mean
        Do([this] {
            m_poScreen->GetMeasResults()->SetPointAveragingAllowed(true);
            m_poScreen->GetSurveyModel()->SetPointId(L"A");
        });
        Measure();
    }
    ASSERT_TRUE(Do([] {
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        return ABL::TransactionManagerC::RunRead([job] {
            return ABL::DBCommonFunctionsC::GetMain(L"A", job)->GetCoordinateClass() == SDI::PositionC::CC_Averaged;
        });
    }));
    Aim(0, 100, 100);
    GUI::DesktopC::Post([] { WBL::MeasErrorHandlerC().HandleLossOfLockError(); });
    ASSERT_TRUE(Shows(L"searches there"));
    Do([] {
        EXPECT_TRUE(WBL::MeasJobUpdateControllerC::UpdateInstrumentHeight(1.6F)) << "the job is free to be written";
    });
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(LooksAt(100, 90));
}
} // namespace
