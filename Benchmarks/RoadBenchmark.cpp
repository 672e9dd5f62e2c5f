// Setting out and measuring along a long alignment, and loading a road from its job.
#include "Common/RCL/Functions.h"
#include "Common/RCL/IndexPointFile.h"
#include "Common/RCL/Loader.h"
#include "Common/RCL/Section.h"
#include "Common/RCL/Test/RoadJob.h"

#include <benchmark/benchmark.h>
#include <random>

using namespace RCL;
using GMP::Point3DC;
using GMP::RefCountPtrC;

namespace {
constexpr unsigned ELEMENTS = 10'000; // of the centreline
constexpr unsigned LINES = 50;
constexpr unsigned LINE_ELEMENTS = 1'000; // of each other stringline

// Straights of 60 m with bends of 200 m to 1000 m radius between them, and a profile of crests and sags
RefCountPtrC<GMP::Polyline3DC> MakeLine(unsigned elements, double aside)
{
    const auto line = GMP::MakeRef<GMP::Polyline3DC>();
    std::mt19937 random(1);
    std::uniform_real_distribution<double> size(200, 1000), turn(-0.25, 0.25);
    double direction = 0.3;
    Point3DC last;
    RCL_Traverse(Point3DC(500'000, 5'000'000), direction, 0, aside, last);
    while (line->GetSegmentCount() < elements) {
        GMP::LineC straight;
        straight.Create(last, direction, 60);
        line->AddSegment(straight);
        const double change = turn(random), radius = size(random) + (change < 0 ? -aside : aside);
        const double chord = 2 * radius * std::sin(std::abs(change) / 2), mean = direction + change / 2;
        last = straight.GetToPoint();
        const Point3DC to(last.GetX() + chord * std::cos(mean), last.GetY() + chord * std::sin(mean));
        GMP::CircularArcC arc;
        arc.Create(last, to, radius, change < 0);
        line->AddSegment(arc);
        last = to;
        direction += change;
    }
    const double length = line->GetLength();
    const auto profile = line->GetVerticalAlignment();
    Point3DC from(0, 100);
    for (double x = 200; x < length; x += 200) {
        const Point3DC to(x, 100 + 5 * std::sin(x / 500));
        profile->AddSegment(GMP::LineC(from, to));
        from = to;
    }
    profile->AddSegment(GMP::LineC(from, Point3DC(length, 100)));
    return line;
}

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

std::vector<RefCountPtrC<GMP::Polyline3DC>> MakeRoad()
{
    std::vector<RefCountPtrC<GMP::Polyline3DC>> lines{MakeLine(ELEMENTS, 0)};
    while (lines.size() < LINES)
        lines.push_back(MakeLine(LINE_ELEMENTS, (int(lines.size()) - int(LINES) / 2) * 0.5));
    return lines;
}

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
