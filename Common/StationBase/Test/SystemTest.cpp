#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Baselink/Interface.h"
#include "Baselink/Registry.h"
#include "Baselink/Time.h"
#include "Common/StationBase/Config/LockCheck.h"
#include "Common/StationBase/Config/RemoteControlMode.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Common/StationBase/Status/IconStatus.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "Common/StationBase/Test/TestJob.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Jobstore/DbMeasurement.h"
#include "NimboCore/Ports/Test/TestPartner.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Settings/InterfaceConfigs.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Screenkit/DesktopTask.h"

#include <future>

namespace {
using namespace GUI;
using CommandsT = ABL::CommandFactoryContainerC;
using NMN::NimboSystemAccessorC;

class StationSystem : public TestStationC {
protected:
    void SetUp() override
    {
        BSS::UTI::RegistryC::Instance().SetDword("Configuration", "HWOptionKBXHotshoe", 1);
        SwitchOn();
    }

    void Open(unsigned long command)
    {
        On([=] { CommandsT::ExecuteCommand(command); });
    }

    static bool Shows(const StringC& text)
    {
        return HostC::WaitFor([&](const auto& screen) { return screen.Contains(text); }, 20000);
    }

    static bool ShowsIcon(short icon, unsigned short code)
    {
        return HostC::WaitFor([=](auto screen) { return screen.icons[icon] == code; }, 20000);
    }

    static void SetProperty(unsigned long property, bool isSet)
    {
        NimboSystemAccessorC::getNimboConfigurator()->getSensorTypeProperties()->setProperty(property, isSet);
    }

    void Automation(unsigned short state)
    {
        On([=] { NimboSystemAccessorC::getNimboSystemController()->getAutEventSubject()->Notify(state, 0); });
    }

    template <class F>
    static void ChangeSettings(const F& change)
    {
        WPI::MeasConfigC config;
        EXPECT_TRUE(config.Get());
        change(config);
        EXPECT_TRUE(config.Activate());
    }

