#include "Unitswap/Converter.h"

#include "Obsrecords/Position.h"
#include "Unitswap/Error.h"

#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <numbers>
#include <proj.h>

using namespace CVT;
using SDI::CrsC;
using SDI::PositionC;

namespace {
constexpr double DEG = std::numbers::pi / 180;
const EllipsoidC GRS80(L"GRS 1980", 6378137, 1 / 298.257222101);
const EllipsoidC WGS(L"WGS 1984", 6378137, 1 / 298.257223563);
const EllipsoidC BESSEL(L"Bessel", 6377397.155, 1 / 299.1528128);

template <class T>
ProjectionC MakeProjection(void (*fill)(T&))
{
    T parameters;
    fill(parameters);
    return ProjectionC(L"", parameters);
}

ProjectionC Utm(int zone, int hemisphere = 0)
{
    UtmPrjParamC utm;
    utm.SetZoneNumber(zone);
    utm.SetHemisphere(hemisphere);
    return ProjectionC(L"UTM", utm);
}

PositionC Position(long system, long datum, long height, double a, double b, double c)
{
    return PositionC(CrsC(system, datum, height), SDI::CoordinatePointC(a, b, c));
}

TransformationSetC MakeSet(int kind, const EllipsoidC& ellipsoid, const ProjectionC& projection)
{
    TransformationSetC set;
    set.SetKind(kind);
    set.SetReferenceEllipsoid(&ellipsoid);
    set.SetProjection(&projection);
    return set;
}

ConverterC MakeConverter(const TransformationSetC& set)
{
    ConverterC converter;
    converter.InitializeFromTransformationSet(set);
    return converter;
}

int GetError(const std::function<void()>& act)
{
    try {
        act();
    } catch (const ErrorC& error) {
        return error.GetKind();
    }
    return 0;
}

void ExpectCoords(const PositionC& p, double a, double b, double c, double tolerance = 0.00006)
{
    EXPECT_NEAR(p.GetCoords().GetOrd1(), a, tolerance);
    EXPECT_NEAR(p.GetCoords().GetOrd2(), b, tolerance);
    EXPECT_NEAR(p.GetCoords().GetOrd3(), c, tolerance);
}

std::string WriteGrid(const std::string& name, const std::string& text)
{
    std::ofstream(name) << text;
    return name;
}

const struct PublishedT {
    const char* name;
    ProjectionC projection;
    EllipsoidC ellipsoid;
    double lat, lon, north, east, tolerance = 0.0001;
} PUBLISHED[] = {
    {"transverse Mercator", MakeProjection<TransverseMercatorPrjParamC>([](auto& p) {
         p.SetLambda0(9 * DEG);
         p.SetScale0(0.9996);
         p.SetFalseE(500000);
     }),
     WGS, 47, 10, 5205649.3477, 576025.3121},
    {"UTM", Utm(32), WGS, 47, 10, 5205649.3477, 576025.3121},
    {"UTM south", Utm(32, 1), WGS, -47, 10, 10000000 - 5205649.3477, 576025.3121},
    {"Lambert", MakeProjection<LambertPrjParamC>([](auto& p) {
         p.SetPhi0(46.5 * DEG);
         p.SetLambda0(3 * DEG);
         p.SetScale(0.99987742);
         p.SetFalseE(700000);
         p.SetFalseN(6600000);
     }),
     GRS80, 47, 3.5, 6655697.2228, 738024.5315},
    {"oblique Mercator", MakeProjection<ObliqueMercatorPrjParamC>([](auto& p) {
         p.SetAngleChoice(1);
         p.SetAngle(90 * DEG);
         p.SetPhi0(46.952405556 * DEG);
         p.SetLambda0(7.439583333 * DEG);
         p.SetScale(1);
         p.SetFalseE(600000);
         p.SetFalseN(200000);
     }),
     BESSEL, 47, 8, 205442.8139, 642617.5281},
    {"Cassini-Soldner", MakeProjection<CassiniSoldnerPrjParamC>([](auto& p) {
         p.SetPhi0(10.441666667 * DEG);
         p.SetLambda0(-61.333333333 * DEG);
         p.SetFalseE(86501.46);
         p.SetFalseN(65379.01);
     }),
     EllipsoidC(L"Clarke 1880", 6378249.145, 1 / 293.4663), 10, -62, 16604.6934, 13407.1949},
    {"Mercator", MakeProjection<MercatorPrjParamC>([](auto& p) { p.SetLambda0(9 * DEG); }), WGS, 47, 10, 5910809.6198,
     111319.4908},
    {"Lambert, two parallels", MakeProjection<Lambert2PrjParamC>([](auto& p) {
         p.SetPhi0(46.5 * DEG);
         p.SetPhi1(49 * DEG);
         p.SetPhi2(44 * DEG);
         p.SetLambda0(3 * DEG);
         p.SetFalseE(700000);
         p.SetFalseN(6600000);
     }),
     GRS80, 47, 3.5, 6655651.1488, 737992.9939},
    {"polar stereographic", MakeProjection<PolarStereographicPrjParamC>([](auto& p) {
         p.SetPhi0(90 * DEG);
         p.SetScale0(0.994);
         p.SetFalseE(2000000);
         p.SetFalseN(2000000);
     }),
     WGS, 80, 10, 903957.0916, 2193261.9368},
    {"rectified skew", MakeProjection<RectifiedSkewedOrthoPrjParamC>([](auto& p) {
         p.SetAngleChoice(1);
         p.SetRectify(true);
         p.SetAngle(323.0257905 * DEG);
         p.SetPhi0(4 * DEG);
         p.SetLambda0(102.25 * DEG);
         p.SetScale0(0.99984);
         p.SetFalseE(804671.299775);
     }),
     EllipsoidC(L"Everest", 6377304.063, 1 / 300.8017), 3, 102, 331263.4456, 444267.1053},
    {"rectified skew by gamma", MakeProjection<RectifiedSkewedOrthoPrjParamC>([](auto& p) {
         p.SetRectify(true);
         p.SetAngle((53 + 7 / 60.0 + 48.3685 / 3600) * DEG);
         p.SetPhi0(4 * DEG);
         p.SetLambda0(115 * DEG);
         p.SetScale0(0.99984);
     }),
     EllipsoidC(L"Everest", 6377298.556, 1 / 300.8017), 5 + 23 / 60.0 + 14.1129 / 3600,
     115 + 48 / 60.0 + 19.8196 / 3600, 596562.78, 679245.73, 0.006},
    {"double stereographic", MakeProjection<DoubleStereographicPrjParamC>([](auto& p) {
         p.SetPhi0(52.156160556 * DEG);
         p.SetLambda0(5.387638889 * DEG);
         p.SetScale(0.9999079);
         p.SetFalseE(155000);
         p.SetFalseN(463000);
     }),
     BESSEL, 53, 6, 557057.7394, 196105.2830},
};

// As far as a zone reaches, within 0.01 mm
void ExpectThereAndBack(const MapProjectionC& map, const PublishedT& place)
{
    double worst = 0, north = 0, east = 0, lat = 0, lon = 0;
    for (double up = -3; up <= 3; up += 0.37) {
        for (double right = -3; right <= 3; right += 0.41) {
            const double startLat = (place.lat + up) * DEG, startLon = (place.lon + right) * DEG;
            map.Forward(startLat, startLon, north, east);
            map.Inverse(north, east, lat, lon);
            worst = std::max(worst, 6.4e6 * std::hypot(lat - startLat, (lon - startLon) * std::cos(lat)));
        }
    }
    EXPECT_LT(worst, 0.00001);
}

// A grid position with a digit too many lies nowhere, or where it says.
void ExpectSoundFarAway(const MapProjectionC& map, const PublishedT& place)
{
    double north = 0, east = 0, lat = 0, lon = 0;
    for (const auto& [farNorth, farEast] : {std::pair(5.2e7, place.east), {place.north, 5.7e7}, {-5.2e7, place.east}}) {
        if (GetError([&] { map.Inverse(farNorth, farEast, lat, lon); }) == ErrorC::EK_OUTSIDE_PROJECTION)
            continue;
        ASSERT_EQ(GetError([&] { map.Forward(lat, lon, north, east); }), 0);
        EXPECT_NEAR(north, farNorth, 0.001);
        EXPECT_NEAR(east, farEast, 0.001);
    }
}
} // namespace

