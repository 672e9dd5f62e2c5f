#include "Baselink/Debug.h"
#include "Baselink/Loader.h"
#include "Baselink/Sensor.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/RebootCounter.h"
#include "NimboCore/System/Test/RunningFirmware.h"

namespace {
// With the sensor layer loaded as the program does it.
TEST(MainFirmware, StartsAndStopsAnyNumberOfTimes)
{
    UseFreshFolders();
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(NMN::NimboSystemAccessorC::getNimboSystemController(), nullptr);
        EXPECT_EQ(WPI::Sensor(), nullptr);
        UpperLayerFactoryC oLayer;
        bool bCoreWasThere = false;
        oLayer.m_fnOnStop = [&] { bCoreWasThere = WPI::Sensor() && WPI::Sensor()->Activate(); };
        int iResult = -1;
        std::thread oFirmware([&] { iResult = mainFirmware(); });
        ASSERT_EQ(oLayer.m_oStarted.wait(20000), RC_OK);
        EXPECT_NE(NMN::NimboSystemAccessorC::getNimboConfigurator(), nullptr);
        EXPECT_EQ(CPI::SensorC::GetInstance(), WPI::Sensor());
        EventsC oMeasurements(WPI::Sensor()->GetMeasSubject());
        WPI::Sensor()->Activate();
        EXPECT_TRUE(oMeasurements.Next());
        stopFirmware();
        oFirmware.join();
        EXPECT_EQ(iResult, 0);
        EXPECT_TRUE(bCoreWasThere) << "the layer above stops first";
        EXPECT_EQ(oLayer.getSubSys(), nullptr);
    }
}

TEST(MainFirmware, EndsWhenTheSensorLayerIsMissing)
{
    UseFreshFolders();
    BSS::UTI::RegistryC::Instance().SetString("Settings", "SensorType", "Caldora");
    const std::filesystem::path oPlugins = LOD::LibraryC::GetFolder();
    LOD::LibraryC::SetFolder(std::filesystem::absolute("firmware"));
    std::string strPanic;
    BSS::DBG::SetPanicHandler([&](const char* szMessage) { strPanic = szMessage; });
    EXPECT_EQ(mainFirmware(), 0);
    BSS::DBG::SetPanicHandler({});
    LOD::LibraryC::SetFolder(oPlugins);
    EXPECT_NE(strPanic.find("m_pActiveInterface!=NULL"), std::string::npos) << strPanic;
}

TEST(RebootCounter, GivesUpAfterThreeAttemptsInARow)
{
    UseFreshFolders();
    for (const bool bAgain : {true, true, true, false, false})
        EXPECT_EQ(NMN::RebootCounterC().AskForReboot(), bAgain);
    NMN::RebootCounterC().Clear();
    EXPECT_TRUE(NMN::RebootCounterC().AskForReboot());
}
} // namespace
