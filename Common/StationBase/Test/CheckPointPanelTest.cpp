#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Registry.h"
#include "Common/StationBase/Config/ConfigDistMeas.h"
#include "Common/StationBase/Config/RemoteControlMode.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/Panels/CheckPointModel.h"
#include "Common/StationBase/SetupAppl/SetupHelper.h"
#include "Common/StationBase/Test/TestJob.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbMeasurement.h"
#include "NimboCore/Sensor/Config.h"
#include "Registry/Commands.h"
#include "Screenkit/Locks.h"

#include <numbers>

namespace {
using namespace GUI;
using MeasT = SDI::WMXMeasDataC;
constexpr double GON = std::numbers::pi / 200;

// Station at the origin. "East" lies 100 m to the east and 1 m higher, "North" 50 m to the north; "Bench" has only the
// height 1 m.
class CheckPointPanel : public TestStationC {
protected:
    void SetUp() override
    {
        RemoveTestJobs();
        SwitchOn();
        On([] {
            MakeTestJob(L"Checks");
            AddPoint(L"Bench", {SDI::LOCAL_HEIGHT, {0, 0, 1}});
            AddPoint(L"North", {SDI::LOCAL_GRID, {50, 0, 0}});
            AddPoint(L"East", {SDI::LOCAL_GRID, {0, 100, 1}});
        });
        Aim(0, 100, 50);
    }

    static void AddPoint(const StringC& name, SDI::PositionC position)
    {
        position.SetCoordinateClass(SDI::PositionC::CC_Control);
        ODM::DbTransactionC transaction;
        transaction.Begin(true, false);
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        ODM::DbAbstractPointRefC id = ODM::DbAbstractPointC::CreateAbstractPoint(job);
        id->SetPointId(name);
        ODM::DbTechnicalPointRefC point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        point->SetAbstractPoint(id);
        point->SetPosition(position);
        transaction.Commit();
    }

    static void Aim(double hz, double v, double slope)
    {
        auto& settings = BSS::UTI::RegistryC::Instance();
        settings.SetDouble("Settings", "fHzAngle", hz * GON);
        settings.SetDouble("Settings", "fVAngle", v * GON);
        settings.SetDouble("Settings", "fSlopeDist", slope);
    }

    static bool Shows(const StringC& text)
    {
        return HostC::WaitFor([&](const auto& screen) { return screen.Contains(text); }, 20000);
    }

    static bool ShowsKey(short key, const StringC& label)
    {
        return HostC::WaitFor([&](const auto& screen) { return screen.keys[key] == label; }, 20000);
    }

    void Open()
    {
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::CheckRecordedPoint); });
        ASSERT_TRUE(ShowsKey(0, L"STORE"));
    }

    // The warning about a point without coordinates is confirmed on the way.
    static void Choose(const StringC& point)
    {
        for (int i = 0; i < 5 && !Screen().Contains(point); ++i) {
            HostC::Press({KEY_RIGHT});
            if (Screen().modal)
                HostC::Press({KEY_ENTER});
        }
        ASSERT_TRUE(Screen().Contains(point));
    }

    void UseDistanceMode(MeasT::EDMModeT mode)
    {
        On([=] {
            WPI::MeasConfigC config;
            config.Get();
            config.SetAveragedDistCountMax(999);
            EXPECT_TRUE(config.SetEDMMode(mode) && config.Activate());
        });
    }

    // One value of every check in the job
    std::vector<double> Stored(const char* key)
    {
        std::vector<double> values;
        On([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(true, false);
            auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
            for (auto application : ODM::DbApplicationExtentC(job).SetupIterator()) {
                if (application->GetApplType() != 10180)
                    continue;
                WBL::DbCheckRecPointApplResultsAccessorC results;
                results.AttachApplResult(&*application);
                ODM::DbVariantC value;
                EXPECT_TRUE(results.GetVariant(key, value));
                values.push_back(value.GetDoubleVal());
            }
        });
        return values;
    }
};

TEST_F(CheckPointPanel, BeforeTheFirstSetupItComparesOnlyWithAPointThatTheUserChooses)
{
    Open();
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Point ID"), L"<None>");
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"ΔAzimuth"), L"");
    Choose(L"East");
    EXPECT_TRUE(Shows(L"100.0000 g"));
}