TEST(MapProjection, AgreesWithPublishedValues)
{
    for (const auto& place : PUBLISHED) {
        SCOPED_TRACE(place.name);
        const MapProjectionC map(place.projection, place.ellipsoid);
        double north = 0, east = 0, lat = 0, lon = 0;
        map.Forward(place.lat * DEG, place.lon * DEG, north, east);
        EXPECT_NEAR(north, place.north, place.tolerance);
        EXPECT_NEAR(east, place.east, place.tolerance);
        map.Inverse(north, east, lat, lon);
        EXPECT_NEAR(lat, place.lat * DEG, 1e-12);
        EXPECT_NEAR(lon, place.lon * DEG, 1e-12);
        ExpectThereAndBack(map, place);
        ExpectSoundFarAway(map, place);
    }
}

TEST(MapProjection, ConvergenceAndScale)
{
    const MapProjectionC utm(Utm(32), WGS);
    EXPECT_NEAR(utm.GetConvergence(false, 47 * DEG, 10 * DEG), 0.0127651, 1e-7);
    EXPECT_NEAR(utm.GetConvergence(true, 5205649.3477, 576025.3121), 0.0127651, 1e-7);
    EXPECT_NEAR(utm.GetPosScaleFactor(false, 47 * DEG, 10 * DEG), 0.999671036, 1e-9);
    EXPECT_NEAR(utm.GetPosScaleFactor(true, 5205649.3477, 576025.3121), 0.999671036, 1e-9);
}

