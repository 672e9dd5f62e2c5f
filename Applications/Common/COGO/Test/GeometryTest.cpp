#include "Applications/Common/COGO/Geometry/Intersections.h"
#include "Applications/Common/COGO/Geometry/Segments.h"
#include "Applications/Common/COGO/Test/TestGeometry.h"

#include <random>

namespace COG {
namespace {
TEST(Inverse, HasItsBearingAndQuadrantAllAround)
{
    const std::tuple<double, double, double, const wchar_t*> cases[] = {
        {0, 50, 0, L"NE"},           {30, 40, 40.96655, L"NE"},    {50, 0, 100, L"SE"},
        {30, -40, 159.03345, L"SE"}, {-30, -40, 240.96655, L"SW"}, {0, -50, 200, L"SW"},
        {-30, 40, 359.03345, L"NW"}, {-50, 0, 300, L"NW"}};
    for (const auto& [east, north, gon, quadrant] : cases) {
        const auto inverse = CalcInverse(At(0, 0, 100), At(east, north, 95), GRID);
        EXPECT_NEAR(inverse.bearing, gon * GON, MGON);
        EXPECT_EQ(DetermineQuadrant(inverse.bearing), quadrant);
        EXPECT_NEAR(inverse.horizDist, 50, MM);
        EXPECT_NEAR(inverse.slopeDist, 50.24938, MM);
        EXPECT_NEAR(inverse.grade, -6.34510 * GON, MGON);
        EXPECT_EQ(std::tuple(inverse.diffEasting, inverse.diffNorthing, inverse.diffHeight),
                  std::tuple(east, north, -5));
    }
}

TEST(Inverse, GivesWhatItsPointsAllow)
{
    const auto level = [](double height, long kind = 2) { return PositionC({4, 1, kind}, {0, 0, height}); };
    const auto flat = CalcInverse(At(0, 0, 100), At(3, 4), GRID);
    EXPECT_TRUE(flat.HasBearing() && !flat.hasHeight);
    const auto above = CalcInverse(At(0, 0, 100), At(0, 0, 103), GRID);
    EXPECT_TRUE(above.isSamePlace && !above.HasBearing() && above.HasSlope());
    EXPECT_EQ(above.slopeDist, 3);
    const auto heights = CalcInverse(level(100), At(3, 4, 98), GRID);
    EXPECT_TRUE(!heights.hasPosition && heights.hasHeight && heights.diffHeight == -2);
    EXPECT_EQ(FaultOf([&] { CalcInverse(At(0, 0), level(100), GRID); }), FaultT::Failed);
    EXPECT_EQ(FaultOf([&] { CalcInverse(level(1, 1), level(100), GRID); }), FaultT::Failed);
}

TEST(Traverse, SetsOffToTheRight)
{
    EXPECT_TRUE(IsAt(CalcTraverse(At(0, 0, 50), 359.03345 * GON, 50, 5), -26, 43, 50));
    EXPECT_TRUE(IsAt(CalcTraverse(At(0, 0), 100 * GON, 0, -3), 0, 3));
}

TEST(Line, ProjectsAndSetsOffOnBothSidesAndBeyondBothEnds)
{
    struct CaseT {
        double east, north, along, offset, baseEast, baseNorth, bearing;
    };
    const auto line = LineByPoints(At(0, 0, 100), At(80, 60, 105), GRID);
    for (const auto& c : {CaseT{20, 90, 70, -60, 56, 42, 359.03345}, CaseT{-2, -14, -10, 10, -8, -6, 159.03345},
                          CaseT{99, 68, 120, 5, 96, 72, 159.03345}})
    {
        const auto foot = Project(line, At(c.east, c.north));
        EXPECT_NEAR(foot.along, c.along, MM);
        EXPECT_NEAR(foot.offset, c.offset, MM);
        EXPECT_NEAR(foot.bearing, c.bearing * GON, MGON);
        EXPECT_TRUE(IsAt(foot.base, c.baseEast, c.baseNorth, 100));
        EXPECT_TRUE(IsAt(SetOff(line, c.along, c.offset).point, c.east, c.north, 100));
    }
    EXPECT_TRUE(IsAt(SetOff(LineByPoints(At(0, 0), At(80, 60, 105), GRID), 50, 0).point, 40, 30));
}

// A quarter of the circle of 50 m about (200, 0), from its west point to its north point (side 1) or south point (-1)
std::vector<ArcT> QuarterArcs(double side)
{
    const auto start = At(150, 0), end = At(200, 50 * side);
    const TangentsT tangents{At(150, -30 * side), At(150, 50 * side), At(170, 50 * side)};
    return {ArcByPoints(start, At(170, 40 * side), end, GRID), ArcByRadius(start, end, 50 * side, GRID),
            ArcByTangents(tangents, ArcSizeT::Radius, 50, GRID),
            ArcByTangents(tangents, ArcSizeT::Length, 25 * pi, GRID),
            ArcByTangents(tangents, ArcSizeT::Chord, 50 * std::numbers::sqrt2, GRID)};
}

TEST(Arc, IsTheSameByEveryMethodInBothSenses)
{
    for (const double side : {1, -1}) {
        for (const auto& arc : QuarterArcs(side)) {
            EXPECT_TRUE(IsAt(arc.centre, 200, 0) && IsAt(arc.start, 150, 0) && IsAt(arc.end, 200, 50 * side));
            EXPECT_NEAR(arc.radius, 50 * side, MM);
            EXPECT_NEAR(arc.length, 78.53982, MM);

            // Beyond the end and outside; before the start and inside
            const auto beyond = Project(arc, At(236, 48 * side));
            EXPECT_NEAR(beyond.along, 110.71487, MM);
            EXPECT_NEAR(beyond.offset, -10 * side, MM);
            EXPECT_NEAR(beyond.bearing, (side > 0 ? 40.96655 : 159.03345) * GON, MGON);
            EXPECT_TRUE(IsAt(beyond.base, 230, 40 * side));
            EXPECT_TRUE(IsAt(SetOff(arc, -32.175055, 5 * side).point, 164, -27 * side));
        }
    }
}

TEST(Arc, ThroughThreePointsMayBeLongerThanHalfACircle)
{
    const auto arc = ArcByPoints(At(150, 0), At(250, 0), At(200, -50), GRID);
    EXPECT_NEAR(arc.length, 75 * pi, MM);
    const auto points = GetSegmentPoints(arc, DivideByNumber(arc.length, 3), false, false);
    ASSERT_EQ(points.size(), 2U);
    EXPECT_TRUE(IsAt(points[0], 200, 50) && IsAt(points[1], 250, 0));
}

TEST(Arc, TakesItsHeightsFromTheGradesOfItsTangents)
{
    const auto arc =
        ArcByTangents({At(150, -50, 98), At(150, 50, 100), At(175, 50, 101)}, ArcSizeT::Length, 25 * pi, GRID);
    const auto points = GetSegmentPoints(arc, DivideByNumber(arc.length, 2), true, true);
    ASSERT_EQ(points.size(), 3U);
    EXPECT_TRUE(IsAt(points[0], 150, 0, 99));
    EXPECT_TRUE(IsAt(points[1], 164.64466, 35.35534, 100.5));
    EXPECT_TRUE(IsAt(points[2], 200, 50, 102));
}

TEST(Arc, RefusesWhatIsNone)
{
    const auto between = [](const PositionC& forward, double size) {
        return FaultOf([&] { ArcByTangents({At(0, 0), At(30, 40), forward}, ArcSizeT::Chord, size, GRID); });
    };
    EXPECT_EQ(between(At(60, 80), 10), FaultT::InLine);
    EXPECT_EQ(between(At(15, 20), 10), FaultT::InLine);
    EXPECT_EQ(between(At(60, 0), 0), FaultT::ZeroDistance);
    EXPECT_EQ(FaultOf([] { ArcByPoints(At(0, 0), At(60, 80), At(30, 40), GRID); }), FaultT::InLine);
    EXPECT_EQ(FaultOf([] { ArcByRadius(At(0, 0), At(60, 80), 49.99, GRID); }), FaultT::RadiusTooSmall);
    EXPECT_EQ(FaultOf([] { SetOff(QuarterArcs(1)[1], -314.16, 0); }), FaultT::BeyondCircumference);
    EXPECT_TRUE(IsAt(SetOff(QuarterArcs(1)[1], 100 * pi, 0).point, 150, 0));
}

TEST(Segments, LeaveARemainderOnlyFromATenthOfAMillimetre)
{
    const std::tuple<double, double, long, double> cases[] = {{100, 30, 4, 10},     {8.4, 1.2, 7, 0},
                                                              {90.00005, 30, 3, 0}, {89.99995, 30, 3, 0},
                                                              {20, 30, 1, 20},      {100, 0.1, 1000, 0}};
    for (const auto& [total, length, number, remainder] : cases) {
        EXPECT_EQ(DivideByLength(total, length).number, number) << total;
        EXPECT_NEAR(DivideByLength(total, length).remainder, remainder, 1e-9) << total;
    }
    EXPECT_EQ(FaultOf([] { DivideByLength(100, 0.0999); }), FaultT::TooManySegments);
    EXPECT_EQ(FaultOf([] { DivideByLength(100, 1e-300); }), FaultT::TooManySegments);
    EXPECT_EQ(FaultOf([] { DivideByLength(100, 0); }), FaultT::ZeroDistance);
}

TEST(Segments, ByAngleFollowACounterClockwiseArc)
{
    const auto arc = QuarterArcs(-1)[1];
    const auto segments = DivideByAngle(arc, 40 * GON);
    EXPECT_NEAR(segments.remainder, 5 * pi, MM);
    const auto points = GetSegmentPoints(arc, segments, false, false);
    ASSERT_EQ(points.size(), 2U);
    EXPECT_TRUE(IsAt(points[0], 159.54915, -29.38926) && IsAt(points[1], 184.54915, -47.55283));
    EXPECT_EQ(DivideByAngle(arc, 150 * GON).number, 1);
    EXPECT_EQ(DivideByAngle(arc, 150 * GON).remainder, 0);
    EXPECT_EQ(FaultOf([&] { DivideByAngle(arc, 0); }), FaultT::NoAngle);
}

TEST(Intersection, OfLinesAndCircles)
{
    const RayT north{At(0, 0, 7), 0, 2}, west{At(50, 30), 300 * GON, -4};
    EXPECT_TRUE(IsAt(IntersectRays(north, west, GRID), 2, 26, 7));
    EXPECT_TRUE(IsAt(IntersectRays(north, {north.start, 100 * GON, -3}, GRID), 2, 3, 7));
    EXPECT_TRUE(IsAt(IntersectLines({At(0, 0), 200 * GON}, west, GRID), 0, 26));

    const auto cuts = Intersect(north, CircleT{At(5, 30), 5}, GRID);
    EXPECT_TRUE(cuts.size() == 2 && IsAt(cuts[0], 2, 26, 7) && IsAt(cuts[1], 2, 34, 7));
    const auto touches = Intersect(north, CircleT{At(5, 30), 3}, GRID);
    EXPECT_TRUE(touches.size() == 1 && IsAt(touches[0], 2, 30, 7));
    const auto both = Intersect(CircleT{At(0, 0), 50}, CircleT{At(0, 80), 50}, GRID);
    EXPECT_TRUE(both.size() == 2 && IsAt(both[0], 30, 40) && IsAt(both[1], -30, 40));
}

TEST(Intersection, RefusesWhatDoesNotMeet)
{
    const auto a = RayThrough(At(0.1, 0.2), At(30.4, 40.6), 0), parallel = RayThrough(At(7.3, 0.9), At(67.9, 81.7), 0);
    EXPECT_EQ(FaultOf([&] { IntersectLines(a, parallel, GRID); }), FaultT::NoIntersection);
    EXPECT_EQ(FaultOf([&] { IntersectRays(a, {At(0, -9), 100 * GON}, GRID); }), FaultT::NoIntersection);
    EXPECT_EQ(FaultOf([] { Intersect(CircleT{At(0, 0), 30}, {At(0, 80), 49}, GRID); }), FaultT::NoIntersection);
    EXPECT_EQ(FaultOf([] { IntersectRays({At(0, 0), 0}, {At(0, 0), 100 * GON}, GRID); }), FaultT::SamePlace);
    EXPECT_EQ(FaultOf([] { RayThrough(At(0, 0), At(0, 0), 0); }), FaultT::SamePlace);
    EXPECT_EQ(FaultOf([] { RayThrough(At(0, 0), At(0.04, 0.04), 0); }), FaultT::TooClose);
}

// Level sights of 50 m and 80 m; curvature less refraction adds 0.17 mm and 0.44 mm.
TEST(Intersection, OfSightsHasThreeHeightRules)
{
    const SightT first{At(0, 0, 100), 0, 100 * GON, 1.5}, second{At(80, 50, 101), 300 * GON, 100 * GON, 1.6, 1.0};
    const std::pair<ComputeHeightT, double> rules[] = {
        {ComputeHeightT::Mean, 101.55030}, {ComputeHeightT::Upper, 101.60044}, {ComputeHeightT::Lower, 101.50017}};
    for (const auto& [rule, height] : rules)
        EXPECT_TRUE(IsAt(Intersect(first, second, rule, GRID).point, 0, 50, height));
    const auto sighted = Intersect(first, second, {}, MAT::DK_GROUND);
    EXPECT_NEAR(sighted.distance1, 50, MM);
    EXPECT_NEAR(sighted.distance2, 80, MM);
    EXPECT_NEAR(sighted.heightDiff, 0.10027, MM);
    EXPECT_TRUE(IsAt(Intersect(first, {At(80, 50), 300 * GON, 100 * GON}, {}, GRID).point, 0, 50));
}

// Up by 50 gon over 190 m of a grid that is smaller than the ground by 300 ppm; curvature less refraction adds 2.5 mm.
TEST(Intersection, OfSightsClimbsOverTheGround)
{
    const auto see = [](const PositionC& station, double azimuth) {
        return SightT{.station = station, .azimuth = azimuth * GON, .zenith = 50 * GON, .scale = 0.9997};
    };
    const auto sighted = Intersect(see(At(0, 0, 0), 0), see(At(190, 190, 0), 300), {}, GRID);
    EXPECT_TRUE(IsAt(sighted.point, 0, 190, 190.05948));
}

class Utm : public testing::Test {
protected:
    Utm() { UseUtm32(); }
    ~Utm() override { CVT::SetActiveTransformationSet({}); }
};

TEST_F(Utm, LengthsAreScaledOnce)
{
    const auto start = At(0, 0, 500), end = At(600, 800, 500);
    for (const auto& [kind, length] : {std::pair(MAT::DK_ELLIPSOID, 1000.276328), {MAT::DK_GROUND, 1000.354758}}) {
        EXPECT_NEAR(CalcInverse(start, end, kind).horizDist, length, MM);
        EXPECT_TRUE(IsAt(CalcTraverse(start, std::atan2(3, 4), length, 0, kind), 600, 800, 500));

        // The scale grows to the east, so half of the length ends 0.2 mm before the middle on the grid.
        const auto middle = SetOff(LineByPoints(start, end, kind), length / 2, length / 100).point;
        EXPECT_NEAR(middle.GetEast() - 600000, 308, 3 * MM);
        EXPECT_NEAR(middle.GetNorth() - 4800000, 394, 3 * MM);

        // A quarter circle over that chord, with its centre at (700, 100)
        const double radius = length / std::numbers::sqrt2;
        const TangentsT tangents{start, At(-100, 700, 500), end};
        for (const auto& arc :
             {ArcByRadius(start, end, radius, kind), ArcByTangents(tangents, ArcSizeT::Radius, radius, kind),
              ArcByTangents(tangents, ArcSizeT::Chord, length, kind)})
        {
            EXPECT_TRUE(IsAt(arc.centre, 700, 100, 500));
            EXPECT_TRUE(IsAt(SetOff(arc, radius * pi / 2, radius / 10).point, 610, 730, 500));
            const auto foot = Project(arc, SetOff(arc, 123.456, -7.89).point);
            EXPECT_NEAR(foot.along, 123.456, MM);
            EXPECT_NEAR(foot.offset, -7.89, MM);
        }
    }
}

// What is typed into a function comes back from an inverse of its points: random places up to 800 m above each other
class RoundTrip : public testing::TestWithParam<std::tuple<KindT, bool, bool>> {
protected:
    RoundTrip()
    {
        if (std::get<1>(GetParam()))
            UseUtm32();
    }
    ~RoundTrip() override { CVT::SetActiveTransformationSet({}); }

