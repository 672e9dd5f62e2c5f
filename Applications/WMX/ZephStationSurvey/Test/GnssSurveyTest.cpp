#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Settings/GnssLimits.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/GnssAntenna.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Jobstore/DbJob.h"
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

    static std::optional<StoredT> Stored()
    {
        std::optional<StoredT> stored;
        Do([&] {
            ABL::TransactionManagerC::RunRead([&] {
                const auto point =
                    ABL::DBCommonFunctionsC::GetMain(L"G", ABL::AppSystemInfoC::GetMeasJobDatabase(true));
                if (!point.IsNull())
                    stored = {point->GetPosition(), point->GetGPSMeasData()};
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

TEST_F(GnssSurvey, AnImpossiblePositionChangesNothing)
{
    for (const auto& fix : {GnssFixT{90.1, 0, 0, 1}, {0, -181, 0, 1}, {0, 0, std::nan(""), 1}, {0, 0, 0, 0}})
        EXPECT_FALSE(GnssAntennaC::SetFix(fix));
    EXPECT_EQ(GnssAntennaC::GetFix().value().dLatitude, 47.4);
}
} // namespace
