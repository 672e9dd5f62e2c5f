#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Applications/WMX/Stakeout/Config.h"
#include "Applications/WMX/Stakeout/StakeoutModel.h"
#include "Baselink/Hardware.h"
#include "Baselink/Resources.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/Test/TestCodes.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbJob.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Screenkit/Application.h"

#include <gmock/gmock.h>

extern "C" unsigned long Start10005(int, int);

namespace {
using namespace GUI;
using namespace STO;
using ABL::AppSystemInfoC;
using testing::ElementsAre;
using testing::IsEmpty;
using WishesT = ABL::DataExchangeC;

// The station at the origin, its circle's zero at 30 gon; A lies 50 m east of it, B 40 m south, C 30 m west.
class Stakeout : public TestMeasuringC {
protected:
    Stakeout() { m_iPace = 10; }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        SetStation(0, 0, 0, 1.5F, 30);
        AddPoint(L"A", 50, 0, 2);
        AddPoint(L"B", 0, -40, -1);
        AddPoint(L"C", -30, 0, NAN);
    }

    static void Configure(const SettingsT& settings)
    {
        Do([&] {
            const auto config = UTL::MakeRef<ConfigModelC>();
            config->LoadConfigData();
            static_cast<SettingsT&>(*config) = settings;
            EXPECT_TRUE(config->StoreConfigData());
        });
    }

    // As another application does
    void Call(const std::function<void(WishesT&)>& wish = {}, const StringC& expected = L"Stakeout")
    {
        m_lCode = 0;
        On([=, this] {
            auto screen = ABL::ControllerFactoryContainerC::CreateController(CTR::Stakeout);
            m_poModel = screen->GetModelAs<StakeoutModelC>();
            if (wish)
                wish(*m_poModel);
            m_oObserver.emplace([this](unsigned short, unsigned long code) {
                m_bStored = false;
                m_poModel->GetValue("StkPntStored", m_bStored);
                m_lCode = static_cast<long>(code);
            });
            auto application = std::make_unique<SingleControllerAppC>();
            application->SetController(std::move(screen));
            m_oObserver->Attach(application->GetOnApplicationClosedSubject());
            AppMgntC::SetActiveApp(std::move(application));
        });
        Expect(expected);
    }

    void ExpectClosed(long code, bool isStored)
    {
        EXPECT_TRUE(Until([this] { return m_lCode != 0; }));
        EXPECT_EQ(m_lCode, code);
        EXPECT_EQ(m_bStored, isStored);
    }

    void TearDown() override
    {
        Do([this] {
            m_oObserver.reset();
            m_poModel = nullptr;
        });
    }

    static void Give(WishesT& wishes, const StringC& id)
    {
        for (const char* const flag : {"ManStake", "StkPos", "StoreClose"})
            wishes.SetValue(flag, true);
        wishes.SetString("ManPtID", id);
        wishes.SetValue("StkPosE", 12.0);
        wishes.SetValue("StkPosN", 16.0);
        wishes.SetValue("StkPosH", 1.0);
        wishes.SetValue("StkPosSysK", 3);
        wishes.SetValue("StkPosHtK", 2);
    }

    static void ExpectLine(const StringC& label, const StringC& value)
    {
        Await([&](const auto& screen) { return TestScreen::ValueOf(screen, label).starts_with(value); },
              label + L": " + value);
    }

    static void MeasureAt(double east, double north, double height, bool isFace2 = false)
    {
        AimAt(east, north, height, isFace2);
        HostC::Press({KEY_F2});
    }

    static void ExpectTelescope(double hz, double v)
    {
        EXPECT_TRUE(Until([=] {
            WPI::MeasDataC meas;
            WPI::Sensor()->GetMeasurementRunning(WPI::Sensor()->GetMeasHandleLast(), meas);
            return std::abs(meas.GetHorizontalAngle() / GON - hz) < 0.0001 &&
                   std::abs(meas.GetVerticalAngle() / GON - v) < 0.0001;
        }));
        Expect(L"Point");
    }

    static ODM::DbDatabaseC* Job() { return AppSystemInfoC::GetMeasJobDatabase(false); }

    static std::vector<StringC> Ids(ODM::CoordClassMaskT coordinateClass)
    {
        return Do([=] {
            std::vector<StringC> ids;
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            for (const auto& point :
                 ODM::DbTechnicalPointExtentC(Job()).Select(ODM::DbTechPointCoordinateClassFilterC(coordinateClass)))
                ids.push_back(point->GetAbstractPoint()->GetPointId());
            return ids;
        });
    }

