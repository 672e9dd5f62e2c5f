#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/MeasurementGps.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Settings/GnssLimits.h"
#include "Appframe/Settings/InterfaceModels.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/GnssAntenna.h"
#include "Common/StationBase/Test/FileLimit.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbMeasurement.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Test/TestUtm.h"

extern "C" unsigned long Start10085(int, int);

namespace {
using namespace GUI;
using BSS::HAL::GnssAntennaC;
using BSS::HAL::GnssFixT;

constexpr GnssFixT HERE{47.4, 9.6, 452.1, 0.012};

// The antenna is 1.5 m above the ground.
class GnssSurvey : public TestMeasuringC {
protected:
    struct StoredT {
        SDI::PositionC position;
        SDI::GPSMeasDataC measurement;
        StringC code;
    };

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        SetStation(0, 0, 0, 1.5F);
        GnssAntennaC::Attach(true);
        ASSERT_TRUE(GnssAntennaC::SetFix(HERE));
    }

    void Start()
    {
        Do([] { Start10085(0, 0); });
        Expect(L"GPS Survey Begin");
        Press({KEY_F1}, L"Time at Point");
        HostC::Type(L"G");
        HostC::Press({KEY_ENTER});
    }

    static void ExpectKey(short key, const StringC& label)
    {
        Await([&](const auto& screen) { return screen.keys[key] == label; }, label);
    }

    static std::optional<StoredT> Stored(const StringC& id = L"G")
    {
        std::optional<StoredT> stored;
        Do([&] {
            ABL::TransactionManagerC::RunRead([&] {
                const auto point = ABL::DBCommonFunctionsC::GetMain(id, ABL::AppSystemInfoC::GetMeasJobDatabase(true));
                if (point.IsNull())
                    return true;
                const auto code = ABL::CodesStoreC::GetCodeInstance(point);
                stored = {point->GetPosition(), point->GetGPSMeasData(),
                          code.IsNull() ? StringC() : code->GetDescriptor()->GetCodeId()};
                return true;
            });
        });
        return stored;
    }

    static SDI::PositionC ToUtm32(const SDI::PositionC& position)
    {
        return Do([&] {
            CVT::UseUtm32();
            SDI::PositionC grid;
            CVT::ActiveCoordSysC().Convert2LocalGridPosition(position, grid);
            return grid;
        });
    }
};

// Expected: echo 47.4 9.6 | cs2cs -f %.5f EPSG:4326 EPSG:32632
TEST_F(GnssSurvey, StopsAndStoresByItselfThePointBelowTheAntenna)
{
    Do([] {
        CCF::OccupationConfigC settings;
        settings.m_bAutoStop = settings.m_bAutoStore = true;
        EXPECT_EQ(settings.activate(), CPI::RC_OK);
        EXPECT_TRUE(GPM::LimitsT{.stopPositions = 2}.Store());
    });
    Start();
    Press({KEY_F1}, L"Point G stored");
    const auto point = Stored();
    ASSERT_TRUE(point);
    const auto grid = ToUtm32(point->position);
    EXPECT_NEAR(grid.GetEast(), 545273.72586, 1e-4);
    EXPECT_NEAR(grid.GetNorth(), 5249790.71566, 1e-4);
    EXPECT_NEAR(grid.GetHeight(), 450.6, 1e-4);
    EXPECT_EQ(point->position.GetCoordinateSourcePos(), 105);
    EXPECT_EQ(point->position.GetInstrumentGroup(), SDI::PositionC::IG_Gnss);
    EXPECT_NEAR(point->measurement.GetAntHeight().GetHeight(), 1.5, 1e-6);
    EXPECT_GE(point->measurement.GetOccupationTime().getAsMilliseconds(), 1000);
}

