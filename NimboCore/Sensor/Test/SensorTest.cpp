#include "NimboCore/Sensor/Sensor.h"

#include "Baselink/ApplCommunicator.h"
#include "Baselink/Properties.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/ReturnCodes.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "NimboCore/System/SupervisorController.h"
#include "NimboCore/System/Test/RunningFirmware.h"
#include "Obsrecords/Position.h"

#include <numbers>

namespace {
constexpr double GON = std::numbers::pi / 200;

void Aim(double dHzGon, double dVGon, double dSlope)
{
    auto& oSettings = BSS::UTI::RegistryC::Instance();
    oSettings.SetDouble("Settings", "fHzAngle", dHzGon * GON);
    oSettings.SetDouble("Settings", "fVAngle", dVGon * GON);
    oSettings.SetDouble("Settings", "fSlopeDist", dSlope);
}

class Sensor : public testing::Test {
protected:
    Sensor()
    {
        UseFreshFolders();
        m_poFirmware = std::make_unique<RunningFirmwareC>();
    }

    EventsC::EventT Distance()
    {
        EventsC oDistances(WPI::Sensor()->GetDistOperation()->GetSubject());
        WPI::Sensor()->GetDistOperation()->Start();
        return oDistances.Next().value_or(EventsC::EventT(0, -1));
    }

