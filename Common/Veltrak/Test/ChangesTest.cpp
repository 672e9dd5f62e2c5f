// A road is corrected, converted again, or comes back from the office, while it is being set out
#include "Common/StationBase/Test/Changes.h"

#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Setout/SetoutModel.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/ActiveModels.h"
#include "Common/Veltrak/Test/BypassFormulas.h"
#include "Common/Veltrak/Test/TestRoad.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPointRecords.h"

namespace VK {
namespace {
using namespace GUI;

class RoadChanges : public TestChangesC<TestRoadC> {
protected:
    RoadChanges() { m_iPace = 10; }

    void SetUp() override
    {
        TestChangesC::SetUp();
        AddRoad(L"Road");
        AddProject(L"Works", L"Road");
        const auto station = PlaceBeside({}, 1040, -25, 103);
        SetStation(station.GetX(), station.GetY(), 103, 1.5F);
    }

    // From the main menu to the define screen, with a line that is not the first
    static void Define()
    {
        Do([] {
            StoreChoice(APPL_Road, KEY_SetoutKind, short(1));
            StoreChoice(APPL_Road, KEY_CheckMethod, short(ST_CheckStringline));
            StoreChoice(APPL_Road, KEY_Mode, long(ModeT::Standard));
        });
        Start();
        Press({KEY_F1}, L"Stringline");
        GoTo(L"Stringline");
        for (int steps = 0; steps < 10 && Shown(L"Stringline") != L"Right Edge"; ++steps)
            Press({KEY_RIGHT});
        ASSERT_EQ(Shown(L"Stringline"), L"Right Edge");
    }

    static void ChooseLine()
    {
        Define();
        Press({KEY_ENTER}, L"Left Toe");
    }

    static void Check()
    {
        Define();
        Press({KEY_F1}, L"Point ID");
        const auto place = PlaceBeside({}, 1050, 3.6, 101);
        AimAt(place.GetX(), place.GetY(), 101);
        Press({KEY_F2});
    }

    // NaN when another line is chosen
    static double GetChainageOnDefine()
    {
        const auto line = GetTask().GetSelectedLine(LineT::Middle);
        return line && line->GetStringlineName() == L"Right Edge"
                   ? GetTask()
                         .GetSelectedLayer()
                         ->GetChainageFromPoint(GMP::VertexC(PlaceBeside({}, 1050, 0, 101)))
                         .GetChainage()
                         .GetDbl()
                   : GMP::GetQuietNAN4Double();
    }

    static ProgramT MakeProgram(const char* name, void (*begin)(), double (*see)(), double (*stored)() = nullptr)
    {
        return {.name = name,
                .begin = begin,
                .see = see,
                .write =
                    [](auto& job, auto later) {
                        WriteRoad(job, later ? std::optional(BypassT().MakeLandXml()) : std::nullopt,
                                  later.value_or(0));
                    },
                .correct = MoveStart,
                .source = L"Surface",
                .choice = L"Engineering Setup",
                .job = L"Road",
                .subKind = JOB_Road,
                .stored = stored};
    }
};

TEST_F(RoadChanges, CheckStringline)
{
    TestAll(MakeProgram(
        "Check Stringline", Check, [] { return GetValues().GetChainage(VAL::CurrentChainage).GetChainage().GetDbl(); },
        GetStoredChainage));
}

TEST_F(RoadChanges, Define)
{
    TestAll(MakeProgram("Define", Define, GetChainageOnDefine));
}

TEST_F(RoadChanges, ChoiceOfALine)
{
    TestAll(MakeProgram("Choice of a line", ChooseLine, GetChainageOnDefine));
}

// Tasks that are stored with the right edge of the road
class RoadTasks : public RoadChanges {
protected:
    void SetUp() override
    {
        RoadChanges::SetUp();
        OpenSession(ST_StakeStringline);
    }