// The key that ends the line may be STORE itself, or QUIT.
TEST_F(GnssSurvey, WhatIsTypedWhenTheOccupationEndsByItselfCounts)
{
    Do([] {
        CCF::OccupationConfigC settings;
        settings.m_bAutoStop = settings.m_bAutoStore = true;
        EXPECT_EQ(settings.activate(), CPI::RC_OK);
        EXPECT_TRUE(GPM::LimitsT{.stopPositions = 2}.Store());
        CCF::AntennaConfigC antenna;
        antenna.m_fHeight = 1.8F;
        EXPECT_EQ(antenna.activate(), CPI::RC_OK);
        ABL::RunController([] { return ABL::ControllerFactoryContainerC::CreateController(CTR::GnssPoint); }, 0);
    });
    Expect(L"1.800 m");
    const struct {
        StringC id, typed;
        double height;
        std::initializer_list<unsigned short> keys;
        StringC next;
    } cases[] = {{L"G", L"2", 2, {KEY_ENTER}, L"OCUPY"},
                 {L"H", L"2.25", 2.25, {KEY_F1}, L"OCUPY"},
                 {L"I", L"2.5", 2.5, {KEY_SHIFT, KEY_F6}, L"CONT"}};
    for (const auto& [id, typed, height, keys, next] : cases) {
        HostC::Press({KEY_UP, KEY_UP});
        Enter(id);
        HostC::Press({KEY_F1, KEY_DOWN});
        HostC::Type(typed);
        ExpectKey(FunctionKeyI::F1, L"STORE");
        EXPECT_FALSE(Stored(id));
        Press(keys, L"Point " + id + L" stored");
        ExpectKey(FunctionKeyI::F1, next);
        const auto point = Stored(id);
        ASSERT_TRUE(point);
        EXPECT_NEAR(point->measurement.GetAntHeight().GetHeight(), height, 1e-6);
    }
}

// The office gets them: an export tells by these records who measured, and from where.
TEST_F(GnssSurvey, KeepsReceiverAndReferenceStationWithThePoints)
{
    AddPoint(L"BASE", 1, 2, 3);
    auto fix = HERE;
    fix.strReference = "BASE";
    GnssAntennaC::SetFix(fix);
    Start();
    for (const auto* const stored : {L"Point G stored", L"stored"})
        Press({KEY_F1, KEY_F1, KEY_F1}, stored);
    Do([] {
        ABL::TransactionManagerC::RunRead([] {
            auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(true);
            const auto point = ABL::DBCommonFunctionsC::GetMain(L"G", job);
            const auto receiver = point->GetCreatorApplication()->GetInstrumentInfo();
            EXPECT_FALSE(receiver.IsNull());
            EXPECT_EQ(receiver.IsNull() ? 0 : receiver->GetInstrumentGroup(), SDI::PositionC::IG_Gnss);
            const auto reference = ODM::DbGpsReferenceStationC::CreateRefForGPSMeasData(job, point->GetGPSMeasData());
            EXPECT_EQ(reference.IsNull() ? L"" : reference->GetStationPoint()->GetAbstractPoint()->GetPointId(),
                      L"BASE");
            EXPECT_EQ(ODM::DbGpsReferenceStationExtentC(job).GetCount(), 1u);
            return true;
        });
    });
}

TEST_F(GnssSurvey, NothingIsStoredWithoutAGoodPosition)
{
    Do([] { EXPECT_TRUE(GPM::LimitsT{.checksQuality = true}.Store()); });
    Start();
    const auto refused = [](const wchar_t* why) {
        Expect(why);
        Press({KEY_F4}, L"-----");
        EXPECT_FALSE(Stored());
    };

    GnssAntennaC::SetFix({});
    HostC::Press({KEY_F1});
    refused(L"no position");

    GnssAntennaC::SetFix(HERE);
    Press({KEY_F1}, L"00:00:0");
    GnssAntennaC::SetFix({});
    refused(L"The position was lost");

    GnssAntennaC::SetFix(GnssFixT{47.4, 9.6, 452.1, 0.051});
    HostC::Press({KEY_F1, KEY_F1, KEY_F1});
    refused(L"over the limit");

    Press({KEY_F1}, L"00:00:0");
    GnssAntennaC::Attach(false);
    refused(L"The position was lost");
}

TEST_F(GnssSurvey, EscapeSaysWhatEndsAnOccupation)
{
    Start();
    Press({KEY_F1}, L"00:00:0");
    Press({KEY_ESC}, L"STOP ends the measurement.");
    ExpectKey(0, L"STOP");
}

