#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Settings/DisplaySettings.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Hardware.h"
#include "Common/StationBase/Config/ConfigDistMeas.h"
#include "Common/StationBase/Config/Lights.h"
#include "Common/StationBase/Config/RemoteControlMode.h"
#include "Common/StationBase/Config/TouchCalibration.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/ReflectorManagement/ReflectorLine.h"
#include "Common/StationBase/SetupAppl/SetupHelper.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/StationBase/Test/TestSettings.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Screenkit/Application.h"

#include <fstream>

namespace {
using namespace GUI;
using ABL::DisplayT;
using TextsT = std::vector<StringC>;
using SearchT = WPI::PrismSearchConfigC;

constexpr auto EDM = CMD::EdmSettings, OFFSETS = CMD::Offsets, COMPENSATOR = CMD::Compensator,
               AUTOMATIC_SEARCH = CMD::AutomaticSearch, WINDOWS = CMD::SearchWindows, ACCESSORIES = CMD::Accessories,
               LIGHTS = CMD::LightsAndBeeps, POWER = CMD::PowerUpAndDown;

class SettingsScreens : public TestSettingsC {
protected:
    static void OpenSurvey()
    {
        Do([] { AppMgntC::ShowController(ABL::ControllerFactoryContainerC::CreateController(CTR::Survey)); });
    }

    // As a program of its own: what is below is suspended.
    void OpenAbove(unsigned short controller)
    {
        constexpr unsigned long PROGRAM = 10999;
        On([=] { AppMgntC::ShowController(ABL::ControllerFactoryContainerC::CreateController(controller), PROGRAM); });
    }

    static void AimAndConfirm(const StringC& request, double hz, double v)
    {
        Expect(request);
        Aim(hz, v, 50);
        Answer(request, L"OK");
    }

    // Readings tremble, also about zero.
    static testing::AssertionResult PointsTo(double hz, double v)
    {
        return Until([=] {
            auto& settings = BSS::UTI::RegistryC::Instance();
            return std::abs(std::remainder(settings.GetDouble("Settings", "fHzAngle", 0) / GON - hz, 400)) < 0.01 &&
                   std::abs(settings.GetDouble("Settings", "fVAngle", 0) / GON - v) < 0.01;
        });
    }

    static unsigned short TextOf(unsigned long command)
    {
        return Do([=] { return ABL::CommandFactoryContainerC::GetMenuTok(command); });
    }

    // One change on each screen
    struct EditT {
        unsigned long command;
        unsigned short controller;
        int page;
        StringC label, entry;
    };
    static std::vector<EditT> Edits()
    {
        return {{EDM, CTR::EdmSettings, 0, L"EDM Mode", L"Tracking"},
                {EDM, CTR::EdmSettings, 1, L"EDM Type", L"Long Range (LO)"},
                {OFFSETS, CTR::Offsets, 0, L"Offset Mode", L"Permanent"},
                {COMPENSATOR, CTR::Compensator, 0, L"Hz-Correction", L"Always Off"},
                {AUTOMATIC_SEARCH, CTR::AutomaticSearch, 0, L"Search with", L"Last Point"},
                {WINDOWS, CTR::SearchWindows, 0, L"ZS Window", L"On"},
                {LIGHTS, CTR::LightsAndBeeps, 2, L"Hz-Sectr Beep", L"On"},
                {POWER, CTR::PowerUpAndDown, 0, L"Start Screen", L"Programs"},
                {POWER, CTR::PowerUpAndDown, 0, L"Power Down", L"Directly"}};
    }

    static void TurnTo(const EditT& edit)
    {
        for (int page = 0; page < edit.page; ++page)
            NextPage();
    }

    static void DefineZsWindow()
    {
        Change<SearchT>([](auto& search) {
            search.SetWorkingAreaRangeHz(40 * GON);
            search.SetWorkingAreaRangeV(20 * GON);
        });
    }

