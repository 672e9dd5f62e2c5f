#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Transformation.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace GMP;
using std::numbers::pi;

namespace {
void ExpectAt(const VertexC& point, double x, double y, double tolerance = 1e-9)
{
    EXPECT_NEAR(point.GetX(), x, tolerance);
    EXPECT_NEAR(point.GetY(), y, tolerance);
}
} // namespace

TEST(Vector, KnowsItsDirections)
{
    const VectorC vector(3, 4, 5);
    EXPECT_NEAR(vector.GetAzimuth(), 0.6435011088, 1e-10);
    EXPECT_NEAR(vector.GetInclination(), pi / 4, 1e-15);
    EXPECT_TRUE(IsNAN(VectorC(0, 0, 1).GetAzimuth()));
    EXPECT_TRUE(IsNAN(VectorC().GetInclination()));
}

TEST(Point, MeasuresDistancesInEachDimension)
{
    const Point3DC a(0, 0, 0), b(3, 4, 12);
    double distance = 0;
    ASSERT_EQ(a.GetClosestDistance(b, distance, GeometryC::DIM_PLAN), 0);
    EXPECT_DOUBLE_EQ(distance, 5);
    ASSERT_EQ(b.GetClosestDistance(a, distance, GeometryC::DIM_HEIGHT), 0);
    EXPECT_DOUBLE_EQ(distance, 12);
    ASSERT_EQ(a.GetClosestDistance(b, distance, GeometryC::DIM_SPACE), 0);
    EXPECT_DOUBLE_EQ(distance, 13);
    EXPECT_EQ(a.GetClosestDistance(Point3DC(1, 1), distance, GeometryC::DIM_HEIGHT), E_EMPTY);
    EXPECT_DOUBLE_EQ(distance, 13);
}

TEST(Rotation, TurnsAsAzimuthsGrow)
{
    Point3DC point(10, 0);
    ASSERT_EQ(point.Rotate(RotationC(0, 0, 0.1)), 0);
    ExpectAt(point, 9.9500416528, -0.9983341665, 1e-10);
    EXPECT_TRUE(IsNAN(point.GetZ()));
    EXPECT_EQ(point.Rotate(RotationC(0.1, 0, 0)), E_EMPTY);

    Point3DC inSpace(1, 2, 3);
    ASSERT_EQ(inSpace.Rotate(RotationC(0.1, 0.2, 0.3)), 0);
    ExpectAt(inSpace, 1.0842417772, 2.0611514883, 1e-10);
    EXPECT_NEAR(inSpace.GetZ(), 2.9284935224, 1e-10);
}

TEST(Transformation, ComesBack)
{
    const TransformationC there({100, 200, 5}, {0.1, 0.2, 0.3}, {2, 2, 2});
    const Point3DC start(1, 2, 3);
    Point3DC point;
    ASSERT_EQ(there.Transform(1, &start, &point), 0);
    EXPECT_NEAR(point.GetX(), (1.0842417772 + 100) * 2, 1e-9);
    ASSERT_EQ(there.TransformInverse(1, &point, &point), 0);
    ExpectAt(point, 1, 2, 1e-12);
    EXPECT_NEAR(point.GetZ(), 3, 1e-12);
}

TEST(Line, FollowsItsDirection)
{
    LineC line;
    ASSERT_EQ(line.Create(Point3DC(0, 0, 10), pi / 6, 100, 0.05), 0);
    ExpectAt(line.GetToPoint(), 86.6025403784, 50, 1e-10);
    EXPECT_NEAR(line.GetToPoint().GetZ(), 15.0041708376, 1e-10);

    Point3DC point;
    ASSERT_EQ(line.ComputePointAlongCurve(40, 5, point), 0);
    ExpectAt(point, 37.1410161514, 15.6698729811, 1e-10);

    double along = 0, offset = 0;
    ASSERT_EQ(line.ProjectPointToCurve(Point3DC(50, 50), PT_CURVE, point, SE_NONE, &along, &offset), 0);
    EXPECT_NEAR(along, 68.3012701892, 1e-10);
    EXPECT_NEAR(offset, -18.3012701892, 1e-10);
    ExpectAt(point, 59.1506350946, 34.1506350946, 1e-10);
}

