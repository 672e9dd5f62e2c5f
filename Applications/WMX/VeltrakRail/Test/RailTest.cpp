// By the keys, from the set-up step to the job
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/WMX/VeltrakRail/FixPoints.h"
#include "Applications/WMX/VeltrakRail/RailModel.h"
#include "Applications/WMX/VeltrakRail/Records.h"
#include "Applications/WMX/VeltrakRail/Test/TestRail.h"
#include "Common/Samples/Sample.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPointRecords.h"
#include "Registry/Commands.h"
#include "Shapecalc/TerrainModel.h"

#include <gmock/gmock.h>

namespace VKR {
namespace {
using namespace GUI;
using namespace VK::VAL;
using testing::ElementsAre;

class Rail : public TestRailC {
protected:
    Rail() { m_iPace = 10; }

    // To the define screen or the task list
    static void Begin(
        long type, VK::ModeT mode, const std::function<void(ConfigModelC&)>& settings = [](auto&) {})
    {
        SetStation(1990, 1130, 101, 1.5F, 77);
        ChangeSettings<ConfigModelC>(MODEL_Config, settings);
        Do([=] {
            VK::StoreChoice(VK::APPL_Road, VK::KEY_Variant, APPL_Rail);
            VK::StoreChoice(APPL_Rail, VK::KEY_SetoutKind, short(type == ST_CheckTrack ? 1 : 2));
            VK::StoreChoice(APPL_Rail, VK::KEY_Mode, long(mode));
        });
        Start();
        Press({KEY_F1}, mode == VK::ModeT::Tasks ? L"Track Tasks" : L"Chainage Line");
    }

    static void AddBranch(bool withRails, bool withChainageLine = false, const BranchT& branch = {})
    {
        AddTrack([&](auto& job) { branch.AddLayer(job, L"Line", withRails, withChainageLine); });
    }

    static void Fill(const StringC& label, const StringC& text)
    {
        GoTo(label);
        Enter(text);
    }

    static void MeasureAt(const GMP::Point3DC& prism)
    {
        AimAt(prism.GetX(), prism.GetY(), prism.GetZ());
        Press({KEY_F2});
        EXPECT_TRUE(Until([&] {
            return std::abs(Get(MeasuredNorthing) - prism.GetY()) < 0.02 &&
                   std::abs(Get(MeasuredEasting) - prism.GetX()) < 0.3;
        }));
    }

    static void Run(unsigned long command)
    {
        Do([=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); });
    }

    static void OpenRailSettings()
    {
        Press({KEY_SHIFT, KEY_F2});
        GoTo(L"Rail Settings");
        Expect(L"Orientation");
        Press({KEY_F6}, L"Nominal Gauge");
    }

    // In a transaction, with the last stored point's result
    static void ReadLastResult(const std::function<void(ODM::DbPointResultC&)>& read)
    {
        Do([&] {
            ABL::TransactionManagerC::RunRead([&] {
                ODM::DbPointResultRefC last;
                for (const auto& result : ODM::DbPointResultExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false))
                                              .Select(ODM::DbPointResRolenameFilterC("staked")))
                    last = result;
                read(*last.Ptr());
                return true;
            });
        });
    }
};

