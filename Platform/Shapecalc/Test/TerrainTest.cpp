#include "Shapecalc/Multipoint.h"
#include "Shapecalc/Plane.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/TerrainModel.h"
#include "Shapecalc/Transformation.h"

#include <gtest/gtest.h>
#include <random>

using namespace GMP;

namespace {
// A grid of squares, each of two triangles, with heights x + 2y; the middle square is a hole.
TerrainModelC MakeTerrain(unsigned size, double scale = 1)
{
    Point3DCollectionC nodes;
    std::vector<std::array<std::uint32_t, 3>> triangles;
    for (unsigned y = 0; y <= size; ++y) {
        for (unsigned x = 0; x <= size; ++x)
            nodes.emplace_back(x * scale, y * scale, (x + 2 * y) * scale);
    }
    for (unsigned y = 0; y < size; ++y) {
        for (unsigned x = 0; x < size; ++x) {
            const unsigned a = y * (size + 1) + x, b = a + 1, c = a + size + 1, d = c + 1;
            if (x == size / 2 && y == size / 2)
                continue;
            triangles.push_back({a, b, d});
            triangles.push_back({a, c, d}); // clockwise
        }
    }
    TerrainModelC model;
    EXPECT_EQ(model.SetTriangles(nodes, triangles), 0);
    return model;
}
} // namespace

TEST(Plane, MeasuresDistances)
{
    PlaneC plane;
    ASSERT_EQ(plane.Create(Point3DC(0, 0, 0), VectorC(0, 6, 8)), 0);
    double distance = 0;
    Point3DC foot;
    const Point3DC point(3, 4, 5);
    ASSERT_EQ(plane.GetClosestDistance(point, distance, GeometryC::DIM_SPACE), 0);
    EXPECT_NEAR(distance, 6.4, 1e-12);
    ASSERT_EQ(plane.GetClosestDistance(point, distance, GeometryC::DIM_HEIGHT), 0);
    EXPECT_NEAR(distance, 8, 1e-12);
    ASSERT_EQ(plane.ProjectPointToPlane(point, foot), 0);
    EXPECT_NEAR(foot.GetY(), 0.16, 1e-12);
    EXPECT_NEAR(foot.GetZ(), -0.12, 1e-12);
    EXPECT_EQ(plane.Create(point, VectorC()), E_DEGENERATE);

    Point3DC moved = foot;
    const RotationC turn(0.3, 0.2, 0.1);
    ASSERT_EQ(moved.Rotate(turn), 0);
    ASSERT_EQ(plane.Rotate(turn), 0);
    ASSERT_EQ(plane.GetClosestDistance(moved, distance, GeometryC::DIM_SPACE), 0);
    EXPECT_NEAR(distance, 0, 1e-12);
}

TEST(Triangle, KnowsHeightAndSlope)
{
    TerrainModelC model;
    ASSERT_EQ(model.SetTriangles({{0, 0, 10}, {10, 0, 11}, {0, 10, 12}}, {{0, 1, 2}}), 0);
    double height = 0;
    TriangleC triangle;
    ASSERT_EQ(model.DropPoint(VertexC(2, 3), height, false, &triangle), 0);
    EXPECT_NEAR(height, 10.8, 1e-12);
    VectorC normal;
    ASSERT_EQ(triangle.QueryNormal(normal), 0);
    EXPECT_NEAR(normal.GetX(), -0.0975900, 1e-7);
    EXPECT_NEAR(normal.GetZ(), 0.9759000, 1e-7);
    EXPECT_NEAR(normal.GetAzimuth(), 3.6052402626, 1e-10);
    EXPECT_NEAR(normal.GetInclination(), 0.2199879774, 1e-10);
    EXPECT_EQ(model.DropPoint(VertexC(8, 8), height, true), E_NO_RESULT);
    ASSERT_EQ(triangle.DropPoint(VertexC(20, 0), height, true), 0);
    EXPECT_NEAR(height, 12, 1e-12);
    EXPECT_EQ(model.SetTriangles({{0, 0, 0}, {1, 0, 0}}, {{0, 1, 2}}), E_DEGENERATE);
    EXPECT_EQ(model.GetTriangleCount(), 1u);
}

TEST(Terrain, AnswersHeightsEverywhereButInHoles)
{
    const TerrainModelC model = MakeTerrain(21, 0.7);
    std::mt19937 random(3);
    std::uniform_real_distribution<double> anywhere(0, 21 * 0.7);
    const auto inHole = [](double v) { return v > 10 * 0.7 && v < 11 * 0.7; };
    for (int i = 0; i < 2000; ++i) {
        const double x = anywhere(random), y = i % 5 == 0 ? (i % 22) * 0.7 : anywhere(random);
        double height = 0;
        const ResultT result = model.DropPoint(VertexC(x, y), height);
        ASSERT_EQ(result, inHole(x) && inHole(y) ? E_NO_RESULT : 0) << x << " " << y;
        if (result == 0) {
            ASSERT_NEAR(height, x + 2 * y, 1e-9);
        }
    }
}

TEST(Terrain, LeadsFromTriangleToTriangle)
{
    TerrainModelC model = MakeTerrain(5);
    ASSERT_EQ(model.BuildTriangleTopology(), 0);
    model = *LoadGeometry(SaveGeometry(model)).Cast<TerrainModelC>();
    ASSERT_TRUE(model.HasTriangleTopology());
    TriangleC triangle, next;
    ASSERT_EQ(model.GetTriangleByPos(VertexC(0.6, 0.5), triangle), 0);
    std::array<TriangleEdgeC, 3> edges;
    ASSERT_EQ(triangle.GetEdges(edges), 0);
    int neighbours = 0;
    for (const TriangleEdgeC& edge : edges) {
        if (edge.GetLeftTriangle(next) != 0)
            continue;
        ++neighbours;
        const double x = (edge.GetFromPoint().GetX() + edge.GetToPoint().GetX()) / 2;
        const double y = (edge.GetFromPoint().GetY() + edge.GetToPoint().GetY()) / 2;
        const VectorC way(edge.GetFromPoint(), edge.GetToPoint());
        EXPECT_TRUE(next.Contains(VertexC(x - way.GetY() * 0.1, y + way.GetX() * 0.1)));
    }
    EXPECT_EQ(neighbours, 2);
    EXPECT_EQ(model.GetTriangleByPos(VertexC(4.5, 4.6), triangle, false), E_NO_RESULT);

    Area2DC boundary;
    ASSERT_EQ(model.GetBoundary(boundary), 0);
    EXPECT_EQ(boundary.GetPathCount(), 2u);
    EXPECT_DOUBLE_EQ(boundary.GetArea(), 24);
    model.SetEmpty();
    EXPECT_TRUE(triangle.Contains(VertexC(0.6, 0.5))); // outlives its model

    ASSERT_EQ(
        model.SetTriangles({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 2, 0}}, {{0, 1, 2}, {0, 1, 3}, {0, 1, 4}}),
        0);
    EXPECT_EQ(model.BuildTriangleTopology(), E_DEGENERATE);
}

TEST(Multipoint, KeepsItsFlagsInStorage)
{
    MultipointC points;
    points.AddPoint(Point3DC(1, 2, 3));
    points.AddPoint(Point3DC(4, 5), false);
    points.RemovePoint(7);
    const auto loaded = LoadGeometry(SaveGeometry(points)).Cast<MultipointC>();
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->GetPointCount(), 2u);
    EXPECT_EQ(loaded->GetEnabledPointCount(), 1u);
    EXPECT_FALSE(loaded->IsEnabled(1));
}
