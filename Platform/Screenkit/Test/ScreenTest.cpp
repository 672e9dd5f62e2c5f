#include "Screenkit/Controller.h"
#include "Screenkit/HourGlas.h"
#include "Screenkit/Lines.h"
#include "Screenkit/MenuDialog.h"
#include "Screenkit/MessageDialog.h"
#include "Screenkit/ModalDelay.h"
#include "Screenkit/RunningApps.h"
#include "Screenkit/TabbedController.h"
#include "Screenkit/Test/TestDesktop.h"
#include "Screenkit/Timer.h"

#include <gmock/gmock.h>
#include <thread>

using namespace GUI;
using testing::ElementsAre;

namespace {
using EventsT = std::vector<std::string>;

// What happened, in order
EventsT& Events()
{
    static EventsT s_vecEvents;
    return s_vecEvents;
}

void Note(const std::string& strEvent)
{
    Events().push_back(strEvent);
}

EventsT TakeEvents()
{
    return std::exchange(Events(), {});
}

class NotingDialogC : public BaseDialogC {
public:
    explicit NotingDialogC(std::string strName) : m_strName(std::move(strName))
    {
        SetTitleStr(UTL::FromUtf8(m_strName));
    }

    bool ConfirmClose(bool byUser) override
    {
        Note(m_strName + (byUser ? " asked by user" : " asked"));
        return true;
    }
    void OnInitDialog() override { Note(m_strName + " init"); }
    void OnDialogActivated() override { Note(m_strName + " activated"); }
    void OnDialogClosed(long code) override { Note(m_strName + " closed " + std::to_string(code)); }
    void OnShow() override { Note(m_strName + " show"); }
    void OnHide() override { Note(m_strName + " hide"); }

private:
    const std::string m_strName;
};

class NotingControllerC : public ControllerC {
public:
    explicit NotingControllerC(std::string strName, bool bDialog = true) : m_strName(std::move(strName))
    {
        if (bDialog)
            AddDialog(0, std::make_unique<NotingDialogC>(m_strName + ".dialog"), true);
    }

    bool ConfirmClose(bool byUser) override
    {
        Note(m_strName + (byUser ? " asked by user" : " asked"));
        return !m_bRefuses;
    }
    void OnInitController() override { Note(m_strName + " init"); }
    void OnControllerActivated() override
    {
        Note(m_strName + " activated");
        ControllerC::OnControllerActivated();
    }
    void OnControllerClosed(long code) override { Note(m_strName + " closed " + std::to_string(code)); }
    void OnActiveControllerClosed(long id, long code) override
    {
        Note(m_strName + " child " + std::to_string(id) + " closed " + std::to_string(code));
        EXPECT_EQ(GetActiveControllerID(), id);
        DestroyController(id);
    }
    void OnTabActivated() override { Note(m_strName + " tab on"); }
    void OnTabDeactivated() override { Note(m_strName + " tab off"); }

    bool m_bRefuses = false;

private:
    const std::string m_strName;
};

class ScreenTest : public TestDesktopC {
protected:
    ScreenTest() { TakeEvents(); }

    // Runs the controller in an application of its own
    template <class C>
    C* Run(std::unique_ptr<C> poController, unsigned long ulType = 77)
    {
        C* const po = poController.get();
        On([&] { AppMgntC::ShowController(std::move(poController), ulType); });
        return po;
    }
};

// Pages one after the other
class WizardC : public ControllerC {
public:
    WizardC()
    {
        AddDialog(0, std::make_unique<NotingDialogC>("First"), true);
        AddDialog(1, std::make_unique<NotingDialogC>("Second"));
        SetFunctionKey(F1, L"CONT", [this] { GetActiveDialog()->Close(EC_KEY_CONT); });
    }
    void OnActiveDialogClosed(long id, long code) override
    {
        if (id == 0 && code == EC_KEY_CONT)
            SetActiveDialog(1);
    }
};
} // namespace

TEST_F(ScreenTest, WizardLeadsFromPageToPageAndBackToTheMenu)
{
    Run(std::make_unique<WizardC>());
    EXPECT_EQ(Screen().title, L"First");
    EXPECT_EQ(Screen().keys[0], L"CONT");
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"Second");
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"Main Menu");
    On([] { EXPECT_FALSE(AppMgntC::IsAppRunning(77)); });
}