    static unsigned long Store()
    {
        return Do([] {
            ObjectWizardModelC& task = GetTask();
            task.Init();
            task.GetLayerFromDb();
            for (const auto& line : task.GetSelectedLayer()->GetStringlines()) {
                if (line->GetStringlineName() == L"Right Edge")
                    task.SetSelectedLine(line->GetUniqueId(), LineT::Middle);
            }
            task.GetData().start.name = L"Edge";
            EXPECT_TRUE(task.StoreTask());
            return task.GetCurrentTaskId();
        });
    }

    // Layer and line; empty when the task cannot be loaded
    static StringC Find(unsigned long id)
    {
        return Do([=] {
            ObjectWizardModelC& task = GetTask();
            task.Init();
            const auto line = task.LoadTask(id) ? task.GetSelectedLine(LineT::Middle) : nullptr;
            return line ? task.GetSelectedLayer()->GetLayerName() + L", " + line->GetStringlineName() : StringC();
        });
    }

    // As an earlier version has written it
    static void RemoveKeys(unsigned long id, std::initializer_list<const char*> keys)
    {
        Do([=] {
            ABL::TransactionManagerC::RunWrite([&] {
                auto* const project = ProjectManagerC::Instance()->GetProjectDatabase();
                const auto task = ODM::DbPointResultExtentC(project).CreateRefForUniqueId(id);
                for (const char* const key : keys)
                    ODM::GetRecordsOf(*task).at(0)->Remove(key);
                return true;
            });
        });
    }

    // With a shift and limits from 1022 to 1071
    static unsigned long StoreRange()
    {
        const unsigned long id = Store();
        return Do([=] {
            RCL::ChainageC begin(1022), end(1071);
            begin.SetScopeId(0);
            end.SetScopeId(0);
            GetTask().GetData().horiz = {begin, end};
            GetTask().GetData().define.chainageMax = end;
            GetTask().SetEditingTask(true);
            EXPECT_TRUE(GetTask().StoreTask());
            return id;
        });
    }

    // The begin of the shift, and the upper limit
    static std::pair<double, double> GetRange()
    {
        return Do([] {
            const TaskDataC& task = GetTask().GetData();
            return std::pair(task.horiz.chainageBegin.GetChainage().GetDbl(),
                             task.define.chainageMax.GetChainage().GetDbl());
        });
    }

    static void ForgetLineOfRange(unsigned long id) { RemoveKeys(id, {"_RangeLine", "_RangeLineShift"}); }