    static std::vector<ODM::DbGenericResultC> Records()
    {
        return Do([] {
            std::vector<ODM::DbGenericResultC> records;
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            for (const auto& result : ODM::DbPointResultExtentC(Job()).SetupIterator()) {
                ODM::DbPointResultC copy(*result);
                auto* const record = copy.GetGenericResult("StakeOutPointResult");
                if (DbStakeoutResultAccessorC(record).StakePtId.Exists())
                    records.push_back(*record);
            }
            return records;
        });
    }

    UTL::RefPtrC<StakeoutModelC> m_poModel;
    std::optional<OBS::ObserverC> m_oObserver;
    long m_lCode = 0;
    bool m_bStored = false;
};

// The one at the reflector, facing A from the station's side, has south on the right.
TEST_F(Stakeout, WordsAndArrowsSayWhereTheReflectorMustGo)
{
    const struct {
        OrientationT orientation;
        const wchar_t *toEast, *eastArrow, *toSouth, *southArrow, *toWest, *toNorth;
    } cases[] = {{OrientationT::FromStation, L"Forward", L"↑", L"Right", L"→", L"Back", L"Left"},
                 {OrientationT::ToStation, L"Back", L"↓", L"Left", L"←", L"Forward", L"Right"},
                 {OrientationT::North, L"East", L"→", L"South", L"↓", L"West", L"North"},
                 {OrientationT::South, L"East", L"←", L"South", L"↑", L"West", L"North"}};
    const auto expectWay = [](const StringC& word, const StringC& value, const StringC& arrow) {
        ExpectLine(word, value);
        EXPECT_THAT(
            TestScreen::ValueOf(Screen(), word),
            testing::ResultOf([&](const StringC& text) { return text.find(arrow); }, testing::Ne(StringC::npos)));
    };
    for (const auto& way : cases) {
        Configure({.m_eOrientation = way.orientation, .m_eVisualGuides = VisualGuidesT::ArrowsAndGraphics});
        Call();
        MeasureAt(49.9, 0.05, 1.8);
        expectWay(way.toEast, L"0.100", way.eastArrow);
        expectWay(way.toSouth, L"0.050", way.southArrow);
        expectWay(L"Fill", L"0.200", L"▲");
        HostC::SaveScreenshot("stake-" + std::to_string(static_cast<int>(way.orientation)) + ".png");
        MeasureAt(50.12, -0.07, 2.3, true);
        ExpectLine(way.toWest, L"0.120");
        ExpectLine(way.toNorth, L"0.070");
        expectWay(L"Cut", L"0.300", L"▼");
        Press({KEY_ESC});
        ExpectClosed(2, false);
    }
}

TEST_F(Stakeout, BeginsBesideTheStationAndStaysWithRunningIds)
{
    AddPoint(L"0ST", 0, 0, 0);
    Change<WPI::InstrumentSetupC>([](auto& setup) { setup.SetStationId(L"0ST"); });
    AddPoint(L"1", 0, 0, 0);
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            const auto leftWithoutSetup = ABL::DBCommonFunctionsC::GetMain(L"1", Job());
            auto position = leftWithoutSetup->GetPosition();
            position.SetCoordinateClass(SDI::PositionC::CC_Reference);
            leftWithoutSetup->SetPosition(position);
            return true;
        });
    });
    On([] { Start10005(0, 0); });
    Press({KEY_F1}, L"Store ID");
    ExpectLine(L"Point", L"A");
    ExpectLine(L"Store ID", L"A");
    Press({KEY_SHIFT, KEY_F5}, L"Run ID");
    Press({KEY_RIGHT});
    ExpectLine(L"Point", L"B");
    EXPECT_TRUE(Screen().Contains(L"Run ID"));
    Press({KEY_SHIFT, KEY_F5});
    ExpectLine(L"Store ID", L"B");
    Press({KEY_RIGHT});
    ExpectLine(L"Store ID", L"C");
}

TEST_F(Stakeout, APointThatIsRenamedAboveIsStakedUnderItsNewName)
{
    Call();
    Press({KEY_RIGHT});
    ExpectLine(L"Point", L"B");
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement); });
    Expect(L"Data: ");
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            ABL::DBCommonFunctionsC::GetMain(L"B", Job())->GetAbstractPoint()->SetPointId(L"PEG");
            return true;
        });
    });
    Press({KEY_ESC});
    ExpectLine(L"Point", L"PEG");
    ExpectLine(L"Store ID", L"PEG");
    MeasureAt(0, -40, -1);
    ExpectLine(L"Forward", L"0.000");
    Press({KEY_F3});
    EXPECT_EQ(WaitForPoint(1).id, L"PEG");
}

