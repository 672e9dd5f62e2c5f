#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Registry/Commands.h"
#include "Screenkit/Config.h"

namespace {
using GUI::HostC;

class ConfigSets : public TestStationC {};

TEST_F(ConfigSets, AreCopiedEditedAndDeleted)
{
    SwitchOn();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ConfigSetManagement); });
    ASSERT_EQ(Screen().title, L"Configuration Sets");
    HostC::Press({GUI::KEY_F2});
    HostC::Type(L"Bridge");
    HostC::Press({GUI::KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"Bridge"));

    // What is typed for the new set stays its own.
    HostC::Press({GUI::KEY_F3});
    HostC::Type(L"over the Aare");
    HostC::Press({GUI::KEY_F1, GUI::KEY_SHIFT, GUI::KEY_F6});
    EXPECT_EQ(Screen().title, L"Configuration Sets");
    HostC::Press({GUI::KEY_F3});
    EXPECT_TRUE(Screen().Contains(L"over the Aare"));
    HostC::Press({GUI::KEY_ESC, GUI::KEY_DOWN, GUI::KEY_F3});
    EXPECT_FALSE(Screen().Contains(L"over the Aare"));

    HostC::Press({GUI::KEY_ESC, GUI::KEY_UP, GUI::KEY_F4, GUI::KEY_F6});
    EXPECT_FALSE(Screen().Contains(L"Bridge"));
    HostC::Press({GUI::KEY_F4});
    EXPECT_TRUE(Screen().Contains(L"cannot be deleted"));
    HostC::Press({GUI::KEY_F4, GUI::KEY_ESC});
    EXPECT_EQ(SwitchOff(), 0);
}

TEST_F(ConfigSets, KeepTheirOwnUnitsAndMasks)
{
    const auto expectInForce = [this](GUI::UnitDistanceC::UnitT unit, const StringC& mask) {
        On([&] {
            EXPECT_EQ(GUI::ConfigC::Instance()->GetUnitDistance(), unit);
            EXPECT_EQ(ABL::DisplayMaskT::Load(0).name, mask);
        });
    };
    SwitchOn();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ConfigSetManagement); });
    HostC::Press({GUI::KEY_F2});
    HostC::Type(L"Bridge");
    HostC::Press({GUI::KEY_F1, GUI::KEY_F3, GUI::KEY_F1});
    ASSERT_EQ(Screen().title, L"Units & Formats");
    HostC::Press({GUI::KEY_RIGHT, GUI::KEY_F1});
    HostC::Type(L"Piers");
    HostC::Press({GUI::KEY_F1, GUI::KEY_SHIFT, GUI::KEY_F6});
    expectInForce(GUI::UnitDistanceC::Metre, L"Survey");
    HostC::Press({GUI::KEY_F1});
    expectInForce(GUI::UnitDistanceC::IntFoot, L"Piers");

    // The set in force is changed at once.
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ConfigSetManagement); });
    HostC::Press({GUI::KEY_F3, GUI::KEY_F1, GUI::KEY_RIGHT, GUI::KEY_F1, GUI::KEY_SHIFT, GUI::KEY_F6});
    expectInForce(GUI::UnitDistanceC::IntFootInch, L"Piers");

    // A new set is a copy of the selected one; DEFLT brings back all that was delivered.
    HostC::Press({GUI::KEY_ESC});
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ConfigSetManagement); });
    HostC::Press({GUI::KEY_F2});
    HostC::Type(L"Tunnel");
    HostC::Press({GUI::KEY_F1, GUI::KEY_F1});
    expectInForce(GUI::UnitDistanceC::IntFootInch, L"Piers");
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ConfigSetManagement); });
    HostC::Press({GUI::KEY_SHIFT, GUI::KEY_F5, GUI::KEY_F6});
    expectInForce(GUI::UnitDistanceC::Metre, L"Survey");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(SwitchOff(), 0);
}

// Its CONT would write the units of the first set into the second.
TEST_F(ConfigSets, AScreenFollowsTheSetThatIsChosenAboveIt)
{
    constexpr unsigned long UNITS = 235, SETS = 602;
    const auto open = [this](unsigned long command) {
        On([=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); });
    };
    SwitchOn();
    open(SETS);
    HostC::Press({GUI::KEY_F2});
    HostC::Type(L"Bridge");
    HostC::Press({GUI::KEY_F1, GUI::KEY_F3, GUI::KEY_F1});
    ASSERT_EQ(Screen().title, L"Units & Formats");
    HostC::Press({GUI::KEY_RIGHT, GUI::KEY_F1, GUI::KEY_SHIFT, GUI::KEY_F6, GUI::KEY_ESC});

    open(UNITS);
    ASSERT_EQ(Screen().title, L"Units & Formats");
    open(SETS);
    HostC::Press({GUI::KEY_UP, GUI::KEY_F1});
    On([] { EXPECT_EQ(ABL::AppSystemInfoC::GetCurrentConfigurationSet(), L"Bridge"); });
    ASSERT_EQ(Screen().title, L"Units & Formats");
    HostC::Press({GUI::KEY_F1});
    On([] { EXPECT_EQ(GUI::ConfigC::Instance()->GetUnitDistance(), GUI::UnitDistanceC::IntFoot); });
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(SwitchOff(), 0);
}
} // namespace
