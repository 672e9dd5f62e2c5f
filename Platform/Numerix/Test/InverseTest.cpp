#include "Numerix/Inverse.h"

#include "Numerix/Angle.h"
#include "Numerix/GridPoint.h"
#include "Numerix/Matrix.h"
#include "Numerix/Measurement.h"
#include "Numerix/Reduction.h"
#include "Numerix/Statistics.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXMeasData.h"
#include "Unitswap/Converter.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace MAT;
using SDI::CrsC;
using SDI::PositionC;
using SDI::WMXMeasDataC;

namespace {
constexpr double PI = std::numbers::pi;

PositionC Grid(double north, double east)
{
    return PositionC(SDI::LOCAL_GRID_2D, SDI::CoordinatePointC(north, east, 0));
}

PositionC Grid(double north, double east, double height, long kind = 2)
{
    return PositionC(CrsC(3L, 1L, kind), SDI::CoordinatePointC(north, east, height));
}

const PositionC HEIGHT_ONLY(SDI::LOCAL_HEIGHT, SDI::CoordinatePointC(0, 0, 107));
const PositionC WGS84_POINT(SDI::WGS84_GEODETIC, SDI::CoordinatePointC(47 * PI / 180, 10 * PI / 180, 500));

// UTM zone 32 while it lives.
struct UtmT {
    UtmT()
    {
        CVT::UtmPrjParamC utm;
        utm.SetZoneNumber(32);
        const CVT::ProjectionC projection(L"UTM", utm);
        const CVT::EllipsoidC wgs(L"WGS 1984", 6378137, 1 / 298.257223563);
        CVT::TransformationSetC set;
        set.SetKind(CVT::TransformationSetC::TSK_CLASSIC_3D);
        set.SetReferenceEllipsoid(&wgs);
        set.SetProjection(&projection);
        CVT::SetActiveTransformationSet(std::make_shared<CVT::TransformationSetC>(set));
    }
    ~UtmT() { CVT::SetActiveTransformationSet(nullptr); }
};

WMXMeasDataC Measured(double hz, double v, double slope, unsigned long status = 7)
{
    WMXMeasDataC meas;
    meas.SetHorizontalAngle(hz);
    meas.SetVerticalAngle(v);
    meas.SetSlopeDistance(slope);
    meas.ModifyMeasurementStatus(status, 0);
    return meas;
}
} // namespace

TEST(Angle, StaysInItsRange)
{
    const struct {
        double angle, low, high, expected;
        ResultT code = RC_OK;
    } cases[] = {{7.0, 0, 2 * PI, 0.7168146928},
                 {4.0, -PI, PI, -2.2831853072},
                 {2 * PI, 0, 2 * PI, 2 * PI},
                 {-1e-20, 0, 2 * PI, 0},
                 {-PI, -PI, PI, -PI},
                 {1, 2, 2, 1, RC_ARGUMENT},
                 {INFINITY, 0, 1, INFINITY, RC_ARGUMENT}};
    for (const auto& c : cases) {
        double angle = c.angle;
        EXPECT_EQ(AdjustAngle(angle, c.low, c.high), c.code);
        EXPECT_TRUE(angle == c.expected || std::abs(angle - c.expected) < 1e-10) << angle;
    }
    EXPECT_EQ(AdjustAngle(2 * PI), 0);
    EXPECT_EQ(AdjustAngle(-1e-20), 0);
    EXPECT_NEAR(AdjustAngle(-0.5), 5.7831853072, 1e-10);
    EXPECT_TRUE(std::isnan(AdjustAngle(NAN)));
    EXPECT_NEAR(SwitchMathSurveyAngle(3.0), 4.8539816340, 1e-10);
    EXPECT_NEAR(SwitchMathSurveyAngle(0.5), 1.0707963268, 1e-10);
    EXPECT_NEAR(CalcDirectionDifference(6.2, 0.1), 0.1831853072, 1e-10);
    EXPECT_EQ(CalcDirectionDifference(PI, 0), PI);
}

