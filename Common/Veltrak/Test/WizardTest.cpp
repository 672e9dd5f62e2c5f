#include "Appframe/Shell/ControllerFactory.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/Veltrak/Projects/TaskList.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Shell/ActiveModels.h"
#include "Common/Veltrak/Test/TestRoad.h"
#include "Common/Veltrak/Wizard/WizardStep.h"
#include "Screenkit/Application.h"

namespace VK {
namespace {
using namespace GUI;

class Wizard : public TestRoadC {
protected:
    void Open(long setoutType)
    {
        AddRoad(L"Bypass");
        AddProject(L"Works", L"Bypass");
        OpenSession(setoutType);
    }

    static void Run(std::function<std::unique_ptr<ControllerC>()> make, const StringC& expected)
    {
        Do([&] { AppMgntC::ShowController(make()); });
        Expect(expected);
    }

    static void NewTask()
    {
        Run([] { return std::make_unique<TaskMgmtControllerC>(); }, L"Date");
        Press({KEY_F2}, L"Task Name");
    }

    // As the project has it
    static TaskDataC Finish()
    {
        Press({KEY_F1}, L"Main Menu");
        return Do([] {
            ObjectWizardModelC& task = GetTask();
            const unsigned long id = task.GetCurrentTaskId();
            task.Init();
            EXPECT_TRUE(task.LoadTask(id));
            return task.GetData();
        });
    }

    static StringC GetLine(LineT role)
    {
        return Do([=] {
            const auto line = GetTask().GetSelectedLine(role);
            return line ? line->GetStringlineName() : StringC();
        });
    }

