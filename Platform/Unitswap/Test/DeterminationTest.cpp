#include "Unitswap/Determination.h"

#include "Obsrecords/Position.h"
#include "Unitswap/Error.h"

#include <array>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>
#include <numbers>
#include <proj.h>
#include <random>

using namespace CVT;
using SDI::CrsC;
using SDI::PositionC;

namespace {
constexpr double DEG = std::numbers::pi / 180;
constexpr double SECONDS = DEG / 3600;
const EllipsoidC BESSEL(L"Bessel", 6377397.155, 1 / 299.1528128);

const CrsC GEODETIC(2L, 0L, 1L), GRID(3L, 1L, 2L), PLAN(3L, 1L, 0L), HEIGHT(4L, 1L, 2L);

void Add(ControlPointPairSetC& pairs, const CrsC& from, const SDI::CoordinatePointC& source, const CrsC& to,
         const SDI::CoordinatePointC& destination, std::uint32_t status = 3)
{
    const std::wstring id = L"P" + std::to_wstring(pairs.GetCount());
    ControlPointPairC pair;
    pair.SetSourcePoint({id, 15, from, source, {}});
    pair.SetDestinationPoint({id, 15, to, destination, {}});
    pair.ModifyStatus(status, 0);
    pairs.AddControlPointPair(pair);
}

// A determination in the plane with its outputs.
struct PlaneT {
    PlaneT() { helmert.SetModelKind(2); }
    void Local()
    {
        DeterminationC determination;
        determination.InitLocal();
        determination.DetermineLocal(pairs, helmert, height, accuracies.data(), sigma, heightAccuracies.data(),
                                     heightSigma);
    }
    void OneStep(const GeoidModelC* geoid = nullptr)
    {
        DeterminationC determination;
        determination.InitOneStep(geoid);
        determination.DetermineOneStep(pairs, helmert, height, accuracies.data(), sigma, heightAccuracies.data(),
                                       heightSigma, projection);
    }
    // The set that a job would store.
    ConverterC GetConverter(int kind, const GeoidModelC* geoid = nullptr, const ProjectionC* map = nullptr) const
    {
        const TransformationC location(L"", helmert, {}), level(L"", height, {});
        Hybrid3dTrfParamC hybrid;
        hybrid.SetHeightKind(2);
        hybrid.SetLocationTransformation(&location);
        hybrid.SetHeightTransformation(&level);
        const TransformationC projected(L"", hybrid, {});
        const ProjectionC own(L"", projection);
        TransformationSetC set;
        set.SetKind(kind);
        set.SetReferenceEllipsoid(&BESSEL);
        set.SetProjection(map ? map : &own);
        set.SetProjectedTransformation(&projected);
        set.SetGeoidModel(geoid);
        ConverterC converter;
        converter.InitializeFromTransformationSet(set);
        return converter;
    }

    ControlPointPairSetC pairs;
    Helmert2dTrfParamC helmert;
    Approx1dTrfParamC height;
    TransverseMercatorPrjParamC projection;
    std::array<double, 4> accuracies{};
    std::array<double, 3> heightAccuracies{};
    double sigma = 0, heightSigma = 0;
};

int GetError(const std::function<void()>& act, std::wstring* text = nullptr)
{
    try {
        act();
    } catch (const ErrorC& error) {
        if (text)
            *text = error.what_t();
        return error.GetKind();
    }
    return 0;
}
} // namespace