    double Random(double from, double to) { return std::uniform_real_distribution(from, to)(m_oRandom); }

    PositionC Place()
    {
        const double east = Random(-1000, 1000), north = Random(-1000, 1000);
        return At(east, north, std::get<2>(GetParam()) ? Random(0, 800) : 400);
    }

    void ExpectDistance(const PositionC& from, const PositionC& to, double typed) const
    {
        EXPECT_NEAR(CalcInverse(from, to, kind).horizDist, typed, MM);
    }

    void ExpectOffset(const RayT& ray, const PositionC& point) const
    {
        EXPECT_NEAR(Project(LineByAzimuth(ray.start, ray.azimuth, 100, kind), point).offset, ray.offset, MM);
    }

    const KindT kind = std::get<0>(GetParam());

private:
    std::mt19937 m_oRandom{7};
};

TEST_P(RoundTrip, OfTraversesLinesAndArcs)
{
    for (int round = 0; round < 20; ++round) {
        const auto start = Place(), end = Place();
        const double azimuth = Random(0, 2 * pi), along = Random(10, 1000), offset = Random(-50, 50);
        const auto leg = CalcTraverse(start, azimuth, along, 0, kind);
        ExpectDistance(start, leg, along);
        EXPECT_NEAR(CalcInverse(start, leg, kind).bearing, azimuth, MGON);
        const auto side =
            Project(LineByAzimuth(start, azimuth, 100, kind), CalcTraverse(start, azimuth, along, offset, kind));
        EXPECT_NEAR(side.along, along, MM);
        EXPECT_NEAR(side.offset, offset, MM);

        const auto line = LineByPoints(start, end, kind);
        const auto arc = ArcByRadius(start, end, line.length, kind);
        const TangentsT tangents{start, end, Place()};
        const auto chord = ArcByTangents(tangents, ArcSizeT::Chord, 80, kind);
        ExpectDistance(chord.start, chord.end, 80);
        EXPECT_NEAR(ArcByTangents(tangents, ArcSizeT::Length, 80, kind).length, 80, MM);
        for (const CurveT& curve : {CurveT(line), CurveT(arc), CurveT(chord)}) {
            const auto foot =
                std::visit([=](const auto& any) { return Project(any, SetOff(any, 60, offset / 10).point); }, curve);
            EXPECT_NEAR(foot.along, 60, MM);
            EXPECT_NEAR(foot.offset, offset / 10, MM);
        }

        const auto segments = DivideByLength(line.length, line.length / 3.5);
        const auto points = GetSegmentPoints(line, segments, true, true);
        ASSERT_EQ(points.size(), 5U);
        for (int i = 0; i < 4; ++i)
            ExpectDistance(points[i], points[i + 1], i == 3 ? segments.remainder : segments.length);
        EXPECT_NEAR(CalcInverse(points.back(), end, GRID).horizDist, 0, MM);
    }
}

TEST_P(RoundTrip, OfIntersections)
{
    for (int round = 0; round < 20; ++round) {
        const auto first = Place(), second = Place(), target = Place();
        const RayT ray{first, CalcAzimuth(first, target), Random(-5, 5)},
            other{second, CalcAzimuth(second, target), 20};
        const double radius1 = CalcDistance(first, target, kind), radius2 = CalcDistance(second, target, kind);
        if (std::abs(std::sin(ray.azimuth - other.azimuth)) < 0.2)
            continue;

        const auto crossing = IntersectLines(ray, other, kind);
        ExpectOffset(ray, crossing);
        ExpectOffset(other, crossing);
        for (const auto& point : Intersect(ray, CircleT{second, radius2}, kind)) {
            ExpectOffset(ray, point);
            ExpectDistance(second, point, radius2);
        }
        const auto both = Intersect(CircleT{first, radius1}, CircleT{second, radius2}, kind);
        ASSERT_EQ(both.size(), 2U);
        for (const auto& point : both) {
            ExpectDistance(first, point, radius1);
            ExpectDistance(second, point, radius2);
        }
        const auto sighted =
            Intersect(SightT{first, ray.azimuth, pi / 2}, SightT{second, other.azimuth, pi / 2}, {}, kind);
        ExpectDistance(first, sighted.point, sighted.distance1);
        ExpectDistance(second, sighted.point, sighted.distance2);
    }
}

INSTANTIATE_TEST_SUITE_P(Cogo, RoundTrip,
                         testing::Combine(testing::Values(MAT::DK_GRID, MAT::DK_GROUND, MAT::DK_ELLIPSOID),
                                          testing::Bool(), testing::Bool()));
} // namespace
} // namespace COG