TEST(Angle, Units)
{
    EXPECT_NEAR(ConvertAngle(1, 1, 0), 63.6619772368, 1e-10);
    EXPECT_NEAR(ConvertAngle(160, 0, 1), 2.5132741229, 1e-10);
    EXPECT_NEAR(ConvertAngle(1, 4, 0), 1018.5916357881, 1e-10);
    EXPECT_NEAR(ConvertAngle(1, 3, 0), 57.1744806247, 1e-10);
    EXPECT_NEAR(ConvertAngle(10.3, 2, 3), 10.5, 1e-10);
    EXPECT_NEAR(ConvertAngle(-57.1744806247, 0, 3), -1, 1e-10);
    EXPECT_EQ(ConvertAngle(5, 9, 0), 5);
    EXPECT_NEAR(ConvertDist(100, 3, 0), 328.0833333333, 1e-10);
    EXPECT_NEAR(ConvertDist(100, 4, 0), 328.0839895013, 1e-10);
    EXPECT_NEAR(ConvertDist(100, 2, 0), 0.0621369950, 1e-10);

    double angle = 9;
    EXPECT_TRUE(CalcAngleFromThreePoints(Grid(100, 0), Grid(0, 0), Grid(0, 100), angle));
    EXPECT_NEAR(angle, PI / 2, 1e-12);
    EXPECT_FALSE(CalcAngleFromThreePoints(Grid(100, 0), Grid(0, 0), Grid(0, 0), angle));
    EXPECT_FALSE(CalcAngleFromThreePoints(Grid(100, 0), HEIGHT_ONLY, Grid(0, 0), angle));
    EXPECT_NEAR(angle, PI / 2, 1e-12);
}