TEST(Determination, LocalExample)
{
    PlaneT d;
    Add(d.pairs, PLAN, {0, 0, 0}, PLAN, {10, 20, 0}, 1);
    Add(d.pairs, PLAN, {0, 100, 0}, PLAN, {0.02, 119.51, 0}, 1);
    Add(d.pairs, PLAN, {100, 0, 0}, PLAN, {109.51, 29.99, 0}, 1);
    d.Local();
    EXPECT_NEAR(d.helmert.GetRotOrgX(), 100 / 3.0, 1e-7);
    EXPECT_NEAR(d.helmert.GetShiftDX(), 6.51, 1e-9);
    EXPECT_NEAR(d.helmert.GetShiftDY(), 23.1666667, 6e-8);
    EXPECT_NEAR(d.helmert.GetRotation(), 0.1000094282, 1e-10);
    EXPECT_NEAR(d.helmert.GetScale(), 1.0000721365, 1e-10);
    const double residuals[3][2] = {{0.0025, 0.0025}, {-0.0025, 0}, {0, -0.0025}};
    double squares = 0;
    for (unsigned i = 0; i < 3; ++i) {
        const SDI::CoordinatePointC& residual = d.pairs.At(i).GetDestinationResidual();
        EXPECT_NEAR(residual.GetOrd1(), residuals[i][0], 6e-5);
        EXPECT_NEAR(residual.GetOrd2(), residuals[i][1], 6e-5);
        squares += std::pow(residual.GetOrd1(), 2) + std::pow(residual.GetOrd2(), 2);
    }
    // 6 equations, 4 unknowns; about the centroid the shifts have σ/√n, rotation and scale σ/√Σr²
    EXPECT_NEAR(d.sigma, std::sqrt(squares / 2), 1e-9);
    EXPECT_NEAR(d.accuracies[0], d.sigma / std::sqrt(3), 1e-9);
    EXPECT_NEAR(d.accuracies[3], d.sigma / std::sqrt(2 * 10000 * 2 / 3.0), 1e-9);
    EXPECT_EQ(d.height.GetParC(), 0);

    // about the origin of the coordinates the same points come out
    const TransformerC about(TransformationC(L"", d.helmert, {}));
    d.helmert.SetModelKind(1);
    d.Local();
    EXPECT_EQ(d.helmert.GetRotOrgX(), 0);
    double x = 0, y = 0, z = 0, x2 = 0, y2 = 0;
    about.ApplyForward(70, 30, 0, x, y, z);
    TransformerC(TransformationC(L"", d.helmert, {})).ApplyForward(70, 30, 0, x2, y2, z);
    EXPECT_NEAR(x, x2, 1e-9);
    EXPECT_NEAR(y, y2, 1e-9);
}

TEST(Determination, FixedParametersKeepTheirValue)
{
    PlaneT d;
    Add(d.pairs, GRID, {0, 0, 100}, GRID, {10, 20, 103});
    Add(d.pairs, GRID, {0, 100, 100}, GRID, {10, 121, 103.02});
    d.helmert.SetFlags(1 | 4 | 8);
    d.helmert.SetShiftDX(10.5);
    d.helmert.SetRotation(0);
    d.helmert.SetScale(1);
    d.height.SetFlags(3);
    d.Local();
    EXPECT_EQ(d.helmert.GetShiftDX(), 10.5);
    EXPECT_NEAR(d.helmert.GetShiftDY(), 20.5, 1e-9);
    EXPECT_EQ(d.helmert.GetScale(), 1);
    EXPECT_EQ(d.accuracies[0], 0);
    EXPECT_GT(d.accuracies[1], 0);
    EXPECT_NEAR(d.height.GetParC(), 3.01, 1e-9);
    EXPECT_NEAR(d.pairs.At(0).GetDestinationResidual().GetOrd3(), 0.01, 1e-9);
}

TEST(Determination, TellsWhatIsWrongWithThePairs)
{
    PlaneT d;
    Add(d.pairs, GRID, {0, 0, 0}, GRID, {10, 20, 0}, 1);
    EXPECT_EQ(GetError([&] { d.Local(); }), 51); // four unknowns
    Add(d.pairs, GRID, {0, 0, 0}, GRID, {10, 20, 0}, 1);
    EXPECT_EQ(GetError([&] { d.Local(); }), 51); // both at one place
    Add(d.pairs, GRID, {0, 50, 0}, HEIGHT, {0, 0, 7}, 1);
    std::wstring text;
    EXPECT_EQ(GetError([&] { d.Local(); }, &text), 52);
    EXPECT_EQ(text, L"P2");
    d.pairs.At(2).ModifyStatus(0, 3);
    Add(d.pairs, PLAN, {0, 50, 0}, GRID, {10, 70, 7}, 3);
    EXPECT_EQ(GetError([&] { d.Local(); }, &text), 53);
    EXPECT_EQ(text, L"P3");
    EXPECT_EQ(d.helmert.GetShiftDX(), 0);
    d.pairs.At(3).ModifyStatus(0, 2);
    EXPECT_EQ(GetError([&] { d.Local(); }), 0);
    EXPECT_NEAR(d.helmert.GetShiftDY(), 20 + 0.0, 1e-9);
}

