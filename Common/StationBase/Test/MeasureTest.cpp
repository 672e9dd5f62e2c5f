#include "Appframe/AppSystemInfo.h"
#include "Appframe/JobHelper.h"
#include "Appframe/MeasResults.h"
#include "Appframe/OpenJob.h"
#include "Appframe/PointId.h"
#include "Baselink/Registry.h"
#include "Common/StationBase/MeasCtrl/DistanceMeasProcedure.h"
#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/MeasResults.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Common/StationBase/MeasCtrl/PositTelescope.h"
#include "Common/StationBase/SetupAppl/MeasJobUpdate.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"
#include "NimboCore/Wpi/Config.h"
#include "NimboCore/Wpi/MeasData.h"
#include "NimboCore/Wpi/Sensor.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Dialog.h"

#include <filesystem>
#include <numbers>

namespace {
using GUI::HostC;
using MeasT = SDI::WMXMeasDataC;

constexpr double GON = std::numbers::pi / 200;
constexpr auto Memory = ABL::AppSystemInfoC::DEV_Internal;

// A plain measuring screen: ALL, DIST, REC, two faces
class ScreenC : public GUI::ControllerC, public WBL::MeasurementC {
public:
    ScreenC()
    {
        auto* const model = new WBL::SurveyModelC;
        SetModel(model);
        SetSurveyModel(model);
        auto dialog = std::make_unique<GUI::BaseDialogC>();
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
            Store();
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
        auto* const ids = GetIdGenerator();
        if (!ids->GenerateNextPointIdBeforeStore() || IsPointIdEmpty() || !MeasurementC::Store() ||
            !GetMeasResults()->Store())
            return false;
        ids->GenerateNextPointIdAfterStore();
        WPI::Sensor()->ClearDistance();
        RefreshOffset();
        return true;
    }
};

class Measuring : public TestStationC {
protected:
    void SetUp() override
    {
        Set("bDistValid", 1);
        Set("bConnected", 1);
        Set("fSignal", 65);
        Set("fInclineLength", 1e-5);
        std::filesystem::remove_all(ABL::AppSystemInfoC::GetDatabasePath(Memory, 0));
        SwitchOn();
        On([] {
            UseNewJob(L"Measuring");
            WPI::MeasConfigC config;
            config.SetReflectorHeight(1.7F, MeasT::DS_Entered);
            config.SetEDMMode(MeasT::EM_Fast);
            config.Activate();
            WPI::OffsetC().Activate();
            WPI::CorrectionC correction;
            correction.SetRefractionMode(false);
            correction.Activate();
        });
    }

    ~Measuring() override { Aim(0, 100, 10); }

    void Open(double east = 0, double north = 0, double height = 0, float instrumentHeight = 0)
    {
        On([&] {
            WPI::InstrumentSetupC setup;
            setup.Get();
            setup.SetStationPosition({SDI::CrsC(3, 1, 2), {north, east, height}});
            setup.SetInstrumentHeight(instrumentHeight);
            setup.Activate();
            auto screen = std::make_unique<ScreenC>();
            m_poScreen = screen.get();
            GUI::AppMgntC::ShowController(std::move(screen));
        });
    }

    static void UseNewJob(const StringC& name)
    {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, Memory);
        ODM::DbDatabaseInfoC job;
        job.SetJobName(name);
        connection.CreateDatabase(job);
        EXPECT_TRUE(ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, Memory));
    }

    // In full precision
    static void Set(const char* name, double value)
    {
        char text[32];
        std::snprintf(text, sizeof text, "%.12g", value);
        BSS::UTI::RegistryC::Instance().SetString("Settings", name, text);
    }

    static void Aim(double hz, double v, double slope)
    {
        Set("fHzAngle", hz * GON);
        Set("fVAngle", v * GON);
        Set("fSlopeDist", slope);
    }

    std::vector<SDI::PositionC> Points()
    {
        std::vector<SDI::PositionC> positions;
        On([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
            for (const auto& meas : ODM::DbWMXMeasurementExtentC(job).SetupIterator())
                positions.push_back(meas->GetResultTechPoint()->GetPosition());
        });
        return positions;
    }

    static std::string ScreenText()
    {
        const auto screen = Screen();
        StringC text = screen.title + L" | " + screen.message;
        for (const auto& item : screen.texts)
            text += L" | " + item.text;
        return UTL::ToUtf8(text);
    }

    // Until the screen has the newest measurement
    static void Wait() { std::this_thread::sleep_for(std::chrono::milliseconds(450)); }

    void UseMode(MeasT::EDMModeT mode)
    {
        On([=] {
            WPI::MeasConfigC config;
            EXPECT_TRUE(config.Get() && config.SetEDMMode(mode) && config.Activate());
        });
    }

    SDI::PositionC Measure()
    {
        const auto count = Points().size();
        Wait();
        HostC::Press({GUI::KEY_F1});
        return WaitForPoint(count + 1);
    }

    SDI::PositionC WaitForPoint(std::size_t count)
    {
        for (int i = 0; i < 60 && Points().size() < count; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        const auto points = Points();
        EXPECT_EQ(points.size(), count) << ScreenText();
        return points.empty() ? SDI::PositionC() : points.back();
    }

    ScreenC* m_poScreen = nullptr;
};