TEST(Inverse, TellsWhatTheTwoPositionsAllow)
{
    const struct {
        const char* name;
        PositionC from, to;
        double ih, rh;
        ResultT code;
        double azimuth, zenith, slope, horizontal, height;
    } cases[] = {
        {"all", Grid(1000, 2000, 100), Grid(1030, 2040, 105), 0, 0, 11, 0.9272952180, 1.4711276743, 50.2493781056, 50,
         5},
        {"instrument and reflector", Grid(1000, 2000, 100), Grid(1030, 2040, 105), 1.6, 1.5, 11, 0.9272952180,
         1.4731082619, 50.2395262717, 50, 5},
        {"plan only", Grid(1000, 2000), Grid(1030, 2040, 105), 1.6, 1.5, 10, 0.9272952180, PI / 2, 50, 50, 0},
        {"height kinds differ", Grid(1000, 2000, 100, 1), Grid(1030, 2040, 105, 2), 0, 0, 10, 0.9272952180, PI / 2, 50,
         50, 0},
        {"height only", Grid(1000, 2000, 100), HEIGHT_ONLY, 0, 0, 9, 0, 0, 0, 0, 7},
        {"height and none", Grid(1000, 2000), HEIGHT_ONLY, 0, 0, 6, 0, 0, 0, 0, 0},
        {"empty", Grid(1000, 2000), PositionC(), 0, 0, 6, 0, 0, 0, 0, 0},
        {"above", Grid(1000, 2000, 100), Grid(1000, 2000, 103), 0, 0, 14, 0, 0, 3, 0, 3},
        {"below", Grid(1000, 2000, 100), Grid(1000, 2000, 97), 0, 0, 14, 0, PI, 3, 0, -3},
        {"same", Grid(1000, 2000), Grid(1000, 2000), 0, 0, 14, 0, PI / 2, 0, 0, 0},
        {"no coordinate system", Grid(1000, 2000), WGS84_POINT, 0, 0, 21, 0, 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        double azimuth = 9, zenith = 9, slope = 9, horizontal = 9, height = 9;
        EXPECT_EQ(Inverse(azimuth, zenith, slope, horizontal, height, c.from, c.to, DK_GRID, c.ih, c.rh), c.code);
        EXPECT_NEAR(azimuth, c.azimuth, 1e-10);
        EXPECT_NEAR(zenith, c.zenith, 1e-10);
        EXPECT_NEAR(slope, c.slope, 1e-10);
        EXPECT_NEAR(horizontal, c.horizontal, 1e-10);
        EXPECT_NEAR(height, c.height, 1e-10);
    }
}

TEST(Inverse, WithoutACoordinateSystemTheGroundHasTheScaleInForce)
{
    const PositionC from = Grid(100, 0, 500, 1), to = Grid(1100, 0, 500, 1);
    SetScaleInForce([] { return 1 - 311e-6; });
    EXPECT_NEAR(Inverse(from, to, {.kind = DK_GROUND}).horizDist, 1000.3111, 0.0001);
    EXPECT_EQ(Inverse(from, to, {.kind = DK_ELLIPSOID}).horizDist, 1000);
    PositionC point;
    EXPECT_EQ(Traverse(point, from, 1000.3111, 0, true, 0, DK_GROUND), 11);
    EXPECT_NEAR(point.GetNorth(), 1100, 0.0001);
    SetScaleInForce([] { return 1.0; });
}

// The pole stands 10 m before the point and 5 m beside it, on the ground.
TEST(Measurement, OffsetsAreLengthsOnTheGround)
{
    SDI::WMXMeasDataC meas;
    meas.ModifyMeasurementStatus(SDI::WMXMeasDataC::MS_VerticalAngle | SDI::WMXMeasDataC::MS_SlopeDistance |
                                     SDI::WMXMeasDataC::MS_HorizontalDistance,
                                 0);
    meas.SetVerticalAngle(std::numbers::pi / 2);
    meas.SetSlopeDistance(100);
    meas.SetHorizontalDistance(99.5);
    meas.SetOffsetLength(10);
    meas.SetOffsetRight(5);
    EXPECT_NEAR(ReduceToPoint(meas).GetHorizontalDistance(), std::hypot(110, 5) * 0.995, 1e-9);
}

TEST(Inverse, DistanceKindsAndGeodesic)
{
    const UtmT utm;
    double azimuth = 0, zenith = 0, slope = 0, grid = 0, ellipsoid = 0, ground = 0, geodesic = 0, height = 0;
    const PositionC from = Grid(5205649.3477, 576025.3121, 500, 1);
    const PositionC to = Grid(5208649.3477, 580025.3121, 500, 1);
    Inverse(azimuth, zenith, slope, grid, height, from, to, DK_GRID);
    Inverse(azimuth, zenith, slope, ellipsoid, height, from, to, DK_ELLIPSOID);
    Inverse(azimuth, zenith, slope, ground, height, from, to, DK_GROUND);
    EXPECT_NEAR(azimuth, 0.9272952180, 1e-9);
    EXPECT_NEAR(grid, 5000, 1e-8);
    EXPECT_EQ(Inverse(azimuth, zenith, slope, geodesic, height, from, to, DK_GRID, 0, 0, CO_WGS84), 11);
    // the geodesic's length is the ellipsoid distance; its azimuth is off by the convergence and by the bending of its
    // image on the grid, Δn·(2e₁ + e₂)/6R² with e from the central meridian
    EXPECT_NEAR(ellipsoid, geodesic, 0.0001);
    EXPECT_NEAR(azimuth, 0.9272952180 + 0.0127651 + 3000 * (2 * 76025 + 80025) / (6 * 6.379e6 * 6.379e6), 1e-7);
    EXPECT_NEAR(ground / ellipsoid, 1 + 78.375e-6, 1e-8);

    // there and back in every kind
    for (const DistanceKindT kind : {DK_GRID, DK_ELLIPSOID_WGS84, DK_ELLIPSOID, DK_GROUND}) {
        PositionC point;
        double distance = 0;
        Inverse(azimuth, zenith, slope, distance, height, from, to, kind);
        EXPECT_EQ(Traverse(point, from, distance, azimuth, true, height, kind), 11);
        EXPECT_NEAR(point.GetNorth(), to.GetNorth(), 1e-6);
        EXPECT_NEAR(point.GetEast(), to.GetEast(), 1e-6);
    }

    // Vincenty's classic line: Flinders Peak to Buninyong on GRS 80, near enough WGS 84 (54972.271 m, 306° 52′ 05.37″)
    const auto dms = [](int d, int m, double s) { return (d + m / 60.0 + s / 3600) * PI / 180; };
    const CrsC geodetic(2L, 0L, 0L);
    const PositionC flinders(geodetic, {-dms(37, 57, 3.72030), dms(144, 25, 29.52440), 0});
    const PositionC buninyong(geodetic, {-dms(37, 39, 10.15610), dms(143, 55, 35.38390), 0});
    EXPECT_EQ(Inverse(azimuth, zenith, slope, geodesic, height, flinders, buninyong, DK_GRID, 0, 0, CO_WGS84), 10);
    EXPECT_NEAR(geodesic, 54972.271, 0.001);
    EXPECT_NEAR(azimuth, dms(306, 52, 5.37), 1e-7);
}

TEST(Traverse, FindsThePoint)
{
    PositionC point;
    EXPECT_EQ(Traverse(point, Grid(1000, 2000), 50, 0.9272952180, true, 5), 10);
    EXPECT_NEAR(point.GetNorth(), 1030, 1e-8);
    EXPECT_NEAR(point.GetEast(), 2040, 1e-8);
    EXPECT_EQ(point.GetCRS(), SDI::LOCAL_GRID_2D);
    EXPECT_EQ(Traverse(point, Grid(1000, 2000, 100), -50, 0.9272952180, true, 5), 11);
    EXPECT_NEAR(point.GetNorth(), 970, 1e-8);
    EXPECT_EQ(point.GetHeight(), 105);
    EXPECT_EQ(Traverse(point, Grid(1000, 2000, 100), 0, 1, true, 0), 11);
    EXPECT_EQ(Traverse(point, Grid(1000, 2000, 100), NAN, 1, true, 0), 13);
    EXPECT_EQ(Traverse(point, PositionC(), 1, 1, true, 0), 6);
    EXPECT_EQ(Traverse(point, HEIGHT_ONLY, 1, 1, true, 0), 9);
}

TEST(Traverse, ReadsTheRecord)
{
    const PositionC station = Grid(1000, 2000, 100);
    PositionC point;
    point.SetCoordinateClass(PositionC::CC_Measured);
    WMXMeasDataC meas = Measured(1.0, 1.5, 100);
    meas.SetReflectorHeight(1.5F);
    const auto expectPoint = [&](double height) {
        EXPECT_EQ(Traverse(station, meas, point, 0.25, 1.6), 11);
        EXPECT_NEAR(point.GetNorth(), 1031.4532, 0.00006);
        EXPECT_NEAR(point.GetEast(), 2094.6607, 0.00006);
        EXPECT_NEAR(point.GetHeight(), height, 0.00006);
        EXPECT_EQ(point.GetCoordinateClass(), PositionC::CC_Measured);
    };
    expectPoint(107.1737);
    // the same in face II
    meas.SetHorizontalAngle(1.0 + PI);
    meas.SetVerticalAngle(2 * PI - 1.5);
    expectPoint(107.1737);
    // the height difference of the record has both heights in it already
    meas.SetHeightDiff(3);
    meas.ModifyMeasurementStatus(WMXMeasDataC::MS_HeightDiff, 0);
    expectPoint(103);
    EXPECT_EQ(Traverse(station, Measured(1, 1.5, 0, 3), point, 0, 1.6), 6);
}

TEST(Inverse, RecordLeadsBackToThePoint)
{
    WMXMeasDataC meas;
    meas.SetReflectorHeight(1.5F);
    EXPECT_EQ(Inverse(meas, Grid(1000, 2000, 100), Grid(1030, 2040, 105), 1.0, 1.6, 1.5), 11);
    EXPECT_NEAR(meas.GetHorizontalAngle(), 0.9272952180 - 1 + 2 * PI, 1e-9);
    EXPECT_EQ(meas.GetMeasurementStatus(), 31U);
    PositionC point;
    EXPECT_EQ(Traverse(Grid(1000, 2000, 100), meas, point, 1.0, 1.6), 11);
    EXPECT_NEAR(point.GetNorth(), 1030, 1e-9);
    EXPECT_NEAR(point.GetHeight(), 105, 1e-9);
    EXPECT_EQ(Inverse(meas, Grid(1000, 2000), Grid(1030, 2040, 105), 1.0, 1.6, 1.5), 10);
    EXPECT_EQ(meas.GetMeasurementStatus(), 9U);
}

TEST(SamePosition, ByDistanceOrOrdinate)
{
    EXPECT_EQ(SamePosition(Grid(0, 0), Grid(0.04, 0.04), 1, 0, 0.05, 0), RC_DIFFERENT);
    EXPECT_EQ(SamePosition(Grid(0, 0), Grid(0.04, 0.04), 1, 1, 0.05, 0), RC_SAME);
    EXPECT_EQ(SamePosition(Grid(0, 0, 1), Grid(0, 0, 1.2), 2, 0, 0.05, 0.1), RC_DIFFERENT);
    EXPECT_EQ(SamePosition(Grid(0, 0, 1), Grid(0, 0, 1.2), 2, 0, 0.05, 0.3), RC_SAME);
    EXPECT_EQ(SamePosition(Grid(0, 0, 1), Grid(0, 0), 2, 0, 0.05, 0.3), RC_NO_COORDINATES);
    EXPECT_EQ(SamePosition(Grid(0, 0, 1), PositionC(), 1, 0, 0.05, 0.3), RC_NO_COORDINATES);
}

TEST(TrigonometricLeveling, WithCurvatureAndRefraction)
{
    double height = 0;
    EXPECT_EQ(TrigonometricLeveling(height, Grid(0, 0, 100), 1000, 1.5, 1.6, 1.5, 0, 6378137, 0.13), 11);
    EXPECT_NEAR(height, 171.0830460, 1e-7);
    EXPECT_EQ(TrigonometricLeveling(height, Grid(0, 0, 100), 1000, 0, 1.6, 1.5, 0, 6378137, 0.13), 6);
    EXPECT_EQ(TrigonometricLeveling(height, Grid(0, 0), 1000, 1.5, 1.6, 1.5, 0, 6378137, 0.13), 6);
    EXPECT_NEAR(height, 171.0830460, 1e-7);
}

TEST(GeometricPpm, OfProjectionAndHeight)
{
    double projection = 9, height = 9, total = 9;
    EXPECT_EQ(CalcGeometricPPM(WGS84_POINT, projection, height, total), 21);
    EXPECT_EQ(total, 0);
    const UtmT utm;
    EXPECT_EQ(CalcGeometricPPM(WGS84_POINT, projection, height, total), 0);
    EXPECT_NEAR(projection, -328.964, 0.0006);
    EXPECT_NEAR(height, -78.369, 0.0006);
    EXPECT_NEAR(total, -407.333, 0.0006);
}

TEST(Statistics, MeanAndDeviations)
{
    const double values[] = {10.001, 10.003, 10.002, 10.006};
    double residuals[4], mean = 0, s0 = 0, deviation = 0;
    EXPECT_EQ(CalcStatisticValues(4, values, nullptr, residuals, mean, s0, deviation), 0);
    EXPECT_NEAR(mean, 10.003, 1e-12);
    EXPECT_NEAR(s0, 0.0021602469, 1e-10);
    EXPECT_NEAR(deviation, 0.0010801234, 1e-10);
    EXPECT_NEAR(residuals[3], -0.003, 1e-12);
    // weights 3 and 1 are three values and one
    const double weights[] = {3, 1};
    EXPECT_EQ(CalcStatisticValues(2, values, weights, nullptr, mean, s0, deviation), 0);
    EXPECT_NEAR(mean, 10.0015, 1e-12);
    EXPECT_EQ(CalcStatisticValues(1, values, nullptr, nullptr, mean, s0, deviation), 0);
    EXPECT_EQ(s0 + deviation, 0);
    const double none[] = {0, 0}, wrong[] = {1, NAN};
    EXPECT_EQ(CalcStatisticValues(0, values, nullptr, nullptr, mean, s0, deviation), 3);
    EXPECT_EQ(CalcStatisticValues(2, values, none, nullptr, mean, s0, deviation), 3);
    EXPECT_EQ(CalcStatisticValues(2, wrong, nullptr, nullptr, mean, s0, deviation), 3);
}

TEST(Statistics, TwoFaces)
{
    WMXMeasDataC first = Measured(1.0, 1.5, 100), second = Measured(4.1417926536, 4.7832853072, 100.002), result;
    std::uint32_t check = 9;
    EXPECT_EQ(AverageTwoFaceMeasurement(first, second, result, check, 0.001, 0.001, 0.01, 0.01, 0.01), 0);
    EXPECT_EQ(check, 0U);
    EXPECT_NEAR(result.GetHorizontalAngle(), 1.0001, 1e-10);
    EXPECT_NEAR(result.GetVerticalAngle(), 1.49995, 1e-10);
    EXPECT_NEAR(result.GetSlopeDistance(), 100.001, 1e-10);
    EXPECT_EQ(result.GetFaceKind(), WMXMeasDataC::FK_Face1);

    second.SetReflectorHeight(0.5F);
    EXPECT_EQ(AverageTwoFaceMeasurement(first, second, result, check, 0.001, 0.001, 0.001, 0.01, 0.01), 0);
    EXPECT_EQ(check, 12U);
    EXPECT_EQ(AverageTwoFaceMeasurement(first, second, result, check, 0.0001, 0.001, 0.01, 1, 0.01), 6);
    EXPECT_EQ(check, 1U);
    EXPECT_EQ(AverageTwoFaceMeasurement(first, first, result, check, 1, 1, 1, 1, 1), 3);
    EXPECT_EQ(AverageTwoFaceMeasurement(first, Measured(4, 5, 1, 4), result, check, 1, 1, 1, 1, 1), 3);

    // north lies between the two readings
    first.SetHorizontalAngle(2 * PI - 0.0001);
    second.SetHorizontalAngle(PI + 0.0003);
    EXPECT_EQ(AverageTwoFaceMeasurement(first, second, result, check, 0.001, 0.001, 0.01, 1, 0.01), 0);
    EXPECT_NEAR(result.GetHorizontalAngle(), 0.0001, 1e-10);
}

// A zenith angle that reads 0.2 mrad too large in both faces, and a distance in one of them alone
TEST(Statistics, TwoFacesWithOneDistance)
{
    const double up = 1.4, error = 0.0002;
    for (const bool isFirst : {true, false}) {
        WMXMeasDataC first = Measured(1.0, up + error, 100), second = Measured(1.0 + PI, 2 * PI - up + error, 100);
        for (auto* const meas : {&first, &second}) {
            const double zenith = meas == &first ? up + error : up - error;
            meas->SetHorizontalDistance(100 * std::sin(zenith));
            meas->SetHeightDiff(100 * std::cos(zenith));
            meas->ModifyMeasurementStatus(0x1F, 0);
        }
        auto& without = isFirst ? second : first;
        without.SetSlopeDistance(0);
        without.SetHorizontalDistance(0);
        without.SetHeightDiff(0);
        without.ModifyMeasurementStatus(0, 0x1C);

        WMXMeasDataC result;
        std::uint32_t check = 9;
        EXPECT_EQ(AverageTwoFaceMeasurement(first, second, result, check, 0.001, 0.001, 0.01, 0.01, 0.01), 0);
        EXPECT_EQ(check, 0U);
        EXPECT_EQ(result.GetMeasurementStatus(), 0x1FU);
        EXPECT_EQ(result.GetSlopeDistance(), 100);
        EXPECT_NEAR(result.GetHorizontalDistance(), 100 * std::sin(up), 1e-9);
        EXPECT_NEAR(result.GetHeightDiff(), 100 * std::cos(up), 1e-9);
        EXPECT_EQ(result.GetFaceKind(), WMXMeasDataC::FK_Face1);
    }
}

TEST(Matrix, ArithmeticAndEigenvalues)
{
    const double values[] = {2, 1, 1, 2}, row[] = {1, 3};
    const MatrixC m(2, 2, values), r(1, 2, row);
    const MatrixC product = r * m;
    EXPECT_EQ(product.GetRows(), 1U);
    EXPECT_EQ(product(0, 0), 5);
    EXPECT_EQ(product(0, 1), 7);
    EXPECT_EQ((m - m * 0.5)(1, 0), 0.5);
    EXPECT_EQ(r.Transpose()(1, 0), 3);

    std::vector<double> eigenvalues;
    MatrixC vectors;
    ASSERT_TRUE(m.CalcEigenvalueSym(eigenvalues, vectors));
    EXPECT_NEAR(eigenvalues[0], 1, 1e-12);
    EXPECT_NEAR(eigenvalues[1], 3, 1e-12);
    EXPECT_NEAR(vectors(0, 0) * vectors(1, 0), -0.5, 1e-12);
    EXPECT_NEAR(vectors(0, 1) * vectors(1, 1), 0.5, 1e-12);
    EXPECT_FALSE(r.CalcEigenvalueSym(eigenvalues, vectors));
}

TEST(InverseValue, TellsWhatItKnows)
{
    const auto full =
        Inverse(Grid(100, 100, 10), Grid(70, 140, 22), {.instrumentHeight = 13.5, .reflectorHeight = 1.5});
    EXPECT_TRUE(full.HasDirection() && full.HasSlope() && full.HasHeight());
    EXPECT_NEAR(full.azimuth * 200 / PI, 140.96655, 1e-5);
    EXPECT_NEAR(full.slopeDist, 50, 1e-9);
    EXPECT_NEAR(full.heightDiff, 12, 1e-9);

    const auto plan = Inverse(Grid(100, 100, 10), Grid(70, 140));
    EXPECT_TRUE(plan.HasDirection() && !plan.HasSlope() && !plan.HasHeight());
    const auto plumb = Inverse(Grid(100, 100, 10), Grid(100, 100, 12));
    EXPECT_TRUE(!plumb.HasDirection() && plumb.HasHeight());
    EXPECT_FALSE(Inverse(Grid(100, 100, 10), Grid(100, 100)).HasHeight());
}

// 1000 m at 60°: 866.0254 m level less 63.5 mm, 500 m up and 51.1 mm
TEST(ReduceDistance, TakesCurvatureAndRefractionAndScalesThePlanOnly)
{
    for (const double zenith : {PI / 3, 2 * PI - PI / 3}) {
        const auto reduced = ReduceDistance(1000, zenith, {.refraction = 0.13, .ppm = -400});
        EXPECT_NEAR(reduced.horizDist, 865.9619 * 0.9996, 1e-4);
        EXPECT_NEAR(reduced.heightDiff, 500.0511, 1e-4);
        EXPECT_NEAR(GetSlopeDistance(reduced.horizDist, zenith, {.refraction = 0.13, .ppm = -400}).value(), 1000, 1e-6);
    }
    EXPECT_FALSE(GetSlopeDistance(100, 0, {}));
    EXPECT_FALSE(GetSlopeDistance(100, 1e-6, {})) << "beyond the curve of the earth";
}
