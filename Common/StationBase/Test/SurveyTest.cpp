#include "Appframe/AppSystemInfo.h"
#include "Appframe/CommandFactory.h"
#include "Appframe/ControllerFactory.h"
#include "Appframe/JobHelper.h"
#include "Appframe/OpenJob.h"
#include "Appframe/SurveyModel.h"
#include "Baselink/Registry.h"
#include "Common/StationBase/MeasCtrl/SurveyResults.h"
#include "Common/StationBase/SurveyAppl/SurveyConfig.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"
#include "NimboCore/Wpi/Config.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"

#include <filesystem>
#include <numbers>

namespace {
using GUI::HostC;
using MeasT = SDI::WMXMeasDataC;
constexpr double GON = std::numbers::pi / 200;

// The survey application on a new job, station at the origin, pole of 1.5 m
class Survey : public TestStationC {
protected:
    void SetUp() override
    {
        constexpr auto Memory = ABL::AppSystemInfoC::DEV_Internal;
        Set("bDistValid", 1);
        Set("bConnected", 1);
        Set("fSignal", 65);
        Set("fInclineLength", 1e-5);
        std::filesystem::remove_all(ABL::AppSystemInfoC::GetDatabasePath(Memory, 0));
        SwitchOn();
        On([] {
            ODM::DbConnectionC connection;
            ABL::ConnectToJobs(connection, Memory);
            ODM::DbDatabaseInfoC job;
            job.SetJobName(L"Survey");
            connection.CreateDatabase(job);
            EXPECT_TRUE(ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, Memory));
            WPI::MeasConfigC config;
            config.SetReflectorHeight(1.5F, MeasT::DS_Entered);
            config.Activate();
            WPI::OffsetC().Activate();
            WPI::CorrectionC correction;
            correction.SetRefractionMode(false);
            correction.Activate();
            WPI::InstrumentSetupC setup;
            setup.Get();
            setup.SetStationPosition({SDI::CrsC(3, 1, 2), {0, 0, 0}});
            setup.SetInstrumentHeight(1.5F);
            setup.Activate();
        });
        Aim(0, 100, 100);
    }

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

    static bool Expect(const StringC& text, long ms = 8000)
    {
        return HostC::WaitFor([&](const auto& screen) { return screen.Contains(text); }, ms);
    }

    static bool ExpectTitle(const StringC& title)
    {
        return HostC::WaitFor([&](const auto& screen) { return screen.title == title; }, 8000);
    }

    static std::string ScreenText()
    {
        const auto screen = Screen();
        StringC text = screen.title + L" | " + screen.message;
        for (const auto& item : screen.texts)
            text += L" | " + item.text;
        return UTL::ToUtf8(text);
    }

    // By way of the begin panel
    void OpenSurvey()
    {
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(10000); });
        HostC::Press({GUI::KEY_F1});
        ASSERT_TRUE(ExpectTitle(L"Survey: Survey")) << ScreenText();
    }

    struct PointT {
        StringC id;
        SDI::PositionC position;
        ODM::DbGenericResultC result;
    };
    std::vector<PointT> Points()
    {
        std::vector<PointT> points;
        On([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
            for (const auto& meas : ODM::DbWMXMeasurementExtentC(job).SetupIterator()) {
                const auto point = meas->GetResultTechPoint();
                const auto* const result = meas->GetMeasurementResult();
                points.push_back({point->GetAbstractPoint()->GetPointId(), point->GetPosition(),
                                  result ? *result : ODM::DbGenericResultC()});
            }
        });
        return points;
    }
};

void ExpectAt(const SDI::PositionC& point, double east, double north, double height)
{
    EXPECT_NEAR(point.GetEast(), east, 0.0001);
    EXPECT_NEAR(point.GetNorth(), north, 0.0001);
    EXPECT_NEAR(point.GetHeight(), height, 0.0001);
}

// What a caller of the survey screen has when it closes
struct OutcomeT {
    long code = 0;
    bool hasPoint = false;
    SDI::PositionC position;
};

class CallerC : public GUI::ControllerC {
public:
    explicit CallerC(OutcomeT& outcome) : m_oOutcome(outcome)
    {
        auto survey = ABL::ControllerFactoryContainerC::CreateController(114);
        m_poModel = survey->GetModelAs<ABL::SurveyModelC>();
        m_poModel->SetSurveyModifier(ABL::SurveyModelC::SM_SinglePoint);
        m_poModel->SetSurveyExitFunctionKeyOnF4({5541}, EC_KEY_CONT);
        AddController(1, std::move(survey), true);
    }

    void OnActiveControllerClosed(long, long code) override
    {
        m_oOutcome = {code, !m_poModel->GetPointRef().IsNull(), m_poModel->GetPosition()};
    }

private:
    OutcomeT& m_oOutcome;
    ABL::SurveyModelC* m_poModel;
};