TEST(MapProjection, RefusesWhatItCannotCompute)
{
    double north = 0, east = 0;
    EXPECT_EQ(GetError([&] { MapProjectionC(ProjectionC(), WGS).Forward(0.8, 0.1, north, east); }), 20);
    EXPECT_EQ(GetError([&] { MapProjectionC(Utm(61), WGS).Forward(0.8, 0.1, north, east); }), 20);
    EXPECT_EQ(GetError([&] { MapProjectionC(Utm(32), WGS).Forward(2, 0.1, north, east); }), 21);
    EXPECT_EQ(GetError([&] { MapProjectionC(Utm(32), WGS).Forward(NAN, 0.1, north, east); }), 21);
    EXPECT_EQ(GetError([&] { MapProjectionC(Utm(32), WGS).Inverse(1e9, 1e9, north, east); }), 21);
}

namespace {
// WGS 84 to a Gauss-Krüger zone on the Bessel ellipsoid with seven parameters.
TransformationSetC MakeGaussKruegerSet(int kind)
{
    TransverseMercatorPrjParamC zone;
    zone.SetLambda0(9 * DEG);
    zone.SetFalseE(3500000);
    TransformationSetC set = MakeSet(kind, BESSEL, ProjectionC(L"GK 3", zone));

    constexpr double SECONDS = DEG / 3600;
    Helmert3dTrfParamC datum;
    datum.SetShiftDX(-598.1);
    datum.SetShiftDY(-73.7);
    datum.SetShiftDZ(-418.2);
    datum.SetRotX(0.202 * SECONDS);
    datum.SetRotY(0.045 * SECONDS);
    datum.SetRotZ(-2.455 * SECONDS);
    datum.SetScale(1 - 6.7e-6);
    const TransformationC transformation(L"", datum, {});
    set.SetDatumTransformation(&transformation);
    return set;
}

// A local grid that is shifted, turned by 12°, 1.0002 times as large and 40 m lower, on an inclined plane.
TransformationC MakeProjectedTransformation(long heightKind)
{
    Helmert2dTrfParamC plan;
    plan.SetModelKind(2);
    plan.SetRotOrgX(5200000);
    plan.SetRotOrgY(3570000);
    plan.SetShiftDX(-5190000);
    plan.SetShiftDY(-3565000);
    plan.SetRotation(12 * DEG);
    plan.SetScale(1.0002);
    Approx1dTrfParamC plane;
    plane.SetParA(1e-5);
    plane.SetParB(-2e-5);
    plane.SetParC(-40);
    plane.SetX0(5200000);
    plane.SetY0(3570000);
    const TransformationC location(L"", plan, {});
    const TransformationC height(L"", plane, {});
    Hybrid3dTrfParamC hybrid;
    hybrid.SetHeightKind(heightKind);
    hybrid.SetLocationTransformation(&location);
    hybrid.SetHeightTransformation(&height);
    return TransformationC(L"", hybrid, {});
}

std::string WriteGeoid()
{
    return WriteGrid("geoid.txt", "grid 1\nellipsoid WGS 1984;6378137;0.00335281066474748\nvalues 1\n"
                                  "origin 46 9\nstep 2 2\nsize 2 2\n48.0 48.2\n48.4 48.8\n");
}
} // namespace