TEST_F(CheckPointPanel, WithoutASetupItBeginsWithTheNewestPointOnceThatIsMeasuredFromThere)
{
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    Press({KEY_F1}, L"Survey: Checks");
    Press({KEY_F1}, L"Point 2 stored");
    Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
    Open();
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Point ID"), L"2");
    EXPECT_TRUE(Shows(L"0.0000 g"));
}

TEST_F(CheckPointPanel, FollowsItsPointWhenThatIsEditedInTheList)
{
    Open();
    Choose(L"North");
    Press({KEY_F2}, L"0.000 m");
    Press({KEY_ENTER}, L"Points (4)");
    Press({KEY_F3}, L"Northing");
    Press({KEY_DOWN, KEY_DOWN});
    Enter(L"50.25");
    Press({KEY_F1}, L"Points (4)");
    Press({KEY_F1});
    ASSERT_TRUE(ShowsKey(0, L"STORE"));
    Expect(L"0.250 m");
}

TEST_F(CheckPointPanel, GoesOnFromWhatHasBeenCorrectedInAProgramAbove)
{
    Open();
    Choose(L"North");
    Press({KEY_F2}, L"0.000 m");
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    On([] {
        ODM::DbTransactionC transaction;
        transaction.Begin(true, false);
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        const auto north = ODM::DbTechnicalPointExtentC(job).Select(ODM::DbTechPointIdFilterC(L"North")).GetElement();
        north->SetPosition({SDI::LOCAL_GRID, {50.25, 0, 0}});
        transaction.Commit();
    });
    Press({KEY_ESC}, L"0.250 m");
    Aim(1, 100, 50);
    Expect(L"-1.0000 g");
}

// The newest direction to it was measured elsewhere.
TEST_F(CheckPointPanel, ATowerIsSeenWhereItWasSeenFromThisStation)
{
    On([] {
        ODM::DbTransactionC transaction;
        transaction.Begin(true, false);
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        const auto addPoint = [job](const StringC& id) {
            const ODM::DbTechnicalPointRefC point(ODM::DbTechnicalPointC::CreateTechnicalPoint(job));
            point->SetAbstractPoint(ABL::DBCommonFunctionsC::OpenAbstractPoint(id, job));
            return point;
        };
        for (const auto& [station, hz] : {std::pair{WBL::GetSetupInForce().GetStationId(), 30}, {StringC(L"Far"), 70}})
        {
            const ODM::DbWMXInstrumentSetupRefC setup(ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(job));
            setup->SetStationTechPoint(addPoint(station));
            MeasT sight;
            sight.SetHorizontalAngle(hz * GON);
            sight.SetVerticalAngle(100 * GON);
            const ODM::DbWMXMeasurementRefC measurement(ODM::DbWMXMeasurementC::CreateWMXMeasurement(job));
            measurement->SetWMXMeasData(sight);
            measurement->SetWMXInstrumentSetup(setup);
            measurement->SetResultTechPoint(addPoint(L"Tower"));
        }
        transaction.Commit();
    });
    Open();
    Choose(L"Tower");
    Expect(L"30.0000 g");
    Press({KEY_SHIFT, KEY_F4});
    EXPECT_TRUE(HostC::WaitFor(
        [](const auto&) {
            return std::abs(BSS::UTI::RegistryC::Instance().GetDouble("Settings", "fHzAngle", 0) - 30 * GON) < 1e-6;
        },
        20000));
}

// 2 m beyond the reflector and 0.5 m to its right
TEST_F(CheckPointPanel, APointMayLieBesideItsReflector)
{
    On([] {
        WPI::OffsetC offset;
        offset.SetOffsetMode(0);
        offset.SetOffsetLength(2);
        offset.SetOffsetRight(0.5);
        EXPECT_TRUE(offset.Activate());
    });
    Open();
    Choose(L"North");
    Aim(0, 100, 48);
    HostC::Press({KEY_F2});
    ASSERT_TRUE(Shows(L"-0.002 m"));
    HostC::Press({KEY_F1});
    ASSERT_EQ(Stored("_DeltaHDist").size(), 1U);
    EXPECT_NEAR(Stored("_DeltaHDist")[0], 50 - std::hypot(50, 0.5), 0.0003);
    EXPECT_NEAR(Stored("_DeltaAz")[0], -std::atan(0.01), 0.0002 * GON);
}