TEST_F(ScreenTest, ControllerThatIsRunAgainBeginsWithItsFirstDialog)
{
    auto poOwner = std::make_unique<ControllerC>();
    auto* const po = poOwner.get();
    po->AddDialog(0, std::make_unique<NotingDialogC>("Owner"), true);
    po->AddController(7, std::make_unique<WizardC>());
    Run(std::move(poOwner));
    for (int i = 0; i < 2; ++i) {
        On([po] { po->SetActiveController(7); });
        EXPECT_EQ(Screen().title, L"First");
        HostC::Press({KEY_F1, KEY_F1});
        EXPECT_EQ(Screen().title, L"Owner");
    }
}

TEST_F(ScreenTest, ChildCoversItsOwnerAndGivesTheScreenBack)
{
    auto* const poOwner = Run(std::make_unique<NotingControllerC>("A"));
    EXPECT_THAT(TakeEvents(),
                ElementsAre("A init", "A activated", "A.dialog init", "A.dialog activated", "A.dialog show"));
    On([=] {
        poOwner->AddController(5, std::make_unique<NotingControllerC>("B"));
        poOwner->SetActiveController(5);
        EXPECT_EQ(DesktopC::GetCurrentController(), poOwner->GetController(5));
    });
    EXPECT_THAT(TakeEvents(), ElementsAre("B init", "B activated", "A.dialog hide", "B.dialog init",
                                          "B.dialog activated", "B.dialog show"));
    HostC::Press({KEY_ESC});
    EXPECT_THAT(TakeEvents(), ElementsAre("B.dialog asked by user", "B asked by user", "B.dialog closed 2",
                                          "B closed 2", "A child 5 closed 2", "B.dialog hide", "A.dialog show"));
    On([=] { EXPECT_EQ(poOwner->GetController(5), nullptr); });
}

TEST_F(ScreenTest, RefusedClosingLeavesEverythingAsItIs)
{
    auto* const poController = Run(std::make_unique<NotingControllerC>("A"));
    poController->m_bRefuses = true;
    TakeEvents();
    HostC::Press({KEY_ESC});
    EXPECT_THAT(TakeEvents(), ElementsAre("A.dialog asked by user", "A asked by user"));
    On([=] { EXPECT_FALSE(poController->Close(FunctionKeyI::EC_KEY_CONT)); });
    EXPECT_EQ(Screen().title, L"A.dialog");

    // QUIT of the application does not ask what runs in it
    HostC::Press({KEY_SHIFT, KEY_F6});
    EXPECT_EQ(Screen().title, L"Main Menu");
}

TEST_F(ScreenTest, MainMenuStaysOpen)
{
    HostC::Press({KEY_ESC, KEY_SHIFT, KEY_F6});
    EXPECT_EQ(Screen().title, L"Main Menu");
    EXPECT_EQ(Screen().keys[11], L"");
}

// Tells when it stands below another application
class NotingApplicationC : public SingleControllerAppC, public SuspendableI {
public:
    explicit NotingApplicationC(std::string strName) : m_strName(std::move(strName))
    {
        SetController(std::make_unique<ControllerC>())->AddDialog(0, std::make_unique<BaseDialogC>(), true);
    }
    void OnSuspend() override { Note(m_strName + " suspended"); }
    void OnResume() override { Note(m_strName + " resumed"); }
    void OnInitApplication() override { Note(m_strName + " begins"); }
    void OnApplicationClosed(long) override { Note(m_strName + " ends"); }

private:
    const std::string m_strName;
};

