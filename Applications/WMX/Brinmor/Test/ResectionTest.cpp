#include "Applications/WMX/Brinmor/CalcResection.h"
#include "Applications/WMX/Brinmor/SearchModes.h"

#include <gmock/gmock.h>

namespace {
using namespace BMR;
using enum ResectionResultT;
using MLK::GON;

// The station stands at E 2000, N 1000, H 100, which the setup in force does not know. Its readings are too small by
// the turn.
class Resection : public testing::Test {
protected:
    Resection()
    {
        setup.SetStationPosition({SDI::LOCAL_GRID, {900, 1800, 100}});
        setup.SetDeltaAzimuthCorrection(0.2);
    }

    ResectionSampleT See(double east, double north, double up = 2) const
    {
        const double e = east - 2000, n = north - 1000, level = std::hypot(e, n) / scale;
        return {.east = east,
                .north = north,
                .hz = std::fmod(std::atan2(e, n) - turn + 400 * GON, 400 * GON),
                .v = std::atan2(level, up),
                .slopeDist = std::hypot(level, up)};
    }

    ResectionResultT Add(const ResectionSampleT& sample)
    {
        resection.AddSample(sample);
        return resection.Calculate(setup, correction, 0.01);
    }

    void ExpectStation(double orientation) const
    {
        const auto& station = setup.GetStationPosition();
        EXPECT_NEAR(station.GetEast(), 2000, 1e-4);
        EXPECT_NEAR(station.GetNorth(), 1000, 1e-4);
        EXPECT_EQ(station.GetHeight(), 100);
        EXPECT_NEAR(setup.GetHorizOrientationCorrection() / GON, orientation, 1e-4);
        EXPECT_EQ(setup.GetDeltaAzimuthCorrection(), 0);
    }

    double turn = 30 * GON;
    double scale = 1;
    WPI::InstrumentSetupC setup;
    SDI::WMXCorrectionDataC correction;
    CalcResectionC resection;
};

TEST_F(Resection, FindsStationAndOrientation)
{
    const struct {
        double inForce, turn, orientation;
    } cases[] = {{0, 30, 30}, {50, 120, 170}, {350, 60, 10}, {10, -20, 390}};
    for (const auto& [inForce, off, orientation] : cases) {
        setup.SetHorizOrientationCorrection(inForce * GON);
        turn = off * GON;
        resection.Reset();
        EXPECT_EQ(Add(See(2040, 1030)), NoStation);
        EXPECT_EQ(Add(See(1995, 1080, -9)), NoStation);
        EXPECT_EQ(Add(See(1960, 970)), NewStation);
        ExpectStation(orientation);
    }
}

TEST_F(Resection, TakesDistancesToTheGrid)
{
    scale = 1.0004;
    correction.SetProjectionPPM(400);
    Add(See(2140, 1030, 0));
    Add(See(2095, 1080, 0));
    EXPECT_EQ(Add(See(2160, 970, 0)), NewStation);
    ExpectStation(30);
}

TEST_F(Resection, TakesMeasurementsInBothFaces)
{
    auto inFace2 = See(2040, 1030);
    inFace2.hz += 200 * GON;
    inFace2.v = 400 * GON - inFace2.v;
    Add(inFace2);
    Add(See(1995, 1080));
    EXPECT_EQ(Add(See(1960, 970)), NewStation);
    ExpectStation(30);
}

TEST_F(Resection, ReplacesTheBadSample)
{
    const struct {
        std::function<void(ResectionSampleT&)> spoil;
        ResectionResultT result = NoStation;
    } cases[] = {
        {[](auto& sample) { sample.east += 0.5; }},      {[](auto& sample) { sample.north -= 0.5; }},
        {[](auto& sample) { sample.slopeDist += 0.5; }}, {[](auto& sample) { sample.hz += 1 * GON; }},
        {[](auto& sample) { sample.slopeDist = 0; }},    {[](auto& sample) { sample.height = 101; }, HasHeight}};
    const auto before = setup;
    for (const auto& [spoil, result] : cases) {
        for (const std::size_t bad : {0, 1, 2}) {
            SCOPED_TRACE(testing::Message() << &result - &cases[0].result << ' ' << bad);
            std::array samples{See(2040, 1030), See(1995, 1080), See(1960, 970)};
            spoil(samples[bad]);
            setup = before;
            resection.Reset();
            Add(samples[0]);
            Add(samples[1]);
            EXPECT_EQ(Add(samples[2]), result);
            EXPECT_EQ(setup.GetStationPosition(), before.GetStationPosition());
            EXPECT_EQ(Add(See(2060, 950)), NewStation);
            ExpectStation(30);
        }
    }
}

TEST_F(Resection, RefusesOnePlace)
{
    for (const auto result : {NoStation, NoStation, SamplesRejected})
        EXPECT_EQ(Add(See(2040, 1030)), result);
    EXPECT_EQ(setup.GetStationPosition().GetEast(), 1800);

    // A pole that leans a little, seen from 300 m
    resection.Reset();
    Add(See(2300, 1000));
    Add(See(2300, 1000.3));
    auto third = See(2300.3, 1000);
    third.east += 0.01;
    EXPECT_EQ(Add(third), NoStation);
    EXPECT_EQ(setup.GetStationPosition().GetEast(), 1800);
}

TEST(SearchModes, ChooseTheWindow)
{
    WPI::PrismSearchConfigC config;
    config.SetWorkingAreaCenterHz(390 * GON);
    config.SetWorkingAreaRangeHz(40 * GON);
    config.SetWorkingAreaCenterV(95 * GON);
    config.SetWorkingAreaRangeV(60 * GON);
    using enum SearchModeT;
    const struct {
        SearchModeT mode;
        std::optional<bool> toTheRight;
        double left, right, upper, lower;
    } cases[] = {{AroundSight, {}, 350.1, 51.1, 80, 120}, {WorkingArea, {}, 370, 10, 65, 125},
                 {FullTurn, {}, 0.09, 0.08, 80, 115},     {FullTurnRight, false, 0.12, 0.11, 80, 115},
                 {FullTurnLeft, {}, 0.12, 0.11, 80, 115}, {FullTurnLeft, true, 0.09, 0.08, 80, 115}};
    for (const auto& c : cases) {
        MLK::SweepC sweep;
        const auto window = sweep.Next({0.1 * GON, 100 * GON}, [&](MLK::DirectionT telescope) {
            return GetSearchWindow(c.mode, telescope, config, c.toTheRight);
        });
        EXPECT_THAT((std::array{window.left / GON, window.right / GON, window.upper / GON, window.lower / GON}),
                    testing::Pointwise(testing::DoubleNear(1e-9), {c.left, c.right, c.upper, c.lower}))
            << static_cast<int>(c.mode);
    }
    EXPECT_FALSE(IsKnown(SearchModeT{10}));
    EXPECT_TRUE(IsKnown(NextPrism));
}

TEST(SearchModes, TurnTheShorterWay)
{
    EXPECT_TRUE(IsToTheRight(390 * GON, 10 * GON));
    EXPECT_FALSE(IsToTheRight(10 * GON, 390 * GON));
    EXPECT_TRUE(IsToTheRight(10 * GON, 209 * GON));
    EXPECT_FALSE(IsToTheRight(10 * GON, 211 * GON));
}
} // namespace
