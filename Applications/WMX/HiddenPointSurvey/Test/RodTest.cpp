#include "Applications/WMX/HiddenPointSurvey/Rod.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {
using namespace THP;
using PlacesT = std::vector<PlaceT>;
constexpr double GON = std::numbers::pi / 200;

void ExpectAt(const PlaceT& place, const PlaceT& expected)
{
    EXPECT_NEAR(place.north, expected.north, 1e-5);
    EXPECT_NEAR(place.east, expected.east, 1e-5);
    EXPECT_NEAR(place.height, expected.height, 1e-5);
}

// 2.1 m long, reflector 2 at 1.4 m and reflector 3 at 0.7 m
constexpr RodT Rod{3, 2.1, 1.4, 0.7, 0.02};

TEST(Rod, PointsToItsTipInEveryDirectionAndSlope)
{
    // Steps of 0.7 m: 2² + 3² + 6² = 7², 0.42² + 0.56² = 0.7²
    const PlaceT steps[] = {{0.2, 0.3, -0.6}, {-0.3, 0.6, -0.2}, {-0.6, -0.2, 0.3}, {0.3, -0.2, 0.6}, {0, 0, -0.7},
                            {0, 0, 0.7},      {0.7, 0, 0},       {0, -0.7, 0},      {-0.42, 0.56, 0}};
    for (const auto& step : steps) {
        const auto at = [&](int n) {
            return PlaceT{5'412'345.678 + n * step.north, 32'498'765.432 + n * step.east, 412.5 + n * step.height};
        };
        const PlacesT two{at(0), at(2)}, three{at(0), at(2), at(1)};
        ExpectAt(CalcHiddenPoint(Rod, two), at(3));
        ExpectAt(CalcHiddenPoint(Rod, three), at(3));
        ExpectAt(CalcThirdReflector(Rod, two), at(1));
        EXPECT_FALSE(CheckReflectorDistances(Rod, two) || CheckReflectorDistances(Rod, three));
        EXPECT_TRUE(CheckRodConsistency(Rod, three));
    }
}

TEST(Rod, KeepsItsLengthWhenReflector2IsMeasuredShort)
{
    ExpectAt(CalcHiddenPoint(Rod, PlacesT{{0, 0, 10}, {0, 0, 8.61}}), {0, 0, 7.9});
}

// Reflector 3 lies 0.24 m beside the line, 0.74 m from both others. It points to 0.24 − 0.24 × 1.36 / 0.74 = −0.201081
// north and 0.7 + 0.7 × 1.36 / 0.74 = 1.986486 east; the other two point to 0 and 2.1.
TEST(Rod, ThreeReflectorsGiveTheMeanOfTheirEstimates)
{
    const PlacesT bent{{0, 0, 0}, {0, 1.4, 0}, {0.24, 0.7, 0}};
    ExpectAt(CalcHiddenPoint(Rod, bent), {-0.067027, 2.062162, 0});
}

// So small a bend hardly changes the distances, but moves the tip as far to the other side.
TEST(Rod, ABendShowsAtTheTip)
{
    const auto bent = [](double by) { return PlacesT{{0, 0, 0}, {0, 1.4, 0}, {0, 0.7, by}}; };
    EXPECT_TRUE(CheckRodConsistency(Rod, bent(0.019)));
    EXPECT_FALSE(CheckRodConsistency(Rod, bent(0.021)));
    EXPECT_FALSE(CheckReflectorDistances(Rod, bent(0.021)));
}

TEST(Rod, NamesTheFirstDistanceOutOfTolerance)
{
    const struct {
        std::vector<double> along;
        std::optional<DeviationT> expected;
    } cases[] = {{{0}, {}},
                 {{0, 1.42}, {}},
                 {{0, 1.38}, {}},
                 {{0, 1.4201}, {{DeviationT::R1R2, 0.0201}}},
                 {{0, 1.35}, {{DeviationT::R1R2, 0.05}}},
                 {{0, 1.4, 0.72}, {}},
                 {{0, 1.4, 0.73}, {{DeviationT::R1R3, 0.03}}},
                 {{0, 1.415, 0.685}, {{DeviationT::R3R2, 0.03}}}};
    for (const auto& [along, expected] : cases) {
        PlacesT places;
        for (const double metres : along)
            places.push_back({5000 + metres, 0, 0});
        const auto found = CheckReflectorDistances(Rod, places);
        ASSERT_EQ(found.has_value(), expected.has_value()) << along.back();
        if (found) {
            EXPECT_EQ(found->section, expected->section);
            EXPECT_NEAR(found->metres, expected->metres, 1e-9);
        }
    }
}

TEST(Rod, MustBeOneThatCanBeBuilt)
{
    using enum RodT::FaultT;
    const std::pair<RodT, RodT::FaultT> cases[] = {{{2, 2, 1, 0}, None},        {{2, 2, 1, 5}, None},
                                                   {{3, 2, 1, 0.5}, None},      {{2, 0, 1, 0}, Incomplete},
                                                   {{2, 2, 0, 0}, Incomplete},  {{3, 2, 1, 0}, Incomplete},
                                                   {{2, 1, 1, 0}, R2BeyondTip}, {{3, 2, 1, 1}, R3BeyondR2}};
    for (const auto& [rod, fault] : cases)
        EXPECT_EQ(rod.GetFault(), fault) << rod.m_dRodLength << ' ' << rod.m_dDistR1R2 << ' ' << rod.m_dDistR1R3;
}

TEST(Rod, HasNoAzimuthWhenItStandsUpright)
{
    EXPECT_NEAR(CalcAzimuth({10, 20, 2}, {10, 19.9, 1}) / GON, 300, 1e-9);
    EXPECT_EQ(CalcAzimuth({10, 20, 2}, {9.9995, 19.9995, 1}), 0);
}

TEST(Rod, PolarValuesRunFromTheTelescope)
{
    const PlaceT station{100, 200, 50};
    const auto below = CalcPolarValues(station, 1.5, {97, 196, 39.5});
    EXPECT_NEAR(below.azimuth / GON, 259.03345, 1e-5);
    EXPECT_NEAR(below.zenith / GON, 174.86682, 1e-5);
    EXPECT_NEAR(below.slopeDist, 13, 1e-9);
    EXPECT_NEAR(below.horizontalDist, 5, 1e-9);
    EXPECT_NEAR(below.heightDiff, -10.5, 1e-9);
    EXPECT_EQ(CalcPolarValues(station, 1.5, {100, 200, 60}).zenith, 0);
}
} // namespace