TEST_F(ScreenTest, ApplicationsHearWhenAnotherOpensAboveThemAndHasGone)
{
    constexpr unsigned long SURVEY = 10000, STAKEOUT = 10005, REFLECTORS = 608, LEVEL = 405;
    const auto open = [this](unsigned long ulNumber, const char* szName) {
        On([=] {
            AppMgntC::SetActiveApp(ulNumber, [=] {
                Note(std::string(szName) + " made");
                return std::make_unique<NotingApplicationC>(szName);
            });
        });
    };
    open(SURVEY, "Survey");
    for (const auto ulStep : {0UL, LEVEL})
        Run(std::make_unique<ControllerC>(), ulStep)->AddDialog(0, std::make_unique<BaseDialogC>(), true);
    EXPECT_THAT(TakeEvents(), ElementsAre("Survey made", "Survey begins")) << "its own steps do not suspend it";

    open(STAKEOUT, "Stakeout");
    open(REFLECTORS, "Reflectors");
    EXPECT_THAT(TakeEvents(), ElementsAre("Survey suspended", "Stakeout made", "Stakeout begins", "Stakeout suspended",
                                          "Reflectors made", "Reflectors begins"));
    On([=] {
        auto* const poSurvey = AppMgntC::GetApplication(SURVEY);
        auto* const poStakeout = AppMgntC::GetApplication(STAKEOUT);
        EXPECT_EQ(AppMgntC::GetFrontApp(), AppMgntC::GetApplication(REFLECTORS));
        EXPECT_EQ(AppMgntC::GetProgramBelow(), poStakeout);
        EXPECT_EQ(AppMgntC::GetProgramBelow(poStakeout), poSurvey);
        EXPECT_EQ(AppMgntC::GetProgramBelow(poSurvey), nullptr);
        poStakeout->Close(0);
    });
    EXPECT_THAT(TakeEvents(), ElementsAre("Stakeout ends")) << "the survey still stands below the reflectors";
    On([=] { AppMgntC::GetApplication(REFLECTORS)->Close(0); });
    EXPECT_THAT(TakeEvents(), ElementsAre("Reflectors ends", "Survey resumed"));
}

TEST_F(ScreenTest, AChangeFromOutsideIsMadeAsByAnApplicationAbove)
{
    const auto change = [] {
        AppMgntC::Interrupt([] {
            Note("changed");
            DesktopC::Post([] {
                MessageDialogC oMessage;
                oMessage.SetMessageStr(L"Another file");
                oMessage.Execute();
                Note("told");
            });
        });
    };
    On([] {
        auto* const poSurvey = AppMgntC::SetActiveApp(std::make_unique<NotingApplicationC>("Survey"));
        poSurvey->SetType(10000);
        poSurvey->SetFunctionKey(FunctionKeyI::F4, L"REC", [] { Note("stored"); });
    });
    TakeEvents();

    // In a handler, with a key behind it that was pressed before anybody could know
    On([&] {
        change();
        HostC::Key(KEY_F4, true);
        HostC::Key(KEY_F4, false);
        Note("handler ends");
    });
    EXPECT_THAT(TakeEvents(), ElementsAre("handler ends", "Survey suspended", "changed", "Survey resumed", "told"));
    HostC::Press({KEY_F4});
    EXPECT_THAT(TakeEvents(), ElementsAre("stored"));

    // Under a message, and in a wait
    const std::pair<const char*, std::function<void()>> aoCases[] = {
        {"message", [] { MessageDialogC().Execute(); }},
        {"wait", [] { ModalDelayC().Execute(); }},
    };
    for (const auto& [szCase, fnWait] : aoCases) {
        Start([fnWait] {
            fnWait();
            Note("over");
        });
        std::thread(change).join();
        HostC::WaitIdle();
        EXPECT_THAT(TakeEvents(), ElementsAre()) << szCase;
        HostC::Press({KEY_ESC});
        EXPECT_THAT(TakeEvents(), ElementsAre("over", "Survey suspended", "changed", "Survey resumed")) << szCase;
        HostC::Press({KEY_F4});
        EXPECT_THAT(TakeEvents(), ElementsAre("told")) << szCase;
    }
}

TEST_F(ScreenTest, ObserverAttachedAfterTheStartHearsOfTheEnd)
{
    class HastyC : public ApplicationC {
        void OnInitApplication() override { Close(42); }
    };
    unsigned long ulCode = 0;
    OBS::ObserverC oObserver([&](unsigned short, unsigned long ul) { ulCode = ul; });
    On([&] {
        auto* const poApplication = AppMgntC::SetActiveApp(std::make_unique<HastyC>());
        ASSERT_NE(poApplication, nullptr);
        EXPECT_TRUE(oObserver.Attach(poApplication->GetOnApplicationClosedSubject()));
    });
    EXPECT_EQ(ulCode, 42u);
    On([&] { oObserver.Detach(); });
}

