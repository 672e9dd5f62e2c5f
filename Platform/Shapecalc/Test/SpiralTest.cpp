#include "Shapecalc/Spiral.h"

#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/MultipointCurve.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Transformation.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace GMP;
using std::numbers::pi;

namespace {
struct CaseC {
    const char* name;
    double x, y, direction;
    std::function<ResultT(ClothoidC&, BlossC&, Parabola3C&)> create;
    int kind;
};
} // namespace

TEST(Spiral, EndsWhereTheFormulasSay)
{
    const Point3DC o(0, 0);
    const CaseC aCases[] = {{"clothoid entry", 49.9875014467, -0.8331845356, 6.2331853072,
                             [&](auto& c, auto&, auto&) { return c.CreateEntry(o, 0.0, 500, 50, true); }, 0},
                            {"clothoid exit", 49.9666719573, -1.6661905243, 6.2331853072,
                             [&](auto& c, auto&, auto&) { return c.CreateExit(o, 0.0, 500, 50, true); }, 0},
                            {"clothoid two radii", 49.8695563459, -3.0513009641, 6.1498519738,
                             [&](auto& c, auto&, auto&) { return c.CreateEntry(o, 0.0, 500, 300, 50, true); }, 0},
                            {"Bloss entry", 49.9885926223, -0.7498623363, 6.2331853072,
                             [&](auto&, auto& b, auto&) { return b.CreateEntry(o, 0.0, 500, 50, true); }, 1},
                            {"Bloss two radii", 49.8501465898, -3.2604633801, 6.1409948621,
                             [&](auto&, auto& b, auto&) { return b.CreateEntry(o, 0.0, 500, 300, 50, true); }, 1},
                            {"cubic parabola", 49.9875199191, -0.8327094850, 6.2332518063,
                             [&](auto&, auto&, auto& p) { return p.CreateEntry(o, 0.0, 500, 50, true); }, 2},
                            {"cubic parabola two radii", 59.7204923920, -4.9512163256, 6.1108432638,
                             [&](auto&, auto&, auto& p) { return p.CreateEntry(o, 0.0, 400, 300, 60, true); }, 2}};
    for (const CaseC& one : aCases) {
        SCOPED_TRACE(one.name);
        ClothoidC clothoid;
        BlossC bloss;
        Parabola3C cubic;
        ASSERT_EQ(one.create(clothoid, bloss, cubic), 0);
        const SpiralC& curve = one.kind == 0   ? static_cast<SpiralC&>(clothoid)
                               : one.kind == 1 ? static_cast<SpiralC&>(bloss)
                                               : static_cast<SpiralC&>(cubic);
        EXPECT_NEAR(curve.GetToPoint().GetX(), one.x, 1e-9);
        EXPECT_NEAR(curve.GetToPoint().GetY(), one.y, 1e-9);
        EXPECT_NEAR(curve.GetToDir(), one.direction, 1e-9);
    }
}

TEST(Spiral, KnowsItsRadii)
{
    ClothoidC clothoid;
    BlossC bloss;
    clothoid.CreateEntry(Point3DC(0, 0), 0.0, 500, 50, true);
    bloss.CreateEntry(Point3DC(0, 0), 0.0, 500, 50, true);
    double radius = 0;
    ASSERT_EQ(clothoid.CalcRadiusAtDist(radius, 25), 0);
    EXPECT_NEAR(radius, 1000, 1e-9);
    ASSERT_EQ(bloss.CalcRadiusAtDist(radius, 10), 0);
    EXPECT_NEAR(radius, 4807.6923, 1e-4);
    ASSERT_EQ(clothoid.CalcRadiusAtDist(radius, 0), 0);
    EXPECT_TRUE(IsNAN(radius));
    EXPECT_EQ(clothoid.CalcRadiusAtDist(radius, 51), E_NO_RESULT);
    EXPECT_NEAR(clothoid.GetPIPoint().GetX(), 33.3376994576, 1e-9);
}