// 0.000001° to the north are 0.11 m.
TEST_F(GnssSurvey, TheAveragingLimitIsInMetres)
{
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            const auto job = ABL::AppSystemInfoC::GetMeasJobDatabase(false)->GetJobObject();
            job->SetAveragingMode(ODM::DbJobC::AveragingModeEnumT{});
            job->SetAveragingLimitPos(0.05);
            job->SetAveragingLimitHgt(0.05);
            return true;
        });
    });
    Start();
    Press({KEY_F1, KEY_F1, KEY_F1}, L"Point G stored");
    GnssAntennaC::SetFix(GnssFixT{47.400001, 9.6, 452.1, 0.012});
    HostC::Press({KEY_UP});
    Enter(L"G");
    Press({KEY_F1, KEY_F1, KEY_F1}, L"-0.056");
}

TEST_F(GnssSurvey, RawDataAreLoggedDuringTheOccupation)
{
    Do([] {
        CCF::ZephStnRawDataLogConfigC logging;
        logging.m_bOn = true;
        EXPECT_EQ(logging.activate(), CPI::RC_OK);
    });
    Start();
    EXPECT_EQ(Do(&ABL::SensorManagerC::GetLoggedEpochs), 0);
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Until([] { return ABL::SensorManagerC::GetLoggedEpochs() >= 2; }));
    HostC::Press({KEY_F1});
    EXPECT_EQ(Do(&ABL::SensorManagerC::GetLoggedEpochs), 0);
}

TEST_F(GnssSurvey, BeginsOnlyWhenLoggingInTheBackgroundIsStopped)
{
    Do([] {
        ABL::SensorManagerC::StartLogging(1000, 0);
        ABL::SensorManagerC::KeepLoggingInBackground();
        Start10085(0, 0);
    });
    Expect(L"GPS Survey Begin");
    Press({KEY_F1}, L"Raw observations");
    Press({KEY_F4}, L"GPS Survey Begin");
    EXPECT_TRUE(Do(&ABL::SensorManagerC::IsBackGroundLogging));
    Press({KEY_F1}, L"Raw observations");
    Press({KEY_F6}, L"Time at Point");
    EXPECT_FALSE(Do(&ABL::SensorManagerC::IsBackGroundLogging));
}

TEST_F(GnssSurvey, BeginsByItselfAndEndsWhenTheQualityIsReached)
{
    Do([] {
        CCF::OccupationConfigC settings;
        settings.m_bAutoOccupy = settings.m_bAutoStop = true;
        settings.m_lStopCriterion = GPM::SC_Quality;
        EXPECT_EQ(settings.activate(), CPI::RC_OK);
        EXPECT_TRUE(GPM::LimitsT{.stopQuality = 0.02}.Store());
    });
    GnssAntennaC::SetFix(GnssFixT{47.4, 9.6, 452.1, 0.03});
    Start();
    Expect(L"00:00:01");
    ExpectKey(FunctionKeyI::F1, L"STOP");
    GnssAntennaC::SetFix(GnssFixT{47.4, 9.6, 452.1, 0.001});
    ExpectKey(FunctionKeyI::F1, L"STORE");
}

TEST_F(GnssSurvey, ProposesNoIdThatAnotherProgramHasTaken)
{
    const auto expectId = [](const StringC& id) {
        Await([&](const auto& screen) { return TestScreen::ValueOf(screen, L"Point ID") == id; }, L"point id " + id);
    };
    Do([] { Start10085(0, 0); });
    Expect(L"GPS Survey Begin");
    Press({KEY_F1}, L"Time at Point");
    expectId(L"1"); // the antenna needs no station
    Press({KEY_PROG}, L"Programs");
    AddPoint(L"1", 1, 2, 3);
    Press({KEY_ESC}, L"Time at Point");
    expectId(L"2");
}

TEST_F(GnssSurvey, APointThatCouldNotBeStoredIsStoredLater)
{
    Start();
    Press({KEY_F1, KEY_F1});
    {
        const FileLimitC limit(20000);
        Press({KEY_F1}, L"cannot be read or written");
    }
    Press({KEY_ENTER});
    ExpectKey(FunctionKeyI::F1, L"STORE");
    EXPECT_FALSE(Stored());
    Press({KEY_F1}, L"Point G stored");
    EXPECT_TRUE(Stored());
}

