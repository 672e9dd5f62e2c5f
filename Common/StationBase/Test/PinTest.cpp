#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/System.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Registry/Commands.h"

namespace {
using GUI::HostC;

class Pin : public TestStationC {
protected:
    static void Set(const std::string& pin)
    {
        auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
        ASSERT_TRUE(system && system->getPinController()->setPin(pin) == CPI::RC_OK);
    }

    // The fixed keys and all status icons
    static void TryAll()
    {
        HostC::Press({GUI::KEY_USER, GUI::KEY_PROG});
        for (short x = 5; x < HostC::WIDTH; x += 10) {
            HostC::Touch(x, 5, true);
            HostC::Touch(x, 5, false);
        }
        HostC::WaitIdle();
    }
};

TEST_F(Pin, NothingElseWorksBeforeIt)
{
    SwitchOn();
    Set("2580");
    SwitchOff();
    std::thread firmware([] { WBL::StartSystem(); });
    EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.title == L"PIN Code"; }, PATIENCE_MS));
    TryAll();
    EXPECT_EQ(Screen().title, L"PIN Code");
    HostC::Type(L"2580");
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(Screen().title, L"Main Menu");
    TryAll();
    EXPECT_NE(Screen().title, L"Main Menu");
    Set("");
    WBL::StopSystem();
    firmware.join();
}

TEST_F(Pin, EachEntryReplacesTheOneBefore)
{
    SwitchOn();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::PowerUpAndDown); });
    HostC::Press({GUI::KEY_F6, GUI::KEY_RIGHT, GUI::KEY_DOWN});
    const auto type = [this](const wchar_t* first, const wchar_t* again) {
        HostC::Type(first);
        HostC::Press({GUI::KEY_DOWN});
        HostC::Type(again);
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Offsets); });
        HostC::Press({GUI::KEY_ESC}); // what was typed is still there
        HostC::Press({GUI::KEY_F1});
    };
    type(L"123", L"123");
    EXPECT_TRUE(Shows(L"4"));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_FALSE(Screen().Contains(L"*"));
    type(L"1234", L"1243");
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_FALSE(Screen().Contains(L"*"));
    HostC::Type(L"77");
    HostC::Press({GUI::KEY_DOWN, GUI::KEY_UP});
    HostC::SaveScreenshot("pin.png");
    type(L"1379", L"1379");
    EXPECT_EQ(Screen().title, L"Main Menu");
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::PowerUpAndDown); });
    HostC::Press({GUI::KEY_F6, GUI::KEY_DOWN});
    type(L"2580", L"2580");
    EXPECT_EQ(Screen().title, L"Main Menu");
    SwitchOff();
    std::thread firmware([] { WBL::StartSystem(); });
    EXPECT_TRUE(HostC::WaitFor([](const auto& screen) { return screen.title == L"PIN Code"; }, PATIENCE_MS));
    HostC::Type(L"2580");
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(Screen().title, L"Main Menu");
    Set("");
    WBL::StopSystem();
    firmware.join();
}

// No set keeps one: what is typed there would lock the instrument at once.
TEST_F(Pin, IsNotChangedForAnotherConfigurationSet)
{
    SwitchOn();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ConfigSetManagement); });
    HostC::Press({GUI::KEY_F2});
    HostC::Type(L"Night");
    HostC::Press({GUI::KEY_F1, GUI::KEY_F3});
    for (int screens = 0; screens < 20 && Screen().title != L"Start Up & Power Down"; ++screens)
        HostC::Press({GUI::KEY_F1});
    HostC::Press({GUI::KEY_F6});
    ASSERT_TRUE(Screen().Contains(L"Use PIN"));
    HostC::Press({GUI::KEY_RIGHT, GUI::KEY_DOWN});
    HostC::Type(L"2580");
    HostC::Press({GUI::KEY_DOWN});
    HostC::Type(L"2580");
    HostC::SaveScreenshot("pin-of-another-set.png");
    HostC::Press({GUI::KEY_F1});
    EXPECT_EQ(Screen().title, L"Configuration Sets");
    On([] {
        KBX::PinDataT data;
        auto* const pin = CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController();
        EXPECT_TRUE(pin->getStatus(data) == CPI::RC_OK && data.ucInUse == 0);
    });
    Set("");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(SwitchOff(), 0);
}
} // namespace