TEST(Spiral, BackwardsIsTheSameCurve)
{
    const auto check = [](auto forth, auto back, double first, double second) {
        SCOPED_TRACE(testing::Message() << forth.GetGeometryType() << " " << first);
        if (std::isnan(first))
            forth.CreateEntry(Point3DC(100, 200), 1.0, second, 80, false);
        else
            forth.CreateEntry(Point3DC(100, 200), 1.0, first, second, 80, false);
        const double turned = forth.GetToDir() + pi;
        if (std::isnan(first))
            back.CreateExit(forth.GetToPoint(), turned, second, 80, true);
        else
            back.CreateExit(forth.GetToPoint(), turned, second, first, 80, true);
        for (const double along : {0.0, 13.0, 40.0, 80.0}) {
            Point3DC a, b;
            double radius = 0, other = 0;
            ASSERT_EQ(forth.ComputePointAlongCurve(along, 2, a, PT_CURVE, SE_NONE, nullptr, &radius), 0);
            ASSERT_EQ(back.ComputePointAlongCurve(80 - along, -2, b, PT_CURVE, SE_NONE, nullptr, &other), 0);
            EXPECT_NEAR(a.GetX(), b.GetX(), 1e-9);
            EXPECT_NEAR(a.GetY(), b.GetY(), 1e-9);
            EXPECT_EQ(IsNAN(radius), IsNAN(other));
            if (!IsNAN(radius)) {
                EXPECT_NEAR(1 / radius, -1 / other, 1e-9) << along;
            }
        }
    };
    const double straight = GetQuietNAN4Double();
    check(ClothoidC(), ClothoidC(), 400, 100);
    check(BlossC(), BlossC(), straight, 100);
    check(BlossC(), BlossC(), 400, 100);
    check(Parabola3C(), Parabola3C(), straight, 200);
    check(Parabola3C(), Parabola3C(), 400, 200);
}

// The place comes from the curvature alone, step by step.
TEST(Spiral, ACubicParabolaBetweenTwoRadiiBendsFromOneToTheOther)
{
    const double cases[][3] = {{400, 300, 60}, {500, 499, 60}, {1000, 180, 90}, {180, 1000, 90}};
    for (const auto& [from, to, length] : cases) {
        SCOPED_TRACE(testing::Message() << from << " " << to);
        Parabola3C curve;
        ASSERT_EQ(from > to ? curve.CreateEntry({100, 200}, 0.3, from, to, length, false)
                            : curve.CreateExit({100, 200}, 0.3, from, to, length, false),
                  0);
        constexpr int STEPS = 20000;
        const double step = length / STEPS;
        double x = 100, y = 200, direction = 0.3, radius = 0;
        for (int i = 0; i < STEPS; ++i) {
            ASSERT_EQ(curve.CalcRadiusAtDist(radius, (i + 0.5) * step), 0);
            direction += step / std::abs(radius) / 2;
            x += step * std::cos(direction), y += step * std::sin(direction);
            direction += step / std::abs(radius) / 2;
        }
        EXPECT_NEAR(curve.GetToPoint().GetX(), x, 1e-6);
        EXPECT_NEAR(curve.GetToPoint().GetY(), y, 1e-6);
        EXPECT_NEAR(curve.GetToDir(), direction, 1e-7);

        // At the flatter end exactly; at the other one the radius of a parabola is a little larger.
        ASSERT_EQ(curve.CalcRadiusAtDist(radius, from > to ? 0 : length), 0);
        EXPECT_NEAR(std::abs(radius), std::max(from, to), 1e-6);
        ASSERT_EQ(curve.CalcRadiusAtDist(radius, from > to ? length : 0), 0);
        EXPECT_NEAR(std::abs(radius) / std::min(from, to), 1, 0.15);
        ClothoidC clothoid;
        ASSERT_EQ(from > to ? clothoid.CreateEntry({100, 200}, 0.3, from, to, length, false)
                            : clothoid.CreateExit({100, 200}, 0.3, from, to, length, false),
                  0);
        EXPECT_NEAR(curve.GetToDir(), clothoid.GetToDir(), 0.02);
    }
}

TEST(Spiral, FitsBetweenTwoPoints)
{
    ClothoidC curve;
    const Point3DC from(-130.5946, -90.6029), to(-81.1026, -96.6593);
    ASSERT_EQ(curve.CreateEntry(from, to, 100, 50, false), 0);
    EXPECT_NEAR(curve.GetFromDir(), 6.078130, 1e-6);
    EXPECT_NEAR(curve.GetToDir(), 0.044945, 1e-6);
    EXPECT_TRUE(IsNAN(curve.GetFromRadius()));
    EXPECT_EQ(curve.GetToRadius(), -100);
    EXPECT_EQ(curve.GetLength(), 50);
    EXPECT_EQ(curve.CreateEntry(from, Point3DC(-80, -96), 100, 50, false), E_DEGENERATE);
    EXPECT_EQ(curve.CreateEntry(from, 0.0, 100, 200, 50, false), E_DEGENERATE);
    EXPECT_EQ(curve.CreateEntry(from, 0.0, 100, -50, false), E_DEGENERATE);
    EXPECT_EQ(curve.GetToRadius(), -100);
}