TEST_F(ScreenTest, InnermostDefinitionOfAKeyWins)
{
    int iPressed = 0;
    auto* const poController = Run(std::make_unique<NotingControllerC>("A"));
    On([&] {
        auto* const poApplication = poController->GetApplication();
        poApplication->SetFunctionKey(FncKeys::SHF2, L"CONF", [&] { iPressed = 1; });
        poApplication->SetFunctionKey(FncKeys::F5, L"APP", [&] { iPressed = 2; });
        poController->SetFunctionKey(FncKeys::F5, L"CTRL", [&] { iPressed = 3; });
        poController->GetDialog(0)->SetFunctionKey(FncKeys::F3, L"OFF", [&] { iPressed = 4; });
        poController->GetDialog(0)->EnableFunctionKey(FncKeys::F3, false);
    });
    EXPECT_EQ(Screen().keys[FncKeys::F5], L"CTRL");
    EXPECT_FALSE(Screen().keyEnabled[FncKeys::F3]);
    HostC::Press({KEY_F5});
    EXPECT_EQ(iPressed, 3);
    HostC::Press({KEY_F3});
    EXPECT_EQ(iPressed, 3);
    HostC::Press({KEY_SHIFT, KEY_F2});
    EXPECT_EQ(iPressed, 1);
    EXPECT_FALSE(Screen().shift);
    On([&] { poController->GetDialog(0)->HideFunctionKey(FncKeys::F5); });
    EXPECT_EQ(Screen().keys[FncKeys::F5], L"");
}

TEST_F(ScreenTest, HelpTellsOnlyOfKeysThatAreThere)
{
    auto* const poDialog = Show(std::make_unique<StandardDialogC>());
    const auto getHelp = [&](const StringC& strHelp) {
        On([&] { poDialog->SetHelpStr(strHelp); });
        HostC::Press({KEY_SHIFT, KEY_F1});
        HostC::WaitIdle();
        StringC strShown;
        for (const auto& oLine : Screen().texts)
            strShown += oLine.text + L"|";
        HostC::Press({KEY_ESC});
        return strShown;
    };
    On([&] {
        poDialog->SetFunctionKey(FncKeys::F2, L"DIST", [] {});
        poDialog->SetFunctionKey(FncKeys::SHF3, L"FIT", [] {});
    });
    const StringC strHelp = L"Of 1.5 m. {DIST} or {REC}.\n{DIST} goes. {FIT} fits. {REC} stores.";
    EXPECT_THAT(getHelp(strHelp), testing::HasSubstr(L"Of 1.5 m. DIST goes. SHIFT FIT fits.|"));
    On([&] { poDialog->SetFunctionKey(FncKeys::F3, L"REC", [] {}); });
    EXPECT_THAT(getHelp(strHelp),
                testing::HasSubstr(L"Of 1.5 m. DIST or REC.|DIST goes. SHIFT FIT fits. REC stores.|"));
}

TEST_F(ScreenTest, TheHourGlassGoesWhileADialogWaitsForTheUser)
{
    Start([] {
        const HourGlasC oBusy;
        StandardDialogModalC oDialog;
        oDialog.SetTitleStr(L"Rename");
        oDialog.Execute();
    });
    EXPECT_TRUE(HostC::WaitFor([](const ScreenStateT& o) { return o.title == L"Rename" && !o.busy; }));
    HostC::Press({KEY_ESC});
    EXPECT_EQ(Screen().title, L"Main Menu");
}

TEST_F(ScreenTest, ACapitalLetterLeavesShiftOff)
{
    HostC::Key(KEY_SHIFT, true);
    HostC::Press({'H'});
    HostC::Key(KEY_SHIFT, false);
    HostC::WaitIdle();
    EXPECT_FALSE(Screen().shift);
}

TEST_F(ScreenTest, HeldShiftStaysUntilItIsReleased)
{
    HostC::Key(KEY_SHIFT, true);
    HostC::Press({KEY_F2, KEY_F3});
    EXPECT_TRUE(Screen().shift);
    HostC::Key(KEY_SHIFT, false);
    HostC::WaitIdle();
    EXPECT_FALSE(Screen().shift);
}