    std::unique_ptr<RunningFirmwareC> m_poFirmware;
};

TEST_F(Sensor, MeasuresAPointFromTheSetStation)
{
    WPI::InstrumentSetupC oSetup;
    ASSERT_TRUE(oSetup.Get());
    oSetup.SetStationPosition({SDI::LOCAL_GRID, {1000, 2000, 100}});
    oSetup.SetInstrumentHeight(1.5f);
    ASSERT_TRUE(oSetup.Activate());

    Aim(100, 100, 25);
    const auto [unHandle, lCode] = Distance();
    ASSERT_EQ(lCode, RC_OK);
    WPI::MeasDataC oMeas;
    SDI::PositionC oPosition;
    ASSERT_TRUE(WPI::Sensor()->GetMeasurement(unHandle, oMeas) && WPI::Sensor()->GetPosition(unHandle, oPosition));
    EXPECT_TRUE(oMeas.IsHorizontalDistValid() && oMeas.IsSlopeDistValid() && oMeas.isEDMAvailable());
    EXPECT_NEAR(oMeas.GetHorizontalDistance(), 25, 1e-4);
    EXPECT_NEAR(oMeas.GetAzimuth(), 100 * GON, 1e-6);
    EXPECT_EQ(oPosition.GetNumOfDimensions(), 3);
    EXPECT_NEAR(oPosition.GetNorth(), 1000, 1e-4);
    EXPECT_NEAR(oPosition.GetEast(), 2025, 1e-4);
    EXPECT_NEAR(oPosition.GetHeight(), 101.5, 1e-4);

    WPI::Sensor()->ClearDistance();
    ASSERT_TRUE(WPI::Sensor()->GetMeasurement(0xFFFF, oMeas) && WPI::Sensor()->GetPosition(0xFFFF, oPosition));
    EXPECT_FALSE(oMeas.IsHorizontalDistValid());
    EXPECT_TRUE(oMeas.IsHorizontalAngleValid());
    EXPECT_EQ(oPosition.GetNumOfDimensions(), 0);
}

TEST_F(Sensor, MovesThePointByTheOffsetsOfOneRecording)
{
    Aim(0, 100, 20);
    WPI::OffsetC oOffset;
    ASSERT_TRUE(oOffset.Get());
    oOffset.SetOffsetMode(1);
    oOffset.SetOffsetRight(0.3);
    oOffset.SetOffsetLength(1);
    ASSERT_TRUE(oOffset.Activate());
    SDI::PositionC oPosition;
    ASSERT_TRUE(WPI::Sensor()->GetPosition(Distance().first, oPosition));
    EXPECT_NEAR(oPosition.GetNorth(), 21, 1e-4);
    EXPECT_NEAR(oPosition.GetEast(), 0.3, 1e-4);

    oOffset.OnRecord();
    ASSERT_TRUE(WPI::Sensor()->GetPosition(Distance().first, oPosition));
    EXPECT_NEAR(oPosition.GetNorth(), 20, 1e-4);
    EXPECT_NEAR(oPosition.GetEast(), 0, 1e-4);
}

// A new orientation turns the circle: the telescope stays where it is and reads the new direction.
TEST_F(Sensor, ReadsTheNewOrientation)
{
    Aim(50, 100, 25);
    WPI::InstrumentSetupC oSetup;
    ASSERT_TRUE(oSetup.Get());
    oSetup.SetHorizOrientationCorrection(oSetup.GetHorizOrientationCorrection() + 375 * GON);
    ASSERT_TRUE(oSetup.Activate());
    WPI::MeasDataC oMeas;
    ASSERT_TRUE(WPI::Sensor()->GetMeasurement(0xFFFF, oMeas));
    EXPECT_NEAR(oMeas.GetHorizontalAngle(), 25 * GON, 1e-6);
    WPI::InstrumentSetupC oRead;
    ASSERT_TRUE(oRead.Get());
    EXPECT_NEAR(oRead.GetHorizOrientationCorrection(), 375 * GON, 1e-9);
}

// An accessory at 210 to 220 gon stands there whatever the circle reads.
TEST_F(Sensor, TheLimitsOfAccessoriesTurnWithTheCircle)
{
    NCF::AccessoriesConfigC oLimits;
    ASSERT_EQ(oLimits.get(), RC_OK);
    oLimits.m_bHzUse = true;
    oLimits.m_dHzBegin = 220 * GON;
    oLimits.m_dHzEnd = 210 * GON;
    ASSERT_EQ(oLimits.activate(), RC_OK);
    for (const double dTurn : {300, 70, 0}) {
        WPI::InstrumentSetupC oSetup;
        ASSERT_TRUE(oSetup.Get());
        oSetup.SetHorizOrientationCorrection(dTurn * GON);
        ASSERT_TRUE(oSetup.Activate());
        ASSERT_EQ(oLimits.get(), RC_OK);
        EXPECT_NEAR(oLimits.m_dHzBegin / GON, std::fmod(220 + dTurn, 400), 1e-9);
        EXPECT_NEAR(oLimits.m_dHzEnd / GON, std::fmod(210 + dTurn, 400), 1e-9);
    }
}

TEST_F(Sensor, TellsFailedDistancesToWhoWaits)
{
    BSS::UTI::RegistryC::Instance().SetDword("Settings", "bDistValid", 0);
    const auto [unHandle, lCode] = Distance();
    EXPECT_EQ(lCode, WPI::RCE::EDM_TIMEOUT);
    WPI::MeasDataC oMeas;
    ASSERT_TRUE(WPI::Sensor()->GetMeasurement(unHandle, oMeas));
    EXPECT_FALSE(oMeas.isSlopeDistanceValid() || oMeas.IsHorizontalDistValid());
    EXPECT_EQ(oMeas.getRetCode(), WPI::RCE::EDM_TIMEOUT);

    BSS::UTI::RegistryC::Instance().SetDword("Settings", "bConnected", 0);
    EXPECT_EQ(Distance().second, CPI::RC_FAILED) << "also when the sensor does not even start";
}

TEST_F(Sensor, RefusesDistancesWithoutADistanceMeter)
{
    NMN::NimboSystemAccessorC::getNimboConfigurator()->getSensorTypeProperties()->setProperty(CCF::PROP_DISTANCE_METER,
                                                                                              false);
    Aim(100, 100, 25);
    EXPECT_EQ(Distance().second, CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(WPI::Sensor()->GetDistOperation()->GetState(), CPI::OperationC::ST_FAILED);
}

// Nobody presses a key: each of these alone keeps the instrument on. Without them it switches itself off.
TEST_F(Sensor, KeepsTheInstrumentOnWhileItWorks)
{
    using namespace std::chrono_literals;
    EventsC oRequests(NMN::NimboSystemAccessorC::getNimboStatusController()->getInsturmentEventSubject());
    auto* const poSupervisor = NMN::NimboSystemAccessorC::getNimboConfigurator()->getSupervisor();
    auto* const poSystem = NMN::NimboSystemAccessorC::getNimboSystemController();
    double dHz = 0;
    const std::function<void()> uses[] = {
        [this] { Distance(); },
        [&] { poSystem->startPositioning(dHz += 0.1, 1.5); },
        [] { CPI::Sensor()->GetApplCommunicator()->GetApplMessageSubject()->Notify(1, 1); },
    };
    poSupervisor->requestPowerDownMode(0);
    poSupervisor->requestPowerDownTime(1500);
    for (const auto& use : uses) {
        for (int i = 0; i < 8; ++i) {
            use();
            EXPECT_FALSE(oRequests.Next(400ms)) << "use " << &use - uses;
        }
    }
    EXPECT_TRUE(oRequests.Next());
}

TEST_F(Sensor, IsNamedByTheUser)
{
    std::wstring strId;
    ASSERT_TRUE(WPI::Sensor()->GetInstrumentId(strId));
    EXPECT_FALSE(strId.empty());
    NMN::NimboSystemAccessorC::getNimboConfigurator()->setInstrumentId(L"North crew");
    ASSERT_TRUE(WPI::Sensor()->GetInstrumentId(strId));
    EXPECT_EQ(strId, L"North crew");
}
} // namespace
