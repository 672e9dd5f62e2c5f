#include "Common/RCL/Functions.h"
#include "Common/RCL/Test/Road.h"
#include "Shapecalc/MultipointCurve.h"

#include <gtest/gtest.h>
#include <random>

namespace RCL {
using GMP::Point3DC;
using GMP::RefCountPtrC;
using std::numbers::pi;

namespace {
constexpr double TENTH_MILLIMETRE = 1e-4;
using ProjectionsT = CollectionC<RefCountPtrC<Project3DResultC>>;
using CrossingsT = CollectionC<RefCountPtrC<Intersect3DResultC>>;

RefCountPtrC<StringlineC> MakeChain(std::initializer_list<Point3DC> points)
{
    const auto polyline = GMP::MakeRef<GMP::Polyline3DC>();
    for (const Point3DC* p = points.begin(); p + 1 != points.end(); ++p)
        polyline->AddSegment(GMP::LineC(p[0], p[1]));
    return MakeStringline(polyline);
}

const Project3DResultC* GetNearest(const ProjectionsT& results)
{
    const Project3DResultC* nearest = nullptr;
    for (const auto& result : results) {
        if (!nearest || RCL_Abs(result->GetOffset(ALIGNMENT_HZ)) < RCL_Abs(nearest->GetOffset(ALIGNMENT_HZ)))
            nearest = result.Get();
    }
    return nearest;
}

// With tight bends, kinks and elements without length
RefCountPtrC<GMP::Polyline3DC> MakeWindingLine(std::mt19937& random)
{
    std::uniform_real_distribution<double> turn(-2.5, 2.5), length(5, 60);
    const auto polyline = GMP::MakeRef<GMP::Polyline3DC>();
    Point3DC last(0, 0);
    double direction = 0;
    for (int i = 0; i < 60; ++i) {
        GMP::LineC straight;
        straight.Create(last, direction, length(random));
        polyline->AddSegment(straight);
        last = straight.GetToPoint();
        if (i % 7 == 3)
            polyline->AddSegment(GMP::LineC(last, last));
        if (i % 5 == 4) {
            direction += turn(random) / 2; // a kink
            continue;
        }
        const double change = turn(random), radius = 10 + length(random);
        const double chord = 2 * radius * std::sin(std::abs(change) / 2);
        const Point3DC to(last.GetX() + chord * std::cos(direction + change / 2),
                          last.GetY() + chord * std::sin(direction + change / 2));
        GMP::CircularArcC arc;
        EXPECT_EQ(arc.Create(last, to, radius, change < 0), 0);
        polyline->AddSegment(arc);
        last = to;
        direction += change;
    }
    return polyline;
}
} // namespace

TEST(Stringline, SetsOutWhereTheFormulasSayAndFindsBack)
{
    const AlignmentC alignment = MakeAlignment();
    AddProfile(*alignment.plan, alignment.GetLength());
    const auto line = MakeStringline(alignment.plan);
    RefCountPtrC<Polyline3DInfoI> info;
    for (double distance = 0; distance <= alignment.GetLength(); distance += 12.5) {
        for (const double offset : {-7.5, 0.0, 12.0}) {
            SCOPED_TRACE(testing::Message() << distance << " " << offset);
            RefCountPtrC<Compute3DResultC> place;
            line->ComputePointAlongCurve2D(distance, offset, 0, info, place);
            ASSERT_TRUE(place);
            const Point3DC expected = alignment.GetPointAt(distance);
            const double direction = alignment.GetDirectionAt(distance);
            const auto& point = place->GetOffsetPt();
            ASSERT_NEAR(point.GetX(), expected.GetX() + offset * std::sin(direction), TENTH_MILLIMETRE);
            ASSERT_NEAR(point.GetY(), expected.GetY() - offset * std::cos(direction), TENTH_MILLIMETRE);
            ASSERT_NEAR(point.GetZ(), GetProfileHeight(distance), TENTH_MILLIMETRE);

            InfosT infos;
            ProjectionsT feet;
            ASSERT_GE(line->ProjectPointToCurve(Point3DC(point.GetX(), point.GetY(), point.GetZ() + 1), infos, feet),
                      1u);
            const Project3DResultC* foot = GetNearest(feet);
            ASSERT_NEAR(foot->GetDistance2D(BASE_PROJ_HZ).GetDbl(), distance, TENTH_MILLIMETRE);
            ASSERT_NEAR(foot->GetOffset(ALIGNMENT_HZ).GetDbl(), offset, TENTH_MILLIMETRE);
            ASSERT_NEAR(foot->GetBasePt(BASE_PROJ_HZ).GetZ(), GetProfileHeight(distance), TENTH_MILLIMETRE);
            // Square to the profile, above it
            if (distance > 1 && distance < alignment.GetLength() - 1) {
                ASSERT_NEAR(foot->GetOffset(ALIGNMENT_VT).GetDbl(), 1, 0.001);
            }
        }
    }
}

TEST(Stringline, AnswersTheSameWithAndWithoutHints)
{
    const AlignmentC alignment = MakeAlignment();
    const auto line = MakeStringline(alignment.plan);
    std::mt19937 random(5);
    std::uniform_real_distribution<double> step(-3, 8), offset(-20, 20);
    InfosT hints;
    double distance = 5;
    for (; distance < alignment.GetLength() - 5; distance = std::max(1.0, distance + step(random))) {
        Point3DC point = alignment.GetPointAt(distance);
        GMP::VertexC aside;
        const double wanted = offset(random);
        RCL_Traverse(point, alignment.GetDirectionAt(distance), 0, wanted, aside);
        ProjectionsT followed, searched;
        InfosT fresh;
        line->ProjectPointToCurve(Point3DC(aside), hints, followed);
        line->ProjectPointToCurve(Point3DC(aside), fresh, searched);
        ASSERT_EQ(hints.GetCount(), followed.GetCount());
        ASSERT_GE(followed.GetCount(), 1u);
        const auto* foot = GetNearest(searched);
        ASSERT_NEAR(foot->GetDistance2D(BASE_PROJ_HZ).GetDbl(), distance, 1e-3);
        ASSERT_NEAR(GetNearest(followed)->GetDistance2D(BASE_PROJ_HZ).GetDbl(), distance, 1e-3);
        ASSERT_NEAR(foot->GetOffset(ALIGNMENT_HZ).GetDbl(), wanted, 1e-3);
    }
}

TEST(Stringline, FindsEveryFootThatItsElementsHave)
{
    std::mt19937 random(11);
    std::uniform_real_distribution<double> anywhere(-250, 250);
    const auto polyline = MakeWindingLine(random);
    const Point3DC last = polyline->GetToPoint();
    const auto line = MakeStringline(polyline);
    for (int i = 0; i < 500; ++i) {
        const Point3DC point(last.GetX() / 2 + anywhere(random), last.GetY() / 2 + anywhere(random));
        InfosT infos;
        ProjectionsT feet;
        line->ProjectPointToCurve(point, infos, feet);
        for (unsigned k = 0; k < polyline->GetSegmentCount(); ++k) {
            RefCountPtrC<GMP::SegmentC> segment;
            Point3DC foot;
            double along = 0, offset = 0;
            polyline->GetSegment(k, segment);
            if (segment->ProjectPointToCurve(point, GMP::PT_CURVE, foot, GMP::SE_NONE, &along, &offset) != 0)
                continue;
            EXPECT_TRUE(std::any_of(feet.begin(), feet.end(),
                                    [&](const auto& f) {
                                        return std::hypot(f->GetBasePt(BASE_PROJ_HZ).GetX() - foot.GetX(),
                                                          f->GetBasePt(BASE_PROJ_HZ).GetY() - foot.GetY()) < 1e-6;
                                    }))
                << i << " element " << k << " along " << along << " of " << segment->GetLength() << " offset "
                << offset;
        }
    }
}

TEST(Stringline, FindsEveryCrossingThatItsElementsHave)
{
    std::mt19937 random(12);
    std::uniform_real_distribution<double> anywhere(-250, 250), direction(0, 2 * pi);
    const auto polyline = MakeWindingLine(random);
    const Point3DC last = polyline->GetToPoint();
    const auto line = MakeStringline(polyline);
    for (int i = 0; i < 500; ++i) {
        GMP::LineC cut;
        Point3DC from(last.GetX() / 2 + anywhere(random), last.GetY() / 2 + anywhere(random));
        const double along = direction(random);
        RCL_Traverse(from, along, -5000, 0, from);
        cut.Create(from, along, 10000);
        InfosT infos;
        CrossingsT crossings;
        line->Intersect(cut, infos, crossings);
        unsigned count = 0;
        for (unsigned k = 0; k < polyline->GetSegmentCount(); ++k) {
            RefCountPtrC<GMP::SegmentC> segment;
            GMP::Point3DCollectionC places;
            polyline->GetSegment(k, segment);
            segment->Intersect(cut, places);
            count += static_cast<unsigned>(places.size());
        }
        const auto isOnPath = [](const auto& c) { return c->GetExtStatus(ALIGNMENT_HZ) == EXT_ON_PATH; };
        EXPECT_EQ(std::count_if(crossings.begin(), crossings.end(), isOnPath), count) << i;
    }
}

TEST(Stringline, HasCornersWithTheOffsetOfTheirSide)
{
    const auto line = MakeChain({{-10, -10}, {-8, -8}, {-8, -8}, {-8, -6}});
    const struct {
        Point3DC point;
        double offset, direction;
    } aCases[] = {{{-7, -8.25}, 1.0308, 1.3258}, {{-6.5, -8.1}, 1.5033, 1.5042}};
    for (const auto& expected : aCases) {
        InfosT infos;
        ProjectionsT feet;
        ASSERT_EQ(line->ProjectPointToCurve(expected.point, infos, feet), 1u);
        EXPECT_EQ(feet[0]->GetSegmentType(ALIGNMENT_HZ, BASE_PROJ_HZ), SEG_CORNER);
        EXPECT_NEAR(feet[0]->GetDistance2D(BASE_PROJ_HZ).GetDbl(), 2.8284, 5e-5);
        EXPECT_NEAR(feet[0]->GetOffset(ALIGNMENT_HZ).GetDbl(), expected.offset, 5e-5);
        EXPECT_NEAR(feet[0]->GetDirection(ALIGNMENT_HZ, BASE_PROJ_HZ).GetDbl(), expected.direction, 5e-5);
        // Again, with the corner as hint, and coming from the other side
        ASSERT_EQ(line->ProjectPointToCurve(expected.point, infos, feet), 1u);
        EXPECT_NEAR(feet[0]->GetOffset(ALIGNMENT_HZ).GetDbl(), expected.offset, 5e-5);
    }
}

TEST(Stringline, GoesOnBeyondItsEndsUnlessToldNotTo)
{
    const auto line = MakeChain({{0, 0}, {100, 0}});
    InfosT infos;
    ProjectionsT feet;
    ASSERT_EQ(line->ProjectPointToCurve(Point3DC(105, -3), infos, feet), 1u);
    EXPECT_EQ(feet[0]->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ), EXT_END);
    EXPECT_NEAR(feet[0]->GetDistance2D(BASE_PROJ_HZ).GetDbl(), 105, 1e-9);
    EXPECT_NEAR(feet[0]->GetOffset(ALIGNMENT_HZ).GetDbl(), 3, 1e-9);
    line->UseExtensions(false);
    EXPECT_EQ(line->ProjectPointToCurve(Point3DC(105, -3), infos, feet), 0u);

