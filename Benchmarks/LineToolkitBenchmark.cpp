#include "Common/LineToolkit/Geometry/DesignPointsManager.h"
#include "Common/LineToolkit/Screens/ReferenceSelection.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbTransaction.h"
#include "Screenkit/Application.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"

#include <QTemporaryDir>
#include <benchmark/benchmark.h>

// Limits, with 65,000 elements: building and key points under 2 s; a point at a chainage, a projection and NEXT under
// 1 ms each. A list of 5,000 references opens in 0.5 s.
namespace {
using namespace GTK;
const DesignSettingsT SETTINGS{.offset = 1.5, .increment = 5};

// Lines and arcs in turn, with corners, winding outwards so that other parts are always near
const GMP::Polyline2DC& Source()
{
    static GMP::Polyline2DC source;
    const auto place = [](std::size_t i) {
        const double angle = std::sqrt(100.0 + 4.0 * static_cast<double>(i));
        return GMP::Point3DC(5 * angle * std::cos(angle), 5 * angle * std::sin(angle));
    };
    for (std::size_t i = source.GetSegmentCount(); i < GtkReference2DC::MAX_ELEMENTS; ++i) {
        GMP::CircularArcC arc;
        if (i % 2 == 1 && arc.Create(place(i), place(i + 1), 20, true) == 0)
            source.AddSegment(arc);
        else
            source.AddSegment(GMP::LineC(place(i), place(i + 1)));
    }
    return source;
}

GtkReference2DC Build()
{
    GtkReference2DC reference;
    reference.BuildFromPolyline(Source());
    return reference;
}

double NextChainage(double chainage, const GtkReference2DC& reference)
{
    return std::fmod(chainage + 79193.3, reference.GetLength());
}

void BuildWithKeyPoints(benchmark::State& state)
{
    Source();
    for (auto _ : state) {
        const auto reference = Build();
        benchmark::DoNotOptimize(GtkDesignPointsManagerC(reference, SETTINGS).GetOffset());
    }
}
BENCHMARK(BuildWithKeyPoints)->Unit(benchmark::kMillisecond);

void PointAtChainage(benchmark::State& state)
{
    const auto reference = Build();
    double chainage = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(reference.ComputePointAtChainage(chainage = NextChainage(chainage, reference), 1.5));
}
BENCHMARK(PointAtChainage)->Unit(benchmark::kMicrosecond);

// From the current point and on the whole reference: beside it, and 10 km from its middle, where it has ended
void Project(benchmark::State& state)
{
    const auto reference = Build();
    GtkDesignPointsManagerC points(reference, SETTINGS);
    double chainage = 0;
    for (auto _ : state) {
        chainage = NextChainage(chainage, reference);
        const GMP::Point3DC position = state.range(0) == 0
                                           ? reference.ComputePointAtChainage(chainage, -4).position
                                           : GMP::Point3DC(10000 * std::cos(chainage), 10000 * std::sin(chainage));
        benchmark::DoNotOptimize(points.ProjectPointToCurve(position));
        benchmark::DoNotOptimize(reference.ProjectPoint(position));
    }
}
BENCHMARK(Project)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void Next(benchmark::State& state)
{
    const auto reference = Build();
    GtkDesignPointsManagerC points(reference, SETTINGS);
    for (auto _ : state)
        if (points.GetNextPoint(true).chainage > reference.GetEndChainage() - 10)
            points.GetBeginPoint(true);
}
BENCHMARK(Next)->Unit(benchmark::kMicrosecond);

// From opening the job to the finished picture
void OpenList(benchmark::State& state)
{
    const QTemporaryDir folder;
    ODM::DbConnectionC connection;
    connection.Connect(qPrintable(folder.path()));
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Lines");
    connection.CreateDatabase(info);
    ODM::DbDatabaseC job;
    job.UseConnection(&connection);
    job.Open(info);
    ODM::DbTransactionC transaction;
    transaction.Begin(true, false);
    for (int i = 0; i < 5000; ++i) {
        const auto line = UTL::MakeRef<GMP::Polyline2DC>();
        for (int k = 0; k < 20; ++k)
            line->AddSegment(GMP::LineC(GMP::Point3DC(i + k % 2, k), GMP::Point3DC(i + (k + 1) % 2, k + 1)));
        const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&job);
        feature->SetFeatureId(std::to_wstring(i * 7919 % 5000));
        feature->SetGeometry(line);
    }
    transaction.Commit();

    GUI::DesktopTaskC task;
    task.start(BSS::TSK::SM_NORMAL);
    task.Call([] {
        auto below = std::make_unique<GUI::SingleDialogAppC>();
        below->SetDialog(std::make_unique<GUI::BaseDialogC>());
        GUI::AppMgntC::SetActiveApp(std::move(below));
        return 0;
    });
    for (auto _ : state) {
        task.Call([&] {
            job.Close();
            job.UseConnection(&connection);
            job.Open(info);
            const auto model = UTL::MakeRef<GtkModelC>();
            model->SetDatabase(&job);
            GUI::AppMgntC::ShowController(std::make_unique<GtkReferenceSelectionControllerC>(*model));
            return 0;
        });
        GUI::HostC::WaitIdle();
        if (!GUI::HostC::GetScreen().Contains(L"1000"))
            state.SkipWithError("The list is not shown.");
        GUI::HostC::Press({GUI::KEY_ESC});
    }
    task.stop(BSS::TSK::PM_NORMAL);
    task.waitForStop(BSS::TSK::PM_NORMAL);
}
BENCHMARK(OpenList)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
} // namespace
