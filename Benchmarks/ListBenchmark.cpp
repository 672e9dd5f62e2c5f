#include "Appframe/CommonDbListIterator.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"

#include <benchmark/benchmark.h>
#include <filesystem>

namespace {
constexpr int POINTS = 100000;

// A job with 100,000 measured points, made once
ODM::DbDatabaseC& Job()
{
    static ODM::DbDatabaseC job;
    if (job.GetAccessStatus() != ODM::AS_Closed)
        return job;
    const auto folder = std::filesystem::temp_directory_path() / "list-benchmark";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    ODM::DbConnectionC connection;
    connection.Connect(folder.c_str());
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Long");
    connection.CreateDatabase(info);
    job.UseConnection(&connection);
    job.Open(info);
    ODM::DbTransactionC transaction;
    for (int i = 0; i < POINTS; ++i) {
        if (!transaction.Is_active())
            transaction.Begin(true, false);
        ODM::DbAbstractPointRefC owner(ODM::DbAbstractPointC::CreateAbstractPoint(&job));
        owner->SetPointId(std::to_wstring(i));
        ODM::DbTechnicalPointRefC point(ODM::DbTechnicalPointC::CreateTechnicalPoint(&job));
        point->SetAbstractPoint(owner);
        SDI::PositionC position({3, 1, 2}, {i * 0.1, 5.0 * (i % 300), 0});
        position.SetCoordinateClass(SDI::PositionC::CC_Measured);
        point->SetPosition(position);
        if (i % 5000 == 4999)
            transaction.Commit();
    }
    return job;
}

void Open(benchmark::State& state)
{
    auto& job = Job();
    for (auto _ : state) {
        ABL::PointListIteratorC points(&job);
        benchmark::DoNotOptimize(points.GetItemCount());
    }
}
BENCHMARK(Open)->Unit(benchmark::kMillisecond);

void OpenMainPointsOnly(benchmark::State& state)
{
    ABL::DMPointFilterSettingC filter;
    filter.SetMainFilter(true);
    auto& job = Job();
    for (auto _ : state) {
        ABL::PointListIteratorC points(&job, filter);
        benchmark::DoNotOptimize(points.GetItemCount());
    }
}
BENCHMARK(OpenMainPointsOnly)->Unit(benchmark::kMillisecond);

// What a page of the list reads while it is scrolled
void ShowEightRows(benchmark::State& state)
{
    ABL::PointListIteratorC points(&Job());
    unsigned long first = 0;
    for (auto _ : state) {
        first = (first + 7919) % (points.GetItemCount() - 8);
        for (unsigned long row = 0; row < 8; ++row) {
            points.SetPosition(first + row);
            benchmark::DoNotOptimize(points.GetElementStr());
        }
    }
}
BENCHMARK(ShowEightRows)->Unit(benchmark::kMillisecond);

void SearchTyped(benchmark::State& state)
{
    ABL::PointListIteratorC points(&Job());
    for (auto _ : state)
        benchmark::DoNotOptimize(points.Search(L"777", true));
}
BENCHMARK(SearchTyped)->Unit(benchmark::kMillisecond);
} // namespace
