#include "Common/LineToolkit/Geometry/Test/Shapes.h"
#include "Shapecalc/MultipointCurve.h"
#include "Shapecalc/Spiral.h"

namespace {
using namespace GTK;
using namespace Shapes;
using StatusT = GtkDesignPointC::StatusT;

// 100 m north, a quarter circle of 50 m to the right, 100 m east, a quarter of 30 m to the left; from chainage −20
GtkReference2DC Road()
{
    auto road = Chain(Line({0, 0}, {0, 100}), Arc({0, 100}, {50, 150}, 50), Line({50, 150}, {150, 150}),
                      Arc({150, 150}, {180, 180}, -30));
    road.SetStartChainage(-20);
    return road;
}

TEST(Reference, TurnsChainageAndOffsetIntoPositionAndBack)
{
    const double line2 = 80 + 25 * PI, arc2 = line2 + 100, end = arc2 + 15 * PI;
    const struct {
        double chainage, offset, east, north;
        TYPE_DesignPointT type;
    } cases[] = {{-25, 2, 2, -5, DP_EXTENSION},
                 {-20, -2, -2, 0, DP_BEGIN},
                 {13, 4, 4, 33, DP_ON_LINE},
                 {80, -3, -3, 100, DP_JOINT_TO_ARC},
                 {80 + 50 * PI / 6, 10, 50 - 40 * std::cos(PI / 6), 120, DP_ON_ARC},
                 {line2, 1, 50, 149, DP_ARC_TO_LINE},
                 {arc2 + 30 * PI / 6, 10, 170, 180 - 40 * std::cos(PI / 6), DP_ON_ARC},
                 {end, -5, 175, 180, DP_END},
                 {end + 5, 1, 181, 185, DP_EXTENSION}};
    const auto road = Road();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.chainage);
        const auto point = road.ComputePointAtChainage(c.chainage, c.offset);
        EXPECT_TRUE(IsAt(point.position, c.east, c.north));
        EXPECT_EQ(point.type, c.type);
        const auto foot = road.ProjectPoint({c.east, c.north});
        ASSERT_TRUE(foot);
        EXPECT_NEAR(foot->chainage, c.chainage, 1e-5);
        EXPECT_NEAR(foot->offset, c.offset, 1e-5);
    }
}

TEST(Reference, TakesChainagesWithinATenthOfAMillimetreAsTheVertex)
{
    const auto road = Road();
    EXPECT_EQ(road.ComputePointAtChainage(-20.00009, 0).chainage, -20);
    EXPECT_EQ(road.ComputePointAtChainage(-20.0002, 0).type, DP_EXTENSION);
    const auto joint = road.ComputePointAtChainage(79.99995, 0);
    EXPECT_EQ(joint.type, DP_JOINT_TO_ARC);
    EXPECT_EQ(joint.index, 1U);
    EXPECT_TRUE(joint.IsComputed());
    EXPECT_FALSE(road.ComputePointAtChainage(NAN, 0).IsComputed());
    EXPECT_FALSE(GtkReference2DC().ComputePointAtChainage(0, 0).IsComputed());
}

// A² = 200 m · 80 m, by the series of the clothoid
TEST(Reference, FollowsAClothoid)
{
    for (const double side : {1, -1}) {
        GMP::ClothoidC clothoid;
        ASSERT_EQ(clothoid.CreateEntry({0, 0}, PI / 2, 200, 80, side > 0), 0);
        const auto road = Chain(clothoid);
        const double s = 60, t = s * s / (2 * 16000), offset = 3;
        const double ahead = s * (1 - t * t / 10 + std::pow(t, 4) / 216);
        const double aside = s * (t / 3 - std::pow(t, 3) / 42 + std::pow(t, 5) / 1320);
        const double east = side * aside + offset * std::cos(t), north = ahead - side * offset * std::sin(t);
        const auto point = road.ComputePointAtChainage(s, offset);
        EXPECT_TRUE(IsAt(point.position, east, north));
        EXPECT_EQ(point.type, DP_NONE);
        EXPECT_NEAR(road.ProjectPoint({east, north}).value().chainage, s, 1e-5);
        EXPECT_FALSE(GetRadiusAtEnd(clothoid, EndT::Start));
        EXPECT_EQ(GetRadiusAtEnd(clothoid, EndT::End).value().clockwise, side > 0);
        EXPECT_FALSE(road.ContainsOnlyLinesAndArcs());
    }
}