TEST_F(Stakeout, AnIdIsTypedIntoTheTouchedLineAlsoWithQuickCodes)
{
    AddPoint(L"107", 0, 25, 0);
    Do([] { UseQuickCode(L"10", L"POLE", ODM::DbCodeDescriptorC::IU_PointCode); });
    Call();
    HostC::Press({KEY_DOWN});
    TestScreen::Tap(L"Point");
    HostC::Type(L"107");
    Press({KEY_ENTER});
    ExpectLine(L"Store ID", L"107");
    EXPECT_TRUE(Points().empty());
}

TEST_F(Stakeout, QuitLeavesWithAnUnknownIdTyped)
{
    Call();
    HostC::Type(L"ZZ");
    Press({KEY_F2}, L"There is no point ZZ");
    Press({KEY_SHIFT, KEY_F6});
    ExpectClosed(3, false);
}

// WGS 84 coordinates cannot be staked without a coordinate system.
TEST_F(Stakeout, AMessageAboutTheFirstPointLeavesThePageInUse)
{
    SDI::PositionC position(SDI::WGS84_GEODETIC, {0.8, 0.17, 450});
    position.SetCoordinateClass(SDI::PositionC::CC_Control);
    Do([&] {
        ABL::TransactionManagerC::RunWrite([&] {
            ABL::WriteNewPoint(Job(), L"9W", position);
            return true;
        });
    });
    On([] { Start10005(0, 0); });
    Press({KEY_F1}, L"cannot be converted");
    Press({KEY_ENTER});
    Press({KEY_RIGHT});
    ExpectLine(L"Point", L"A");
}

TEST_F(Stakeout, StoresThePointWithItsDifferencesAndGoesOn)
{
    Configure({.m_dHtOffset = 0.5, .m_eStorePtIdMethod = StorePtIdT::Suffix, .m_strIndivPrefix = L"s"});
    Do([] {
        const auto job = *AppSystemInfoC::GetMeasJobDbInfo();
        AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_DataJob, job, AppSystemInfoC::DEV_Internal);
        Start10005(0, 0);
    });
    Expect(L"Stakeout Begin");
    HostC::SaveScreenshot("stake-begin.png");
    Press({KEY_F1});
    ExpectLine(L"Store ID", L"As");
    AimAt(49.98, 0.03, 2.04, true);
    const auto point = Measure();
    EXPECT_EQ(point.id, L"As");
    ExpectAt(point, 49.98, 0.03, 2.04);
    EXPECT_EQ(point.position.GetCoordinateSourcePos(), SDI::PositionC::CS_Stakeout);
    ExpectLine(L"Point", L"B");
    ExpectLine(L"Store ID", L"Bs");

    auto records = Records();
    ASSERT_EQ(records.size(), 1U);
    const DbStakeoutResultAccessorC record(&records[0]);
    EXPECT_EQ(record.StakePtId.Get(), L"A");
    EXPECT_EQ(record.CutFill.Get(), "Fill");
    EXPECT_NEAR(record.DesignHeight, 2.5, 0.0001);
    EXPECT_NEAR(record.DeltaHt, 0.46, 0.0001);
    EXPECT_NEAR(record.DeltaEasting, 0.02, 0.0001);
    EXPECT_NEAR(record.DeltaNorthing, -0.03, 0.0001);
    EXPECT_NEAR(record.DeltaCross, 0.03, 0.0001);
    EXPECT_NEAR(record.DeltaHz / GON, 0.03821, 0.0001);

    // C has no height.
    AimAt(0, -40, -0.5);
    Measure();
    ExpectLine(L"Point", L"C");
    MeasureAt(-29.75, 0, 0);
    ExpectLine(L"Forward", L"0.250");
    ExpectLine(L"Fill", L"-----");
    Press({KEY_F3});
    EXPECT_EQ(WaitForPoint(3).id, L"Cs");
    records = Records();
    EXPECT_FALSE(DbStakeoutResultAccessorC(&records.at(2)).DeltaHt.Exists());
    Press({KEY_ESC}, L"Stakeout Begin");
}

