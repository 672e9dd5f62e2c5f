#include "Applications/Common/COGO/Geometry/Division.h"

#include "Applications/Common/COGO/Test/TestGeometry.h"

#include <random>

namespace COG {
namespace {
using PlacesT = std::vector<PlaceT>;
using enum DividingLineT;
constexpr PlaceT ORIGIN{600000, 4800000};

const PlacesT SQUARE{{0, 0}, {100, 0}, {100, 100}, {0, 100}};
const PlacesT L_SHAPE{{0, 0}, {100, 0}, {100, 40}, {40, 40}, {40, 100}, {0, 100}};
const PlacesT U_SHAPE{{0, 0}, {3, 0}, {3, 3}, {2, 3}, {2, 1}, {1, 1}, {1, 3}, {0, 3}};
const PlacesT NOTCHED{{0, 0}, {100, 0}, {100, 100}, {50, 60}, {0, 100}};

BoundaryT ToBoundary(const PlacesT& places)
{
    BoundaryT boundary;
    for (const auto place : places)
        boundary.vertices.push_back({ORIGIN + place});
    return boundary;
}

// In both senses, and from each corner
std::vector<BoundaryT> InEveryOrder(PlacesT places)
{
    std::vector<BoundaryT> all;
    for (size_t i = 0; i < places.size(); ++i) {
        all.push_back(ToBoundary(places));
        all.push_back(ToBoundary({places.rbegin(), places.rend()}));
        std::ranges::rotate(places, places.begin() + 1);
    }
    return all;
}

CutT About(double east, double north, double area)
{
    return {.line = Swing, .a = At(east, north), .area = area};
}

TEST(Division, CutsOffWhatIsAskedForToTheLeft)
{
    const auto a = At(0, 0), b = At(100, 0);
    const struct {
        const char* name;
        PlacesT parcel;
        CutT cut;
        PlaceT one, other;
        double left, right;
        unsigned long leftCorners, rightCorners;
        double offset;
    } cases[] = {
        {"parallel", SQUARE, {Parallel, a, b, 2500}, {0, 75}, {100, 75}, 2500, 7500, 4, 4, -75},
        {"from B to A", SQUARE, {Parallel, b, a, 2500}, {0, 25}, {100, 25}, 2500, 7500, 4, 4, 25},
        {"perpendicular", SQUARE, {Perpendicular, a, b, 2500}, {25, 0}, {25, 100}, 2500, 7500, 4, 4, 25},
        {"a corner off", SQUARE, {Parallel, a, At(1, 1), 200}, {0, 80}, {20, 100}, 200, 9800, 3, 5, -56.568542},
        {"through corners", SQUARE, {Parallel, a, At(1, 1), 5000}, {0, 0}, {100, 100}, 5000, 5000, 3, 3, 0},
        {"through a point", SQUARE, {Perpendicular, a, b, {}, At(30, -7)}, {30, 0}, {30, 100}, 3000, 7000, 4, 4, 30},
        {"by distance", SQUARE, {Parallel, a, b, {}, {}, -10}, {0, 10}, {100, 10}, 9000, 1000, 4, 4, -10},
        {"concave", L_SHAPE, {Parallel, a, b, 3400}, {0, 30}, {100, 30}, 3400, 3000, 6, 4, -30},
        {"on from an edge", L_SHAPE, {Parallel, a, b, 2400}, {0, 40}, {40, 40}, 2400, 4000, 4, 5, -40},
        {"small and concave", U_SHAPE, {Parallel, a, b, 5.5}, {0, 0.5}, {3, 0.5}, 5.5, 1.5, 8, 4, -0.5},
        {"touching a corner", NOTCHED, {Parallel, a, b, {}, At(50, 60)}, {0, 60}, {100, 60}, 2000, 6000, 5, 4, -60},
        {"swing west of north", SQUARE, About(50, -50, 2500), {37.5, 0}, {12.5, 100}, 2500, 7500, 4, 4, 0},
        {"swing east of north", SQUARE, About(50, -50, 7500), {62.5, 0}, {87.5, 100}, 7500, 2500, 4, 4, 0},
        {"swing across south", SQUARE, About(50, 150, 2500), {62.5, 100}, {87.5, 0}, 2500, 7500, 4, 4, 0},
        {"about a corner", SQUARE, About(0, 0, 2500), {0, 0}, {50, 100}, 2500, 7500, 3, 4, 0},
        {"about a point on an edge", SQUARE, About(50, 0, 1250), {50, 0}, {0, 50}, 1250, 8750, 3, 5, 0},
        {"about an inner corner", L_SHAPE, About(40, 40, 600), {40, 40}, {100, 20}, 600, 5800, 3, 6, 0},
        {"from inside a bay", U_SHAPE, About(1.5, 2, 1), {2, 2}, {3, 2}, 1, 6, 4, 8, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        for (const auto& boundary : InEveryOrder(c.parcel)) {
            CheckBoundaryCrossing(boundary);
            const auto division = Divide(boundary, c.cut);
            const bool isSwapped = !IsAt(division.points[0], c.one.real(), c.one.imag());
            EXPECT_TRUE(IsAt(division.points[isSwapped], c.one.real(), c.one.imag()));
            EXPECT_TRUE(IsAt(division.points[!isSwapped], c.other.real(), c.other.imag()));
            EXPECT_NEAR(division.parts[0].area, c.left, 1e-5);
            EXPECT_NEAR(division.parts[1].area, c.right, 1e-5);
            EXPECT_EQ(division.parts[0].corners, c.leftCorners);
            EXPECT_EQ(division.parts[1].corners, c.rightCorners);
            EXPECT_NEAR(division.offset, c.offset, MM);
        }
    }
}

TEST(Division, GivesItsPointsInTheOrderAndAtTheHeightOfTheBoundary)
{
    auto boundary = ToBoundary(SQUARE);
    boundary.vertices[0].height = 100;
    boundary.vertices[1].height = 104;
    boundary.vertices[2].height = 110;
    const auto division = Divide(boundary, {Perpendicular, At(0, 0), At(100, 0), 2500});
    EXPECT_TRUE(IsAt(division.points[0], 25, 0, 101));
    EXPECT_TRUE(IsAt(division.points[1], 25, 100));
    EXPECT_NEAR(std::remainder(division.direction, 2 * pi), 0, MGON);
}

// By trapezia between the edges and the line through the two new points, which runs about in that direction
double AreaToTheLeft(const PlacesT& parcel, const DivisionT& division)
{
    const auto place = [&](size_t i) {
        return PlaceT(division.points[i].GetEast(), division.points[i].GetNorth()) - ORIGIN;
    };
    auto along = (place(1) - place(0)) / std::abs(place(1) - place(0));
    if ((along / PlaceT(std::sin(division.direction), std::cos(division.direction))).real() < 0)
        along = -along;
    double area = 0;
    for (size_t i = 0; i < parcel.size(); ++i) {
        const auto a = (parcel[i] - place(0)) / along, b = (parcel[(i + 1) % parcel.size()] - place(0)) / along;
        const double left = std::max(a.imag(), 0.0) + std::max(b.imag(), 0.0);
        const double part = a.imag() * b.imag() < 0 ? left / std::abs(a.imag() - b.imag()) : 1;
        area += (b.real() - a.real()) * part * left / 2;
    }
    return std::abs(area);
}

TEST(Division, HoldsForIrregularParcels)
{
    std::mt19937 random(7);
    const auto between = [&](double low, double high) { return low + (high - low) * (random() / 4294967296.0); };
    int divided = 0;
    for (int run = 0; run < 600; ++run) {
        PlacesT parcel;
        for (int i = 0; i < 9; ++i)
            parcel.push_back(std::polar(between(60, 100), (run % 2 ? 1 : -1) * (i + between(0, 0.8)) * 2 * pi / 9));
        const auto a = std::polar(between(110, 300), between(0, 2 * pi));
        const CutT cut{static_cast<DividingLineT>(run % 3), At(a.real(), a.imag()), At(3, 4), between(1, 9000)};
        const auto fault = FaultOf([&] {
            EXPECT_NEAR(AreaToTheLeft(parcel, Divide(ToBoundary(parcel), cut)), *cut.area, 0.001) << run;
            ++divided;
        });
        EXPECT_EQ(fault.value_or(FaultT::LineCrossesOften), FaultT::LineCrossesOften) << run;
    }
    EXPECT_GT(divided, 500);
}

TEST(Division, RefusesWhatGivesNoTwoParts)
{
    const auto a = At(0, 0), b = At(100, 0);
    const std::tuple<PlacesT, CutT, FaultT::KindT> cases[] = {
        {SQUARE, {Parallel, a, b, 10000.1}, FaultT::BadSubArea},
        {SQUARE, {Parallel, a, b, 0}, FaultT::BadSubArea},
        {SQUARE, {Parallel, a, a, 100}, FaultT::NoBaseLine},
        {SQUARE, About(50, 0.002, 100), FaultT::PivotInside},
        {L_SHAPE, About(20, 40, 100), FaultT::PivotInside},
        {SQUARE, {Parallel, a, b, {}, {}, 5}, FaultT::LineMisses},
        {SQUARE, {Parallel, a, At(1, -1), {}, a}, FaultT::LineMisses},
        {SQUARE, {Parallel, a, b, {}, {}, 0}, FaultT::LineOnBoundary},
        {SQUARE, {Parallel, a, b, {}, {}, NAN}, FaultT::Failed},
        {U_SHAPE, {Parallel, a, b, 2}, FaultT::LineCrossesOften},
        {U_SHAPE, {Parallel, a, b, {}, At(1, 1)}, FaultT::LineCrossesOften},
        {U_SHAPE, About(-50, 2, 2), FaultT::LineCrossesOften},
    };
    for (int row = 0; const auto& [parcel, cut, fault] : cases) {
        for (const auto& boundary : InEveryOrder(parcel))
            EXPECT_EQ(FaultOf([&, &cut = cut] { Divide(boundary, cut); }), fault) << row;
        ++row;
    }
}

TEST(Division, RefusesABoundaryThatMeetsItself)
{
    const PlacesT cases[] = {{{0, 0}, {100, 0}, {10, 60}, {70, 80}},
                             {{0, 0}, {100, 0}, {50, 50}, {100, 100}, {0, 100}, {50, 50}},
                             {{0, 0}, {100, 0}, {100, 100}, {50, 0}, {0, 100}},
                             {{0, 0}, {150, 0}, {100, 0}, {100, 100}},
                             {{0, 0}, {50, 50}, {100, 100}}};
    for (const auto& parcel : cases) {
        for (const auto& boundary : InEveryOrder(parcel))
            EXPECT_EQ(FaultOf([&] { CheckBoundaryCrossing(boundary); }), FaultT::BadBoundary) << parcel[2];
    }
}
} // namespace
} // namespace COG