TEST(Reference, HasNoPointBeyondTheCentreOfAnArcButItsEnds)
{
    const auto bend = Chain(Arc({0, 0}, {50, 50}, 50));
    const auto begin = bend.ComputePointAtChainage(0, 60), end = bend.ComputePointAtChainage(25 * PI, 60);
    EXPECT_EQ(begin.type, DP_BEGIN_ON_EXTENSION);
    EXPECT_TRUE(IsAt(begin.position, 60, 0));
    EXPECT_EQ(end.type, DP_END_ON_EXTENSION);
    EXPECT_TRUE(IsAt(end.position, 50, -10));
    EXPECT_EQ(bend.ComputePointAtChainage(10, 50).status, StatusT::BeyondCentre);
    EXPECT_TRUE(bend.ComputePointAtChainage(10, 50).position.IsEmpty());
    EXPECT_TRUE(bend.ComputePointAtChainage(10, -60).IsComputed());
    const auto joint = Road().ComputePointAtChainage(80, 60);
    EXPECT_EQ(joint.type, DP_JOINT_ON_PREVIOUS);
    EXPECT_TRUE(IsAt(joint.position, 60, 100));
}

TEST(Reference, TakesTheEarlierOfEqualFeetAndNoCorner)
{
    const auto hook = Through({{0, 0}, {0, 100}, {100, 100}});
    EXPECT_NEAR(hook.ProjectPoint({10.00005, 90}).value().chainage, 90, 1e-6);
    EXPECT_NEAR(hook.ProjectPoint({10.0002, 90}).value().chainage, 110.0002, 1e-6);
    EXPECT_NEAR(hook.ProjectPoint({12, 90}, 15).value().chainage, 90, 1e-6);
    EXPECT_FALSE(hook.ProjectPoint({-5, 105}));

    // Beyond both ends: the nearer tangent
    EXPECT_NEAR(hook.ProjectPoint({110, -50}).value().chainage, -50, 1e-6);
    EXPECT_NEAR(hook.ProjectPoint({150, -10}).value().chainage, 250, 1e-6);
}

TEST(Reference, FindsTheFootThatLookingAtEveryElementFinds)
{
    std::vector<Point3DC> points;
    for (int i = 0; i < 300; ++i)
        points.emplace_back((20 + i) * std::cos(i * 0.07) + i % 3, (20 + i) * std::sin(i * 0.07));
    const auto coil = Through(points);
    for (int i = 0; i < 200; ++i) {
        const Point3DC position(i * 37 % 700 - 350.5, i * 91 % 700 - 350.25);
        double nearest = INFINITY;
        for (std::size_t k = 0; k < coil.GetSegmentCount(); ++k)
            if (const auto foot = ProjectOn(coil.PlaceOnElement(DP_ON_LINE, 0, k), position, GMP::SE_NONE))
                nearest = std::min(nearest, std::abs(foot->offset));
        if (std::isfinite(nearest)) {
            EXPECT_NEAR(std::abs(coil.ProjectPoint(position).value().offset), nearest, 0.0001);
        }
    }
}

TEST(Reference, ReadsHeightsOnlyWithinItsProfile)
{
    auto road = WithProfile(Line({10, 100}, {110, 108}), Parabola({110, 108}, 200, 0.08, -0.02));
    road.SetStartChainage(500);
    EXPECT_EQ(road.GetProfile().GetStartChainage(), 510);
    EXPECT_NEAR(road.GetHeightAtChainage(509.99995).value(), 100, 1e-6);
    EXPECT_NEAR(road.GetHeightAtChainage(560).value(), 104, 1e-6);
    EXPECT_NEAR(road.GetHeightAtChainage(710).value(), 108 + 8 - 0.1 * 100 * 100 / 400, 1e-6);
    EXPECT_FALSE(road.GetHeightAtChainage(509.9));
    EXPECT_FALSE(road.GetHeightAtChainage(810.1));
    EXPECT_EQ(road.ClassifyProfilePoint(610).type, DP_JOINT_TO_ARC);
    EXPECT_EQ(road.ClassifyProfilePoint(700).type, DP_ON_PARABOLA);
    EXPECT_EQ(road.ClassifyProfilePoint(900).type, DP_UNSET);
}

