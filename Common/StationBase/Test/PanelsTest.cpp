#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Registry.h"
#include "Common/StationBase/Panels/CheckPointModel.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbTransaction.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Registry/Commands.h"

#include <filesystem>
#include <numbers>

namespace {
using GUI::HostC;
constexpr double GON = std::numbers::pi / 200;

class Panels : public TestStationC {
protected:
    void Open(unsigned long command)
    {
        On([=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); });
    }

    static bool Shows(const StringC& text)
    {
        return HostC::WaitFor([&](const auto& screen) { return screen.Contains(text); }, 20000);
    }

    static void SetTarget(const char* name, double value)
    {
        BSS::UTI::RegistryC::Instance().SetDouble("Settings", name, value);
    }

    static double GetTarget(const char* name) { return BSS::UTI::RegistryC::Instance().GetDouble("Settings", name, 0); }

    static int GetLight(TMC::LightT light)
    {
        return NMN::NimboSystemAccessorC::getNimboStatusController()->getLightMode(light);
    }

    void SetLight(TMC::LightT light, TMC::LightModeT mode)
    {
        On([=] { NMN::NimboSystemAccessorC::getNimboSystemController()->setLightMode(light, mode); });
    }

    static unsigned short GetIntensity()
    {
        NCF::LightsConfigC lights;
        EXPECT_EQ(lights.get(), CPI::RC_OK);
        return lights.m_unLaserPlummet;
    }
};

TEST_F(Panels, TheLaserPointerIsOffWhileTheTelescopeMoves)
{
    SwitchOn();
    SetLight(TMC::LIGHT_LASER_POINTER, TMC::LM_ON);
    Open(CMD::MoveByJoystick);
    EXPECT_EQ(GetLight(TMC::LIGHT_GUIDE), 1);
    HostC::Press({GUI::KEY_LEFT});
    EXPECT_EQ(GetLight(TMC::LIGHT_LASER_POINTER), 0);
    EXPECT_TRUE(Screen().Contains(L"slow"));
    HostC::Press({GUI::KEY_LEFT, GUI::KEY_LEFT, GUI::KEY_LEFT});
    EXPECT_TRUE(Screen().Contains(L"fast"));
    HostC::Press({GUI::KEY_UP});
    EXPECT_EQ(GetLight(TMC::LIGHT_LASER_POINTER), 1);
    HostC::Press({GUI::KEY_UP});
    EXPECT_TRUE(Screen().Contains(L"slow"));

    // Under another program it stands still
    Open(CMD::ReflectorManagement);
    EXPECT_EQ(GetLight(TMC::LIGHT_LASER_POINTER), 1);
    HostC::Press({GUI::KEY_ESC, GUI::KEY_UP});
    EXPECT_EQ(GetLight(TMC::LIGHT_LASER_POINTER), 0);

    // Left while it moves
    HostC::Press({GUI::KEY_SHIFT, GUI::KEY_F6});
    EXPECT_EQ(GetLight(TMC::LIGHT_LASER_POINTER), 1);
    EXPECT_EQ(GetLight(TMC::LIGHT_GUIDE), 0);
    SetLight(TMC::LIGHT_LASER_POINTER, TMC::LM_OFF);
}

TEST_F(Panels, TheTelescopeTurnsWhereTheJoystickPointsInBothFaces)
{
    SwitchOn();
    const auto leaves = [](const StringC& angle) {
        return HostC::WaitFor([&](const auto& screen) { return !screen.Contains(angle); }, 20000);
    };
    for (const int from : {100, 300}) {
        SetTarget("fHzAngle", 50 * GON); // the azimuth is 50 or 250 gon
        SetTarget("fVAngle", from * GON);
        Open(CMD::MoveByJoystick);
        const auto level = std::to_wstring(from) + L" g";
        ASSERT_TRUE(Shows(L"50 g") && Shows(level));
        HostC::Press({GUI::KEY_LEFT});
        EXPECT_TRUE(leaves(L"50 g"));
        HostC::Press({GUI::KEY_UP, GUI::KEY_UP}); // the first one stops it
        EXPECT_TRUE(leaves(level));
        HostC::Press({GUI::KEY_ESC});
        EXPECT_LT(GetTarget("fHzAngle"), 49.6 * GON);
        EXPECT_GT(std::cos(GetTarget("fVAngle")), 0.4 * GON);
    }
}

TEST_F(Panels, TheCompassReadsATapAndKeepsTheFace)
{
    SwitchOn();
    SetTarget("fHzAngle", 290 * GON);
    SetTarget("fVAngle", 310 * GON);
    Open(CMD::OrientWithCompass);
    ASSERT_TRUE(Shows(L"99°"));
    EXPECT_TRUE(Screen().Contains(L"-9°"));
    const auto screen = Screen();
    const auto east = std::ranges::find(screen.texts, L"90", &GUI::ScreenStateT::ItemT::text);
    ASSERT_NE(east, screen.texts.end());
    for (const bool isDown : {true, false})
        HostC::Touch(east->rect.left, static_cast<short>((east->rect.top + east->rect.bottom + 1) / 2), isDown);
    ASSERT_TRUE(HostC::WaitFor([](const auto& now) { return !now.Contains(L"99°"); }));
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"Main Menu"));
    EXPECT_NEAR(GetTarget("fHzAngle"), 300 * GON, 3 * GON);
    EXPECT_NEAR(GetTarget("fVAngle"), 310 * GON, 0.001 * GON);
}

