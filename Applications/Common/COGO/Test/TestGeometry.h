#pragma once

#include "Applications/Common/COGO/Geometry/Points.h"
#include "Unitswap/Test/TestUtm.h"

#include <gtest/gtest.h>
#include <numbers>

namespace COG {
using std::numbers::pi;
inline constexpr double GON = pi / 200, MM = 0.0001, MGON = 0.0001 * GON;
inline constexpr auto GRID = MAT::DK_GRID;

// East and north of 600000 / 4800000
inline PositionC At(double east, double north, double height = NAN)
{
    const bool hasHeight = !std::isnan(height);
    return {{3, 1, hasHeight ? 2 : 0}, {4800000 + north, 600000 + east, hasHeight ? height : 0}};
}

inline testing::AssertionResult IsAt(const PositionC& position, double east, double north, double height = NAN)
{
    const auto expected = At(east, north, height);
    if (position.GetCRS() == expected.GetCRS() && std::abs(position.GetEast() - expected.GetEast()) < MM &&
        std::abs(position.GetNorth() - expected.GetNorth()) < MM &&
        std::abs(position.GetHeight() - expected.GetHeight()) < MM)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << position.GetEast() - 600000 << " " << position.GetNorth() - 4800000 << " "
                                       << position.GetHeight() << " of kind " << position.GetCRS().GetHeightKind();
}

std::optional<FaultT::KindT> FaultOf(const auto& calculate)
{
    try {
        calculate();
        return std::nullopt;
    } catch (const FaultT& fault) {
        return fault.kind;
    }
}

// Zone 32 on WGS 84. By cs2cs and geod, 1000 m of the grid from (0, 0) to (600, 800) are 1000.276328 m on the
// ellipsoid; 500 m above it, with a radius of 6376866 m, they are 1000.354758 m.
using CVT::UseUtm32;
} // namespace COG