    RefCountPtrC<Polyline3DInfoI> info;
    RefCountPtrC<Compute3DResultC> place;
    line->ComputePointAlongCurve2D(-5, 0, 0, info, place);
    ASSERT_TRUE(place);
    EXPECT_EQ(place->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ), EXT_START);
    EXPECT_NEAR(place->GetBasePt(BASE_PROJ_HZ).GetX(), -5, 1e-9);
    EXPECT_EQ(info->GetStartDistance(ALIGNMENT_HZ, 2, BASE_PROJ_HZ), -1e6);
    line->ComputePointAlongCurve2D(DoubleC(), 0, 0, info, place);
    EXPECT_FALSE(place);
    EXPECT_FALSE(info);
    EXPECT_EQ(line->ProjectPointToCurve(Point3DC(), infos, feet), 0u);
}

TEST(Stringline, TakesNoHintsOfAnotherLine)
{
    const auto line = MakeChain({{0, 0}, {100, 0}}), other = MakeChain({{0, 50}, {100, 50}});
    RefCountPtrC<Polyline3DInfoI> info;
    RefCountPtrC<Compute3DResultC> place;
    other->ComputePointAlongCurve2D(10, 0, 0, info, place);
    line->ComputePointAlongCurve2D(10, 0, 0, info, place);
    ASSERT_TRUE(place);
    EXPECT_EQ(place->GetBasePt(BASE_PROJ_HZ).GetY(), 0);
    InfosT infos;
    ProjectionsT feet;
    other->ProjectPointToCurve(Point3DC(20, 5), infos, feet);
    ASSERT_EQ(line->ProjectPointToCurve(Point3DC(20, 5), infos, feet), 1u);
    EXPECT_EQ(feet[0]->GetOffset(ALIGNMENT_HZ).GetDbl(), -5);
}