TEST(Reference, HasTheCornersAndCurvesOfAnIrregularLine)
{
    // The edge of a road: a corner of 5 m and 10 m, then chords of half a degree on a quarter circle of 50 m
    GMP::Point3DCollectionC points{{0, 0}, {3, 4}};
    for (int i = 0; i <= 180; ++i)
        points.emplace_back(53 - 50 * std::cos(i * PI / 360), 14 + 50 * std::sin(i * PI / 360));
    GMP::MultipointCurveC edge;
    edge.Create(points);
    GMP::Polyline2DC line;
    line.AddSegment(edge);
    GtkReference2DC reference;
    ASSERT_TRUE(reference.BuildFromPolyline(line));
    ASSERT_EQ(reference.GetSegmentCount(), 3U);
    EXPECT_EQ(reference.GetSegmentChainage(1), 5);
    EXPECT_NEAR(reference.GetSegmentChainage(2), 15, 1e-9);
    EXPECT_TRUE(IsAt(reference.ComputePointAtChainage(15 + 12.5 * PI, 5).position, 53 - 45 / std::sqrt(2),
                     14 + 45 / std::sqrt(2)));
}

TEST(Reference, IsBuiltWithoutElementsThatHaveNoLength)
{
    const auto build = [](double height) {
        GMP::Polyline2DC line;
        line.AddSegment(Line({0, 0, 0}, {0, 10, 0}));
        line.AddSegment(Line({0, 10, 0}, {0, 10.00005, 0}));
        line.AddSegment(Line({0, 10.00005, 0}, {0, 30, height}));
        GtkReference2DC reference;
        EXPECT_TRUE(reference.BuildFromPolyline(line));
        return reference;
    };
    EXPECT_EQ(build(0).GetSegmentCount(), 2U);
    EXPECT_EQ(build(0).GetSegmentChainage(1), 10);
    EXPECT_FALSE(build(0).Is3DPoints());
    EXPECT_FALSE(build(NAN).Is3DPoints());
    EXPECT_TRUE(build(0.0002).Is3DPoints());

    GtkReference3DC inSpace, read;
    ASSERT_TRUE(inSpace.BuildFrom2DWithHeights(build(4)));
    ASSERT_TRUE(read.Build3DFromPolyline(*inSpace.ExportToPolyline().Cast<GMP::Polyline3DC>()));
    EXPECT_NEAR(read.GetHeightAtChainage(20).value(), 2, 0.0001);
    EXPECT_EQ(read.Compare(inSpace), ComparisonT::Equal);
    ASSERT_TRUE(inSpace.BuildFrom2DWithHeights(build(5)));
    EXPECT_EQ(read.Compare(inSpace), ComparisonT::Different);
}

TEST(Reference, FindsGapsKinksAndOpenAreas)
{
    const auto gap = Chain(Line({0, 0}, {0, 10}), Line({0, 10.0001}, {0, 20}), Line({0.0003, 20.0004}, {0, 30}));
    EXPECT_EQ(gap.CheckContinuity().value().index, 2U);
    EXPECT_NEAR(gap.CheckContinuity()->value, 0.0005, 1e-9);
    EXPECT_FALSE(gap.CheckContinuity(0.001));
    EXPECT_FALSE(Road().CheckTangentContinuity(1e-6));

    // Across north
    const auto kink = Through({{1, 0}, {0, 100}, {1, 200}});
    EXPECT_NEAR(kink.CheckTangentContinuity(0.01).value().value, 2 * std::atan(0.01), 1e-9);
    EXPECT_FALSE(kink.CheckTangentContinuity(0.01, 2));
    EXPECT_NEAR(Through({{0, 0}, {0, 9}, {9, 9}, {0.0002, 0}}).CheckClosure().value().value, 0.0002, 1e-9);
    EXPECT_FALSE(Through({{0, 0}, {0, 9}, {9, 9}, {0, 0}}).CheckClosure());
}

TEST(Reference, TellsAnotherShapeFromALongerOne)
{
    const auto line = Line({0, 0}, {0, 100});
    EXPECT_EQ(Road().Compare(Chain(line)), ComparisonT::Longer);
    EXPECT_EQ(Chain(line).Compare(Road()), ComparisonT::Different);
    EXPECT_EQ(Chain(Arc({0, 0}, {0, 100}, 50)).Compare(Chain(Arc({0, 0}, {0, 100}, -50))), ComparisonT::Different);
}

template <class SpiralT>
void AddSpiral(GtkReference2DC& road)
{
    SpiralT spiral;
    ASSERT_EQ(
        spiral.CreateEntry(*road.GetEndPoint(), road.GetSegment(road.GetSegmentCount() - 1)->GetToDir(), 300, 40, true),
        0);
    road.AddSegment(spiral);
}