TEST(Line, AnswersOnlyTheSideBeyondItsEnds)
{
    const LineC line(Point3DC(0, 0, 0), Point3DC(10, 0, 1));
    Point3DC foot(7, 7);
    double along = 99, offset = 99;
    EXPECT_EQ(line.ProjectPointToCurve(Point3DC(12, -3), PT_CURVE, foot, SE_NONE, &along, &offset), E_NO_RESULT);
    ExpectAt(foot, 7, 7);
    EXPECT_EQ(along, 99);
    EXPECT_DOUBLE_EQ(offset, 3);
    ASSERT_EQ(line.ProjectPointToCurve(Point3DC(12, -3), PT_CURVE, foot, SE_TANGENT_AFTER, &along, &offset), 0);
    EXPECT_DOUBLE_EQ(along, 12);
    EXPECT_EQ(line.ProjectPointToCurve(Point3DC(-2, -3), PT_CURVE, foot, SE_TANGENT_AFTER, &along, &offset),
              E_NO_RESULT);
    ASSERT_EQ(line.ProjectPointToCurve(Point3DC(-2, -3), PT_CURVE, foot, SE_CURVE_BEFORE, &along, &offset), 0);
    EXPECT_DOUBLE_EQ(along, -2);
}

TEST(Line, WithoutLengthHasNoFoot)
{
    const LineC line(Point3DC(5, 5), Point3DC(5, 5));
    EXPECT_EQ(line.GetLength(), 0);
    EXPECT_NEAR(line.GetDirection(), 4.7123889804, 1e-10);
    Point3DC foot;
    EXPECT_EQ(line.ProjectPointToCurve(Point3DC(6, 6), PT_CURVE, foot, SE_TANGENT_BOTH), E_DEGENERATE);
    EXPECT_EQ(LineC().Create(Point3DC(), Point3DC(1, 1)), E_EMPTY);
}

TEST(Line, IntersectsFarFromTheOrigin)
{
    const double far = 1e9;
    const LineC a(Point3DC(far, far), Point3DC(far + 2000, far + 1000));
    const LineC b(Point3DC(far, far + 1000), Point3DC(far + 2000, far));
    Point3DCollectionC points;
    std::vector<double> along;
    ASSERT_EQ(a.Intersect(b, points, SE_NONE, &along), 0);
    ASSERT_EQ(points.size(), 1u);
    ExpectAt(points[0], far + 1000, far + 500, 1e-5);
    EXPECT_NEAR(along[0], std::hypot(1000, 500), 1e-5);

    const LineC parallel(Point3DC(far, far + 1), Point3DC(far + 2000, far + 1001));
    EXPECT_EQ(a.Intersect(parallel, points, SE_CURVE_BOTH), E_NO_RESULT);
    EXPECT_TRUE(points.empty());
}

TEST(Arc, IsBuiltFromItsRadius)
{
    CircularArcC arc;
    ASSERT_EQ(arc.Create(Point3DC(0, 0), Point3DC(100, 0), 100, true), 0);
    EXPECT_NEAR(arc.GetLength(), 104.7197551197, 1e-10);
    EXPECT_NEAR(arc.GetFromDir(), 0.5235987756, 1e-10);
    EXPECT_NEAR(arc.GetToDir(), 5.7595865316, 1e-10);
    EXPECT_DOUBLE_EQ(arc.GetFromRadius(), 100);
    ExpectAt(arc.GetCenterPoint(), 50, -86.6025403784);
    ExpectAt(arc.GetPIPoint(), 50, 28.8675134595);

    Point3DC point;
    ASSERT_EQ(arc.ComputePointAlongCurve(50, 10, point), 0);
    ExpectAt(point, 47.8763073238, 3.3724001851);
    double offset = 0;
    ASSERT_EQ(arc.ProjectPointToCurve(Point3DC(50, 20), PT_CURVE, point, SE_NONE, nullptr, &offset), 0);
    EXPECT_NEAR(offset, -6.6025403784, 1e-10);
    EXPECT_EQ(arc.ProjectPointToCurve(arc.GetCenterPoint(), PT_CURVE, point), E_DEGENERATE);

    EXPECT_EQ(arc.Create(Point3DC(0, 0), Point3DC(100, 0), 49, true), E_DEGENERATE);
    EXPECT_EQ(arc.Create(Point3DC(0, 0), Point3DC(0, 0), 49, true), E_DEGENERATE);
    EXPECT_NEAR(arc.GetLength(), 104.7197551197, 1e-10);
}

TEST(Arc, IsBuiltFromThreePointsAndTangents)
{
    CircularArcC arc;
    ASSERT_EQ(arc.Create(Point3DC(0, 0), Point3DC(50, 20), Point3DC(100, 0)), 0);
    EXPECT_NEAR(arc.GetRadius(), 72.5, 1e-10);
    ExpectAt(arc.GetCenterPoint(), 50, -52.5);
    EXPECT_EQ(arc.Create(Point3DC(0, 0), Point3DC(50, 0), Point3DC(100, 0)), E_DEGENERATE);

    ASSERT_EQ(arc.Create(Point3DC(0, 0), Point3DC(100, 0), Point3DC(100, 100), 50), 0);
    ExpectAt(arc.GetFromPoint(), 50, 0);
    ExpectAt(arc.GetToPoint(), 100, 50);
    EXPECT_NEAR(arc.GetLength(), 78.5398163397, 1e-10);
    EXPECT_NEAR(arc.GetRadius(), -50, 1e-12);
}

