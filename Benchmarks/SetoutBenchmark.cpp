// From a measured point to the painted page, for as many points as ten minutes of tracking bring; a long list of tasks
#include "Benchmarks/Instrument.h"
#include "Benchmarks/LongRoad.h"
#include "Common/RCL/Test/RoadJob.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Projects/TaskList.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Keys.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

using namespace VK;

namespace {
constexpr DeviceT MEMORY = ABL::AppSystemInfoC::DEV_Internal;
constexpr long POINTS = 3000;

// A million triangles below the beginning of the road
GMP::RefCountPtrC<GMP::TerrainModelC> MakeTerrain()
{
    constexpr unsigned SIDE = 708;
    GMP::Point3DCollectionC nodes;
    std::vector<std::array<std::uint32_t, 3>> triangles;
    for (unsigned y = 0, a = 0; y <= SIDE; ++y) {
        for (unsigned x = 0; x <= SIDE; ++x, ++a) {
            nodes.emplace_back(5e5 + x * 2.0, 5e6 - 400 + y * 2.0, 100 + std::sin(x * 0.1));
            if (x < SIDE && y < SIDE)
                triangles.insert(triangles.end(), {{a, a + 1, a + SIDE + 2}, {a, a + SIDE + 2, a + SIDE + 1}});
        }
    }
    const auto terrain = GMP::MakeRef<GMP::TerrainModelC>();
    terrain->SetTriangles(std::move(nodes), std::move(triangles));
    return terrain;
}

// The run's name keeps its jobs apart from those of the runs before.
void MakeProject(const StringC& run)
{
    const std::string folder = ABL::AppSystemInfoC::GetDatabasePath(MEMORY, 0);
    RCL::RoadJobC road(L"Road " + run, folder, JOB_Road), terrain(L"Terrain " + run, folder, JOB_Dtm);
    std::vector<ODM::DbFeatureRefC> lines;
    for (const auto& line : LongRoad::MakeRoad())
        lines.push_back(road.AddStringline(L"Line", line));
    road.AddLayer(L"Surface", lines);
    terrain.Change([&] {
        ODM::DbFeatureC::CreateFeature(&terrain.database)->SetGeometry(MakeTerrain());
        return true;
    });
    ProjectInfoC jobs = ProjectInfoC::OfActiveJobs();
    jobs.dataJob = jobs.measJob;
    jobs.dtmJob = {L"Terrain " + run, MEMORY};
    jobs.designJobs[APPL_Road] = {L"Road " + run, MEMORY};
    ProjectManagerC::Instance()->AddNewProject({{L"Works " + run, MEMORY}, {}, {}}, jobs);
}

bool OpenMeasuring(long type)
{
    Configs().SetActiveConfig(APPL_Road);
    Configs().GetActiveConfig()->GetSetoutMethodContainer().SetActiveSetoutMethod(type);
    ObjectWizardModelC& task = *Configs().GetActiveObjectWizardModel();
    if (!ProjectManagerC::Instance()->ActivateProject() || !task.GetLayerFromDb() || !task.GetDTMFromDb())
        return false;
    task.SetTaskTemporary(true);
    task.SetSelectedLine(task.GetSelectedLayer()->GetStringlineByIndex(30)->GetUniqueId(), LineT::Middle);
    RCL::ChainageC chainage;
    task.GetChainageStringline()->GetChainage(chainage, 500);
    Configs().GetActiveSetoutMethod()->SetDefChainage(chainage);
    Configs().GetActiveSetoutModel()->m_oHeights.is2ndDtmActive = true;
    return GUI::AppMgntC::ShowController(Configs().GetActiveConfig()->CreateMeasController());
}

void Measure(double distance)
{
    const auto place = GetPlaceAt(*Configs().GetActiveObjectWizardModel()->GetChainageStringline(), distance);
    Configs().GetActiveSetoutModel()->SetPt3D(VAL::MeasuredPoint, GMP::Point3DC(place->GetBasePt(RCL::BASE_PROJ_HZ)));
    Configs().GetActiveSetoutMethod()->Recalculate();
}

// At distances along the road
void Evaluate(benchmark::State& state, const std::function<double(long count)>& getDistance)
{
    const RunningInstrumentC instrument;
    GUI::HostC::SetDisplay([](const QImage&) {});
    std::optional<SessionC> session;
    bool isOpen = false;
    On([&] {
        session.emplace();
        MakeProject(std::to_wstring(state.range(0)) + L" " + std::to_wstring(state.range(1)));
        isOpen = OpenMeasuring(state.range(0));
    });
    if (!isOpen)
        state.SkipWithError("The road was not loaded");
    for (long page = 0; page < state.range(1); ++page)
        GUI::HostC::Press({GUI::KEY_F6});

    // Processor time and heap after each tenth
    std::vector<std::pair<double, double>> marks;
    long count = 0;
    for (auto _ : state) {
        On([&] { Measure(getDistance(count)); });
        if (++count % (POINTS / 10) == 0)
            marks.emplace_back(1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC / (POINTS / 10),
                               static_cast<double>(mallinfo2().uordblks) / 1000);
    }
    if (isOpen) {
        state.counters["ms early"] = marks[1].first - marks[0].first;
        state.counters["ms late"] = marks[9].first - marks[8].first;
        state.counters["kB grown"] = marks[9].second - marks[0].second;
        GUI::HostC::Press({GUI::KEY_ESC});
    }
    On([&] { session.reset(); });
}

void Track(benchmark::State& state)
{
    Evaluate(state, [](long count) { return 100 + 0.25 * static_cast<double>(count); });
}
BENCHMARK(Track)
    ->ArgNames({"type", "page"})
    ->Args({ST_StakeStringline, 1})
    ->Args({ST_StakeStringline, 3})
    ->Args({ST_CheckDtm, 1})
    ->Iterations(POINTS)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

// Single points along 60 km in any order
void MeasureAnywhere(benchmark::State& state)
{
    std::mt19937 random(1);
    Evaluate(state, [&](long) { return std::uniform_real_distribution(100.0, 6e4)(random); });
}
BENCHMARK(MeasureAnywhere)
    ->ArgNames({"type", "page"})
    ->Args({ST_StakeStringline, 1})
    ->Iterations(POINTS)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

void OpenTaskList(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    GUI::HostC::SetDisplay([](const QImage&) {});
    std::optional<SessionC> session;
    On([&] {
        session.emplace();
        MakeProject(L"Tasks");
        OpenMeasuring(ST_StakeStringline);
    });
    GUI::HostC::Press({GUI::KEY_ESC});
    On([&] {
        ObjectWizardModelC& task = *Configs().GetActiveObjectWizardModel();
        task.SetTaskTemporary(false);
        for (long number = 0; number < state.range(0); ++number) {
            task.GetData().start.name = L"Task " + std::to_wstring(number);
            if (!task.StoreTask())
                return state.SkipWithError("A task was not stored");
        }
    });
    for (auto _ : state) {
        On([] { GUI::AppMgntC::ShowController(std::make_unique<TaskMgmtControllerC>()); });
        GUI::HostC::Press({GUI::KEY_ESC});
    }
    On([&] { session.reset(); });
}
BENCHMARK(OpenTaskList)->Arg(500)->Iterations(10)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
} // namespace
