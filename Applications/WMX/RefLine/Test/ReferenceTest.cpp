#include "Applications/WMX/RefLine/Grid.h"
#include "Applications/WMX/RefLine/Slope.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"

#include <gtest/gtest.h>

namespace {
using namespace REF;
using GMP::Point3DC;
constexpr double PI = std::numbers::pi, GON = PI / 200, MM = 1e-6;

ReferenceC Line(const Point3DC& from, const Point3DC& to)
{
    return ReferenceC(UTL::MakeRef<GMP::LineC>(from, to));
}

// Seen from the centre (1000, 2000) at that azimuth
Point3DC OnCircle(double gon, double radius, double height = NAN)
{
    return {1000 + radius * std::sin(gon * GON), 2000 + radius * std::cos(gon * GON), height};
}

// With radius 50, rising from 10 to 14; a negative sweep runs anticlockwise
ReferenceC Arc(double fromGon, double sweepGon)
{
    const auto arc = UTL::MakeRef<GMP::CircularArcC>();
    EXPECT_EQ(arc->Create(OnCircle(fromGon, 50, 10), OnCircle(fromGon + sweepGon / 2, 50, 12),
                          OnCircle(fromGon + sweepGon, 50, 14)),
              0);
    return ReferenceC(arc);
}

void ExpectAt(const Point3DC& point, const Point3DC& expected)
{
    EXPECT_NEAR(point.GetX(), expected.GetX(), MM);
    EXPECT_NEAR(point.GetY(), expected.GetY(), MM);
    if (!std::isnan(expected.GetZ())) {
        EXPECT_NEAR(point.GetZ(), expected.GetZ(), MM);
    }
}

// The expected spatial values are those of the vector projection onto the line in space.
TEST(Reference, ReducesToLinesInEveryQuadrantBeforeBesideAndBeyondThem)
{
    for (const double gon : {0.0, 37.0, 100.0, 161.0, 255.0, 342.0})
        for (const double rise : {8.0, -5.0})
            for (const auto& [along, offset, above] :
                 {std::tuple(25.0, 3.0, 1.5), {25, -3, -1.5}, {-10, 2, 0.4}, {115, -7, -2}}) {
                SCOPED_TRACE(testing::Message() << gon << " gon, rise " << rise << ", along " << along);
                const double s = std::sin(gon * GON), c = std::cos(gon * GON), up = rise * along / 100 + above;
                const auto line = Line({500, 700, 40}, {500 + 100 * s, 700 + 100 * c, 40 + rise});
                const Point3DC point(500 + along * s + offset * c, 700 + along * c - offset * s, 40 + up);
                const double inSpace = (100 * along + rise * up) / std::hypot(100, rise);
                const double square = std::sqrt(along * along + offset * offset + up * up - inSpace * inSpace);

                const ReductionT result = Reduce(line, point);
                EXPECT_NEAR(*result.along, along, MM);
                EXPECT_NEAR(*result.offset, offset, MM);
                EXPECT_NEAR(*result.toEnd, 100 - along, MM);
                EXPECT_NEAR(*result.aboveStart, up, MM);
                EXPECT_NEAR(*result.spatialAlong, inSpace, MM);
                EXPECT_NEAR(*result.perpendicular, std::copysign(square, above), MM);
                EXPECT_NEAR(*result.perpendicularHeight, (100 * up - rise * along) / std::hypot(100, rise), MM);
                EXPECT_NEAR(*result.toStartPoint, std::hypot(along, offset), MM);
                EXPECT_NEAR(*result.toEndPoint, std::hypot(100 - along, offset), MM);
                EXPECT_NEAR(*line.GetHeight(along), 40 + up - above, MM);
                ExpectAt(line.GetPoint(along, offset), {point.GetX(), point.GetY()});
            }
}

TEST(Reference, ReducesToArcsOfBothSensesAcrossNorthAndOverHalfACircle)
{
    for (const auto& [from, sweep] : {std::pair(370.0, 80.0), {30, -80}, {300, 300}, {120, -260}})
        for (const double part : {-0.1, 0.3, 0.9, 1.1}) {
            SCOPED_TRACE(testing::Message() << from << " gon by " << sweep << ", part " << part);
            const double sense = sweep > 0 ? 1 : -1, length = 50 * std::abs(sweep) * GON;
            const auto arc = Arc(from, sweep);
            const Point3DC outside = OnCircle(from + part * sweep, 53, 10 + 4 * part - 4);

            const ReductionT result = Reduce(arc, outside);
            EXPECT_NEAR(*result.along, part * length, MM);
            EXPECT_NEAR(*result.offset, -3 * sense, MM);
            EXPECT_NEAR(*result.toEnd, (1 - part) * length, MM);
            EXPECT_NEAR(*result.perpendicular, 5, MM);
            EXPECT_NEAR(*result.perpendicularHeight, 4, MM);
            EXPECT_NEAR(*result.spatialAlong, std::abs(part) * std::hypot(length, 4), MM);
            EXPECT_NEAR(std::remainder(arc.GetBearing(part * length) / GON - (from + part * sweep + 100 * sense), 400),
                        0, 1e-6);
            ExpectAt(arc.GetPoint(part * length, -3 * sense), {outside.GetX(), outside.GetY()});
        }
}

TEST(Reference, MissingHeightsAndTheCentreOfAnArcGiveNoValues)
{
    const ReductionT flat = Reduce(Line({0, 0}, {0, 10, 5}), {1, 2, 3});
    EXPECT_EQ(flat.along, 2);
    EXPECT_FALSE(flat.aboveStart || flat.perpendicular || flat.perpendicularHeight || flat.spatialAlong);
    EXPECT_FALSE(Line({0, 0, 5}, {0, 10}).GetHeight(0));

    const auto arc = Arc(0, 100);
    const ReductionT centre = Reduce(arc, static_cast<const GMP::CircularArcC&>(*arc.GetElement()).GetCenterPoint());
    EXPECT_FALSE(centre.along || centre.offset);
    EXPECT_NEAR(*centre.toStartPoint, 50, MM);
    EXPECT_FALSE(Reduce(arc, Point3DC()).toStartPoint);
}

TEST(Reference, ALineIsShiftedAndOffsetAndThenTurnedClockwiseAboutItsStart)
{
    const auto moved =
        Line({100, 200, 10}, {150, 200, 15}).Move({.offset = 2, .shift = 5, .rotation = 100 * GON, .height = 0.5});
    ExpectAt(moved->GetStart(), {105, 198, 10.5});
    ExpectAt(moved->GetEnd(), {105, 148, 15.5});
}

TEST(Reference, AnOffsetArcKeepsItsCentreAndMustNotReachIt)
{
    const auto moved = Arc(300, 300).Move({.offset = 10, .height = -1});
    ExpectAt(moved->GetStart(), OnCircle(300, 40, 9));
    ExpectAt(moved->GetEnd(), OnCircle(200, 40, 13));
    EXPECT_NEAR(moved->GetLength(), 60 * PI, MM);
    EXPECT_NEAR(*Arc(30, -80).Move({.offset = 60})->GetRadius(), -110, MM);
    EXPECT_FALSE(Arc(300, 300).Move({.offset = 50}));
    EXPECT_FALSE(Arc(30, -80).Move({.offset = -70}));
}

TEST(Reference, TheWayAlongACircleIsTheShorterOne)
{
    EXPECT_NEAR(Arc(0, -100).GetWayAlong(-117, 196), 313 - 100 * PI, MM);
}

// The arc starts northwards in the west of its circle, so across is east everywhere.
TEST(Grid, LinesAcrossAnArcAreParallel)
{
    const Point3DC onArc = OnCircle(350, 50);
    ExpectAt(Arc(300, 100).GetGridPoint(12.5 * PI, 10), {onArc.GetX() + 10, onArc.GetY()});
}

TEST(Grid, TheNextLineStartsAtTheBeginOrRunsBackFromTheLastStoredPoint)
{
    const auto walk = [](GridNextLineT mode) {
        GridWalkC way({.begin = 5, .stepAlong = 10, .stepAcross = -4, .nextLine = mode});
        std::vector<std::pair<double, double>> places;
        for (const char step : std::string("ss-LsLs")) {
            step == 'L' ? way.GoToNextLine() : way.GoToNextPoint(step == 's');
            places.emplace_back(way.GetAlong(), way.GetAcross());
        }
        return places;
    };
    using PlacesT = std::vector<std::pair<double, double>>;
    EXPECT_EQ(walk(GridNextLineT::AtBegin), (PlacesT{{15, 0}, {25, 0}, {35, 0}, {5, -4}, {15, -4}, {5, -8}, {15, -8}}));
    EXPECT_EQ(walk(GridNextLineT::AtLastPoint),
              (PlacesT{{15, 0}, {25, 0}, {35, 0}, {15, -4}, {5, -4}, {15, -8}, {25, -8}}));
}

// 1 in 2, hinged 1 m out and 0.5 m up; the point stands 4 m beyond the hinge and 0.3 m above the slope.
TEST(Slope, EachTypeHasItsSideItsSenseAndItsHinge)
{
    using enum SlopeTypeT;
    for (const auto& [type, side, rises] :
         {std::tuple(LeftDown, -1, -1), {RightDown, 1, -1}, {LeftUp, -1, 1}, {RightUp, 1, 1}})
    {
        SCOPED_TRACE(static_cast<int>(type));
        const SlopeT slope{true, type, std::atan(0.5), 1.0 * side, 0.5};
        const double aboveHinge = 2 * rises + 0.3;

        const SlopeValuesT values = CalcSlopeValues(slope, 5 * side, 0.5 + aboveHinge);
        EXPECT_NEAR(*values.cutFill, -0.3, MM);
        EXPECT_NEAR(*values.offset, 4 * side, MM);
        EXPECT_NEAR(*values.height, aboveHinge, MM);
        EXPECT_NEAR(std::tan(*values.grade), rises > 0 ? 0.575 : 0.425, MM);
        EXPECT_LT(*values.grade, PI / 2);
        EXPECT_NEAR(*values.distance, std::hypot(4, aboveHinge), MM);
        EXPECT_NEAR(*values.distanceToReference, std::hypot(5, 0.5 + aboveHinge), MM);

        EXPECT_NEAR(*CalcSlopeValues(slope, -side, 0.5).cutFill, -rises, MM);
        EXPECT_EQ(CalcSlopeValues(slope, side, 3).grade, 0);
        EXPECT_NEAR(*CalcSlopeValues(slope, 0, 0.5 + rises).grade, PI / 4, MM);
        EXPECT_TRUE(slope.IsOnItsSide(side));
        EXPECT_FALSE(slope.IsOnItsSide(-side) || slope.IsOnItsSide(0) || slope.IsOnItsSide({}));
    }
}

TEST(Slope, GivesNoCutOrFillWithoutAHeightAndNothingWhileItIsNotUsed)
{
    const SlopeValuesT values = CalcSlopeValues({.isUsed = true}, -2, {});
    EXPECT_EQ(values.offset, -2);
    EXPECT_FALSE(values.cutFill || values.grade || values.distance);
    EXPECT_FALSE(CalcSlopeValues({}, -2, 1).cutFill);
}
} // namespace
