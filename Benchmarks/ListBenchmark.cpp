// The data of large jobs: lists and maps of measured points, and the map of lines. Times on the screen are those of all
// threads.
#include "Appframe/Data/DataManagementController.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/PointId.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"
#include "Screenkit/Application.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

#include <benchmark/benchmark.h>
#include <filesystem>

namespace {
constexpr long POINTS = 100000;

constexpr int CORNERS = 4; // of a line

// Line i runs through points of the job, when it has any.
GMP::RefCountPtrC<GMP::Polyline2DC> MakeLine(long i, const std::vector<unsigned long>& points)
{
    const double east = 5.0 * (i % 300), north = i * 0.1;
    std::vector<GMP::Point3DC> corners;
    for (int corner = 0; corner < CORNERS; ++corner) {
        corners.emplace_back(east + corner, north + corner % 2, 0);
        if (!points.empty())
            corners.back().SetID(static_cast<std::uint32_t>(points[(i * CORNERS + corner) % points.size()]));
    }
    const auto line = UTL::MakeRef<GMP::Polyline2DC>();
    for (int corner = 1; corner < CORNERS; ++corner)
        line->AddSegment(GMP::LineC(corners[corner - 1], corners[corner]));
    return line;
}

// A job made once for each number of points and lines
ODM::DbDatabaseC& Job(long points = POINTS, long lines = 0)
{
    static std::map<std::pair<long, long>, ODM::DbDatabaseC> jobs;
    auto& job = jobs[{points, lines}];
    if (job.GetAccessStatus() != ODM::AS_Closed)
        return job;
    const auto folder = std::filesystem::temp_directory_path() / "list-benchmark";
    if (jobs.size() == 1)
        std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    ODM::DbConnectionC connection;
    connection.Connect(folder.c_str());
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Long " + std::to_wstring(points) + L" " + std::to_wstring(lines));
    connection.CreateDatabase(info);
    job.UseConnection(&connection);
    job.Open(info);
    ODM::DbTransactionC transaction;
    std::vector<unsigned long> ids;
    for (long i = 0; i < points; ++i) {
        if (!transaction.Is_active())
            transaction.Begin(true, false);
        ODM::DbAbstractPointRefC owner(ODM::DbAbstractPointC::CreateAbstractPoint(&job));
        owner->SetPointId(std::to_wstring(i));
        ODM::DbTechnicalPointRefC point(ODM::DbTechnicalPointC::CreateTechnicalPoint(&job));
        point->SetAbstractPoint(owner);
        SDI::PositionC position({3, 1, 2}, {i * 0.1, 5.0 * (i % 300), 0});
        position.SetCoordinateClass(SDI::PositionC::CC_Measured);
        point->SetPosition(position);
        ids.push_back(point.GetUniqueId());
        if (i % 5000 == 4999)
            transaction.Commit();
    }
    if (!transaction.Is_active())
        transaction.Begin(true, false);
    for (long i = 0; i < lines; ++i) {
        auto* const feature = ODM::DbFeatureC::CreateFeature(&job);
        feature->SetFeatureId(L"L" + std::to_wstring(i));
        feature->SetGeometry(MakeLine(i, ids));
        if (points > 0)
            feature->ModifyStatus(ODM::DbFeatureC::FS_VertexPoints, 0);
    }
    transaction.Commit();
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

// All before it are taken.
void FindNextId(benchmark::State& state)
{
    const auto& job = Job(state.range(0));
    for (auto _ : state) {
        ABL::IDIncC id;
        id.SetID(L"1");
        if (!ABL::CountToFreeId(id, &job))
            state.SkipWithError("no id is free");
    }
}
BENCHMARK(FindNextId)->Arg(1000)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);

// The data of the job on a running screen; times are from the key to the finished picture
class DataScreenC {
public:
    explicit DataScreenC(ODM::DbDatabaseC& job = Job()) : m_oJob(job)
    {
        m_oTask.start(BSS::TSK::SM_NORMAL);
        m_oTask.Call([] {
            auto below = std::make_unique<GUI::SingleDialogAppC>();
            below->SetDialog(std::make_unique<GUI::BaseDialogC>());
            GUI::AppMgntC::SetActiveApp(std::move(below));
            return 0;
        });
    }

    ~DataScreenC()
    {
        m_oTask.stop(BSS::TSK::PM_NORMAL);
        m_oTask.waitForStop(BSS::TSK::PM_NORMAL);
    }

    void Open()
    {
        m_oTask.Call([this] {
            GUI::AppMgntC::ShowController(std::make_unique<ABL::DataManagementControllerC>(&m_oJob));
            return 0;
        });
        GUI::HostC::WaitIdle();
    }

    // In a transaction; returns when the screen has followed
    void Change(const std::function<void()>& change)
    {
        m_oTask.Call([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(true, false);
            change();
            transaction.Commit();
            return 0;
        });
        GUI::HostC::WaitIdle();
    }

private:
    ODM::DbDatabaseC& m_oJob;
    GUI::DesktopTaskC m_oTask;
};

// Each should grow as the job does. Ranges: points, lines
void OpenOnScreen(benchmark::State& state, bool withMap)
{
    DataScreenC screen(Job(state.range(0), state.range(1)));
    for (auto _ : state) {
        screen.Open();
        if (withMap)
            GUI::HostC::Press({GUI::KEY_F6});
        GUI::HostC::Press({GUI::KEY_ESC});
    }
}
void InLargeJobs(benchmark::internal::Benchmark* run)
{
    run->Args({1000, 0})->Args({10000, 0})->Args({100000, 0})->Iterations(5);
    run->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
}
BENCHMARK_CAPTURE(OpenOnScreen, List, false)->Apply(InLargeJobs)->Args({40000, 10000});
BENCHMARK_CAPTURE(OpenOnScreen, Map, true)->Apply(InLargeJobs)->Args({0, 2000})->Args({0, 20000})->Args({40000, 10000});

void MoveOnScreen(benchmark::State& state, bool onMap)
{
    DataScreenC screen;
    screen.Open();
    if (onMap)
        GUI::HostC::Press({GUI::KEY_F6});
    bool isBack = false;
    for (auto _ : state) {
        GUI::HostC::Press({isBack ? GUI::KEY_UP : GUI::KEY_DOWN});
        isBack = onMap && !isBack;
    }
}
BENCHMARK_CAPTURE(MoveOnScreen, List, false)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(MoveOnScreen, Map, true)->Unit(benchmark::kMillisecond)->UseRealTime();

// A line through points of the job changes, as by each point that is stored into one: until the map shows it.
void ChangeLineOnMap(benchmark::State& state)
{
    auto& job = Job(state.range(0), state.range(1));
    DataScreenC screen(job);
    screen.Open();
    GUI::HostC::Press({GUI::KEY_F6});
    std::vector<unsigned long> lines;
    screen.Change([&] {
        lines = ODM::DbFeatureExtentC(&job).GetUniqueIds(ODM::DbFeatureTypeFilterC(ODM::DbFeatureC::FT_Geometry));
    });
    long number = 0;
    for (auto _ : state)
        screen.Change([&] {
            const auto line = ODM::DbFeatureExtentC(&job).CreateRefForUniqueId(lines[++number % lines.size()]);
            line->SetGeometry(line->GetGeometry()->Clone());
        });
}
BENCHMARK(ChangeLineOnMap)
    ->Args({4000, 1000})
    ->Args({40000, 10000})
    ->Iterations(20)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
} // namespace
