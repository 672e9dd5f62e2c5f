// Opens every entry of the menus as a newcomer would, and goes on with CONT: each key must be answered by another
// screen or a message, and ESC must lead back. Each of these screens has a help. It finds the entries by itself.
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Hardware.h"
#include "Common/StationBase/Test/TestJob.h"
#include "Common/StationBase/Test/TestStation.h"
#include "NimboCore/Sensor/Config.h"
#include "Screenkit/Application.h"
#include "Screenkit/Keys.h"
#include "Screenkit/MenuDialog.h"
#include "Screenkit/Screen.h"

namespace {
using GUI::HostC;
using GUI::ScreenStateT;
using EntriesT = std::vector<unsigned short>;

// Live readings change by themselves.
StringC WithoutDigits(const ScreenStateT::ItemT& item)
{
    auto text = item.text;
    std::erase_if(text, [](wchar_t character) { return std::iswdigit(character) || character == L'-'; });
    return text;
}

// It may tell something else.
bool IsSamePage(const ScreenStateT& a, const ScreenStateT& b)
{
    return a.title == b.title && a.modal == b.modal && a.keys == b.keys && a.activeTab == b.activeTab &&
           std::ranges::equal(a.texts, b.texts, {}, WithoutDigits, WithoutDigits);
}

// The user has noticed something. A message that only goes away is no answer.
bool IsAnswer(const ScreenStateT& now, const ScreenStateT& former)
{
    return !IsSamePage(now, former) || (!now.message.empty() && now.message != former.message);
}

class MenuWalkC : public TestStationC {
protected:
    MenuWalkC()
    {
        m_iPace = 100;
        RemoveTestJobs();
        m_oFunctionObserver.Attach(GUI::AppMgntC::GetAppCloseSubject());
    }

    // Of the menu that shows; empty: another screen
    EntriesT GetEntries()
    {
        EntriesT entries;
        On([&] {
            auto* const menu = GetMenu();
            const auto selected = menu ? menu->GetSelected() : 0;
            for (unsigned short id = 1; menu && id < 1000; ++id)
                if (menu->SetSelected(id))
                    entries.push_back(id);
            if (menu)
                menu->SetSelected(selected);
        });
        return entries;
    }

    void Choose(unsigned short entry)
    {
        On([=] { GetMenu()->SetSelected(entry); });
        Press(GUI::KEY_ENTER);
    }

    // From the main menu or with the USER key
    void Open(const EntriesT& path, bool isUserMenu = false)
    {
        for (int i = 0; Screen().title != L"Main Menu" || Screen().modal; ++i) {
            if (i == 20)
                throw std::runtime_error(std::string("There is no way back from ") + Failure().message());
            const auto former = Screen();
            Press(GetAnswer(GUI::KEY_ESC));
            HostC::WaitFor([&](const auto& screen) { return !IsSamePage(screen, former); }, 1000); // it may take time
        }
        if (isUserMenu)
            Press(GUI::KEY_USER);
        for (const auto entry : path)
            Choose(entry);
    }

    void Walk(const EntriesT& path, bool isUserMenu = false)
    {
        Open(path, isUserMenu);
        auto entries = GetEntries();
        ASSERT_FALSE(entries.empty());
        if (path.empty() && !isUserMenu)
            std::rotate(entries.begin() + 1, entries.begin() + 2, entries.end()); // programs make jobs: the last
        m_oMenus.insert(Screen().title);
        ExpectHelp(Screen());
        for (const auto entry : entries) {
            Open(path, isUserMenu);
            const auto menu = Screen();
            const int done = m_iFunctionsDone;
            Choose(entry);
            const auto answers = [&](const auto& screen) {
                return IsAnswer(screen, menu) || screen.icons != menu.icons || m_iFunctionsDone != done;
            };
            EXPECT_TRUE(HostC::WaitFor(answers, 10000))
                << "Entry " << entry << " does nothing: " << Failure().message();
            if (m_oMenus.contains(Screen().title) && !Screen().modal) { // done at once
                EXPECT_TRUE(isUserMenu || path.empty() || Screen().title != L"Main Menu")
                    << "Entry " << entry << " of " << UTL::ToUtf8(menu.title) << " has closed by itself";
                continue;
            }
            auto next = path;
            next.push_back(entry);
            if (!Screen().modal && !GetEntries().empty())
                Walk(next, isUserMenu);
            else
                GoOn();
        }
    }

    static void ExpectHelp(const ScreenStateT& screen)
    {
        constexpr std::size_t SHIFT_F1 = 6;
        EXPECT_TRUE(screen.modal || screen.keys[SHIFT_F1] == L"HELP") << "No help: " << UTL::ToUtf8(screen.title);
    }

