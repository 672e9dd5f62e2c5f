// Coordinate geometry on the whole instrument, in a job of 10,000 points. The processor time is that of all threads.
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/Common/COGO/Area/AreaModel.h"
#include "Benchmarks/Instrument.h"
#include "Common/Inverses/InverseRecords.h"
#include "Common/Samples/Sample.h"
#include "Jobstore/DbFeature.h"
#include "Registry/Commands.h"
#include "Screenkit/Keys.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

#include <benchmark/benchmark.h>

namespace {
using namespace GUI;

enum FunctionT : unsigned long { Inverse = 10021, Traverse, Intersection, Lines, Arcs, Shift };

// Each point is the end of an inverse until there are so many.
void FillJob(long inverses = 0)
{
    On([=] {
        const auto model = UTL::MakeRef<COG::CogoModelC>();
        model->BeginRecord(CMD::CogoInverse, [](ODM::DbApplicationC&) {});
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

// In jobs of measured points. A field that shows one of them should not grow with the others.
void OpensInverseInALargeJob(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    On([&] {
        ABL::TransactionManagerC::RunWrite([&] {
            for (long i = 0; i < state.range(0); ++i)
                AddMeasuredPoint(*COG::GetJob(), L"P" + std::to_wstring(i), 600000 + i % 100 * 50.0, 4800000 + i * 0.5,
                                 100);
            return true;
        });
    });
    for (auto _ : state) {
        Start(Inverse);
        Await(state, L"P99");
        Untimed(state, [] { HostC::Press({KEY_ESC}); });
    }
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
BENCHMARK(OpensInverseInALargeJob)->Arg(1000)->Arg(10'000)->Arg(100'000)->Apply(OnTheInstrument);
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

// The points 1 to 5000, on a wavy ring
std::vector<COG::PointRefT> AddNumberedPoints()
{
    std::vector<COG::PointRefT> points;
    const auto add = [&] {
        for (int i = 0; i < 5000; ++i) {
            const auto place = std::polar(1000 + 5 * std::sin(i / 7.0), i * 2 * std::numbers::pi / 5000);
            points.push_back(SMP::AddControlPoint(*COG::GetJob(), std::to_wstring(i + 1), 600000 + place.real(),
                                                  4800000 + place.imag(), 100));
        }
        return true;
    };
    On([&] { ABL::TransactionManagerC::RunWrite(add); });
    return points;
}

void EnterRange()
{
    HostC::Press({KEY_SHIFT, KEY_F4, KEY_SHIFT, KEY_F5, '1', KEY_DOWN});
    HostC::Type(L"5000");
}

void ListsFiveThousandPoints(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    FillJob();
    AddNumberedPoints();
    Start(Shift);
    for (auto _ : state) {
        Untimed(state, EnterRange);
        HostC::Press({KEY_F1});
        Await(state, L"5000 point(s) added");
    }
}
BENCHMARK(ListsFiveThousandPoints)->Apply(OnTheInstrument);

// With argument 1 each run but the first replaces the points of the one before.
void ShiftsAndStoresFiveThousandPoints(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    FillJob();
    AddNumberedPoints();
    Start(Shift);
    EnterRange();
    HostC::Press({KEY_F1, KEY_F6, KEY_DOWN, '9', KEY_ENTER});
    wchar_t prefix = L'A';
    for (bool isFirst = true; auto _ : state) {
        HostC::Press({KEY_F1});
        Await(state, L"Store in Job");
        HostC::Press({KEY_DOWN, KEY_DOWN});
        HostC::Type({state.range(0) ? prefix : prefix++});
        HostC::Press({KEY_F1});
        if (!std::exchange(isFirst, false) && state.range(0)) {
            Await(state, L"exists already");
            HostC::Press({KEY_F3});
        }
        Await(state, L"Points Skipped");
        Await(state, L"5000");
        Untimed(state, [] { HostC::Press({KEY_F1}); });
    }
}
BENCHMARK(ShiftsAndStoresFiveThousandPoints)->DenseRange(0, 1)->Apply(OnTheInstrument);

void LoadsChecksAndDividesAThousandCorners(benchmark::State& state)
{
    const RunningInstrumentC instrument;
    const auto points = AddNumberedPoints();
    ODM::DbFeatureRefC feature;
    On([&] {
        const auto area = UTL::MakeRef<GMP::Area2DC>();
        for (size_t i = 0; i < points.size(); i += 5) {
            GMP::Point3DC from, to;
            ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(points[i], from);
            ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(points[(i + 5) % points.size()], to);
            area->AddSegment(GMP::LineC(from, to));
        }
        feature = COG::CreateNewFeatureArea(L"Ring");
        ABL::TransactionManagerC::RunWrite([&] { return feature->SetGeometry(area), true; });
    });
    for (auto _ : state) {
        On([&] {
            const auto model = UTL::MakeRef<COG::AreaDivisionModelC>();
            model->m_eUsingMethod = static_cast<COG::DividingLineT>(state.range(0));
            model->m_oRotation = points[0];
            model->SetParcel(COG::ReadParcel(feature));
            if (!COG::Try([&] { return model->Calculate(); }))
                state.SkipWithError("not divided");
        });
    }
}
BENCHMARK(LoadsChecksAndDividesAThousandCorners)->DenseRange(0, 2)->Apply(OnTheInstrument);
} // namespace