TEST(Spiral, ProjectsBackFarFromTheOrigin)
{
    BlossC curve;
    ASSERT_EQ(curve.CreateExit(Point3DC(5e6, 6e6), 2.0, 150, 90, true), 0);
    for (const double along : {0.0, 0.001, 30.0, 77.7, 90.0}) {
        for (const double offset : {-20.0, 0.0, 20.0}) {
            Point3DC point, foot;
            double at = -1, aside = -1;
            ASSERT_EQ(curve.ComputePointAlongCurve(along, offset, point), 0);
            ASSERT_EQ(curve.ProjectPointToCurve(point, PT_CURVE, foot, SE_NONE, &at, &aside), 0) << along << offset;
            EXPECT_NEAR(at, along, 1e-8);
            EXPECT_NEAR(aside, offset, 1e-8);
        }
    }
}

TEST(Spiral, IntersectsOthers)
{
    ClothoidC a, b;
    ASSERT_EQ(a.CreateEntry(Point3DC(0, 0), 0.0, 50, 60, false), 0);
    ASSERT_EQ(b.CreateEntry(Point3DC(0, 10), 0.0, 50, 60, true), 0);
    Point3DCollectionC points;
    std::vector<double> along;
    ASSERT_EQ(a.Intersect(b, points, SE_NONE, &along), 0);
    ASSERT_EQ(points.size(), 1u);
    EXPECT_NEAR(points[0].GetY(), 5, 1e-8); // mirror images of each other
    Point3DC point;
    a.ComputePointAlongCurve(along[0], 0, point);
    EXPECT_NEAR(point.GetX(), points[0].GetX(), 1e-8);

    EXPECT_EQ(a.Intersect(a, points), E_NO_RESULT);
    ASSERT_EQ(a.Intersect(LineC(Point3DC(-5, 5), Point3DC(80, 5)), points), 0);
    EXPECT_NEAR(points[0].GetX(), point.GetX(), 1e-8);
    CircularArcC arc;
    arc.Create(Point3DC(30, -10), Point3DC(30, 20), 15, true);
    ASSERT_EQ(arc.Intersect(a, points), 0);
    EXPECT_NEAR(std::hypot(points[0].GetX() - 30, points[0].GetY() - 5), 15, 1e-8);
}

TEST(Parabola, FollowsTheProfile)
{
    Parabola2C crest;
    ASSERT_EQ(crest.Create(Point3DC(0, 100), Point3DC(50, 101), Point3DC(100, 100)), 0);
    EXPECT_NEAR(crest.GetParameter(), -2500, 1e-9);
    EXPECT_NEAR(crest.GetGradeOut(), -0.02, 1e-15);
    Point3DC point;
    double radius = 0, offset = 0;
    ASSERT_EQ(crest.ComputePointAlongCurve(30, 0, point, PT_X_AXIS), 0);
    EXPECT_NEAR(point.GetY(), 100.42, 1e-9);
    ASSERT_EQ(crest.ComputePointAlongCurve(50, 0, point, PT_X_AXIS, SE_NONE, nullptr, &radius), 0);
    EXPECT_NEAR(radius, 2500, 1e-6);
    ASSERT_EQ(crest.ProjectPointToCurve(Point3DC(50, 101), PT_CURVE, point, SE_NONE, nullptr, &offset), 0);
    EXPECT_NEAR(offset, -0.5, 1e-9);
    ASSERT_EQ(crest.ProjectPointToCurve(Point3DC(50, 101), PT_X_AXIS, point, SE_NONE, nullptr, &offset), 0);
    EXPECT_NEAR(offset, 0.5, 1e-9);

    Parabola2C steep;
    ASSERT_EQ(steep.Create(Point3DC(35, 503.2143), Point3DC(85, 503.4091), 0.071429, -0.063636), 0);
    EXPECT_NEAR(steep.GetLength(), 50.038358, 1e-6);
    EXPECT_NEAR(steep.GetFromDir(), 0.0713079, 1e-7);
    EXPECT_NEAR(steep.GetToDir(), -0.0635503, 1e-7);
    EXPECT_NEAR(steep.GetFromRadius(), 373.0289, 1e-4);
    EXPECT_NEAR(steep.GetToRadius(), 372.4431, 1e-4);
    EXPECT_EQ(steep.Create(Point3DC(0, 0), Point3DC(10, 1), 0.1, 0.1), E_DEGENERATE);
    EXPECT_EQ(steep.Create(Point3DC(10, 0), Point3DC(0, 1), 100.0), E_DEGENERATE);
}