TEST_F(Rail, APoleHeldSquareIsAimedAtAndStoredOnTheRailWithAllKeys)
{
    AddBranch(true);
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(2, MeasT::DS_Entered); });
    ChangeSettings<VK::ProjectConfigModelC>(VK::MODEL_ProjectConfig,
                                            [](auto& s) { s.m_oPositioning.autoPosition = VK::AutoPositionT::Space; });
    Begin(ST_StakeTrack, VK::ModeT::Tasks, [](auto& s) {
        s.m_eReflectorHeightMode = VKR_ReflectorHeightT::Perpendicular;
        s.m_bCalcPendDisplacement = true;
    });
    Press({KEY_F2, KEY_F1, KEY_F1, KEY_F1, KEY_F1}, L"Hold the reflector square");
    Fill(L"Def Chainage", L"1150");
    Press({KEY_DOWN, KEY_DOWN, KEY_LEFT}, L"Left Rail");

    // The pole leans to the right by 0.08 of its length.
    const GMP::Point3DC foot = Beside(150, -0.7152 - 0.112, 100.62), prism = Beside(150, -0.8272 + 0.16, 102.61359);
    Set("fSlopeDist", std::hypot(prism.GetX() - 1990, prism.GetY() - 1130, prism.GetZ() - 102.5));
    Press({KEY_SHIFT, KEY_F4}, L"has been reached");
    ExpectAt(Measure(), foot.GetX(), foot.GetY(), foot.GetZ());

    ReadLastResult([](ODM::DbPointResultC& result) {
        RailPointsAccessorC r;
        r.AttachPointResult(&result);
        EXPECT_THAT((std::vector<StringC>{r.RailTask, r.SelectedRail, r.ReflectorHeightType}),
                    ElementsAre(L"Track1", L"Left Rail", L"Perpendicular"));
        const std::map<std::string, double> expected{
            {"_OffsetSltdRail", 0},       {"_HDiffSltdRail", 0},        {"_OffsetLRail", 0},
            {"_HDiffLRail", 0},           {"_OffsetRRail", -1.4304},    {"_HDiffRRail", 0.12},
            {"_HtDiffLowerRail", 0.12},   {"_DefHgtLowerRail", 100.5},  {"_ActCantDesign", 0.12},
            {"_ActCantOffset", -0.0002},  {"_ActCantHgtDiff", 0.0026},  {"_DefCantDesign", 0.12},
            {"_DefPendLength", 1.4},      {"_DefPendHos", -0.112},      {"_ActPendHos", -0.112},
            {"_DefPendAngle", -0.080086}, {"_ActPendAngle", -0.080086}, {"_DefNominalGauge", 1.435},
            {"_DefSuperElvBase", 1.5},    {"_CurrentChainage", 1150}};
        for (const auto& [key, value] : expected) {
            ODM::DbVariantC stored;
            EXPECT_TRUE(r.GetVariant(key.c_str(), stored)) << key;
            EXPECT_NEAR(stored.GetNumber<double>(), value, key.ends_with("Angle") ? 1e-6 : 1e-4) << key;
        }
        EXPECT_FALSE(r.ActualCant.Exists());
        RailHeaderAccessorC header;
        header.AttachApplSettings(result.GetApplication().Ptr());
        EXPECT_EQ(result.GetApplication()->GetApplType(), 12052);
        EXPECT_EQ(header.SetoutType.Get(), "Stake Track");
        EXPECT_EQ(header.RailTask.Get() + header.RailJobName.Get() + header.LayerName.Get(), L"Track1TrackLine");
    });

    // The task keeps its rail, also when it is edited; a new one begins on the centreline.
    Press({KEY_ESC}, L"Track Tasks");
    Press({KEY_F2, KEY_F1, KEY_F1, KEY_F1, KEY_F1}, L"Def Chainage");
    EXPECT_EQ(Shown(L"Rail"), L"Centreline");
    Press({KEY_ESC, KEY_DOWN, KEY_F3, KEY_F1, KEY_F1, KEY_F1, KEY_F1}, L"Track Tasks");
    Press({KEY_F1}, L"1150.0000");
    EXPECT_EQ(Shown(L"Rail"), L"Left Rail");
}

// The pole leans to the right by 0.08 of its length; after the distance the EDM type is changed.
TEST_F(Rail, APointLeansAsThePoleDidWhenItWasMeasured)
{
    AddBranch(true);
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(2, MeasT::DS_Entered); });
    Begin(ST_CheckTrack, VK::ModeT::Standard,
          [](auto& s) { s.m_eReflectorHeightMode = VKR_ReflectorHeightT::Perpendicular; });
    Press({KEY_F1}, L"Hold the reflector square");
    MeasureAt(Beside(150, -0.7152 + 0.16, 102.61359));
    Press({KEY_USER}, L"EDM Type");
    Press({'3'}, L"Point ID");
    Press({KEY_F3});
    const GMP::Point3DC foot = Beside(150, -0.7152, 100.62);
    ExpectAt(WaitForPoint(1), foot.GetX(), foot.GetY(), foot.GetZ());
}

