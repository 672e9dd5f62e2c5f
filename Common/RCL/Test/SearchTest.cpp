#include "Common/RCL/Functions.h"
#include "Common/RCL/PolylineInfo.h"
#include "Common/RCL/Test/Road.h"

#include <gtest/gtest.h>
#include <random>

// Searches without a hint, against a plain walk over all elements
namespace RCL {
using GMP::Point3DC;
using GMP::RefCountPtrC;
using std::numbers::pi;

namespace {
using ProjectionsT = CollectionC<RefCountPtrC<Project3DResultC>>;

ProjectionsT Project(const StringlineC& line, const Point3DC& point)
{
    InfosT infos;
    ProjectionsT feet;
    line.ProjectPointToCurve(point, infos, feet);
    return feet;
}

bool HasFootAt(const ProjectionsT& feet, double distance)
{
    return std::any_of(feet.begin(), feet.end(), [&](const auto& foot) {
        return std::abs(foot->GetDistance2D(BASE_PROJ_HZ).GetDbl() - distance) < 1e-4;
    });
}

// Straights and arcs from nearly straight to nearly a circle, with kinks from a trace to a hairpin
RefCountPtrC<GMP::Polyline3DC> MakeDesign(std::mt19937& random)
{
    const auto between = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
    const auto oneOf = [&](std::vector<double> limits) { return limits[random() % limits.size()] * between(-1, 1); };
    const auto polyline = GMP::MakeRef<GMP::Polyline3DC>();
    Point3DC last(0, 0);
    double direction = between(0, 2 * pi);
    for (int i = 0; i < 12; ++i) {
        direction += oneOf({0, 0, 0.002, 0.5, 3.1});
        const double turn = oneOf({0, 0, 0.002, 0.5, 1.6, 6.2}), length = between(5, 150);
        const double radius = length / std::abs(turn);
        const double chord = turn == 0 ? length : 2 * radius * std::sin(std::abs(turn) / 2);
        Point3DC middle, to;
        RCL_Traverse(last, direction + turn / 2, chord, 0, to);
        RCL_Traverse(last, direction + turn / 4, 2 * radius * std::sin(std::abs(turn) / 4), 0, middle);
        GMP::CircularArcC arc;
        if (turn != 0 && arc.Create(last, middle, to) == 0)
            polyline->AddSegment(arc);
        else
            polyline->AddSegment(GMP::LineC(last, to));
        last = to;
        direction += turn;
    }
    return polyline;
}

void ExpectAllFeet(const StringlineC& line, PolylineInfoC walker, const Point3DC& point)
{
    const auto feet = Project(line, point);
    do {
        ProjectResultPtrT foot;
        walker.Project(point, foot);
        if (foot) {
            EXPECT_TRUE(HasFootAt(feet, foot->GetDistance().GetDbl())) << foot->GetDistance().GetDbl();
        }
    } while (walker.MoveNext());
}

void ExpectAllCrossings(const StringlineC& line, PolylineInfoC walker, const GMP::LineC& cut)
{
    InfosT infos;
    CollectionC<RefCountPtrC<Intersect3DResultC>> found;
    line.Intersect(cut, infos, found);
    do {
        IntersectionsT crossings;
        walker.Intersect(cut, crossings);
        for (const auto& crossing : crossings) {
            const double distance = crossing->GetDistance().GetDbl();
            const auto isIt = [&](const auto& c) { return std::abs(c->GetDistance2D().GetDbl() - distance) < 1e-4; };
            EXPECT_TRUE(std::any_of(found.begin(), found.end(), isIt)) << distance;
        }
    } while (walker.MoveNext());
}
} // namespace

// The first arc is built the short way round, with a kink at each end.
TEST(Search, FindsPointsOfTheLineAfterALongBendWithKinks)
{
    using A = AlignmentC;
    A design(0, 0, 0);
    design.Add(A::LINE, 50).Add(A::ARC, 174.533, 50).Add(A::ARC, 17.453, 50).Add(A::ARC, 52.36, -50).Add(A::LINE, 50);
    const auto line = MakeStringline(design.plan);
    for (double distance = 0.5; distance < design.GetLength() + 50; ++distance) {
        RefCountPtrC<Polyline3DInfoI> info;
        RefCountPtrC<Compute3DResultC> place;
        line->ComputePointAlongCurve2D(distance, 0, 0, info, place);
        EXPECT_TRUE(HasFootAt(Project(*line, Point3DC(place->GetBasePt(BASE_PROJ_HZ))), distance)) << distance;
    }
}

TEST(Search, MissesNothingOnDesignsWithKinksAndHairpins)
{
    std::mt19937 random(16);
    std::uniform_real_distribution<double> share(0, 1), aside(-1, 1);
    for (int design = 0; design < 150 && !HasFailure(); ++design) {
        SCOPED_TRACE(design);
        const auto polyline = MakeDesign(random);
        const auto line = MakeStringline(polyline);
        PolylineInfoC walker(false);
        ASSERT_TRUE(walker.SetPolyline(RefCountPtrC<const GMP::PolycurveC>(polyline->GetHorizontalAlignment())));
        for (int i = 0; i < 30; ++i) {
            Point3DC point;
            double direction = 0;
            const double reach = i % 2 ? 200 : 0.01;
            polyline->GetHorizontalAlignment()->ComputePointAlongCurve(
                share(random) * polyline->GetHorizontalAlignment()->GetLength(), reach * aside(random), point,
                GMP::PT_CURVE, GMP::SE_NONE, &direction);
            ExpectAllFeet(*line, walker, point);
            GMP::LineC cut;
            cut.Create(point, direction + aside(random) * (i % 4 < 2 ? pi : 0.001), 10);
            ExpectAllCrossings(*line, walker, cut);
        }
    }
}

TEST(Search, GivesACrestAPositiveRadiusInEveryResult)
{
    for (const bool isArc : {false, true}) {
        for (const double radius : {2000.0, -2000.0}) {
            SCOPED_TRACE(testing::Message() << (isArc ? "arc " : "parabola ") << radius);
            AlignmentC design(0, 0, 0);
            design.Add(AlignmentC::LINE, 100);
            const double rise = 50 * 50 / radius;
            GMP::Parabola2C parabola;
            GMP::CircularArcC arc;
            parabola.Create({0, 400}, {50, 400 + rise}, {100, 400}, 100);
            arc.Create(Point3DC(0, 400), Point3DC(50, 400 + rise / 2), Point3DC(100, 400));
            design.plan->GetVerticalAlignment()->AddSegment(isArc ? static_cast<GMP::SegmentC&>(arc) : parabola);
            const auto line = MakeStringline(design.plan);

            RefCountPtrC<Polyline3DInfoI> info;
            RefCountPtrC<Compute3DResultC> place;
            line->ComputePointAlongCurve2D(50, 0, 1, info, place);
            const auto feet = Project(*line, {50, 3, 402});
            InfosT infos;
            CollectionC<RefCountPtrC<Intersect3DResultC>> crossings;
            ASSERT_EQ(line->Intersect(GMP::LineC({50, -5}, {50, 5}), infos, crossings), 1u);
            ASSERT_TRUE(place && feet.GetCount() == 1);
            EXPECT_NEAR(crossings[0]->GetRadius(ALIGNMENT_VT).GetDbl(), radius, 1);
            for (const BaseProjT base : {BASE_PROJ_HZ, BASE_PROJ_VT}) {
                EXPECT_NEAR(place->GetRadius(ALIGNMENT_VT, base).GetDbl(), radius, 1) << base;
                EXPECT_NEAR(feet[0]->GetRadius(ALIGNMENT_VT, base).GetDbl(), radius, 1) << base;
            }
        }
    }
}
} // namespace RCL