TEST(Converter, GeodeticCartesianAndGrid)
{
    const PositionC point = Position(2, 0, 1, 47 * DEG, 10 * DEG, 500);
    PositionC result;
    ConverterC().Convert2WGS84CartesianPosition(point, result);
    ExpectCoords(result, 4291820.4599, 756763.7434, 4642130.4657);
    ConverterC().Convert2WGS84EllipsoidalPosition(result, result);
    ExpectCoords(result, 47 * DEG, 10 * DEG, 500, 1e-8);

    MakeConverter(MakeSet(2, WGS, Utm(32))).Convert2LocalGridPosition(point, result);
    ExpectCoords(result, 5205649.3477, 576025.3121, 500);
    EXPECT_EQ(result.GetCRS(), SDI::LOCAL_GRID_ELLIPSOIDAL);
}

TEST(Converter, WholeChainAgreesWithProj)
{
    PJ_CONTEXT* const context = proj_context_create();
    PJ* const chain = proj_create(
        context, "+proj=pipeline +step +proj=cart +ellps=WGS84 "
                 "+step +proj=helmert +exact +convention=coordinate_frame +x=-598.1 +y=-73.7 +z=-418.2 "
                 "+rx=0.202 +ry=0.045 +rz=-2.455 +s=-6.7 "
                 "+step +inv +proj=cart +ellps=bessel +step +proj=tmerc +lon_0=9 +x_0=3500000 +ellps=bessel");
    ASSERT_NE(chain, nullptr);
    const ConverterC converter = MakeConverter(MakeGaussKruegerSet(2));
    for (double lat = 46; lat <= 55; lat += 1.5) {
        for (double lon = 6; lon <= 12; lon += 1.5) {
            const PJ_COORD expected = proj_trans(chain, PJ_FWD, proj_coord(lon * DEG, lat * DEG, 321, 0));
            PositionC result;
            converter.Convert2LocalGridPosition(Position(2, 0, 1, lat * DEG, lon * DEG, 321), result);
            ExpectCoords(result, expected.v[1], expected.v[0], expected.v[2], 0.00001);
        }
    }
    proj_destroy(chain);
    proj_context_destroy(context);
}