// The pole is carried from A to B.
TEST_F(Stakeout, WhileAPrismIsFollowedNothingTurnsTheTelescopeAway)
{
    Configure({.m_eAutoPos = AutoPosT::HzAndV});
    UseMode(MeasT::EM_Fast, MeasT::AM_Lock);
    Place("prism Pole 70 98 50");
    Call();
    ExpectLine(L"Point", L"A");
    ExpectTelescope(70, 200 / std::numbers::pi * std::atan2(50, 0.5));
    EXPECT_EQ(Measure().id, L"A");
    ExpectLine(L"Point", L"B");
    ASSERT_TRUE(Until([] { return WPI::Sensor()->IsTrackTarget(); }));
    Place("prism Pole 169.5 101 40");
    ExpectTelescope(169.5, 101);
    HostC::Press({KEY_F1});
    EXPECT_EQ(WaitForPoint(2).id, L"B");
    ExpectLine(L"Point", L"C");
    ExpectTelescope(169.5, 101);

    // The key still asks.
    Press({KEY_SHIFT, KEY_F3}, L"No positioning possible when locked");
    Press({KEY_F4});
}

TEST_F(Stakeout, WhatIsTypedWhileAllMeasuresIsTheIdOfTheNextPoint)
{
    AddPoint(L"D", 20, 20, 1);
    Call();
    Press({KEY_DOWN});
    AimAt(50, 0, 2);
    PressAhead({KEY_F1, L'P', L'7', KEY_ENTER});
    EXPECT_EQ(WaitForPoint(1).id, L"A");
    ExpectLine(L"Point", L"B");
    ExpectLine(L"Store ID", L"P7");

    // RUN, and back to the points' own
    AimAt(0, -40, -1);
    PressAhead({KEY_F1, KEY_SHIFT, KEY_F5});
    EXPECT_EQ(WaitForPoint(2).id, L"P7");
    ExpectLine(L"Point", L"C");
    ExpectLine(L"Run ID", L"2"); // after the station
    AimAt(-30, 0, 0);
    PressAhead({KEY_F1, KEY_SHIFT, KEY_F5});
    EXPECT_EQ(WaitForPoint(3).id, L"2");
    ExpectLine(L"Point", L"D");
    ExpectLine(L"Store ID", L"D");
}

TEST_F(Stakeout, APointDeletedInItsListGivesWayToNone)
{
    Call();
    ExpectLine(L"Point", L"A");
    Press({KEY_ENTER}, L"Select Point");
    Press({KEY_DOWN, KEY_ESC});
    ExpectLine(L"Point", L"A");
    Press({KEY_ENTER}, L"Select Point");
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            ABL::DBCommonFunctionsC::GetMain(L"A", Job()).DeleteObject();
            return true;
        });
    });
    Press({KEY_ESC});
    ExpectLine(L"Point", L"<None>");
    Press({KEY_F3}, L"Choose");
}

TEST_F(Stakeout, AsksBeyondALimitAndTellsItsCallerWhatWasDone)
{
    Configure({.m_ePosCheck = YesNoT::Yes, .m_eHtCheck = YesNoT::Yes, .m_dPosLimit = 0.02, .m_dHtLimit = 0.1});
    const auto miss = [this](const StringC& id, double east, double height) {
        Call([=](WishesT& wishes) { Give(wishes, id); });
        AimAt(east, 16, height);
        Press({KEY_F1}, L"Difference Limit Exceeded");
    };
    miss(L"G1", 12.03, 1);
    ExpectLine(L"2D Difference", L"0.030 m !");
    HostC::SaveScreenshot("stake-check.png");
    Press({KEY_F1}, L"Stakeout");
    EXPECT_THAT(Points(), IsEmpty());
    AimAt(12.01, 16, 1.09);
    Press({KEY_F1});
    ExpectClosed(1003, true);

    miss(L"G2", 12, 1.11);
    ExpectLine(L"Cut", L"0.110 m !");
    Press({KEY_F4});
    ExpectClosed(1002, false);

    // What is stored is what was checked, wherever the telescope points by then.
    miss(L"G3", 12.5, 1);
    AimAt(-5, 5, 0);
    Press({KEY_F3});
    ExpectClosed(1001, true);
    ExpectAt(Points().back(), 12.5, 16, 1);

    Call([](WishesT& wishes) { Give(wishes, L"G4"); });
    MeasureAt(12, 16, 0.99);
    ExpectLine(L"Fill", L"0.010");
    Press({KEY_F3});
    ExpectClosed(1004, true);
    EXPECT_THAT(Ids(ODM::CCF_Measured), ElementsAre(L"G1", L"G3", L"G4"));
    EXPECT_THAT(Ids(ODM::CCF_Control), ElementsAre(L"A", L"B", L"C", L"G1", L"G3", L"G4"));
}

