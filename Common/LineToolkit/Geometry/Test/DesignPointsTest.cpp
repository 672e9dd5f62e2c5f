#include "Common/LineToolkit/Geometry/DesignPointsManager.h"
#include "Common/LineToolkit/Geometry/Test/Shapes.h"

#include <gmock/gmock.h>

namespace {
using namespace GTK;
using namespace Shapes;
using testing::ElementsAre;

constexpr std::uint32_t NO_EXTENSIONS = Kinds::ALL & ~DP_EXTENSION;

struct ExpectedT {
    TYPE_DesignPointT type;
    double chainage, east, north;
};

// From the start with NEXT until it stays; PREV must give the same points.
std::vector<GtkDesignPointC> Walk(const GtkReference2DC& reference, const DesignSettingsT& settings)
{
    GtkDesignPointsManagerC manager(reference, settings);
    const auto isSame = [](const auto& a, const auto& b) { return a.type == b.type && a.chainage == b.chainage; };
    std::vector points{manager.GetCurrentPoint()};
    while (points.size() < 500 && !isSame(manager.GetNextPoint(false), points.back()))
        points.push_back(manager.GetNextPoint(true));
    for (const auto& point : points | std::views::reverse | std::views::drop(1))
        EXPECT_TRUE(isSame(manager.GetPreviousPoint(true), point)) << point.chainage;
    return points;
}

std::vector<double> Chainages(const std::vector<GtkDesignPointC>& points)
{
    std::vector<double> chainages;
    for (const auto& point : points)
        chainages.push_back(std::round(point.chainage * 1000) / 1000);
    return chainages;
}

// The key points but for the first and the last
void ExpectInner(const GtkReference2DC& reference, double offset, bool isForward,
                 const std::vector<ExpectedT>& expected)
{
    SCOPED_TRACE(testing::Message() << "offset " << offset << ", forward " << isForward);
    const auto points = Walk(reference, {.offset = offset,
                                         .increment = 0,
                                         .filter = Kinds::ALL & ~(DP_ARC_CENTRE | DP_ARC_MIDDLE),
                                         .useForwardTangent = isForward});
    ASSERT_EQ(points.size(), expected.size() + 2);
    for (std::size_t i = 0; i < expected.size(); ++i) {
        EXPECT_EQ(points[i + 1].type, expected[i].type);
        EXPECT_NEAR(points[i + 1].chainage, expected[i].chainage, 0.00005);
        EXPECT_TRUE(IsAt(points[i + 1].position, expected[i].east, expected[i].north));
    }
}

TEST(DesignPoints, LieAtMultiplesOfTheIncrement)
{
    auto line = Through({{0, 0}, {0, 100}});
    const DesignSettingsT every20{.increment = 20, .filter = NO_EXTENSIONS};
    EXPECT_THAT(Chainages(Walk(line, every20)), ElementsAre(0, 20, 40, 60, 80, 100));
    line.SetStartChainage(3);
    EXPECT_THAT(Chainages(Walk(line, every20)), ElementsAre(3, 20, 40, 60, 80, 100, 103));
    line.SetStartChainage(-47);
    EXPECT_THAT(Chainages(Walk(line, every20)), ElementsAre(-47, -40, -20, 0, 20, 40, 53));
    EXPECT_THAT(Chainages(Walk(line, {.increment = -5})), ElementsAre(-47, 53));
    EXPECT_EQ(Walk(line, {.increment = 0.5, .filter = NO_EXTENSIONS}).size(), 201U);
}

TEST(DesignPoints, GoOnAlongTheExtensions)
{
    const auto line = Through({{0, 0}, {0, 100}});
    GtkDesignPointsManagerC manager(line, {.offset = 1, .increment = 5});
    EXPECT_EQ(manager.GetEndPoint(true).chainage, 100);
    EXPECT_TRUE(IsAt(manager.GetNextPoint(true).position, 1, 105));
    EXPECT_EQ(manager.GetNextPoint(true).chainage, 110);
    EXPECT_TRUE(IsAt(manager.GetDesignPointExtension().GetToPoint(), 0, 111));
    manager.SetCurrentChainage(-7);
    EXPECT_EQ(manager.GetNextPoint(false).chainage, -5);
    EXPECT_EQ(manager.GetPreviousPoint(true).chainage, -10);
    EXPECT_TRUE(IsAt(manager.GetDesignPointExtension().GetToPoint(), 0, -11));
    EXPECT_EQ(manager.GetBeginPoint(true).type, DP_BEGIN);
}

TEST(DesignPoints, GoRoundCornersOnEitherSide)
{
    for (const double s : {1, -1}) { // bends to the right, to the left
        const auto bend = Through({{0, 0}, {0, 100}, {s * 100, 100}});
        const ExpectedT back{DP_ANGLE_BACK, 100, -2 * s, 100}, forward{DP_ANGLE_FORWARD, 100, 0, 102};
        ExpectInner(bend, -2 * s, false, {back, {DP_INTERSECTION_BACK, 102, -2 * s, 102}, forward});
        ExpectInner(bend, -2 * s, true, {back, {DP_INTERSECTION_FORWARD, 98, -2 * s, 102}, forward});
        ExpectInner(bend, 2 * s, false, {{DP_INTERSECTION_BACK, 98, 2 * s, 98}});
        ExpectInner(bend, 2 * s, true, {{DP_INTERSECTION_FORWARD, 102, 2 * s, 98}});
        ExpectInner(bend, 0, false, {{DP_ANGLE_BACK, 100, 0, 100}});
        ExpectInner(bend, 0, true, {{DP_ANGLE_FORWARD, 100, 0, 100}});
    }
    // There and back: right of the way there is east.
    ExpectInner(Through({{0, 0}, {0, 100}, {0, 50}}), 2, false, {{DP_ANGLE_BACK, 100, 2, 100}});
}

TEST(DesignPoints, StayOnTheirSideOfACornerWithAnotherOffset)
{
    const auto bend = Through({{0, 0}, {0, 100}, {100, 100}});
    const ExpectedT kinds[] = {
        {DP_ANGLE_BACK, 100, -3, 100}, {DP_INTERSECTION_BACK, 103, -3, 103}, {DP_ANGLE_FORWARD, 100, 0, 103}};
    for (const auto& expected : kinds) {
        GtkDesignPointsManagerC manager(bend, {.offset = -2, .increment = 0});
        manager.SetCurrentChainage(100);
        while (manager.GetCurrentPoint().type != expected.type)
            ASSERT_NE(manager.GetNextPoint(true).type, DP_END);
        manager.UpdateSettings({.offset = -3, .increment = 0});
        EXPECT_EQ(manager.GetCurrentPoint().type, expected.type);
        EXPECT_NEAR(manager.GetCurrentPoint().chainage, expected.chainage, 0.00005);
        EXPECT_TRUE(IsAt(manager.GetCurrentPoint().position, expected.east, expected.north));
    }
}

TEST(DesignPoints, IntersectOffsetCirclesAtCorners)
{
    // North, then east into a right-hand arc about (0, 50): x = ∓2 meets the circles of 52 m and 48 m.
    const auto lineArc = Chain(Line({0, 0}, {0, 100}), Arc({0, 100}, {50, 50}, 50));
    const double outer = 50 + std::sqrt(52 * 52 - 4), inner = 50 + std::sqrt(48 * 48 - 4);
    ExpectInner(
        lineArc, -2, false,
        {{DP_ANGLE_BACK, 100, -2, 100}, {DP_INTERSECTION_BACK, outer, -2, outer}, {DP_ANGLE_FORWARD, 100, 0, 102}});
    ExpectInner(lineArc, 2, true, {{DP_INTERSECTION_FORWARD, 102, 2, inner}});
    GtkDesignPointsManagerC manager(lineArc, {.offset = 2, .useForwardTangent = true});
    manager.SetCurrentChainage(100);
    EXPECT_NEAR(manager.GetOffset(), 100 - inner, 1e-6);

    // Two arcs about (50, 0) and (0, −50): circles of 48 m meet on their axis of symmetry.
    const auto arcs = Chain(Arc({50, -50}, {0, 0}, 50), Arc({0, 0}, {50, -50}, 50));
    const double t = 25 - std::sqrt((48 * 48 - 1250) / 2.0);
    ExpectInner(arcs, 2, false, {{DP_INTERSECTION_BACK, 25 * PI - t, t, -t}});
}

TEST(DesignPoints, OfAnAreaBeginAndEndInItsCorner)
{
    const auto square = Through({{0, 0}, {0, 10}, {10, 10}, {10, 0}, {0, 0}}, ReferenceTypeT::Area2D);
    const auto inside = Walk(square, {.offset = 1, .increment = 0});
    EXPECT_THAT(Chainages(inside), ElementsAre(1, 9, 19, 29, 39));
    EXPECT_EQ(inside.front().type, DP_BEGIN_INTERSECTION);
    EXPECT_EQ(inside.back().type, DP_END_INTERSECTION);
    EXPECT_TRUE(IsAt(inside.back().position, 1, 1));
    const auto outside = Walk(square, {.offset = -1, .increment = 0});
    EXPECT_THAT(Chainages(outside), ElementsAre(-1, 0, 10, 11, 10, 20, 21, 20, 30, 31, 30, 40, 41));
    EXPECT_TRUE(IsAt(outside.front().position, -1, -1));
    EXPECT_TRUE(IsAt(outside[11].position, 0, -1));
}

// 20 m, a quarter circle of 10 m to the right, 20 m
GtkReference2DC Bend()
{
    return Chain(Line({0, 0}, {0, 20}), Arc({0, 20}, {10, 30}, 10), Line({10, 30}, {30, 30}));
}

TEST(DesignPoints, OfAnArcAreItsCentreMiddleAndOwnIncrements)
{
    const auto bend = Bend();
    DesignSettingsT settings{
        .increment = 20, .filter = NO_EXTENSIONS, .densify = true, .smallRadius = 10, .curveIncrement = 5};
    const auto points = Walk(bend, settings);
    EXPECT_THAT(Chainages(points), ElementsAre(0, 20, 20, 25, 27.854, 30, 35, 35.708, 40, 55.708));
    EXPECT_EQ(points[2].type, DP_ARC_CENTRE);
    EXPECT_TRUE(IsAt(points[2].position, 10, 20));
    EXPECT_TRUE(IsAt(points[4].position, 10 - 10 / std::sqrt(2), 20 + 10 / std::sqrt(2)));
    settings.filter = DP_BEGIN | DP_ON_ARC;
    EXPECT_THAT(Chainages(Walk(bend, settings)), ElementsAre(0, 25, 30, 35));
    settings.smallRadius = 9.9;
    EXPECT_THAT(Chainages(Walk(bend, settings)), ElementsAre(0));
}

TEST(DesignPoints, LeaveOutAnArcWhoseCentreTheOffsetPasses)
{
    const auto bend = Bend();
    const auto points = Walk(bend, {.offset = 12, .increment = 10, .filter = NO_EXTENSIONS});
    EXPECT_THAT(Chainages(points), ElementsAre(0, 10, 20, 20, 35.708, 40, 50, 55.708));
    EXPECT_EQ(points[2].type, DP_JOINT_ON_PREVIOUS);
    EXPECT_EQ(points[4].type, DP_ARC_TO_LINE_AFTER_SHIFT);

    GtkDesignPointsManagerC manager(bend, {.increment = 10});
    manager.SetCurrentChainage(30);
    manager.UpdateSettings({.offset = 12, .increment = 10});
    EXPECT_EQ(manager.GetCurrentPoint().status, GtkDesignPointC::StatusT::BeyondCentre);
    EXPECT_EQ(manager.GetPreviousPoint(true).type, DP_ARC_CENTRE);
    EXPECT_NEAR(manager.GetOffset(), 10, 1e-9);
}

TEST(DesignPoints, IncludeTheHighAndLowPointsOfTheProfile)
{
    GMP::CircularArcC sag; // about x = 330
    ASSERT_EQ(
        sag.Create({300, 14}, {400, 14 + std::sqrt(1500 * 1500 - 900) - std::sqrt(1500 * 1500 - 4900)}, 1500, false),
        0);
    auto road = WithProfile(Line({0, 0}, {100, 8}), Parabola({100, 8}, 200, 0.08, -0.02), sag);
    road.SetStartChainage(1000);
    const auto points = Walk(road, {.increment = 0});
    EXPECT_THAT(Chainages(points), ElementsAre(1000, 1100, 1260, 1300, 1330, 1400, 2000));
    EXPECT_EQ(points[0].type, DP_BEGIN);
    EXPECT_EQ(points[0].verticalType, DP_BEGIN);
    EXPECT_EQ(points[2].verticalType, DP_HIGH_POINT);
    EXPECT_EQ(points[4].verticalType, DP_LOW_POINT);
    EXPECT_THAT(Chainages(Walk(road, {.increment = 0, .verticalFilter = 0})), ElementsAre(1000, 2000));
}

TEST(BasePoint, StaysOnTheElementOfTheCurrentPoint)
{
    const auto hook = Through({{0, 0}, {0, 100}, {100, 100}});
    GtkDesignPointsManagerC manager(hook, {});
    manager.SetCurrentChainage(90);
    const auto beside = manager.ProjectPointToCurve({20, 99}).value();
    EXPECT_NEAR(beside.offset, 20, 1e-9);
    EXPECT_TRUE(beside.extension.IsEmpty());
    const auto foot = manager.ProjectPointToCurve({-3, 105}).value();
    EXPECT_EQ(foot.type, DP_ON_LINE_EXTENSION);
    EXPECT_NEAR(foot.chainage, 105, 1e-9);
    EXPECT_NEAR(foot.offset, -3, 1e-9);
    EXPECT_TRUE(IsAt(foot.extension.GetToPoint(), 0, 106));
    EXPECT_EQ(manager.GetCurrentPoint().type, DP_ON_LINE);

    // A tangent neighbour takes over; an arc goes on straight where it has none.
    const auto bend = Bend(), arc = Chain(Arc({0, 0}, {10, 10}, 10));
    GtkDesignPointsManagerC onBend(bend, {}), onArc(arc, {});
    onBend.SetCurrentChainage(10);
    EXPECT_NEAR(onBend.ProjectPointToCurve({5, 25}).value().chainage, 20 + 2.5 * PI, 1e-9);
    onArc.SetCurrentChainage(3);
    const auto beyond = onArc.ProjectPointToCurve({14, 9}).value();
    EXPECT_NEAR(beyond.chainage, 5 * PI + 4, 1e-9);
    EXPECT_EQ(beyond.type, DP_ON_ARC_EXTENSION);
    EXPECT_EQ(onArc.GetCurrentPoint().type, DP_ON_ARC);
}

// Who stands on a design point has no difference in chainage or offset, also when it comes back from the job.
TEST(BasePoint, OfEveryDesignPointIsThatPoint)
{
    const auto line = Chain(Arc({-10, -10}, {0, 0}, -10), Line({0, 0}, {0, 100}), Arc({0, 100}, {50, 50}, 50),
                            Line({50, 50}, {90, 50}), Line({90, 50}, {90, 0}), Arc({90, 0}, {100, -10}, -10));
    const auto area = Through({{0, 0}, {0, 30}, {40, 30}, {0, 0}}, ReferenceTypeT::Area2D);
    for (const auto* const reference : {&line, &area}) {
        for (const auto& [offset, isForward] : {std::pair(2., false), {2, true}, {-2, false}, {-2, true}, {-12, false}})
        {
            GtkDesignPointsManagerC manager(*reference,
                                            {.offset = offset, .increment = 25, .useForwardTangent = isForward});
            for (manager.SetCurrentChainage(-25); manager.GetCurrentPoint().chainage < 330; manager.GetNextPoint(true))
            {
                const auto point = manager.GetCurrentPoint();
                SCOPED_TRACE(testing::Message()
                             << offset << " at " << point.chainage << std::hex << ", " << point.type);
                GtkBasePointCalculatorC stored(*reference);
                EXPECT_TRUE(stored.SetDesignPoint(point.position, point.type, point.chainage, manager.GetOffset()));
                for (const auto& foot :
                     {manager.ProjectPointToCurve(point.position), stored.ProjectPointToCurve(point.position)}) {
                    ASSERT_TRUE(foot);
                    EXPECT_NEAR(foot->chainage, point.chainage, 1e-6);
                    EXPECT_NEAR(foot->offset, manager.GetOffset(), 1e-6);
                }
            }
        }
    }
}

TEST(BasePoint, FindsNoElementForAStoredPointThatDoesNotFit)
{
    const auto hook = Through({{0, 0}, {0, 100}, {100, 100}});
    GtkBasePointCalculatorC calculator(hook);
    EXPECT_FALSE(calculator.SetDesignPoint({0, 50}, DP_EXTENSION, 50, 0));
    EXPECT_FALSE(calculator.SetDesignPoint({2, 98}, DP_INTERSECTION_BACK, 98, 2.001));
    EXPECT_NEAR(calculator.ProjectPointToCurve({20, 99}).value().chainage, 120, 1e-9);
}
} // namespace