TEST(Converter, WayBackIsTheInverse)
{
    const std::string geoidFile = WriteGeoid();
    const std::string cartesian =
        WriteGrid("shift1.txt", "grid 1\nellipsoid B;1;0\nvalues 3\norigin 40 0\nstep 20 20\nsize 2 2\n"
                                "1 2 3 4 5 6\n7 8 9 1 2 3\n");
    const std::string geodetic =
        WriteGrid("shift2.txt", "grid 1\nellipsoid B;1;0\nvalues 2\norigin 40 0\nstep 20 20\nsize 2 2\n"
                                "0.001 0.002 0.003 0.001\n0.002 0.004 0.001 0\n");
    const std::string grid =
        WriteGrid("shift3.txt", "grid 1\nellipsoid B;1;0\nvalues 2\norigin 0 0\nstep 9e6 9e6\nsize 2 2\n"
                                "10 20 30 40\n50 10 20 30\n");
    const CSCSModelC models[] = {{L"", cartesian, "", 1}, {L"", geodetic, "", 2}, {L"", grid, "", 3}};
    const GeoidModelC geoids[] = {{L"", geoidFile, 2, 0}, {L"", geoidFile, 2, 1}};

    for (int kind = 2; kind <= 4; ++kind) {
        for (int variant = 0; variant < 7; ++variant) {
            for (long projectedHeight = 1; projectedHeight <= 2; ++projectedHeight) {
                TransformationSetC set = MakeGaussKruegerSet(kind);
                const TransformationC projected = MakeProjectedTransformation(projectedHeight);
                set.SetProjectedTransformation(&projected);
                if (variant >= 1 && variant <= 3)
                    set.SetCSCSModel(&models[variant - 1]);
                if (variant >= 4 && variant <= 5)
                    set.SetGeoidModel(&geoids[variant - 4]);
                const ConverterC converter = MakeConverter(set);
                for (long heightKind = 0; heightKind <= 1; ++heightKind) {
                    SCOPED_TRACE(testing::Message() << kind << ' ' << variant << ' ' << projectedHeight << heightKind);
                    const PositionC start = Position(2, 0, heightKind, 47.3 * DEG, 9.7 * DEG, heightKind ? 600 : 0);
                    PositionC there, back;
                    converter.Convert2LocalGridPosition(start, there);
                    EXPECT_EQ(there.GetCRS().GetSystemKind(), CrsC::SK_Grid);
                    EXPECT_EQ(there.GetNumOfDimensions(), heightKind ? 3 : 2);
                    converter.Convert2LocalEllipsoidalPosition(there, back);
                    converter.Convert2WGS84EllipsoidalPosition(back, back);
                    EXPECT_EQ(back.GetCRS(), start.GetCRS());
                    EXPECT_NEAR(back.GetCoords().GetOrd1(), 47.3 * DEG, 1e-12);
                    EXPECT_NEAR(back.GetCoords().GetOrd2(), 9.7 * DEG, 1e-12);
                    EXPECT_NEAR(back.GetHeight(), start.GetHeight(), 0.00001);
                }
            }
        }
    }
}

TEST(Converter, NeedsACompleteSet)
{
    const PositionC wgs = Position(2, 0, 1, 47 * DEG, 10 * DEG, 500);
    const PositionC local = Position(3, 1, 2, 1000, 2000, 100);
    PositionC result;
    SetActiveTransformationSet(nullptr);
    const ActiveCoordSysC none;
    EXPECT_EQ(none.GetKind(), 1);
    EXPECT_EQ(GetError([&] { none.Convert2LocalGridPosition(wgs, result); }), 10);
    EXPECT_EQ(GetError([&] { none.Convert2WGS84EllipsoidalPosition(local, result); }), 10);
    // a local grid position needs no coordinate system
    none.Convert2LocalGridPosition(local, result);
    EXPECT_EQ(result, local);

    TransformationSetC set;
    set.SetKind(2);
    EXPECT_EQ(GetError([&] { MakeConverter(set).Convert2LocalGridPosition(wgs, result); }), 11);
    set.SetReferenceEllipsoid(&WGS);
    EXPECT_EQ(GetError([&] { MakeConverter(set).Convert2LocalGridPosition(wgs, result); }), 11);
    const ProjectionC utm = Utm(32);
    set.SetProjection(&utm);
    for (const PositionC& unusable : {PositionC(), Position(4, 1, 2, 0, 0, 100), Position(2, 0, 1, NAN, 0, 0),
                                      Position(1, 0, 1, 0, 0, 0), Position(1, 0, 1, NAN, 0, 0)})
        EXPECT_EQ(GetError([&] { MakeConverter(set).Convert2LocalGridPosition(unusable, result); }), 12);

    const TransformationC affine(L"", ForeignTrfParamC(3), {});
    set.SetDatumTransformation(&affine);
    EXPECT_EQ(GetError([&] { MakeConverter(set).Convert2LocalGridPosition(wgs, result); }), 30);
    set.SetDatumTransformation(nullptr);
    set.SetProjectedTransformation(&affine);
    set.SetKind(4);
    EXPECT_EQ(GetError([&] { MakeConverter(set).Convert2LocalGridPosition(wgs, result); }), 40);
    EXPECT_EQ(result, local); // failures left it alone
}

