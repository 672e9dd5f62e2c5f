#include "Applications/WMX/Stakeout/Differences.h"

#include "Applications/WMX/Stakeout/WgsGeometry.h"
#include "Shapecalc/Envelope.h"

#include <gtest/gtest.h>

namespace {
using namespace STO;
using SDI::CrsC;
using SDI::PositionC;
constexpr double GON = std::numbers::pi / 200;

// From a station at E 2000, N 1000, turned clockwise by so many gon about it
PositionC At(double east, double north, double height, double turn = 0)
{
    const double sin = std::sin(turn * GON), cos = std::cos(turn * GON);
    return {SDI::LOCAL_GRID, {1000 + north * cos - east * sin, 2000 + east * cos + north * sin, height}};
}

const PositionC STATION = At(0, 0, 100);

void ExpectNear(ValueC value, double expected, double tolerance = 0.00005)
{
    EXPECT_NEAR(value.value_or(NAN), expected, tolerance);
}

// Measured 25 m away at (-7, 24), to be staked 26 m away at (10, 24): across north, until all is turned.
// sin = (10·24 + 7·24) / 650 = 408 / 650, cos = (576 - 70) / 650 = 506 / 650
TEST(Differences, AreTheSameInEveryQuadrantAndAcrossNorth)
{
    for (const double turn : {0, 60, 130, 200, 270, 380}) {
        SCOPED_TRACE(turn);
        const auto delta =
            CalcDifferences({STATION, {}, At(-7, 24, 101, turn)}, At(10, 24, 100.75, turn), OrientationT::FromStation);
        ExpectNear(delta.hz, 43.20008 * GON, 0.00005 * GON);
        ExpectNear(delta.dist, 1);
        ExpectNear(delta.cross, 16.32);
        ExpectNear(delta.length, -4.76);
        ExpectNear(delta.crossTarget, 15.69231);
        ExpectNear(delta.lengthTarget, 6.53846);
        ExpectNear(delta.position, 17);
        ExpectNear(delta.easting, 17 * std::cos(turn * GON));
        ExpectNear(delta.northing, -17 * std::sin(turn * GON));
        ExpectNear(delta.height, -0.25);

        const auto back =
            CalcDifferences({STATION, {}, At(10, 24, 100, turn)}, At(-7, 24, 100, turn), OrientationT::FromStation);
        ExpectNear(back.hz, -43.20008 * GON, 0.00005 * GON);
        ExpectNear(back.cross, -15.69231);
    }
}

// The instrument looks east; the point lies 0.3 m further and 0.2 m to the south.
TEST(Differences, GuideAsTheOrientationSeesThem)
{
    const struct {
        OrientationT orientation;
        double forward, right;
    } cases[] = {{OrientationT::FromStation, 0.3, 0.2}, {OrientationT::MovingDirection, 0.3, 0.2},
                 {OrientationT::ToStation, -0.3, -0.2}, {OrientationT::North, -0.2, 0.3},
                 {OrientationT::South, 0.2, -0.3},      {OrientationT::Reference, -0.3, -0.2}};
    for (const auto& [orientation, forward, right] : cases) {
        SCOPED_TRACE(static_cast<int>(orientation));
        const auto delta =
            CalcDifferences({STATION, {}, At(50, 0, 100)}, At(50.3, -0.2, 100.1), orientation, 300 * GON);
        const auto way = GetGuidance(delta, {.m_eOrientation = orientation});
        ExpectNear(way.forward, forward);
        ExpectNear(way.right, right);
        ExpectNear(way.up, 0.1);
    }
}

TEST(Differences, AreLeftOutWhereTheyCannotBeKnown)
{
    const auto calc = [](const PositionC& measured, const PositionC& stake) {
        return CalcDifferences({STATION, 399 * GON, measured}, stake, OrientationT::FromStation);
    };
    const auto withoutDistance = calc({}, At(0, 30, 100, 2));
    ExpectNear(withoutDistance.hz, 3 * GON, 0.00005 * GON);
    EXPECT_FALSE(withoutDistance.dist || withoutDistance.cross || withoutDistance.position || withoutDistance.height);

    const auto plumb = calc(At(3, 4, 101), STATION);
    ExpectNear(plumb.hz, 0);
    ExpectNear(plumb.cross, 0);
    ExpectNear(plumb.length, -5);
    ExpectNear(plumb.position, 5);

    const auto flat = calc(At(3, 4, 101), {CrsC(CrsC::SK_Grid, CrsC::DK_Local, CrsC::HK_None), {1008, 2006, 0}});
    ExpectNear(flat.length, 5);
    EXPECT_FALSE(flat.height);

    const auto level = calc(At(3, 4, 101), {CrsC(CrsC::SK_Vertical, CrsC::DK_Local, CrsC::HK_Orthometric), {0, 0, 99}});
    ExpectNear(level.height, -2);
    EXPECT_FALSE(level.hz || level.position);
}

TEST(StoreId, KeepsItsEndInSixteenCharacters)
{
    SettingsT settings{.m_eStorePtIdMethod = StorePtIdT::Prefix, .m_strIndivPrefix = L"STK"};
    EXPECT_EQ(settings.MakeStoreId(L"12"), L"STK12");
    EXPECT_EQ(settings.MakeStoreId(L"ABCDEFGHIJKLMNOP"), L"STKDEFGHIJKLMNOP");
    settings.m_eStorePtIdMethod = StorePtIdT::Suffix;
    EXPECT_EQ(settings.MakeStoreId(L"ABCDEFGHIJKLMNOP"), L"DEFGHIJKLMNOPSTK");
}

// On the equator a metre to the north is 1 / 6335439.327 rad, and to the east 1 / 6378137.
TEST(WgsGeometry, IsMadeInMetresAboutItsStart)
{
    constexpr double NORTH = 1 / 6335439.327, EAST = 1 / 6378137.0;
    const GMP::SpatialReferencePtrT wgs84 = new GMP::GeographicCoordinateSystemC;
    const auto at = [&](double east, double north) {
        GMP::Point3DC point(0.2 + east * EAST, north * NORTH, 0);
        point.SetSpatialReference(wgs84);
        return point;
    };
    const auto expectAt = [&](const GMP::VertexC& point, double east, double north) {
        EXPECT_NEAR((point.GetX() - 0.2) / EAST, east, 0.0001);
        EXPECT_NEAR(point.GetY() / NORTH, north, 0.0001);
    };
    GMP::LineC line;
    ASSERT_EQ(CreateWgsLine(at(0, 0), std::atan2(80, 60), 100, 0, line), 0);
    expectAt(line.GetToPoint(), 60, 80);

    // An arc is round only in a plane.
    GMP::CircularArcC arc;
    const auto expectCentre = [&](double east, double north) {
        GMP::CircularArcC flat = arc;
        flat.Project(GMP::ProjectionHelperC::CreateProjectedCoordinateSystem({0.19, -0.01, 0.21, 0.01}), nullptr);
        EXPECT_NEAR(flat.GetCenterPoint().GetX() - flat.GetFromPoint().GetX(), east, 0.0001);
        EXPECT_NEAR(flat.GetCenterPoint().GetY() - flat.GetFromPoint().GetY(), north, 0.0001);
    };
    ASSERT_EQ(CreateWgsArc(at(0, 0), at(20, 40), at(100, 0), arc), 0);
    expectCentre(50, 0);
    ASSERT_EQ(CreateWgsArc(at(0, 0), at(0, 80), 50, true, arc), 0);
    expectCentre(30, 40);

    EXPECT_EQ(CreateWgsArc(at(0, 0), {600, 200}, 50, true, arc), GMP::E_REFERENCE);
    expectCentre(30, 40);
}
} // namespace
