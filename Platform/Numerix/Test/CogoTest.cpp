#include "Numerix/Cogo.h"

#include "Numerix/Sun.h"
#include "Obsrecords/Position.h"
#include "Unitswap/Converter.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace MAT;
using SDI::CrsC;
using SDI::PositionC;

namespace {
constexpr double PI = std::numbers::pi;

PositionC At(double north, double east)
{
    return PositionC(SDI::LOCAL_GRID_2D, SDI::CoordinatePointC(north, east, 0));
}

void Expect(const PositionC& point, double north, double east, double tolerance = 1e-9)
{
    EXPECT_NEAR(point.GetNorth(), north, tolerance);
    EXPECT_NEAR(point.GetEast(), east, tolerance);
    EXPECT_EQ(point.GetCRS(), SDI::LOCAL_GRID_2D);
}

void SetUtm(bool turned)
{
    CVT::UtmPrjParamC utm;
    utm.SetZoneNumber(32);
    const CVT::ProjectionC projection(L"UTM", utm);
    CVT::Helmert2dTrfParamC helmert;
    helmert.SetRotation(0.25);
    const CVT::TransformationC turn(L"", helmert, {});
    CVT::TransformationSetC set;
    set.SetKind(CVT::TransformationSetC::TSK_ONE_STEP);
    set.SetProjection(&projection);
    if (turned)
        set.SetProjectedTransformation(&turn);
    CVT::SetActiveTransformationSet(std::make_shared<CVT::TransformationSetC>(set));
}
} // namespace

TEST(Line, BaseAndOffset)
{
    PositionC point;
    double along = 0, offset = 0, length = 0, azimuth = 0;
    EXPECT_EQ(CalcLineBase(point, along, offset, length, azimuth, At(100, 100), At(130, 140), At(130, 120), DK_GRID),
              0);
    Expect(point, 120.4, 127.2);
    EXPECT_NEAR(along, 34, 1e-9);
    EXPECT_NEAR(offset, -12, 1e-9);
    EXPECT_NEAR(length, 50, 1e-9);
    EXPECT_NEAR(azimuth, 0.9272952180, 1e-10);
    EXPECT_EQ(CalcLineOffset(point, length, azimuth, At(100, 100), At(130, 140), 20, 5, DK_GRID), 0);
    Expect(point, 108, 119);
    EXPECT_EQ(CalcLineOffset(point, length, azimuth, At(100, 100), At(100, 100), 20, 5, DK_GRID), 14);
    EXPECT_EQ(CalcLineOffset(point, length, azimuth, At(100, 100), PositionC(), 20, 5, DK_GRID), 6);
    Expect(point, 108, 119);

    // national coordinates keep the digits
    EXPECT_EQ(CalcLineBase(point, along, offset, length, azimuth, At(1e7 + 100, 1e7 + 100), At(1e7 + 130, 1e7 + 140),
                           At(1e7 + 130, 1e7 + 120), DK_GRID),
              0);
    EXPECT_NEAR(offset, -12, 1e-8);
}

