// The road application's lists and its view of a long road, from the key to the painted screen
#include "Benchmarks/Instrument.h"
#include "Benchmarks/LongRoad.h"
#include "Common/RCL/Test/RoadJob.h"
#include "Common/Veltrak/Application/RoadApplication.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Screenkit/Keys.h"

#include <benchmark/benchmark.h>

namespace {
using namespace GUI;
constexpr auto CARD = ABL::AppSystemInfoC::DEV_Card;

// In the set-up step, with so many projects that have the long road
struct InstrumentC : RunningInstrumentC {
    explicit InstrumentC(int projects)
    {
        On([=] {
            const VK::SessionC session;
            const std::string folder = ABL::AppSystemInfoC::GetDatabasePath(CARD, 0);
            std::filesystem::remove_all(folder);
            RCL::RoadJobC job(L"Road", folder);
            std::vector<ODM::DbFeatureRefC> lines;
            for (const auto& line : LongRoad::MakeRoad())
                lines.push_back(job.AddStringline(L"Line", line));
            job.AddLayer(L"Surface", lines);
            job.Change([&] { return job.database.GetJobObject()->SetSubKind(VK::JOB_Road), true; });
            VK::ProjectInfoC jobs;
            jobs.designJobs[VK::APPL_Road] = {L"Road", CARD};
            VK::ProjectManagerC& manager = *VK::ProjectManagerC::Instance();
            for (int i = 0; i < projects; ++i)
                manager.AddNewProject({{std::to_wstring(i), CARD}, {}, {}}, jobs);
            manager.ReadProjectInfo();
            manager.UpdateLastUsedTime();
        });
        On([] { AppMgntC::SetActiveApp(std::make_unique<VK::RoadApplicationC>()); });
        HostC::Press({KEY_F1});
    }
};

// ESC comes back unmeasured.
void Opens(benchmark::State& state, unsigned short key, const StringC& title)
{
    for (auto _ : state) {
        HostC::Press({key});
        if (!HostC::WaitFor([&](const auto& screen) { return screen.title.starts_with(title); }, PATIENCE_MS))
            return state.SkipWithError("not opened");
        state.PauseTiming();
        HostC::Press({KEY_ESC});
        state.ResumeTiming();
    }
}

void OpensRoadData(benchmark::State& state)
{
    const InstrumentC instrument(1);
    Opens(state, KEY_F5, L"Road Data");
}
BENCHMARK(OpensRoadData)->Iterations(3)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

void StepsWithThePlot(benchmark::State& state)
{
    const InstrumentC instrument(1);
    HostC::Press({KEY_F5});
    HostC::WaitIdle(PATIENCE_MS);
    HostC::Press({KEY_F4, KEY_F6, KEY_F6});
    for (auto _ : state)
        HostC::Press({KEY_F2});
    if (HostC::GetScreen().title != L"Chainage 2000.000")
        state.SkipWithError("not stepped");
}
BENCHMARK(StepsWithThePlot)->Iterations(200)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

void OpensHundredProjects(benchmark::State& state)
{
    const InstrumentC instrument(100);
    HostC::Press({KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_DOWN});
    Opens(state, KEY_ENTER, L"Projects");
}
BENCHMARK(OpensHundredProjects)->Iterations(5)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
} // namespace