TEST_F(Stakeout, StoresOfAGivenPointWhatItsCallerWants)
{
    Configure({.m_eStorePtIdMethod = StorePtIdT::Prefix, .m_strIndivPrefix = L"x"});
    Call([](WishesT& wishes) { Give(wishes, L"A"); });
    AimAt(12, 16, 1);
    Press({KEY_F1}, L"exist");
    Press({KEY_ESC}, L"Stakeout");
    Press({KEY_SHIFT, KEY_F6});
    ExpectClosed(3, false);

    Call([](WishesT& wishes) {
        Give(wishes, L"G");
        wishes.SetValue("IndivPrefix", true);
        wishes.SetValue("ManStore", false);
        wishes.SetValue("NoResStore", true);
    });
    Press({KEY_F1});
    ExpectClosed(1003, false);
    EXPECT_THAT(Ids(ODM::CCF_Measured), ElementsAre(L"xG"));
    EXPECT_THAT(Ids(ODM::CCF_Control), ElementsAre(L"A", L"B", L"C"));
    EXPECT_THAT(Records(), IsEmpty());
}

TEST_F(Stakeout, APegDoesNotMoveTheComputedPointOfItsId)
{
    const auto write = [] {
        SDI::PositionC computed(SDI::LOCAL_GRID, {16, 12, 1});
        computed.SetCoordinateClass(SDI::PositionC::CC_Measured);
        return ABL::TransactionManagerC::RunWrite([&] { return !ABL::WriteNewPoint(Job(), L"D", computed).IsNull(); });
    };
    EXPECT_TRUE(Do(write));
    Call([](WishesT& wishes) {
        Give(wishes, L"D");
        wishes.SetValue("ManStore", false);
    });
    AimAt(12.01, 16, 1);
    Press({KEY_F1});
    ExpectClosed(1003, true);
    EXPECT_EQ(Ids(ODM::CCF_Measured).size(), 2U);
    EXPECT_THAT(Ids(ODM::CCF_Average), IsEmpty());
    SDI::PositionC place;
    Do([&] { return ABL::DBCommonFunctionsC::GetPosition(ABL::DBCommonFunctionsC::GetMain(L"D", Job()), place); });
    EXPECT_DOUBLE_EQ(place.GetEast(), 12);
}

// With and without averaging: pegs have a mean of their own.
TEST_F(Stakeout, ASurveyedPointStaysWhereItIsWhenItIsSetOut)
{
    for (const bool averages : {true, false}) {
        const StringC id = averages ? L"S1" : L"S2";
        EXPECT_TRUE(Do([&] {
            return ABL::TransactionManagerC::RunWrite([&] {
                using J = ODM::DbJobC;
                SDI::PositionC surveyed(SDI::LOCAL_GRID, {16, 12, 1});
                surveyed.SetCoordinateClass(SDI::PositionC::CC_Measured);
                Job()->GetJobObject()->SetAveragingMode(averages ? J::AV_Average : J::AV_Off);
                return !ABL::WriteNewPoint(Job(), id, surveyed).IsNull();
            });
        }));
        for (const double east : {12.04, 12.02}) {
            Call([&](WishesT& wishes) {
                wishes.SetString("PtSelect", id);
                wishes.SetValue("StoreClose", true);
            });
            ExpectLine(L"Point", id);
            AimAt(east, 16, 1);
            Press({KEY_F1});
            ExpectClosed(1003, true);
            SDI::PositionC place;
            Do([&] {
                return ABL::DBCommonFunctionsC::GetPosition(ABL::DBCommonFunctionsC::GetMain(id, Job()), place);
            });
            EXPECT_DOUBLE_EQ(place.GetEast(), 12);
        }
    }
    EXPECT_THAT(Ids(ODM::CCF_Average), ElementsAre(L"S1"));
}

TEST_F(Stakeout, AGivenPointMayHaveNoHeight)
{
    Call([](WishesT& wishes) {
        Give(wishes, L"G");
        wishes.SetValue("StkPosH", NAN);
    });
    MeasureAt(9, 12, 3);
    ExpectLine(L"Forward", L"5.000");
    ExpectLine(L"Fill", L"-----");
}

