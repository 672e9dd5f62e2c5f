#include "Shapecalc/Polycurve.h"

#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Transformation.h"

#include <gtest/gtest.h>
#include <numbers>
#include <random>

using namespace GMP;
using std::numbers::pi;

namespace {
template <class Polycurve = Polyline2DC>
Polycurve MakeChain(std::initializer_list<Point3DC> points)
{
    Polycurve line;
    for (const Point3DC* p = points.begin(); p + 1 != points.end(); ++p)
        EXPECT_EQ(line.AddSegment(LineC(p[0], p[1])), 0);
    return line;
}

// North, round to the right, round to the left
Polyline2DC MakeRoad()
{
    Polyline2DC road;
    CircularArcC right, left;
    right.Create(Point3DC(0, 100), Point3DC(50, 150), Point3DC(50, 100), true, 0.001);
    left.Create(Point3DC(50, 150), Point3DC(100, 200), Point3DC(50, 200), false, 0.001);
    road.AddSegment(LineC(Point3DC(0, 0), Point3DC(0, 100)));
    road.AddSegment(right);
    road.AddSegment(left);
    return road;
}
} // namespace

TEST(Polyline, FindsPointsOnAllElements)
{
    const Polyline2DC road = MakeRoad();
    EXPECT_NEAR(road.GetLength(), 100 + 50 * pi, 1e-9);
    EXPECT_EQ(road.GetPathCount(), 1u);
    Point3DC point;
    double direction = 0, radius = 0, along = 0, offset = 0;
    ASSERT_EQ(road.ComputePointAlongCurve(100 + 12.5 * pi, 5, point, PT_CURVE, SE_NONE, &direction, &radius), 0);
    EXPECT_NEAR(point.GetX(), 18.1802, 5e-5);
    EXPECT_NEAR(point.GetY(), 131.8198, 5e-5);
    EXPECT_NEAR(direction, pi / 4, 1e-12);
    EXPECT_NEAR(radius, 50, 1e-9);
    ASSERT_EQ(road.ProjectPointToCurve(point, PT_CURVE, point, SE_NONE, &along, &offset), 0);
    EXPECT_NEAR(along, 100 + 12.5 * pi, 1e-9);
    EXPECT_NEAR(offset, 5, 1e-9);

    // A joint belongs to the following element.
    ASSERT_EQ(road.ComputePointAlongCurve(100, 0, point, PT_CURVE, SE_NONE, nullptr, &radius), 0);
    EXPECT_NEAR(radius, 50, 1e-9);
    EXPECT_EQ(road.ComputePointAlongCurve(-1, 0, point), E_NO_RESULT);
    ASSERT_EQ(road.ComputePointAlongCurve(-1, 0, point, PT_CURVE, SE_TANGENT_BEFORE), 0);
    EXPECT_DOUBLE_EQ(point.GetY(), -1);
}

TEST(Polyline, HasItsCornersAsFeet)
{
    const auto line = MakeChain({{-10, -10}, {-8, -8}, {-8, -6}});
    Point3DC foot;
    double along = 0, offset = 0, direction = 0;
    ASSERT_EQ(line.ProjectPointToCurve(Point3DC(-7, -8.25), PT_CURVE, foot, SE_NONE, &along, &offset, &direction), 0);
    EXPECT_NEAR(along, 2.8284, 5e-5);
    EXPECT_NEAR(offset, 1.0308, 5e-5);
    EXPECT_NEAR(direction, 1.3258, 5e-5);
    EXPECT_DOUBLE_EQ(foot.GetX(), -8);

    offset = 0;
    EXPECT_EQ(line.ProjectPointToCurve(Point3DC(-9, -5), PT_CURVE, foot, SE_NONE, &along, &offset), E_NO_RESULT);
    EXPECT_DOUBLE_EQ(offset, -1);
}

TEST(Polyline, BeginsAPathAfterAGap)
{
    Polyline2DC line = MakeChain({{0, 0}, {10, 0}});
    EXPECT_EQ(line.AddSegment(LineC()), E_EMPTY);
    line.AddSegment(LineC(Point3DC(10.0009, 0), Point3DC(20, 0)));
    EXPECT_EQ(line.GetPathCount(), 1u);
    line.AddSegment(LineC(Point3DC(30, 0), Point3DC(50, 0)));
    ASSERT_EQ(line.GetPathCount(), 2u);
    Point3DC point;
    ASSERT_EQ(line.ComputePointAlongCurve(25, 0, point), 0);
    EXPECT_NEAR(point.GetX(), 35, 1e-3);
    EXPECT_EQ(line.ProjectPointToCurve(Point3DC(25, 1), PT_CURVE, point), E_NO_RESULT);
}

TEST(Polyline, FollowsItsSharedElements)
{
    Polyline2DC line = MakeChain({{0, 0}, {10, 0}, {20, 0}});
    RefCountPtrC<SegmentC> last;
    ASSERT_EQ(line.GetSegment(1, last), 0);
    last->SetToPoint(Point3DC(100, 0));
    EXPECT_DOUBLE_EQ(line.GetLength(), 100);
    Point3DC foot;
    EXPECT_EQ(line.ProjectPointToCurve(Point3DC(90, 5), PT_CURVE, foot), 0);

    line.SetEmpty();
    last->SetToPoint(Point3DC(50, 0)); // outlives its polyline
    EXPECT_DOUBLE_EQ(last->GetLength(), 40);
}

