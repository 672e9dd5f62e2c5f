// Sets of angles with 200 targets in 100 sets. TMPDIR chooses the disk that counts.
#include "Applications/WMX/SetsOfAngles/JobResults.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <functional>
#include <unistd.h>

namespace {
using namespace SOA;

void MeasureSet(RunC& run, const std::function<unsigned long()>& storePoint)
{
    run.AddSet();
    while (const auto step = run.GetStep()) {
        const double noise = 1e-6 * static_cast<double>((step->set * 7 + step->target) % 11);
        const ValuesT reading{0.03 * static_cast<double>(step->target) + noise, 1.5 + noise, 100 + noise};
        run.StoreMeasurement(ToFace(reading, step->isFace2), storePoint());
    }
}

RunC Measure(
    std::size_t sets, const std::function<unsigned long()>& storePoint = [] { return 0; })
{
    RunC run(MAT::SetOrderT::Alternating,
             std::vector(MAX_TARGETS, TargetT{.pointId = {}, .isNew = false, .hasDistances = true}));
    while (run.GetSets().size() < sets)
        MeasureSet(run, storePoint);
    return run;
}

// Under 50 ms
void ReduceAfterASwitch(benchmark::State& state)
{
    auto run = Measure(MAX_SETS);
    for (auto _ : state) {
        run.SwitchSet(3, Q_Hz);
        benchmark::DoNotOptimize(Reduce(run));
    }
}

// The last set takes as long as the second.
void WalkOneSet(benchmark::State& state)
{
    const auto before = Measure(state.range(0) - 1);
    RunC run;
    for (auto _ : state) {
        state.PauseTiming();
        run = before;
        state.ResumeTiming();
        MeasureSet(run, [] { return 0; });
    }
}

// Under 10 s; from the second time on they replace the former ones.
void StoreAngleResults(benchmark::State& state)
{
    const auto folder = std::filesystem::temp_directory_path() / ("BenchmarkSets" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    {
        ODM::DbConnectionC jobs;
        ODM::DbDatabaseInfoC info;
        ODM::DbDatabaseC job;
        jobs.Connect(folder.c_str());
        info.SetJobName(L"Dam");
        jobs.CreateDatabase(info);
        job.UseConnection(&jobs);
        job.Open(info);
        ODM::DbTransactionC transaction;
        transaction.Begin();
        const ODM::DbApplicationRefC record(ODM::DbApplicationC::CreateApplication(&job));
        const auto run =
            Measure(MAX_SETS, [&] { return ODM::DbTechnicalPointC::CreateTechnicalPoint(&job)->GetUniqueId(); });
        transaction.Commit();
        for (auto _ : state) {
            transaction.Begin();
            const auto results = Reduce(run);
            for (const auto quantity : {Q_Hz, Q_V})
                JobResultsC(job, record, run).Store(quantity, results);
            transaction.Commit();
        }
        transaction.Begin(false, true);
        state.counters["records"] = static_cast<double>(ODM::DbPointResultExtentC(&job).GetCount());
    }
    std::filesystem::remove_all(folder);
}

BENCHMARK(ReduceAfterASwitch)->Unit(benchmark::kMillisecond);
BENCHMARK(WalkOneSet)->Arg(2)->Arg(MAX_SETS)->Iterations(50)->Unit(benchmark::kMillisecond);
BENCHMARK(StoreAngleResults)->Iterations(3)->Unit(benchmark::kMillisecond);
} // namespace
