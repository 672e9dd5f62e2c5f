// Surfaces and volumes: the kernel beside qdelaunay, and surfaces of measured points on the whole instrument, where the
// processor time is that of all threads. Each screen should grow as the surface does.
#include "Applications/Common/SurfacesVolumes/Kernel/Test/Qdelaunay.h"
#include "Applications/Common/SurfacesVolumes/Model.h"
#include "Benchmarks/Instrument.h"
#include "Common/Samples/Sample.h"
#include "Screenkit/Keys.h"

#include <benchmark/benchmark.h>
#include <sys/resource.h>

extern "C" unsigned long Start16002(int, int);

namespace {
using namespace SUV;
using namespace GUI;
constexpr int CORNERS = 500;

void Kernel100000(benchmark::State& state)
{
    const auto points = MakeRandomPoints(100000, 1000, 1);
    for (auto _ : state)
        benchmark::DoNotOptimize(TRI::TriangulationC(points).GetTriangles().size());
}
BENCHMARK(Kernel100000)->Unit(benchmark::kMillisecond);

// Its time is the processor time of that program, with reading and writing.
void Qdelaunay100000(benchmark::State& state)
{
    const auto spent = [] {
        rusage usage;
        getrusage(RUSAGE_CHILDREN, &usage);
        return usage.ru_utime.tv_sec + usage.ru_utime.tv_usec * 1e-6;
    };
    const QdelaunayC program(MakeRandomPoints(100000, 1000, 1));
    for (auto _ : state) {
        const double before = spent();
        if (!program.Run())
            return state.SkipWithError("qdelaunay is missing");
        state.SetIterationTime(spent() - before);
    }
}
BENCHMARK(Qdelaunay100000)->Unit(benchmark::kMillisecond)->UseManualTime();

// The first points are the corners of a star among the others.
std::vector<PointKeyT> FillJob(int count)
{
    std::vector<PointKeyT> keys;
    auto points = MakeRandomPoints(count, 1000, 2);
    for (int i = 0; i < CORNERS; ++i) {
        const double radius = i % 2 ? 490 : 350, angle = 2 * std::numbers::pi * i / CORNERS;
        points[i] = {500 + radius * std::sin(angle), 500 + radius * std::cos(angle), 0};
    }
    WriteJob([&](auto& job) {
        for (const auto& [x, y, z] : points) {
            const auto id = L"P" + std::to_wstring(keys.size());
            keys.push_back(AddMeasuredPoint(job, id, 500000 + x, 5400000 + y, 100 + z).GetUniqueId());
        }
    });
    return keys;
}

void Press(std::initializer_list<unsigned short> keys)
{
    for (const auto key : keys) {
        HostC::Key(key, true);
        HostC::Key(key, false);
        HostC::WaitIdle(PATIENCE_MS);
    }
}

// From the menu: the keys before, then those that are timed and must lead to a screen with that title
void Screens(benchmark::State& state, bool isFilled, std::initializer_list<unsigned short> before,
             std::initializer_list<unsigned short> timed, const wchar_t* title)
{
    const RunningInstrumentC instrument;
    On([&] {
        const auto keys = FillJob(static_cast<int>(state.range(0)));
        SurVolModelC model;
        model.m_oSurfaces.CreateSurface(L"Pit");
        if (isFilled) {
            model.GetSurface().AddPoints(keys, KindT::Surface);
            model.GetSurface().SetBoundary({keys.begin(), keys.begin() + CORNERS});
        }
        Start16002(0, 0);
    });
    Press({KEY_F1, '2'});
    Press(before);
    for (auto _ : state)
        Press(timed);
    if (const auto screen = HostC::GetScreen(); screen.title != title || screen.modal)
        state.SkipWithError("The keys have led elsewhere");
    Press({KEY_SHIFT, KEY_F6});
}

#define SCREENS(NAME, ...)                                                                                             \
    BENCHMARK_CAPTURE(Screens, NAME, __VA_ARGS__)                                                                      \
        ->RangeMultiplier(10)                                                                                          \
        ->Range(1000, 100000)                                                                                          \
        ->Unit(benchmark::kMillisecond)                                                                                \
        ->Iterations(1)                                                                                                \
        ->MeasureProcessCPUTime()                                                                                      \
        ->UseRealTime()
SCREENS(AddAll, false, {KEY_F6, KEY_F3}, {KEY_F1}, L"Triangulate Surface");
SCREENS(OpenList, true, {}, {KEY_F6}, L"Triangulate Surface");
SCREENS(OpenMap, true, {KEY_F6}, {KEY_F6}, L"Triangulate Surface");
SCREENS(Triangulate, true, {KEY_F1}, {KEY_F1, KEY_F4}, L"Triangulation Results");
SCREENS(OpenTriangleMap, true, {KEY_F1, KEY_F1, KEY_F4, KEY_F6}, {KEY_F6}, L"Triangulation Results");
SCREENS(Volume, true, {KEY_F1, KEY_F1, KEY_F4, KEY_F1, '3'}, {KEY_F1}, L"Volume Results");
} // namespace