TEST(MultipointCurve, RunsFromPointToPoint)
{
    MultipointCurveC curve;
    ASSERT_EQ(curve.Create({{0, 0, 10}, {10, 0, 20}, {10, 0, 20}, {10, 10, 0}}), 0);
    EXPECT_DOUBLE_EQ(curve.GetLength(), 20);
    EXPECT_EQ(curve.GetPointCount(), 2u);
    Point3DC point;
    double along = 0, offset = 0;
    ASSERT_EQ(curve.ComputePointAlongCurve(15, 1, point), 0);
    EXPECT_DOUBLE_EQ(point.GetX(), 11);
    EXPECT_DOUBLE_EQ(point.GetZ(), 10);
    ASSERT_EQ(curve.ProjectPointToCurve(Point3DC(13, -4), PT_CURVE, point, SE_NONE, &along, &offset), 0);
    EXPECT_DOUBLE_EQ(along, 10);
    EXPECT_DOUBLE_EQ(offset, 5);
    curve.SetToPoint(Point3DC(10, 10, 40));
    ASSERT_EQ(curve.ComputePointAlongCurve(15, 1, point), 0);
    EXPECT_DOUBLE_EQ(point.GetZ(), 30);
    ASSERT_EQ(curve.Rotate(RotationC(0, 0, pi / 2)), 0); // clockwise
    EXPECT_NEAR(curve.GetToPoint().GetX(), 10, 1e-12);
    EXPECT_NEAR(curve.GetToPoint().GetY(), -10, 1e-12);
    Point3DCollectionC points;
    ASSERT_EQ(curve.Intersect(LineC(Point3DC(-5, -5), Point3DC(20, -5)), points), 0);
    EXPECT_NEAR(points[0].GetX(), 0, 1e-12);
}

TEST(Elements, KeepTheirShapeThroughStorageAndTransformation)
{
    std::vector<RefCountPtrC<SegmentC>> aElements;
    const auto add = [&]<class T>(T element, ResultT result) {
        EXPECT_EQ(result, 0);
        aElements.push_back(element.Clone().template Cast<SegmentC>());
    };
    ClothoidC clothoid;
    BlossC bloss;
    Parabola3C cubic;
    CircularArcC arc;
    MultipointCurveC chain;
    add(clothoid, clothoid.CreateEntry(Point3DC(0, 0), 0.4, 300, 100, 50, true));
    add(bloss, bloss.CreateExit(Point3DC(0, 0), 0.4, 100, 50, true));
    add(cubic, cubic.CreateExit(Point3DC(0, 0), 0.4, 100, 50, false));
    add(arc, arc.Create(Point3DC(0, 0), Point3DC(20, 20), Point3DC(0, 60)));
    add(chain, chain.Create({{0, 0}, {10, 0}, {10, 10}}));
    const TransformationC transform({100, 50, 0}, {0, 0, 0.3}, {2, -2, 1}); // mirrors
    for (const auto& element : aElements) {
        SCOPED_TRACE(element->GetGeometryType());
        const auto image = LoadGeometry(SaveGeometry(*element)).Cast<SegmentC>();
        ASSERT_TRUE(image);
        EXPECT_EQ(image->GetToDir(), element->GetToDir());
        const double along = element->GetLength() * 0.3;
        Point3DC expected, point;
        element->ComputePointAlongCurve(along, 3, expected);
        ASSERT_EQ(expected.Transform(transform), 0);
        ASSERT_EQ(image->Transform(transform), 0);
        EXPECT_NEAR(image->GetLength(), 2 * element->GetLength(), 1e-9);
        ASSERT_EQ(image->ComputePointAlongCurve(2 * along, -6, point), 0);
        EXPECT_NEAR(point.GetX(), expected.GetX(), 1e-8);
        EXPECT_NEAR(point.GetY(), expected.GetY(), 1e-8);
    }
}
