#include "Numerix/FreeStation.h"

#include "Numerix/StationAdjustment.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <optional>
#include <random>

using namespace MAT;
using SDI::PositionC;

namespace {
constexpr double PI = std::numbers::pi;

struct TargetT {
    double north, east, direction, distance = 0; // 0: angles only
    double height = 0, difference = 0;
};

// A station calculation and its result
struct SetupT {
    explicit SetupT(const std::vector<TargetT>& from)
    {
        start.position = PositionC(SDI::LOCAL_GRID, SDI::CoordinatePointC(990, 1990, 50));
        for (const TargetT& target : from) {
            auto& [record, known] = targets.emplace_back();
            known = {SDI::LOCAL_GRID, SDI::CoordinatePointC(target.north, target.east, target.height)};
            record.SetHorizontalAngle(target.direction);
            record.SetVerticalAngle(PI / 2);
            record.ModifyMeasurementStatus(3, 0);
            if (target.distance != 0) {
                record.SetHorizontalDistance(target.distance);
                record.SetHeightDiff(target.difference);
                record.ModifyMeasurementStatus(0x18, 0);
            }
        }
    }
    ResultT Calc(int what, double accuracy = 0.025, int weighting = 0)
    {
        return CalcFreeStation(found, targets, start, {what, accuracy, weighting});
    }
    ResultT CalcHelmert(bool withScale)
    {
        found.resize(1);
        return CalcFreeStationHelmert(found[0], targets, start, withScale);
    }
    ResultT Transfer(const HeightOptionsT& options = {.limit = 0.025})
    {
        found.resize(1);
        return TransferHeight(found[0], targets, start, options);
    }
    void Expect(double n, double e, double tolerance, std::size_t which = 0) const
    {
        EXPECT_NEAR(found.at(which).position.GetNorth(), n, tolerance);
        EXPECT_NEAR(found.at(which).position.GetEast(), e, tolerance);
    }
    double GetOrientation() const { return found.at(0).setup.GetHorizOrientationCorrection(); }
    const TargetResidualsT& GetResidual(std::size_t i) const { return found.at(0).residuals.at(i); }

    std::vector<MeasuredTargetT> targets;
    FreeStationT start;
    std::vector<FreeStationT> found;
};

const std::vector<TargetT> EXAMPLE = {{1100, 2000, 5.7831853072, 100.01, 105, 5.002},
                                      {1000, 2100, 1.0707963268, 100, 110, 10.001},
                                      {900, 1950, 3.1052402626, 111.8033988750, 98, -1.996}};
} // namespace

TEST(FreeStation, WorkedExample)
{
    SetupT s(EXAMPLE);
    EXPECT_EQ(s.Calc(3), 7);
    s.Expect(999.99659, 2000, 6e-6);
    EXPECT_EQ(s.found[0].position.GetHeight(), 50);
    EXPECT_NEAR(s.GetOrientation(), 0.49999475, 6e-9);
    EXPECT_NEAR(s.GetResidual(0).distance.value, -0.00659, 6e-6);
    EXPECT_NEAR(s.GetResidual(1).distance.value, 0, 6e-6);
    EXPECT_NEAR(s.GetResidual(2).distance.value, -0.00305, 6e-6);
    EXPECT_EQ(s.GetResidual(0).distance.overLimit + s.GetResidual(0).direction.overLimit, 0U);

    EXPECT_EQ(s.CalcHelmert(false), 7);
    s.Expect(999.99658, 2000, 6e-6);
    EXPECT_NEAR(s.GetOrientation(), 0.49999474, 6e-9);
    EXPECT_EQ(s.found[0].scale, 1);
    EXPECT_EQ(s.CalcHelmert(true), 7);
    EXPECT_NEAR(s.found[0].scale, 0.99996842, 6e-9);
}