// One GNSS position and its local coordinates make a coordinate system.
TEST(Determination, OnePointLocalisation)
{
    PlaneT d;
    Add(d.pairs, GEODETIC, {47 * DEG, 10 * DEG, 500}, GRID, {1000, 2000, 450});
    d.helmert.SetFlags(12);
    d.OneStep();
    EXPECT_NEAR(d.projection.GetPhi0(), 47 * DEG, 1e-12);
    EXPECT_NEAR(d.projection.GetLambda0(), 10 * DEG, 1e-12);
    EXPECT_EQ(d.projection.GetScale0(), 1);
    EXPECT_NEAR(d.helmert.GetShiftDX(), 1000, 1e-6);
    EXPECT_NEAR(d.height.GetParC(), -50, 1e-9);

    PositionC result;
    // 0.001° further north: the meridian arc (radius 6369621 m) is 111.1709 m there
    d.GetConverter(3).Convert2LocalGridPosition(PositionC(GEODETIC, {47.001 * DEG, 10 * DEG, 510}), result);
    EXPECT_NEAR(result.GetNorth(), 1111.1709, 0.0001);
    EXPECT_NEAR(result.GetEast(), 2000, 1e-6);
    EXPECT_NEAR(result.GetHeight(), 460, 1e-9);
    EXPECT_EQ(result.GetCRS(), GRID);
}

TEST(Determination, ControlPointsComeOutWithAndWithoutGeoid)
{
    std::ofstream("plane.txt") << "grid 1\nellipsoid W;6378137;0.00335281066474748\nvalues 1\norigin 46 9\nstep 2 2\n"
                                  "size 2 2\n48 49\n50 51\n";
    const GeoidModelC geoid(L"", "plane.txt", 2, 0);
    for (const GeoidModelC* model : {static_cast<const GeoidModelC*>(nullptr), &geoid}) {
        PlaneT d;
        // a local grid turned by 0.3 rad; heights 3 m above the geoid's zero
        const double places[][2] = {{47, 10}, {47.01, 10.01}, {47.005, 9.98}, {46.99, 10.02}};
        ProjectionC map;
        TransverseMercatorPrjParamC centre;
        centre.SetPhi0(47 * DEG);
        centre.SetLambda0(10 * DEG);
        map.SetParameters(centre);
        const MapProjectionC project(map, EllipsoidC(L"", 6378137, 1 / 298.257223563));
        for (const auto& [lat, lon] : places) {
            double north = 0, east = 0;
            project.Forward(lat * DEG, lon * DEG, north, east);
            const double undulation = 48 + (lat - 46) + (lon - 9) / 2;
            Add(d.pairs, GEODETIC, {lat * DEG, lon * DEG, 600}, GRID,
                {5000 + north * std::cos(0.3) - east * std::sin(0.3),
                 8000 + north * std::sin(0.3) + east * std::cos(0.3), 603 - undulation});
        }
        d.OneStep(model);
        EXPECT_NEAR(d.helmert.GetRotation(), 0.3, 1e-4);
        if (model) {
            EXPECT_NEAR(d.height.GetParC(), 3, 1e-4);
            EXPECT_NEAR(d.height.GetParA(), 0, 1e-7);
        }
        const ConverterC converter = d.GetConverter(3, model);
        for (unsigned i = 0; i < 4; ++i) {
            const TransformationControlPointC& source = d.pairs.At(i).GetSourcePoint();
            const SDI::CoordinatePointC& wanted = d.pairs.At(i).GetDestinationPoint().GetCoordinatePoint();
            const SDI::CoordinatePointC& residual = d.pairs.At(i).GetDestinationResidual();
            PositionC result;
            converter.Convert2LocalGridPosition(
                PositionC(source.GetCoordinateReferenceSystem(), source.GetCoordinatePoint()), result);
            EXPECT_NEAR(result.GetNorth(), wanted.GetOrd1() + residual.GetOrd1(), 1e-6);
            EXPECT_NEAR(result.GetEast(), wanted.GetOrd2() + residual.GetOrd2(), 1e-6);
            EXPECT_NEAR(result.GetHeight(), wanted.GetOrd3() + residual.GetOrd3(), 1e-6);
            EXPECT_LT(std::hypot(residual.GetOrd1(), residual.GetOrd2()), 0.01);
            EXPECT_LT(std::abs(residual.GetOrd3()), 0.01);
        }
    }
}

