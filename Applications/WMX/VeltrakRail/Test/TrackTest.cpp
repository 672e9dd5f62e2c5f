// Against a section worked out by hand: gauge 1.435, base 1.5 and cant 0.12, so sin 0.08 and cos 0.996795
#include "Applications/WMX/VeltrakRail/Track.h"

#include <gtest/gtest.h>

namespace VKR {
namespace {
constexpr double TENTH_MM = 5e-5;

void ExpectAt(const VK::SectionPointT& point, double offset, double height)
{
    EXPECT_NEAR(point.offset.GetDbl(), offset, TENTH_MM);
    EXPECT_NEAR(point.height.GetDbl(), height, TENTH_MM);
}

class Track : public testing::Test {
protected:
    Track()
    {
        settings.m_eSuperElevationMode = VKR_SuperElevationModeT::Entered;
        settings.m_eReflectorHeightMode = VKR_ReflectorHeightT::Perpendicular;
        input.centre = {0, 100};
    }

    TrackT Make(double leftAbove, double rightAbove)
    {
        input.leftAbove = leftAbove;
        input.rightAbove = rightAbove;
        return MakeTrack(settings, input);
    }

    RailSettingsT settings;
    TrackInputT input;
};

TEST_F(Track, CantDrawsTheRailsTogetherAndSwingsThePendulumToTheHigherOne)
{
    settings.m_bCalcPendDisplacement = true;
    for (const double side : {-1, 1}) {
        const TrackT track = side < 0 ? Make(0.12, 0) : Make(0, 0.12);
        EXPECT_NEAR(track.cant.GetDbl(), -side * 0.12, 1e-12);
        EXPECT_NEAR(track.pendulum.displacement.GetDbl(), side * 0.1120, 1e-12);
        EXPECT_NEAR(track.pendulum.angle.GetDbl() * 200 / std::numbers::pi, side * 5.0984, 5e-5);
        ExpectAt(track.left, -0.7152, side < 0 ? 100.12 : 100);
        ExpectAt(track.At(RailT::Right), 0.7152 + side * 0.112, side < 0 ? 100 : 100.12);
        ExpectAt(track.leftHead, -0.7476 + side * 0.112, side < 0 ? 100.12 : 100);
    }
    ExpectAt(Make(0.05, 0.05).At(RailT::Left), -0.7175, 100.05);
    settings.m_dPendulumLength = 0;
    EXPECT_FALSE(Make(0.12, 0).pendulum.angle.IsValid());
    ExpectAt(Make(0.12, 0).At(RailT::Centre), 0, 100);
}

TEST_F(Track, ThePlaneOfTheRailsIsCountedFromTheGaugePoints)
{
    // The middle is at 100.06. The point lies 1 m down the plane from there and 0.5 m square above it.
    const TrackT track = Make(0.12, 0);
    const VK::SectionPointT point{0.996795 + 0.04, 100.06 - 0.08 + 0.498397};
    ExpectAt(GetInRailPlane(settings, track, RailT::Left, point), 1.7175, 0.5);
    ExpectAt(GetInRailPlane(settings, track, RailT::Centre, point), 1, 0.5);
    ExpectAt(GetInRailPlane(settings, track, RailT::Right, point), 0.2825, 0.5);
}

TEST_F(Track, APoleThatIsHeldSquareLeansToTheLowerRail)
{
    ExpectAt(GetPoleCorrection(settings, Make(0.12, 0), 2), -0.16, 0.0064);
    ExpectAt(GetPoleCorrection(settings, Make(0, 0.12), 2), 0.16, 0.0064);
    EXPECT_FALSE(GetPoleCorrection(settings, Make(0.1, 0.1), 2).IsValid());
    EXPECT_FALSE(GetPoleCorrection(settings, Make(0.12, 0), 0).IsValid());
}

TEST_F(Track, WhatIsMissingLeavesNoValue)
{
    const TrackT steep = Make(0.9, -0.7);
    EXPECT_TRUE(steep.isBeyondBase);
    EXPECT_FALSE(steep.At(RailT::Left).offset.IsValid() || GetPoleCorrection(settings, steep, 2).offset.IsValid());

    settings.m_eCLHeightMethod = VKR_CentreLineHeightT::LowerRail;
    const TrackT unentered = Make(0.12, 0);
    EXPECT_NEAR(unentered.left.offset.GetDbl(), -0.7152, TENTH_MM);
    EXPECT_FALSE(unentered.centre.height.IsValid() || unentered.GetLowerRailHeight().IsValid());

    // One rail does not tell which is the lower.
    settings.m_eSuperElevationMode = VKR_SuperElevationModeT::Design;
    input.rails = {{}, {0.7175, 100}};
    const TrackT ended = Make(0, 0);
    ExpectAt(ended.At(RailT::Right), 0.7175, 100);
    EXPECT_FALSE(ended.cant.IsValid() || ended.centre.height.IsValid() || ended.GetLowerRailHeight().IsValid());
}
} // namespace
} // namespace VKR