TEST(Arc, ByRadius)
{
    PositionC base, centre, point;
    double along = 0, offset = 0;
    const PositionC start = At(0, 0), end = At(100, 100);
    EXPECT_EQ(CalcArcBase(base, centre, along, offset, start, end, 100, At(50, 30), DK_GRID), 0);
    Expect(centre, 0, 100);
    Expect(base, 5000 / std::sqrt(7400), 18.6266528793);
    EXPECT_NEAR(along, 62.0249485983, 1e-9);
    EXPECT_NEAR(offset, 13.9767473296, 1e-9);
    EXPECT_EQ(CalcArcOffset(point, centre, base, start, end, 100, 50, 10, DK_GRID), 0);
    Expect(point, 43.1482984744, 21.0175694299);
    Expect(base, 47.9425538604, 12.2417438110);

    // the mirrored arc to the left
    EXPECT_EQ(CalcArcBase(base, centre, along, offset, start, end, -100, At(30, 50), DK_GRID), 0);
    Expect(centre, 100, 0);
    EXPECT_NEAR(along, 62.0249485983, 1e-9);
    EXPECT_NEAR(offset, -13.9767473296, 1e-9);

    // before the start, at the end, beyond it
    const struct {
        PositionC point;
        double along;
    } places[] = {{At(-10, 0.5012562893), -10.0167421162}, {end, 157.0796326795}, {At(100, 101), 158.0795993482}};
    for (const auto& place : places) {
        CalcArcBase(base, centre, along, offset, start, end, 100, place.point, DK_GRID);
        EXPECT_NEAR(along, place.along, 1e-7);
    }

    const double half = std::hypot(50, 50);
    EXPECT_EQ(CalcArcBase(base, centre, along, offset, start, end, half - 5e-9, At(50, 30), DK_GRID), 0);
    Expect(centre, 50, 50);
    EXPECT_EQ(CalcArcBase(base, centre, along, offset, start, end, half - 5e-8, At(50, 30), DK_GRID), 6);
    EXPECT_EQ(CalcArcBase(base, centre, along, offset, start, end, 0, At(50, 30), DK_GRID), 6);
    EXPECT_EQ(CalcArcBase(base, centre, along, offset, start, end, 100, At(0, 100), DK_GRID), 6);
    EXPECT_EQ(CalcArcBase(base, centre, along, offset, start, start, 100, At(0, 100), DK_GRID), 14);
}

TEST(Arc, ThroughThreePoints)
{
    PositionC base, centre, point;
    double radius = 0, along = 0, offset = 0;
    const PositionC start = At(0, 0), second = At(70.7106781187, 29.2893218813), end = At(100, 100);
    EXPECT_EQ(CalcArcBase(base, centre, radius, along, offset, start, second, end, At(50, 30), DK_GRID), 0);
    Expect(centre, 0, 100, 1e-7);
    EXPECT_NEAR(radius, 100, 1e-7);
    EXPECT_NEAR(along, 62.0249485983, 1e-7);
    EXPECT_EQ(CalcArcOffset(point, centre, radius, start, second, end, 50, 10, DK_GRID), 0);
    Expect(point, 43.1482984744, 21.0175694299, 1e-7);

    // three quarters of a circle to the left
    EXPECT_EQ(
        CalcArcBase(base, centre, radius, along, offset, At(0, 100), At(-100, 0), At(100, 0), At(0, -90), DK_GRID), 0);
    EXPECT_NEAR(radius, 100, 1e-9);
    EXPECT_EQ(
        CalcArcBase(base, centre, radius, along, offset, At(100, 0), At(-100, 0), At(0, 100), At(0, -90), DK_GRID), 0);
    EXPECT_NEAR(radius, -100, 1e-9);
    EXPECT_NEAR(along, 50 * PI, 1e-9);
    EXPECT_NEAR(offset, -10, 1e-9);

    EXPECT_EQ(CalcArcBase(base, centre, radius, along, offset, start, At(50, 50), end, At(1, 2), DK_GRID), 6);
    EXPECT_EQ(CalcArcBase(base, centre, radius, along, offset, start, start, end, At(1, 2), DK_GRID), 14);
}

TEST(Intersection, LineLine)
{
    PositionC point = At(7, 7);
    const PositionC a = At(0, 0), b = At(0, 100);
    EXPECT_EQ(IntersectLineLine(point, a, b, PI / 4, 7 * PI / 4, 0, 0, LE_FORWARD, DK_GRID), 0);
    Expect(point, 50, 50);
    EXPECT_EQ(IntersectLineLine(point, a, b, PI / 4, 7 * PI / 4, 10, 0, LE_FORWARD, DK_GRID), 0);
    Expect(point, 42.9289321881, 57.0710678119);
    EXPECT_EQ(IntersectLineLine(point, a, b, PI / 4, 3 * PI / 4, 0, 0, LE_FORWARD, DK_GRID), 6);
    EXPECT_EQ(IntersectLineLine(point, a, b, PI / 4, 3 * PI / 4, 0, 0, LE_BOTH, DK_GRID), 0);
    Expect(point, 50, 50);
    EXPECT_EQ(IntersectLineLine(point, a, b, 1, 1 + PI, 0, 0, LE_BOTH, DK_GRID), 6);
    EXPECT_EQ(IntersectLineLine(point, a, b, NAN, 1, 0, 0, LE_BOTH, DK_GRID), 6);
    EXPECT_EQ(IntersectLineLine(point, a, a, 1, 2, 0, 0, LE_FORWARD, DK_GRID), 0);
    Expect(point, 0, 0);
}

