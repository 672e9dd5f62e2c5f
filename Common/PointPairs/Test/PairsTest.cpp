#include "Common/PointPairs/Pairs.h"

#include <gtest/gtest.h>

namespace {
using namespace PPR;

PairT Pair(UseT use, double north, double east, double height)
{
    PairT pair;
    SetUse(pair, use);
    pair.SetDestinationResidual({north, east, height});
    return pair;
}

TEST(Pairs, UseKeyGoesRoundTheStatusBits)
{
    for (const auto& [hasPartialUses, statuses] : {std::pair{true, std::vector{3u, 1u, 2u, 0u}}, {false, {3u, 0u}}}) {
        PairT pair;
        for (const unsigned status : statuses) {
            SetUse(pair, GetNextUse(GetUse(pair), hasPartialUses));
            EXPECT_EQ(pair.GetStatus(), status);
        }
    }
}

TEST(Pairs, OnlyOrdinatesInUseCountForTheLargestResidual)
{
    const auto largest = FindLargestResiduals({Pair(UseT::None, 9, 9, 9), Pair(UseT::Position, 0.004, -0.010, 9),
                                               Pair(UseT::Height, 9, 9, -0.002), Pair(UseT::Position, -0.006, 0, 0)});
    EXPECT_EQ(largest.north, 0.006);
    EXPECT_EQ(largest.east, 0.010);
    EXPECT_EQ(largest.height, 0.002);
    EXPECT_EQ(largest.pair, 1u);
}

TEST(Pairs, AmongEqualResidualsHeightGoesBeforeEastBeforeNorth)
{
    PairsT pairs{Pair(UseT::Position, 0.01, 0, 0), Pair(UseT::Position, 0, 0.01, 0)};
    EXPECT_EQ(FindLargestResiduals(pairs).pair, 1u);
    pairs.push_back(Pair(UseT::Height, 0, 0, 0.01));
    EXPECT_EQ(FindLargestResiduals(pairs).pair, 2u);
}

TEST(Pairs, LargestMarkGoesBeforeTheLimitAndNeedsHalfAMillimetre)
{
    EXPECT_EQ(GetMark(-0.2, 0.2, 0.05), MarkT::Largest);
    EXPECT_EQ(GetMark(-0.06, 0.2, 0.05), MarkT::OverLimit);
    EXPECT_EQ(GetMark(0.05, 0.2, 0.05), MarkT::None);
    EXPECT_EQ(GetMark(0.0004, 0.0004, 0.05), MarkT::None);
}
} // namespace