void ExpectAt(const SDI::PositionC& point, double east, double north, double height)
{
    EXPECT_NEAR(point.GetEast(), east, 0.0001);
    EXPECT_NEAR(point.GetNorth(), north, 0.0001);
    EXPECT_NEAR(point.GetHeight(), height, 0.0001);
}

TEST_F(Measuring, AllStoresThePointWhereItIs)
{
    Open(1000, 2000, 500, 1.5F);
    struct CaseT {
        double hz, v, slope, east, north, height;
    };
    // 100 m to each quadrant, both faces; 30 gon up: 100·sin 70 gon = 89.1007, 100·cos 70 gon = 45.3990
    const CaseT cases[] = {
        {50, 100, 100, 1070.7107, 2070.7107, 499.8},    {150, 100, 100, 1070.7107, 1929.2893, 499.8},
        {250, 100, 100, 929.2893, 1929.2893, 499.8},    {350, 100, 100, 929.2893, 2070.7107, 499.8},
        {50, 70, 100, 1063.0037, 2063.0037, 545.1990},  {250, 300, 100, 1070.7107, 2070.7107, 499.8},
        {150, 330, 100, 936.9963, 2063.0037, 545.1990},
    };
    for (const auto& c : cases) {
        Aim(c.hz, c.v, c.slope);
        ExpectAt(Measure(), c.east, c.north, c.height);
    }
}

TEST_F(Measuring, CorrectionsAndOffsetsMoveThePoint)
{
    On([] {
        WPI::CorrectionC correction;
        correction.SetRefractionMode(true);
        correction.ModifyCorrectionFlag(0, SDI::WMXCorrectionDataC::CF_AtmosphereFromWeather);
        correction.SetReferenceRadius(6378000);
        correction.SetRefractionCoefficient(0.13);
        correction.SetAtmosphericPPM(20);
        correction.SetHeightReductionPPM(-5);
        correction.SetIndividualPPM(10);
        EXPECT_TRUE(correction.Activate());
        WPI::OffsetC offset;
        offset.SetOffsetRight(0.5);
        offset.SetOffsetLength(2);
        offset.SetOffsetUp(-0.25);
        offset.SetOffsetMode(1);
        EXPECT_TRUE(offset.Activate());
    });
    Open(0, 0, 100, 1.6F);
    // 1000 m with +25 ppm = 1000.025; 80 gon: X = 309.024718, Y = 951.080293
    // horizontal Y - (1 - k/2)/R·X·Y = 951.037206, height X + (1 - k)/(2R)·Y² = 309.086411
    Aim(100, 80, 1000);
    ExpectAt(Measure(), 953.0372, -0.5, 100 + 1.6 + 309.0864 - 1.7 - 0.25);
    // The offsets were for one point.
    ExpectAt(Measure(), 951.0372, 0, 100 + 1.6 + 309.0864 - 1.7);
}

