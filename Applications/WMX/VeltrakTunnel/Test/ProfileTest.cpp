// The geometry of design profiles and the plan of a scan
#include "Applications/WMX/VeltrakTunnel/Samples/HillTunnel.h"
#include "Applications/WMX/VeltrakTunnel/ScanPlan.h"
#include "Shapecalc/Parabola2.h"

#include <gtest/gtest.h>

using namespace VKT;
using enum ProfileResultT;
using GMP::Point3DC;

namespace {
constexpr double PI = std::numbers::pi, GON = PI / 200, EXACT = 1e-6;

// Of the horseshoe with a radius of 5 m, without floor
constexpr double LENGTH = 4 + 5 * PI;

// So far along it from its left foot, and outside
Point3DC OnHorseshoe(double along, double outside)
{
    const double angle = std::clamp((along - 2) / 5, 0.0, PI);
    return {-(5 + outside) * std::cos(angle), std::min({along, 2.0, LENGTH - along}) + (5 + outside) * std::sin(angle)};
}

GMP::Polyline2DC Draw(const ShapeT& shape)
{
    GMP::Polyline2DC curve;
    for (const auto& element : shape)
        curve.AddSegment(*element);
    return curve;
}

ProfileT Between(const ShapeT& before, const ShapeT& after, double fraction,
                 std::optional<ProfileRotationT> rotation = {})
{
    return InterpolateProfile(Draw(before), Draw(after), fraction, rotation);
}

ShapeT Arc(const Point3DC& from, const Point3DC& through, const Point3DC& to)
{
    const auto arc = GMP::MakeRef<GMP::CircularArcC>();
    arc->Create(from, through, to);
    return {arc};
}

void ExpectAt(const ProfilePointT& found, const Point3DC& expected)
{
    EXPECT_EQ(found.result, Ok);
    EXPECT_NEAR(found.point.GetX(), expected.GetX(), EXACT);
    EXPECT_NEAR(found.point.GetY(), expected.GetY(), EXACT);
}

class Horseshoe : public testing::TestWithParam<std::tuple<bool, bool, bool>> {};
} // namespace