    void ExpectNotLoaded(unsigned long id, const StringC& reason)
    {
        EXPECT_EQ(Find(id), L"");
        On([] { GetTask().TellWhyNotLoaded(); });
        Expect(reason);
        Press({KEY_ENTER});
    }
};

TEST_F(RoadTasks, KeepTheirRoadWhenItIsWrittenAnew)
{
    const auto program = MakeProgram("Task", nullptr, nullptr);
    auto task = Store();
    const auto old = Store();
    RemoveKeys(old, {"_JobName", "_JobDevice", "_JobFile", "_ObjectName", "_LineNames"});
    EXPECT_EQ(Find(old), L"Surface, Right Edge") << "by its numbers";
    Change(program, [&](auto& job) { program.write(job, 0); });
    EXPECT_EQ(Find(old), L"") << "its road is gone";
    EXPECT_EQ(Find(task), L"Surface, Right Edge") << "converted again";
    ComeBackWithOtherFile(program, 0);
    EXPECT_EQ(Find(task), L"Surface, Right Edge") << "from the office";

    // Renamed where it is
    task = Store();
    Change(program, [](auto& job) {
        for (const auto& line : ODM::DbFeatureExtentC(&job).SetupIterator()) {
            if (line->GetFeatureId() == L"Right Edge")
                line->SetFeatureId(L"Kerb");
        }
    });
    EXPECT_EQ(Find(task), L"Surface, Kerb");
    Change(program, [&](auto& job) { program.write(job, std::nullopt); });
    EXPECT_EQ(Find(task), L"");
}

// Limits and shifts are places. Where a road is made anew, only their chainages are known.
TEST_F(RoadTasks, LimitsAndShiftsStayWhereTheyAreWhenTheRoadCountsAnew)
{
    const auto program = MakeProgram("Task", nullptr, nullptr);
    const auto task = StoreRange(), old = StoreRange();
    ForgetLineOfRange(old);
    Change(program, [](auto& job) { MoveStart(job, 600); });
    Find(old);
    EXPECT_EQ(GetRange(), std::pair(1022.0, 1071.0)) << "from before tasks knew their line";
    Find(task);
    EXPECT_EQ(GetRange(), std::pair(1622.0, 1671.0));

    // Also while it is open
    Change(program, [](auto& job) { MoveStart(job, 50); });
    EXPECT_EQ(Do([] { return GetTask().ReloadObjects(); }), std::nullopt);
    EXPECT_EQ(GetRange(), std::pair(1072.0, 1121.0));

    Change(program, [&](auto& job) { program.write(job, 30); });
    Find(task);
    EXPECT_EQ(GetRange(), std::pair(1022.0, 1071.0)) << "converted again";
}

// Before, an edge had the chainages that it was converted with, whatever became of the road's.
TEST_F(RoadTasks, AnOlderOneForAnIndividualLineKeepsItsRangeOnARoadThatWasMoved)
{
    Do([] { Configs().GetActiveConfig()->GetSetoutMethodContainer().SetActiveSetoutMethod(ST_StakeIndivStringline); });
    Change(MakeProgram("Task", nullptr, nullptr), [](auto& job) { MoveStart(job, 13); });
    const auto task = StoreRange(), old = StoreRange();
    ForgetLineOfRange(old);
    Find(task);
    EXPECT_EQ(GetRange(), std::pair(1022.0, 1071.0));
    Find(old);
    EXPECT_EQ(GetRange(), std::pair(1035.0, 1084.0));
}

TEST_F(RoadTasks, SlopesGoOnByTheMethodUsedLastAndOthersLeaveItAlone)
{
    for (const long type : {ST_StakeManualSlope, ST_StakeSlope, ST_StakeStringline}) {
        Do([=] { Configs().GetActiveConfig()->GetSetoutMethodContainer().SetActiveSetoutMethod(type); });
        const auto id = Store();
        Do([=] {
            SlopeMethodT& method = Configs().GetActiveRoadConfigModel()->m_eSlopeMethod;
            method = SlopeMethodT::BatterRail;
            GetTask().GetData().slope.railOverBatterCut = 0.8;
            EXPECT_TRUE(GetTask().StoreSetoutData());
            method = SlopeMethodT::Traveller;
            GetTask().Init();
            EXPECT_TRUE(GetTask().LoadTask(id));
            const bool isSlope = type != ST_StakeStringline;
            EXPECT_EQ(method, isSlope ? SlopeMethodT::BatterRail : SlopeMethodT::Traveller) << type;
            EXPECT_EQ(GetTask().GetData().slope.railOverBatterCut, isSlope ? 0.8 : 0) << type;
        });
    }
}

// The project names another road job, which has all their names.
TEST_F(RoadTasks, AreNeverOnAnotherRoadJob)
{
    const auto task = Store();
    AddRoad(L"Ring");
    Do([] {
        ProjectManagerC& projects = *ProjectManagerC::Instance();
        ProjectInfoC info = projects.GetProjectInfo();
        info.designJobs[APPL_Road] = {L"Ring", CARD};
        EXPECT_TRUE(projects.UpdateProject(projects.GetDescription(), info) && projects.ActivateProject());
    });
    ExpectNotLoaded(task, L"of the Road Job Road (CF Card).");
    Do([] {
        const auto road = OpenJob({L"Road", CARD}, JOB_Road);
        ABL::TransactionManagerC::RunWrite([&] {
            road->database.GetJobObject()->SetName(L"Bypass");
            return true;
        });
    });
    ExpectNotLoaded(task, L"of the Road Job Bypass (CF Card).");

    // With the job gone there is nothing to choose.
    RemoveJob({L"Bypass", CARD}, JOB_Road);
    ExpectNotLoaded(task, L"could not be loaded");
}
} // namespace
} // namespace VK