TEST_F(Panels, AFailedSearchLeavesThePanelOpen)
{
    SwitchOn();
    On([] {
        WPI::MeasConfigC config;
        EXPECT_TRUE(config.Get() && config.SetQTKMode(SDI::WMXMeasDataC::AM_On) && config.Activate());
    });
    BSS::UTI::RegistryC::Instance().SetDword("Settings", "bDistValid", 0);
    Open(CMD::MoveByJoystick);
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.keys[4] == L"RETRY"; }, 30000));
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(Screen().title, L"Move by Joystick");
    EXPECT_EQ(GetLight(TMC::LIGHT_GUIDE), 1);

    BSS::UTI::RegistryC::Instance().SetDword("Settings", "bDistValid", 1);
    HostC::Press({GUI::KEY_F1});
    EXPECT_TRUE(Shows(L"Main Menu"));
    EXPECT_EQ(GetLight(TMC::LIGHT_GUIDE), 0);
}

TEST_F(Panels, LevelAndSignalFollowTheSensor)
{
    SwitchOn();
    Open(CMD::LevelAndPlummet);
    SetTarget("fInclineLength", 0.04 * GON);
    SetTarget("fInclineCross", -0.02 * GON);
    EXPECT_TRUE(Shows(L"0.0400 g"));
    EXPECT_TRUE(Shows(L"-0.0200 g"));
    HostC::SaveScreenshot("tilted.png");
    HostC::Press({GUI::KEY_F1});

    Open(CMD::EdmTest);
    EXPECT_TRUE(Shows(L"65.0%"));
    SetTarget("fSignal", 12.5);
    EXPECT_TRUE(Shows(L"12.5%"));
    HostC::Press({GUI::KEY_RIGHT, GUI::KEY_F1});
    Open(CMD::EdmTest);
    EXPECT_TRUE(Screen().Contains(L"On")) << "the tone";
}

TEST_F(Panels, SwitchedOffTheyLeaveLightsAndTelescopeAtRest)
{
    SwitchOn();
    const auto intensity = GetIntensity();
    Open(CMD::LevelAndPlummet);
    HostC::Press({GUI::KEY_F6, GUI::KEY_DOWN, GUI::KEY_RIGHT});
    Open(CMD::MoveByJoystick);
    HostC::Press({GUI::KEY_LEFT});
    WBL::StopSystem();
    EXPECT_EQ(AwaitOff(), 0);
    const double stopped = GetTarget("fHzAngle");

    SwitchOn();
    EXPECT_EQ(GetIntensity(), intensity);
    EXPECT_EQ(GetLight(TMC::LIGHT_LASER_PLUMMET), 0);
    EXPECT_EQ(GetLight(TMC::LIGHT_GUIDE), 0);
    Open(CMD::EdmTest);
    EXPECT_TRUE(Shows(L"65.0%"));
    EXPECT_EQ(GetTarget("fHzAngle"), stopped);
}

TEST_F(Panels, TheInstrumentCanBeSwitchedOffWhileTheTelescopeTurns)
{
    SwitchOn();
    Open(CMD::PositionHzV);
    ASSERT_TRUE(Shows(L"100.0000 g"));
    HostC::Type(L"199");
    HostC::Press({GUI::KEY_F1});
    WBL::StopSystem();
    EXPECT_EQ(AwaitOff(), 0);
}

TEST_F(Panels, AnAzimuthTypedBeforeTheFirstAnglesIsTurnedTo)
{
    SwitchOn();
    On([] {
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::PositionHzV);
        for (const unsigned short key : std::initializer_list<unsigned short>{'3', '0', GUI::KEY_F1}) {
            HostC::Key(key, true); // in the queue before any measurement
            HostC::Key(key, false);
        }
    });
    EXPECT_TRUE(HostC::WaitFor(
        [](const auto& screen) {
            return screen.title == L"Main Menu" && std::abs(GetTarget("fHzAngle") - 30 * GON) < 1e-5;
        },
        20000));
    EXPECT_NEAR(GetTarget("fVAngle"), 100 * GON, 1e-5);
}

TEST_F(Panels, TheLaserPlummetKeepsItsIntensityOnlyWithCont)
{
    SwitchOn();
    const auto before = GetIntensity();
    for (const bool isKept : {false, true}) {
        Open(CMD::LevelAndPlummet);
        EXPECT_EQ(GetLight(TMC::LIGHT_LASER_PLUMMET), 1);
        HostC::Press({GUI::KEY_F6, GUI::KEY_DOWN, GUI::KEY_RIGHT});
        EXPECT_EQ(GetIntensity(), before + 1);
        HostC::Press(isKept ? std::initializer_list<unsigned short>{GUI::KEY_F1}
                            : std::initializer_list<unsigned short>{GUI::KEY_SHIFT, GUI::KEY_F6});
        EXPECT_EQ(GetIntensity(), before + isKept);
        EXPECT_EQ(GetLight(TMC::LIGHT_LASER_PLUMMET), 0);
    }
}