TEST(Stringline, LeavesGapsOutOfItsDistances)
{
    const auto polyline = GMP::MakeRef<GMP::Polyline3DC>();
    polyline->AddSegment(GMP::LineC(Point3DC(0, 0), Point3DC(100, 0)));
    polyline->AddSegment(GMP::LineC(Point3DC(150, 0), Point3DC(300, 0)));
    polyline->GetVerticalAlignment()->AddSegment(GMP::LineC(Point3DC(0, 10), Point3DC(100, 11)));
    polyline->GetVerticalAlignment()->AddSegment(GMP::LineC(Point3DC(150, 20), Point3DC(300, 21.5)));
    const auto line = MakeStringline(polyline);
    InfosT infos;
    ProjectionsT feet;
    ASSERT_EQ(line->ProjectPointToCurve(Point3DC(120, 4), infos, feet), 1u);
    EXPECT_EQ(feet[0]->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ), EXT_GAP);
    EXPECT_NEAR(feet[0]->GetDistance2D(BASE_PROJ_HZ).GetDbl(), 100, 1e-9);
    EXPECT_TRUE(GMP::IsNAN(feet[0]->GetBasePt(BASE_PROJ_HZ).GetZ()));

    RefCountPtrC<Polyline3DInfoI> info;
    RefCountPtrC<Compute3DResultC> place;
    line->ComputePointAlongCurve2D(150, 0, 0, info, place);
    ASSERT_TRUE(place);
    EXPECT_NEAR(place->GetBasePt(BASE_PROJ_HZ).GetX(), 200, 1e-9);
    EXPECT_NEAR(place->GetBasePt(BASE_PROJ_HZ).GetZ(), 20.5, 1e-9);

    // Just behind the gap, and at the ends as their stations are rounded
    for (const auto& [distance, east] : {std::pair(100.00001, 150.00001), {250.00005, 300}, {-0.00005, 0}}) {
        line->ComputePointAlongCurve2D(distance, 0, 0, info, place);
        ASSERT_TRUE(place) << distance;
        EXPECT_NEAR(place->GetBasePt(BASE_PROJ_HZ).GetX(), east, 1e-9);
        EXPECT_EQ(place->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ), EXT_ON_PATH);
    }

    CrossingsT crossings;
    infos.RemoveAll();
    ASSERT_EQ(line->Intersect(GMP::LineC(Point3DC(150, -10), Point3DC(150, 10)), infos, crossings), 1u);
    EXPECT_EQ(crossings[0]->GetExtStatus(ALIGNMENT_HZ), EXT_ON_PATH);
}