TEST_F(Measuring, AFailedDistanceIsReportedAndNeverStored)
{
    struct CaseT {
        const char* setting;
        double value;
        double before;
        const wchar_t* message;
    };
    const CaseT cases[] = {
        {"bDistValid", 0, 1, L"time ran out"},           {"fSignal", 2, 65, L"signal is too weak"},
        {"fSignal", 150, 65, L"signal is too strong"},   {"fSlopeDist", 5000, 100, L"out of range"},
        {"fInclineLength", 0.01, 1e-5, L"out of level"}, {"bConnected", 0, 1, L"connection"},
    };
    Open();
    Aim(50, 100, 100);
    for (const auto& c : cases) {
        Set(c.setting, c.value);
        Wait();
        HostC::Press({GUI::KEY_F1});
        EXPECT_TRUE(HostC::WaitFor([&](const auto& screen) { return screen.modal && screen.Contains(c.message); }))
            << c.setting << ScreenText();
        Set(c.setting, c.before);
        HostC::Press({GUI::KEY_ENTER});
        Wait();
        EXPECT_FALSE(Screen().modal) << ScreenText();
        EXPECT_EQ(Points().size(), 0U) << c.setting;
        On([&] { EXPECT_FALSE(m_poScreen->GetSurveyModel()->GetMeas().IsHorizontalDistValid()) << c.setting; });
    }
    ExpectAt(Measure(), 70.7107, 70.7107, -1.7);
}

TEST_F(Measuring, AFailureDuringTheDistanceStoresNothing)
{
    struct CaseT {
        const char* setting;
        double value;
        double before;
        MeasT::EDMModeT mode;
    };
    const CaseT cases[] = {
        {"bDistValid", 0, 1, MeasT::EM_Standard},       {"fInclineLength", 0.01, 1e-5, MeasT::EM_Standard},
        {"bConnected", 0, 1, MeasT::EM_Standard},       {"bConnected", 0, 1, MeasT::EM_Tracking},
        {"fInclineLength", 0.01, 1e-5, MeasT::EM_Fast}, {"fSignal", 0, 65, MeasT::EM_Average},
    };
    Open();
    Aim(50, 100, 100);
    for (const auto& c : cases) {
        UseMode(c.mode);
        Wait();
        HostC::Press({GUI::KEY_F1});
        Set(c.setting, c.value);
        EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.modal; })) << c.setting;
        Set(c.setting, c.before);
        for (int i = 0; i < 5 && Screen().modal; ++i) {
            HostC::Press({GUI::KEY_ENTER});
            Wait();
        }
        EXPECT_EQ(Points().size(), 0U) << c.setting << ' ' << c.mode << ScreenText();
        On([&] { EXPECT_EQ(m_poScreen->GetSurveyState(), WBL::SS_Ready) << c.setting; });
    }
    UseMode(MeasT::EM_Standard);
    ExpectAt(Measure(), 70.7107, 70.7107, -1.7);
}

TEST_F(Measuring, WithoutLockATrackedPointIsNotStored)
{
    On([] {
        WPI::PrismSearchConfigC search;
        search.SetLossOfLockSearchKind(WPI::PrismSearchConfigC::SK_None);
        search.SetLossOfLockPredictionDuration(0);
        EXPECT_TRUE(search.Activate());
        WPI::MeasConfigC config;
        EXPECT_TRUE(config.Get() && config.SetEDMMode(MeasT::EM_Tracking) && config.SetQTKMode(MeasT::AM_Lock));
        EXPECT_TRUE(config.Activate());
    });
    Open();
    Aim(0, 100, 100);
    HostC::Press({GUI::KEY_F2});
    for (int i = 0; i < 4; ++i)
        Wait();
    On([] { ASSERT_TRUE(WPI::Sensor()->IsTrackTarget()); });
    Set("bDistValid", 0);
    for (int i = 0; i < 2; ++i)
        Wait();
    HostC::Press({GUI::KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"not locked")) << ScreenText();
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(Points().size(), 0U);
    Set("bDistValid", 1);
    On([] { WPI::PrismSearchConfigC().Activate(); });
}

TEST_F(Measuring, TwoFacesAreAveragedAndTheTelescopeTurnsBack)
{
    Open();
    Aim(50, 90, 100);
    Wait();
    HostC::Press({GUI::KEY_F4});
    ASSERT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"other face"); }));
    // Aimed a little beside, and the instrument has a collimation error: 250.01, 310.02
    Aim(250.01, 310.02, 100.002);
    Wait();
    HostC::Press({GUI::KEY_ENTER});
    const auto point = WaitForPoint(1);
    // Hz 50.005, V 89.99; horizontal 98.7674, height 15.6591
    ExpectAt(point, 69.8446, 69.8336, 15.6591 - 1.7);
    EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return !screen.modal; }));
    On([] { EXPECT_EQ(WBL::MeasurementC::GetFace(), MeasT::FK_Face1); });
}