TEST_F(ScreenTest, MessageAnswersWhileTheScreenLivesOn)
{
    struct CaseT {
        unsigned long ulMask;
        unsigned short unKey;
        short sAnswer;
    };
    const CaseT aoCases[] = {
        {MessageDialogC::MBR_OK, KEY_F4, MessageDialogC::MBR_OK},
        {MessageDialogC::MBR_OK, KEY_ESC, MessageDialogC::MBR_OK},
        {MessageDialogC::MBR_Yes | MessageDialogC::MBR_No, KEY_F6, MessageDialogC::MBR_Yes},
        {MessageDialogC::MBR_Yes | MessageDialogC::MBR_No, KEY_ENTER, MessageDialogC::MBR_Yes},
        {MessageDialogC::MBR_Yes | MessageDialogC::MBR_No, KEY_ESC, MessageDialogC::MBR_No},
        {MessageDialogC::MBR_Yes | MessageDialogC::MBR_No | MessageDialogC::MBR_Abort, KEY_F1,
         MessageDialogC::MBR_Abort},
        {MessageDialogC::MBR_Yes | MessageDialogC::MBR_No | MessageDialogC::MBR_Abort, KEY_ESC,
         MessageDialogC::MBR_Abort},
        {MessageDialogC::MBR_Retry | MessageDialogC::MBR_Abort, KEY_F5, MessageDialogC::MBR_Retry},
    };
    for (const auto& oCase : aoCases) {
        short sAnswer = -1;
        BSS::TSK::SemaphoreC oTicked;
        Start([&] {
            TimerC oTimer;
            OBS::ObserverC oTick([&](unsigned short, unsigned long) { oTicked.signal(); });
            oTick.Attach(oTimer.GetSubject());
            oTimer.SetTimer(1, 1);
            MessageDialogC oMessage;
            oMessage.SetMessageStr(L"Really?");
            oMessage.SetResultMask(oCase.ulMask);
            sAnswer = oMessage.Execute();
        });
        EXPECT_TRUE(HostC::WaitFor([](auto& s) { return s.modal && s.Contains(L"Really?"); }));
        oTicked.clear();
        EXPECT_EQ(oTicked.wait(10000), RC_OK) << "the timers go on";
        HostC::Press({KEY_F2, oCase.unKey});
        EXPECT_EQ(sAnswer, oCase.sAnswer) << "mask " << oCase.ulMask << ", key " << oCase.unKey;
        EXPECT_FALSE(Screen().modal);
    }
}

TEST_F(ScreenTest, EndOfAnOuterMessageEndsThoseAboveIt)
{
    MessageDialogC* poOuter = nullptr;
    EventsT vecEnded;
    Start([&] {
        MessageDialogC oOuter;
        poOuter = &oOuter;
        oOuter.Execute();
        vecEnded.push_back("outer");
    });
    Start([&] {
        MessageDialogC oInner;
        oInner.Execute();
        vecEnded.push_back("inner");
    });
    Start([&] { poOuter->AbortExecute(); });
    EXPECT_THAT(vecEnded, ElementsAre("inner", "outer"));
}

TEST_F(ScreenTest, OwnKeyClosesAMessage)
{
    FncKeys eKey = FncKeys::FK_NONE;
    short sAnswer = -1;
    bool bRan = false;
    Start([&] {
        MessageDialogC oMessage;
        oMessage.SetMessageStr(L"Overwrite or average?");
        oMessage.SetFunctionKey(FncKeys::F3, L"AVG", [&] { bRan = true; });
        sAnswer = oMessage.Execute();
        eKey = oMessage.GetResultAsFK();
    });
    HostC::Press({KEY_F3});
    EXPECT_TRUE(bRan);
    EXPECT_EQ(eKey, FncKeys::F3);
    EXPECT_EQ(sAnswer, MessageDialogC::MBR_None);
}

TEST_F(ScreenTest, WaitEndsWithEscAndKeepsTheScreen)
{
    Run(std::make_unique<NotingControllerC>("A"));
    bool bEsc = false;
    Start([&] {
        ModalDelayC oDelay;
        oDelay.Execute();
        bEsc = oDelay.IsESCPressed();
    });
    HostC::Press({KEY_SHIFT, KEY_F6, KEY_ESC});
    EXPECT_TRUE(bEsc);
    EXPECT_EQ(Screen().title, L"A.dialog");
}

