#include "Applications/Common/Trellan/Road/Methods.h"

#include <complex>
#include <gtest/gtest.h>

namespace VKE {
namespace {
using GMP::SegmentC;
using std::numbers::pi;

constexpr double EAST = 612345.678, NORTH = 5123456.789, CHAINAGE = 1234.5, TENTH_MM = 1e-4, TENTH_MGON = pi / 2e6;

struct PlaceT {
    double east, north, azimuth;
};

// Walks along a curvature, which is positive to the right.
PlaceT Integrate(double azimuth, double length, const std::function<double(double)>& curvature)
{
    constexpr int STEPS = 20000;
    const double step = length / STEPS;
    std::complex<double> way; // north + i east
    for (int i = 0; i < STEPS; ++i) {
        const double turn = curvature((i + 0.5) / STEPS) * step;
        way += std::polar(step, azimuth + turn / 2);
        azimuth += turn;
    }
    return {EAST + way.imag(), NORTH + way.real(), azimuth};
}

void ExpectEnd(const SegmentPtrT& element, const PlaceT& end, double length)
{
    ASSERT_TRUE(element);
    const ValuesC v = Describe(ChainT::Plan, *element, CHAINAGE);
    EXPECT_NEAR(v[F_EndEast], end.east, TENTH_MM);
    EXPECT_NEAR(v[F_EndNorth], end.north, TENTH_MM);
    EXPECT_NEAR(std::remainder(v[F_EndAzimuth] - end.azimuth, 2 * pi), 0, TENTH_MGON);
    EXPECT_NEAR(v[F_EndChainage], CHAINAGE + length, TENTH_MM);
}

// In all quadrants, to the right (sense 1) and to the left
void ForAllDirections(const std::function<void(const ValuesC& start, double azimuth, double sense)>& check)
{
    for (const double azimuth : {0.0, 0.7, 2.2, 3.9, 6.1}) {
        for (const double sense : {1.0, -1.0}) {
            SCOPED_TRACE(testing::Message() << azimuth << " " << sense);
            check({{F_StartChainage, CHAINAGE},
                   {F_StartEast, EAST},
                   {F_StartNorth, NORTH},
                   {F_StartAzimuth, azimuth},
                   {F_Turn, sense > 0 ? TURN_Right : TURN_Left}},
                  azimuth, sense);
        }
    }
}

ValuesC EndingAt(const ValuesC& values, const PlaceT& end)
{
    return values.With(F_StartAzimuth, NAN).With(F_EndEast, end.east).With(F_EndNorth, end.north);
}

TEST(Methods, AllGiveTheSameStraight)
{
    ForAllDirections([](const ValuesC& start, double azimuth, double) {
        const PlaceT end = Integrate(azimuth, 123.4, [](double) { return 0; });
        ExpectEnd(StraightByLength(start.With(F_Length, 123.4)), end, 123.4);
        ExpectEnd(ToChainage<StraightByLength>(start.With(F_EndChainage, CHAINAGE + 123.4)), end, 123.4);
        ExpectEnd(StraightByEndPoint(EndingAt(start, end)), end, 123.4);
    });
}

TEST(Methods, AllGiveTheSameCurve)
{
    ForAllDirections([](const ValuesC& start, double azimuth, double sense) {
        const auto curvature = [=](double) { return sense / 150; };
        const PlaceT end = Integrate(azimuth, 300, curvature), on = Integrate(azimuth, 70, curvature);
        const PlaceT centre = Integrate(azimuth + sense * pi / 2, 150, [](double) { return 0; });
        const ValuesC v = start.With(F_Radius, 150), ends = EndingAt(start, end).With(F_Turn, NAN);
        ExpectEnd(CurveByLength(v.With(F_Length, 300)), end, 300);
        ExpectEnd(CurveByAngle(v.With(F_Angle, 2)), end, 300);
        ExpectEnd(ToChainage<CurveByLength>(v.With(F_EndChainage, CHAINAGE + 300)), end, 300);
        ExpectEnd(CurveByEndPoint(EndingAt(v, end)), end, 300);
        ExpectEnd(CurveByCentre(ends.With(F_CentreEast, centre.east).With(F_CentreNorth, centre.north)), end, 300);
        ExpectEnd(CurveByArcPoint(ends.With(F_ArcEast, on.east).With(F_ArcNorth, on.north)), end, 300);
        ExpectEnd(CurveByLength(v.With(F_Length, 150 * pi)), Integrate(azimuth, 150 * pi, curvature), 150 * pi);
    });
}

TEST(Methods, ClothoidsAndBlossCurvesFollowTheirCurvature)
{
    const std::pair<double, double (*)(double)> laws[] = {
        {SegmentC::GT_CLOTHOID, [](double t) { return t; }},
        {SegmentC::GT_BLOSS, [](double t) { return t * t * (3 - 2 * t); }}};
    for (const auto& law : laws) {
        ForAllDirections([&](const ValuesC& start, double azimuth, double sense) {
            // The part of the whole transition that lies between the two curvatures
            const auto between = [&](double from, double to) {
                const double sharp = std::max(from, to);
                double first = 0;
                for (double step = 0.5; step > 1e-12; step /= 2)
                    first += sharp * law.second(first + step) <= std::min(from, to) ? step : 0;
                return Integrate(azimuth, 80, [&](double t) {
                    return sense * sharp * law.second(first + (1 - first) * (from < to ? t : 1 - t));
                });
            };
            const ValuesC v = start.With(F_Law, law.first), byLength = v.With(F_Length, 80),
                          byChainage = v.With(F_EndChainage, CHAINAGE + 80);
            for (const SpiralT type : {SPIRAL_In, SPIRAL_Out}) {
                const PlaceT end = type == SPIRAL_In ? between(0, 1 / 180.0) : between(1 / 180.0, 0);
                ExpectEnd(SpiralByRadius(byLength.With(F_Spiral, type).With(F_Radius, 180)), end, 80);
                ExpectEnd(ToChainage<SpiralByRadius>(byChainage.With(F_Spiral, type).With(F_Radius, 180)), end, 80);
                ExpectEnd(SpiralByParameter(byLength.With(F_Spiral, type).With(F_ParameterA, 120)), end, 80);
                ExpectEnd(ToChainage<SpiralByParameter>(byChainage.With(F_Spiral, type).With(F_ParameterA, 120)), end,
                          80);
            }
            for (const auto& [from, to] : {std::pair(500.0, 300.0), {300, 500}, {300, 300}}) {
                const PlaceT end = between(1 / from, 1 / to);
                ExpectEnd(SpiralBetweenRadii(byLength.With(F_StartRadius, from).With(F_EndRadius, to)), end, 80);
                ExpectEnd(SpiralByEndPoint(EndingAt(byLength, end).With(F_StartRadius, from).With(F_EndRadius, to)),
                          end, 80);
            }
        });
    }
}

// y = x³ / 6RL, with L measured along it
TEST(Methods, ACubicParabolaStaysOne)
{
    ForAllDirections([](const ValuesC& start, double azimuth, double sense) {
        constexpr double STEP = 0.001, CUBIC = 1 / (6 * 180.0 * 80);
        double x = 0;
        for (int i = 0; i < 80000; ++i)
            x += STEP / std::hypot(1, 3 * CUBIC * (x + STEP / 2) * (x + STEP / 2));
        const auto way = std::complex(x, sense * CUBIC * x * x * x) * std::polar(1.0, azimuth);
        const auto made = SpiralByRadius(
            start.With(F_Law, SegmentC::GT_PARABOLA3).With(F_Spiral, SPIRAL_In).With(F_Radius, 180).With(F_Length, 80));
        const PlaceT end{EAST + way.imag(), NORTH + way.real(), azimuth + sense * std::atan(3 * CUBIC * x * x)};
        ExpectEnd(made, end, 80);
        ExpectEnd(SpiralByParameter(Describe(ChainT::Plan, *made, CHAINAGE)), end, 80);
    });
}

TEST(Methods, RefuseWhatIsNoElement)
{
    const ValuesC v{{F_StartChainage, 100}, {F_StartEast, 0},  {F_StartNorth, 0}, {F_StartAzimuth, 0},
                    {F_Turn, TURN_Right},   {F_Radius, 10},    {F_EndEast, 20},   {F_EndNorth, 0},
                    {F_CentreEast, 10},     {F_CentreNorth, 0}};
    EXPECT_FALSE(ToChainage<StraightByLength>(v.With(F_EndChainage, 100.0001)));
    EXPECT_TRUE(ToChainage<StraightByLength>(v.With(F_EndChainage, 100.00011)));
    EXPECT_FALSE(StraightByEndPoint(v.With(F_EndEast, 0.0001).With(F_EndNorth, 0.0001)));
    EXPECT_FALSE(CurveByLength(v.With(F_Length, 31.417)));
    EXPECT_FALSE(CurveByAngle(v.With(F_Angle, 0)));
    EXPECT_FALSE(CurveByEndPoint(v.With(F_Radius, 9.999)));
    EXPECT_FALSE(CurveByCentre(v.With(F_EndEast, 20.0002)));
    EXPECT_FALSE(CurveByCentre(v.With(F_EndEast, 0)));
    EXPECT_FALSE(CurveByArcPoint(v.With(F_ArcEast, 10).With(F_ArcNorth, 11)));
    EXPECT_FALSE(CurveByArcPoint(v.With(F_ArcEast, 10).With(F_ArcNorth, 0)));
    EXPECT_FALSE(SpiralByParameter(v.With(F_ParameterA, 0).With(F_Length, 10)));
    EXPECT_FALSE(SpiralByEndPoint(v.With(F_StartRadius, 500).With(F_EndRadius, 300).With(F_Length, 25)));

    const ValuesC p{{F_StartChainage, 100}, {F_StartX, 0},       {F_StartHeight, 0}, {F_Length, 100},
                    {F_EndHeight, 50},      {F_StartGrade, 1.5}, {F_EndGrade, 1.5},  {F_Bend, BEND_Sag}};
    EXPECT_FALSE(ParabolaByGrades(p));
    EXPECT_FALSE(ParabolaByK(p.With(F_K, 0)));
    EXPECT_FALSE(ParabolaByPvi(p.With(F_PviChainage, 210).With(F_PviHeight, 1)));
    EXPECT_FALSE(ParabolaByPvi(p.With(F_PviChainage, 150).With(F_PviHeight, 25)));
    EXPECT_FALSE(ParabolaByPvi(p.With(F_PviChainage, 130).With(F_PviHeight, 1))); // it would take another point
    EXPECT_FALSE(GradeByGrade(p.With(F_StartGrade, 0)));
    EXPECT_FALSE(VerticalCurveByRadius(p.With(F_Radius, 57))); // it would overhang
}

// The plan starts at 1000, the element 234.5 m further on.
void ExpectHeights(const SegmentPtrT& element, const std::function<double(double)>& above)
{
    ASSERT_TRUE(element);
    RoadT road;
    road.SetStartChainage(1000);
    ASSERT_TRUE(road.Insert(ChainT::Profile, 0, *element, true));
    EXPECT_NEAR(road.GetChainage(ChainT::Profile, 1), CHAINAGE + 120, TENTH_MM);
    for (const double x : {0.0, 17.0, 60.0, 120.0})
        EXPECT_NEAR(road.alignment.GetHeightAtChainage(CHAINAGE + x).value_or(NAN), 412 + above(x), TENTH_MM) << x;
}

TEST(Methods, ProfilesFollowTheFormulasOnCrestsAndInSags)
{
    const auto zenith = [](double slope) { return pi / 2 - std::atan(slope); };
    for (const double sign : {1.0, -1.0}) {
        const ValuesC v{{F_StartChainage, CHAINAGE},
                        {F_StartX, 234.5},
                        {F_StartHeight, 412},
                        {F_Bend, sign > 0 ? BEND_Crest : BEND_Sag}};
        const ValuesC byLength = v.With(F_Length, 120), byChainage = v.With(F_EndChainage, CHAINAGE + 120);
        const double in = sign * 0.04, out = sign * -0.02;
        const auto straight = [=](double x) { return in * x; };
        ExpectHeights(GradeByGrade(byLength.With(F_StartGrade, zenith(in))), straight);
        ExpectHeights(ToChainage<GradeByEndHeight>(byChainage.With(F_EndHeight, 412 + sign * 4.8)), straight);

        const auto parabola = [=](double x) { return in * x + (out - in) * x * x / 240; };
        const double end = 412 + sign * 1.2;
        ExpectHeights(ParabolaByGrades(byLength.With(F_StartGrade, zenith(in)).With(F_EndGrade, zenith(out))),
                      parabola);
        ExpectHeights(ParabolaByK(byLength.With(F_K, 2000).With(F_EndHeight, end)), parabola);
        ExpectHeights(ToChainage<ParabolaByPvi>(byChainage.With(F_PviChainage, CHAINAGE + 60)
                                                    .With(F_PviHeight, 412 + sign * 2.4)
                                                    .With(F_EndHeight, end)),
                      parabola);

        // Its top or bottom lies 80 m on.
        const auto circle = [=](double x) {
            return sign * (std::sqrt(500 * 500 - (x - 80) * (x - 80)) - std::sqrt(500 * 500 - 80 * 80));
        };
        const auto arc = VerticalCurveByRadius(byLength.With(F_Radius, 500).With(F_EndHeight, 412 + circle(120)));
        ExpectHeights(arc, circle);
        ExpectHeights(VerticalCurveByRadius(Describe(ChainT::Profile, *arc, CHAINAGE)), circle);
    }
}

TEST(Methods, TheValuesOfAVertexGiveItAgainOnBothSides)
{
    for (const double side : {1.0, -1.0}) {
        const ValuesC v = Describe({side * 5, 0.2}, {side * 2, 0.5}, 100);
        EXPECT_NEAR(1 / std::tan(v[F_Grade]), -0.1, 1e-12);
        EXPECT_NEAR(v[F_SlopeDist], side * std::sqrt(9.09), 1e-12);
        EXPECT_NEAR(v[F_Elevation], 100.2, 1e-12);
        for (const MakeVertexT make : {VertexByGrade, VertexByHeightDiff, VertexByOffsetHeight, VertexBySlopeDist,
                                       VertexByElevation, VertexByOffsetElevation})
        {
            EXPECT_NEAR(make(v).offset, side * 5, 1e-9);
            EXPECT_NEAR(make(v).height, 0.2, 1e-9);
        }
    }
}

TEST(Methods, AKerbKeepsItsHeightWhenItsWidthIsTyped)
{
    const ValuesC kerb = Describe({3.5, 0.12}, {3.5, 0}, 100);
    const VertexDataC wider = VertexByGrade(kerb.With(F_HorizDist, 0.02));
    EXPECT_NEAR(wider.offset, 3.52, 1e-9);
    EXPECT_NEAR(wider.height, 0.12, 1e-9);

    // A new vertex has none yet.
    const ValuesC isNew{{F_InnerOffset, 3.5}, {F_InnerHeight, 0.2}, {F_HorizDist, 0.02}, {F_Grade, 0}};
    EXPECT_NEAR(VertexByGrade(isNew).height, 0.2, 1e-9);
}
} // namespace
} // namespace VKE
