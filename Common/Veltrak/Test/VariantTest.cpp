// A small variant, as tunnel and rail are: it brings settings, a method, a wizard and a measuring screen of its own.
#include "Appframe/Shell/ControllerFactory.h"
#include "Common/Veltrak/Design/RoadLoader.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Setout/Extras.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Settings/RoadConfigScreens.h"
#include "Common/Veltrak/Shell/ActiveModels.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Test/TestRoad.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"

#include <gmock/gmock.h>

extern "C" unsigned long Start10050(int, int);

namespace VK {
namespace {
using namespace GUI;
using testing::ElementsAre;

constexpr unsigned long APPL_Canal = 9000, MODEL_CanalSettings = 92, MODEL_CanalWizard = 93;
constexpr unsigned short CTL_CanalSettings = 2900;
constexpr long ST_StakeBed = 490;

struct CanalSettingsC : RoadConfigModelC {
    CanalSettingsC() { SetApplicationNumber(APPL_Canal); }

    void SetDefaults() override
    {
        RoadConfigModelC::SetDefaults();
        m_dDepth = 2;
    }

    void Fields(ABL::FieldsC& field) override
    {
        RoadConfigModelC::Fields(field);
        field(m_dDepth);
    }

    double m_dDepth = 0;
};

struct CanalPageC : GeneralPageDialogC {
    static constexpr long ID_Depth = 50;
    using GeneralPageDialogC::GeneralPageDialogC;

    std::vector<long> GetLineIds() const override { return {ID_Depth, ID_OffsetRange, ID_Orientation}; }

    std::unique_ptr<L> CreateCtrl(long id) override
    {
        return id == ID_Depth ? MakeDistance(L"Depth", &static_cast<CanalSettingsC&>(m_oSettings).m_dDepth, 0, 10)
                              : GeneralPageDialogC::CreateCtrl(id);
    }
};

struct CanalSettingsControllerC : RoadConfigControllerC {
    CanalSettingsControllerC() : RoadConfigControllerC(MODEL_CanalSettings) {}

    std::unique_ptr<StandardDialogC> CreateDlg(long page) override
    {
        return page == PANEL_ConfigGeneral ? std::make_unique<CanalPageC>(GetRoadConfigModel())
                                           : RoadConfigControllerC::CreateDlg(page);
    }
};

struct CanalWizardC : ObjectWizardModelC {
    std::string GetRoleNameAbbr(long) const override { return "Bed"; }
    StringC GetTaskTypeStr() const override { return L"Bed"; }
};

// Has one key, and closes by it
std::unique_ptr<ControllerC> MakeScreen(const StringC& title, long code, const std::function<void()>& work)
{
    auto screen = std::make_unique<ControllerC>();
    screen->AddDialog(0, std::make_unique<StandardDialogC>(), true)->SetTitleStr(title);
    screen->SetFunctionKey(screen->F1, TXT::CONT, [=, closing = screen.get()] {
        work();
        closing->Close(code);
    });
    return screen;
}

// Its line has no point beyond chainage 1100.
struct BedMethodC : SetoutMethodI {
    BedMethodC()
        : SetoutMethodI(
              UTL::MakeRef<SetoutModelC>(std::vector{SD_Centreline, SD_Stringline, SD_Coordinate, SD_Slope, SD_Error}),
              std::make_unique<InfoPageConfigC>(ST_StakeBed, T::StakeLayer, MenuConfigC(), std::vector<long>()), {})
    {}

    std::unique_ptr<ControllerC> CreateObjectWizardStartController() const override
    {
        return MakeScreen(L"Wizard", EC_WizardFinished, [] {
            ObjectWizardModelC& task = GetTask();
            task.Init(PANEL_WizardStart);
            task.GetData().start.name = task.IsEditingTask() ? L"Alpha" : task.GetDefaultTaskName();
            EXPECT_TRUE(task.GetLayerFromDb() && task.StoreTask());
        });
    }

    SetoutResultT OnChainageChanged(bool) override
    {
        const bool isBeyond = GetSetoutModel()->GetChainage(VAL::DefinedChainage).GetChainage() > 1100;
        return isBeyond ? SetoutResultT::LineNotCut : SetoutResultT::Accepted;
    }

    void OnRoadModelChanged(unsigned short, unsigned long) override {}
    void CalcAndSetResults() override {}
};

struct CanalJobC : RoadJobConfigC {
    StringC GetJobLabel() const override { return L"Canal Job"; }

