#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Common/RCL/Loader.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Test/TestRoad.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Jobstore/DbFeature.h"
#include "Registry/Commands.h"
#include "Shapecalc/TerrainModel.h"

#include <gmock/gmock.h>

namespace VK {
namespace {
using namespace GUI;

// The road runs north from E 0, N 0.
class Tools : public TestRoadC {
protected:
    Tools() { m_iPace = 10; }

    void SetUp() override
    {
        TestRoadC::SetUp();
        AddRoad(L"Road", BypassT{0, 0, 0, 200}.MakeLandXml());
        AddProject(L"Works", L"Road");
        SetStation(-20, 40, 100, 1.5F);
    }

    // At 50 m along the road, so many elements right of the one that is proposed
    static void Stake(long type, int steps = 0, const StringC& chainage = L"1050")
    {
        Do([=] {
            StoreChoice(APPL_Road, KEY_SetoutKind, short{2});
            StoreChoice(APPL_Road, KEY_StakeMethod, short(type));
        });
        Start();
        Press({KEY_F1}, L"Def Chainage");
        GoTo(L"Def Chainage");
        Enter(chainage);
        Press({KEY_DOWN});
        while (steps-- > 0)
            Press({KEY_RIGHT});
        Press({KEY_F1}, L"Ch Increment");
    }

    static void AddTerrain(int models = 1)
    {
        AddJob({L"Terrain", CARD}, JOB_Dtm, [=](ODM::DbDatabaseC& job) {
            const auto model = GMP::MakeRef<GMP::TerrainModelC>();
            model->SetTriangles({{-50, 0, 90}, {50, 0, 90}, {0, 200, 110}}, {{0, 1, 2}});
            for (int i = 0; i < models; ++i)
                ODM::DbFeatureC::CreateFeature(&job)->SetGeometry(model);
        });
        Do([] {
            const SessionC session;
            ProjectManagerC& projects = *ProjectManagerC::Instance();
            projects.ReadProjects();
            projects.ReadProjectInfo();
            ProjectInfoC jobs = projects.GetProjectInfo();
            jobs.dtmJob = {L"Terrain", CARD};
            projects.UpdateProject(projects.GetDescription(), jobs);
        });
    }

    static void Open(unsigned long command, const StringC& expected)
    {
        Do([=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); });
        Expect(expected);
    }

    static double Get(long id)
    {
        return Do([=] { return Configs().GetActiveSetoutModel()->GetDouble(id).GetDbl(); });
    }