    static BSS::HAL::SimulationC& Host() { return BSS::HAL::SimulationC::Instance(); }
};

TEST_F(StationSystem, HasWhatOthersOpenByNumber)
{
    On([] {
        for (const unsigned long id :
             {3,   4,   11,  21,  25,  46,  201, 206, 222, 223, 226, 228, 234, 237, 241, 243, 404, 405, 406, 411,  412,
              413, 414, 602, 608, 808, 809, 833, 834, 836, 955, 958, 959, 963, 966, 968, 972, 976, 986, 988, 10070})
            EXPECT_TRUE(CommandsT::GetFactory(id)) << id;
        for (const unsigned short id : {3,   4,   100, 101, 102, 104, 105, 106, 110, 111, 112, 114,
                                        115, 122, 209, 213, 215, 413, 414, 415, 418, 422, 432, 434})
            EXPECT_TRUE(ABL::ControllerFactoryContainerC::CreateController(id)) << id;
        const UTL::RefPtrC<WBL::SurveyModelC> model(new WBL::SurveyModelC);
        for (unsigned short id = 300; id <= 382; ++id) {
            const bool exists = (id <= 336 && id != 333) || id >= 381;
            EXPECT_EQ(ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(id, &*model) != nullptr, exists) << id;
        }
    });
}

TEST_F(StationSystem, TheTriggerKeyIsF1)
{
    Open(CMD::StationInformation);
    ASSERT_NE(Screen().title, L"Main Menu");
    Host().PressTriggerKey();
    EXPECT_TRUE(Shows(L"Main Menu"));
}

TEST_F(StationSystem, TheCardsIconComesAndGoesWithIt)
{
    for (const bool isInserted : {false, true}) {
        Host().InsertCard(isInserted);
        EXPECT_TRUE(ShowsIcon(DesktopC::ICON_CARD, isInserted));
    }
}

TEST_F(StationSystem, TheRemoteControlGoesThroughTheHandleAndAsksBeforeItEnds)
{
    const auto expectMode = [this](bool isOn, unsigned short port) {
        On([=] {
            WBL::TLK_ModeT mode;
            EXPECT_TRUE(WBL::GetTLKMode(mode));
            EXPECT_EQ(mode.m_bOn, isOn);
            EXPECT_EQ(mode.m_unPortNum, port);
        });
        EXPECT_TRUE(HostC::WaitFor([=](auto screen) { return (screen.icons[4] != 0) == isOn; }));
    };
    On([] { EXPECT_FALSE(WBL::SetTLKMode({true, 3})) << "no Bluetooth"; });
    On([] { EXPECT_TRUE(WBL::SetTLKMode({true, 1})); });
    expectMode(true, 1);
    On([] { EXPECT_TRUE(WBL::SetTLKMode({false, 0})); });
    expectMode(false, 1);

    std::promise<void> attached;
    OBS::ObserverC devices([&](unsigned short, unsigned long) { attached.set_value(); }, OBS::UM_DIRECT);
    devices.Attach(NimboSystemAccessorC::getNimboConfigurator()->getCommonInterfaceController()->getDeviceSubject());
    Host().AttachRemoteControl(true);
    ASSERT_EQ(attached.get_future().wait_for(std::chrono::seconds(20)), std::future_status::ready);
    devices.Detach();
    On([] { WBL::EnableTLKMode(); });
    expectMode(true, 2);
    for (const auto answer : {KEY_ESC, KEY_ENTER}) {
        On([] { WBL::DisableTLKMode(); });
        HostC::Press({answer});
        expectMode(answer == KEY_ESC, 2);
    }
    Host().AttachRemoteControl(false);
}

TEST_F(StationSystem, TheIconFollowsTheSearchAlsoWhileItBlinks)
{
    On([] { ChangeSettings([](auto& config) { config.SetQTKMode(SDI::WMXMeasDataC::AM_On); }); });
    for (const auto& [state, picture] : {std::pair{NSC::AUT_ZS_SEARCHING, 8},
                                         {NSC::AUT_PREDICTION, 9},
                                         {NSC::AUT_LOCKED_IN, 4},
                                         {NSC::AUT_QTK_SEARCHING, 6}})
    {
        Automation(state);
        EXPECT_EQ(Screen().icons[0], picture);
    }
    On([] { WBL::IconStatusC::Instance()->setBlinkingIcon(true, 0); });
    EXPECT_TRUE(ShowsIcon(0, 0));
    EXPECT_TRUE(ShowsIcon(0, 6));
    Automation(NSC::AUT_READY);
    On([] { WBL::IconStatusC::Instance()->setBlinkingIcon(false, 0); });
    EXPECT_EQ(Screen().icons[0], 1);
}

TEST_F(StationSystem, ASettingThatComesWithTheEndOfTheLockIsShown)
{
    On([] {
        NimboSystemAccessorC::getNimboSystemController()->getAutEventSubject()->Notify(NSC::AUT_READY, 0);
        ChangeSettings([](auto& config) { config.SetEDMKind(SDI::WMXMeasDataC::EK_RL); });
    });
    EXPECT_TRUE(ShowsIcon(2, 22));
}

TEST_F(StationSystem, TheNewestHandlerThatAnswersGetsTheError)
{
    struct HandlerC : WBL::MeasErrorHandlerC {
        HandlingKindT HandleMeasError(MeasErrorT, MeasErrorSourceT, unsigned long) override
        {
            ++asked;
            return answer;
        }
        HandlingKindT answer = HK_None;
        int asked = 0;
    };
    On([] {
        HandlerC oldest, middle, newest;
        middle.answer = HandlerC::HK_Retry;
        for (auto* const handler : {&oldest, &middle, &newest, &newest})
            handler->Attach();
        auto* const supervisor = WBL::SensorSupervisorC::Instance();
        EXPECT_EQ(supervisor->NotifyHandlers(HandlerC::ME_None, HandlerC::MS_Sensor, 0), HandlerC::HK_None);
        EXPECT_EQ(supervisor->NotifyHandlers(HandlerC::ME_NoTarget, HandlerC::MS_Search, 0), HandlerC::HK_Retry);
        EXPECT_EQ(std::tuple(oldest.asked, middle.asked, newest.asked), std::tuple(0, 1, 1));
    });
}

TEST_F(StationSystem, AJobsCorrectionIsFoundAgainAndForgottenWithTheJob)
{
    On([] {
        MakeTestJob(L"First");
        auto* const info = WBL::MeasJobInfoC::Instance();
        SDI::WMXCorrectionDataC warm, cold;
        warm.SetDryTemp(30);
        cold.SetDryTemp(-5);
        EXPECT_FALSE(info->CorrectionEqual(warm));
        ASSERT_TRUE(info->CreateCorrection(warm));
        const auto first = info->GetCorrection();
        ASSERT_TRUE(info->CreateCorrection(cold) && info->CreateCorrection(warm));
        EXPECT_NE(info->GetCorrection(), first);
        EXPECT_TRUE(info->CorrectionEqual(warm));
        EXPECT_EQ(info->GetCorrection(), first);

        auto* const subject = info->GetSubject();
        WBL::MeasJobInfoC::Cleanup();
        EXPECT_EQ(WBL::MeasJobInfoC::Instance()->GetSubject(), subject);
        MakeTestJob(L"Second");
        EXPECT_FALSE(info->CorrectionEqual(warm));
    });
}

TEST_F(StationSystem, TheTargetCheckKeepsItsToleranceWhileItIsOff)
{
    Open(CMD::TargetCheck);
    HostC::Press({KEY_DOWN});
    HostC::Type(L"0.6");
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"Target Check Settings") << "beyond the range";
    HostC::Press({KEY_ESC});
    HostC::Type(L"0.2");
    HostC::Press({KEY_ENTER, KEY_UP, KEY_RIGHT, KEY_F1});
    On([] {
        WBL::LockCheckModelC stored;
        stored.LoadData();
        EXPECT_FALSE(stored.GetTargetCheck());
        EXPECT_EQ(stored.GetPositionTolerance(), 0.2);
    });
}