TEST_F(Rail, TheCantOfTwoPointsEndsWithEveryWayOut)
{
    const auto canRun = [] {
        return Do([] { return ABL::CommandFactoryContainerC::GetFactory(CMD::MeasureSuperElevation)->CanExecute(); });
    };
    const auto getCant = [] { return Do([] { return Get(RAIL::ActualCant); }); };
    AddBranch(true);
    Begin(ST_CheckTrack, VK::ModeT::Standard, [](auto& s) { s.m_eUpdateAngle = VK::UpdateAngleT::Manual; });
    Press({KEY_F1}, L"Check Track");
    EXPECT_FALSE(canRun());
    MeasureAt(Beside(150, 0.4, 100.5));
    Press({KEY_SHIFT, KEY_F5, '2'}, L"Check Track: 2nd Point");
    EXPECT_FALSE(canRun());
    Do([] { Method().Recalculate(); });
    EXPECT_TRUE(std::isnan(getCant()));

    // 0.1 m up over a slope length of 1.25 m
    MeasureAt(Beside(151, 0.4 - 1.245994, 100.6));
    Press({KEY_F3}, L"stored");
    ReadLastResult([](ODM::DbPointResultC& result) {
        RailPointsAccessorC record;
        record.AttachPointResult(&result);
        EXPECT_NEAR(record.ActualCant.Get(), 0.12, 1e-4);
        EXPECT_EQ(result.GetApplication()->GetApplType(), 12051);
    });
    Press({KEY_ESC}, L"Point ID");
    EXPECT_EQ(Screen().title, L"Check Track");
    EXPECT_TRUE(std::isnan(getCant()));

    // The session outlasts the application.
    OpenSession(ST_CheckTrack, APPL_Rail);
    Press({KEY_SHIFT, KEY_F5, '2'}, L"Check Track: 2nd Point");
    MeasureAt(Beside(152, 0.4, 100.5));
    EXPECT_NEAR(getCant(), -0.12, 1e-4);
    auto* const values = Do([] { return GetActiveRailModel(); });
    Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
    Do([&] {
        EXPECT_FALSE(values->GetCalculateActualSuperElevation() || values->GetDouble(RAIL::ActualCant).IsValid());
    });
}

TEST_F(Rail, TheFirstPointOfACantGoesWithItsSetup)
{
    AddBranch(true);
    Begin(ST_CheckTrack, VK::ModeT::Standard, [](auto& s) { s.m_eUpdateAngle = VK::UpdateAngleT::Manual; });
    Press({KEY_F1}, L"Check Track");
    MeasureAt(Beside(150, 0.4, 100.5));
    Press({KEY_SHIFT, KEY_F5, '2'}, L"Check Track: 2nd Point");
    const auto lookAbove = [this](double height) {
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
        Expect(L"Reflectors");
        SetStation(1990, 1130, height, 1.5F, 77);
        Press({KEY_ESC}, L"Point ID");
    };
    lookAbove(101);
    EXPECT_EQ(Screen().title, L"Check Track: 2nd Point of Cant");
    lookAbove(102);
    EXPECT_EQ(Screen().title, L"Check Track");
    Do([] { EXPECT_FALSE(ABL::CommandFactoryContainerC::GetFactory(CMD::MeasureSuperElevation)->CanExecute()); });
}

struct RailSlowly : Rail {
    RailSlowly() { m_iPace = 1; }
};

TEST_F(RailSlowly, EscStopsTheDistanceBeforeItEndsTheCant)
{
    AddBranch(true);
    Begin(ST_CheckTrack, VK::ModeT::Standard);
    Press({KEY_F1}, L"Check Track");
    MeasureAt(Beside(150, 0.4, 100.5));
    Press({KEY_SHIFT, KEY_F5, '2'}, L"Check Track: 2nd Point");
    UseMode(MeasT::EM_Precise);
    PressAtOnce({KEY_F1, KEY_ESC});
    Expect(L"No point was stored");
    EXPECT_EQ(Screen().title, L"Check Track: 2nd Point of Cant");
    Press({KEY_ESC}, L"Point ID");
    EXPECT_EQ(Screen().title, L"Check Track");
}