// B lies at 170 gon on the circle, 2.5 m below the telescope and 40 m away: 103.97370 gon.
TEST_F(Stakeout, OnlyLeadsToAPointWhenItsCallerSaysSo)
{
    Call(
        [](WishesT& wishes) {
            wishes.SetString("MainTitle", L"Find Target");
            wishes.SetString("PtSelect", L"B");
            wishes.SetValue("StakeMode", 0);
            wishes.SetValue("AutoPos", 0);
            for (const char* const flag :
                 {"PtOutFld", "F1Cont", "F4Posit", "HideFK3", "HideFK5", "HideSHFK2", "HideSHFK4"})
                wishes.SetValue(flag, true);
        },
        L"Find Target");
    ExpectTelescope(170, 100);
    EXPECT_THAT(Screen().keys, ElementsAre(L"CONT", L"DIST", L"", L"POSIT", L"", L"PAGE", L"HELP", L"", L"POS2D", L"",
                                           testing::_, L"QUIT"));
    Press({KEY_F4});
    ExpectTelescope(170, 103.97370);
    AimAt(-1, -40, 0);
    ExpectLine(L"ΔHz", L"-1.5912");
    ExpectLine(L"ΔDist", L"-----");
    Press({KEY_F1});
    ExpectClosed(1, false);

    // Its wishes are not the user's settings.
    Call();
    ExpectLine(L"Forward", L"-----");
}

// With a pole of 2 m the prism over A is 2.5 m above the telescope: 96.81955 gon.
TEST_F(Stakeout, TurnsToEachPointInTheFaceItIsIn)
{
    Configure({.m_eAutoPos = AutoPosT::HzAndV});
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(2, MeasT::DS_Entered); });
    AddPoint(L"D", 0, 0, 0);
    Aim(200, 300, 10);
    Call();
    ExpectTelescope(270, 303.18045);
    Press({KEY_RIGHT});
    ExpectTelescope(370, 299.20427);
    Press({KEY_RIGHT});
    ExpectTelescope(70, 299.20427);
    Press({KEY_RIGHT});
    ExpectLine(L"Point", L"D");
    Press({KEY_SHIFT, KEY_F3}, L"at the station");
}

TEST_F(Stakeout, TrackingGoesOnThroughTheCheckAndToTheNextPoint)
{
    AddPoint(L"AXIS_NORTH_10017", 0, 30, 0);
    Configure({.m_ePosCheck = YesNoT::Yes});
    UseMode(MeasT::EM_Tracking);
    Call();
    MeasureAt(49, 0, 2);
    ExpectLine(L"Forward", L"1.000");
    Press({KEY_F3}, L"Difference Limit Exceeded");
    AimAt(50.01, 0, 2);
    Press({KEY_F1}, L"Stakeout");
    ExpectLine(L"Back", L"0.010");
    Press({KEY_F3});
    ExpectAt(WaitForPoint(1), 50.01, 0, 2);
    ExpectLine(L"Point", L"AXIS_NORTH_10017");
    ExpectLine(L"Left", L"30.000");
    HostC::SaveScreenshot("stake-tracking.png");
}

// To A and, after REC, on to B
TEST_F(Stakeout, TurnsToTheNextPointWhileItTracks)
{
    Configure({.m_eAutoPos = AutoPosT::HzAndV});
    for (const auto mode : {MeasT::EM_Tracking, MeasT::EM_SyncTracking}) {
        UseMode(mode);
        Call();
        MeasureAt(49, 0, 2);
        ExpectLine(L"Forward", L"1.000");
        Press({KEY_F3});
        ExpectLine(L"Point", L"B");
        ExpectTelescope(170, 200 / std::numbers::pi * std::atan2(40, -2.5));
        AimAt(0, -38, -1);
        ExpectLine(L"Forward", L"2.000");
        Press({KEY_ESC, KEY_ESC});
    }
}

TEST_F(Stakeout, TheQuestionAboutALimitFollowsACorrectedPoint)
{
    Configure({.m_ePosCheck = YesNoT::Yes});
    Call();
    MeasureAt(49, 0, 2);
    ExpectLine(L"Forward", L"1.000 m");
    Press({KEY_F3}, L"Difference Limit Exceeded");
    ExpectLine(L"Forward", L"1.000 m !");
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement); });
    Expect(L"Data: ");
    AddPoint(L"A", 49.6, 0, 2);
    Press({KEY_ESC}, L"Difference Limit Exceeded");
    ExpectLine(L"Forward", L"0.600 m !");
    HostC::SaveScreenshot("stake-limit-corrected.png");
    Press({KEY_F3});
    ExpectAt(WaitForPoint(1), 49, 0, 2);
}