TEST_F(StationSystem, ServiceCodesBeginAnewAfterAWrongDigit)
{
    Open(CMD::SystemInformation);
    HostC::Type(L"22603857");
    EXPECT_EQ(Screen().title, L"System Information");
    HostC::Type(L"62048315");
    EXPECT_EQ(Screen().title, L"Main Menu");
}

TEST_F(StationSystem, TheAntennasScreensAreOfferedOnlyWithAnAntenna)
{
    const auto offered = [this] {
        std::vector<unsigned long> ids;
        On([&] {
            for (const unsigned long id : {406, 413, 834})
                if (CommandsT::GetFactory(id)->IsAvailable())
                    ids.push_back(id);
        });
        return ids;
    };
    EXPECT_TRUE(offered().empty());
    On([] { EXPECT_FALSE(CommandsT::GetFactory(CMD::ZephAntennaInfo)->SilentQueryCanExecute()); });
    EXPECT_FALSE(Screen().modal);
    On([] { EXPECT_FALSE(CommandsT::GetFactory(CMD::ZephAntennaInfo)->CanExecute()); });
    EXPECT_TRUE(Screen().Contains(L"No GNSS antenna"));
    HostC::Press({KEY_ENTER});

    // A field controller with an antenna of its own
    On([] {
        SetProperty(202, true);
        CCF::ZephAntennaConfigC antenna;
        antenna.m_vecItems.emplace_back().m_bInUse = true;
        antenna.m_vecItems[0].m_uiRS232PortNum = 2;
        EXPECT_EQ(antenna.activate(), CPI::RC_OK);
    });
    EXPECT_EQ(offered().size(), 3U);
    Open(CMD::ZephAntennaInfo);
    EXPECT_TRUE(Screen().Contains(L"OMB"));
    HostC::SaveScreenshot("antenna-information.png");
    HostC::Press({KEY_F1});
    Open(CMD::LoggingStatus);
    EXPECT_EQ(Screen().tabs.size(), 2U);
    HostC::SaveScreenshot("logging.png");
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"Main Menu");

    On([] { SetProperty(217, true); });
    EXPECT_EQ(offered(), std::vector<unsigned long>{406});
}

TEST_F(StationSystem, AFieldControllerShowsNothingThatOnlyTheInstrumentHas)
{
    On([] {
        SetProperty(202, true);
        EXPECT_FALSE(CommandsT::GetFactory(CMD::EdmTest)->CanExecute());
    });
    Open(CMD::LevelAndPlummet);
    EXPECT_EQ(Screen().tabs.size(), 1U);
    HostC::Press({KEY_F1});
    Open(CMD::SystemInformation);
    EXPECT_EQ(Screen().tabs, (std::vector<StringC>{L"Instrument", L"Firmware", L"Application", L"Model"}));
    for (const auto* const page : {"instrument", "firmware", "application", "model"}) {
        HostC::SaveScreenshot(std::string("remote-") + page + ".png");
        HostC::Press({KEY_F6});
    }
}

TEST_F(StationSystem, TheLinksIconShowsTheDataOfTheRemoteControlUnit)
{
    SwitchOff();
    const PartnerC unit(1);
    SwitchOn();
    On([] { EXPECT_TRUE(WBL::SetTLKMode({true, 1})); });
    ASSERT_TRUE(ShowsIcon(4, 0x10));
    for (const unsigned short picture : {0x20, 0x40}) {
        bool isShown = false;
        for (int tries = 0; tries < 200 && !isShown; ++tries) {
            unit.Say("x");
            isShown = HostC::WaitFor([=](auto screen) { return screen.icons[4] == picture; }, 100);
        }
        EXPECT_TRUE(isShown) << picture;
    }
    EXPECT_TRUE(ShowsIcon(4, 0x10));
}