    std::unique_ptr<DbJobInfoAccessorC> CreateJobInfoAccessor() const override
    {
        return std::make_unique<DbJobInfoAccessorC>("_CanalJobName", "_CanalJobDevice");
    }
};

struct CanalC : ConfigI {
    CanalC() : ConfigI(T::Road, APPL_Canal) { m_oMethods.AddSetoutMethod(std::make_unique<BedMethodC>()); }

    const RCL::LoaderC& GetLoader() const override { return m_oLoader; }
    JobConfigI& GetJobConfig() override { return m_oJob; }
    SetoutMethodContainerC& GetSetoutMethodContainer() override { return m_oMethods; }
    MenuConfigC GetConfigMenuConfig() const override { return {{CTL_CanalSettings, T::Lines, APPL_Road}}; }
    MenuConfigC GetStakeMenuConfig() const override { return {{ST_StakeBed, T::LayerMethod, APPL_Road}}; }
    MenuConfigC GetCheckMenuConfig() const override { return {}; }

    unsigned long GetActiveModelId(ActiveModelT which) const override
    {
        return which == ActiveModelT::Config ? MODEL_CanalSettings : MODEL_CanalWizard;
    }

    std::unique_ptr<ControllerC> CreateMeasController() const override
    {
        return MakeScreen(L"Staking " + GetTask().GetTaskName(), ControllerC::EC_KEY_ESC,
                          [] { EXPECT_TRUE(GetTask().StoreSetoutData()); });
    }

    RoadLoaderC m_oLoader;
    CanalJobC m_oJob;
    SetoutMethodContainerC m_oMethods;
};

SetoutModelC& Values()
{
    return *Configs().GetActiveSetoutModel();
}

RCL::ChainageC At(double value)
{
    RCL::ChainageC chainage(value);
    chainage.SetScopeId(0);
    return chainage;
}

// Its number makes the canal the first variant.
class Variant : public TestRoadC {
protected:
    // To the task list, having given the project the canal's job
    static void OpenTasks()
    {
        AddRoad(L"Cut");
        AddProject(L"Works", L"Lost");
        Start();
        Press({KEY_F1}, L"has no canal job");
        Press({KEY_F6});
        GoTo(L"Canal Job");
        Press({KEY_ENTER}, L"Road Jobs");
        if (!Screen().Contains(L"Cut"))
            Press({KEY_F6});
        Press({KEY_F1, KEY_F1}, L"Engineering Setup");
        Press({KEY_F1}, L"Date");
    }

    static void StakeAt(double chainage, double increment, double offset)
    {
        Do([=] {
            for (const long id : {VAL::DefinedChainage, VAL::BaseChainage, VAL::AcceptedChainage})
                Values().SetChainage(id, At(chainage));
            Values().SetDouble(VAL::ChainageIncrement, increment);
            Values().SetDouble(VAL::StakeOffset, offset);
        });
    }

    static std::vector<double> GetStaking()
    {
        return Do([] {
            return std::vector{Values().GetChainage(VAL::DefinedChainage).GetChainage().GetDbl(),
                               Values().GetDouble(VAL::ChainageIncrement).GetDbl(),
                               Values().GetDouble(VAL::StakeOffset).GetDbl()};
        });
    }

