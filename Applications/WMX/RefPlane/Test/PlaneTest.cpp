#include "Applications/WMX/RefPlane/Plane.h"

#include "Applications/WMX/RefPlane/ScanGrid.h"
#include "Shapecalc/Point3D.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {
using namespace REP;
using namespace std::chrono_literals;

constexpr double GON = std::numbers::pi / 200;
constexpr double TENTH_MM = 0.0001;
constexpr VecT SITE{500000, 5400000, 400};

void ExpectAt(const VecT& found, const VecT& expected)
{
    EXPECT_NEAR(found.x, expected.x, TENTH_MM);
    EXPECT_NEAR(found.y, expected.y, TENTH_MM);
    EXPECT_NEAR(found.z, expected.z, TENTH_MM);
}

// To the right, ahead and up for who looks in that direction
VecT Seen(double azimuthGon, double zenithGon, const VecT& place)
{
    const double a = azimuthGon * GON, z = zenithGon * GON;
    const VecT ahead{std::sin(a) * std::sin(z), std::cos(a) * std::sin(z), std::cos(z)};
    const VecT right{std::cos(a), -std::sin(a), 0};
    return SITE + right * place.x + ahead * place.y + right.Cross(ahead) * place.z;
}

// Rises by 1 in 2 to the north, through the origin; seen from above
REP_PlaneC Ramp()
{
    auto plane = REP_PlaneC::Create(std::vector<VecT>{{0, 0, 0}, {4, 0, 0}, {0, 4, 2}}).value();
    plane.SetBackside({0, 0, 5});
    plane.SetPlaneCoordSysOrigin({}, 0, 0);
    return plane;
}
} // namespace

// The expected values are those of a singular value decomposition, turned by two elementary rotations.
TEST(Plane, AgreesWithAnIndependentFitWhicheverWayItFaces)
{
    const struct {
        const char* name;
        double azimuth, zenith;
        bool isRough; // else it faces exactly that way
        VecT coords;
        std::optional<double> heightDiff;
        double standard, largest;
    } cases[] = {
        {"north", 0, 100, false, {17.00000, -0.25000, 22.50000}, {}, 0.00400, 0.00400},
        {"east", 100, 100, false, {17.00000, -0.25000, 22.50000}, {}, 0.00400, 0.00400},
        {"south", 200, 100, false, {17.00000, -0.25000, 22.50000}, {}, 0.00400, 0.00400},
        {"west", 300, 100, false, {17.00000, -0.25000, 22.50000}, {}, 0.00400, 0.00400},
        {"askew", 137, 100, true, {16.99990, -0.25166, 22.50011}, {}, 0.00584, 0.00965},
        {"slope", 260, 160, true, {17.00119, -0.25166, 22.49651}, 0.31117, 0.00584, 0.00965},
        {"overhang", 40, 75, true, {16.99952, -0.25166, 22.50120}, -0.65690, 0.00584, 0.00965},
        {"floor", 70, 200, true, {15.40551, -0.25166, 14.89807}, 0.25166, 0.00584, 0.00965},
        {"floor with a fall", 330, 199.4, true, {10.95012, -0.25166, 27.37201}, 0.25167, 0.00584, 0.00965},
        {"ceiling", 150, 0, true, {3.28247, -0.25166, 23.18183}, -0.25166, 0.00584, 0.00965},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto at = [&](const VecT& place) { return Seen(c.azimuth, c.zenith, place); };
        std::vector points{at({-4, 0.004, -1}), at({4, -0.004, -1}), at({4, 0.004, 2}), at({-4, -0.004, 2})};
        if (c.isRough)
            points.insert(points.end(), {at({1, 0.011, 0.5}), at({-2.5, -0.006, 1.2})});
        auto plane = REP_PlaneC::Create(points).value();
        ASSERT_TRUE(plane.SetBackside(at({0, -10, 0})));
        plane.SetPlaneCoordSysOrigin(points[0], 10, 20);

        const VecT probe = at({3, -0.25, 1.5});
        ExpectAt(plane.Convert2PlaneCoords(probe), c.coords);
        ExpectAt(plane.Convert2InstrumentCoords(c.coords), probe);
        EXPECT_NEAR(plane.GetDistance(probe), c.coords.y, TENTH_MM);
        EXPECT_NEAR(plane.GetHeightDiff(probe).value_or(99), c.heightDiff.value_or(99), TENTH_MM);
        EXPECT_NEAR(CalcDeviations(plane, points).value().standard, c.standard, TENTH_MM / 10);
        EXPECT_NEAR(std::abs(CalcDeviations(plane, points).value().largest), c.largest, TENTH_MM / 10);

        GMP::Point3DC seen(probe.x, probe.y, probe.z);
        plane.GetMapViewTrafo().Transform(1, &seen, &seen);
        ExpectAt({seen.GetX(), seen.GetY(), seen.GetZ()}, {c.coords.x, c.coords.z, -c.coords.y});
    }
}