TEST_F(StationSystem, WakesFromSuspendWithItsJobAndWhatWasFittedMeanwhile)
{
    On([] { MakeTestJob(L"Site"); });
    On([] { SubSystemC::GetStopFirmwareHandler()->Suspend(); }); // not on this operating system
    Open(CMD::StationInformation);
    ASSERT_NE(Screen().title, L"Main Menu");
    BSS::HAL::OSConfigC::setOperatingSystem(2);
    On([] { SubSystemC::GetStopFirmwareHandler()->Suspend(); });
    EXPECT_TRUE(Shows(L"Turn off ONLY in main menu"));
    Press({KEY_F1}, L"Main Menu");

    On([] { SubSystemC::GetStopFirmwareHandler()->Suspend(); });
    Press({KEY_F1});
    Host().FitSideCover(true, true);
    On([] { ChangeSettings([](auto& config) { config.SetEDMKind(SDI::WMXMeasDataC::EK_RL); }); });
    On([] { SubSystemC::GetStopFirmwareHandler()->OnRestart(); });
    EXPECT_TRUE(ShowsIcon(2, 22));
    EXPECT_EQ(Screen().title, L"Main Menu") << "no key is heard in its sleep";
    On([] {
        EXPECT_TRUE(ABL::BluetoothCtrlC::IsBluetoothDetected(3));
        EXPECT_FALSE(ABL::BluetoothCtrlC::IsBluetoothDetected(2));
    });
    HostC::Type(L"1");
    EXPECT_TRUE(Shows(L"Site"));
    Press({KEY_ESC}, L"Main Menu");
    BSS::HAL::OSConfigC::setOperatingSystem(1);
}

TEST_F(StationSystem, TheClockFollowsTheTimeZoneOfTheSet)
{
    const auto hoursEast = [] {
        BSS::TIM::ModJulC noon{60000.5, BSS::TIM::TIMEBASE_UTC};
        EXPECT_TRUE(noon.toTimeBase(BSS::TIM::TIMEBASE_LOCAL));
        return std::round((noon.m_dMjd - 60000.5) * 2400) / 100;
    };
    const auto openZone = [this] {
        On([] {
            ABL::RunController([] { return ABL::ControllerFactoryContainerC::CreateController(CTR::LocalTimeZone); },
                               808);
        });
    };
    const auto useSet = [this](const wchar_t* name) {
        On([=] { NimboSystemAccessorC::getNimboConfigurator()->activateUserConfigSet(name); });
    };
    SwitchOff();
    ::setenv("TZ", "EAST-2", 1);
    ::tzset();
    SwitchOn();
    openZone();
    EXPECT_TRUE(Shows(L"2.00"));
    HostC::SaveScreenshot("time-zone.png");
    Press({KEY_F1});
    EXPECT_EQ(hoursEast(), 2);

    openZone();
    Enter(L"-3.5");
    Press({KEY_F1});
    EXPECT_EQ(hoursEast(), -3.5);
    const auto showsTimeThere = [](auto screen) {
        const auto now = std::chrono::floor<std::chrono::minutes>(std::chrono::system_clock::now()).time_since_epoch();
        return screen.icons[DesktopC::ICON_CLOCK] == 1 + (now.count() - 210) % 1440;
    };
    EXPECT_TRUE(HostC::WaitFor(showsTimeThere, 5000));
    useSet(L"WMX6271 Cable");
    EXPECT_EQ(hoursEast(), 2);
    useSet(L"WMX6271");
    SwitchOff();
    SwitchOn();
    EXPECT_EQ(hoursEast(), -3.5);
}

TEST_F(StationSystem, AnUnknownCodeOfTheSensorIsLogged)
{
    EXPECT_EQ(WBL::MeasErrorHandlerC::GetMeasError(4711), WBL::MeasErrorHandlerC::ME_Unknown);
    std::string folder, log;
    ASSERT_TRUE(CDT::FIL::PathMapC::getPath(2, 111, folder) && BSS::BIO::LoadFile(folder + "Automation.log", log));
    EXPECT_TRUE(log.ends_with("MeasErrorHandlerC::GetMeasError: 4711\n")) << log;
}
} // namespace