TEST_F(Rail, SettingsTakeEffectWhileMeasuringAndOutlastOffAndOn)
{
    AddTrack([](auto& job) {
        BranchT{.halfSpacing = 2.5}.AddLayer(job, L"Wide", true, false);
        BranchT{.rightRailEnd = 120}.AddLayer(job, L"Line", true, true);
    });
    Begin(ST_StakeTrack, VK::ModeT::Standard);
    Press({KEY_F1});
    Await([](const auto& screen) { return screen.modal; }, L"The refusal");
    Press({KEY_F4, KEY_RIGHT}, L"Route");

    // After a look at the other layer, which does not have it, the chainage is to be typed again.
    Fill(L"Def Chainage", L"5150.5");
    GoTo(L"Layer");
    Press({KEY_LEFT});
    Press({KEY_RIGHT}, L"Route");
    EXPECT_TRUE(std::isnan(Number(L"Def Chainage")));
    Press({KEY_DOWN, KEY_DOWN, KEY_RIGHT}, L"Right Rail");
    Fill(L"Def Chainage", L"5150.5");
    EXPECT_EQ(Shown(L"Rail"), L"Centreline");
    Press({KEY_DOWN, KEY_LEFT}, L"Left Rail");
    Press({KEY_F1}, L"Manual Height");
    Fill(L"Manual Height", L"50");

    OpenRailSettings();
    Enter(L"1.2");
    GoTo(L"Cant from");
    Press({KEY_RIGHT, KEY_F1}, L"Raise Left Rail");
    Fill(L"Raise Left Rail", L"720");
    Do([] { ExpectDesignPoint(Beside(150, -0.7175 * 0.8, 101.22)); });
    Press({KEY_DOWN});
    Enter(L"-500");
    Expect(L"differ by more than");
    Press({KEY_F4});
    EXPECT_EQ(Number(L"Raise Right Rail"), 0);

    // The layer stays, and its chainages are the centreline's now.
    OpenRailSettings();
    GoTo(L"Use Ch Line");
    Press({KEY_RIGHT, KEY_F1}, L"Def Chainage");
    Do([] { EXPECT_TRUE(std::isnan(Get(DesignEasting)) && std::isnan(Get(RAIL::DefinedCant))); });
    Fill(L"Def Chainage", L"1050");
    Do([] { ExpectDesignPoint(Beside(50, -0.7175 * 0.8, 101.22)); });

    SwitchOffAndOn();
    Do([] {
        const VK::SessionC session;
        RailSettingsT expected{1.2};
        expected.m_eSuperElevationMode = VKR_SuperElevationModeT::Entered;
        expected.m_bUseChainageCL = false;
        EXPECT_TRUE(static_cast<RailSettingsT&>(GetSettings()) == expected);
    });
}

TEST_F(Rail, WhatIsChosenWhileAPointIsMeasuredIsForTheNext)
{
    AddTrack([](auto& job) {
        BranchT().AddLayer(job, L"Line", true, false);
        SMP::AddControlPoint(job, L"M12", 0.3, -2.5, 0);
    });
    Begin(ST_StakeTrack, VK::ModeT::Tasks, [](auto& s) {
        s.m_eSuperElevationMode = VKR_SuperElevationModeT::Entered;
        s.m_bStoredOffsetUsed = true;
    });
    Press({KEY_F2, KEY_F1, KEY_F1, KEY_F1, KEY_F1}, L"Raise Left Rail");
    Fill(L"Def Chainage", L"1060");
    const struct {
        const wchar_t* line;
        std::vector<unsigned short> keys;
        const char* key;
        double stored, next;
    } cases[] = {
        {L"Rail", {KEY_LEFT}, "_OffsetSltdRail", 0.5, 0.5 + 0.7175},
        {L"Raise Left Rail", {'1', '2', '0', KEY_ENTER}, "_DefCantDesign", 0, 0.12},
        {L"Fix Point", {KEY_RIGHT, KEY_RIGHT, KEY_RIGHT}, "_StakeOffset", 0, -2.5}, // past <None>
    };
    const auto read = [](const char* key) {
        double value = 0;
        ReadLastResult([&](ODM::DbPointResultC& result) {
            RailPointsAccessorC record;
            record.AttachPointResult(&result);
            ODM::DbVariantC stored;
            EXPECT_TRUE(record.GetVariant(key, stored)) << key;
            value = stored.GetNumber<double>();
        });
        return value;
    };
    for (std::size_t points = 0; auto [line, keys, key, stored, next] : cases) {
        SCOPED_TRACE(key);
        GoTo(line);
        const auto aim = [&] {
            const GMP::Point3DC prism = Beside(60 + 0.1 * static_cast<double>(points), 0.5, 100.5);
            AimAt(prism.GetX(), prism.GetY(), prism.GetZ());
        };
        aim();
        keys.insert(keys.begin(), KEY_F1);
        PressAtOnce(keys);
        WaitForPoint(++points);
        EXPECT_NEAR(read(key), stored, 0.002);
        aim();
        Press({KEY_F1});
        WaitForPoint(++points);
        EXPECT_NEAR(read(key), next, 0.002);
    }
    EXPECT_EQ(Shown(L"Fix Point"), L"M12");
}