TEST(Polyline, FindsTheSameFootAsASearchOfAllElements)
{
    std::mt19937 random(7);
    std::uniform_real_distribution<double> anywhere(-500, 500), step(-40, 40);
    Polyline2DC line;
    Point3DC last(5e6, 5e6);
    for (int i = 0; i < 300; ++i) {
        const Point3DC next(last.GetX() + step(random), last.GetY() + step(random));
        CircularArcC arc;
        if (i % 3 != 0 || arc.Create(last, next, 100, i % 2 == 0) != 0 || line.AddSegment(arc) != 0)
            line.AddSegment(LineC(last, next));
        last = next;
    }
    for (int i = 0; i < 300; ++i) {
        const Point3DC point(5e6 + anywhere(random), 5e6 + anywhere(random));
        double best = std::numeric_limits<double>::infinity(), offset = 0, nearest = 0;
        for (unsigned k = 0; k < line.GetSegmentCount(); ++k) {
            RefCountPtrC<SegmentC> segment;
            Point3DC foot;
            line.GetSegment(k, segment);
            segment->GetClosestDistance(point, nearest, GeometryC::DIM_PLAN);
            best = std::min(best, nearest);
        }
        Point3DC foot;
        ASSERT_EQ(line.GetClosestDistance(point, nearest, GeometryC::DIM_PLAN), 0);
        EXPECT_NEAR(nearest, best, 1e-9);
        if (line.ProjectPointToCurve(point, PT_CURVE, foot, SE_NONE, nullptr, &offset) == 0 &&
            std::hypot(last.GetX() - point.GetX(), last.GetY() - point.GetY()) > best + 1 &&
            std::hypot(5e6 - point.GetX(), 5e6 - point.GetY()) > best + 1)
        {
            EXPECT_NEAR(std::abs(offset), best, 1e-8);
        }
    }
}

TEST(Profile, AnswersHeightsAtDistances)
{
    Polyline3DC road;
    road.AddSegment(LineC(Point3DC(0, 0), Point3DC(100, 0)));
    road.GetVerticalAlignment()->AddSegment(LineC(Point3DC(0, 100), Point3DC(50, 101)));
    road.GetVerticalAlignment()->AddSegment(LineC(Point3DC(50, 101), Point3DC(100, 101)));
    const auto profile = road.GetVerticalAlignment();
    Point3DC point;
    double direction = 0, offset = 0;
    ASSERT_EQ(profile->ComputePointAlongCurve(25, 0, point, PT_X_AXIS), 0);
    EXPECT_DOUBLE_EQ(point.GetY(), 100.5);
    ASSERT_EQ(profile->ComputePointAlongCurve(50, 0, point, PT_X_AXIS, SE_NONE, &direction), 0);
    EXPECT_EQ(direction, 0);
    EXPECT_EQ(profile->ComputePointAlongCurve(101, 0, point, PT_X_AXIS), E_NO_RESULT);
    ASSERT_EQ(profile->ProjectPointToCurve(Point3DC(75, 103), PT_X_AXIS, point, SE_NONE, nullptr, &offset), 0);
    EXPECT_DOUBLE_EQ(offset, 2);

    // Copies and what is stored carry the profile along, and the plan stays the polyline's own.
    Polyline3DC copy = road;
    ASSERT_EQ(copy.Move(TranslationC(10, 20, 5)), 0);
    copy.GetVerticalAlignment()->ComputePointAlongCurve(25, 0, point, PT_X_AXIS);
    EXPECT_DOUBLE_EQ(point.GetY(), 105.5);
    EXPECT_DOUBLE_EQ(copy.GetHorizontalAlignment()->GetFromPoint().GetX(), 10);
    EXPECT_DOUBLE_EQ(road.GetFromPoint().GetX(), 0);
    const auto loaded = LoadGeometry(SaveGeometry(copy)).Cast<Polyline3DC>();
    ASSERT_TRUE(loaded);
    EXPECT_DOUBLE_EQ(loaded->GetVerticalAlignment()->GetToPoint().GetY(), 106);
    loaded->GetHorizontalAlignment()->AddSegment(LineC(Point3DC(110, 20), Point3DC(120, 20)));
    EXPECT_EQ(loaded->GetSegmentCount(), 2u);
}

TEST(Area, IsExactForLinesAndArcs)
{
    auto area = MakeChain<Area2DC>({{0, 0}, {100, 0}, {100, 50}, {0, 50}, {0, 0}});
    EXPECT_DOUBLE_EQ(area.GetArea(), 5000);
    EXPECT_DOUBLE_EQ(area.GetPerimeter(), 300);

    Area2DC half;
    CircularArcC arc;
    arc.Create(Point3DC(-5, 0), Point3DC(0, 5), Point3DC(5, 0));
    half.AddSegment(arc);
    half.AddSegment(LineC(Point3DC(5, 0), Point3DC(-5, 0)));
    EXPECT_NEAR(half.GetArea(), 39.2699081699, 1e-9);

    ASSERT_EQ(half.Move(TranslationC(50, 25)), 0);
    area.AddPath(*half.GetRing(0));
    EXPECT_NEAR(dynamic_cast<const RingCollectionC&>(area).GetArea(), 5000 - 39.2699081699, 1e-9);

    // Outside the corner where the ring closes
    Point3DC foot;
    double offset = 0;
    ASSERT_EQ(area.ProjectPointToCurve(Point3DC(-3, -4), PT_CURVE, foot, SE_NONE, nullptr, &offset), 0);
    EXPECT_DOUBLE_EQ(offset, 5);
}

TEST(Polyline, KeepsItsDirectionAtARepeatedLastPoint)
{
    const auto line = MakeChain({{0, 0}, {10, 0}, {10, 0}});
    Point3DC point;
    ASSERT_EQ(line.ComputePointAlongCurve(10, 2, point), 0);
    EXPECT_NEAR(point.GetX(), 10, 1e-12);
    EXPECT_NEAR(point.GetY(), -2, 1e-12);
}