TEST(Converter, ActiveSetIsTakenAtConstruction)
{
    SetActiveTransformationSet(std::make_shared<TransformationSetC>(MakeSet(2, WGS, Utm(32))));
    const ActiveCoordSysC before;
    SetActiveTransformationSet(std::make_shared<TransformationSetC>(MakeSet(2, WGS, Utm(33))));
    PositionC a, b;
    before.Convert2LocalGridPosition(Position(2, 0, 1, 47 * DEG, 10 * DEG, 500), a);
    ActiveCoordSysC().Convert2LocalGridPosition(Position(2, 0, 1, 47 * DEG, 16 * DEG, 500), b);
    SetActiveTransformationSet(nullptr);
    ExpectCoords(a, 5205649.3477, 576025.3121, 500);
    ExpectCoords(b, 5205649.3477, 576025.3121, 500); // the next zone repeats the first
}

TEST(Converter, GeoidModelMakesHeightsOrthometric)
{
    TransformationSetC set = MakeSet(2, WGS, Utm(32));
    const GeoidModelC geoid(L"", WriteGeoid(), 2, 0);
    set.SetGeoidModel(&geoid);
    ConverterC converter = MakeConverter(set);

    PositionC grid, back;
    converter.Convert2LocalGridPosition(Position(2, 0, 1, 47 * DEG, 10 * DEG, 500), grid);
    EXPECT_NEAR(grid.GetHeight(), 500 - 48.35, 1e-5);
    EXPECT_EQ(grid.GetCRS().GetHeightKind(), CrsC::HK_Orthometric);
    EXPECT_TRUE(converter.Transform2OrthoHgt(grid));
    EXPECT_NEAR(grid.GetHeight(), 451.65, 1e-5);
    converter.Convert2WGS84EllipsoidalPosition(grid, back);
    EXPECT_NEAR(back.GetHeight(), 500, 1e-8);
    EXPECT_TRUE(converter.Transform2EllipsHgt(grid));
    EXPECT_NEAR(grid.GetHeight(), 500, 1e-8);

    // outside the model the plan position still comes out, with the height as it was
    const PositionC outside = Position(2, 0, 1, 50 * DEG, 10 * DEG, 500);
    EXPECT_EQ(GetError([&] { converter.Convert2LocalGridPosition(outside, grid); }), 61);
    ExpectCoords(grid, 5539109.8157, 571666.4475, 500, 0.001);
    EXPECT_EQ(grid.GetCRS(), SDI::LOCAL_GRID_ELLIPSOIDAL);
    EXPECT_EQ(GetError([&] { std::ignore = converter.Transform2OrthoHgt(grid); }), 61);

    // without a model the undulation that came with the position helps
    converter.SetGeoidModel(nullptr);
    PositionC point = Position(3, 1, 1, 5205649.3477, 576025.3121, 500);
    EXPECT_FALSE(converter.Transform2OrthoHgt(point));
    point.SetUndulationMemento(SDI::UndulationMementoC(48.5F, 1L, 1L));
    EXPECT_TRUE(converter.Transform2OrthoHgt(point));
    ExpectCoords(point, 5205649.3477, 576025.3121, 451.5);
    PositionC plan = Position(3, 1, 0, 1, 2, 0);
    EXPECT_FALSE(converter.Transform2OrthoHgt(plan));
}