TEST_F(Rail, AJobPointAndItsHeightCanBeStakedAndLeftAgain)
{
    AddBranch(false);
    AddPoint(L"Mast", 2007, 1060, 103);
    Begin(ST_StakeTrack, VK::ModeT::Standard,
          [](auto& s) { s.m_eSuperElevationMode = VKR_SuperElevationModeT::Entered; });
    Press({KEY_DOWN, KEY_LEFT, KEY_F1}, L"Raise Left Rail");
    Run(CMD::StakeJobPoint);
    Expect(L"Mast");
    Press({KEY_DOWN, KEY_F1}, L"Left Rail has no point");
    Press({KEY_F4, KEY_ESC}, L"Raise Left Rail");
    Press({KEY_ESC}, L"Chainage Line");
    Press({KEY_RIGHT, KEY_F1}, L"Raise Left Rail");
    Run(CMD::StakeJobPoint);
    Expect(L"Mast");
    Press({KEY_DOWN, KEY_F1}, L"Use the height");
    Press({KEY_F6}, L"1060.0000");
    Do([] { ExpectDesignPoint({2007, 1060, 103}); });
    GoTo(L"Manual Height");
    Press({KEY_CE, KEY_ENTER});
    Do([] { ExpectDesignPoint({2007, 1060, 100.5}); });
}

TEST_F(Rail, AManualHeightOrATerrainModelReplacesTheHeightOfTheRail)
{
    // A plane that rises to the east by 10 %, 90 m high at E 2010
    const VK::JobT terrain{L"Terrain", CARD};
    AddJob(terrain, VK::JOB_Dtm, [](ODM::DbDatabaseC& job) {
        const auto model = GMP::MakeRef<GMP::TerrainModelC>();
        model->SetTriangles({{1910, 1000, 80}, {2110, 1000, 100}, {2010, 1200, 90}}, {{0, 1, 2}});
        ODM::DbFeatureC::CreateFeature(&job)->SetGeometry(model);
    });
    AddBranch(true);
    Do([&] {
        const VK::SessionC session;
        VK::ProjectManagerC& projects = *VK::ProjectManagerC::Instance();
        projects.ReadProjects();
        ASSERT_TRUE(projects.ReadProjectInfo());
        VK::ProjectInfoC jobs = projects.GetProjectInfo();
        jobs.dtmJob = terrain;
        EXPECT_TRUE(projects.UpdateProject(projects.GetDescription(), jobs));
    });
    const auto expectHeight = [](double height) {
        Do([=] {
            ExpectDesignPoint(Beside(60, -0.7152, height));
            EXPECT_NEAR(Get(DeltaHeight), height - Get(MeasuredHeight), 1e-3);
        });
    };
    Begin(ST_StakeTrack, VK::ModeT::Standard, [](auto& s) { s.m_eUpdateAngle = VK::UpdateAngleT::Manual; });
    Fill(L"Def Chainage", L"1060");
    Press({KEY_DOWN, KEY_LEFT, KEY_F1}, L"Manual Height");
    MeasureAt(Beside(60, -0.7152, 100));
    Fill(L"Manual Height", L"50");
    expectHeight(50);
    Press({KEY_CE, KEY_ENTER});
    expectHeight(100.62);
    Press({KEY_SHIFT, KEY_F5, '1'}, L"2nd DTM");
    Press({KEY_RIGHT, KEY_F1}, L"Ch Increment");
    expectHeight(90 - 0.07152);
}