// As while a telescope turns from point to point
TEST_F(ScreenTest, EscBelongsToTheScreenThatWasOpenedAboveAWait)
{
    auto* const poScan = Run(std::make_unique<NotingControllerC>("Scan"));
    bool bEnded = false;
    const auto wait = [&] {
        ModalDelayC oDelay;
        oDelay.EnableFunctionKeyLocking(false);
        oDelay.SetOwner(*poScan);
        oDelay.Execute();
        bEnded = true;
    };
    const std::function<void()> afnOpen[] = {
        [] {
            auto poMenu = std::make_unique<MenuDialogC>();
            poMenu->SetTitleStr(L"Menu");
            BaseDialogC::Show(std::move(poMenu));
        },
        [] {
            auto poMenu = std::make_unique<ControllerC>();
            poMenu->AddDialog(0, std::make_unique<BaseDialogC>(), true)->SetTitleStr(L"Menu");
            AppMgntC::ShowController(std::move(poMenu));
        },
    };
    for (const bool bTurnsBefore : {true, false})
        for (const auto& fnOpen : afnOpen) {
            bEnded = false;
            if (bTurnsBefore)
                Start(wait);
            Start(fnOpen);
            if (!bTurnsBefore)
                Start(wait);
            EXPECT_EQ(Screen().title, L"Menu");
            HostC::Press({KEY_ESC});
            EXPECT_EQ(Screen().title, L"Scan.dialog");
            EXPECT_FALSE(bEnded);
            HostC::Press({KEY_ESC});
            EXPECT_TRUE(bEnded);
        }
}

TEST_F(ScreenTest, TabsKeepTheirPagesRunning)
{
    auto poTabs = std::make_unique<TabbedControllerC>();
    poTabs->AddPage(std::make_unique<NotingControllerC>("A"), 0, 4000);
    poTabs->AddPage(std::make_unique<NotingControllerC>("B"), 0, 4000);
    auto* const po = Run(std::move(poTabs));
    EXPECT_THAT(TakeEvents(), ElementsAre("A init", "A activated", "B init", "B activated", "A.dialog init",
                                          "A.dialog activated", "A.dialog show", "A tab on"));
    HostC::Press({KEY_F6});
    EXPECT_THAT(TakeEvents(), ElementsAre("A tab off", "A.dialog hide", "B.dialog init", "B.dialog activated",
                                          "B.dialog show", "B tab on"));
    EXPECT_EQ(Screen().activeTab, 1);
    HostC::Press({KEY_LEFT});
    EXPECT_THAT(TakeEvents(), ElementsAre("B tab off", "B.dialog hide", "A.dialog show", "A tab on"));

    // What a page opens covers the tabs
    On([=] {
        po->GetPageController(0)->AddDialog(1, std::make_unique<NotingDialogC>("Detail"));
        po->GetPageController(0)->SetActiveDialog(1);
    });
    EXPECT_EQ(Screen().title, L"Detail");
    EXPECT_TRUE(Screen().tabs.empty());
    HostC::Press({KEY_ESC});
    EXPECT_EQ(Screen().tabs.size(), 2u);
    TakeEvents();
    HostC::Press({KEY_ESC});
    EXPECT_THAT(TakeEvents(),
                ElementsAre("A.dialog asked by user", "A asked by user", "B asked by user", "A.dialog closed 2",
                            "A closed 2", "B.dialog closed 2", "B closed 2", "A.dialog hide"));
    EXPECT_EQ(Screen().title, L"Main Menu");
}

