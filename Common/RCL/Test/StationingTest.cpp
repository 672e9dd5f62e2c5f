#include "Common/RCL/Stationing.h"

#include "Common/RCL/Functions.h"

#include <gtest/gtest.h>
#include <numbers>

namespace RCL {
namespace {
ChainageC MakeChainage(double station, std::uint16_t scope)
{
    ChainageC chainage(station);
    chainage.SetScopeId(scope);
    return chainage;
}

StringlineStationingC MakeStationing(std::vector<DbPathStationingC> paths, std::vector<EquationC> equations = {},
                                     double deltaShift = 0)
{
    StringlineStationingC stationing;
    stationing.SetStations(paths, equations, 0, deltaShift);
    return stationing;
}
} // namespace

TEST(Double, IsInvalidWithInvalidValues)
{
    const DoubleC none;
    EXPECT_FALSE(none == none);
    EXPECT_FALSE(none != none);
    EXPECT_FALSE((DoubleC(2) + none).IsValid());
    EXPECT_FALSE((DoubleC(3) / 1e-309).IsValid());
    EXPECT_TRUE((DoubleC(3) / 1e-300).IsValid());
    EXPECT_TRUE(DoubleC(1) == 1 + 5e-11);
    EXPECT_FALSE(DoubleC(1) < 1 + 5e-11);
    EXPECT_TRUE(DoubleC(1) <= 1 - 5e-11);
}

TEST(Chainage, IsOrderedByScopeThenValue)
{
    EXPECT_FALSE(ChainageC(12.5).IsValid());
    EXPECT_TRUE(MakeChainage(100, 0) < MakeChainage(50, 1));
    EXPECT_FALSE(MakeChainage(100, 0) <= MakeChainage(50, 1));
    EXPECT_TRUE(MakeChainage(10, 2) > MakeChainage(500, 1));
}

TEST(Functions, TurnGradesIntoZenithAngles)
{
    EXPECT_NEAR(RCL_ZenithAngleFromGrade(1), std::numbers::pi / 4, 1e-12);
    EXPECT_NEAR(RCL_GradeFromZenithAngle(RCL_ZenithAngleFromGrade(-0.3)), -0.3, 1e-12);
    EXPECT_NEAR(RCL_DeflectionAngle(0.1, 6.2), -0.1832, 1e-4);
    EXPECT_EQ(RCL_WCharToAscii(L"a\u00E9\u20AC"), "a\xE9 ");
}

TEST(Stationing, JumpsForwardAtAnEquation)
{
    const auto stationing = MakeStationing({{0, 2000}}, {{1, 1000, 1300}});
    ChainageC chainage;
    double running = 0;
    ASSERT_TRUE(stationing.RunningToChainage(1050, chainage));
    EXPECT_TRUE(chainage == MakeChainage(1350, 1));
    ASSERT_TRUE(stationing.ChainageToRunning(chainage, running));
    EXPECT_DOUBLE_EQ(running, 1050);
    ASSERT_TRUE(stationing.RunningToChainage(1000, chainage));
    EXPECT_TRUE(chainage == MakeChainage(1000, 0));
    EXPECT_FALSE(stationing.ChainageToRunning(MakeChainage(1100, 1), running));
    EXPECT_FALSE(stationing.ChainageToRunning(MakeChainage(1100, 2), running));
    EXPECT_FALSE(stationing.ChainageToRunning(ChainageC(900), running));
    ChainageInfoC info;
    ASSERT_TRUE(stationing.GetChainageInfo(info));
    EXPECT_DOUBLE_EQ(info.GetChainageEnd().GetDbl(), 2300);
}

TEST(Stationing, HasStationsTwiceWhereItJumpsBack)
{
    const auto stationing = MakeStationing({{500, 1600}}, {{1, 1000, 900}});
    ChainageC chainage;
    ASSERT_TRUE(stationing.RunningToChainage(1050, chainage));
    EXPECT_TRUE(chainage == MakeChainage(950, 1));
    CollectionC<GMP::RefCountPtrC<ScopeC>> scopes;
    ASSERT_TRUE(stationing.GetScopeCollection(ChainageC(950), scopes));
    ASSERT_EQ(scopes.GetCount(), 2u);
    EXPECT_EQ(scopes[0]->GetScopeId(), 0);
    EXPECT_EQ(scopes[1]->GetScopeId(), 1);
    EXPECT_DOUBLE_EQ(scopes[1]->GetChainageMax().GetDbl(), 1500);
    ASSERT_TRUE(stationing.GetScopeCollection(ChainageC(1501), scopes));
    EXPECT_TRUE(scopes.IsEmpty());
    ChainageInfoC info;
    stationing.GetChainageInfo(info);
    EXPECT_DOUBLE_EQ(info.GetChainageMin().GetDbl(), 500);
    EXPECT_DOUBLE_EQ(info.GetChainageMax().GetDbl(), 1500);
}

TEST(Stationing, CountsGapsBetweenPathsInTheProfileOnly)
{
    const auto stationing = MakeStationing({{0, 100}, {150, 300}});
    double running = 0;
    DoubleC distance;
    const struct {
        double distance, running;
    } aCases[] = {{99, 99}, {100, 150}, {150, 200}};
    for (const auto& one : aCases) {
        ASSERT_TRUE(stationing.HzDistanceToRunning(one.distance, running));
        EXPECT_DOUBLE_EQ(running, one.running);
        ASSERT_TRUE(stationing.RunningToHzDistance(running, distance));
        EXPECT_DOUBLE_EQ(distance.GetDbl(), one.distance);
    }
    ASSERT_TRUE(stationing.RunningToHzDistance(120, distance));
    EXPECT_DOUBLE_EQ(distance.GetDbl(), 100);
    EXPECT_TRUE(stationing.IsInPathGap(120));
    EXPECT_FALSE(stationing.IsInPathGap(100));
    ASSERT_TRUE(stationing.HzDistanceToRunningInPath(120, running, 0));
    EXPECT_DOUBLE_EQ(running, 120);
    ASSERT_TRUE(stationing.HzDistanceToRunningInPath(260, running, 1));
    EXPECT_DOUBLE_EQ(running, 310);
    CollectionC<GMP::RefCountPtrC<ScopeC>> scopes;
    ASSERT_TRUE(stationing.GetScopeCollection(ChainageC(120), scopes));
    EXPECT_TRUE(scopes.IsEmpty());
}

TEST(Stationing, MovesWithItsShift)
{
    auto stationing = MakeStationing({{0, 1000}}, {{1, 500.5, 600.5}}, 0.5);
    DoubleC before, after;
    ASSERT_TRUE(stationing.GetDistance(MakeChainage(300, 0), before));
    stationing.SetDeltaChainageShift(2);
    ASSERT_TRUE(stationing.GetDistance(MakeChainage(300, 0), after));
    EXPECT_DOUBLE_EQ(before.GetDbl() - after.GetDbl(), 1.5);
    ChainageInfoC info;
    stationing.GetChainageInfo(info);
    EXPECT_DOUBLE_EQ(info.GetChainageSta().GetDbl(), 2);
    EXPECT_DOUBLE_EQ(info.GetChainageEnd().GetDbl(), 1102);

    StringlineStationingC empty;
    empty.SetDeltaChainageShift(2);
    EXPECT_FALSE(empty.GetDeltaChainageShift().IsValid());
    EXPECT_FALSE(empty.SetUniqueId(0));
    EXPECT_FALSE(empty.StoreChainageShift());
}
} // namespace RCL