// PROJ makes the local coordinates; the determination has to find the parameters that it was given.
TEST(Determination, ClassicalFindsTheSevenParameters)
{
    PJ_CONTEXT* const context = proj_context_create();
    PJ* const datum = proj_create(context, "+proj=helmert +exact +convention=coordinate_frame +x=-598.1 +y=-73.7 "
                                           "+z=-418.2 +rx=0.202 +ry=0.045 +rz=-2.455 +s=-6.7");
    const ConverterC wgs84;
    ControlPointPairSetC pairs;
    for (const auto& [lat, lon] : {std::pair{47.0, 8.0}, {48.5, 8.4}, {48.0, 9.9}, {47.4, 9.3}}) {
        PositionC source(GEODETIC, {lat * DEG, lon * DEG, 400 + 50 * lat});
        wgs84.Convert2WGS84CartesianPosition(source, source);
        const SDI::CoordinatePointC& from = source.GetCoords();
        const PJ_COORD to = proj_trans(datum, PJ_FWD, proj_coord(from.GetOrd1(), from.GetOrd2(), from.GetOrd3(), 0));
        Add(pairs, source.GetCRS(), from, CrsC(1L, 1L, 1L), {to.v[0], to.v[1], to.v[2]});
    }
    proj_destroy(datum);
    proj_context_destroy(context);

    TransverseMercatorPrjParamC zone;
    zone.SetLambda0(9 * DEG);
    const ProjectionC projection(L"", zone);
    DeterminationC determination;
    determination.InitClassical(&BESSEL, &projection, nullptr, nullptr);
    for (const long modelKind : {1L, 2L}) {
        Helmert3dTrfParamC helmert;
        helmert.SetModelKind(modelKind);
        std::array<double, 7> accuracies{};
        double sigma = 9;
        determination.DetermineClassical(pairs, helmert, accuracies.data(), sigma);
        EXPECT_NEAR(helmert.GetRotX(), 0.202 * SECONDS, 1e-13);
        EXPECT_NEAR(helmert.GetRotY(), 0.045 * SECONDS, 1e-13);
        EXPECT_NEAR(helmert.GetRotZ(), -2.455 * SECONDS, 1e-13);
        EXPECT_NEAR(helmert.GetScale(), 1 - 6.7e-6, 1e-12);
        if (modelKind == 1) {
            EXPECT_NEAR(helmert.GetShiftDX(), -598.1, 1e-5);
            EXPECT_NEAR(helmert.GetShiftDZ(), -418.2, 1e-5);
        }
        EXPECT_LT(sigma, 1e-7);
        EXPECT_LT(std::abs(pairs.At(0).GetDestinationResidual().GetOrd1()), 1e-6);
    }

    // one pair, shifts only: no residual, no accuracy
    ControlPointPairSetC one;
    one.AddControlPointPair(pairs.At(0));
    Helmert3dTrfParamC helmert;
    std::array<double, 7> accuracies{9};
    double sigma = 9;
    EXPECT_EQ(GetError([&] { determination.DetermineClassical(one, helmert, accuracies.data(), sigma); }), 51);
    EXPECT_EQ(accuracies[0], 9);
    helmert.SetFlags(0x78);
    determination.DetermineClassical(one, helmert, accuracies.data(), sigma);
    EXPECT_NEAR(helmert.GetShiftDX(),
                one.At(0).GetDestinationPoint().GetCoordinatePoint().GetOrd1() -
                    one.At(0).GetSourcePoint().GetCoordinatePoint().GetOrd1(),
                1e-8);
    EXPECT_EQ(accuracies[0] + sigma, 0);
}

