// The alignment editor with 500 elements and 1,000 cross sections of 20 vertices, from the key to the painted screen
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/Common/Trellan/Files/Folder.h"
#include "Applications/Common/Trellan/Road/Methods.h"
#include "Applications/Common/Trellan/Shell/Model.h"
#include "Benchmarks/Instrument.h"
#include "Common/LineToolkit/Screens/RoadJobs.h"
#include "Screenkit/Keys.h"

#include <benchmark/benchmark.h>

namespace {
using namespace GUI;
using namespace VKE;

// 20 km of straights, clothoids and curves; no two cross sections are alike.
RoadT MakeRoad()
{
    RoadT road;
    for (std::size_t i = 0; i < 500; ++i) {
        constexpr MakeElementT KINDS[] = {StraightByLength, SpiralByRadius, CurveByLength, SpiralByRadius};
        const ValuesC values = Propose(road, ChainT::Plan, i)
                                   .With(F_Length, 40)
                                   .With(F_Radius, 600)
                                   .With(F_Turn, i / 4 % 2 ? TURN_Left : TURN_Right);
        road.Insert(ChainT::Plan, i, *KINDS[i % 4](values), true);
    }
    for (std::size_t i = 0; i < 50; ++i) {
        const double grade = i % 2 ? 1.55 : 1.59;
        const ValuesC values = Propose(road, ChainT::Profile, i).With(F_Length, 400).With(F_EndGrade, grade);
        road.Insert(ChainT::Profile, i, *ParabolaByGrades(i == 0 ? values.With(F_StartGrade, 1.55) : values), true);
    }
    for (int i = 0; i < 1000; ++i) {
        TemplateDataC shape{L"S" + std::to_wstring(i), {{LAYER_ONE}}};
        for (int k = -9; k <= 10; ++k)
            shape.layers[0].vertices.push_back({k * (1 + i * 0.001), -0.03 * std::abs(k)});
        shape.layers[0].NameVertices();
        road.sections.Assign({20.0 * i, shape.name});
        road.sections.AddTemplate(shape);
    }
    return road;
}

std::filesystem::path GetFile()
{
    return GetRoadFolder() / "Long.xml";
}

// On the screen that chooses the file
struct InstrumentC : RunningInstrumentC {
    InstrumentC()
    {
        On([] {
            WriteRoadFile(MakeRoad(), GetFile());
            const auto config = UTL::MakeRef<ConfigModelC>();
            config->task = TaskT::OpenFile;
            config->confirmsEndPoint = false;
            config->StoreConfigData();
            ABL::CommandFactoryContainerC::ExecuteCommand(APPLICATION);
        });
        HostC::Press({KEY_F1});
    }
    ~InstrumentC() { HostC::Press({KEY_SHIFT, KEY_F6}); }
};

bool Shows(const StringC& title)
{
    return HostC::WaitFor([&](const auto& screen) { return screen.title == title; }, PATIENCE_MS);
}

void OpensTheRoad(benchmark::State& state)
{
    const InstrumentC instrument;
    for (auto _ : state) {
        HostC::Press({KEY_F1});
        if (!Shows(L"Alignment Editor Menu"))
            return state.SkipWithError("not opened");
        HostC::Press({KEY_ESC});
    }
}
BENCHMARK(OpensTheRoad)->Iterations(5)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

// The first straight gets longer, and ALL moves the rest.
void AcceptsAChange(benchmark::State& state)
{
    const InstrumentC instrument;
    HostC::Press({KEY_F1, L'1', KEY_DOWN});
    int length = 40;
    for (auto _ : state) {
        state.PauseTiming();
        HostC::Press({KEY_F3, KEY_DOWN, KEY_DOWN});
        HostC::Type(std::to_wstring(++length));
        HostC::Press({KEY_F1});
        state.ResumeTiming();
        HostC::Press({KEY_F1});
        if (!Shows(L"Horizontal Alignment"))
            return state.SkipWithError("not accepted");
    }
}
BENCHMARK(AcceptsAChange)->Iterations(5)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

void Converts(benchmark::State& state)
{
    const InstrumentC instrument;
    On([] { GTK::CreateRoadJob({L"Long"}, GTK::ROAD_JOB); });
    HostC::Press({KEY_F1, L'6'});
    const auto isDone = [](const ScreenStateT& screen) {
        return std::ranges::any_of(screen.texts, [](auto& item) { return item.text.ends_with(L"holds the road."); });
    };
    for (auto _ : state) {
        HostC::Press({KEY_F1});
        if (!HostC::WaitFor(isDone, PATIENCE_MS))
            state.SkipWithError("not converted");
    }
    HostC::Press({KEY_ENTER});
}
BENCHMARK(Converts)->Iterations(1)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
} // namespace
