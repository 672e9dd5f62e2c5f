#include "Appframe/Data/CommonDbListIterator.h"
#include "Appframe/Data/DataManagementController.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"
#include "Screenkit/Application.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"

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

// The data of the job on a running screen; times are from the key to the finished picture
class DataScreenC {
public:
    DataScreenC()
    {
        m_oTask.start(BSS::TSK::SM_NORMAL);
        m_oTask.Call([] {
            auto below = std::make_unique<GUI::SingleDialogAppC>();
            below->SetDialog(std::make_unique<GUI::BaseDialogC>());
            GUI::AppMgntC::SetActiveApp(std::move(below));
            return Job().GetAccessStatus();
        });
    }

    ~DataScreenC()
    {
        m_oTask.stop(BSS::TSK::PM_NORMAL);
        m_oTask.waitForStop(BSS::TSK::PM_NORMAL);
    }

    void Open()
    {
        m_oTask.Call([] {
            GUI::AppMgntC::ShowController(std::make_unique<ABL::DataManagementControllerC>(&Job()));
            return 0;
        });
        GUI::HostC::WaitIdle();
    }

private:
    GUI::DesktopTaskC m_oTask;
};

void OpenOnScreen(benchmark::State& state, bool withMap)
{
    DataScreenC screen;
    for (auto _ : state) {
        screen.Open();
        if (withMap)
            GUI::HostC::Press({GUI::KEY_F6});
        GUI::HostC::Press({GUI::KEY_ESC});
    }
}
BENCHMARK_CAPTURE(OpenOnScreen, List, false)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(OpenOnScreen, Map, true)->Unit(benchmark::kMillisecond)->UseRealTime();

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
} // namespace