TEST(Stringline, SetsOutSquareToItsProfile)
{
    const AlignmentC alignment = MakeAlignment();
    AddProfile(*alignment.plan, alignment.GetLength());
    const auto line = MakeStringline(alignment.plan);
    RefCountPtrC<Polyline3DInfoI> info;
    RefCountPtrC<Compute3DResultC> place;
    line->ComputePointAlongCurve2D(100, 0, 5, info, place); // 5 m above a slope of 2 %
    ASSERT_TRUE(place);
    EXPECT_NEAR(place->GetOffsetPt().GetZ(), 407, 1e-9);
    const double back = 5 * 0.02 / (1 + 0.02 * 0.02);
    EXPECT_NEAR(place->GetDistance2D(BASE_PROJ_VT).GetDbl(), 100 + back, 1e-9);
    EXPECT_NEAR(place->GetBasePt(BASE_PROJ_VT).GetZ(), 402 + 0.02 * back, 1e-9);
    EXPECT_NEAR(place->GetDistance3D(BASE_PROJ_HZ).GetDbl(), 100 * std::hypot(1, 0.02), 1e-9);

    RefCountPtrC<Polyline3DInfoI> other;
    RefCountPtrC<Compute3DResultC> same;
    line->ComputePointAlongCurve3D(100 * std::hypot(1, 0.02), 0, 0, other, same);
    ASSERT_TRUE(same);
    EXPECT_NEAR(same->GetDistance2D(BASE_PROJ_HZ).GetDbl(), 100, 1e-9);
    EXPECT_NEAR(same->GetBasePt(BASE_PROJ_HZ).GetX(), place->GetBasePt(BASE_PROJ_HZ).GetX(), 1e-8);

    // A crest has a positive radius in both results, and what is above it lies above.
    line->ComputePointAlongCurve2D(300, 0, 1, info, place);
    EXPECT_NEAR(place->GetRadius(ALIGNMENT_VT, BASE_PROJ_HZ).GetDbl(), 2000, 1);
    InfosT infos;
    ProjectionsT feet;
    ASSERT_GE(line->ProjectPointToCurve(Point3DC(place->GetOffsetPt()), infos, feet), 1u);
    EXPECT_NEAR(feet[0]->GetRadius(ALIGNMENT_VT, BASE_PROJ_VT).GetDbl(), 2000, 1);
    EXPECT_NEAR(feet[0]->GetOffset(ALIGNMENT_VT).GetDbl(), 1, 1e-4);
}