TEST_F(Rail, TheWizardRefusesWhatIsNoTrackAndShiftsBeyondIt)
{
    AddTrack([](auto& job) {
        BranchT{.halfSpacing = 2.5}.AddLayer(job, L"Wide", true, false);
        BranchT{.centrelineEnd = 150}.AddLayer(job, L"Line", false, true);
    });
    Begin(ST_StakeTrack, VK::ModeT::Tasks);
    Press({KEY_F2, KEY_DOWN, KEY_RIGHT}, L"Constant");
    Press({KEY_F1, KEY_F5, KEY_F1}, L"is no track");
    Press({KEY_F4, KEY_RIGHT});
    Fill(L"Plot Chainage", L"5180");
    Press({KEY_F1});
    Await([](const auto& screen) { return screen.modal; }, L"The refusal");
    Press({KEY_F4, KEY_F5, KEY_F1, KEY_F1, KEY_F1}, L"Hz, Constant");
    Press({KEY_F1}, L"The shift ends at");
    Press({KEY_F4});
    Fill(L"End Chainage", L"5190");
    Fill(L"Begin Chainage", L"5180");
    Press({KEY_F1}, L"The shift begins at");
    Press({KEY_F4});
    Enter(L"5000");
    Fill(L"End Chainage", L"5140");
    Fill(L"Shift at Begin", L"-0.25");
    Press({KEY_F1}, L"Def Chainage");
    Fill(L"Def Chainage", L"5060");
    Do([] { ExpectDesignPoint(Beside(60, -0.25, 100.5)); });
}

class FixPoints : public Rail {
protected:
    static ODM::DbDatabaseC& Job() { return *VK::Configs().GetActiveConfig()->GetJobConfig().GetJobDatabase(); }

    static void OpenList()
    {
        Begin(ST_StakeTrack, VK::ModeT::Standard, [](auto& s) { s.m_bStoredOffsetUsed = true; });
        Fill(L"Def Chainage", L"1050");
        Press({KEY_F1}, L"<None>");
        GoTo(L"Fix Point");
        Press({KEY_ENTER}, L"Rail Job: Track");
    }

    static void ExpectStaked(double offset, double height)
    {
        Expect(L"Stake Offset");
        Do([=] { ExpectDesignPoint(Beside(50, offset, height)); });
    }
};

TEST_F(FixPoints, AChosenOneIsStakedAlsoAfterItWasEditedAndUntilItIsDeleted)
{
    AddBranch(true);
    OpenList();
    Press({KEY_F3}, L"<None> cannot be edited");
    Press({KEY_F2}, L"Hz Offset");
    Enter(L"M12");
    Press({KEY_DOWN, KEY_RIGHT, KEY_DOWN});
    Enter(L"-2.5");
    FillDisk(true);
    Press({KEY_F1});
    Await([](const auto& screen) { return screen.modal; }, L"The message");
    FillDisk(false);
    Press({KEY_ESC}, L"-2.5000");
    Press({KEY_F1}, L"<None>");
    Press({KEY_F1});
    ExpectStaked(-3.2152, 100.62);

    // The next id is proposed, and one that is taken is refused.
    Press({KEY_ENTER, KEY_F2}, L"M13");
    Enter(L"M12");
    Press({KEY_F1}, L"exists");
    Press({KEY_F4});
    Enter(L"M20");
    Press({KEY_F1, KEY_UP, KEY_F3});
    Fill(L"V Offset", L"0.3");
    Press({KEY_F1, KEY_DOWN, KEY_ESC});
    ExpectStaked(-3.2152, 100.92);
    Press({KEY_ESC}, L"Chainage Line");
    Press({KEY_F1}, L"Stake Offset");
    GoTo(L"Fix Point");
    EXPECT_EQ(Shown(L"Fix Point"), L"M12");

    Press({KEY_ENTER});
    FillDisk(true);
    Press({KEY_F4});
    Await([](const auto& screen) { return screen.modal; }, L"The message");
    FillDisk(false);
    Press({KEY_ESC}, L"M12");
    Press({KEY_F4, KEY_ESC});
    ExpectStaked(0, 100.5);
    EXPECT_EQ(Shown(L"Fix Point"), L"<None>");
    Press({KEY_RIGHT}, L"M20");
    Press({KEY_RIGHT}, L"<None>");
}