TEST(Converter, OrthometricHeightPassesWhereNothingCanTurnIt)
{
    const ConverterC converter = MakeConverter(MakeGaussKruegerSet(2));
    const PositionC local = Position(3, 1, 2, 5240000, 3560000, 450);
    PositionC wgs, back;
    converter.Convert2WGS84EllipsoidalPosition(local, wgs);
    EXPECT_EQ(wgs.GetCRS(), CrsC(2, 0, 2));
    EXPECT_EQ(wgs.GetHeight(), 450);
    converter.Convert2LocalGridPosition(wgs, back);
    ExpectCoords(back, 5240000, 3560000, 450, 0.00001);
    EXPECT_EQ(back.GetCRS(), local.GetCRS());
}

TEST(Geoid, RefusesDamagedFiles)
{
    const std::string header = "grid 1\nellipsoid W;6378137;0.003\nvalues 1\norigin 46 9\nstep 1 1\n";
    const std::string bad[] = {"",
                               "grid 2\n",
                               header,
                               header + "size 2 2\n1 2 3\n",
                               header + "size 2 2\n1 2 3 4 5\n",
                               header + "size 2 2\n1 2 3 x\n",
                               header + "size 1 4\n1 2 3 4\n",
                               header + "size 99999 99999\n1 2 3 4\n",
                               header + "size -2 -2\n1 2 3 4\n"};
    for (const std::string& text : bad)
        EXPECT_EQ(GetError([&] { GeoidC().GetGeoidFileBody(WriteGrid("bad.txt", text)); }), 60) << text;
    EXPECT_EQ(GetError([&] { GeoidC().OpenGeoidFile("missing.txt", "rb"); }), 60);

    GeoidC geoid;
    EXPECT_EQ(GetError([&] { geoid.GetUndulation(false, {}); }), 61);
    EXPECT_EQ(geoid.GetGeoidFileBody(WriteGrid("good.txt", header + "size 2 2\n1 -9999\n3 4\n")).GetEllips().GetName(),
              L"W");
    EXPECT_EQ(geoid.GetUndulation(true, SDI::CoordinatePointC(46.5, 9, 0)), 2);
    EXPECT_EQ(GetError([&] { geoid.GetUndulation(true, SDI::CoordinatePointC(46.5, 9.1, 0)); }), 61);
}