TEST(Stringline, IsCrossedWhereItsElementsAre)
{
    const AlignmentC alignment = MakeAlignment();
    const auto line = MakeStringline(alignment.plan);
    InfosT hints;
    for (double distance = 1; distance < alignment.GetLength(); distance += 9.7) {
        SCOPED_TRACE(distance);
        const Point3DC place = alignment.GetPointAt(distance);
        GMP::LineC cut;
        Point3DC from;
        const double across = alignment.GetDirectionAt(distance) - 1.2;
        RCL_Traverse(place, across, -30, 0, from);
        cut.Create(from, across, 60);
        CrossingsT followed, searched;
        InfosT fresh;
        line->Intersect(cut, fresh, searched);
        line->Intersect(cut, hints, followed);
        for (const CrossingsT* crossings : {&searched, &followed}) {
            ASSERT_TRUE(std::any_of(crossings->begin(), crossings->end(), [&](const auto& crossing) {
                return std::abs(crossing->GetDistance2D().GetDbl() - distance) < TENTH_MILLIMETRE &&
                       std::abs(crossing->GetOffsetHz().GetDbl() - 30) < TENTH_MILLIMETRE;
            }));
        }
    }
    GMP::LineC none;
    CrossingsT crossings;
    EXPECT_EQ(line->Intersect(none, hints, crossings), 0u);
    EXPECT_TRUE(hints.IsEmpty());
}

TEST(Stringline, IsCrossedOnceAtItsStartAndAtJoints)
{
    const auto line = MakeChain({{0, 0}, {100, 0}, {200, 20}});
    CrossingsT crossings;
    for (const double x : {0.0, 100.0}) {
        InfosT infos;
        ASSERT_EQ(line->Intersect(GMP::LineC(Point3DC(x, -10), Point3DC(x, 10)), infos, crossings), 1u) << x;
        EXPECT_EQ(crossings[0]->GetExtStatus(ALIGNMENT_HZ), EXT_ON_PATH);
        // With the place on the extension as hint
        infos.RemoveAll();
        line->Intersect(GMP::LineC(Point3DC(-5, -10), Point3DC(-5, 10)), infos, crossings);
        EXPECT_EQ(crossings[0]->GetExtStatus(ALIGNMENT_HZ), EXT_START);
        ASSERT_EQ(line->Intersect(GMP::LineC(Point3DC(x, -10), Point3DC(x, 10)), infos, crossings), 1u) << x;
        EXPECT_EQ(crossings[0]->GetExtStatus(ALIGNMENT_HZ), EXT_ON_PATH);
    }
}

