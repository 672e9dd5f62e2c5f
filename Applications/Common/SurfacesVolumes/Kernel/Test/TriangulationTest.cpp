#include "Applications/Common/SurfacesVolumes/Kernel/Test/Qdelaunay.h"

#include <gmock/gmock.h>

namespace {
using namespace TRI;
using PointsT = std::vector<NodeC>;
using std::numbers::pi;

std::vector<int> First(int count)
{
    std::vector<int> indexes(count);
    std::iota(indexes.begin(), indexes.end(), 0);
    return indexes;
}

std::set<TriangleT> AsSet(std::vector<TriangleT> triangles)
{
    for (auto& triangle : triangles)
        std::ranges::sort(triangle);
    return {triangles.begin(), triangles.end()};
}

// About the origin, then to where a map projection would have them
PointsT TurnAndMove(PointsT points, double angle)
{
    for (auto& [x, y, z] : points)
        std::tie(x, y) = std::pair(500000 + x * std::cos(angle) - y * std::sin(angle),
                                   5400000 + x * std::sin(angle) + y * std::cos(angle));
    return points;
}

double GetPolygonArea(const PointsT& points, const std::vector<int>& polygon)
{
    double area = 0;
    for (int from = polygon.back(); const int to : polygon) {
        area += (points[from].x - points[to].x) * (points[from].y + points[to].y) / 2;
        from = to;
    }
    return std::abs(area);
}

TEST(Triangulation, GivesTheVolumesOfClosedFormulas)
{
    const auto plane = [](double x, double y, double over = 0) { return NodeC{x, y, 5 + 0.1 * x + 0.2 * y + over}; };
    const struct {
        const char* name;
        PointsT points;
        int corners;
        double area, aboveZero, stockpile;
    } cases[] = {
        {"prism", {{0, 0, 5}, {20, 0, 5}, {20, 10, 5}, {0, 10, 5}, {7, 3, 5}}, 4, 200, 1000, 0},
        {"pyramid", {{0, 0, 1}, {10, 0, 1}, {10, 10, 1}, {0, 10, 1}, {5, 5, 7}}, 0, 100, 300, 200},
        {"frustum",
         {{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}, {5, 5, 3}, {15, 5, 3}, {15, 15, 3}, {5, 15, 3}},
         4,
         400,
         700,
         700},
        // 200 m² about (10, 5) and 100 m² about (5, 15); a tower in the notch does not count.
        {"tilted L",
         {plane(0, 0), plane(20, 0), plane(20, 10), plane(10, 10), plane(10, 20), plane(0, 20), plane(14, 14, 50)},
         6,
         300,
         200 * 7 + 100 * 8.5,
         0},
        {"heap on a slope", {plane(0, 0), plane(0, 10), plane(10, 10), plane(10, 0), plane(5, 5, 6)}, 4, 100, 850, 200},
        {"pit", {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {5, 5, -3}}, 4, 100, -100, -100}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const TriangulationC surface(TurnAndMove(c.points, pi / 2), First(c.corners));
        EXPECT_NEAR(surface.GetStatistics().m_dArea2D, c.area, 1e-6);
        EXPECT_NEAR(surface.GetStatistics().m_dVolume, c.aboveZero, 1e-5);
        EXPECT_NEAR(surface.GetVolumeToBoundaryBase(), c.stockpile, 1e-5);
    }
}

TEST(Triangulation, SplitsAVolumeAtAnyHeight)
{
    const TriangulationC pyramid(PointsT{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {5, 5, 6}});
    for (const double height : {-1.0, 0.0, 1.5, 3.0, 6.0, 7.0}) {
        const double above = height < 0 ? 200 - 100 * height : 200 * std::pow(std::max(1 - height / 6, 0.0), 3);
        EXPECT_NEAR(pyramid.GetCutFill(height).above, above, 1e-9) << height;
        EXPECT_NEAR(pyramid.GetCutFill(height).below, 200 - 100 * height - above, 1e-9) << height;
    }

    // The plane z = x, with nodes exactly at the height 4: two wedges
    const TriangulationC ramp(PointsT{{0, 0, 0}, {10, 0, 10}, {10, 10, 10}, {0, 10, 0}, {4, 3, 4}, {4, 10, 4}});
    EXPECT_NEAR(ramp.GetCutFill(4).above, 180, 1e-9);
    EXPECT_NEAR(ramp.GetCutFill(4).below, -80, 1e-9);
}

TEST(Triangulation, MeasuresWhatLiesWithinTheBoundary)
{
    const TriangulationC surface(PointsT{{0, 0, 0}, {2, 0, 0}, {0, 2.00004, 2}, {9, 9, 9}, {2.00003, 0, 7}}, First(3));
    const auto s = surface.GetStatistics();
    const double root2 = std::numbers::sqrt2;
    EXPECT_THAT(
        (std::array{s.m_dArea2D, s.m_dArea3D, s.m_dPerimeter2D, s.m_dPerimeter3D, s.m_dMaxSide2D, s.m_dMaxSide3D,
                    s.m_dMaxX, s.m_dMaxY, s.m_dMinZ, s.m_dMaxZ, s.m_dVolume}),
        testing::Pointwise(testing::DoubleNear(1e-9), {2.0, 2 * root2, 4 + 2 * root2, 2 + 2 * root2 + std::sqrt(12),
                                                       2 * root2, std::sqrt(12), 2.0, 2.0, 0.0, 2.0, 4.0 / 3}));
    EXPECT_EQ(surface.GetNumberOfNodes(), 3u);
    EXPECT_EQ(surface.GetNumberOutside(), 1u);
    EXPECT_EQ(surface.GetNumberOfDuplicates(), 1u);
}

TEST(Triangulation, HasTheTrianglesOfQdelaunay)
{
    for (const std::size_t count : {4, 7, 50, 3000}) {
        const auto points = MakeRandomPoints(count, 1000, count);
        const QdelaunayC reference(points);
        ASSERT_TRUE(reference.Run());
        EXPECT_EQ(AsSet(TriangulationC(points).GetTriangles()), AsSet(reference.GetTriangles())) << count;
    }
}

TEST(Triangulation, DoesNotDependOnWhereNorthIs)
{
    for (int turn = 0; turn < 16; ++turn) {
        const TriangulationC kite(TurnAndMove({{0, -10, 0}, {-1, 0, 3}, {0, 10, 0}, {1, 0, 3}}, turn * pi / 8));
        EXPECT_EQ(AsSet(kite.GetTriangles()), (std::set<TriangleT>{{0, 1, 3}, {1, 2, 3}})) << turn;
    }
}

TEST(Triangulation, FillsAnySimpleBoundary)
{
    for (unsigned seed = 0; seed < 60; ++seed) {
        SCOPED_TRACE(seed);
        const auto points = MakeRandomPoints(300, 100, seed);
        const auto places = ToPlaces(points);

        // A tour that is untangled until it crosses itself no more
        auto tour = First(3 + seed);
        for (bool isTangled = true; std::exchange(isTangled, false);) {
            for (std::size_t i = 1; i < tour.size(); ++i) {
                for (std::size_t k = i + 1; k < tour.size(); ++k) {
                    if (!SegmentsCross(places[tour[i - 1]], places[tour[i]], places[tour[k]],
                                       places[tour[(k + 1) % tour.size()]]))
                        continue;
                    std::reverse(tour.begin() + i, tour.begin() + k + 1);
                    isTangled = true;
                }
            }
        }
        const TriangulationC surface(points, tour);
        const auto& outline = surface.GetBoundaryNodes();
        EXPECT_NEAR(surface.GetStatistics().m_dArea2D, GetPolygonArea(points, tour),
                    outline == tour ? 1e-7 : GRID * surface.GetStatistics().m_dPerimeter2D);
        std::multiset<std::pair<int, int>> edges;
        for (const auto& [a, b, c] : surface.GetTriangles()) {
            EXPECT_EQ(Orientation(places[a], places[b], places[c]), 1);
            edges.insert({std::minmax(a, b), std::minmax(b, c), std::minmax(a, c)});
        }
        for (int from = outline.back(); const int to : outline)
            EXPECT_EQ(edges.count(std::minmax<int>(std::exchange(from, to), to)), 1u);

        std::ranges::reverse(tour);
        EXPECT_EQ(AsSet(TriangulationC(points, tour).GetTriangles()), AsSet(surface.GetTriangles()));
    }
}

TEST(Triangulation, KeepsEveryPointOfATurnedGrid)
{
    PointsT grid;
    for (int i = 0; i < 36; ++i)
        grid.push_back({i % 6 * 5.0, i / 6 * 5.0, 10.0 + i % 6 + i / 6 % 2});
    const struct {
        std::vector<int> boundary;
        double area;
        std::size_t outside;
    } cases[] = {{{}, 625, 0}, {{0, 5, 35, 30}, 625, 0}, {{0, 30, 32, 14, 17, 5}, 400, 9}, {{0, 5, 35}, 312.5, 15}};
    for (int turn = 0; turn < 400; ++turn) {
        for (const auto& c : cases) {
            SCOPED_TRACE(testing::Message() << turn << " gon, area " << c.area);
            const TriangulationC surface(TurnAndMove(grid, turn * pi / 200), c.boundary);
            const auto statistics = surface.GetStatistics();
            ASSERT_EQ(surface.GetNumberOutside(), c.outside);
            ASSERT_NEAR(statistics.m_dArea2D, c.area, 100 * GRID);
            ASSERT_NEAR(statistics.m_dMaxSide2D, std::sqrt(50), 2 * GRID); // no slivers along the edge
            ASSERT_LT(std::abs(surface.GetVolumeToBoundaryBase()), c.area);
        }
    }
}

// Expected: by exact fractions, from the triangles with empty circles of the points as they are here
TEST(Triangulation, MissesNoPointOfASkewSideWithThreeDecimals)
{
    const PointsT heap{{0, 0, 0},   {30, 0, 0},      {30, 12, 0},  {14, 12, 0},       {14, 25, 0}, {0, 25, 0},
                       {4, 0, 0},   {11, 0, 0},      {17, 0, 0},   {25, 0, 0},        {30, 5, 0},  {25, 12, 0},
                       {19, 12, 0}, {14, 16, 0},     {14, 21, 0},  {9, 25, 0},        {4, 25, 0},  {0, 20, 0},
                       {0, 13, 0},  {0, 6, 0},       {6, 5, 2.5},  {13, 6, 3.25},     {21, 5, 2},  {25.5, 7, 1.5},
                       {7, 12, 3},  {8, 18.5, 2.25}, {4.5, 21, 1}, {10.5, 21.5, 1.25}};
    constexpr double FOOT = 0.3048;
    for (const double unit : {1.0, FOOT}) {
        for (int turn = 0; turn < 400; ++turn) {
            SCOPED_TRACE(testing::Message() << turn << " gon, unit " << unit);
            auto points = TurnAndMove(heap, turn * pi / 200);
            for (auto& [x, y, z] : points)
                std::tie(x, y) =
                    std::pair(std::round(x / unit * 1000) * unit / 1000, std::round(y / unit * 1000) * unit / 1000);
            const TriangulationC surface(points, First(6));
            ASSERT_EQ(surface.GetNumberOutside(), 0u);
            ASSERT_EQ(surface.GetTriangles().size(), 34u);
            ASSERT_NEAR(surface.GetVolumeToBoundaryBase(), 1858 / 3., 0.03);
            ASSERT_NEAR(surface.GetStatistics().m_dArea2D, 542, 0.03);
            ASSERT_NEAR(surface.GetStatistics().m_dPerimeter2D, 110, 0.003);
        }
    }
}

TEST(Triangulation, LeadsItsBoundaryThroughPointsWithinAMillimetre)
{
    const struct {
        const char* name;
        PointsT beside;
        std::vector<int> outline;
    } cases[] = {{"inside and outside", {{7, 0.0005, 0}, {3, -0.0005, 0}, {10.001, 5, 0}}, {0, 5, 4, 1, 6, 2, 3}},
                 {"above each other", {{5, 0.001, 3}, {5.001, -0.0005, 0}, {5, -0.0002, 3}}, {0, 5, 1, 2, 3}},
                 {"above a corner", {{0.0004, 0.0006, 3}, {9.998, 0.001, 3}}, {0, 1, 2, 3}},
                 {"too far", {{5, -0.002, 0}, {5, 0.002, 0}, {-0.0015, -0.0015, 0}}, {0, 1, 2, 3}}};
    for (const auto& c : cases) {
        PointsT points{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};
        points.insert(points.end(), c.beside.begin(), c.beside.end());
        EXPECT_EQ(TriangulationC(points, First(4)).GetBoundaryNodes(), c.outline) << c.name;
    }

    // Led through the two points at its southern side, this boundary would cross itself.
    const PointsT narrow{{0, 0, 0},  {10, 0, 0},     {10, 10, 0},   {5, 0.0005, 0},
                         {0, 10, 0}, {4, 0.0013, 0}, {6, 0.0013, 0}};
    EXPECT_EQ(TriangulationC(narrow, First(5)).GetBoundaryNodes(), First(5));
}

TEST(Triangulation, KeepsUprightWalls)
{
    PointsT box{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {5, 0, 0}, {10, 5, 0}, {5, 10, 0}, {0, 5, 0}};
    for (int foot = 0; foot < 8; ++foot)
        box.push_back({5 + 0.9996 * (box[foot].x - 5), 5 + 0.9996 * (box[foot].y - 5), 3});
    for (int turn = 0; turn < 400; ++turn) {
        auto points = TurnAndMove(box, turn * pi / 200);
        for (auto& [x, y, z] : points)
            std::tie(x, y) = std::pair(std::round(x * 1000) / 1000, std::round(y * 1000) / 1000);
        for (const auto& boundary : {First(0), First(4), {0, 4, 1, 5, 2, 6, 3, 7}})
            ASSERT_NEAR(TriangulationC(points, boundary).GetVolumeToBoundaryBase(), 300, 0.3) << turn;
    }
}

TEST(Triangulation, RefusesWhatIsNoSurface)
{
    const PointsT square{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {5, 0, 0}, {5, 5, 0}, {5, 5, 1}};
    const struct {
        const char* name;
        PointsT points;
        std::vector<int> boundary;
        int code;
    } cases[] = {{"no points", {}, {}, 20009},
                 {"two places", {{0, 0, 0}, {1, 1, 0}, {1, 1, 5}}, {}, 20009},
                 {"a line", TurnAndMove({{0, 0, 0}, {7, 0, 0}, {13, 0, 0}, {30, 0, 0}}, 0.3), {}, 20009},
                 {"no height", {{0, 0, 0}, {1, 0, 0}, {0, 1, NAN}}, {}, 20010},
                 {"short boundary", square, {0, 1}, 20002},
                 {"neighbours at one place", square, {0, 1, 5, 6}, 20002},
                 {"crossing", {square.begin(), square.begin() + 4}, {0, 2, 1, 3}, 20000},
                 {"crossing in a node", square, {0, 2, 1, 3}, 20000},
                 {"corner on a side", square, {0, 1, 2, 4, 3}, 20000},
                 {"corner on a corner", square, {0, 1, 5, 2, 3, 6}, 20000},
                 {"no area", square, {0, 4, 1}, 20000}};
    for (const auto& c : cases) {
        try {
            TriangulationC(c.points, c.boundary);
            ADD_FAILURE() << c.name;
        } catch (const TriangulationErrorC& error) {
            EXPECT_EQ(error.code, c.code) << c.name;
        }
    }
}

TEST(Triangulation, WritesAFaceForEachTriangle)
{
    std::ostringstream file;
    WriteDxf(TriangulationC(PointsT{{0, 0, 0}, {10, 0, -0.0001}, {10, 10, 0}, {0, 10, 0}}), file, 0.3048);
    EXPECT_EQ(std::ranges::count(file.str(), '\n'), 96);
    EXPECT_THAT(file.str(), testing::HasSubstr("  9\n$INSUNITS\n 70\n2\n"));
    EXPECT_THAT(file.str(), testing::HasSubstr("  2\nENTITIES\n  0\n3DFACE\n  8\nTriangulation\n"
                                               " 10\n32.808399\n 20\n0.000000\n 30\n-0.000328\n"
                                               " 11\n0.000000\n 21\n32.808399\n 31\n0.000000\n"
                                               " 12\n0.000000\n 22\n0.000000\n 32\n0.000000\n"
                                               " 13\n0.000000\n 23\n0.000000\n 33\n0.000000\n  0\n3DFACE\n"));
}
} // namespace