TEST(FreeStation, HeightTransferExample)
{
    SetupT s(EXAMPLE);
    EXPECT_EQ(s.Transfer(), 7);
    EXPECT_NEAR(s.found[0].position.GetHeight(), 99.997781, 6e-7);
    EXPECT_NEAR(s.GetResidual(0).height.value, -0.000219, 6e-7);
    EXPECT_NEAR(s.GetResidual(1).height.value, -0.001219, 6e-7);
    EXPECT_NEAR(s.GetResidual(2).height.value, 0.001781, 6e-7);
    EXPECT_EQ(s.Transfer({.exponent = 1}), 7);
    EXPECT_NEAR(s.found[0].position.GetHeight(), 99.997725, 6e-7);
    s.Expect(990, 1990, 0);

    // a target 1 m off pulls the robust height far less
    s.targets[1].meas.SetHeightDiff(11.001);
    EXPECT_EQ(s.Transfer({.limit = 0.025, .weighting = WM_ROBUST}), 7);
    EXPECT_NEAR(s.found[0].position.GetHeight(), 99.998, 0.03);
    EXPECT_EQ(s.GetResidual(1).height.overLimit, 1U);
}

// Observations computed by hand from a station at (1000, 2000) whose circle stands 0.5 rad off.
TEST(FreeStation, ExactObservationsGiveTheStation)
{
    const auto see = [](double north, double east, bool distance) {
        const double d = std::hypot(north - 1000, east - 2000);
        return TargetT{north, east, std::atan2(east - 2000, north - 1000) - 0.5, distance ? d : 0};
    };
    const struct {
        const char* name;
        std::vector<TargetT> targets;
        int what;
        ResultT code;
    } cases[] = {
        {"three directions", {see(1100, 2000, false), see(1000, 2100, false), see(900, 1950, false)}, 3, 7},
        {"all directions one side", {see(1900, 2000, false), see(1800, 2100, false), see(1700, 1950, false)}, 3, 7},
        {"two distances", {see(1100, 2000, true), see(1000, 2100, true)}, 3, 7},
        {"two distances and scale", {see(1100, 2000, true), see(1000, 2100, true)}, 7, 7},
        {"three directions and a distance",
         {see(1100, 2000, false), see(1000, 2100, true), see(900, 1950, false)},
         7,
         7},
        {"two directions and the longer distance", {see(1100, 2000, false), see(1000, 1700, true)}, 3, 7},
        {"two directions", {see(1100, 2000, false), see(1000, 2100, false)}, 3, 2},
        {"one point", {see(1100, 2000, true)}, 3, 2},
        {"no distance for the scale", {see(1100, 2000, false), see(1000, 2100, false), see(900, 1950, false)}, 7, 7},
        {"a scale and too little for it", {see(1100, 2000, false), see(1000, 2100, true)}, 7, 2},
        {"all points at one place", {see(1100, 2000, true), see(1100, 2000, true)}, 3, 1},
        {"one circle", {see(1100, 2000, false), see(1100, 2100, false), see(1000, 2100, false)}, 3, 5},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        SetupT s(c.targets);
        EXPECT_EQ(s.Calc(c.what), c.code);
        if (c.code == 7) {
            s.Expect(1000, 2000, 1e-7);
            EXPECT_NEAR(s.GetOrientation(), 0.5, 1e-9);
            EXPECT_NEAR(s.found[0].scale, 1, 1e-9);
        } else {
            EXPECT_TRUE(s.found.empty());
        }
    }
}

TEST(FreeStation, TwoDirectionsAndTheShorterDistanceFitTwice)
{
    // from (0, 0): a point 50 m north, the other 100 m away in azimuth 30°; the second station sees them the same way
    SetupT s({{50, 0, 0, 50}, {100 * std::cos(PI / 6), 50, PI / 6}});
    s.start.position.SetCoords({1, 1, 0});
    ASSERT_EQ(s.Calc(3), 7); // the base is longer than the distance: one solution
    s.Expect(0, 0, 1e-7);

    // the base of 50 m is shorter than the distance of 80 m
    const double north = 80 + 50 * std::cos(2.4), east = 50 * std::sin(2.4);
    SetupT twice({{80, 0, 0, 80}, {north, east, std::atan2(east, north)}});
    twice.start.position.SetCoords({1, 1, 0});
    ASSERT_EQ(twice.Calc(3), 8);
    twice.Expect(0, 0, 1e-7);
    // the other station sees both points under the same angle and the first one at the same distance
    const auto azimuth = [&](int i) {
        return std::atan2(twice.targets[i].known.GetEast() - twice.found[1].position.GetEast(),
                          twice.targets[i].known.GetNorth() - twice.found[1].position.GetNorth());
    };
    EXPECT_GT(std::hypot(twice.found[1].position.GetNorth(), twice.found[1].position.GetEast()), 1);
    EXPECT_NEAR(std::remainder(azimuth(1) - azimuth(0) - twice.targets[1].meas.GetHorizontalAngle(), 2 * PI), 0, 1e-9);
    EXPECT_NEAR(std::hypot(twice.found[1].position.GetNorth() - 80, twice.found[1].position.GetEast()), 80, 1e-7);

    twice.start.position.SetCoords(twice.found[1].position.GetCoords());
    ASSERT_EQ(twice.Calc(3), 8);
    twice.Expect(0, 0, 1e-7, 1);
}