TEST(Stringline, IsChordedWithinItsTolerance)
{
    const auto straight = MakeChain({{0, 0}, {10, 0}});
    CollectionC<RefCountPtrC<ChordedPointC>> points;
    straight->GetChordedLine(points, 0.01, 2, 0.01);
    const double aExpected[] = {0.002, 2.002, 4.002, 6.002, 8.002, 9.9995, 10.0015};
    ASSERT_EQ(points.GetCount(), std::size(aExpected));
    for (unsigned i = 0; i < points.GetCount(); ++i)
        EXPECT_NEAR(points[i]->GetEasting(), aExpected[i], 1e-9);

    const AlignmentC alignment = MakeAlignment();
    const auto line = MakeStringline(alignment.plan);
    line->GetChordedLine(points, 0.01, 50, 0.01);
    ASSERT_GT(points.GetCount(), 20u);
    for (unsigned i = 1; i < points.GetCount(); ++i) {
        const double middle = (points[i]->GetChainage() + points[i - 1]->GetChainage()) / 2;
        const Point3DC on = alignment.GetPointAt(middle);
        double along = 0, offset = 0;
        ProjectPointToSegment({points[i - 1]->GetEasting(), points[i - 1]->GetNorthing()},
                              {points[i]->GetEasting(), points[i]->GetNorthing()}, on, along, offset, nullptr, nullptr,
                              0);
        EXPECT_LT(std::abs(offset), 0.0101);
    }
}

TEST(PolylineInfo, WalksChordsOfAMultipointCurve)
{
    GMP::MultipointCurveC chain;
    ASSERT_EQ(chain.Create({{0, 0}, {0, 0}, {10, 0}, {10, 0}, {10, 10}, {10, 10}}), 0);
    const auto polyline = GMP::MakeRef<GMP::Polyline2DC>();
    polyline->AddSegment(chain);
    PolylineInfoC info;
    ASSERT_TRUE(info.SetPolyline(RefCountPtrC<const GMP::PolycurveC>(polyline)));
    std::vector<IndexPointC> places;
    while (info.MoveNext() && info.GetExtStatus() == EXT_ON_PATH)
        places.push_back(info.MakeIndexPoint());
    ASSERT_EQ(places.size(), 2u);
    EXPECT_DOUBLE_EQ(places[1].GetDistance(), 10);
    ASSERT_TRUE(info.MovePrevious());
    EXPECT_TRUE(info.GetPosition().HasSameIndices(places[1]));
    ASSERT_TRUE(info.MovePrevious());
    EXPECT_TRUE(info.GetPosition().HasSameIndices(places[0]));
    EXPECT_TRUE(info.GetSegment().IsFirst());
    ASSERT_TRUE(info.MoveTo(places[1]));
    EXPECT_DOUBLE_EQ(info.GetSubSegment().GetStartPoint().GetX(), 10);
    EXPECT_TRUE(info.GetSegment().IsLast());
}

TEST(AreaOfInterest, HoldsItsStartButNotItsEnd)
{
    IndexPointHzC start;
    start.extStatus = EXT_ON_PATH;
    start.segmentIndex = 3;
    AreaOfInterestC area(start, {0, 5, 0, EXT_ON_PATH});
    EXPECT_TRUE(area.Contains({0, 3, 0, EXT_ON_PATH}));
    EXPECT_TRUE(area.Contains({0, 4, 7, EXT_ON_PATH}));
    EXPECT_FALSE(area.Contains({0, 5, 0, EXT_ON_PATH}));
    EXPECT_FALSE(area.Contains({0, 0, 0, EXT_START}));
    EXPECT_FALSE(area.Contains({0, 0, 0, EXT_GAP}));
    area.end = {2, 0, 0, EXT_END};
    EXPECT_TRUE(area.Contains({1, 99, 0, EXT_GAP}));
}
} // namespace RCL