// They were left on another page, with an input there that is not valid.
TEST_F(ScreenTest, TabsOpenAgainWithOnlyThePageThatTheirOwnerChose)
{
    auto poOwner = std::make_unique<ControllerC>();
    poOwner->AddDialog(0, std::make_unique<BaseDialogC>(), true);
    auto* const po = Run(std::move(poOwner));
    auto* const poChild = po->AddController(7, std::make_unique<ControllerC>());
    auto* const poTabs = poChild->AddDialog(0, std::make_unique<TabbedDialogC>(), true);
    for (const StringC strName : {L"Id", L"Code"}) {
        auto poPage = std::make_unique<StandardDialogC>();
        AddLine(*poPage, {.id = 1, .label = strName});
        poTabs->AddPage(std::move(poPage), L"Tab");
    }
    const auto open = [=, this] {
        On([=] {
            poTabs->SelectPage(0);
            po->SetActiveController(7);
        });
        return Screen().Contains(L"Id") && !Screen().Contains(L"Code");
    };
    EXPECT_TRUE(open());
    HostC::Press({KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"Code"));
    On([=] { GetLine(*static_cast<StandardDialogC*>(poTabs->GetDialogAtTabIndex(1)), 1)->SetChangedByUser(true); });
    HostC::Press({KEY_ESC});
    EXPECT_TRUE(open());
}

TEST_F(ScreenTest, FailingHandlerLeavesTheScreenRunning)
{
    auto* const poController = Run(std::make_unique<NotingControllerC>("A"));
    On([=] { poController->SetFunctionKey(FncKeys::F1, L"FAIL", [] { throw std::runtime_error("broken"); }); });
    HostC::Press({KEY_F1, KEY_ESC});
    EXPECT_EQ(Screen().title, L"Main Menu");
}

TEST_F(ScreenTest, FailingApplicationClosesWithAMessage)
{
    class FailingC : public ApplicationC {
        void OnApplicationActivated() override { throw std::runtime_error("broken"); }
    };
    On([] { EXPECT_EQ(AppMgntC::SetActiveApp(std::make_unique<FailingC>()), nullptr); });
    EXPECT_TRUE(HostC::WaitFor([](auto& s) { return s.modal; }));
    HostC::Press({KEY_ESC});
    EXPECT_EQ(Screen().title, L"Main Menu");
    EXPECT_FALSE(Screen().modal);
}

// Whatever step of a screen throws, the user is told and comes back to the menu, from which a program can be started.
TEST_F(ScreenTest, ApplicationWhoseScreenFailsLaterClosesWithAMessage)
{
    enum class StepT { CanRun, Init, Activated, DialogInit, DialogClosed, ConfirmClose, Closed, ToldOwner, Count };
    static StepT s_eStep;
    const auto fail = [](StepT eStep) {
        if (eStep == s_eStep)
            throw std::runtime_error("broken");
    };
    static const auto s_fnFail = fail;
    class PageC : public BaseDialogC {
        void OnInitDialog() override { s_fnFail(StepT::DialogInit); }
    };
    class FailingC : public ControllerC {
    public:
        FailingC() { AddDialog(0, std::make_unique<PageC>(), true)->SetTitleStr(L"Second"); }
        bool CanRun(WhereToRunFlagT) override
        {
            s_fnFail(StepT::CanRun);
            return true;
        }
        void OnInitController() override { s_fnFail(StepT::Init); }
        void OnControllerActivated() override
        {
            s_fnFail(StepT::Activated);
            ControllerC::OnControllerActivated();
        }
        void OnActiveDialogClosed(long, long) override { s_fnFail(StepT::DialogClosed); }
        bool ConfirmClose(bool) override
        {
            s_fnFail(StepT::ConfirmClose);
            return true;
        }
        void OnControllerClosed(long) override { s_fnFail(StepT::Closed); }
    };
    class ProgramC : public ApplicationC {
    public:
        ProgramC()
        {
            auto poFirst = std::make_unique<ControllerC>();
            poFirst->AddDialog(0, std::make_unique<BaseDialogC>(), true)->SetTitleStr(L"First");
            AddController(0, std::move(poFirst), true);
            AddController(1, std::make_unique<FailingC>());
        }
        void OnActiveControllerClosed(long id, long) override
        {
            if (id == 0)
                return void(SetActiveController(1));
            s_fnFail(StepT::ToldOwner);
        }
        void OnApplicationClosed(long code) override
        {
            Note("closed");
            ApplicationC::OnApplicationClosed(code);
        }
    };
    for (int i = 0; i < static_cast<int>(StepT::Count); ++i) {
        SCOPED_TRACE(i);
        s_eStep = static_cast<StepT>(i);
        On([] { AppMgntC::SetActiveApp(std::make_unique<ProgramC>()); });
        EXPECT_EQ(Screen().title, L"First");
        HostC::Press({KEY_ESC});
        if (!Screen().modal)
            HostC::Press({KEY_ESC});
        EXPECT_TRUE(Screen().modal);
        HostC::Press({KEY_ESC});
        EXPECT_EQ(Screen().title, L"Main Menu");
        EXPECT_FALSE(Screen().modal);
        EXPECT_THAT(TakeEvents(), ElementsAre("closed"));
        On([] { EXPECT_EQ(AppMgntC::GetNumberOfRunningApplications(), 0); });
    }
}