TEST(FreeStation, OrientationAndScaleOfAKnownStation)
{
    SetupT s({{1100, 2000, 0.1, 99.99}, {1000, 2200, 0.1 + PI / 2, 199.98}});
    s.start.setup.SetHorizOrientationCorrection(0.3);
    s.start.position.SetCoords({1000, 2000, 50});
    EXPECT_EQ(s.Calc(6), 7);
    EXPECT_NEAR(s.GetOrientation(), 0.2, 1e-10); // the circle stands 0.1 rad too far
    EXPECT_NEAR(s.found[0].scale, 1 / 0.9999, 1e-9);
    s.Expect(1000, 2000, 0);
}

TEST(FreeStation, RobustWeightingFindsTheGrossError)
{
    std::vector<TargetT> targets;
    for (int i = 0; i < 8; ++i) {
        const double azimuth = 0.7 * i, distance = 100 + 10 * i;
        targets.push_back(
            {1000 + distance * std::cos(azimuth), 2000 + distance * std::sin(azimuth), azimuth, distance});
    }
    targets[3].distance += 2;
    SetupT plain(targets), robust(targets);
    EXPECT_EQ(plain.Calc(3), 7);
    EXPECT_EQ(robust.Calc(3, 0.025, WM_ROBUST), 7);
    const auto error = [](const SetupT& s) {
        return std::hypot(s.found.at(0).position.GetNorth() - 1000, s.found.at(0).position.GetEast() - 2000);
    };
    EXPECT_GT(error(plain), 0.1);
    EXPECT_LT(error(robust), 0.03);
    EXPECT_EQ(robust.GetResidual(3).distance.overLimit, 1U);
    EXPECT_EQ(robust.GetResidual(4).distance.overLimit, 0U);
}

// A target above the station, and one a little aside: whatever its direction reads, the others give the station.
TEST(FreeStation, ATargetPlumbAboveSpoilsNothingInAnyOrder)
{
    const auto see = [](double north, double east, double turn = 0) {
        const double d = std::hypot(north - 1000, east - 2000);
        return TargetT{north, east, std::atan2(east - 2000, north - 1000) - 0.5 + turn, d, 100, 0.3};
    };
    const std::vector<std::vector<TargetT>> cases = {
        {see(1080, 2010), see(990, 2060), see(930, 1960), see(1000.001, 2000, 2.5)},
        {see(1080, 2010), see(990, 2060), see(1000, 2000.02, -1)},
        {see(1080, 2010), see(990, 2060), see(1000.3, 1999.6)},
        {see(1080, 2010), see(1000.001, 2000, 2)},
    };
    for (const int what : {2, 3, 7}) {
        for (auto targets : cases) {
            if (what == 7 && targets.size() == 2)
                continue;
            std::ranges::sort(targets, {}, &TargetT::east);
            do {
                for (const int weighting : {0, 1}) {
                    SetupT s(targets);
                    if (what == 2)
                        s.start.position.SetCoords({1000, 2000, 0});
                    ASSERT_EQ(s.Calc(what, 0.025, weighting), 7) << what << " " << targets.size();
                    s.Expect(1000, 2000, 0.01);
                    EXPECT_NEAR(s.GetOrientation(), 0.5, 2e-4);
                }
            } while (std::ranges::next_permutation(targets, {}, &TargetT::east).found);
        }
    }
    SetupT alone({see(1000, 2000.01)});
    alone.start.position.SetCoords({1000, 2000, 0});
    EXPECT_EQ(alone.Calc(2), 2);
}

