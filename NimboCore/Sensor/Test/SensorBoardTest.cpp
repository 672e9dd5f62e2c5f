#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "Baselink/Properties.h"
#include "NimboCore/Sensor/ImageController.h"
#include "NimboCore/Settings/MeasurementConfig.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/Test/RunningFirmware.h"
#include "Sensorik/Caldora/Test/BoardServer.h"

#include <gmock/gmock.h>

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
    EXPECT_THAT(OAL::TakeMessages(), HasSubstr("No sensor board answers"));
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

// The picture is two blocks long.
TEST_F(CoreOnBoard, TakesPicturesForTheCard)
{
    m_oServer.Start(INSTRUMENT);
    SwitchOn();
    const auto Capture = [](const char* szCommand) {
        std::string strReply;
        const RetCodeT lCode = IMG::Capture(szCommand, strReply);
        return std::pair(lCode == RC_OK, strReply);
    };
    EXPECT_THAT(Capture("jpg"), testing::Pair(false, HasSubstr("no camera")));
    m_oServer("answer('AtaMeas.initJpegImage', 0, 640, 480, 2), "
              "on('AtaMeas.getJpegImageBlocks', lambda n: (0, ['FFD8FFE0', '0041ffd9'][int(n)]))");
    EXPECT_THAT(Capture("jpg"), testing::Pair(true, "Image captured"));
    EXPECT_THAT(Capture("jpeg 3 2 1"), testing::Pair(true, "Image captured at number: 2"));
    EXPECT_THAT(m_oServer("heard()"), HasSubstr("AtaMeas.initJpegImage 3 2 0 1"));
    std::string strFolder, strPicture;
    ASSERT_TRUE(CDT::FIL::PathMapC::getPath(1, CPI::ftImage, strFolder));
    ASSERT_TRUE(BSS::BIO::LoadFile(strFolder + "IMG_00002.jpg", strPicture));
    EXPECT_EQ(strPicture, std::string("\xFF\xD8\xFF\xE0\0A\xFF\xD9", 8));
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    EXPECT_THAT(Capture("jpg"), testing::Pair(false, HasSubstr("no memory card")));
    BSS::HAL::SimulationC::Instance().InsertCard(true);
    m_oServer("answer('AtaMeas.getJpegImageBlocks', 0, 'no digits')");
    EXPECT_FALSE(Capture("jpg").first);
    EXPECT_FALSE(std::filesystem::exists(strFolder + "IMG_00003.jpg"));
}
} // namespace