// The way of the screens: they hand over cartesian destinations made with orthometric heights, and compare both points
// in the grid afterwards. The country model shifts cartesian coordinates.
TEST(Determination, ClassicalWithPreparedPairs)
{
    std::ofstream("plane3.txt") << "grid 1\nellipsoid W;6378137;0.00335281066474748\nvalues 1\norigin 46 9\nstep 2 2\n"
                                   "size 2 2\n48 49\n50 51\n";
    std::ofstream("shift3d.txt") << "grid 1\nellipsoid W;6378137;0.00335281066474748\nvalues 3\norigin 40 0\n"
                                    "step 20 20\nsize 2 2\n1 2 3 4 5 6\n7 8 9 1 2 3\n";
    TransverseMercatorPrjParamC zone;
    zone.SetLambda0(9 * DEG);
    const ProjectionC projection(L"", zone);
    const CSCSModelC countryModel(L"", "shift3d.txt", "", 1);
    for (const bool withCountryModel : {false, true}) {
        for (const bool withGeoid : {false, true}) {
            SCOPED_TRACE(testing::Message() << withCountryModel << withGeoid);
            const GeoidModelC geoid(L"", "plane3.txt", 2, 0);
            TransformationSetC set;
            set.SetKind(TransformationSetC::TSK_CLASSIC_3D);
            set.SetReferenceEllipsoid(&BESSEL);
            set.SetProjection(&projection);
            set.SetCSCSModel(withCountryModel ? &countryModel : nullptr);
            ConverterC plain;
            plain.InitializeFromTransformationSet(set);
            set.SetGeoidModel(withGeoid ? &geoid : nullptr);

            const PositionC global(GEODETIC, {47 * DEG, 10 * DEG, 600}), local(GRID, {5207300, 76070, 551.5});
            PositionC source, destination;
            plain.Convert2WGS84CartesianPosition(global, source);
            if (withCountryModel) {
                plain.Convert2WGS84CartesianPosition(local, destination);
                destination.GetCRS().SetDatumKind(1);
            } else {
                plain.Convert2LocalCartesianPosition(local, destination);
            }
            ControlPointPairSetC pairs;
            Add(pairs, source.GetCRS(), source.GetCoords(), destination.GetCRS(), destination.GetCoords());
            Helmert3dTrfParamC helmert;
            helmert.SetFlags(0x78);
            helmert.SetHeightKind(2);
            std::array<double, 7> accuracies{};
            double sigma = 0;
            DeterminationC determination;
            determination.InitClassical(set.GetReferenceEllipsoid(), set.GetProjection(), set.GetGeoidModel(),
                                        set.GetCSCSModel());
            determination.DetermineClassical(pairs, helmert, accuracies.data(), sigma);

            const TransformationC datum(L"", helmert, {});
            TransformationSetC determined = set;
            determined.SetDatumTransformation(&datum);
            ConverterC with, without;
            with.InitializeFromTransformationSet(determined);
            without.InitializeFromTransformationSet(set);
            PositionC result, back = destination;
            with.Convert2LocalGridPosition(source, result);
            EXPECT_TRUE(with.Transform2OrthoHgt(result));
            EXPECT_NEAR(result.GetNorth(), local.GetNorth(), 5e-5);
            EXPECT_NEAR(result.GetEast(), local.GetEast(), 5e-5);
            EXPECT_NEAR(result.GetHeight(), local.GetHeight(), 5e-5);
            if (withCountryModel)
                back.GetCRS().SetDatumKind(0);
            without.Convert2LocalGridPosition(back, back);
            EXPECT_TRUE(without.Transform2OrthoHgt(back));
            EXPECT_NEAR(back.GetNorth(), local.GetNorth(), 5e-5);
            EXPECT_NEAR(back.GetHeight(), local.GetHeight(), 5e-5);
        }
    }
}