TEST_F(Stakeout, BeepsOnlyNearThePoint)
{
    static std::atomic<int> beeps;
    Configure({.m_eBeepNearPt = YesNoT::Yes, .m_dBeepDist = 0.3});
    Call();
    Do([] { RSC::SetBeep(RSC::BEEP_Info, [] { ++beeps; }); });
    MeasureAt(49.69, 0, 2);
    ExpectLine(L"Forward", L"0.310");
    EXPECT_EQ(beeps, 0);
    MeasureAt(49.71, 0, 2);
    ExpectLine(L"Forward", L"0.290");
    EXPECT_TRUE(Until([] { return beeps > 0; }));
}

// The terrain rises by 10 % to the east and ends 60 m from the station.
TEST_F(Stakeout, TakesHeightsFromTheTerrainUnderTheReflectorOrAsTyped)
{
    Do([] {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, AppSystemInfoC::DEV_Internal);
        ODM::DbDatabaseInfoC job;
        job.SetJobName(L"Ground");
        connection.CreateDatabase(job);
        ASSERT_TRUE(AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_DTMJob, job, AppSystemInfoC::DEV_Internal));
        const auto terrain = UTL::MakeRef<GMP::TerrainModelC>();
        terrain->SetTriangles({{0, -60, 0}, {60, 0, 6}, {0, 60, 0}}, {{0, 1, 2}});
        auto* const database = AppSystemInfoC::GetDTMJobDatabase(false);
        ODM::DbTransactionC transaction;
        transaction.Begin(true, false);
        ODM::DbFeatureC::CreateFeature(database)->SetGeometry(terrain);
        transaction.Commit();
    });
    Configure({.m_ePosCheck = YesNoT::Yes, .m_bEditHeight = true, .m_bDtmUse = true});
    Call();
    ExpectLine(L"Design", L"5.000");
    EXPECT_FALSE(Screen().Contains(L"No terrain model"));
    MeasureAt(70, 0, 1);
    Expect(L"No terrain model");
    ExpectLine(L"Fill", L"-----");
    MeasureAt(20, 5, 1.25);
    ExpectLine(L"Fill", L"0.750");
    HostC::SaveScreenshot("stake-terrain.png");
    Press({KEY_DOWN, KEY_DOWN, KEY_DOWN});
    Enter(L"1");
    ExpectLine(L"Cut", L"0.250");
    Press({KEY_F3}, L"Difference Limit"); // the terrain gives the height only: A is 30 m away
    Press({KEY_F3});
    WaitForPoint(1);
    ExpectLine(L"Point", L"B");
}

TEST_F(Stakeout, StakesATypedPointAndSurveysInBetween)
{
    Call();
    Press({KEY_F4}, L"Manual Entry");
    for (const wchar_t* const text : {L"M1", L"3", L"4"}) {
        Enter(text);
        Press({KEY_DOWN});
    }
    HostC::SaveScreenshot("stake-manual.png");
    Press({KEY_F1});
    ExpectLine(L"Point", L"M1");
    Press({KEY_F5}, L"Survey: Site");
    Press({KEY_ESC}, L"Stakeout");
    AimAt(3, 4, 0);
    EXPECT_EQ(Measure().id, L"M1");
    ExpectLine(L"Point", L"A");
    EXPECT_THAT(Ids(ODM::CCF_Control), ElementsAre(L"A", L"B", L"C", L"M1"));
}

TEST_F(Stakeout, ARunningIdIsNotThatOfASideShot)
{
    Call();
    for (const bool isChosenBefore : {true, false}) {
        ExpectLine(L"Store ID", isChosenBefore ? L"A" : L"B");
        if (isChosenBefore)
            Press({KEY_SHIFT, KEY_F5}, L"Run ID");
        Press({KEY_F5}, L"Survey: Site");
        AimAt(5, isChosenBefore ? 5 : 6, 0);
        const auto sideShot = Measure().id;
        Press({KEY_ESC}, L"Stakeout");
        if (!isChosenBefore)
            Press({KEY_SHIFT, KEY_F5}, L"Run ID");
        AimAt(50, isChosenBefore ? 0 : 1, 2);
        EXPECT_NE(Measure().id, sideShot);
        Press({KEY_SHIFT, KEY_F5}, L"Store ID");
    }
}

TEST_F(Stakeout, PicksAPointOnTheMapAndAveragesItsMeasurements)
{
    Call();
    AimAt(50, 0, 2);
    Measure();
    ExpectLine(L"Point", L"B");
    Press({KEY_F6, KEY_F6});
    Await([](const auto& screen) { return std::ranges::count(screen.texts, L"A", &ScreenStateT::ItemT::text) > 0; },
          L"A");
    const auto texts = Screen().texts;
    const auto label = std::ranges::find(texts, L"A", &ScreenStateT::ItemT::text)->rect;
    TestScreen::Tap(short(label.left - 5), short((label.top + label.bottom) / 2));
    Press({KEY_F6});
    ExpectLine(L"Point", L"A");
    AimAt(50.4, 0, 2);
    Press({KEY_F1}, L"Edit Point");
    Press({KEY_ESC}, L"Stakeout");
    ExpectLine(L"Point", L"B");
    EXPECT_EQ(Screen().keys[7], L"AVGE");
}