TEST_F(Panels, EveryOneEndsWithTheInstrument)
{
    for (const unsigned long command : {3, 4, 11, 21, 25, 404, 405, 414}) {
        SwitchOn();
        Open(command);
        ASSERT_NE(Screen().title, L"Main Menu") << command;
        HostC::Press({GUI::KEY_RIGHT});
        WBL::StopSystem();
        EXPECT_EQ(AwaitOff(), 0) << command;
    }
}

TEST_F(Panels, WithoutAJobNoCheckIsStored)
{
    SwitchOn();
    Open(CMD::CheckRecordedPoint);
    HostC::Press({GUI::KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"cannot be used"));
}

// Station at E 1000, N 2000, H 400; the point lies 40 m to the east, 30 m to the north and 2 m higher.
class CheckedPoint : public Panels {
protected:
    using ModelT = WBL::CheckPointPanelModelC;

    void SetUp() override
    {
        constexpr auto Memory = ABL::AppSystemInfoC::DEV_Internal;
        std::filesystem::remove_all(ABL::AppSystemInfoC::GetDatabasePath(Memory, 0));
        SwitchOn();
        On([this] {
            ODM::DbConnectionC connection;
            ABL::ConnectToJobs(connection, Memory);
            ODM::DbDatabaseInfoC job;
            job.SetJobName(L"Checks");
            connection.CreateDatabase(job);
            EXPECT_TRUE(ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, Memory));
            WPI::InstrumentSetupC setup;
            setup.SetStationPosition({SDI::LOCAL_GRID, {2000, 1000, 400}});
            m_oModel->SetSetup(setup);
        });
    }

    void TearDown() override
    {
        On([this] { m_oModel = {}; });
    }

    void Load(const SDI::PositionC& position)
    {
        On([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(true, false);
            auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
            ODM::DbAbstractPointRefC id = ODM::DbAbstractPointC::CreateAbstractPoint(job);
            id->SetPointId(L"P1");
            ODM::DbTechnicalPointRefC point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(id);
            point->SetPosition(position);
            transaction.Commit();
            m_oModel->LoadPoint(point);
        });
    }

    void Measure(double azimuth, double horizDist, double height)
    {
        WPI::MeasDataC meas;
        meas.SetHorizontalAngle(azimuth);
        meas.SetHorizontalDistance(horizDist);
        meas.ModifyMeasurementStatus(WPI::MeasDataC::MS_HorizontalAngle | WPI::MeasDataC::MS_HorizontalDistance, 0);
        m_oModel->SetMeas(meas);
        m_oModel->SetPosition({SDI::LOCAL_GRID, {0, 0, height}});
    }

    UTL::RefPtrC<ModelT> m_oModel{new ModelT};
};

TEST_F(CheckedPoint, IsComparedWithTheMeasurement)
{
    Load({SDI::LOCAL_GRID, {2030, 1040, 402}});
    const auto& calculated = m_oModel->GetCalculated();
    EXPECT_NEAR(calculated.azimuth.value_or(0), std::atan2(40, 30), 1e-12);
    EXPECT_NEAR(calculated.horizDist.value_or(0), 50, 1e-9);
    EXPECT_NEAR(calculated.heightDiff.value_or(0), 2, 1e-9);
    EXPECT_FALSE(m_oModel->GetDifferences().azimuth);

    Measure(std::atan2(40, 30) - 0.01 * GON, 49.98, 402.03);
    const auto differences = m_oModel->GetDifferences();
    EXPECT_NEAR(differences.azimuth.value_or(0), 0.01 * GON, 1e-12);
    EXPECT_NEAR(differences.horizDist.value_or(0), 0.02, 1e-9);
    EXPECT_NEAR(differences.heightDiff.value_or(0), -0.03, 1e-9);
}

TEST_F(CheckedPoint, DifferencesDoNotJumpAtNorth)
{
    Load({SDI::LOCAL_GRID, {2100, 1000, 400}});
    Measure(399.9 * GON, 100, 400);
    EXPECT_NEAR(m_oModel->GetDifferences().azimuth.value_or(0), 0.1 * GON, 1e-12);
}

TEST_F(CheckedPoint, WithoutHeightHasNoHeightDifference)
{
    Load({SDI::LOCAL_GRID_2D, {2030, 1040, 0}});
    Measure(1, 50, 402);
    EXPECT_TRUE(m_oModel->GetDifferences().horizDist);
    EXPECT_FALSE(m_oModel->GetDifferences().heightDiff);
    EXPECT_FALSE(m_oModel->GetCalculated().heightDiff);
}
} // namespace