TEST(Determination, ClassicalWithGeoidLeadsToOrthometricHeights)
{
    const GeoidModelC geoid(L"", "plane2.txt", 2, 0);
    std::ofstream("plane2.txt") << "grid 1\nellipsoid W;6378137;0.00335281066474748\nvalues 1\norigin 46 9\nstep 2 2\n"
                                   "size 2 2\n48 49\n50 51\n";
    TransverseMercatorPrjParamC zone;
    zone.SetLambda0(9 * DEG);
    zone.SetFalseE(3500000);
    const ProjectionC projection(L"", zone);
    ControlPointPairSetC pairs;
    Add(pairs, GEODETIC, {47 * DEG, 10 * DEG, 600}, GRID, {5207300, 3576070, 551.5});
    Helmert3dTrfParamC helmert;
    helmert.SetFlags(0x78);
    helmert.SetHeightKind(2);
    std::array<double, 7> accuracies{};
    double sigma = 0;
    DeterminationC determination;
    determination.InitClassical(&BESSEL, &projection, &geoid, nullptr);
    determination.DetermineClassical(pairs, helmert, accuracies.data(), sigma);

    const TransformationC datum(L"", helmert, {});
    TransformationSetC set;
    set.SetKind(TransformationSetC::TSK_CLASSIC_3D);
    set.SetReferenceEllipsoid(&BESSEL);
    set.SetProjection(&projection);
    set.SetDatumTransformation(&datum);
    set.SetGeoidModel(&geoid);
    ConverterC converter;
    converter.InitializeFromTransformationSet(set);
    PositionC result;
    converter.Convert2LocalGridPosition(PositionC(GEODETIC, {47 * DEG, 10 * DEG, 600}), result);
    EXPECT_NEAR(result.GetNorth(), 5207300, 1e-5);
    EXPECT_NEAR(result.GetEast(), 3576070, 1e-5);
    EXPECT_NEAR(result.GetHeight(), 551.5, 1e-5);
    EXPECT_EQ(result.GetCRS(), GRID);
}

// National grid coordinates are rounded to a nanometre: the adjustment must settle all the same.
TEST(Determination, SettlesForAnyControlPointsWithLargeCoordinates)
{
    std::mt19937 random(5);
    std::uniform_real_distribution<double> place(-800, 800), noise(-0.02, 0.02);
    const EllipsoidC wgs84(L"WGS 84", 6378137, 1 / 298.257223563);
    for (int round = 0; round < 300; ++round) {
        SCOPED_TRACE(round);
        ControlPointPairSetC plane, space;
        const auto add = [&](ControlPointPairSetC& pairs, long system, long datum, SDI::CoordinatePointC around) {
            const double x = around.GetOrd1() + place(random), y = around.GetOrd2() + place(random);
            const double z = around.GetOrd3() + place(random);
            ControlPointPairC pair;
            pair.SetSourcePoint({L"", 0, SDI::CrsC(system, datum, 1L), {x, y, z}, {}});
            pair.SetDestinationPoint({L"",
                                      0,
                                      SDI::CrsC(system, 1L, 1L),
                                      {x + 100 + noise(random), y - 50 + noise(random), z + noise(random)},
                                      {}});
            pair.ModifyStatus(3, 0);
            pairs.AddControlPointPair(pair);
        };
        for (int i = 0; i < 4 + round % 5; ++i) {
            add(plane, 3, 1, {9'200'000, 32'576'000, 900});
            add(space, 1, 0, {4'291'820, 756'763, 4'642'130});
        }
        double accuracies[7], heightAccuracies[3], sigma = 1, heightSigma = 1;
        DeterminationC determination;

        Helmert2dTrfParamC helmert;
        Approx1dTrfParamC height;
        helmert.SetModelKind(1 + round % 2);
        determination.InitLocal();
        ASSERT_NO_THROW(
            determination.DetermineLocal(plane, helmert, height, accuracies, sigma, heightAccuracies, heightSigma));
        EXPECT_LT(sigma, 0.03);

        Helmert3dTrfParamC datum;
        datum.SetModelKind(1 + round % 2);
        determination.InitClassical(&wgs84, nullptr, nullptr, nullptr);
        ASSERT_NO_THROW(determination.DetermineClassical(space, datum, accuracies, sigma));
        EXPECT_LT(sigma, 0.03);
    }
}