TEST_F(CheckPointPanel, StoresTheDifferencesAndRemembersThePoint)
{
    Open();
    Choose(L"North");
    Aim(0.01, 100, 50.02);
    HostC::Press({KEY_F2});
    ASSERT_TRUE(Shows(L"-0.020 m"));
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"Main Menu");
    ASSERT_EQ(Stored("_DeltaHDist").size(), 1U);
    EXPECT_NEAR(Stored("_DeltaHDist")[0], -0.02, 0.0003);
    EXPECT_NEAR(Stored("_DeltaAz")[0], -0.01 * GON, 0.0002 * GON);
    EXPECT_NEAR(Stored("_MeasSlopeDist")[0], 50.02, 0.0003);

    Open();
    Choose(L"East");
    HostC::Press({KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"North"));
    HostC::Press({KEY_F1});
    EXPECT_EQ(Stored("_MeasSlopeDist").at(1), -1);
}

TEST_F(CheckPointPanel, WhatIsStoredAtOnceHasTheDistanceThatIsStillRunning)
{
    Open();
    Choose(L"North");
    Aim(0, 100, 50.02);
    Press({KEY_F2, KEY_F1}, L"Main Menu");
    EXPECT_NEAR(Stored("_MeasSlopeDist").at(0), 50.02, 0.0003);
}

TEST_F(CheckPointPanel, ABenchMarkIsCheckedInHeightOnly)
{
    Open();
    Choose(L"Bench");
    for (const auto& keys : {std::initializer_list<unsigned short>{KEY_F3}, {KEY_SHIFT, KEY_F4}}) {
        HostC::Press(keys);
        EXPECT_TRUE(Screen().Contains(L"cannot be used"));
        HostC::Press({KEY_ENTER});
    }
    Aim(0, 100, 10);
    HostC::Press({KEY_F2});
    EXPECT_TRUE(Shows(L"1.000 m"));
}

TEST_F(CheckPointPanel, OrientsTheInstrumentToThePointWhichIsThenTheFirstToBeChecked)
{
    Aim(130, 99.3634, 100.005);
    Open();
    Choose(L"East");
    ASSERT_TRUE(Shows(L"-30.0000"));
    HostC::Press({KEY_F3});
    EXPECT_NE(Screen().title, L"Check Recorded Pt/Backsight Pt");
    HostC::Press({KEY_F1});
    ASSERT_TRUE(Shows(L"has been set"));
    HostC::Press({KEY_ENTER});
    ASSERT_TRUE(Shows(L"Main Menu"));
    EXPECT_NEAR(Stored("_DeltaAz").at(0), -30 * GON, 0.0002 * GON);

    // The backsight is measured with the settings of the setup, any other point with those of the survey
    On([] {
        using SettingsT = WBL::ConfigDistMeasModelC;
        WPI::MeasConfigC config;
        EXPECT_TRUE(config.Get() && SettingsT::StoreSettings(SettingsT::ST_Survey, config) &&
                    SettingsT::StoreSettings(SettingsT::ST_Setup, config));
    });
    Open();
    EXPECT_TRUE(Screen().Contains(L"East"));
    EXPECT_TRUE(Shows(L"0.0000 g"));
    On([] { EXPECT_TRUE(WBL::SetupHelperC().IsSetupEDMConfigActivated()); });
    HostC::Press({KEY_ESC});
    On([] { EXPECT_FALSE(WBL::SetupHelperC().IsSetupEDMConfigActivated()); });
}

TEST_F(CheckPointPanel, OrientsToNoPointWithoutADirection)
{
    On([] {
        AddPoint(L"Mast", {});
        AddPoint(L"Above", {SDI::LOCAL_GRID, {0, 0, 5}});
    });
    Open();
    for (const auto* const point : {L"Mast", L"Above"}) {
        Choose(point);
        HostC::Press({KEY_F3});
        ASSERT_TRUE(Shows(L"cannot be used here")) << point;
        HostC::Press({KEY_ENTER});
    }
    EXPECT_TRUE(Stored("_DeltaAz").empty());
}