    // As the active set has it
    StringC Stored(const EditT& edit)
    {
        Open(edit.command);
        TurnTo(edit);
        const auto value = Value(edit.label);
        Quit();
        return value;
    }
};

TEST_F(SettingsScreens, StoreByContOnly)
{
    DefineZsWindow();
    auto edits = Edits();
    edits.push_back({ACCESSORIES, CTR::Accessories, 1, L"Use Limit", L"Lens"});
    edits.push_back({LIGHTS, CTR::LightsAndBeeps, 0, L"Redlaser", L"On"});
    edits.push_back({LIGHTS, CTR::LightsAndBeeps, 1, L"Heating", L"Automatic"});
    for (const auto& edit : edits) {
        SCOPED_TRACE(UTL::ToUtf8(edit.label));
        for (const std::function<void()> leave : {+[] { Quit(); }, +[] { Press({KEY_ESC}); }, +[] { Cont(); }}) {
            Open(edit.command);
            TurnTo(edit);
            EXPECT_NE(Value(edit.label), edit.entry);
            Choose(edit.label, edit.entry);
            leave();
            EXPECT_EQ(Screen().title, L"Main Menu");
        }
    }
    for (const auto& edit : edits)
        EXPECT_EQ(Stored(edit), edit.entry);
}

// Above each screen the same one is open, as by its icon.
TEST_F(SettingsScreens, FollowWhatIsChangedAboveThem)
{
    DefineZsWindow();
    auto edits = Edits();
    edits.push_back({ACCESSORIES, CTR::Accessories, 1, L"Use Limit", L"Lens"});
    edits.push_back({LIGHTS, CTR::LightsAndBeeps, 0, L"Redlaser", L"On"});
    for (const auto& edit : edits) {
        SCOPED_TRACE(UTL::ToUtf8(edit.label));
        Open(edit.command);
        TurnTo(edit);
        EXPECT_NE(Value(edit.label), edit.entry);
        OpenAbove(edit.controller);
        TurnTo(edit);
        Choose(edit.label, edit.entry);
        Cont();
        EXPECT_EQ(Value(edit.label), edit.entry);
        Cont();
        EXPECT_EQ(Screen().title, L"Main Menu");
        EXPECT_EQ(Stored(edit), edit.entry);
    }
}

TEST_F(SettingsScreens, OfAnotherSetLeaveTheActiveOneAlone)
{
    DefineZsWindow();
    CCF::ConfigSetPtrT other;
    CCF::USR::CommonUserConfigSetC* records = nullptr;
    Do([&] {
        auto& configurator = *CCF::CommonConfiguratorC::c_poInstance;
        ASSERT_EQ(configurator.createUserConfigSet(L"Bridge", configurator.getActiveUserConfigSet()), RC_OK);
        configurator.createConfigSetProxy(other);
        other->getConfigSet(records);
        records->load("Bridge");
    });
    Change<SearchT>([](auto& search) { search.SetSearchWindowRangeHz(9 * GON); });
    for (const auto& edit : Edits()) {
        const auto before = Stored(edit);
        Do([&] {
            auto screen = ABL::ControllerFactoryContainerC::CreateController(edit.controller);
            screen->GetModelAs<ABL::ConfigModelC>()->SetConfigSetProxy(other);
            AppMgntC::ShowController(std::move(screen));
        });
        TurnTo(edit);
        Choose(edit.label, edit.entry);
        Cont();
        EXPECT_EQ(Stored(edit), before) << UTL::ToUtf8(edit.label);
    }
    Do([&] {
        records->save();
        EXPECT_EQ(CCF::CommonConfiguratorC::c_poInstance->activateUserConfigSet(L"Bridge"), RC_OK);
    });
    for (const auto& edit : Edits())
        EXPECT_EQ(Stored(edit), edit.entry);
    EXPECT_NEAR(InForce<SearchT>().GetSearchWindowRangeHz(), 4 * GON, 1e-6);
}

TEST_F(SettingsScreens, KeepWhatTheyCannotShow)
{
    using PowerT = WPI::ConfigC<NCF::PowerConfigC>;
    Change<PowerT>([](auto& power) { power.setPowerDownMode(PowerT::PD_Sleep); });
    Change<WPI::ConfigC<DisplayT>>([](auto& display) { display.m_eHeating = DisplayT::HT_On; });
    Change<WPI::ConfigC<NCF::LightsConfigC>>([](auto& lights) { lights.m_unLaserPlummet = 77; });
    Change<SearchT>([](auto& search) {
        search.SetLossOfLockPredictionDuration(4);
        search.SetWorkingAreaRangeV(250 * GON);
        search.SetWorkingAreaDistMin(60);
    });
    Do([] {
        CPI::ConfigSetArchiveC start(0, 414, 1), page(0, 308, 1), kept(0, 416, 7), setup(0, 172, 2);
        start << StringC(L"Tunnel");
        page << 9;
        setup << 3; // cut short
        EXPECT_TRUE(start.Store() && page.Store() && kept.Store() && setup.Store());
    });
    const EditT unknown[] = {{POWER, 0, 0, L"Mode", L""},      {POWER, 0, 0, L"Start Screen", L""},
                             {LIGHTS, 0, 1, L"Heating", L""},  {AUTOMATIC_SEARCH, 0, 0, L"Predict for", L""},
                             {WINDOWS, 0, 0, L"V upper", L""}, {EDM, 0, 1, L"EDM Type", L"Reflector (IR)"}};
    for (const auto& edit : unknown) {
        Open(edit.command);
        TurnTo(edit);
        EXPECT_TRUE(edit.entry.empty() ? Value(edit.label).empty() : Value(edit.label).starts_with(edit.entry))
            << UTL::ToUtf8(edit.label + Value(edit.label));
        Cont();
        EXPECT_EQ(Screen().title, L"Main Menu");
    }
    EXPECT_EQ(InForce<PowerT>().getPowerDownMode(), PowerT::PD_Sleep);
    EXPECT_EQ(InForce<DisplayT>().m_eHeating, DisplayT::HT_On);
    EXPECT_EQ(InForce<NCF::LightsConfigC>().m_unLaserPlummet, 77);
    EXPECT_EQ(InForce<SearchT>().GetLossOfLockPredictionDuration(), 4);
    EXPECT_EQ(InForce<SearchT>().GetWorkingAreaRangeV(), 250 * GON);
    EXPECT_EQ(InForce<SearchT>().GetWorkingAreaDistMin(), 60);
    EXPECT_EQ(Stored(unknown[1]), L"");
}

// --- Distance meter

TEST_F(SettingsScreens, DistanceLinesFollowEachOther)
{
    Open(EDM);
    Choose(L"EDM Mode", L"Standard");
    EXPECT_EQ(Entries(L"EDM Mode"), (TextsT{L"Standard", L"Fast", L"Tracking", L"Pacetrack", L"Average"}));
    EXPECT_EQ(Value(L"Avg Max #Dist"), L"no line");
    EXPECT_FALSE(IsEditable(L"QTK Settings") || IsEditable(L"Target View"));
    Choose(L"Automation", L"QTK");
    Choose(L"Target View", L"Always On");
    Choose(L"Automation", L"LOCK");
    EXPECT_EQ(Value(L"Target View"), L"Off");
    EXPECT_TRUE(IsEditable(L"QTK Settings") && !IsEditable(L"Target View"));

    Choose(L"EDM Type", L"Reflctrless (RL)");
    EXPECT_EQ(Entries(L"EDM Mode"), (TextsT{L"Standard", L"Tracking", L"Average"}));
    EXPECT_EQ(Value(L"Reflector"), L"Reflectorless");
    EXPECT_EQ(Value(L"Add. Constant"), L"34.4 mm");
    EXPECT_EQ(Value(L"Automation"), L"None");
    Choose(L"EDM Type", L"Long Range (LO)");
    EXPECT_EQ(Entries(L"EDM Mode"), (TextsT{L"Standard", L"Average"}));

    // The test borrows the kind on the page.
    Press({KEY_F4}, L"65.0");
    EXPECT_EQ(InForce().GetEDMKind(), MeasT::EK_LR);
    Cont();
    EXPECT_EQ(InForce().GetEDMKind(), MeasT::EK_IR);
    EXPECT_EQ(Value(L"EDM Type"), L"Long Range (LO)");
}

TEST_F(SettingsScreens, AveragingStopsAtTheCount)
{
    Open(EDM);
    Choose(L"EDM Mode", L"Average");
    Fill(L"Avg Max #Dist", L"3");
    Cont();
    OpenSurvey();
    auto point = Measure();
    EXPECT_EQ(point.result.GetValues().at("_AvgDistCount").GetLongVal(), 3);

    // The sensor has all three before the screen hears of the first.
    AimAt(0, 50, 0);
    Press({KEY_F1});
    EXPECT_TRUE(Until([] { return WPI::Sensor()->IsDistanceMeasurementRunning(); }));
    Do([] {
        while (WPI::Sensor()->IsDistanceMeasurementRunning())
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    });
    point = WaitForPoint(2);
    EXPECT_EQ(point.result.GetValues().at("_AvgDistCount").GetLongVal(), 3);
}

TEST_F(SettingsScreens, SetupPageIsInForceInsideSetupOnly)
{
    Open(EDM);
    NextPage();
    Choose(L"EDM Mode", L"Average");
    Cont();
    EXPECT_EQ(InForce().GetEDMMode(), MeasT::EM_Fast);
    Open(CMD::Setup);
    EXPECT_TRUE(Until([] { return InForce().GetEDMMode() == MeasT::EM_Average; }));

    Open(EDM);
    EXPECT_EQ(Screen().activeTab, 1);
    Choose(L"EDM Mode", L"Standard");
    NextPage();
    Choose(L"EDM Mode", L"Tracking");
    Cont();
    EXPECT_EQ(InForce().GetEDMMode(), MeasT::EM_Standard);
    Quit();
    EXPECT_TRUE(Until([] { return InForce().GetEDMMode() == MeasT::EM_Tracking; }));

    // Where there is one page only, it holds for both.
    Give(CCF::PROP_ONE_EDM_SETTING);
    Open(EDM);
    EXPECT_EQ(Screen().tabs.size(), 1u);
    Cont();
    auto setup = InForce();
    EXPECT_TRUE(WBL::ConfigDistMeasModelC::LoadSettings(WBL::ConfigDistMeasModelC::ST_Setup, setup));
    EXPECT_EQ(setup.GetEDMMode(), MeasT::EM_Tracking);
}

TEST_F(SettingsScreens, ReflectorsAreTheSameOnBothPagesAndSurviveQuit)
{
    const auto isDefined = [] {
        WPI::MeasConfigC::ReflectorDefinitionC reflector;
        return InForce().GetReflectorDef(L"Peg", reflector);
    };
    Open(EDM);
    NextPage();
    Focus(L"Reflector");
    Press({KEY_ENTER, KEY_F2}, L"New Reflector");
    Enter(L"Peg");
    Press({KEY_F1, KEY_F1});
    EXPECT_EQ(Value(L"Reflector"), L"Peg");
    Quit();
    EXPECT_TRUE(isDefined());
    EXPECT_EQ(InForce().GetReflector(), L"Circular Prism");

    Open(EDM);
    Choose(L"Reflector", L"Peg");
    NextPage();
    Choose(L"Reflector", L"Peg");
    Press({KEY_ENTER, KEY_F4});
    Answer(L"Peg", L"YES");
    Press({KEY_ESC});
    Choose(L"EDM Type", L"Reflctrless (RL)");
    NextPage();
    EXPECT_EQ(Value(L"Reflector"), L"Circular Prism");
    Cont();
    EXPECT_FALSE(isDefined());
    EXPECT_EQ(InForce().GetEDMKind(), MeasT::EK_IR);
}

// While it is open, another program has its own pole and reflector.
TEST_F(SettingsScreens, DistanceSettingsAreWrittenWhereTheyWereChanged)
{
    const auto mini = Do([] {
        WPI::MeasConfigC::ReflectorDefinitionC reflector;
        EXPECT_TRUE(InForce().GetReflectorDef(L"Mini Prism", reflector));
        return WBL::GetReflectorNameStr(reflector);
    });
    float pole = 1.5F;
    for (const bool isEdited : {false, true}) {
        SCOPED_TRACE(isEdited);
        Change<WPI::MeasConfigC>([&](auto& config) {
            config.SetReflectorHeight(pole, MeasT::DS_Entered);
            EXPECT_TRUE(config.SetReflector(L"Circular Prism"));
        });
        Open(EDM);
        if (isEdited)
            Choose(L"EDM Mode", L"Tracking");
        OpenAbove(CTR::Survey);
        Change<WPI::MeasConfigC>([&](auto& config) {
            config.SetReflectorHeight(++pole, MeasT::DS_Entered);
            config.SetReflectorDef({L"Peg", MeasT::RK_UserPrism, 0.02F, NCF::RT_Prism, L"me"});
            EXPECT_TRUE(config.SetReflector(L"Mini Prism"));
        });
        Quit();
        EXPECT_EQ(Value(L"Reflector"), mini);
        Cont();
        auto config = InForce();
        EXPECT_FLOAT_EQ(config.GetReflectorHeight(), pole);
        EXPECT_EQ(config.GetReflector(), L"Mini Prism");
        EXPECT_EQ(config.GetEDMMode(), isEdited ? MeasT::EM_Tracking : MeasT::EM_Fast);
        EXPECT_TRUE(config.DelReflectorDef(L"Peg"));
    }
}

// --- Offsets and compensator

// Those of the other page, too: a setup has used them meanwhile.
TEST_F(SettingsScreens, WhatASetupAboveHasChosenStays)
{
    const auto openSetup = [this] {
        Open(CMD::Setup);
        EXPECT_TRUE(Until([] { return WBL::SetupHelperC().IsSetupEDMConfigActivated(); }));
    };
    Open(EDM);
    Choose(L"EDM Mode", L"Tracking");
    openSetup();
    Change<WPI::MeasConfigC>([](auto& config) { EXPECT_TRUE(config.SetReflector(L"Mini Prism")); });
    Quit();
    Cont();
    EXPECT_EQ(InForce().GetEDMMode(), MeasT::EM_Tracking);
    EXPECT_EQ(InForce().GetReflector(), L"Circular Prism");
    openSetup();
    EXPECT_EQ(InForce().GetReflector(), L"Mini Prism");
}

TEST_F(SettingsScreens, OffsetsMoveThePoint)
{
    const auto set = [this](const StringC& mode) {
        Open(OFFSETS);
        Choose(L"Offset Mode", mode);
        Fill(L"Offset Cross", L"0.5");
        Fill(L"Offset Length", L"1.2");
        Fill(L"Offset Height", L"-0.3");
        Cont();
    };
    OpenSurvey();
    set(L"Permanent");
    AimAt(20, 0, 0);
    ExpectAt(Measure(), 21.2, -0.5, -0.3);
    AimAt(0, 20, 0, true);
    ExpectAt(Measure(), 0.5, 21.2, -0.3);
    set(L"Reset after REC");
    AimAt(0, 30, 0);
    ExpectAt(Measure(), 0.5, 31.2, -0.3);
    ExpectAt(Measure(), 0, 30, 0);

    set(L"Permanent");
    Open(OFFSETS);
    Press({KEY_F5, KEY_F1});
    AimAt(0, 40, 0);
    ExpectAt(Measure(), 0, 40, 0);
}

TEST_F(SettingsScreens, CompensatorIsOffUntilTheNextStartOrForGood)
{
    Set("fInclineLength", 0.01);
    for (const auto& [entry, after] : {std::pair(L"Off", true), std::pair(L"Always Off", false)}) {
        Open(COMPENSATOR);
        Choose(L"Compensator", entry);
        Cont();
        OpenSurvey();
        Measure();
        Quit();
        SwitchOff();
        SwitchOn();
        EXPECT_EQ(InForce().GetCompensatorMode(), after);
    }
    Open(CMD::ToggleCompensator);
    Open(CMD::ToggleCompensator);
    EXPECT_EQ(Stored({COMPENSATOR, 0, 0, L"Compensator", L""}), L"Off");
}

// --- Directions from the telescope

TEST_F(SettingsScreens, LimitsAreTakenFromTheTelescopeAndShown)
{
    Open(ACCESSORIES);
    NextPage();
    EXPECT_FALSE(Screen().keyEnabled[4]);
    Press({KEY_F2});
    Answer(L"No vertical limits", L"OK");

    // Declining keeps what has been taken.
    Choose(L"Use Limit", L"Eyepce & Lens");
    Press({KEY_F2});
    AimAndConfirm(L"beginning", 0, 50);
    AimAndConfirm(L"the end", 0, 350);
    AimAndConfirm(L"beginning", 0, 50);
    Answer(L"the end", L"ABORT");
    EXPECT_TRUE(Screen().Contains(L"350.0") && Screen().Contains(L"150.0"));
    Choose(L"Use Limit", L"Lens");
    Press({KEY_F2});
    AimAndConfirm(L"lens", 0, 60);
    AimAndConfirm(L"the end", 0, 120);
    Expect(L"120.0");

    Choose(L"Use Limit", L"Eyepce & Lens");
    Press({KEY_F5});
    Answer(L"are stored", L"OK");
    Expect(L"next limit");
    EXPECT_TRUE(PointsTo(0, 60));
    Answer(L"next limit", L"OK");
    EXPECT_TRUE(PointsTo(0, 120));
    EXPECT_EQ(InForce<NCF::AccessoriesConfigC>().m_ulVUse, 3u);
}

TEST_F(SettingsScreens, WindowStaysWhenTheConnectionDropsBetweenItsCorners)
{
    Give(CCF::PROP_REMOTE);
    Open(WINDOWS);
    Press({KEY_F2});
    AimAndConfirm(L"first corner", 10, 90);
    Expect(L"opposite corner");
    Set("bConnected", 0);
    EXPECT_TRUE(Until([] { return !WBL::CheckSensorConnection(false); }));
    Answer(L"opposite corner", L"OK");
    Answer(L"is lost", L"OK");
    EXPECT_EQ(Value(L"ZS Window"), L"Off");
}

TEST_F(SettingsScreens, QtkWindowIsLeftToTheTargetView)
{
    Open(WINDOWS);
    NextPage();
    Fill(L"Hz Search", L"10");
    Cont();
    Open(WINDOWS);
    EXPECT_EQ(Value(L"Hz Search"), L"10.0000 g");
    Press({KEY_F5});
    EXPECT_EQ(Value(L"Hz Search"), L"4.0000 g");
    Quit();
    Change<WPI::MeasConfigC>([](auto& config) {
        config.SetQTKMode(MeasT::AM_On);
        config.SetTargetViewMode(MeasT::TV_On);
    });
    Open(WINDOWS);
    EXPECT_TRUE(Screen().Contains(L"Target view active") && !IsEditable(L"V Search") && !Screen().keyEnabled[4]);
}

// --- Functions

TEST_F(SettingsScreens, FunctionsDoWhatTheirTextSays)
{
    const auto is = [](auto get, auto value) { return [=] { return std::invoke(get, InForce()) == value; }; };
    using C = WPI::MeasConfigC;
    const struct {
        unsigned long command;
        unsigned short text;
        std::function<bool()> isDone;
    } steps[] = {
        {CMD::ToggleLock, TXT::ChangeLockToOn, is(&C::GetQTKMode, MeasT::AM_Lock)},
        {CMD::ToggleQtk, TXT::ChangeQTKToOn, is(&C::GetQTKMode, MeasT::AM_On)},
        {CMD::ToggleQuarnMode, TXT::ChangeQTKSRangeModeToOn, is(&C::GetLowVisMode, MeasT::LV_ShortRange)},
        {CMD::ToggleRainAndFog, TXT::ChangeQTKLowVisToOn, is(&C::GetLowVisMode, MeasT::LV_On)},
        {CMD::ToggleRainAndFog, TXT::ChangeQTKLowVisToOff, is(&C::GetLowVisMode, MeasT::LV_Normal)},
        {CMD::ToggleQtk, TXT::ChangeQTKToOff, is(&C::GetQTKMode, MeasT::AM_Off)},
        {CMD::ToggleStdTrk, TXT::FunctionToTracking, is(&C::GetEDMMode, MeasT::EM_Tracking)},
        {CMD::ToggleStdTrk, TXT::FunctionToStandard, is(&C::GetEDMMode, MeasT::EM_Standard)},
        {CMD::ToggleIrRl, TXT::FunctionToReflectorless, is(&C::GetEDMKind, MeasT::EK_RL)},
        {CMD::ToggleFstTrk, TXT::ChangeToFST, is(&C::GetEDMMode, MeasT::EM_Fast)},
        {CMD::ToggleFstTrk, TXT::FunctionToTracking, is(&C::GetEDMMode, MeasT::EM_Tracking)},
        {CMD::ToggleVAngle, TXT::ChangeVAngleToHold, is(&C::GetVerticalAngleMode, 1)},
        {CMD::ToggleVAngle, TXT::ChangeVAngleToFree, is(&C::GetVerticalAngleMode, 0)},
        {CMD::ToggleZsWindow, TXT::ChangeZSWindowToOn, [] { return InForce<SearchT>().GetWorkingAreaMode(); }},
        {CMD::ToggleQgl, TXT::ChangeQGLToOn, [] { return WBL::IsLightOn(TMC::LIGHT_GUIDE); }},
        {CMD::ToggleQgl, TXT::ChangeQGLToOff, [] { return !WBL::IsLightOn(TMC::LIGHT_GUIDE); }},
        {CMD::LockGoInt, TXT::LockGo, [] { return WBL::GetAutomationState() == WBL::AS_LockedIn; }},
        {CMD::ToggleRedLaser, TXT::ChangeRedLaserToOn, [] { return WBL::GetAutomationState() == WBL::AS_Ready; }},
        {CMD::ToggleScreenIllumination, TXT::SwitchScreenIlluminationOn,
         [] { return InForce<DisplayT>().m_eScreenIllum == DisplayT::SI_AlwaysOn; }}};
    DefineZsWindow();
    for (const auto& step : steps) {
        SCOPED_TRACE(step.text);
        EXPECT_EQ(TextOf(step.command), step.text);
        Open(step.command);
        EXPECT_TRUE(Until([&] { return step.isDone() && !DesktopC::IsModalActive(); }));
    }
}

TEST_F(SettingsScreens, ASearchWindowIsDefinedBeforeItIsUsed)
{
    Open(CMD::ToggleZsWindow);
    Expect(L"Search Windows");
    EXPECT_EQ(Value(L"V upper"), L"");
    Choose(L"ZS Window", L"On");
    Press({KEY_F1});
    AimAndConfirm(L"first corner", 390, 90);
    AimAndConfirm(L"opposite corner", 10, 110);
    Await([](const auto& screen) { return !TestScreen::ValueOf(screen, L"V upper").empty(); }, L"V upper");
    Cont();
    EXPECT_TRUE(InForce<SearchT>().GetWorkingAreaMode());
    EXPECT_NEAR(InForce<SearchT>().GetWorkingAreaRangeHz(), 20 * GON, 0.1 * GON);
}

TEST_F(SettingsScreens, FunctionsFollowALockThatSomethingElseEnds)
{
    Open(CMD::LockGoInt);
    EXPECT_TRUE(Until([] { return WBL::GetAutomationState() == WBL::AS_LockedIn && !DesktopC::IsModalActive(); }));
    Expect(L"Main Menu");
    TestScreen::Tap(L"Tools");
    for (int i = 0; !Screen().Contains(L"Functions") && i < 20; ++i)
        Press({KEY_DOWN});
    TestScreen::Tap(L"Functions");
    Expect(L"Lock Int");
    Do([] { WBL::LockOut(); });
    Expect(L"Lock Go");
}

TEST_F(SettingsScreens, VisibilityStaysUntilTheLockIsSwitchedOff)
{
    Open(CMD::LockGoInt);
    EXPECT_TRUE(Until([] { return WBL::GetAutomationState() == WBL::AS_LockedIn && !DesktopC::IsModalActive(); }));
    Open(CMD::ToggleRainAndFog);
    Answer(L"not possible", L"OK");
    EXPECT_EQ(InForce().GetLowVisMode(), MeasT::LV_Normal);
    Open(EDM);
    EXPECT_FALSE(IsEditable(L"QTK Settings"));
    Choose(L"Automation", L"QTK");
    Cont();
    EXPECT_TRUE(Until([] { return WBL::GetAutomationState() == WBL::AS_Ready; }));
}

// --- Lights, display, power

TEST_F(SettingsScreens, GuideLightHasThreeLevels)
{
    Open(LIGHTS);
    EXPECT_FALSE(IsEditable(L"Intensity"));
    Choose(L"QGL", L"On");
    Focus(L"Intensity");
    for (const auto& [key, value] :
         {std::pair(KEY_LEFT, L"66"), std::pair(KEY_LEFT, L"33"), std::pair(KEY_RIGHT, L"66"),
          std::pair(KEY_RIGHT, L"100"), std::pair(KEY_LEFT, L"66")})
    {
        Press({key});
        EXPECT_EQ(Value(L"Intensity"), value);
    }
    Cont();
    EXPECT_EQ(InForce<NCF::LightsConfigC>().m_ulGuideLight, 2u);
    EXPECT_TRUE(WBL::IsLightOn(TMC::LIGHT_GUIDE));
}

TEST_F(SettingsScreens, TouchesBeepAsChosenAndStopWhenSwitchedOff)
{
    static std::atomic<int> s_iTouch, s_iKey;
    CIO::BEE::CommonBeepControllerC::SetSound([](unsigned short kind, unsigned short mode) {
        if (kind == CIO::BEE::BT_TOUCH || kind == CIO::BEE::BT_KEY)
            (kind == CIO::BEE::BT_TOUCH ? s_iTouch : s_iKey) = mode;
    });
    const auto touchFirstTab = [] {
        s_iTouch = 0;
        HostC::Touch(20, 44, true);
        HostC::Touch(20, 44, false);
        HostC::WaitIdle(PATIENCE_MS);
    };
    Open(LIGHTS);
    NextPage();
    Choose(L"Screen Beep", L"Loud");
    NextPage();
    Choose(L"Key Beeps", L"Soft");
    Cont();
    Open(LIGHTS);
    NextPage();
    touchFirstTab();
    EXPECT_EQ(std::tuple(s_iTouch.load(), s_iKey.load(), Screen().activeTab), std::tuple(2, 1, 0));

    NextPage();
    Choose(L"Touch Screen", L"Off");
    EXPECT_FALSE(Screen().keyEnabled[4]);
    touchFirstTab();
    EXPECT_EQ(std::tuple(s_iTouch.load(), Screen().activeTab), std::tuple(0, 1));
    Quit();
    EXPECT_EQ(TextOf(CMD::ToggleTouchScreen), TXT::SwitchTouchScreenOn);
}

TEST_F(SettingsScreens, RemoteUnitHasItsOwnDisplayWhileItIsConnected)
{
    auto& simulation = BSS::HAL::SimulationC::Instance();
    Do([] { WBL::EnableTLKMode(); });
    EXPECT_EQ(TextOf(CMD::ToggleTouchScreen), TXT::NotAvailable);
    simulation.AttachRemoteControl(true);
    EXPECT_TRUE(Until(ABL::IsRemoteUnitConnected));
    Open(CMD::ToggleTouchScreen);
    EXPECT_TRUE(InForce<DisplayT>().m_bTouchScreenOn);

    Open(LIGHTS);
    EXPECT_EQ(Screen().tabs, (TextsT{L"Lights", L"Display", L"TLK", L"Beeps"}));
    Press({KEY_F6, KEY_F6});
    EXPECT_EQ(Value(L"Touch Screen"), L"Off");
    NextPage();
    Choose(L"Key Beeps TLK", L"Off");
    simulation.AttachRemoteControl(false);
    Do([] {});
    EXPECT_FALSE(IsEditable(L"Key Beeps TLK"));
    Cont();
    Open(LIGHTS);
    while (Value(L"Key Beeps TLK") == L"no line")
        NextPage();
    EXPECT_EQ(Value(L"Key Beeps TLK"), L"Off");
}

TEST_F(SettingsScreens, CalibrationRepeatsAFailureAndTurnsToTheSecondScreen)
{
    const auto touchCrosses = [](short beside) {
        const GUI::PointT touches[] = {{290, 80}, {30, static_cast<short>(180 - beside)}, {160, 170}};
        for (const auto& [x, y] : touches) {
            Expect(x == 160 ? L"a last time" : L"where it");
            for (const bool down : {true, false})
                HostC::Touch(x, y, down);
        }
    };
    On([] { AppMgntC::ShowController(std::make_unique<WBL::ConfDisplayCalibrationControllerWblC>(2)); });
    touchCrosses(30);
    Answer(L"failed", L"RETRY");
    touchCrosses(5);
    Answer(L"second screen", L"OK");
    EXPECT_TRUE(PointsTo(200, 300));
    touchCrosses(0);
    Expect(L"Main Menu");
}

TEST_F(SettingsScreens, LoggingHasTwoKindsAndSharesTheAntennasDelay)
{
    using PowerT = WPI::ConfigC<NCF::PowerConfigC>;
    EXPECT_FALSE(IsOffered(CMD::RawLoggingOnPole) || IsOffered(CMD::RawLoggingOnStation));
    Give(CCF::PROP_REMOTE);
    Change<WPI::ConfigC<CCF::ZephAntennaConfigC>>([](auto& antenna) {
        antenna.m_vecItems.assign(1, {});
        antenna.m_vecItems[0].m_bInUse = true;
        antenna.m_vecItems[0].m_uiRS232PortNum = 3;
    });
    Change<PowerT>([](auto& power) { power.setGpsModePowerOffDelay(10); });

    Open(CMD::RawLoggingOnPole);
    EXPECT_EQ(Value(L"Switch Off"), L"no line");
    Choose(L"Log Raw Obs", L"If Radio Down");
    Cont();
    EXPECT_EQ(Stored({CMD::RawLoggingOnPole, 0, 0, L"Log Raw Obs", L""}), L"If Radio Down");
    EXPECT_TRUE(InForce<CCF::RawDataLogConfigC>().m_bOn && !InForce<CCF::ZephStnRawDataLogConfigC>().m_bOn);

    Open(CMD::RawLoggingOnStation);
    EXPECT_EQ(Entries(L"Log Raw Obs"), (TextsT{L"Never", L"Static Only"}));
    EXPECT_EQ(Value(L"Switch Off"), L"After 15 Min(s)");
    Press({KEY_DOWN, KEY_LEFT, KEY_LEFT, KEY_LEFT, KEY_F1});
    EXPECT_FALSE(InForce<PowerT>().isGpsModePowerOffEnabled());
    EXPECT_EQ(InForce<PowerT>().getGpsModePowerOffDelay(), 15);
}

TEST_F(SettingsScreens, SensorBoardHasMotorAssistanceAndAPowerSource)
{
    EXPECT_FALSE(IsOffered(CMD::MotorAssistance));
    Give(CCF::PROP_SENSOR_BOARD);

    // The simulated motors do not answer, and so are not written to.
    Open(CMD::MotorAssistance);
    EXPECT_EQ(Value(L"Motor assist"), L"Off");
    EXPECT_FALSE(IsEditable(L"Motor assist"));
    Cont();
    EXPECT_TRUE(Screen().title == L"Main Menu" && !Screen().modal);

    Open(POWER);
    Choose(L"Power Source", L"Battery Ext");
    Press({KEY_RIGHT});
    Answer(L"prefers its internal", L"OK");
}

TEST_F(SettingsScreens, AStoreThatFailsIsTold)
{
    namespace fs = std::filesystem;
    Open(POWER);
    Choose(L"Start Screen", L"Setup");
    const auto data = fs::path(std::getenv("XDG_DATA_HOME")), away = fs::path(data.string() + ".away");
    fs::remove_all(away);
    fs::rename(data, away);
    std::ofstream(data).put('x');
    Cont();
    EXPECT_TRUE(Shows(L"could not be stored"));
    fs::remove(data);
    fs::rename(away, data);
}

class PlainInstrument : public SettingsScreens {
protected:
    void SetUp() override
    {
        for (const char* const option : {"HWOptionMotor", "HWOptionQTK", "HWOptionZenscan", "HWOptionReflectorless",
                                         "HWOptionQGL", "HWOptionRedLaser", "TouchscreenAvail"})
            Fit(option, false);
        SettingsScreens::SetUp();
    }
};

TEST_F(PlainInstrument, HasFewerScreensAndLines)
{
    for (const auto command : {ACCESSORIES, WINDOWS, AUTOMATIC_SEARCH, CMD::ToggleQtk, CMD::ToggleLock, CMD::LockGoInt,
                               CMD::ToggleIrRl, CMD::ToggleZsWindow, CMD::SearchClockwise, CMD::ToggleQgl})
        EXPECT_FALSE(IsOffered(command)) << command;
    Open(EDM);
    EXPECT_EQ(Screen().title, L"EDM Settings");
    EXPECT_FALSE(IsEditable(L"EDM Type") || Screen().Contains(L"QTK"));
    Quit();
    Open(LIGHTS);
    EXPECT_FALSE(Screen().Contains(L"QGL") || Screen().Contains(L"Redlaser"));
    NextPage();
    EXPECT_FALSE(Screen().Contains(L"Touch Screen") || Screen().keys[4] == L"CALIB");
    Quit();
    Press({KEY_USER}, L"EDM Mode");
    EXPECT_FALSE(Screen().Contains(L"QTK") || Screen().Contains(L"EDM Type") || Screen().Contains(L"ZS Window"));
    const auto keys = Screen().keys;
    EXPECT_EQ(std::count(keys.begin(), keys.begin() + 6, L""), 5);
}

class NoWideSearch : public SettingsScreens {
protected:
    void SetUp() override
    {
        Fit("HWOptionZenscan", false);
        SettingsScreens::SetUp();
    }
};

TEST_F(NoWideSearch, HasOneWindowAndKeepsAStoredSearchKind)
{
    Open(WINDOWS);
    EXPECT_TRUE(Screen().title == L"Search Window" && Screen().tabs.empty());
    Cont();
    SearchLostPrism(SearchT::SK_Zenscan);
    Open(AUTOMATIC_SEARCH);
    EXPECT_EQ(Value(L"Search with"), L"");
    Cont();
    EXPECT_EQ(InForce<SearchT>().GetLossOfLockSearchKind(), SearchT::SK_Zenscan);
    Open(AUTOMATIC_SEARCH);
    Press({KEY_F5});
    EXPECT_EQ(Entries(L"Search with"), (TextsT{L"No Search", L"QTK", L"Last Point"}));
    EXPECT_EQ(Value(L"Predict for"), L"3 s");
}
} // namespace
