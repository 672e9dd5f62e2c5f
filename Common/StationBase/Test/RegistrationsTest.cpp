// Everything that menus, keys and applications open by its number.
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Interface.h"
#include "Common/StationBase/Test/TestSettings.h"

#include <gmock/gmock.h>
#include <set>

namespace {
using namespace GUI;
using CommandsT = ABL::CommandFactoryContainerC;
using ControllersT = ABL::ControllerFactoryContainerC;
using IdsT = std::set<unsigned short>;

const IdsT APPLICATIONS{602, 608, 10070};
const IdsT SCREENS{3,   4,   11,  21,  25,  29,  200, 201, 203, 205, 206, 207, 216, 218, 219,
                   220, 221, 222, 231, 234, 235, 241, 243, 244, 247, 403, 404, 405, 406, 414,
                   740, 954, 983, 223, 226, 228, 237, 411, 412, 413, 808, 809, 834};
const IdsT FUNCTIONS{1, 2, 5, 12, 20, 22, 23, 26, 27, 30, 31, 32, 34, 35, 36, 44, 45, 46, 47, 238, 240, 781, 782};
const IdsT PLAIN{833, 836, 955, 958, 959, 960, 961, 962, 963, 964, 966, 967, 968,
                 969, 970, 972, 974, 975, 976, 981, 984, 986, 987, 988, 989, 990};
const IdsT CONTROLLERS{3,   4,   9,   10,  11,  12,  16,  100, 101, 102, 104, 105, 106, 110, 111,
                       112, 113, 114, 115, 122, 200, 201, 203, 204, 205, 206, 207, 208, 209, 211,
                       212, 213, 214, 215, 216, 405, 413, 414, 415, 418, 422, 432, 434, 439};

class Registrations : public TestSettingsC {
protected:
    Registrations()
    {
        Fit("HWOptionKBXHotshoe", true);
        Fit("HWOptionGQR58", true);
    }

    // No instrument offers all. Each is tried on a station with everything fitted, and else on a field controller.
    static void Walk(IdsT ids, const std::function<bool(unsigned short)>& tryOne)
    {
        constexpr unsigned char ANTENNA_PORT = 4, ANTENNA = 8;
        Give(CCF::PROP_SENSOR_BOARD);
        Do([] {
            CCF::CommonConfiguratorC::c_poInstance->getCommonInterfaceController()->reportDevice(ANTENNA_PORT, ANTENNA,
                                                                                                 true);
        });
        std::erase_if(ids, tryOne);
        Give(CCF::PROP_REMOTE);
        std::erase_if(ids, tryOne);
        EXPECT_THAT(ids, testing::IsEmpty()) << "not made";
    }

    static bool IsInMainMenu() { return Screen().title == L"Main Menu" && !Screen().modal; }

    // A message goes with ENTER, the screen with ESC.
    static void CloseAgain(unsigned short id)
    {
        constexpr unsigned short CHANGE_FACE = 101; // ends by itself
        EXPECT_TRUE(id == CHANGE_FACE || !IsInMainMenu()) << id << " shows nothing";
        HostC::SaveScreenshot("screen-" + std::to_string(id) + ".png");
        BackToMainMenu(id);
    }

    static void BackToMainMenu(unsigned short id)
    {
        for (int presses = 0; !IsInMainMenu(); ++presses) {
            if (presses == 6)
                throw std::runtime_error(std::to_string(id) + " does not close: " + Failure().message());
            Press({Screen().modal && presses % 2 ? KEY_ENTER : KEY_ESC});
        }
    }
};

TEST_F(Registrations, EveryCommandIsMadeWithItsType)
{
    std::map<unsigned short, unsigned long> types{{602, 0}, {608, 0}, {10070, 2}};
    for (const auto& [ids, type] : {std::pair{SCREENS, 1}, {FUNCTIONS, 3}, {PLAIN, 0}}) {
        for (const auto id : ids)
            types[id] = type;
    }
    const auto ids = std::views::keys(types);
    Walk({ids.begin(), ids.end()}, [&](unsigned short id) {
        return Do([&] {
            const auto command = CommandsT::CreateCommandObject(id);
            return command && command->GetCommandId() == id && CommandsT::GetFactory(id)->GetCommandType() == types[id];
        });
    });
}

TEST_F(Registrations, EveryCommandsScreenOpensAndCloses)
{
    IdsT ids = SCREENS;
    ids.insert(APPLICATIONS.begin(), APPLICATIONS.end());
    Walk(ids, [this](unsigned short id) {
        if (!Do([=] { return CommandsT::CreateCommandObject(id) != nullptr; }))
            return false;
        Open(id);
        CloseAgain(id);
        return true;
    });
}

// As a key or another program does: some ask, some move the instrument, some only answer.
TEST_F(Registrations, EveryFunctionAndPlainCommandRuns)
{
    IdsT ids = FUNCTIONS;
    ids.insert(PLAIN.begin(), PLAIN.end());
    Walk(ids, [this](unsigned short id) {
        if (!Do([=] { return CommandsT::CreateCommandObject(id) != nullptr; }))
            return false;
        On([=] {
            if (CommandsT::GetFactory(id)->CanExecute())
                CommandsT::ExecuteCommand(id);
        });
        HostC::SaveScreenshot("command-" + std::to_string(id) + ".png");
        BackToMainMenu(id);
        return true;
    });
}

TEST_F(Registrations, EveryControllerOpensAndCloses)
{
    Walk(CONTROLLERS, [this](unsigned short id) {
        if (!Do([=] { return ControllersT::IsAvailable(id); }))
            return false;
        On([=] { ABL::RunController([=] { return ControllersT::CreateController(id); }, 0); });
        CloseAgain(id);
        return true;
    });
}
} // namespace