    static void Choose(ControllerIdT id, const StringC& expected)
    {
        Do([] {
            GetTask().GetLayerFromDb();
            GetTask().GetChainageStringline()->GetChainage(GetTask().m_oPlotChainage, 50);
        });
        Run([=] { return ABL::ControllerFactoryContainerC::CreateController(id); }, expected);
    }
};

TEST_F(Wizard, ShiftsAreTypedOnTheGroundAndMustHaveARange)
{
    ChangeSettings<ProjectConfigModelC>(MODEL_ProjectConfig, [](auto& settings) {
        settings.m_bUseRoadScale = true;
        settings.m_dRoadScale = 1.25;
    });
    Open(ST_StakeXSlope);
    NewTask();
    Press({KEY_DOWN, KEY_DOWN, KEY_RIGHT, KEY_DOWN, KEY_RIGHT, KEY_RIGHT, KEY_F1, KEY_F1}, L"Right Line");
    EXPECT_EQ(Shown(L"Left Line"), L"Left Edge");
    Press({KEY_F3, KEY_F1, KEY_F1}, L"Hz, Linear");
    Enter(L"1562.5");
    Press({KEY_F1}, L"must be less");
    Press({KEY_F4});
    Enter(L"1125");
    Press({KEY_DOWN, KEY_DOWN, KEY_DOWN});
    Enter(L"0.5");

    // Going back loses nothing.
    Press({KEY_F6, KEY_F6}, L"Choose Elements");
    Press({KEY_F1, KEY_F1, KEY_F1}, L"V, Constant");
    Press({KEY_DOWN});
    Enter(L"-0.2");
    FillDisk(true);
    Press({KEY_F1});
    Await([](const auto& screen) { return screen.modal; }, L"The message");
    FillDisk(false);
    Press({KEY_ESC}, L"V, Constant");

    const TaskDataC task = Finish();
    EXPECT_EQ(task.start.name, L"X-slope1");
    EXPECT_EQ(GetLine(LineT::Left) + GetLine(LineT::Right), L"AxisRight Edge");
    EXPECT_NEAR(task.horiz.chainageBegin.GetChainage().GetDbl(), 1100, 1e-6);
    EXPECT_NEAR(task.horiz.chainageEnd.GetChainage().GetDbl(), 1450, 1e-4);
    EXPECT_NEAR(task.horiz.shiftEnd, 0.4, 1e-9);
    EXPECT_EQ(task.vert.shiftBegin, -0.2);
    EXPECT_EQ(task.vert.shiftEnd, -0.2);
}

// Layers that share the axis share the limits, too.
TEST_F(Wizard, LimitsAndShiftsBelongToTheChainagesOfTheChosenLayer)
{
    Open(ST_StakeStringline);
    NewTask();
    GoTo(L"Hz Shift");
    Press({KEY_RIGHT, KEY_F1}, L"Surface");
    Press({KEY_F1}, L"Choose Elements");
    Press({KEY_F1}, L"Use Ch Limits");
    GoTo(L"Use Ch Limits");
    Press({KEY_RIGHT, KEY_DOWN});
    Enter(L"1250");
    Press({KEY_F1}, L"Hz, Linear");

    // The first step lies on the way to the other layer.
    const auto goOnWith = [](unsigned short key, const StringC& layer, double begin, double end) {
        Press({KEY_F6, KEY_F6, KEY_F6}, L"Select in");
        Press({key}, layer);
        Press({KEY_F6}, L"Task Name");
        Press({KEY_F1}, layer);
        Press({KEY_F1}, L"Choose Elements");
        Press({KEY_F1}, L"Use Ch Limits");
        EXPECT_NEAR(Number(L"Begin Chainage"), begin, 1e-4);
        EXPECT_NEAR(Number(L"End Chainage"), end, 1e-4);
        Press({KEY_F1}, L"Hz, Linear");
        EXPECT_NEAR(Number(L"End Chainage"), end, 1e-4);
    };
    goOnWith(KEY_RIGHT, L"Subgrade", 1250, 1450);
    const double end = Do([] {
        RoadLayerC& surface = *GetTask().GetLayers()[0];
        for (const auto& line : surface.GetStringlines()) {
            if (line->GetStringlineName() == L"Left Toe") // outside the bend
                surface.SetChainageStringlineId(line->GetUniqueId());
        }
        RCL::ChainageInfoC range;
        surface.GetChainageStringline()->GetChainageInfo(range);
        return range.GetChainageMax().GetDbl();
    });
    EXPECT_GT(end, 1457);
    goOnWith(KEY_LEFT, L"Surface", 1000, end);
}

TEST_F(Wizard, ASlopeHangsOnItsInnerLineAndKeepsRailsForCutAndFill)
{
    ChangeSettings<RoadConfigModelC>(MODEL_RoadConfig, [](auto& s) { s.m_eSlopeMethod = SlopeMethodT::BatterRail; });
    Open(ST_StakeSlope);
    NewTask();
    Press({KEY_F1, KEY_F1, KEY_F2}, L"Left Toe");
    EXPECT_FALSE(Screen().keyEnabled[1]);

    // Also after a way back
    Press({KEY_F1}, L"Hinge");
    EXPECT_EQ(Shown(L"Hinge"), L"Right");
    Press({KEY_ESC}, L"Left Toe");
    Press({KEY_F1}, L"Hinge");
    EXPECT_EQ(Shown(L"Hinge"), L"Right");
    Press({KEY_F1, KEY_DOWN}, L"Rail over Batter");
    Enter(L"0.3");
    Press({KEY_UP, KEY_RIGHT, KEY_DOWN});
    Enter(L"1.2");
    const TaskDataC task = Finish();
    EXPECT_EQ(task.define.refHingeLine, RefHingeLineT::Right);
    EXPECT_EQ(task.slope.railOverBatterCut, 0.3);
    EXPECT_EQ(task.slope.railOverBatterFill, 1.2);
}

TEST_F(Wizard, ATapAtTheEndOfTheSurfacePicksTheOutermostCrown)
{
    Open(ST_CheckCrown);
    NewTask();
    Press({KEY_F1, KEY_F1}, L"Right Edge");
    TestScreen::Tap(312, 190);
    Press({KEY_F1}, L"Reference Line");
    Finish();
    EXPECT_EQ(GetLine(LineT::Left) + GetLine(LineT::Middle) + GetLine(LineT::Right), L"AxisRight EdgeRight Toe");
}

TEST_F(Wizard, AnIndividualLineIsChosenOnTheMapOrInItsListAndHasItsOwnChainages)
{
    Open(ST_StakeIndivStringline);
    NewTask();
    Press({KEY_F1, KEY_F1}, L"Choose Elements");

    // Inside the bend, and on from the last line to the first
    TestScreen::Tap(165, 125);
    EXPECT_EQ(GetLine(LineT::Middle), L"Right Toe");
    Press({KEY_F3});
    EXPECT_EQ(GetLine(LineT::Middle), L"Left Toe");
    Press({KEY_SHIFT, KEY_F5, KEY_DOWN, KEY_F1, KEY_F1}, L"Stake Mode");
    Finish();
    EXPECT_EQ(Do([] { return GetTask().GetChainageStringline()->GetStringlineName(); }), L"Left Edge");
}

TEST_F(Wizard, AnotherIndividualLineHasItsOwnRange)
{
    Open(ST_StakeIndivStringline);
    NewTask();
    GoTo(L"Hz Shift");
    Press({KEY_RIGHT, KEY_F1}, L"Plot Chainage");
    Press({KEY_F1}, L"Choose Elements");
    TestScreen::Tap(165, 125);
    Press({KEY_F1, KEY_F1}, L"Hz, Linear");
    EXPECT_NEAR(Number(L"End Chainage"), 1442.125, 0.01); // inside the bend
    Press({KEY_F6, KEY_F6}, L"Choose Elements");
    Press({KEY_F3, KEY_F1, KEY_F1}, L"Hz, Linear");
    EXPECT_NEAR(Number(L"End Chainage"), 1457.875, 0.01);
}

TEST_F(Wizard, TheLayerStepFollowsTheIndividualLineThatWasPicked)
{
    Open(ST_StakeIndivStringline);
    NewTask();
    Press({KEY_F1, KEY_F1, KEY_F3, KEY_SHIFT, KEY_F2, KEY_F6}, L"Plot Chainage");
    EXPECT_EQ(Number(L"Plot Chainage"), Do([] { return GetTask().GetChainageInfo().GetChainageSta().GetDbl() + 10; }));
}

TEST_F(Wizard, AnEditedTaskWhoseLinesAreNotCutGetsTheInnermostOnes)
{
    Open(ST_StakeXSlope);
    NewTask();
    Press({KEY_F1, KEY_F1, KEY_F2}, L"Left Toe");
    Press({KEY_F1}, L"Reference Line");
    Finish();
    Do([] { Configs().GetActiveRoadConfigModel()->m_dOffsetRange = 5; });
    Run([] { return std::make_unique<TaskMgmtControllerC>(); }, L"Date");
    Press({KEY_F3, KEY_F1, KEY_F1});
    Await([](const auto& screen) { return screen.modal; }, L"The message");
    Press({KEY_F4}, L"Right Line");
    EXPECT_EQ(Shown(L"Left Line") + Shown(L"Right Line"), L"Left EdgeAxis");
}

TEST_F(Wizard, TheElementSelectionChangesTheTaskOnlyWhenConfirmed)
{
    Open(ST_StakeSlope);
    Choose(CTL_SelectElement, L"Left Toe");
    EXPECT_FALSE(Screen().Contains(L"Right Toe"));
    Press({KEY_DOWN, KEY_ESC}, L"Main Menu");
    EXPECT_EQ(GetLine(LineT::Left), L"");

    Choose(CTL_SelectElement, L"Left Toe");
    Press({KEY_DOWN, KEY_F6}, L"Right Toe");
    Enter(L"1200");
    Press({KEY_F6});
    EXPECT_NEAR(Number(L"Axis", 1), 103.375, 1e-4);
    Press({KEY_F1}, L"Main Menu");
    EXPECT_EQ(GetLine(LineT::Left) + GetLine(LineT::Right), L"Right EdgeRight Toe");
    EXPECT_EQ(Do([] { return GetTask().m_oPlotChainage.GetChainage().GetDbl(); }), 1200);

    Choose(CTL_SelectSecondLine, L"<None>");
    Press({KEY_F6, KEY_F2, KEY_F1}, L"Main Menu");
    EXPECT_EQ(GetLine(LineT::Second), L"Right Toe");

    // It opens on the page where it was confirmed.
    Choose(CTL_SelectElement, L"Right Line");
}
} // namespace
} // namespace VK
