#include "Baselink/System.h"
#include "Common/StationBase/Test/TestStation.h"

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
} // namespace