TEST(Transformer, WorkedExamples)
{
    Helmert2dTrfParamC plan;
    plan.SetModelKind(2);
    plan.SetRotOrgX(100);
    plan.SetRotOrgY(100);
    plan.SetShiftDX(10);
    plan.SetShiftDY(20);
    plan.SetRotation(0.1);
    plan.SetScale(1.0001);
    Approx1dTrfParamC plane;
    plane.SetParA(0.001);
    plane.SetParB(0.002);
    plane.SetParC(0.3);
    Helmert3dTrfParamC space;
    space.SetShiftDX(-100);
    space.SetShiftDY(-50);
    space.SetShiftDZ(-80);
    space.SetRotX(1e-5);
    space.SetRotY(-2e-5);
    space.SetRotZ(3e-5);
    space.SetScale(1.000005);
    const TransformationC planOnly(L"", plan, {}), planeOnly(L"", plane, {});
    Hybrid3dTrfParamC hybrid;
    hybrid.SetLocationTransformation(&planOnly);
    hybrid.SetHeightTransformation(&planeOnly);

    const struct {
        TransformationC transformation;
        double from[3], to[3];
    } cases[] = {
        {planOnly, {200, 100, 7}, {209.5103665695, 129.9843399988, 7}},
        {planeOnly, {100, 50, 50}, {100, 50, 50.5}},
        {TransformationC(L"", hybrid, {}), {200, 100, 7}, {209.5103665695, 129.9843399988, 7.7}},
        {TransformationC(L"", space, {}),
         {4291820.4599, 756763.7434, 4642130.4657},
         {4291857.4636, 756635.1903, 4641980.2707}},
        {TransformationC(), {1, 2, 3}, {1, 2, 3}},
    };
    for (const auto& c : cases) {
        const TransformerC transformer(c.transformation);
        double x = c.from[0], y = c.from[1], z = c.from[2];
        transformer.ApplyForward(x, y, z, x, y, z);
        const double tolerance = c.to[0] > 1e6 ? 6e-5 : 1e-9;
        EXPECT_NEAR(x, c.to[0], tolerance);
        EXPECT_NEAR(y, c.to[1], tolerance);
        EXPECT_NEAR(z, c.to[2], tolerance);
        transformer.ApplyBackward(x, y, z, x, y, z);
        EXPECT_NEAR(x, c.from[0], 1e-8);
        EXPECT_NEAR(y, c.from[1], 1e-8);
        EXPECT_NEAR(z, c.from[2], 1e-8);
    }
}

TEST(MathGrid, ControlPointsLandOnTheirDestination)
{
    // shift by (10, 20, 5); each destination is off by a few centimetres
    const double points[][6] = {{0, 0, 0, 10.02, 20, 5.01},
                                {0, 100, 0, 9.99, 120.03, 5},
                                {100, 0, 0, 110, 19.98, 4.97},
                                {90, 80, 0, 99, 99, 9}};
    ControlPointPairSetC pairs;
    for (const double* p : points) {
        ControlPointPairC pair;
        pair.SetSourcePoint({L"", 0, SDI::LOCAL_GRID, {p[0], p[1], p[2]}, {}});
        pair.SetDestinationPoint({L"", 0, SDI::LOCAL_GRID, {p[3], p[4], p[5]}, {}});
        pair.ModifyStatus(p[5] == 9 ? 0 : 3, 0); // the last one takes no part
        pairs.AddControlPointPair(pair);
    }
    Helmert2dTrfParamC plan;
    plan.SetShiftDX(10);
    plan.SetShiftDY(20);
    Approx1dTrfParamC plane;
    plane.SetParC(5);
    const TransformationC location(L"", plan, {}), height(L"", plane, {});
    Hybrid3dTrfParamC hybrid;
    hybrid.SetLocationTransformation(&location);
    hybrid.SetHeightTransformation(&height);
    const TransformationC local(L"", hybrid, pairs);
    TransformationSetC set;
    set.SetKind(TransformationSetC::TSK_LOCAL);
    set.SetLocalTransformation(&local);

    PositionC result;
    MakeConverter(set).Convert2LocalMathGridPosition(Position(3, 1, 2, 0, 100, 0), result);
    ExpectCoords(result, 10, 120, 5, 1e-9);
    for (int kind = 1; kind <= 4; ++kind) {
        set.SetResidualDistributionKind(kind);
        const ConverterC converter = MakeConverter(set);
        for (int i = 0; i < 3; ++i) {
            converter.Convert2LocalMathGridPosition(Position(3, 1, 2, points[i][0], points[i][1], 0), result);
            ExpectCoords(result, points[i][3], points[i][4], points[i][5], 1e-9);
        }
        // halfway between the first two, 1/D² to the third: weights 1/2500, 1/2500, 1/12500
        converter.Convert2LocalMathGridPosition(Position(3, 1, 2, 0, 50, 0), result);
        if (kind == 2)
            ExpectCoords(result, 10 + (0.02 * 5 - 0.01 * 5) / 11, 70 + (0.03 * 5 - 0.02) / 11, 5 + 0.02 / 11, 1e-9);
    }
}