TEST_F(Survey, OthersMeasureOnePointWithIt)
{
    OutcomeT outcome;
    On([&] { GUI::AppMgntC::ShowController(std::make_unique<CallerC>(outcome)); });
    ASSERT_TRUE(ExpectTitle(L"Survey: Survey")) << ScreenText();
    EXPECT_EQ(Screen().keys[3], L"DONE");
    EXPECT_EQ(Screen().keys[4], L"") << "SETAZ belongs to the survey application";
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(ExpectTitle(L"Main Menu")) << ScreenText();
    EXPECT_EQ(outcome.code, GUI::FunctionKeyI::EC_KEY_CONT);
    EXPECT_TRUE(outcome.hasPoint);
    ExpectAt(outcome.position, 0, 100, 0);
}

TEST_F(Survey, OffsetsTypedOnTheScreenMoveThePoint)
{
    OpenSurvey();
    HostC::Press({GUI::KEY_F6});
    ASSERT_TRUE(Expect(L"Offset Cross"));
    HostC::Press({GUI::KEY_DOWN, GUI::KEY_DOWN});
    HostC::Type(L"2.5");
    HostC::Press({GUI::KEY_ENTER, GUI::KEY_DOWN, GUI::KEY_DOWN, GUI::KEY_DOWN, GUI::KEY_RIGHT});
    EXPECT_TRUE(Expect(L"Reset after REC")) << ScreenText();
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Expect(L"stored")) << ScreenText();
    ASSERT_EQ(Points().size(), 1U);
    ExpectAt(Points()[0].position, 2.5, 100, 0);
    On([] {
        WPI::OffsetC offset;
        offset.Get();
        EXPECT_EQ(offset.GetOffsetRight(), 0);
    });
}

TEST_F(Survey, ARemotePointStandsAboveItsBase)
{
    On([] {
        WBL::SurveyConfigControllerC settings;
        settings.GetModelAs<WBL::SurveyConfigModelC>()->SetRemoteHeightAvailable(true);
        EXPECT_TRUE(settings.StoreConfigData());
    });
    OpenSurvey();
    EXPECT_FALSE(Screen().keyEnabled[3]) << "REMOT needs the distance of the base point";
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Expect(L"100.000 m")) << ScreenText();
    HostC::Press({GUI::KEY_F4});
    ASSERT_TRUE(ExpectTitle(L"Survey Remote Point")) << ScreenText();

    // 100 m away and 50 gon up: 100 m above the telescope, which stands 1.5 m above the ground
    Aim(0, 50, 100);
    ASSERT_TRUE(Expect(L"101.500 m")) << ScreenText();
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Expect(L"stored"));
    Aim(1, 50, 100);
    ASSERT_TRUE(Expect(L"1.0000 g"));
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Expect(L"1.571 m off the base point")) << ScreenText();
    HostC::Press({GUI::KEY_F4, GUI::KEY_F4});

    ASSERT_TRUE(ExpectTitle(L"Survey: Survey")) << ScreenText();
    const auto points = Points();
    ASSERT_EQ(points.size(), 2U);
    ExpectAt(points[0].position, 0, 100, 0);
    ExpectAt(points[1].position, 0, 100, 101.5);
    auto result = points[1].result;
    const WBL::RemoteHeightMeasResultsAccessorC remote(&result);
    EXPECT_NEAR(remote.GetDeltaHtBaseRemote(), 101.5, 1e-4);
    EXPECT_EQ(remote.GetBasePtId(), points[0].id);
}

TEST_F(Survey, PointsAreRecordedWhileThePrismMovesAndGoOnWhenItWasLost)
{
    On([] {
        WPI::PrismSearchConfigC search;
        search.SetLossOfLockPredictionDuration(1);
        EXPECT_TRUE(search.Activate());
    });
    OpenSurvey();
    HostC::Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6});
    ASSERT_TRUE(Expect(L"AUTO1")) << ScreenText();
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Expect(L"AUTO2")) << ScreenText();
    Aim(0, 100, 101);
    std::this_thread::sleep_for(std::chrono::seconds(1));
    EXPECT_TRUE(Expect(L"AUTO2")) << "moved by less than the distance between points";
    Aim(0, 100, 105);
    ASSERT_TRUE(Expect(L"AUTO3")) << ScreenText();

    Set("bDistValid", 0);
    ASSERT_TRUE(Expect(L"No prism was found", 15000)) << ScreenText();
    Aim(0, 100, 110);
    Set("bDistValid", 1);
    HostC::Press({GUI::KEY_F5});
    ASSERT_TRUE(Expect(L"AUTO4", 15000)) << ScreenText();
    HostC::Press({GUI::KEY_F1});

    const auto points = Points();
    ASSERT_EQ(points.size(), 3U);
    ExpectAt(points[2].position, 0, 110, 0);
    ExpectAt(points[0].position, 0, 100, 0);
    ExpectAt(points[1].position, 0, 105, 0);
}
} // namespace