// As when the instrument is switched off: it could neither go on nor end.
TEST_F(ScreenTest, AScreenThatFailsWhenAllAreClosedKeepsNoneOpen)
{
    class FailingC : public NotingApplicationC {
    public:
        using NotingApplicationC::NotingApplicationC;
        bool ConfirmClose(bool) override { throw std::runtime_error("broken"); }
        void OnPreviousAppClosed(long) override { throw std::runtime_error("broken"); }
    };
    class PanelC : public BaseDialogC {
        void OnDialogClosed(long) override
        {
            AppMgntC::SetActiveApp(std::make_unique<NotingApplicationC>("Last"));
            throw std::runtime_error("broken");
        }
    };
    On([] {
        for (const char* const szName : {"First", "Second"})
            AppMgntC::SetActiveApp(std::make_unique<FailingC>(szName));
        BaseDialogC::Show(std::make_unique<PanelC>());
        TakeEvents();
        RunningAppsC::Instance().CloseAll();
        EXPECT_EQ(AppMgntC::GetActiveApp(), nullptr);
    });
    EXPECT_THAT(TakeEvents(), ElementsAre("Last begins", "Last ends", "Second ends", "First ends"));

    On([] {
        for (const char* const szName : {"Survey", "Stakeout"})
            AppMgntC::SetActiveApp(10000, [=] { return std::make_unique<NotingApplicationC>(szName); });
        AppMgntC::GetActiveApp()->Close(0);
    });
    EXPECT_THAT(TakeEvents(),
                ElementsAre("Survey begins", "Survey suspended", "Stakeout begins", "Stakeout ends", "Survey resumed"));
}

TEST_F(ScreenTest, AScreenThatTakesTheOneBelowWithItLeavesTheirOwner)
{
    class UpperC : public NotingControllerC {
    public:
        UpperC() : NotingControllerC("Upper") {}
        void OnControllerClosed(long) override { GetParent()->DestroyController(1); }
    };
    auto* const poOwner = Run(std::make_unique<NotingControllerC>("Owner"));
    On([=] {
        poOwner->AddController(1, std::make_unique<NotingControllerC>("Lower"));
        poOwner->AddController(2, std::make_unique<UpperC>());
        poOwner->SetActiveController(1);
        poOwner->SetActiveController(2);
    });
    EXPECT_EQ(Screen().title, L"Upper.dialog");
    On([=] { poOwner->SetActiveController(1); });
    EXPECT_EQ(Screen().title, L"Owner.dialog");
}

TEST_F(ScreenTest, MenuChoosesByDigitAndByTap)
{
    auto poMenu = std::make_unique<MenuDialogC>();
    for (unsigned short un = 1; un <= 12; ++un)
        poMenu->AddItemStr(L"Entry " + std::to_wstring(un), un);
    poMenu->DisableMenuItem(2);
    auto* const po = Show(std::move(poMenu));
    std::vector<unsigned long> vecChosen;
    OBS::ObserverC oObserver([&](unsigned short, unsigned long ul) { vecChosen.push_back(ul); });
    On([&] { oObserver.Attach(po->GetSubject()); });

    HostC::Press({'3', '2', KEY_DOWN, KEY_DOWN, KEY_ENTER});
    for (int i = 0; i < 8; ++i)
        HostC::Press({KEY_DOWN});
    EXPECT_TRUE(Screen().Contains(L"Entry 12"));
    HostC::Tap(312, 45); // right beside the scroll mark
    EXPECT_THAT(vecChosen, ElementsAre(3u, 4u, 3u));
    On([&] { oObserver.Detach(); });
}
