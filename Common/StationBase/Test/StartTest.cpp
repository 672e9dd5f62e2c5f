#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/System.h"
#include "Common/StationBase/Test/TestStation.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Dialog.h"

namespace {
using GUI::HostC;

class Station : public TestStationC {};

TEST_F(Station, SwitchesOnAndOffAgainAndAgain)
{
    for (int i = 0; i < 3; ++i) {
        std::optional<GUI::ScreenStateT> first;
        HostC::SetDisplay([&](const QImage&) {
            if (const auto screen = Screen(); !first && screen.title == L"Main Menu")
                first = screen;
        });
        SwitchOn();
        HostC::SetDisplay({});
        ASSERT_TRUE(first);
        for (const auto* const entry : {L"Survey", L"Programs", L"Manage", L"Setup", L"Configure", L"Tools"})
            EXPECT_TRUE(first->Contains(entry)) << UTL::ToUtf8(entry);
        EXPECT_EQ(SwitchOff(), 0);
    }
}

TEST_F(Station, SwitchesOffOnlyInTheMainMenu)
{
    SwitchOn();
    On([] {
        auto screen = std::make_unique<GUI::ControllerC>();
        auto dialog = std::make_unique<GUI::BaseDialogC>();
        dialog->SetTitleStr(L"Measuring");
        screen->AddDialog(0, std::move(dialog), true);
        GUI::AppMgntC::ShowController(std::move(screen));
    });
    HostC::Press({GUI::KEY_ONOFF});
    EXPECT_EQ(Screen().title, L"Measuring");
    EXPECT_EQ(Screen().message, L"Turn off ONLY in main menu");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(SwitchOff(), 0);
}

TEST_F(Station, SwitchesOffWhenTheInstrumentAsksForIt)
{
    SwitchOn();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ConfigSetManagement); });
    NMN::NimboSystemAccessorC::getNimboStatusController()->getInsturmentEventSubject()->Notify(0, 0);
    EXPECT_EQ(AwaitOff(), 0);
}

TEST_F(Station, LocksItsKeyboardWhileAComputerWorksWithIt)
{
    SwitchOn();
    auto* const status = CMN::CommonSystemAccessorC::getCommonSystemController()->getCommonStatusController();
    On([status] { status->setRemoteControllerApp(3); });
    On([] { CMN::CommonSystemAccessorC::getQuorixController()->getCommandSubject()->Notify(); });
    EXPECT_EQ(Screen().message, L"Instrument in Remote Mode ");
    HostC::Press({GUI::KEY_DOWN, GUI::KEY_ENTER});
    EXPECT_EQ(Screen().title, L"Main Menu");
    ASSERT_TRUE(HostC::WaitFor([](const GUI::ScreenStateT& screen) { return screen.message.empty(); }, 10000));
    EXPECT_EQ(status->getRemoteControllerApp(), 0);
    HostC::Type(L"3");
    EXPECT_EQ(Screen().title, L"Manage");
}

TEST_F(Station, ShowsItsSettingsAsIcons)
{
    SwitchOn();
    const auto use = [](WPI::EDMModeT mode, WPI::QTKModeEnumT recognition, bool compensator) {
        WPI::MeasConfigC config;
        EXPECT_TRUE(config.Get() && config.SetEDMMode(mode));
        config.SetQTKMode(recognition);
        config.SetCompensatorMode(compensator);
        EXPECT_TRUE(config.Activate());
    };
    On([&] { use(SDI::WMXMeasDataC::EDMModeT(1), SDI::WMXMeasDataC::QTKModeEnumT(0), true); });
    auto icons = Screen().icons;
    EXPECT_EQ(icons[0], 2);
    EXPECT_EQ(icons[2], 18);
    EXPECT_EQ(icons[3], 29);
    On([&] { use(SDI::WMXMeasDataC::EDMModeT(3), SDI::WMXMeasDataC::QTKModeEnumT(1), false); });
    icons = Screen().icons;
    EXPECT_EQ(icons[0], 1);
    EXPECT_EQ(icons[2], 20);
    EXPECT_EQ(icons[3], 27);
    On([&] { use(SDI::WMXMeasDataC::EDMModeT(1), SDI::WMXMeasDataC::QTKModeEnumT(0), true); });
}
} // namespace
