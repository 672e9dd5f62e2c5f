#include "NimboCore/Sensor/Config.h"
#include "NimboCore/System/Test/RunningFirmware.h"

#include <numbers>

namespace {
using M = SDI::WMXMeasDataC;

class MeasConfig : public testing::Test {
protected:
    MeasConfig() { UseFreshFolders(); }

    RunningFirmwareC& Start()
    {
        m_poFirmware = std::make_unique<RunningFirmwareC>();
        return *m_poFirmware;
    }

    std::unique_ptr<RunningFirmwareC> m_poFirmware;
    WPI::MeasConfigC m_oConfig;
};

TEST_F(MeasConfig, BringsBackWhatWasUsedWithTheKind)
{
    Start();
    ASSERT_TRUE(m_oConfig.SetReflector(L"Mini Prism"));
    ASSERT_TRUE(m_oConfig.SetEDMMode(M::EM_Tracking));
    m_oConfig.SetReflectorHeight(1.7f, M::DS_Entered);
    ASSERT_TRUE(m_oConfig.SetQTKMode(M::AM_On));

    ASSERT_TRUE(m_oConfig.SetReflector(L"Reflectorless"));
    EXPECT_EQ(m_oConfig.GetEDMKind(), M::EK_RL);
    EXPECT_EQ(m_oConfig.GetEDMMode(), M::EM_Standard);
    EXPECT_EQ(m_oConfig.GetQTKMode(), M::AM_Off);
    EXPECT_FALSE(m_oConfig.SetEDMMode(M::EM_Fast)) << "only with a prism";

    ASSERT_TRUE(m_oConfig.SetQTKMode(M::AM_On));
    EXPECT_EQ(m_oConfig.GetEDMKind(), M::EK_IR) << "target recognition needs a prism";
    EXPECT_EQ(m_oConfig.GetEDMMode(), M::EM_Tracking);
    EXPECT_EQ(m_oConfig.GetReflector(), L"Mini Prism");
    EXPECT_EQ(m_oConfig.GetReflectorHeight(), 1.7f);
    EXPECT_FLOAT_EQ(m_oConfig.GetReflectorConstant(), 0.0175f);
}

TEST_F(MeasConfig, RefusesWhatIsNotFitted)
{
    for (const char* szOption : {"HWOptionReflectorless", "HWOptionQTK"})
        BSS::UTI::RegistryC::Instance().SetDword("Configuration", szOption, 0);
    Start();
    EXPECT_FALSE(m_oConfig.SetEDMKind(M::EK_RL) || m_oConfig.SetEDMKind(M::EK_LR) || m_oConfig.SetQTKMode(M::AM_On) ||
                 m_oConfig.SetReflector(L"Reflectorless") || m_oConfig.SetReflector(L"Unknown"));
    EXPECT_EQ(m_oConfig.GetEDMKind(), M::EK_IR);
    EXPECT_EQ(m_oConfig.GetReflector(), L"Circular Prism");
    WPI::MeasConfigC::ReflectorDefinitionC oReflector;
    for (bool bNext = m_oConfig.GetReflectorDefFirst(oReflector); bNext;
         bNext = m_oConfig.GetReflectorDefNext(oReflector))
        EXPECT_NE(oReflector.GetType(), WPI::MeasConfigC::RT_Reflectorless);
}

TEST_F(MeasConfig, IsKeptByTheInstrument)
{
    {
        Start();
        ASSERT_TRUE(m_oConfig.Get());
        WPI::MeasConfigC::ReflectorDefinitionC oOwn(L"Mine", M::RK_UserPrism, 0.011f, WPI::MeasConfigC::RT_Prism,
                                                    L"Ann");
        m_oConfig.SetReflectorDef(oOwn);
        ASSERT_TRUE(m_oConfig.SetReflector(L"Mine") && m_oConfig.Activate());
        m_poFirmware.reset();
    }
    Start();
    WPI::MeasConfigC oRead;
    ASSERT_TRUE(oRead.Get());
    EXPECT_EQ(oRead.GetReflector(), L"Mine");
    EXPECT_FLOAT_EQ(oRead.GetReflectorConstant(), 0.011f);
    ASSERT_TRUE(oRead.DelReflectorDef(L"Mine"));
    EXPECT_EQ(oRead.GetReflectorLastUsed(M::EK_IR), L"Circular Prism");
}

// Else the instrument that has it would turn away to the nearest prism.
TEST_F(MeasConfig, AReflectorlessDistanceChosenWithoutTargetRecognitionHasNone)
{
    const auto begin = [this](int iRecognition) {
        m_poFirmware.reset();
        BSS::UTI::RegistryC::Instance().SetDword("Configuration", "HWOptionQTK", iRecognition);
        Start();
        ASSERT_TRUE(m_oConfig.Get());
    };
    begin(1);
    ASSERT_TRUE(m_oConfig.SetQTKMode(M::AM_On) && m_oConfig.Activate());
    begin(0);
    EXPECT_EQ(m_oConfig.GetQTKMode(), M::AM_Off);
    ASSERT_TRUE(m_oConfig.SetEDMKind(M::EK_RL) && m_oConfig.Activate());
    begin(1);
    EXPECT_EQ(m_oConfig.GetEDMKind(), M::EK_RL);
    EXPECT_EQ(m_oConfig.GetQTKMode(), M::AM_Off);
    ASSERT_TRUE(m_oConfig.SetEDMKind(M::EK_IR) && m_oConfig.Activate());
    EXPECT_EQ(m_oConfig.GetQTKMode(), M::AM_On) << "as it was with the prism";
}

TEST_F(MeasConfig, TheWorkingAreaStaysInItsPlaceWhenTheCircleTurns)
{
    Start();
    WPI::PrismSearchConfigC oSearch;
    ASSERT_TRUE(oSearch.Get());
    oSearch.SetWorkingAreaCenterHz(6);
    oSearch.SetWorkingAreaMode(true);
    WPI::InstrumentSetupC oSetup;
    ASSERT_TRUE(oSearch.Activate() && oSetup.Get());
    oSetup.SetHorizOrientationCorrection(oSetup.GetHorizOrientationCorrection() + 1);
    ASSERT_TRUE(oSetup.Activate() && oSearch.Get());
    EXPECT_NEAR(oSearch.GetWorkingAreaCenterHz(), 7 - 2 * std::numbers::pi, 1e-9);
    EXPECT_FALSE(oSearch.GetWorkingAreaMode()) << "the user is to look at it";
}

// The settings say what the sensor does: a prism, once the reflectorless distance meter is gone.
TEST_F(MeasConfig, FallsBackToThePrismWhenTheDeviceIsGone)
{
    Start();
    ASSERT_TRUE(m_oConfig.Get() && m_oConfig.SetReflector(L"Reflectorless") && m_oConfig.Activate());
    m_poFirmware.reset();
    BSS::UTI::RegistryC::Instance().SetDword("Configuration", "HWOptionReflectorless", 0);
    Start();
    ASSERT_TRUE(m_oConfig.Get());
    EXPECT_EQ(m_oConfig.GetEDMKind(), M::EK_IR);
    EXPECT_EQ(m_oConfig.GetReflector(), L"Circular Prism");
    EXPECT_TRUE(m_oConfig.Activate());
}
} // namespace