    static void ExpectDesignPoint(double east, double north, double height)
    {
        Expect(L"Ch Increment");
        EXPECT_THAT((std::vector{Get(VAL::DesignEasting), Get(VAL::DesignNorthing), Get(VAL::DesignHeight)}),
                    testing::Pointwise(testing::DoubleNear(1e-4), {east, north, height}));
    }
};

TEST_F(Tools, ABoxIsStakedFromItsOriginUntilItIsSwitchedOff)
{
    ChangeSettings<ProjectConfigModelC>(MODEL_ProjectConfig, [](auto& settings) {
        settings.m_bUseRoadScale = true;
        settings.m_dRoadScale = 1.25;
    });
    Stake(ST_StakeStringline, 0, L"1062.5");
    Open(CMD::BoxSetout, L"Origin Easting");
    Enter(L"5");
    Press({KEY_DOWN});
    Enter(L"2.5");
    Press({KEY_F3, KEY_F1});
    ExpectDesignPoint(2, 54, 101);
    EXPECT_NEAR(Number(L"Def Chainage"), 1067.5, 1e-4);

    // Before the start of the road
    Open(CMD::BoxSetout, L"Origin Easting");
    Enter(L"-100");
    Press({KEY_F1}, L"must lie between");
    Press({KEY_F4, KEY_ESC});
    ExpectDesignPoint(2, 54, 101);

    Open(CMD::BoxSetout, L"Origin Easting");
    Press({KEY_F3, KEY_F1});
    ExpectDesignPoint(0, 50, 101);
    GoTo(L"Def Chainage");
    Enter(L"1075");
    ExpectDesignPoint(0, 60, 101.2);
}

TEST_F(Tools, OffsetsRunAtTheirAngleAgainAfterABox)
{
    ChangeSettings<RoadConfigModelC>(MODEL_RoadConfig,
                                     [](auto& settings) { settings.m_eOffsetDirection = OffsetDirectionT::AtAngle; });
    Stake(ST_StakeStringline);
    GoTo(L"Stake Offset");
    Enter(L"5");
    Do([] { Configs().GetActiveSetoutModel()->SetDouble(VAL::DefinedOffsetAngle, std::atan2(3, 4)); });
    Open(CMD::BoxSetout, L"Origin Easting");
    Press({KEY_F3, KEY_F3, KEY_F1});
    ExpectDesignPoint(3, 54, 101);
}

TEST_F(Tools, AJobPointKeepsItsHeightOnlyWhenTheUserWantsIt)
{
    AddPoint(L"Gully", -3, 70, 99.5);
    Stake(ST_StakeStringline);
    Open(CMD::StakeJobPoint, L"Gully");
    Press({KEY_DOWN, KEY_F1}, L"Use the height");
    Press({KEY_F4});
    ExpectDesignPoint(-3, 70, 101.4);
    Open(CMD::StakeJobPoint, L"Gully");
    Press({KEY_DOWN, KEY_F1}, L"Use the height");
    Press({KEY_F6});
    ExpectDesignPoint(-3, 70, 99.5);

    // The next point does not inherit it.
    AddPoint(L"Kerb", 3, 80, 90);
    Open(CMD::StakeJobPoint, L"Kerb");
    TestScreen::Tap(L"Kerb");
    Press({KEY_F1}, L"Use the height");
    Press({KEY_F4});
    ExpectDesignPoint(3, 80, 101.6);
}

TEST_F(Tools, WithZigZagAJobPointIsOnItsSideAgainAfterABox)
{
    AddPoint(L"Gully", -3, 70, 99.5);
    Stake(ST_StakeStringline);
    Do([] { Configs().GetActiveObjectWizardModel()->GetData().start.useZigZag = true; });
    AimAt(2, 70, 99);
    Press({KEY_F2});
    EXPECT_TRUE(Until([] { return Configs().GetActiveSetoutModel()->GetDouble(VAL::CentrelineOffset) > 1.9; }));
    Open(CMD::StakeJobPoint, L"Gully");
    Press({KEY_DOWN, KEY_F1}, L"Use the height");
    Press({KEY_F4});
    ExpectDesignPoint(-3, 70, 101.4);
    Open(CMD::BoxSetout, L"Origin Easting");
    Press({KEY_F3, KEY_F3, KEY_F1});
    ExpectDesignPoint(-3, 70, 101.4);
}

TEST_F(Tools, TheHeightFromBeforeABoxComesBackWithItsPlace)
{
    AddPoint(L"Gully", -3, 70, 99.5);
    Stake(ST_StakeStringline);
    const auto useBox = [](const StringC& height) {
        Open(CMD::BoxSetout, L"Origin Easting");
        Enter(L"5");
        GoTo(L"Origin Height");
        Enter(height);
        Press({KEY_F3, KEY_F1}, L"Ch Increment");
        EXPECT_NEAR(Get(VAL::DesignHeight), std::stod(height), 1e-6);
        Open(CMD::BoxSetout, L"Origin Easting");
        Press({KEY_F3, KEY_F1});
    };
    useBox(L"102");
    ExpectDesignPoint(0, 50, 101);
    GoTo(L"Manual Height");
    Enter(L"97");
    useBox(L"97");
    ExpectDesignPoint(0, 50, 97);
    useBox(L"102");
    ExpectDesignPoint(0, 50, 97);
    GoTo(L"Manual Height");
    Press({KEY_CE, KEY_ENTER});
    Open(CMD::StakeJobPoint, L"Gully");
    Press({KEY_DOWN, KEY_F1}, L"Use the height");
    Press({KEY_F6});
    useBox(L"102");
    ExpectDesignPoint(-3, 70, 99.5);
}

TEST_F(Tools, AnOriginThatIsTypedIsLeftWithContAndGivenUpWithEsc)
{
    Stake(ST_StakeStringline);
    for (const auto& [key, east] : {std::pair(KEY_ESC, 0), {KEY_F1, 2}}) {
        Open(CMD::BoxSetout, L"Origin Easting");
        GoTo(L"Origin Easting");
        Enter(L"2");
        EXPECT_NEAR(Get(VAL::DesignEasting), 2, 1e-6);
        Press({key});
        ExpectDesignPoint(east, 50, 101);
    }
}

TEST_F(Tools, ATerrainModelGivesTheDesignHeightUntilItIsSwitchedOff)
{
    AddTerrain();
    Stake(ST_StakeStringline);
    Open(CMD::DtmHeights, L"2nd DTM");
    Press({KEY_RIGHT, KEY_F1});
    ExpectDesignPoint(0, 50, 95);
    GoTo(L"Stake Offset");
    for (const auto* const offset : {L"60", L"0"}) { // beside the model, where the line has its height all the same
        Enter(offset);
        EXPECT_FALSE(Screen().modal);
    }
    Open(CMD::DtmHeights, L"2nd DTM");
    Press({KEY_F2, KEY_F1});
    ExpectDesignPoint(0, 50, 101);
}

TEST_F(Tools, ThePlanShowsTheTerrainModelWhoseTriangulationTheJobKeeps)
{
    const auto accept = [](std::initializer_list<unsigned short> keys) {
        Open(CMD::DtmHeights, L"2nd DTM");
        Press(keys);
        Press({KEY_F1}, L"Ch Increment");
        return Do([] {
            RCL::CollectionC<GMP::RefCountPtrC<RCL::DtmC>> stored;
            ABL::TransactionManagerC::RunRead([&] {
                RCL::LoaderC().LoadDtmCollection(ProjectManagerC::Instance()->GetProjectInfo().GetDTMJobDatabase(),
                                                 stored);
                return true;
            });
            return stored[0]->GetTerrainModel()->HasTriangleTopology();
        });
    };
    AddTerrain();
    Stake(ST_StakeStringline);
    const auto getDisplayed = [] {
        return Do([] { return Configs().GetActiveSetoutModel()->m_oHeights.displayInfo; });
    };
    EXPECT_FALSE(accept({}));
    EXPECT_EQ(getDisplayed(), DTMDisplayInfoT::None);
    EXPECT_TRUE(accept({KEY_DOWN, KEY_RIGHT}));
    EXPECT_EQ(getDisplayed(), DTMDisplayInfoT::Second);
    EXPECT_TRUE(accept({KEY_RIGHT}));
    EXPECT_EQ(getDisplayed(), DTMDisplayInfoT::Design);
    ExpectDesignPoint(0, 50, 95);
}

TEST_F(Tools, TheReferenceShiftProposesTheElementAtTheHingeAndKeepsItsDirection)
{
    Stake(ST_StakeSlope, 1);
    AimAt(6, 50, 99.5);
    Press({KEY_F2});
    EXPECT_TRUE(Until([] { return Configs().GetActiveSetoutModel()->GetSection()->GetEdgeCount() == 4; }));
    Open(CMD::ShiftReference, L"Shift Distance");
    EXPECT_EQ(Shown(L"From Line") + Shown(L"To Line"), L"AxisRight Edge");

    // The bank itself is not offered, and ESC takes the pick back.
    Press({KEY_F4}, L"Left Line");
    EXPECT_FALSE(Screen().keyEnabled[2]);
    Press({KEY_F2, KEY_ESC, KEY_LEFT}, L"Shift Distance");
    EXPECT_EQ(Shown(L"From Line"), L"Left Edge");
    Press({KEY_RIGHT, KEY_DOWN, KEY_RIGHT, KEY_DOWN}, L"Vertical");
    Enter(L"-0.3");
    Press({KEY_F1}, L"Ch Increment");
    EXPECT_NEAR(Get(VAL::ShiftedToOffset), 3.5, 1e-6);
    EXPECT_NEAR(Get(VAL::ShiftedToHeight), 100.6125, 1e-4);

    Open(CMD::ShiftReference, L"Shift Distance");
    EXPECT_EQ(Shown(L"Direction"), L"Vertical");
    EXPECT_EQ(Number(L"Shift Distance"), -0.3);
    Press({KEY_F2}, L"Ch Increment");
    EXPECT_FALSE(Do([] { return Configs().GetActiveSetoutModel()->GetBool(VAL::ReferenceShiftUsed); }));
}

TEST_F(Tools, ATerrainModelThatIsOnlyLookedAtIsLeftWithEsc)
{
    AddTerrain(2);
    Stake(ST_StakeSlope, 1);
    AimAt(6, 50, 94);
    Press({KEY_F2});
    EXPECT_TRUE(Until([] { return Configs().GetActiveSetoutModel()->GetSection()->GetEdgeCount() == 4; }));
    const auto getChosen = [] {
        return Do([] { return Configs().GetActiveObjectWizardModel()->GetData().define.dtmIndex; });
    };
    for (const auto& [key, chosen] : {std::pair(KEY_F1, 1U), {KEY_ESC, 1U}, {KEY_F1, 0U}}) {
        Open(CMD::EnterManualSlope, L"Slope Ratio");
        while (Shown(L"Hinge Height by") != L"ΔHt to DTM")
            Press({KEY_RIGHT});
        GoTo(L"DTM");
        Press({KEY_RIGHT});
        Press({key}, L"Ch Increment");
        EXPECT_EQ(getChosen(), chosen);
    }
}

// The design has its hinge 1 m further out than the slope that the user makes instead.
TEST_F(Tools, TheCurrentSlopeGoesThroughThePoleWhateverIsShifted)
{
    AddTerrain();
    Do([] {
        StoreChoice(APPL_Road, KEY_ShiftDirection, true);
        StoreChoice(APPL_Road, KEY_HingeMode, short(HINGE_ToDtm));
    });
    Stake(ST_StakeSlope, 1);
    AimAt(6, 50, 99);
    Press({KEY_F2});
    EXPECT_TRUE(Until([] { return Configs().GetActiveSetoutModel()->GetSection()->GetEdgeCount() == 4; }));
    Open(CMD::ShiftReference, L"Shift Distance");
    GoTo(L"Shift Distance");
    Enter(L"-0.475");
    Press({KEY_F1}, L"Ch Increment");
    Open(CMD::UseCurrentSlope, L"Slope Ratio");
    Press({KEY_F1}, L"Ch Increment");
    EXPECT_NEAR(Get(VAL::DeltaOffset), 0, 1e-6);
    EXPECT_NEAR(Get(VAL::HingeOffset), 2.5, 1e-6);
}

// The carriageway 0.475 m lower meets the bank 1 m further out.
TEST_F(Tools, ThePegOfACrossSlopeFollowsItsShiftedReference)
{
    Do([] { StoreChoice(APPL_Road, KEY_ShiftDirection, true); });
    Stake(ST_StakeXSlope, 1);
    AimAt(6, 50, 99.5);
    Press({KEY_F2});
    EXPECT_TRUE(Until([] { return Configs().GetActiveSetoutModel()->GetSection()->GetEdgeCount() == 4; }));
    ExpectDesignPoint(3.5, 50, 100.9125);
    Open(CMD::ShiftReference, L"Shift Distance");
    GoTo(L"Shift Distance");
    Enter(L"-0.475");
    Press({KEY_F1});
    ExpectDesignPoint(4.5, 50, 100.4125);
    Open(CMD::ShiftReference, L"Shift Distance");
    Press({KEY_F2});
    ExpectDesignPoint(3.5, 50, 100.9125);
}
} // namespace
} // namespace VK
