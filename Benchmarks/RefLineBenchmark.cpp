// Limits: from a measurement to the painted stake page 20 ms, also on a polyline of 65,000 elements with a terrain of
// 100,000 triangles; another start chainage for 5,000 staked points 3 s.
#include "Appframe/Jobs/TransactionManager.h"
#include "Applications/WMX/RefLine/Polyline/StakedPoints.h"
#include "Applications/WMX/RefLine/StakeScreen.h"
#include "Benchmarks/Instrument.h"
#include "Common/Samples/Sample.h"
#include "Jobstore/DbFeature.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Screenkit/Application.h"
#include "Screenkit/Keys.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/TerrainModel.h"

#include <benchmark/benchmark.h>

extern "C" unsigned long Start10010(int, int);

namespace {
using namespace GUI;
using JobsT = ABL::AppSystemInfoC;

ODM::DbDatabaseC& Job()
{
    return *JobsT::GetMeasJobDatabase(false);
}

void Write(const std::function<void()>& change)
{
    ABL::TransactionManagerC::RunWrite([&] { return change(), true; }, false);
}

// 900 m square about the station
void MakeTerrain()
{
    constexpr unsigned SIDE = 224;
    constexpr long TERRAIN_JOB = 7;
    static long s_lJobs = 0;
    ODM::DbConnectionC connection;
    ABL::ConnectToJobs(connection, JobsT::DEV_Internal);
    ODM::DbDatabaseInfoC job;
    job.SetJobName(L"Ground " + std::to_wstring(++s_lJobs));
    job.SetSubKind(TERRAIN_JOB);
    connection.CreateDatabase(job);
    JobsT::SetActiveJob(ABL::JobHelperC::JUT_DTMJob, job, JobsT::DEV_Internal);
    STO::LastJobsT{{*JobsT::GetMeasJobDbInfo(), JobsT::DEV_Internal}, {job, JobsT::DEV_Internal}}.Store();

    GMP::Point3DCollectionC nodes;
    std::vector<std::array<std::uint32_t, 3>> triangles;
    for (unsigned y = 0, a = 0; y <= SIDE; ++y) {
        for (unsigned x = 0; x <= SIDE; ++x, ++a) {
            nodes.emplace_back(x * 4.0 - 450, y * 4.0 - 450, std::sin(x * 0.1));
            if (x < SIDE && y < SIDE)
                triangles.insert(triangles.end(), {{a, a + 1, a + SIDE + 2}, {a, a + SIDE + 2, a + SIDE + 1}});
        }
    }
    const auto terrain = GMP::MakeRef<GMP::TerrainModelC>();
    terrain->SetTriangles(std::move(nodes), std::move(triangles));
    Write([&] { ODM::DbFeatureC::CreateFeature(JobsT::GetDTMJobDatabase(false))->SetGeometry(terrain); });
}

// It winds outwards from the station, so that other parts are always near.
ODM::DbFeatureRefC MakePolyline(std::size_t elements)
{
    const auto place = [](std::size_t i) {
        const double angle = std::sqrt(100.0 + 4.0 * static_cast<double>(i));
        return GMP::Point3DC(5 * angle * std::cos(angle), 5 * angle * std::sin(angle));
    };
    GMP::Polyline2DC line(UTL::MakeRef<GMP::UnknownCoordinateSystemC>(3, 1, 2));
    for (std::size_t i = 0; i < elements; ++i)
        line.AddSegment(GMP::LineC(place(i), place(i + 1)));
    auto reference = std::make_unique<GTK::GtkReference2DC>();
    reference->BuildFromPolyline(line);
    reference->SetName(L"Spiral");
    const auto toolkit = UTL::MakeRef<GTK::GtkModelC>();
    toolkit->SetReferenceGeometry(std::move(reference));
    return toolkit->StoreReferenceGeometry(&Job(), false);
}

// That of the polyline, or of the line between the job's two points. Null: it has not opened
REF::StakeScreenC* OpenStakeout(bool isPolyline)
{
    On([] {
        JobsT::SetActiveJob(ABL::JobHelperC::JUT_DataJob, *JobsT::GetMeasJobDbInfo(), JobsT::DEV_Internal);
        Write([] {
            SMP::AddControlPoint(Job(), L"A", -20, 20, 1);
            SMP::AddControlPoint(Job(), L"B", 20, 20, 3);
        });
        MakeTerrain();
        const auto config = UTL::MakeRef<REF::ConfigModelC>();
        config->m_eAutoPos = STO::AutoPosT::Off;
        config->m_eHeightUse = REF::HeightUseT::Terrain;
        config->m_eConfirmStake = REF::YesNoT::No;
        config->m_eOrientation = STO::OrientationT::Reference;
        config->m_eVisualGuides = STO::VisualGuidesT::ArrowsAndGraphics;
        config->StoreConfigData();
        Start10010(0, 0);
    });
    HostC::Press({KEY_F1});
    if (isPolyline)
        HostC::Press({L'7', KEY_F1, KEY_F1});
    else
        HostC::Press({L'2', KEY_DOWN, KEY_DOWN, L'A', KEY_DOWN, L'B', KEY_F1, KEY_F1});
    REF::StakeScreenC* screen = nullptr;
    On([&] { screen = dynamic_cast<REF::StakeScreenC*>(AppMgntC::GetActiveApp()->GetActiveController()); });
    return screen;
}

// With a typed distance, which takes no time
void Measure(REF::StakeScreenC& screen, double distance)
{
    WPI::Sensor()->SetHorizontalDistance(distance);
    WPI::MeasDataC meas;
    WPI::Sensor()->GetMeasurementRunning(WPI::Sensor()->GetMeasHandleLast(), meas);
    screen.GetStakeoutModel().SetMeas(meas);
    screen.RefreshResults();
}

void Stakes(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    HostC::SetDisplay([](const QImage&) {});
    if (state.range(0) > 0)
        On([&] { MakePolyline(state.range(0)); });
    auto* const screen = OpenStakeout(state.range(0) > 0);
    if (!screen)
        return state.SkipWithError("The stake-out has not opened");
    long count = 0;
    for (auto _ : state)
        On([&] { Measure(*screen, 20 + 0.7 * static_cast<double>(++count)); });
    On([&] {
        if (!screen->GetStakeoutModel().GetDifferences().height)
            state.SkipWithError("There is no height difference");
    });
    HostC::Press({KEY_SHIFT, KEY_F6});
}
BENCHMARK(Stakes)
    ->ArgName("elements")
    ->Arg(0)
    ->Arg(GTK::GtkReference2DC::MAX_ELEMENTS)
    ->Iterations(500)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

void ShiftsStakedPoints(benchmark::State& state)
{
    constexpr auto FORMAT = EditDistanceCtrlC::DF_Distance;
    const RunningInstrumentC instrument;
    ODM::DbFeatureRefC polyline;
    On([&] { polyline = MakePolyline(10); });
    auto* const screen = OpenStakeout(true);
    if (!screen)
        return state.SkipWithError("The stake-out has not opened");
    for (long i = 0; i < state.range(0); ++i) {
        On([&] { Measure(*screen, 20 + 0.08 * static_cast<double>(i)); });
        HostC::Press({KEY_F3, KEY_F4});
    }
    long staked = 0;
    On([&] { Write([&] { REF::ForEachStakedPoint(Job(), polyline, [&](auto&) { ++staked; }); }); });
    state.counters["points"] = static_cast<double>(staked);
    for (auto _ : state)
        On([&] { Write([&] { REF::UpdateChainageAndAnnotation1(Job(), polyline, 100, FORMAT); }); });
    HostC::Press({KEY_SHIFT, KEY_F6});
}
BENCHMARK(ShiftsStakedPoints)->Arg(5000)->Iterations(3)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
} // namespace