TEST_F(GnssSurvey, AQuickCodeActsAsTheFirstKeyAndStaysWithThePoint)
{
    Do([] {
        ODM::DbTransactionC transaction;
        transaction.Begin();
        auto* const code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(ABL::AppSystemInfoC::GetMeasJobDatabase(false));
        code->SetCodeId(L"WELL");
        code->SetIntendedUse(ODM::DbCodeDescriptorC::IU_PointCode);
        code->SetShortcut(L"42");
        transaction.Commit();
        ABL::ConfigCodingModelC coding;
        coding.SetQuickCodes(true);
        coding.SaveData();
    });
    Start();
    for (const auto* const key : {L"STOP", L"STORE", L"OCUPY"}) {
        Press({'4', '2'});
        ExpectKey(FunctionKeyI::F1, key);
    }
    const auto point = Stored();
    ASSERT_TRUE(point);
    EXPECT_EQ(point->code, L"WELL");
}

TEST_F(GnssSurvey, InitialisesOnAKnownPointWhoseIdItTakes)
{
    AddPoint(L"KNOWN", 10, 20, 30);
    Do([] {
        ABL::ConfigRealTimeModeModelC link;
        link.LoadData();
        link.SetInterface(true);
        link.SetPredictionUsed(true);
        EXPECT_TRUE(link.SaveData());
    });
    Start();
    Press({KEY_SHIFT, KEY_F5});
    ExpectKey(FunctionKeyI::SHF5, L"RUN");
    Press({KEY_SHIFT, KEY_F4}, L"Initialisation");
    Press({KEY_RIGHT, KEY_DOWN});
    Enter(L"NOWHERE");
    Press({KEY_F1}, L"The job has no such point");
    Press({KEY_ENTER});
    Enter(L"KNOWN");
    Press({KEY_F1}, L"Initialisation done");
    Expect(L"KNOWN");
}

TEST_F(GnssSurvey, OnAPoleTheAntennasHeightIsTheTypedOne)
{
    Do([] {
        CCF::AntennaConfigC antenna;
        antenna.m_fHeight = 1.8F;
        EXPECT_EQ(antenna.activate(), CPI::RC_OK);
        ABL::RunController([] { return ABL::ControllerFactoryContainerC::CreateController(CTR::GnssPoint); }, 0);
    });
    Expect(L"1.800 m");
    Enter(L"G");
    HostC::Press({KEY_DOWN});
    Enter(L"2");
    Press({KEY_F1, KEY_F1, KEY_F1}, L"Point G stored");
    const auto point = Stored();
    ASSERT_TRUE(point);
    EXPECT_NEAR(point->position.GetHeight(), 450.1, 1e-4);
    EXPECT_NEAR(point->measurement.GetAntHeight().GetHeight(), 2, 1e-6);
}

TEST_F(GnssSurvey, ItsIconsTakeThePlaceOfTheTotalStationsAndOpenTheirScreens)
{
    constexpr unsigned short OFF = 0x8000, ON = 0x8001, RECOGNITION_OFF = 2;
    const auto awaitIcon = [](short icon, unsigned short code) {
        Await([=](ScreenStateT screen) { return screen.icons[icon] == code; }, L"icon " + std::to_wstring(icon));
    };
    awaitIcon(0, RECOGNITION_OFF);
    Start();
    awaitIcon(0, ON);
    awaitIcon(4, OFF);
    HostC::SaveScreenshot("gnss-icons.png");
    TestScreen::Tap(92, 8);
    Expect(L"Position of the Antenna");
    Press({KEY_F1}, L"Time at Point");

    // A screen of the total station above the survey has its own.
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::CheckRecordedPoint); });
    awaitIcon(0, RECOGNITION_OFF);
    Press({KEY_ESC}, L"Time at Point");
    awaitIcon(0, ON);
    GnssAntennaC::SetFix({});
    awaitIcon(0, OFF);
    Press({KEY_ESC}, L"Leave the GPS survey?");
    Press({KEY_F6}, L"GPS Survey Begin");
    awaitIcon(0, RECOGNITION_OFF);
}