TEST(ReferenceEditing, MovesWhatFollowsWithTheTurnOfTheNewElement)
{
    auto road = Road();
    AddSpiral<GMP::ClothoidC>(road);
    AddSpiral<GMP::Parabola3C>(road);
    AddSpiral<GMP::BlossC>(road);
    const auto former = road;
    const Point3DC end = *road.GetEndPoint();

    // A quarter turn to the right about (10, 0), and 10 m on: what led north leads east.
    ASSERT_TRUE(road.InsertSegment(Arc({0, 0}, {10, 10}, 10), 0, AdjustT::MoveAll));
    EXPECT_TRUE(IsAt(*road.GetEndPoint(), 10 + end.GetY(), 10 - end.GetX()));
    EXPECT_FALSE(road.CheckContinuity() || road.CheckTangentContinuity(1e-8));
    EXPECT_TRUE(road.HasBlossCurve());
    EXPECT_EQ(road.GetSpiralType(), ST_CubicParabola);

    ASSERT_TRUE(road.ReplaceSegment(0, Arc({0, 0}, {-10, 10}, -10), AdjustT::MoveAll));
    EXPECT_TRUE(IsAt(*road.GetEndPoint(), -10 - end.GetY(), 10 + end.GetX()));
    EXPECT_FALSE(road.ReplaceSegment(0, Line({0, -5}, {0, 0}), AdjustT::MoveAll));
    ASSERT_TRUE(road.ReplaceSegment(0, Line({0, -5}, {0, 0}), AdjustT::MoveAll, ReplaceT::AnyKind));
    EXPECT_TRUE(IsAt(*road.GetEndPoint(), end.GetX(), end.GetY()));

    road = former;
    ASSERT_TRUE(road.RemoveSegment(1, AdjustT::MoveAll));
    EXPECT_TRUE(IsAt(road.GetSegment(2)->GetToPoint(), -30, 230));
    EXPECT_FALSE(road.CheckContinuity() || road.CheckTangentContinuity(1e-8));

    road = former;
    EXPECT_FALSE(road.RemoveSegment(3, AdjustT::KeepTangent)); // a spiral takes no other start
    EXPECT_EQ(road.Compare(former), ComparisonT::Equal);
}

TEST(ReferenceEditing, TurnsAProfileWithItsParabola)
{
    auto profile = WithProfile(Line({0, 0}, {100, 2}), Parabola({100, 2}, 100, 0.02, -0.02), Line({200, 2}, {300, 0}))
                       .GetProfile();
    ASSERT_TRUE(profile.ReplaceSegment(0, Line({0, 0}, {100, 5}), AdjustT::MoveAll));
    EXPECT_FALSE(profile.CheckContinuity(1e-9) || profile.CheckTangentContinuity(1e-9));
    EXPECT_NEAR(profile.GetSegment(2)->GetFromDir(), std::atan(0.05) - 2 * std::atan(0.02), 1e-9);
    EXPECT_FALSE(profile.ReshapeSegment(2, {400, 0})); // backwards
    ASSERT_TRUE(profile.ReshapeSegment(1, {90, 4.5}));
    EXPECT_NEAR(dynamic_cast<const GMP::Parabola2C&>(*profile.GetSegment(1)).GetParameter(), -2497, 2);
}

TEST(ReferenceEditing, FitsAnArcByItsTangentOrItsRadius)
{
    // Heading 10 gon west of north, the end east of it: a right-hand curve
    auto bend = Chain(Arc({0, 0}, {10, 100}, -300));
    const double bearing = 2 * PI - PI / 20, delta = std::atan(0.1) + PI / 20;
    ASSERT_TRUE(bend.ReshapeSegment(0, {0, 0}, bearing));
    EXPECT_NEAR(AsArc(*bend.GetSegment(0))->GetRadius(), std::hypot(10, 100) / 2 / std::sin(delta), 1e-6);
    EXPECT_NEAR(bend.GetDirection(*bend.GetSegment(0), EndT::Start), bearing, 1e-9);
    EXPECT_FALSE(bend.ReshapeSegment(0, {10, 0}, 0));

    auto road = Road();
    ASSERT_TRUE(road.ReplaceSegment(0, Line({0, 0}, {0, 90}), AdjustT::KeepRadius));
    EXPECT_NEAR(AsArc(*road.GetSegment(1))->GetRadius(), 50, 1e-9);
    EXPECT_FALSE(road.CheckContinuity());
    EXPECT_FALSE(road.ReplaceSegment(0, Line({0, 0}, {0, 10}), AdjustT::KeepRadius));
    ASSERT_TRUE(road.ReplaceSegment(0, Line({0, 0}, {0, 50}), AdjustT::KeepTangent));
    EXPECT_NEAR(AsArc(*road.GetSegment(1))->GetRadius(), 125, 1e-9);
}
} // namespace
