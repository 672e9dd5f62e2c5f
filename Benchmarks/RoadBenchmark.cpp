// Setting out and measuring along a long alignment, and loading a road from its job.
#include "Benchmarks/LongRoad.h"
#include "Common/RCL/Functions.h"
#include "Common/RCL/IndexPointFile.h"
#include "Common/RCL/Loader.h"
#include "Common/RCL/Section.h"
#include "Common/RCL/Test/RoadJob.h"

#include <benchmark/benchmark.h>
#include <random>

using namespace LongRoad;
using namespace RCL;
using GMP::Point3DC;
using GMP::RefCountPtrC;

namespace {
const StringlineC& GetCentreline()
{
    static const auto line = MakeStringline(MakeLine(ELEMENTS, 0));
    return *line;
}

Point3DC GetPosition(double distance, double offset)
{
    RefCountPtrC<Polyline3DInfoI> info;
    RefCountPtrC<Compute3DResultC> place;
    GetCentreline().ComputePointAlongCurve2D(distance, offset, 0, info, place);
    return Point3DC(place->GetOffsetPt());
}

// A rover goes along the road, a quarter of a metre at a time.
void ProjectNearTheLast(benchmark::State& state)
{
    std::vector<Point3DC> positions;
    for (int i = 0; i < 4000; ++i)
        positions.push_back(GetPosition(100'000 + 0.25 * i, 5 + std::sin(i * 0.1)));
    InfosT infos;
    CollectionC<RefCountPtrC<Project3DResultC>> feet;
    std::size_t i = 0;
    GetCentreline().ProjectPointToCurve(positions[0], infos, feet);
    InfosT first;
    first.Add(infos[0]);
    infos = first;
    for (auto _ : state) {
        i = (i + 1) % (2 * positions.size());
        const std::size_t at = i < positions.size() ? i : 2 * positions.size() - 1 - i; // there and back
        benchmark::DoNotOptimize(GetCentreline().ProjectPointToCurve(positions[at], infos, feet));
    }
}
BENCHMARK(ProjectNearTheLast)->Unit(benchmark::kMicrosecond);

void ProjectAnywhere(benchmark::State& state)
{
    std::mt19937 random(2);
    std::uniform_real_distribution<double> part(0, 1), offset(-30, 30);
    std::vector<Point3DC> positions;
    for (int i = 0; i < 1000; ++i)
        positions.push_back(
            GetPosition(part(random) * GetCentreline().GetLength2D(ALIGNMENT_HZ).GetDbl(), offset(random)));
    CollectionC<RefCountPtrC<Project3DResultC>> feet;
    std::size_t i = 0, found = 0;
    for (auto _ : state) {
        InfosT infos;
        found += GetCentreline().ProjectPointToCurve(positions[++i % positions.size()], infos, feet);
    }
    state.counters["feet"] = benchmark::Counter(double(found), benchmark::Counter::kAvgIterations);
}
BENCHMARK(ProjectAnywhere)->Unit(benchmark::kMicrosecond);

void CutCrossSection(benchmark::State& state)
{
    std::vector<RefCountPtrC<StringlineC>> lines;
    for (const auto& line : MakeRoad())
        lines.push_back(MakeStringline(line));
    std::mt19937 random(3);
    std::uniform_real_distribution<double> place(100, 50'000);
    std::vector<GMP::LineC> cuts(500);
    for (GMP::LineC& cut : cuts) {
        const double distance = place(random);
        cut = GMP::LineC(GetPosition(distance, 0), GetPosition(distance, 20));
    }
    std::size_t i = 0, found = 0;
    for (auto _ : state) {
        SectionC section;
        CollectionC<RefCountPtrC<Intersect3DResultC>> crossings;
        ++i;
        for (const auto& line : lines) {
            InfosT infos;
            found += line->Intersect(cuts[i % cuts.size()], infos, crossings);
            if (crossings.IsEmpty())
                continue;
            const auto nearest = std::min_element(crossings.begin(), crossings.end(), [](auto& a, auto& b) {
                return RCL_Abs(a->GetOffsetHz()) < RCL_Abs(b->GetOffsetHz());
            });
            section.AddNode(GMP::MakeRef<SectionNodeC>(line, *nearest));
        }
        section.SortByOffset();
        benchmark::DoNotOptimize(section.GetNodeCount());
    }
    state.counters["crossings"] = benchmark::Counter(double(found), benchmark::Counter::kAvgIterations);
}
BENCHMARK(CutCrossSection)->Unit(benchmark::kMicrosecond);

void LoadRoad(benchmark::State& state)
{
    const bool bCached = state.range(0) != 0;
    const std::string folder = std::filesystem::temp_directory_path() / "RoadBenchmark";
    std::filesystem::remove_all(folder);
    {
        RoadJobC job(L"Road", folder);
        std::vector<ODM::DbFeatureRefC> features;
        for (const auto& line : MakeRoad())
            features.push_back(job.AddStringline(L"Line", line));
        job.AddLayer(L"Surface", features);
        const IndexPointHelperC helper;
        helper.CreateIndexPointList(&job.database, job.GetFolder());
        for (auto _ : state) {
            if (!bCached)
                std::filesystem::remove(job.GetCacheFile());
            helper.CreateIndexPointList(&job.database, job.GetFolder());
            CollectionC<RefCountPtrC<LayerC>> layers;
            LoaderC().LoadLayerCollection(&job.database, job.GetFolder(), layers);
            if (layers.IsEmpty() || layers[0]->GetStringlineCount() != LINES)
                state.SkipWithError("The road was not loaded");
        }
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(LoadRoad)->ArgName("with index points")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
} // namespace