TEST(Plane, NeedsPointsThatSpreadBeyondALine)
{
    const struct {
        std::vector<VecT> points;
        bool isPlane;
    } cases[] = {{{{1, 1, 1}}, false},
                 {{{1, 1, 0}, {1, 1, 5}}, false},
                 {{{1, 1, 0}, {1.001, 1, 5}}, true},
                 {{{1, 1, 0}, {1, 1, 0}, {4, 2, 1}}, false},
                 {{{0.1, 0.2, 0.3}, {10.4, 20.9, 3.4}, {31, 62.3, 9.6}, {20.7, 41.6, 6.5}}, false},
                 {{{0, 0, 0}, {50, 50, 0.0001}, {100, 100, 0}}, false},
                 {{{0, 0, 0}, {50, 50, 0.001}, {100, 100, 0}}, true},
                 {{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {3, 1, 0}}, true}};
    for (auto c : cases) {
        for (VecT& point : c.points)
            point = point + SITE;
        EXPECT_EQ(REP_PlaneC::Create(c.points).has_value(), c.isPlane) << c.points.size() << " " << c.points.back().z;
    }
}

TEST(Plane, TwoPointsGiveAVerticalOneWhoseSideNeedsAPointOffIt)
{
    const std::vector<VecT> points{{0, 0, 0}, {3, 4, 7}};
    auto plane = REP_PlaneC::Create(points).value();
    EXPECT_FALSE(plane.SetBackside({6, 8, -2}));
    ASSERT_TRUE(plane.SetBackside({4, -3, 0}));
    EXPECT_NEAR(plane.GetDistance({-4, 3, 99}), 5, 1e-9);
    EXPECT_FALSE(CalcDeviations(plane, points));
}

TEST(Plane, FloorIsSeenFromAboveByWhoStandsOnIt)
{
    for (const double mark : {-0.003, 0.0, 0.003}) {
        auto floor = REP_PlaneC::Create(std::vector<VecT>{{0, 0, 0}, {4, 0, 0}, {0, 4, 0}}).value();
        ASSERT_TRUE(floor.SetBackside({1, 1, mark}));
        EXPECT_NEAR(floor.GetDistance({2, 2, 1}), -1, 1e-9) << mark;
    }
}

TEST(Plane, IsHorizontalOrVerticalWithinOneDegree)
{
    for (const auto& [degrees, isHorizontal, isVertical] : {std::tuple(0.9, true, false),
                                                            {1.1, false, false},
                                                            {88.9, false, false},
                                                            {89.1, false, true},
                                                            {90.9, false, true},
                                                            {91.1, false, false},
                                                            {179.5, true, false}})
    {
        const auto at = [zenith = degrees / 0.9](const VecT& place) { return Seen(30, zenith, place); };
        const auto plane = REP_PlaneC::Create(std::vector{at({0, 0, 0}), at({5, 0, 0}), at({0, 0, 5})}).value();
        EXPECT_EQ(plane.IsHorizontal(), isHorizontal) << degrees;
        EXPECT_EQ(plane.GetHeightDiff(SITE).has_value(), !isVertical) << degrees;
    }
}

TEST(Plane, OffsetMovesThePlaneButNotItsCoordinates)
{
    auto plane = Ramp();
    plane.SetOffset(-2 / std::sqrt(5)); // 1 m up
    EXPECT_NEAR(plane.GetHeightDiff({1, 2, 2.5}).value(), 0.5, 1e-9);
    EXPECT_NEAR(plane.GetDistance({1, 2, 2}), 0, 1e-9);
    ExpectAt(plane.Convert2PlaneCoords({1, 2, 1}), {1, 0, std::sqrt(5)});
    ExpectAt(plane.Intersection({0, 0, 3}, 0, 100 * GON).value(), {0, 4, 3});
}

TEST(Plane, IsNotMetByASightAlongItOrAwayFromIt)
{
    EXPECT_FALSE(Ramp().Intersection({0, 0, 3}, 100 * GON, 100 * GON));
    EXPECT_FALSE(Ramp().Intersection({0, 0, 3}, 200 * GON, 100 * GON));
}

TEST(ScanGrid, RunsToAndFroFromTheFirstCorner)
{
    const ScanGridT grid{{5, 0.2, 3}, {3.9, 0.2, 2.4}, 0.5, 0.6};
    const VecT expected[] = {{5, 0.2, 3}, {4.5, 0.2, 3}, {4, 0.2, 3}, {4, 0.2, 2.4}, {4.5, 0.2, 2.4}, {5, 0.2, 2.4}};
    ASSERT_EQ(grid.GetNoOfGridPoints(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i)
        ExpectAt(grid.GetPoint(i), expected[i]);
}

TEST(ScanGrid, CountsTheColumnOnTheCornerAndBeyond32Bits)
{
    EXPECT_EQ((ScanGridT{{}, {0.3, 0, 0.299}, 0.1, 0.1}.GetNoOfGridPoints()), 4U * 3U);
    EXPECT_EQ((ScanGridT{{}, {100, 0, -100}, 0.001, 0.001}.GetNoOfGridPoints()), 10000200001ULL);
}

TEST(ScanClock, LeavesPausesOut)
{
    const ScanClockC::TimeT start;
    ScanClockC clock;
    clock.OnPoint(1, 11, start + 5s);
    EXPECT_FALSE(clock.GetRemaining(start + 6s));
    clock.OnPoint(2, 11, start + 8s);
    clock.Pause(start + 9s);
    EXPECT_EQ(clock.GetRemaining(start + 100s), 26s);
    clock.Continue(start + 609s);
    clock.OnPoint(3, 11, start + 613s);
    EXPECT_EQ(clock.GetRemaining(start + 613s), 32s);
    EXPECT_EQ(clock.GetRemaining(start + 700s), 0s);
}