TEST(Intersection, Circles)
{
    PositionC first, second;
    const PositionC start = At(0, 0), centre = At(100, 30);
    EXPECT_EQ(IntersectLineCircle(first, second, start, centre, 50, 0, 0, LE_FORWARD, DK_GRID), 8);
    Expect(first, 60, 0);
    Expect(second, 140, 0);
    EXPECT_EQ(IntersectLineCircle(first, second, At(100, 0), centre, 50, 0, 0, LE_FORWARD, DK_GRID), 7);
    Expect(first, 140, 0);
    EXPECT_EQ(IntersectLineCircle(first, second, start, centre, 30, 0, 0, LE_BOTH, DK_GRID), 7);
    Expect(second, 100, 0);
    EXPECT_EQ(IntersectLineCircle(first, second, start, centre, 50, 0, 30, LE_BOTH, DK_GRID), 8);
    Expect(first, 50, 30);
    for (const double radius : {29.0, 0.0, -50.0, double(NAN)}) {
        EXPECT_EQ(IntersectLineCircle(first, second, start, centre, radius, 0, 0, LE_BOTH, DK_GRID), 6);
        EXPECT_EQ(first.GetCRS().GetSystemKind(), CrsC::SK_None);
    }

    const PositionC other = At(100, 0);
    EXPECT_EQ(IntersectCircleCircle(first, second, start, other, 60, 80, DK_GRID), 8);
    Expect(first, 36, 48);
    Expect(second, 36, -48);
    const struct {
        double a, b;
        ResultT code;
        double north;
    } touching[] = {{60, 40, 7, 60}, {150, 50, 7, 150}, {50, 150, 7, -50},
                    {60, 39, 6, 0},  {200, 50, 6, 0},   {0, 100, 6, 0}};
    for (const auto& c : touching) {
        EXPECT_EQ(IntersectCircleCircle(first, second, start, other, c.a, c.b, DK_GRID), c.code);
        if (c.code == 7)
            Expect(second, c.north, 0);
    }
    EXPECT_EQ(IntersectCircleCircle(first, second, start, start, 60, 80, DK_GRID), 14);
}

TEST(Line, LengthsAreOfTheDistanceKind)
{
    SetUtm(false);
    const PositionC start = At(5205649.3477, 576025.3121), end = At(5205749.3477, 576025.3121);
    PositionC point;
    double length = 0, azimuth = 0;
    EXPECT_EQ(CalcLineOffset(point, length, azimuth, start, end, 1000, 0, DK_ELLIPSOID), 0);
    EXPECT_NEAR(length, 100 / 0.999671036, 1e-6);
    EXPECT_NEAR(point.GetNorth() - start.GetNorth(), 999.671036, 1e-5);
    CVT::SetActiveTransformationSet(nullptr);
}

TEST(Sun, AzimuthAndConvergence)
{
    const PositionC point(SDI::WGS84_GEODETIC, SDI::CoordinatePointC(47 * PI / 180, 10 * PI / 180, 500));
    double azimuth = 0, convergence = 9;
    EXPECT_EQ(CalcWGS84SunAzimuth(azimuth, point, 53093.5), 0);
    EXPECT_NEAR(azimuth, 3.36386, 0.0003);
    EXPECT_EQ(CalcMeridianConvergence(convergence, point), 21);
    EXPECT_EQ(convergence, 0);
    SetUtm(false);
    EXPECT_EQ(CalcMeridianConvergence(convergence, point), 0);
    EXPECT_NEAR(convergence, 0.0127651, 1e-7);
    SetUtm(true); // the local grid is turned by 0.25 rad
    EXPECT_EQ(CalcMeridianConvergence(convergence, point), 0);
    EXPECT_NEAR(convergence, 0.0127651 - 0.25, 1e-7);
    CVT::SetActiveTransformationSet(nullptr);
    EXPECT_EQ(CalcWGS84SunAzimuth(azimuth, At(1, 2), 53093.5), 21);
}
