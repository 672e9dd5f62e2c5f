#include "Appframe/Settings/ConfigScreens.h"

#include "Appframe/Measuring/MeasurementGps.h"
#include "Appframe/Settings/DeviceScreens.h"
#include "Appframe/Settings/StatusScreens.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Test/TestInstrument.h"
#include "Registry/Controllers.h"
#include "Screenkit/Config.h"

namespace {
using namespace GUI;

class ConfigScreens : public TestInstrumentC {
protected:
    static void Show(std::unique_ptr<ControllerC> screen) { AppMgntC::ShowController(std::move(screen)); }
};

TEST_F(ConfigScreens, UnitsComeIntoForceWithCont)
{
    On([] { Show(std::make_unique<ABL::UnitsFormatsControllerC>()); });
    EXPECT_EQ(Screen().title, L"Units & Formats");
    EXPECT_TRUE(Screen().Contains(L"Metre (m)"));
    HostC::Press({KEY_RIGHT, KEY_ESC});
    EXPECT_EQ(ConfigC::Instance()->GetUnitDistance(), UnitDistanceC::Metre);

    On([] { Show(std::make_unique<ABL::UnitsFormatsControllerC>()); });
    HostC::Press({KEY_RIGHT, KEY_F1});
    EXPECT_EQ(ConfigC::Instance()->GetUnitDistance(), UnitDistanceC::IntFoot);
    ABL::UnitsFormatsModelC stored;
    EXPECT_TRUE(stored.LoadConfigData());
    EXPECT_EQ(stored.m_lUnitDistance, UnitDistanceC::IntFoot);
    EXPECT_TRUE(ABL::UnitsFormatsModelC().StoreConfigData());
}

// What has no receiver says so and leaves.
TEST_F(ConfigScreens, GnssScreensTellThatThereIsNoReceiver)
{
    using MakeT = std::unique_ptr<ControllerC> (*)();
    static constexpr MakeT Screens[] = {
        [] { return std::unique_ptr<ControllerC>(new ABL::GPSSatelliteControllerC); },
        [] { return std::unique_ptr<ControllerC>(new ABL::ConfigSatSettingsControllerC); },
        [] { return std::unique_ptr<ControllerC>(new GPM::InitMenuPanelControllerC); },
        [] { return ABL::ControllerFactoryContainerC::CreateController(CTR::GnssPoint); }};
    const auto before = Screen().title;
    for (const auto make : Screens) {
        Start([make] { Show(make()); });
        EXPECT_TRUE(Screen().Contains(L"No GNSS antenna is connected."));
        HostC::Press({KEY_F4});
        EXPECT_EQ(Screen().title, before);
        EXPECT_FALSE(Screen().modal);
    }
}

// Every other screen opens and closes by its keys, without a port or device too.
TEST_F(ConfigScreens, SettingsOpenAndStore)
{
    struct ScreenT {
        const wchar_t* title;
        std::function<std::unique_ptr<ControllerC>()> make;

        // Change what it shows; none: it only tells, or needs a device
        std::vector<unsigned short> keys = {};
    };
    const auto byNumber = [](unsigned short id) {
        return [id] { return ABL::ControllerFactoryContainerC::CreateController(id); };
    };
    const ScreenT Screens[] = {
        {L"Coding", byNumber(2), {KEY_RIGHT}},
        {L"Ethernet", byNumber(428)},
        {L"Display Settings",
         [] { return std::make_unique<ABL::ConfigDisplayTabbedControllerC>(); },
         {KEY_DOWN, KEY_RIGHT}},
        {L"Local Time Zone", [] { return std::make_unique<ABL::ConfigTimeInitPosControllerC>(); }, {'2', KEY_ENTER}},
        {L"Serial Port",
         [] { return std::make_unique<ABL::ConfigDeviceControllerC>(nullptr, ABL::DeviceScreenT::Serial); }},
        {L"Phone", [] { return std::make_unique<ABL::StatusDeviceCtrlC>(nullptr, ABL::DeviceScreenT::Phone); }},
        {L"Internet", [] { return std::make_unique<ABL::StatusInternetControllerC>(); }}};
    const auto before = Screen().title;
    const auto shown = [] {
        StringC texts;
        for (const auto& item : Screen().texts)
            texts += item.text + L'|';
        return UTL::ToUtf8(texts);
    };
    for (const auto& [title, make, keys] : Screens) {
        SCOPED_TRACE(UTL::ToUtf8(title));
        On([&] { Show(make()); });
        EXPECT_EQ(Screen().title, title);
        const auto unchanged = shown();
        for (const auto key : keys)
            HostC::Press({key});
        const auto changed = shown();
        HostC::Press({KEY_F1});
        ASSERT_EQ(Screen().title, before);
        if (keys.empty())
            continue;
        EXPECT_NE(changed, unchanged);
        On([&] { Show(make()); });
        EXPECT_EQ(shown(), changed);
        for (const auto key : keys) // back to what other tests expect
            HostC::Press({static_cast<unsigned short>(key == KEY_RIGHT     ? int{KEY_LEFT}
                                                      : std::iswdigit(key) ? '0'
                                                                           : key)});
        HostC::Press({KEY_F1});
    }
}
} // namespace