TEST(FreeStation, TheOrderOfTheTargetsChangesNothing)
{
    std::vector<TargetT> targets;
    for (const auto& [azimuth, distance] : {std::pair(0.3, 8.0), {1.9, 100.0}, {3.4, 60.0}, {5.0, 35.0}})
        targets.push_back(
            {1000 + distance * std::cos(azimuth), 2000 + distance * std::sin(azimuth), azimuth, distance});
    targets[2].direction += 0.002;
    targets[3].distance += 0.3;
    std::optional<SetupT> first;
    std::ranges::sort(targets, {}, &TargetT::east);
    do {
        SetupT s(targets);
        ASSERT_EQ(s.Calc(3, 0.005, WM_ROBUST), 7);
        if (!first)
            first = s;
        s.Expect(first->found[0].position.GetNorth(), first->found[0].position.GetEast(), 1e-5);
        EXPECT_NEAR(std::remainder(s.GetOrientation() - first->GetOrientation(), 2 * PI), 0, 1e-7);
    } while (std::ranges::next_permutation(targets, {}, &TargetT::east).found);
}

TEST(FreeStation, AMarkCloseAboveDoesNotOverruleTheHeightsOfTheOthers)
{
    SetupT s({{1080, 2000, 0, 80, 101, 1},
              {1000, 2080, PI / 2, 80, 102, 2},
              {920, 2000, PI, 80, 99, -1},
              {1000.5, 2000, 0, 0.5, 103.02, 3}});
    EXPECT_EQ(s.Transfer(), 7);
    EXPECT_NEAR(s.found[0].position.GetHeight(), 100, 0.01);
    EXPECT_EQ(s.Transfer({}), 7);
    EXPECT_NEAR(s.found[0].position.GetHeight(), 100, 0.01);
}

TEST(FreeStation, LargeCoordinatesKeepTheirDigits)
{
    std::vector<TargetT> targets = EXAMPLE;
    for (TargetT& target : targets) {
        target.north += 5e6;
        target.east += 3.5e6;
    }
    SetupT s(targets);
    EXPECT_EQ(s.Calc(3), 7);
    s.Expect(5000999.99659, 3502000, 6e-6);
}

TEST(FreeStation, UnusableTargets)
{
    SetupT s(EXAMPLE);
    s.targets[1].known = PositionC(SDI::LOCAL_HEIGHT, SDI::CoordinatePointC(0, 0, 100));
    EXPECT_EQ(s.Calc(3), 1);
    s.targets[1].known = PositionC(SDI::WGS84_GEODETIC, SDI::CoordinatePointC(0.8, 0.1, 100));
    EXPECT_EQ(s.Calc(3), 21);
    s.targets.clear();
    EXPECT_EQ(s.Calc(3), 2);
    EXPECT_EQ(s.CalcHelmert(false), 2);
    EXPECT_EQ(s.Transfer(), 2);
}

TEST(FreeStation, RefusesObservationsThatAreNoNumbers)
{
    for (const int what : {2, 3, 7}) {
        for (double TargetT::*value : {&TargetT::direction, &TargetT::distance}) {
            std::vector<TargetT> targets = EXAMPLE;
            targets[1].*value = NAN;
            SetupT free(targets);
            EXPECT_EQ(free.Calc(what), RC_REJECTED) << what;
            EXPECT_TRUE(free.found.empty());
        }
    }
}

// With the errors of a real instrument the station lies within its own deviation, wherever the targets stand.
TEST(FreeStation, FindsStationsAmongRandomTargets)
{
    std::mt19937 random(9);
    std::uniform_real_distribution<double> turn(0, 2 * PI), range(5, 2000), noise(-1, 1);
    for (int round = 0; round < 1000; ++round) {
        const double orientation = turn(random);
        std::vector<TargetT> targets;
        for (int i = 0; i < 4 + round % 3; ++i) {
            const double azimuth = turn(random), distance = range(random);
            targets.push_back({5.2e6 + distance * std::cos(azimuth), 32.5e6 + distance * std::sin(azimuth),
                               std::fmod(azimuth - orientation + 2 * PI, 2 * PI) + 5e-6 * noise(random),
                               i < round % 5 ? distance + 0.002 * noise(random) : 0});
        }
        SCOPED_TRACE(round);
        SetupT free(targets);
        ASSERT_EQ(free.Calc(3, 0.025, round % 2), RC_ONE_SOLUTION);
        double deviation = 0;
        ASSERT_TRUE(free.found.at(0).position.CalculateCQ(2, deviation));
        free.Expect(5.2e6, 32.5e6, round % 5 >= 2 ? 0.05 : 0.5 + 5 * deviation);
    }
}