TEST_F(Measuring, FacesOfTwoTargetsAreRefused)
{
    Open();
    Aim(50, 90, 100);
    Wait();
    HostC::Press({GUI::KEY_F4});
    ASSERT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"other face"); }));
    Aim(250, 310, 101);
    Wait();
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"differ by more"); }));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(Points().empty());
}

TEST_F(Measuring, RefusesToStoreWhenTheTelescopeMovedSinceAll)
{
    Open();
    for (const double moved : {-0.0032, 0.0032}) {
        Aim(0, 100, 100);
        Wait();
        HostC::Press({GUI::KEY_F1});
        Aim(moved, 100, 100);
        EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"has moved"); })) << ScreenText();
        HostC::Press({GUI::KEY_ENTER});
        EXPECT_TRUE(Points().empty());
    }
    Aim(0, 100, 100);
    Wait();
    HostC::Press({GUI::KEY_F1});
    Aim(-0.0028, 100, 100);
    WaitForPoint(1);
}

TEST_F(Measuring, TracksUntilStopped)
{
    UseMode(MeasT::EM_Tracking);
    Open();
    Aim(0, 100, 100);
    HostC::Press({GUI::KEY_F2});
    Wait();
    Aim(0, 100, 110);
    Wait();
    Wait();
    On([&] {
        EXPECT_EQ(m_poScreen->GetSurveyState(), WBL::SS_Continuous);
        EXPECT_NEAR(m_poScreen->GetSurveyModel()->GetMeas().GetSlopeDistance(), 110, 1e-6);
    });
    HostC::Press({GUI::KEY_F3});
    ExpectAt(WaitForPoint(1), 0, 110, -1.7);
    HostC::Press({GUI::KEY_F2});
    On([&] {
        EXPECT_EQ(m_poScreen->GetSurveyState(), WBL::SS_Ready);
        EXPECT_FALSE(WPI::Sensor()->IsDistanceMeasurementRunning());
    });
}

TEST_F(Measuring, AStoppedAverageKeepsItsDistances)
{
    UseMode(MeasT::EM_Average);
    Open();
    Aim(0, 100, 100);
    HostC::Press({GUI::KEY_F2});
    for (int i = 0; i < 4; ++i)
        Wait();
    On([&] { EXPECT_EQ(m_poScreen->GetSurveyState(), WBL::SS_Averaging); });
    HostC::Press({GUI::KEY_F2});
    Wait();
    On([&] {
        EXPECT_EQ(m_poScreen->GetSurveyState(), WBL::SS_Ready);
        const auto& meas = m_poScreen->GetSurveyModel()->GetMeas();
        EXPECT_TRUE(meas.IsHorizontalDistValid());
        EXPECT_GE(meas.GetAveragedDistCount(), 2);
    });
}

TEST_F(Measuring, EscPutsBackWhatTheScreenChanged)
{
    Open();
    const auto change = [this](float height, bool temporary) {
        On([=, this] {
            auto* const model = m_poScreen->GetSurveyModel();
            auto config = model->GetConfig();
            config.SetReflectorHeight(height, MeasT::DS_Entered);
            model->SetConfig(config, temporary, true);
        });
    };
    const auto inForce = [this] {
        WPI::MeasConfigC config;
        On([&] { config.Get(); });
        return config.GetReflectorHeight();
    };
    change(1.8F, true);
    change(1.9F, true);
    EXPECT_FLOAT_EQ(inForce(), 1.9F);
    HostC::Press({GUI::KEY_ESC});
    EXPECT_FLOAT_EQ(inForce(), 1.7F);
    Open();
    change(1.8F, true);
    change(2.0F, false);
    HostC::Press({GUI::KEY_ESC});
    EXPECT_FLOAT_EQ(inForce(), 2.0F);
}