    static std::vector<StringC> GetRows()
    {
        std::vector<StringC> rows;
        for (const auto& item : Screen().texts) {
            if (item.text.starts_with(L"Bed") || item.text == L"Alpha")
                rows.push_back(item.text);
        }
        return rows;
    }

private:
    ConfigFactoryC<CanalC, APPL_Canal> m_oVariant;
    ModelFactoryC<CanalSettingsC, MODEL_CanalSettings> m_oSettings;
    ModelFactoryC<CanalWizardC, MODEL_CanalWizard> m_oWizard;
    ABL::ControllerFactoryC<CanalSettingsControllerC, CTL_CanalSettings> m_oScreen;
};

TEST_F(Variant, HasItsOwnSettingsAndIsRemembered)
{
    Start();
    EXPECT_EQ(Shown(L"Stake/Check"), L"Stake");
    EXPECT_EQ(Shown(L"Mode"), L"Task List");
    Press({KEY_F2, '2'}, L"Depth");
    EXPECT_FALSE(Screen().Contains(L"Visual Guides"));
    Enter(L"3.5");
    Press({KEY_DOWN});
    Enter(L"40");
    Press({KEY_F1}, L"Engineering Setup");
    Press({KEY_RIGHT}, L"Road Job");

    SwitchOffAndOn();
    Start();
    EXPECT_EQ(Shown(L"Application"), L"Road");
    Do([] {
        EXPECT_EQ(ModelManagerC::Get<CanalSettingsC>(MODEL_CanalSettings)->m_dDepth, 3.5);
        EXPECT_EQ(ModelManagerC::Get<CanalSettingsC>(MODEL_CanalSettings)->m_dOffsetRange, 40);
        EXPECT_EQ(Configs().GetActiveRoadConfigModel()->m_dOffsetRange, 200);
    });
}

TEST_F(Variant, ATaskGoesOnWhereItStoppedAlsoAfterATemporaryOne)
{
    OpenTasks();
    Press({KEY_F2, KEY_F1}, L"Staking Bed1");
    StakeAt(1040, 20, -1.5);
    Press({KEY_F1, KEY_F6, KEY_F1}, L"Staking <Bed>");
    EXPECT_EQ(GetStaking()[2], 0);
    StakeAt(1300, 5, 9);
    Press({KEY_F1}, L"Date");
    EXPECT_THAT(GetRows(), ElementsAre(L"Bed1"));

    Press({KEY_F1}, L"Staking Bed1");
    EXPECT_THAT(GetStaking(), ElementsAre(1040, 20, -1.5));
    StakeAt(1060, 20, -1.5);
    Press({KEY_F1}, L"Date");
    Do([] { ProjectManagerC::Instance()->WriteLastUsedSetoutType(ST_StakeBed, APPL_Canal); });

    SwitchOffAndOn();
    Do([] { Start10050(0, 0); });
    Expect(L"Engineering Begin");
    Press({KEY_F4}, L"Staking Bed1");
    EXPECT_THAT(GetStaking(), ElementsAre(1060, 20, -1.5));
}

TEST_F(Variant, TasksAreSortedEditedAndDeleted)
{
    OpenTasks();
    EXPECT_FALSE(Screen().keyEnabled[0]);
    for (int task = 0; task < 3; ++task)
        Press({KEY_F2, KEY_F1, KEY_F1}, L"Date");
    EXPECT_THAT(GetRows(), ElementsAre(L"Bed3", L"Bed2", L"Bed1"));
    Press({KEY_DOWN, KEY_F3, KEY_F1}, L"Alpha");
    EXPECT_THAT(GetRows(), ElementsAre(L"Alpha", L"Bed3", L"Bed1"));
    Press({KEY_SHIFT, KEY_F5});
    EXPECT_THAT(GetRows(), ElementsAre(L"Alpha", L"Bed1", L"Bed3"));
    Press({KEY_DOWN, KEY_F4}, L"Delete task Bed1?");
    Press({KEY_F6});
    EXPECT_THAT(GetRows(), ElementsAre(L"Alpha", L"Bed3"));

    // Another design of the same name is not the one that the tasks were made for.
    Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
    RemoveJob({L"Cut", CARD}, JOB_Road);
    AddRoad(L"Cut");
    Start();
    Press({KEY_F1, KEY_F1}, L"could not be loaded");
}

TEST_F(Variant, TheExtrasMoveTheDefinedChainageOnlyWhereTheMethodAgrees)
{
    OpenTasks();
    Press({KEY_F2, KEY_F1}, L"Staking Bed1");
    StakeAt(1030, 20, 0);
    Converse(DecrementChainage, {});
    Expect(L"Chainage 1010.0000");
    Converse(DecrementChainage, {{L"tangent point at 1000.0000", KEY_F4}, {L"must lie between", KEY_F4}});
    EXPECT_EQ(GetStaking()[0], 1010);

    const auto measureAt = [](double chainage) {
        Do([=] {
            Values().SetPt3D(VAL::MeasuredPoint, {1, 2, 98.5});
            Values().SetChainage(VAL::CurrentChainage, At(chainage));
        });
    };
    measureAt(1077.7);
    Converse(EqualiseChainage, {});
    measureAt(1200);
    Converse(EqualiseChainage, {{L"no point at this chainage", KEY_F4}});
    EXPECT_EQ(GetStaking()[0], 1077.7);

    Do([] {
        Values().SetDouble(VAL::SlopeTargetOffset, 7.5);
        Values().SetDouble(VAL::CurrentOffsetAngle, 1.2);
        Values().SetBool(VAL::ManualSlopeUsed, true);
        GetTask().GetData().slope.refOffset = 1;
        PlaceReferencePeg();
        CurrentAngleToAlign();
        ResetSlopeToDesign();
        EXPECT_EQ(Values().GetDouble(VAL::PegOffset).GetDbl(), 8.5);
        EXPECT_EQ(Values().GetDouble(VAL::PegHeight).GetDbl(), 98.5);
        EXPECT_EQ(Values().GetDouble(VAL::DefinedOffsetAngle).GetDbl(), 1.2);
        EXPECT_FALSE(Values().GetBool(VAL::ManualSlopeUsed));
    });
}
} // namespace
} // namespace VK