TEST(Arc, OffsetsArePositiveToTheRight)
{
    CircularArcC right, left;
    ASSERT_EQ(right.Create(Point3DC(0, 100), Point3DC(50, 150), Point3DC(50, 100), true, 0.001), 0);
    ASSERT_EQ(left.Create(Point3DC(50, 150), Point3DC(100, 200), Point3DC(50, 200), false, 0.001), 0);
    Point3DC point;
    ASSERT_EQ(right.ComputePointAlongCurve(right.GetLength() / 2, 5, point), 0);
    ExpectAt(point, 18.1802, 131.8198, 5e-5);
    ASSERT_EQ(left.ComputePointAlongCurve(left.GetLength() / 2, 5, point), 0);
    ExpectAt(point, 88.8909, 161.1091, 5e-5);
    EXPECT_DOUBLE_EQ(left.GetRadius(), -50);
}

TEST(Arc, IntersectsLinesAndArcsButNotTangents)
{
    CircularArcC arc, other;
    ASSERT_EQ(arc.Create(Point3DC(-5, 0), Point3DC(0, 5), Point3DC(5, 0)), 0); // upper half, clockwise
    Point3DCollectionC points;
    std::vector<double> along;
    ASSERT_EQ(arc.Intersect(LineC(Point3DC(-10, 3), Point3DC(10, 3)), points, SE_NONE, &along), 0);
    ASSERT_EQ(points.size(), 2u);
    ExpectAt(points[0], -4, 3);
    ExpectAt(points[1], 4, 3);
    EXPECT_NEAR(along[0], 5 * std::atan2(3, 4), 1e-9);

    EXPECT_EQ(arc.Intersect(LineC(Point3DC(-10, 5), Point3DC(10, 5)), points), E_NO_RESULT);
    EXPECT_EQ(arc.Intersect(LineC(Point3DC(-10, -3), Point3DC(10, -3)), points), E_NO_RESULT);
    ASSERT_EQ(arc.Intersect(LineC(Point3DC(-10, -3), Point3DC(10, -3)), points, SE_CURVE_BOTH), 0);
    EXPECT_EQ(points.size(), 2u);

    ASSERT_EQ(other.Create(Point3DC(1, 0), Point3DC(6, 5), Point3DC(11, 0)), 0);
    ASSERT_EQ(arc.Intersect(other, points), 0);
    ASSERT_EQ(points.size(), 1u);
    ExpectAt(points[0], 3, 4);
}

TEST(Envelope, OfAnArcIsExact)
{
    CircularArcC arc;
    ASSERT_EQ(arc.Create(Point3DC(-4, 3), Point3DC(0, 5), Point3DC(4, 3)), 0);
    EnvelopeC envelope;
    ASSERT_EQ(arc.GetEnvelope(envelope), 0);
    EXPECT_NEAR(envelope.GetYMax(), 5, 1e-9);
    EXPECT_NEAR(envelope.GetYMin(), 3, 1e-9);
    EXPECT_NEAR(envelope.GetWidth(), 8, 1e-9);
}

TEST(Envelope, GrowsFromNothing)
{
    EnvelopeC envelope;
    EXPECT_TRUE(envelope.IsEmpty());
    envelope.Union(VertexC(3, 4));
    EXPECT_FALSE(envelope.IsEmpty());
    EXPECT_EQ(envelope.GetWidth(), 0);
    envelope.Union(EnvelopeC());
    envelope.Union(EnvelopeC(0, 0, 1, 1));
    EXPECT_TRUE(envelope.Contains(VertexC(0, 4)));
    EXPECT_TRUE(envelope.Overlaps(EnvelopeC(3, 0, 9, 9)));
    EXPECT_FALSE(envelope.Overlaps(EnvelopeC(3.1, 0, 9, 9)));
}

TEST(Storage, ReturnsWhatWasStored)
{
    CircularArcC arc(new UnknownCoordinateSystemC(3, 1, 2));
    Point3DC from(0, 0, 7);
    from.SetID(12);
    ASSERT_EQ(arc.Create(from, Point3DC(100, 0, 8), 100, true), 0);
    auto data = SaveGeometry(arc);
    const auto loaded = LoadGeometry(data).Cast<CircularArcC>();
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->GetLength(), arc.GetLength());
    EXPECT_EQ(loaded->GetFromPoint().GetID(), 12u);
    EXPECT_EQ(loaded->GetOriginalFormat(), 2);
    EXPECT_EQ(loaded->GetSpatialReference()->GetHeightKind(), 2);

    // Nothing that was cut off or changed crashes or passes for whole
    for (std::size_t size = 0; size < data.size(); ++size)
        EXPECT_FALSE(LoadGeometry(std::span(data).first(size)));
}