TEST_F(GnssSurvey, TheMapGoesBackToWhereTheAntennaWas)
{
    constexpr unsigned short OFF = 0x8000;
    const auto awaitPoint = [](bool isSeen) {
        Await(
            [=](const auto& screen) {
                return isSeen == (std::ranges::count(screen.texts, L"G", &ScreenStateT::ItemT::text) > 0);
            },
            isSeen ? L"the point" : L"a map without the point");
    };
    Do(&CVT::UseUtm32);
    Start();
    Press({KEY_F1, KEY_F1, KEY_F1}, L"Point G stored");
    Press({KEY_F6, KEY_F6, KEY_SHIFT, KEY_F4});
    awaitPoint(true);
    GnssAntennaC::SetFix({});
    Await([](const auto& screen) { return screen.icons.at(0) == OFF; }, L"the loss of the position");
    Press({KEY_LEFT, KEY_LEFT, KEY_LEFT, KEY_LEFT});
    awaitPoint(false);
    Press({KEY_SHIFT, KEY_F4});
    awaitPoint(true);
}

TEST_F(GnssSurvey, TheMainMenuOffersTheSurveyThatWasChosen)
{
    const auto change = [](const wchar_t* told) {
        Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ChangeSurveyMode); });
        Expect(told);
    };
    const auto opens = [](const wchar_t* title) {
        Press({KEY_ESC, '1'}, title);
        Press({KEY_ESC}, L"Main Menu");
    };
    HostC::Press({'2'});
    change(L"the GNSS antenna");
    opens(L"GPS Survey Begin");
    GnssAntennaC::Attach(false);
    ASSERT_TRUE(Until([] { return !GPM::MeasurementGpsC::IsMeasEngineAttached(); }));
    HostC::Press({'2'});
    opens(L"Reflector");
    GnssAntennaC::Attach(true);
    HostC::Press({'2'});
    change(L"the total station");
    opens(L"Reflector");
}

TEST_F(GnssSurvey, AttachingTheAntennaEndsTheLock)
{
    GnssAntennaC::Attach(false);
    ASSERT_TRUE(Until([] { return !GPM::MeasurementGpsC::IsMeasEngineAttached(); }));
    UseMode(MeasT::EM_Fast, MeasT::AM_Lock);
    GnssAntennaC::Attach(true);
    Expect(L"LOCK is switched off");
    Press({KEY_ENTER});
    Change<WPI::MeasConfigC>([](auto& config) { EXPECT_EQ(config.GetQTKMode(), MeasT::AM_On); });
}

TEST_F(GnssSurvey, ScreensThatFollowTheAntennaHearWhenItsPositionIsLost)
{
    struct FollowerT {
        GPM::GpsPositionHelperC source;
        SDI::PositionC position;
        SDI::GPSMeasDataC measurement;
        bool IsKnown() { return source.GetUserPosition(0, 0, position, measurement) == 1; }
    };
    std::unique_ptr<FollowerT> follower;
    Do([&] {
        follower = std::make_unique<FollowerT>();
        follower->source.Start();
        EXPECT_TRUE(follower->IsKnown());
        EXPECT_NEAR(follower->position.GetHeight(), 452.1, 1e-9);
    });
    GnssAntennaC::SetFix({});
    EXPECT_TRUE(Until([&] { return !follower->IsKnown(); }));
    Do([&] { follower.reset(); });
}

TEST_F(GnssSurvey, AnImpossiblePositionChangesNothing)
{
    for (const auto& fix : {GnssFixT{90.1, 0, 0, 1}, {0, -181, 0, 1}, {0, 0, std::nan(""), 1}, {0, 0, 0, 0}})
        EXPECT_FALSE(GnssAntennaC::SetFix(fix));
    for (const auto* const text : {"", "47 9 452", "47 9 452 x", "47 9 452 0.01 TWO WORDS"})
        EXPECT_FALSE(GnssAntennaC::SetFixText(text)) << text;
    EXPECT_EQ(GnssAntennaC::GetFix().value().dLatitude, 47.4);
}
} // namespace