TEST_F(Measuring, ASearchWithoutPrismIsRepeatedOnRequest)
{
    On([] {
        WPI::MeasConfigC config;
        EXPECT_TRUE(config.Get() && config.SetQTKMode(MeasT::AM_On) && config.Activate());
    });
    Open();
    Aim(0, 100, 100);
    Set("bDistValid", 0);
    Wait();
    HostC::Press({GUI::KEY_F1});
    const auto hasAsked = [](const auto& screen) { return screen.Contains(L"Search again?"); };
    ASSERT_TRUE(HostC::WaitFor(hasAsked, 10000)) << ScreenText();
    HostC::Press({GUI::KEY_F5});
    ASSERT_TRUE(HostC::WaitFor(hasAsked, 10000));
    Set("bDistValid", 1);
    HostC::Press({GUI::KEY_F5});
    ExpectAt(WaitForPoint(1), 0, 100, -1.7);
}

TEST_F(Measuring, TrackingGoesOnWhenTheLostPrismIsFound)
{
    On([] {
        WPI::PrismSearchConfigC search;
        search.SetLossOfLockPredictionDuration(1);
        EXPECT_TRUE(search.Activate());
        WPI::MeasConfigC config;
        EXPECT_TRUE(config.Get() && config.SetEDMMode(MeasT::EM_Tracking) && config.SetQTKMode(MeasT::AM_Lock));
        EXPECT_TRUE(config.Activate());
    });
    Open();
    Aim(0, 100, 100);
    const auto waitForState = [this](WBL::SurveyStateT state) {
        for (int i = 0; i < 100; ++i) {
            auto now = WBL::SS_Inactive;
            On([&] { now = m_poScreen->GetSurveyState(); });
            if (now == state)
                return true;
            Wait();
        }
        return false;
    };
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(waitForState(WBL::SS_Continuous)) << ScreenText();
    Wait();
    On([] { EXPECT_TRUE(WPI::Sensor()->IsTrackTarget()); });

    Set("bDistValid", 0);
    ASSERT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"No prism was found"); }, 10000))
        << ScreenText();
    Set("bDistValid", 1);
    HostC::Press({GUI::KEY_F5});
    EXPECT_TRUE(waitForState(WBL::SS_Continuous)) << ScreenText();
    On([] { EXPECT_TRUE(WPI::Sensor()->IsTrackTarget()); });
}

TEST_F(Measuring, TurnsToADirectionAndKeepsTheAngleThatWasNotGiven)
{
    Open();
    Aim(0, 100, 100);
    unsigned long exitCode = 0;
    OBS::ObserverC done([&](unsigned short, unsigned long code) { exitCode = code; });
    const auto turn = [&](const auto& aim) {
        exitCode = 0;
        GUI::DesktopC::Post([&] {
            auto positioning = std::make_unique<WBL::PositTelescopeControllerC>();
            aim(*positioning);
            done.Attach(positioning->GetSubject());
            GUI::AppMgntC::ShowController(std::move(positioning));
        });
        EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"Instrument turns"); }));
    };
    const auto expectAt = [&](double hz, double v) {
        EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return !screen.modal; }));
        Wait();
        On([&] {
            const auto& meas = m_poScreen->GetSurveyModel()->GetMeas();
            EXPECT_NEAR(meas.GetHorizontalAngle(), hz * GON, 1e-6);
            EXPECT_NEAR(meas.GetVerticalAngle(), v * GON, 1e-6);
        });
    };
    turn([](auto& positioning) { positioning.SetDirection(50 * GON, 80 * GON); });
    expectAt(50, 80);
    EXPECT_EQ(exitCode, 1UL);
    turn([](auto& positioning) { positioning.SetDirectionV(90 * GON); });
    expectAt(50, 90);
    turn([](auto& positioning) { positioning.SetDirection(250 * GON); });
    HostC::Press({GUI::KEY_F1}); // STOP
    expectAt(50, 90);
    EXPECT_EQ(exitCode, 2UL);
}

TEST_F(Measuring, TurningByHandShowsWhatIsLeft)
{
    Open();
    Aim(50, 90, 100);
    Wait();
    GUI::DesktopC::Post(
        [] { GUI::AppMgntC::ShowController(std::make_unique<WBL::ChangeFaceControllerC>(true, false, true)); });
    ASSERT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.title == L"Telescope Positioning"; }));
    Wait();
    Aim(249, 310, 100);
    EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"-1.0000"); })) << ScreenText();
    HostC::Press({GUI::KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"0.5gon")) << ScreenText();
    HostC::Press({GUI::KEY_ENTER});
    Aim(250.1, 310, 100);
    Wait();
    HostC::Press({GUI::KEY_F4});
    EXPECT_EQ(Screen().title, L"Points") << ScreenText();
}