TEST_F(FixPoints, AChosenOneCountsFromTheRailAlsoAfterAJobPointWithItsHeight)
{
    AddTrack([](auto& job) {
        BranchT().AddLayer(job, L"Line", true, false);
        SMP::AddControlPoint(job, L"M12", 0.3, -2.5, 0);
    });
    AddPoint(L"Mast", 2007, 1050, 103);
    Begin(ST_StakeTrack, VK::ModeT::Standard, [](auto& s) { s.m_bStoredOffsetUsed = true; });
    Press({KEY_F1}, L"<None>");
    Run(CMD::StakeJobPoint);
    Expect(L"Mast");
    Press({KEY_DOWN, KEY_F1}, L"Use the height");
    Press({KEY_F6});
    Do([] { ExpectDesignPoint({2007, 1050, 103}); });
    GoTo(L"Fix Point");
    Press({KEY_RIGHT}, L"M12");
    ExpectStaked(-2.5, 100.8);
}

TEST_F(FixPoints, NoneIsNamedWhenAnotherPlaceIsStaked)
{
    AddBranch(true);
    OpenList();
    Press({KEY_F2}, L"Hz Offset");
    Enter(L"M12");
    Press({KEY_DOWN, KEY_RIGHT, KEY_DOWN});
    Enter(L"-2.5");
    Press({KEY_F1, KEY_F1});
    ExpectStaked(-3.2152, 100.62);
    Fill(L"Stake Offset", L"-2");
    EXPECT_EQ(Shown(L"Fix Point"), L"<None>");
    ExpectStaked(-2.7152, 100.62);
    GoTo(L"Fix Point");
    Press({KEY_RIGHT}, L"M12");
    ExpectStaked(-3.2152, 100.62);

    // Another rail, on the screen before
    Press({KEY_ESC}, L"Chainage Line");
    GoTo(L"Rail");
    Press({KEY_RIGHT});
    Press({KEY_F1}, L"Stake Offset");
    EXPECT_EQ(Shown(L"Fix Point"), L"<None>");
}

TEST_F(FixPoints, TheirRecordsLeaveOtherPointsAlone)
{
    unsigned long plain = 0, measured = 0;
    AddTrack([&](auto& job) {
        plain = SMP::AddControlPoint(job, L"Plain", 2, 1, 0).GetUniqueId();
        const auto other = SMP::AddControlPoint(job, L"Shared", 5, 6, 7);
        other->SetCoordinateClass(SDI::PositionC::CC_Measured);
        measured = other.GetUniqueId();
    });
    OpenSession(ST_StakeTrack, APPL_Rail);
    Do([&] {
        const FixPointT point{L"Shared", -3, 0.25, RailT::Right}, renamed{L"Own", 4, 0, RailT::Left};
        const unsigned long id = StoreFixPoint(Job(), point);
        EXPECT_EQ(LoadFixPoint(Job(), id), point);
        EXPECT_EQ(LoadFixPoint(Job(), plain), (FixPointT{L"Plain", 1, 2, RailT::Centre}));
        EXPECT_EQ(StoreFixPoint(Job(), renamed, id), id);
        EXPECT_EQ(LoadFixPoint(Job(), id), renamed);
        EXPECT_EQ(LoadFixPoint(Job(), measured)->id, L"Shared");
        StoreFixPoint(Job(), {L"Plain", 1, 2, RailT::Left}, plain);
        EXPECT_EQ(LoadFixPoint(Job(), plain)->rail, RailT::Left);
        ABL::TransactionManagerC::RunRead([&] {
            const auto stored = ODM::DbTechnicalPointExtentC(&Job()).CreateRefForUniqueId(id);
            const auto results = ODM::GetResultsOf(*stored.Ptr());
            EXPECT_EQ(stored->GetPosition().GetCoordinateSourcePos(), 140);
            EXPECT_EQ(stored->GetCreatorApplication()->GetApplId(), L"Ferolin");
            EXPECT_EQ(results.size(), 1);
            EXPECT_EQ(results.at(0)->GetRoleName(), "RefRailFixPt");
            return true;
        });
    });
}
} // namespace
} // namespace VKR
