#include "Baselink/Properties.h"
#include "NimboCore/Ncf/MeasurementConfig.h"
#include "NimboCore/Ncf/NimboConfigurator.h"
#include "NimboCore/Ncf/SystemConfigs.h"
#include "NimboCore/Nmn/NimboSystemAccessor.h"
#include "NimboCore/Nsc/NimboStatusController.h"
#include "Sensorik/Caldora/Test/TestBoard.h"

namespace {
using M = SDI::WMXMeasDataC;
using testing::HasSubstr;

// The firmware core, which loads its sensor layer itself.
class CoreOnBoard : public testing::Test {
protected:
    static constexpr const char* INSTRUMENT = "Instrument(50, 100, 10)";

    CoreOnBoard()
    {
        UseFreshFolders();
        m_oServer.Announce();
    }
    ~CoreOnBoard() override { SwitchOff(); }

    void SwitchOn(const char* szLayer = "Caldora")
    {
        BSS::UTI::RegistryC::Instance().SetString("Settings", "SensorType", szLayer);
        m_oThread = std::thread([] { EXPECT_EQ(mainFirmware(), 0); });
        ASSERT_EQ(m_oUpperLayer.m_oStarted.wait(90000), RC_OK);
    }
    void SwitchOff()
    {
        if (!m_oThread.joinable())
            return;
        stopFirmware();
        m_oThread.join();
    }

    static bool IsConnected() { return NMN::NimboSystemAccessorC::getNimboStatusController()->isSensorConnected(); }
    static bool Becomes(bool bConnected)
    {
        for (int i = 0; i < 9000 && IsConnected() != bConnected; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return IsConnected() == bConnected;
    }

    template <class Record>
    static Record Get()
    {
        Record oRecord;
        EXPECT_EQ(oRecord.get(), RC_OK);
        return oRecord;
    }

    BoardServerC m_oServer;
    UpperLayerFactoryC m_oUpperLayer;
    std::thread m_oThread;
};

TEST_F(CoreOnBoard, ChangesBetweenTheSensorsManyTimes)
{
    m_oServer.Start(INSTRUMENT);
    for (int i = 0; i < 12; ++i) {
        const bool bBoard = i % 3 != 0;
        SwitchOn(bBoard ? "Caldora" : "");
        EXPECT_TRUE(IsConnected());
        EXPECT_EQ(CCF::HasProperty(CCF::PROP_SENSOR_BOARD), bBoard);
        SwitchOff();
        if (bBoard)
            m_oServer("wait('Csv.shutDown 0')");
        EXPECT_EQ(m_oServer("'TmcConfig.setStation' in heard()"), bBoard ? "True" : "False");
    }
    EXPECT_EQ(OAL::TakeMessages(), "");
}

TEST_F(CoreOnBoard, KeepsItsSettingsWithoutABoardAndGivesThemToEachThatComes)
{
    SwitchOn("");
    auto oMeasuring = Get<NCF::MeasurementConfigC>();
    oMeasuring.m_eQTKMode = M::AM_On;
    oMeasuring.m_fReflectorHeight = 1.75f;
    ASSERT_EQ(oMeasuring.activate(), RC_OK);
    SwitchOff();

    SwitchOn();
    EXPECT_FALSE(IsConnected());
    auto oSetup = Get<NCF::InstrumentSetupConfigC>();
    oSetup.SetInstrumentHeight(1.5f);
    oSetup.SetHorizOrientationCorrection(0.25);
    ASSERT_EQ(oSetup.activate(), RC_OK);
    for (int i = 0; i < 2; ++i) {
        m_oServer.Start(INSTRUMENT);
        ASSERT_TRUE(Becomes(true));
        const std::string strHeard = m_oServer("heard()");
        for (const char* szSetting : {"setStation 0 0 0 1.5;", "setAngleHzOffset 0.25;", "setHeight 1.75;",
                                      "setQTKStatus 1;", "setPrismType 1;", "setEdmMode 1;", "setDistPpm",
                                      "setRefractiveCorr", "adjSet", "setOffsetDist", "setDetents", "setUserSpiral"})
            EXPECT_THAT(strHeard, HasSubstr(szSetting));
        m_oServer.Kill();
        ASSERT_TRUE(Becomes(false));
    }

    m_oServer.Start();
    ASSERT_TRUE(Becomes(true));
    EXPECT_EQ(Get<NCF::MeasurementConfigC>().m_eQTKMode, M::AM_Off) << "this board has no target recognition";
    EXPECT_EQ(Get<NCF::MeasurementConfigC>().m_fReflectorHeight, 1.75f);
    EXPECT_EQ(OAL::TakeMessages(), "");
}

TEST_F(CoreOnBoard, IsNotConnectedWhileTheBoardRefusesTheStation)
{
    m_oServer.Start(INSTRUMENT + std::string("; answer('TmcConfig.setStation', 5)"));
    SwitchOn();
    EXPECT_FALSE(IsConnected());
    m_oServer("answer('TmcConfig.setStation', 0)");
    EXPECT_TRUE(Becomes(true));
}
} // namespace
