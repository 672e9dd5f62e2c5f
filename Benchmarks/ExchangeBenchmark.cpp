// Large jobs to and from files. TMPDIR chooses the disk that counts. "ESC ms" is the longest time for which ESC would
// have waited; it must stay under 300.
#include "Applications/Common/DXFImport/Import.h"
#include "Applications/Common/DxfExport/DxfConverter.h"
#include "Applications/Common/LandXmlExport/LxmlConverter.h"
#include "Common/Converters/Test/TestJobs.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

namespace {
using ClockT = std::chrono::steady_clock;

constexpr int POINTS = 100'000;

struct FolderT {
    FolderT() { std::filesystem::create_directories(path); }
    ~FolderT() { std::filesystem::remove_all(path); }
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("BenchmarkExchange" + std::to_string(getpid()));
};

// All coded; so many of them measured, 100 from each setup
void Survey(ExchangeJobC& job, int observations)
{
    job.Change([&] {
        job.Calibrate(job.AddInstrument(1, "WMX", "1"));
        for (int i = 0; i < POINTS; ++i) {
            const auto point = job.AddPoint(L"P" + std::to_wstring(i), i % 300, i / 300, 400);
            job.AddCode(point->GetAbstractPoint(), L"C" + std::to_wstring(i % 20));
            if (i < observations && i % 100 == 0)
                job.Occupy(point, SDI::WMXSetupDataC::SM_KnownAzimuth);
            if (i < observations)
                job.Observe(point, 1, 1.5, 50);
        }
    });
}

void Measure(benchmark::State& state, const std::function<unsigned long(EXP::RunC&)>& work)
{
    std::chrono::duration<double, std::milli> longest{};
    for (auto _ : state) {
        auto last = ClockT::now();
        const auto look = [&] {
            const auto now = ClockT::now();
            longest = std::max<decltype(longest)>(longest, now - std::exchange(last, now));
            return false;
        };
        EXP::RunC run({.isEscPending = look});
        if (work(run) != POINTS)
            state.SkipWithError("Something is missing");
    }
    state.counters["ESC ms"] = longest.count();
}

// Under 10 s, with all labels
void ExportDxf(benchmark::State& state)
{
    const FolderT folder;
    ExchangeJobC job(folder.path);
    Survey(job, 0);
    EXP::DxfSettingsT settings;
    settings.m_eLayers = EXP::DxfStyleT::LayersT::ByAttributes;
    settings.m_ulLabelMask = 15;
    Measure(state,
            [&](auto& run) { return EXP::DxfConverterC(job, settings, 1, run).Convert(folder.path / "a.dxf").points; });
}

// Under 10 s, with codes, 200 setups and 20,000 observations
void ExportLandXml(benchmark::State& state)
{
    const FolderT folder;
    ExchangeJobC job(folder.path);
    Survey(job, 20'000);
    EXP::LxmlSettingsT settings;
    settings.m_ulContent |= settings.Codes;
    Measure(state, [&](auto& run) {
        return EXP::LxmlConverterC(job, settings, EXP::LxmlUnitsC(), job.TIME, run)
            .Convert(folder.path / "a.xml")
            .points;
    });
}

// Under 20 s: points, lines, arcs and polylines on 20 layers
void ImportDxf(benchmark::State& state)
{
    const FolderT folder;
    const char* const entities[] = {"POINT\n30\n4", "LINE\n11\n0\n21\n0", "ARC\n40\n5\n50\n0\n51\n90",
                                    "LWPOLYLINE\n10\n0\n20\n-5\n42\n0.5\n10\n-5\n20\n-5"};
    std::ofstream file(folder.path / "a.dxf");
    for (int i = 0; i < POINTS; ++i)
        file << "0\n" << entities[i % 4] << "\n8\nL" << i % 20 << "\n10\n" << i % 300 << "\n20\n" << i / 300 << "\n";
    file << "0\nEOF" << std::endl;
    ExchangeJobC job(folder.path);
    Measure(state, [&](auto& run) {
        const auto counts = DXF::Import(folder.path / "a.dxf", {}, job, run);
        return counts.points + counts.lines;
    });
}

BENCHMARK(ExportDxf)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ExportLandXml)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ImportDxf)->Iterations(1)->Unit(benchmark::kMillisecond);
} // namespace
