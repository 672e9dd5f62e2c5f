#include "Sensorik/Nimbo/AxisErrors.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace {
using namespace SEN;
constexpr double GON = std::numbers::pi / 200, MGON = GON / 1000;

// The readings of an instrument with these errors, in mgon, to a target in that direction, in gon
std::pair<DirectionT, DirectionT> Read(double dHz, double dV, double c, double a, double i)
{
    dHz *= GON;
    dV *= GON;
    const double dAside = (c / std::sin(dV) + a / std::tan(dV)) * MGON;
    return {{WrapAngle(dHz + dAside), dV + i * MGON}, {WrapAngle(dHz + 200 * GON - dAside), 400 * GON - dV + i * MGON}};
}

const AxisErrorsT IN_FORCE{1 * MGON, 2 * MGON, 3 * MGON, 4 * MGON, 5 * MGON};

TEST(AxisErrors, LevelSightsGiveCollimationAndIndexBack)
{
    const struct {
        double dHz, dV, c, i;
    } aoCases[] = {{50, 100, 12, -7}, {399.995, 91, 20, 80}, {0.004, 109, -30, -95}, {200.001, 119, -4, 4}};
    for (const auto& [dHz, dV, c, i] : aoCases) {
        const auto [oFace1, oFace2] = Read(dHz, dV, c, 0, i);
        for (const auto& oo : {DetermineErrors(IN_FORCE, oFace1, oFace2), DetermineErrors(IN_FORCE, oFace2, oFace1)}) {
            ASSERT_TRUE(oo) << dHz;
            EXPECT_NEAR(oo->dHzCollimation / MGON, 1 + c, 0.001) << dHz;
            EXPECT_NEAR(oo->dVIndex / MGON, 3 + i, 0.001) << dHz;
            EXPECT_EQ(oo->dTiltingAxis, IN_FORCE.dTiltingAxis) << dHz;
        }
    }
}

TEST(AxisErrors, HighAndLowSightsGiveTheTiltingAxisBack)
{
    for (const double dV : {30, 70, 130, 170})
        for (const double a : {-25, 8}) {
            const auto [oFace1, oFace2] = Read(0.001, dV, 0, a, 40);
            EXPECT_NEAR(DetermineErrors(IN_FORCE, oFace1, oFace2)->dTiltingAxis / MGON, 2 + a, 0.001) << dV;
            EXPECT_NEAR(DetermineErrors(IN_FORCE, oFace2, oFace1)->dTiltingAxis / MGON, 2 + a, 0.001) << dV;
        }
}

TEST(AxisErrors, OneFaceServesOnlyTheCompensatorAfterHalfATurn)
{
    EXPECT_FALSE(DetermineErrors(IN_FORCE, {10 * GON, 50 * GON}, {10 * GON, 50 * GON}));
    const auto oo = DetermineErrors(IN_FORCE, {310 * GON, 50 * GON}, {110.3 * GON, 50 * GON});
    ASSERT_TRUE(oo);
    EXPECT_NEAR(oo->dLength, 4 * MGON + 1e-6, 1e-12);
    EXPECT_TRUE(std::isnan(oo->dTiltingAxis) && std::isnan(oo->dVIndex) && std::isnan(oo->dHzCollimation));
}
} // namespace