    void GoOn()
    {
        for (int i = 0; i < 6 && (Screen().modal || !m_oMenus.contains(Screen().title)); ++i) {
            const auto former = Screen();
            ExpectHelp(former);
            if (!former.modal && !former.keyEnabled[0])
                return;
            Press(GetAnswer(GUI::KEY_F1));
            EXPECT_TRUE(HostC::WaitFor([&](const auto& screen) { return IsAnswer(screen, former); }, 10000))
                << UTL::ToUtf8(former.keys[0]) << " does nothing: " << Failure().message();
            if (IsSamePage(Screen(), former))
                return; // it says what is missing
        }
    }

private:
    static GUI::MenuDialogC* GetMenu()
    {
        return dynamic_cast<GUI::MenuDialogC*>(GUI::ScreenC::Instance().GetActiveDialog());
    }

    static void Press(unsigned short key)
    {
        HostC::Press({key});
        HostC::WaitIdle(PATIENCE_MS);
    }

    // The last key of a message, such as OK or YES; else the one given
    static unsigned short GetAnswer(unsigned short key)
    {
        const auto screen = Screen();
        for (unsigned short i = 0; i < 6 && screen.modal; ++i)
            if (screen.keyEnabled[i] && !screen.keys[i].empty())
                key = GUI::KEY_F1 + i;
        return key;
    }

    // Titles of those that were opened
    std::set<StringC> m_oMenus;

    // A search or a turn is an application of its own. It may find its prism before the screen has shown that it runs.
    std::atomic<int> m_iFunctionsDone = 0;
    OBS::ObserverC m_oFunctionObserver{[this](unsigned short application, unsigned long) {
                                           const auto* const factory =
                                               ABL::CommandFactoryContainerC::GetFactory(application);
                                           if (factory && factory->GetCommandType() == ABL::CT_Function)
                                               ++m_iFunctionsDone;
                                       },
                                       OBS::UM_DIRECT};
};

enum class CardT { Empty, WithEmptyJob, Out };

class Menus : public MenuWalkC, public testing::WithParamInterface<CardT> {};

TEST_P(Menus, LeadOnAndBack)
{
    BSS::HAL::SimulationC::Instance().InsertCard(GetParam() != CardT::Out);
    SwitchOn();
    if (GetParam() == CardT::WithEmptyJob)
        On([] { MakeTestJob(L"Site", ABL::AppSystemInfoC::GetDefaultDevice()); });
    Walk({});
    Walk({}, true);
    Open({});
    EXPECT_EQ(SwitchOff(), 0);
}
INSTANTIATE_TEST_SUITE_P(Card, Menus, testing::Values(CardT::Empty, CardT::WithEmptyJob, CardT::Out));

// However a program is left, the next one finds the user's own settings.
class Programs : public MenuWalkC {
protected:
    auto GetSettings()
    {
        WPI::MeasConfigC config;
        On([&] { EXPECT_TRUE(config.Get()); });
        return std::tuple(config.GetReflector(), config.GetReflectorHeight(), config.GetEDMKind(), config.GetEDMMode(),
                          config.GetQTKMode());
    }

    void LeaveEach(const std::function<void()>& leave)
    {
        constexpr unsigned short PROGRAMS = 2;
        SwitchOn();
        On([] {
            MakeTestJob(L"Site", ABL::AppSystemInfoC::GetDefaultDevice());
            WPI::MeasConfigC config;
            EXPECT_TRUE(config.Get() && config.SetReflector(L"Mini Prism"));
            config.SetReflectorHeight(1.234F, SDI::WMXMeasDataC::DS_Entered);
            EXPECT_TRUE(config.Activate());
        });
        const auto settings = GetSettings();
        Open({PROGRAMS});
        for (const auto entry : GetEntries()) {
            Open({PROGRAMS, entry});
            const auto title = Screen().title;
            GoOn();
            leave();
            EXPECT_EQ(GetSettings(), settings) << UTL::ToUtf8(title);
        }
        Open({});
        EXPECT_EQ(SwitchOff(), 0);
    }
};

TEST_F(Programs, GiveTheUsersSettingsBackWhenTheyAreLeft)
{
    LeaveEach([this] { Open({}); });
}

TEST_F(Programs, GiveTheUsersSettingsBackWhenTheInstrumentStops)
{
    LeaveEach([this] {
        WBL::StopSystem();
        AwaitOff();
        SwitchOn();
    });
}

TEST_F(Programs, GiveTheUsersSettingsBackAfterAPowerFailure)
{
    LeaveEach([this] { FailPower(); });
}
} // namespace