TEST_F(Measuring, AStationElsewhereUnderTheSameIdIsRenamed)
{
    Open(0, 0, 0);
    HostC::Press({GUI::KEY_ESC});
    GUI::DesktopC::Post([] {
        WPI::InstrumentSetupC setup;
        setup.Get();
        setup.SetStationPosition({SDI::CrsC(3, 1, 2), {10, 20, 30}});
        setup.Activate();
        WBL::MeasJobInfoC::Cleanup();
        WBL::MeasJobInfoC::Instance()->Init();
    });
    ASSERT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"must rename"); })) << ScreenText();
    HostC::Press({GUI::KEY_ENTER});
    ASSERT_EQ(Screen().title, L"Rename Station ID");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(Screen().title, L"Rename Station ID");
    HostC::Type(L"ST2");
    HostC::Press({GUI::KEY_ENTER, GUI::KEY_F1});
    On([] {
        WPI::InstrumentSetupC setup;
        setup.Get();
        EXPECT_EQ(setup.GetStationId(), L"ST2");
        const auto record = WBL::MeasJobInfoC::Instance()->GetInstrumentSetup();
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        ASSERT_FALSE(record.IsNull());
        EXPECT_EQ(record->GetStationTechPoint()->GetPosition().GetNorth(), 10);
        setup.SetStationId(L"1");
        setup.Activate();
    });
}

TEST_F(Measuring, AnotherJobGetsItsOwnSetup)
{
    Open(0, 0, 0);
    Aim(0, 100, 100);
    Measure();
    On([] { UseNewJob(L"Second"); });
    On([this] {
        m_poScreen->GetMeasResults()->SetApplication(
            m_poScreen->CreateApplication(L"ApplTest", ODM::DbApplicationC::AD_Survey, 10999, 1));
    });
    Aim(100, 100, 100);
    ExpectAt(Measure(), 100, 0, -1.7);
    On([this] {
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
    Open(0, 0, 0, 1.5F);
    Aim(0, 100, 100);
    Measure();
    const auto heightOf = [](const ODM::DbWMXInstrumentSetupRefC& setup) {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        return setup->GetWMXSetupData().GetInstrumentHeight();
    };
    On([&] {
        const auto before = WBL::MeasJobInfoC::Instance()->GetInstrumentSetup();
        EXPECT_TRUE(WBL::MeasJobUpdateControllerC::UpdateInstrumentHeight(1.6F));
        const auto after = WBL::MeasJobInfoC::Instance()->GetInstrumentSetup();
        EXPECT_FLOAT_EQ(heightOf(before), 1.5F);
        EXPECT_FLOAT_EQ(heightOf(after), 1.6F);
        EXPECT_TRUE(WBL::MeasJobUpdateControllerC::UpdateInstrumentHeight(1.6F));
        EXPECT_EQ(WBL::MeasJobInfoC::Instance()->GetInstrumentSetup(), after);
    });
}

TEST_F(Measuring, ALostPrismIsSoughtWhereTheLastPointWas)
{
    Open(0, 0, 0);
    Aim(100, 90, 100);
    Measure();
    Aim(0, 100, 100);
    GUI::DesktopC::Post([] {
        WPI::PrismSearchConfigC search;
        search.SetLossOfLockSearchKind(WPI::PrismSearchConfigC::SK_LastPoint);
        search.Activate();
        WBL::MeasErrorHandlerC().HandleLossOfLockError();
    });
    ASSERT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.Contains(L"searches there"); }, 10000))
        << ScreenText();
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return !screen.modal; }, 10000)) << ScreenText();
    Wait();
    On([this] {
        const auto& meas = m_poScreen->GetSurveyModel()->GetMeas();
        EXPECT_NEAR(meas.GetHorizontalAngle(), 100 * GON, 1e-6);
        EXPECT_NEAR(meas.GetVerticalAngle(), 90 * GON, 1e-6);
        WPI::PrismSearchConfigC().Activate();
    });
}
} // namespace
