// Feet on long polylines and heights in large terrain models.
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/TerrainModel.h"

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <random>

using namespace GMP;

namespace {
constexpr unsigned ELEMENTS = 10'000;
constexpr unsigned SIDE = 708; // squares of two triangles: a good million

// A winding road: straights of 20 m with arcs between them
const Polyline2DC& GetRoad()
{
    static const Polyline2DC road = [] {
        Polyline2DC line;
        std::mt19937 random(1);
        std::uniform_real_distribution<double> turn(-0.3, 0.3);
        Point3DC last(500'000, 5'000'000);
        double direction = 0;
        while (line.GetSegmentCount() < ELEMENTS) {
            LineC straight;
            straight.Create(last, direction, 20);
            line.AddSegment(straight);
            const double change = turn(random), length = 15, mean = direction + change / 2;
            last = Point3DC(straight.GetToPoint().GetX() + length * std::cos(mean),
                            straight.GetToPoint().GetY() + length * std::sin(mean));
            CircularArcC arc;
            arc.Create(straight.GetToPoint(), last, length / 2 / std::sin(std::abs(change) / 2), change < 0);
            line.AddSegment(arc);
            direction += change;
        }
        return line;
    }();
    return road;
}

// Positions up to 30 m beside the road
std::vector<Point3DC> MakePositions(bool inOrder)
{
    std::mt19937 random(2);
    std::uniform_real_distribution<double> offset(-30, 30), part(0, 1);
    std::vector<Point3DC> positions(4096);
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const double along = inOrder ? i * 1.0 : part(random) * GetRoad().GetLength();
        GetRoad().ComputePointAlongCurve(along, offset(random), positions[i]);
    }
    return positions;
}

void ProjectOntoPolyline(benchmark::State& state)
{
    const auto positions = MakePositions(state.range(0) != 0);
    std::size_t i = 0;
    Point3DC foot;
    double along = 0, offset = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(GetRoad().ProjectPointToCurve(positions[++i % positions.size()], PT_CURVE, foot,
                                                               SE_TANGENT_BOTH, &along, &offset));
}
BENCHMARK(ProjectOntoPolyline)->ArgName("near the last")->Arg(0)->Arg(1);

void PointOnPolyline(benchmark::State& state)
{
    double distance = 0;
    Point3DC point;
    for (auto _ : state) {
        distance = std::fmod(distance + 12'345.6, GetRoad().GetLength());
        benchmark::DoNotOptimize(GetRoad().ComputePointAlongCurve(distance, 2, point));
    }
}
BENCHMARK(PointOnPolyline);

struct MeshC {
    Point3DCollectionC nodes;
    std::vector<std::array<std::uint32_t, 3>> triangles;
};
MeshC MakeMesh()
{
    MeshC mesh;
    for (unsigned y = 0; y <= SIDE; ++y) {
        for (unsigned x = 0; x <= SIDE; ++x)
            mesh.nodes.emplace_back(5e5 + x * 2.0, 5e6 + y * 2.0, std::sin(x * 0.1) + std::cos(y * 0.1));
    }
    for (unsigned y = 0; y < SIDE; ++y) {
        for (unsigned x = 0; x < SIDE; ++x) {
            const unsigned a = y * (SIDE + 1) + x, c = a + SIDE + 1;
            mesh.triangles.push_back({a, a + 1, c + 1});
            mesh.triangles.push_back({a, c + 1, c});
        }
    }
    return mesh;
}
const TerrainModelC& GetTerrain()
{
    static const TerrainModelC model = [] {
        TerrainModelC terrain;
        MeshC mesh = MakeMesh();
        terrain.SetTriangles(std::move(mesh.nodes), std::move(mesh.triangles));
        terrain.BuildTriangleTopology();
        return terrain;
    }();
    return model;
}

void LoadTerrain(benchmark::State& state)
{
    const auto data = SaveGeometry(GetTerrain());
    for (auto _ : state) {
        const std::size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
        const auto model = LoadGeometry(data);
        state.counters["MB"] = static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd - before) / 1e6;
    }
}
BENCHMARK(LoadTerrain)->Unit(benchmark::kMillisecond);

void BuildTerrain(benchmark::State& state)
{
    const MeshC mesh = MakeMesh();
    for (auto _ : state) {
        TerrainModelC model;
        model.SetTriangles(mesh.nodes, mesh.triangles);
        if (state.range(0))
            model.BuildTriangleTopology();
    }
}
BENCHMARK(BuildTerrain)->ArgName("topology")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void DropOntoTerrain(benchmark::State& state)
{
    std::mt19937 random(3);
    std::uniform_real_distribution<double> place(0, SIDE * 2.0);
    std::vector<VertexC> positions(4096);
    for (std::size_t i = 0; i < positions.size(); ++i)
        positions[i] = state.range(0) ? VertexC(5e5 + 0.01 * i, 5e6 + 0.02 * i)
                                      : VertexC(5e5 + place(random), 5e6 + place(random));
    std::size_t i = 0;
    double height = 0;
    TriangleC last;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            GetTerrain().DropPoint(positions[++i % positions.size()], height, false, state.range(0) ? &last : nullptr));
}
BENCHMARK(DropOntoTerrain)->ArgName("near the last")->Arg(0)->Arg(1);
} // namespace