TEST_F(Stakeout, WithoutAngleUpdateTheDifferencesStayThoseOfTheDistance)
{
    Configure({.m_eAngleUpdate = YesNoT::No});
    Call();
    MeasureAt(50, 0.2, 2);
    ExpectLine(L"Right", L"0.200");
    AimAt(50, -0.3, 2);
    Press({KEY_F6, KEY_F6, KEY_F6});
    ExpectLine(L"Right", L"0.200");
    Press({KEY_F2});
    ExpectLine(L"Left", L"0.300");
}

TEST_F(Stakeout, KeepsItsSettings)
{
    Call();
    Press({KEY_SHIFT, KEY_F2}, L"Configuration");
    Press({KEY_DOWN, KEY_RIGHT}, L"Polar");
    HostC::SaveScreenshot("stake-settings-general.png");
    Press({KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_RIGHT});
    Press({KEY_F6, KEY_RIGHT}, L"Position Check");
    HostC::SaveScreenshot("stake-settings-checks.png");
    Press({KEY_F6}, L"Heights from");
    HostC::SaveScreenshot("stake-settings-heights.png");
    Press({KEY_F1}, L"ΔDist");
    EXPECT_THAT(Screen().tabs, ElementsAre(L"Stake", testing::_, L"Code", L"Map"));
    Press({KEY_ESC});
    ExpectClosed(2, false);
    Call();
    AimAt(49, 0, 2);
    Press({KEY_F1}, L"Difference Limit Exceeded");
    ExpectLine(L"ΔDist", L"1.000");
}

TEST_F(Stakeout, SaysWhenAJobIsMissing)
{
    Call(
        [](WishesT& wishes) {
            wishes.SetString("DataJob", L"Nowhere");
            wishes.SetValue("DataDevice", long{AppSystemInfoC::DEV_Internal});
        },
        L"The job with the points");
    Press({KEY_F4});
    ExpectClosed(2, false);

    auto& hardware = BSS::HAL::SimulationC::Instance();
    Do([] { MakeTestJob(L"On the card", AppSystemInfoC::DEV_Card); });
    Call([](WishesT& wishes) { Give(wishes, L"G"); });
    AimAt(12, 16, 1);
    hardware.InsertCard(false);
    Press({KEY_F1}, L"No memory card");
    hardware.InsertCard(true);
    EXPECT_THAT(Ids(ODM::CCF_Control), IsEmpty());
    EXPECT_THAT(Points(), IsEmpty());
}

// Both memories have a job "Plan" with a point P, in different places. The last time it was that of the card; since
// then another program has used another data job.
TEST_F(Stakeout, GoesOnWithTheJobOfTheLastTimeAndNotWithItsNamesake)
{
    auto& hardware = BSS::HAL::SimulationC::Instance();
    for (const auto device : {AppSystemInfoC::DEV_Internal, AppSystemInfoC::DEV_Card}) {
        Do([=] { MakeTestJob(L"Plan", device); });
        AddPoint(L"P", 0, device == AppSystemInfoC::DEV_Card ? 30 : 20, 0);
    }
    Do([] {
        LastJobsT last;
        last.stakeoutJob = {*AppSystemInfoC::GetMeasJobDbInfo(), AppSystemInfoC::DEV_Card};
        EXPECT_TRUE(last.Store());
        ODM::DbDatabaseInfoC site;
        site.SetDatabaseName("Site");
        for (const int usage : {ABL::JobHelperC::JUT_MeasJob, ABL::JobHelperC::JUT_DataJob})
            EXPECT_TRUE(AppSystemInfoC::SetActiveJob(usage, site, AppSystemInfoC::DEV_Internal));
    });
    hardware.InsertCard(false);
    Do([] { Start10005(0, 0); });
    Expect(L"Stakeout Begin");
    Press({KEY_F1}, L"The job Plan is on a card that is not there.");
    HostC::Press({KEY_F4});
    hardware.InsertCard(true);
    Press({KEY_F1});
    ExpectLine(L"Point", L"P");
    AimAt(0, 30, 0);
    Press({KEY_F2});
    ExpectLine(L"Forward", L"0.000");
}
} // namespace
