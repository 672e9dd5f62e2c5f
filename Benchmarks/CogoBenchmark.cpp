// Coordinate geometry on the whole instrument, in a job of 10,000 points. The processor time is that of all threads.
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/Common/COGO/Shell/Model.h"
#include "Benchmarks/Instrument.h"
#include "Common/Inverses/InverseRecords.h"
#include "Common/Samples/Sample.h"
#include "Screenkit/Keys.h"

#include <benchmark/benchmark.h>

namespace {
using namespace GUI;

enum FunctionT : unsigned long { Inverse = 10021, Traverse, Intersection, Lines, Arcs };

// Each point is the end of an inverse until there are so many.
void FillJob(long inverses = 0)
{
    On([=] {
        const auto model = UTL::MakeRef<COG::CogoModelC>();
        model->BeginRecord(COG::APP_Inverse, [](ODM::DbApplicationC&) {});
        model->Store([&] {
            const COG::InverseT inverse{.hasPosition = true, .bearing = 1, .horizDist = 50};
            COG::PointRefT before;
            for (long i = 0; i < 10000; ++i) {
                const auto point = SMP::AddControlPoint(*COG::GetJob(), L"P" + std::to_wstring(i),
                                                        600000 + i % 100 * 50.0, 4800000 + i * 0.5, 100);
                if (i < inverses)
                    WriteInverse(model->AddPointResult(point, "PointTo"), inverse, before);
                before = point;
            }
        });
    });
}

void Start(long function)
{
    On([=] { ABL::CommandFactoryContainerC::ExecuteCommand(function); });
}

void Await(benchmark::State& state, const StringC& text)
{
    if (!HostC::WaitFor([&](const auto& screen) { return screen.Contains(text); }, PATIENCE_MS))
        state.SkipWithError(("never shown: " + UTL::ToUtf8(text)).c_str());
}

void Untimed(benchmark::State& state, const std::function<void()>& fn)
{
    state.PauseTiming();
    fn();
    state.ResumeTiming();
}

void OnTheInstrument(benchmark::internal::Benchmark* run)
{
    run->Iterations(5)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
}

void OpensAFunction(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    FillJob();
    for (auto _ : state) {
        Start(state.range(0));
        Await(state, L"P999");
        Untimed(state, [] { HostC::Press({KEY_ESC}); });
    }
}
BENCHMARK(OpensAFunction)->DenseRange(Inverse, Arcs)->Apply(OnTheInstrument);

void StoresAThousandSegmentPoints(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    FillJob();
    Start(Lines);
    HostC::Press({KEY_RIGHT});
    wchar_t series = L'A';
    for (auto _ : state) {
        Untimed(state, [&] {
            HostC::Press({KEY_F1, KEY_DOWN});
            HostC::Type(L"1000");
            HostC::Press({KEY_DOWN});
            HostC::Type({series++, L'1'});
            HostC::Press({KEY_ENTER});
        });
        HostC::Press({KEY_F1});
        Await(state, L"Segmentation Result");
        Await(state, L"999");
        Untimed(state, [] { HostC::Press({KEY_F1}); });
    }
}
BENCHMARK(StoresAThousandSegmentPoints)->Apply(OnTheInstrument);

void ListsAThousandInverses(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    FillJob(1000);
    Start(Traverse);
    HostC::Press({KEY_DOWN, KEY_DOWN});
    for (auto _ : state) {
        HostC::Press({KEY_F4});
        Await(state, L"Last Inverses");
        Await(state, L"P997");
        Untimed(state, [] { HostC::Press({KEY_ESC}); });
    }
}
BENCHMARK(ListsAThousandInverses)->Apply(OnTheInstrument);
} // namespace