TEST_P(Horseshoe, GivesPointsAndPositionsAsTheFormulasDo)
{
    const auto [isClockwise, isReversed, hasFloor] = GetParam();
    const ShapeT shape = MakeHorseshoe(5, isClockwise, hasFloor);
    const ProfileCalcC calc(Between(shape, shape, 0.3), isReversed);
    const double sign = isClockwise == isReversed ? 1 : -1;
    constexpr std::tuple<double, long, double> PLACES[] = {
        {0.5, 1, 0.25}, {2 + PI, 2, 0.4}, {2 + 3 * PI, 3, 0.2}, {LENGTH - 1, 4, 0.5}};
    for (const auto& [along, element, fraction] : PLACES) {
        for (const double outside : {0.3, 0.0, -0.2}) {
            SCOPED_TRACE(testing::Message() << along << " " << outside);
            const double fromLeft = isClockwise ? along : LENGTH - along, fromTop = sign * (fromLeft - LENGTH / 2);
            const Point3DC point = OnHorseshoe(fromLeft, outside);
            ExpectAt(calc.PointAtDistance(along, sign * outside), point);
            ExpectAt(calc.PointInElement(element, fraction, sign * outside), point);
            ExpectAt(calc.PointFromTop(fromTop, sign * outside), point);

            const ProfilePositionT position = calc.ProfilePosition(point.GetX(), point.GetY());
            EXPECT_EQ(position.element, element);
            EXPECT_NEAR(position.fraction, fraction, EXACT);
            EXPECT_NEAR(position.along, along, EXACT);
            EXPECT_NEAR(position.offset, sign * outside, EXACT);
            EXPECT_NEAR(position.fromTop.GetDbl(), fromTop, EXACT);
            ExpectAt({Ok, position.foot}, OnHorseshoe(fromLeft, 0));
        }
    }
    ExpectAt(calc.PointFromTop(0, sign), {0, 8});
    EXPECT_NEAR(calc.ProfilePosition(0, 7.1).offset, sign * 0.1, EXACT);
    EXPECT_NEAR(calc.ProfilePosition(5.3, -0.4).offset, sign * 0.5, EXACT);
    EXPECT_EQ(calc.PointAtDistance(calc.GetLength() + 0.001, 0).result, BeyondProfile);
    EXPECT_EQ(calc.PointInElement(6, 0, 0).result, NoSuchElement);

    // From the top one gets to the feet, or to the middle of the floor.
    const double reach = LENGTH / 2 + (hasFloor ? 5 : 0);
    for (const double side : {-1, 1}) {
        EXPECT_EQ(calc.PointFromTop(side * (reach + 0.001), 0).result, BeyondProfileFromTop);
        EXPECT_NEAR(calc.FromTopLimit(side * 99), side * reach, EXACT);
        if (hasFloor) {
            ExpectAt(calc.PointFromTop(sign * side * (reach - 1), sign * 0.1), {side, -0.1});
            EXPECT_NEAR(calc.ProfilePosition(side, -0.1).fromTop.GetDbl(), sign * side * (reach - 1), EXACT);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Drawn, Horseshoe, testing::Combine(testing::Bool(), testing::Bool(), testing::Bool()));

TEST(Profile, TurnsAboutAPointOffTheAxis)
{
    const ProfileCalcC calc(Between(MakeHorseshoe(4), MakeHorseshoe(8), 0.25, {{0.1, 1, 0.5}}), true);
    const auto turned = [c = std::cos(0.1), s = std::sin(0.1)](const Point3DC& p) {
        return Point3DC(1 + (p.GetX() - 1) * c + (p.GetY() - 0.5) * s, 0.5 - (p.GetX() - 1) * s + (p.GetY() - 0.5) * c);
    };
    const Point3DC point = turned(OnHorseshoe(6, 0.2));
    ExpectAt(calc.PointAtDistance(6, 0.2), point);
    EXPECT_NEAR(calc.ProfilePosition(point.GetX(), point.GetY()).offset, 0.2, EXACT);

    // The top lies on the turned vertical through the centreline, which the profile has left.
    const Point3DC top = calc.PointFromTop(0, 0).point;
    EXPECT_NEAR(std::atan2(top.GetX(), top.GetY()), 0.1, EXACT);
    EXPECT_NEAR(calc.RotatedAxisOffsets(top.GetX(), top.GetY()).GetX(), 0, EXACT);
    EXPECT_NEAR(calc.RotatedAxisOffsets(top.GetX(), top.GetY()).GetY(), std::hypot(top.GetX(), top.GetY()), EXACT);
}

TEST(Profile, KeepsAnArcOfMoreThanHalfACircle)
{
    const ShapeT narrow = Arc({-3, -4}, {0, 5}, {3, -4}), wide = Arc({-6, -8}, {0, 10}, {6, -8});
    for (const double fraction : {0.0, 0.4, 1.0}) {
        const ProfileCalcC calc(Between(narrow, wide, fraction), true);
        ExpectAt(calc.PointFromTop(0, 0), {0, 5 + 5 * fraction});
        EXPECT_NEAR(calc.ProfilePosition(-5.1 - 5 * fraction, 0).offset, 0.1, EXACT);
    }

    // Halfway from a quarter to three quarters of a circle
    const double root = std::sqrt(2);
    const ProfileT half = Between(Arc({-1, 0}, {0, root - 1}, {1, 0}), Arc({-1, 0}, {0, root + 1}, {1, 0}), 0.5);
    ExpectAt(ProfileCalcC(half, true).PointFromTop(0, 0), {0, 1});
}

TEST(Profile, BendsFromALineToAnArc)
{
    const ShapeT flat{GMP::MakeRef<GMP::LineC>(Point3DC(-3, 4), Point3DC(3, 4))}, vault = Arc({-3, 4}, {0, 5}, {3, 4});
    for (const ProfileT& profile : {Between(flat, vault, 0.25), Between(vault, flat, 0.75)})
        ExpectAt(ProfileCalcC(profile, true).PointFromTop(0, 0), {0, 14 - std::sqrt(91)});
}

TEST(Profile, IsRefusedWhenItsElementsDoNotServe)
{
    const auto parabola = GMP::MakeRef<GMP::Parabola2C>();
    parabola->Create({-5, 0}, {0, 5}, {5, 0}, 10);
    const ShapeT wall{GMP::MakeRef<GMP::LineC>(Point3DC(5, 0), Point3DC(5, 4))};
    EXPECT_EQ(Between(MakeHorseshoe(5), MakeHorseshoe(5, true, true), 0.5).result, CountsDiffer);
    EXPECT_EQ(Between({}, {}, 0.5).result, NoElements);
    EXPECT_EQ(Between(wall, {parabola}, 0.5).result, WrongKind);
    EXPECT_EQ(Between({GMP::MakeRef<GMP::LineC>(Point3DC(-50, 0), Point3DC(50, 0))}, Arc({-1, 0}, {0, 1}, {1, 0}), 0.5)
                  .result,
              ElementsDoNotFit);
    EXPECT_EQ(ProfileCalcC(Between(wall, wall, 0), true).PointFromTop(0, 0).result, NoTop);
}

TEST(Scan, SweepsOverTheZenithByTheFinestLimitAndAroundWhatIsLeftOut)
{
    const auto sector = [](double start, double end, bool isMeasured, double gon) {
        return SectorT{start * GON, end * GON, isMeasured, gon * GON, 0};
    };
    const SweepC sweep(
        {sector(130, 280, true, 40), sector(20, 380, false, 0), sector(60, 40, true, 10), sector(260, 250, true, 20)},
        false);
    std::vector<long> angles;
    for (auto v = sweep.GetFirstAngle(); v && angles.size() < 99; v = sweep.GetNextAngle(*v, 5))
        angles.push_back(std::lround(*v / GON));
    EXPECT_EQ(angles, (std::vector<long>{130, 90, 50, 40, -20, -60, -100, -120, -140, -150}));

    const SweepC byDistance({{2, 1, true, 0, 0.5}}, true);
    EXPECT_NEAR(byDistance.GetNextAngle(1.5, 5).value(), 1.5 - std::atan(0.1), EXACT);
    EXPECT_FALSE(SweepC({sector(20, 380, false, 1)}, false).GetFirstAngle());
}

TEST(Scan, SortsItsPlacesFillsTheFloorAndEndsWithItsRanges)
{
    std::vector<ScanPointT> points{{0, 7}, {-2, 0}, {5, 2}, {2, 0}, {-5, 2}};
    SortPoints(points, {1, 1.5});
    FillGap(points, 1.5);
    std::vector<double> offsets;
    std::ranges::transform(points, std::back_inserter(offsets), &ScanPointT::offset);
    EXPECT_EQ(offsets, (std::vector<double>{2, 5, 0, -5, -2, -0.5, 1}));

    EXPECT_EQ(PlanProfiles(50, true, {45, 2}, {56, 3}), (std::vector<double>{48, 46, 45, 53, 56}));
    EXPECT_EQ(PlanProfiles(50, false, {45, {}}, {{}, 3}), std::vector<double>{50});
}