TEST_F(CheckPointPanel, ItsAzimuthTypedIntoThePositioningPanelAimsAtThePoint)
{
    const auto read = [](const StringC& label) {
        EXPECT_TRUE(Shows(label)) << Failure().message();
        const auto text = TestScreen::ValueOf(Screen(), label);
        return text.ends_with(L" g") ? text.substr(0, text.size() - 2) : text;
    };
    for (const auto format :
         {ConfigC::NorthAzimuth, ConfigC::NorthAnticlockwise, ConfigC::SouthAzimuth, ConfigC::Bearing}) {
        for (const bool isFace2 : {false, true}) {
            SCOPED_TRACE(testing::Message() << "format " << format << ", face " << 1 + isFace2);
            On([=] { ConfigC::Instance()->SetFormatAngleHoriz(format); });
            Aim(isFace2 ? 230 : 30, isFace2 ? 310 : 90, 50);
            Open();
            Choose(L"East");
            while (!Screen().Contains(L"Calculated Az"))
                HostC::Press({KEY_F5});
            const auto azimuth = read(L"Calculated Az");
            HostC::Press({KEY_ESC});

            On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::PositionHzV); });
            ASSERT_TRUE(Shows(isFace2 ? L"310.0000 g" : L"90.0000 g"));
            Enter(azimuth);
            HostC::Press({KEY_F1});
            ASSERT_TRUE(Shows(L"Main Menu"));
            const auto& settings = BSS::UTI::RegistryC::Instance();
            EXPECT_NEAR(settings.GetDouble("Settings", "fHzAngle", 0), (isFace2 ? 300 : 100) * GON, 1e-6);
            EXPECT_NEAR(settings.GetDouble("Settings", "fVAngle", 0), (isFace2 ? 310 : 90) * GON, 1e-6);
        }
    }
}

TEST_F(CheckPointPanel, OffersNoSetupWhileAnotherApplicationMakesOne)
{
    const LockSetupCmdExecuteC lock;
    Open();
    EXPECT_EQ(Screen().keys[2], L"");
}

TEST_F(CheckPointPanel, WorkedFromThePoleTheTelescopeComesBack)
{
    On([] { EXPECT_TRUE(WBL::SetTLKMode({true, 1})); });
    Aim(80, 100, 50);
    Open();
    Choose(L"East");
    ASSERT_TRUE(Shows(L"20.0000 g"));
    HostC::Press({KEY_SHIFT, KEY_F4});
    ASSERT_TRUE(HostC::WaitFor(
        [](const auto& screen) { return !screen.modal && screen.Contains(L"0.0000 g") && !screen.Contains(L"20.0"); },
        20000));
    HostC::Press({KEY_F1});
    ASSERT_TRUE(Shows(L"Main Menu"));
    EXPECT_NEAR(BSS::UTI::RegistryC::Instance().GetDouble("Settings", "fHzAngle", 0), 80 * GON, 0.0002 * GON);
}

TEST_F(CheckPointPanel, ARunningDistanceIsStoppedOrTested)
{
    UseDistanceMode(MeasT::EM_Tracking);
    Open();
    HostC::Press({KEY_F2});
    ASSERT_TRUE(ShowsKey(0, L"STOP"));
    EXPECT_EQ(Screen().keys[11], L"");
    HostC::Press({KEY_ESC});
    ASSERT_TRUE(ShowsKey(0, L"STORE"));

    UseDistanceMode(MeasT::EM_Average);
    HostC::Press({KEY_F2});
    ASSERT_TRUE(ShowsKey(1, L"CLEAR"));
    HostC::Press({KEY_F5});
    ASSERT_TRUE(Shows(L"65.0%"));
    HostC::Press({KEY_F1});
    EXPECT_TRUE(ShowsKey(0, L"STORE"));
    EXPECT_TRUE(Screen().Contains(L"Reflector Ht"));
}
} // namespace
