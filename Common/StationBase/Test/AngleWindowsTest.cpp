#include "Common/StationBase/Config/AngleWindows.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {
using namespace WBL;
constexpr double GON = std::numbers::pi / 200;

CirclesT At(double hz, double v)
{
    return {hz * GON, v * GON};
}

void ExpectGon(double angle, double gon)
{
    EXPECT_NEAR(std::remainder(angle / GON - gon, 400), 0, 0.0001) << angle / GON << " for " << gon;
}

TEST(AngleWindows, ComeFromTwoCorners)
{
    const struct {
        CirclesT first, second;
        double hz, v, width, height;
    } cases[] = {{At(20, 90), At(50, 104), 35, 97, 30, 14},   {At(390, 95), At(10, 105), 0, 100, 20, 10},
                 {At(390, 105), At(10, 95), 0, 100, 20, 10},  {At(190, 305), At(210, 295), 0, 100, 20, 10},
                 {At(390, 95), At(210, 295), 0, 100, 20, 10}, {At(10, 95), At(390, 105), 200, 100, 380, 10}};
    for (const auto& expected : cases) {
        const auto window = WindowFromCorners(expected.first, expected.second);
        ExpectGon(window.centre.hz, expected.hz);
        ExpectGon(window.centre.v, expected.v);
        ExpectGon(window.width, expected.width);
        ExpectGon(window.height, expected.height);
    }
}

TEST(AngleWindows, EndAtZenithAndNadirRoundANewCentre)
{
    const WindowT window{At(0, 100), 20 * GON, 30 * GON};
    const struct {
        CirclesT centre;
        double left, right, upper, lower;
    } cases[] = {{At(395, 80), 385, 5, 65, 95},
                 {At(100, 4), 90, 110, 0, 8},
                 {At(100, 193), 90, 110, 186, 200},
                 {At(300, 396), 90, 110, 0, 8}};
    for (const auto& expected : cases) {
        const auto corners = CornersOf(WindowFromCentre(window, expected.centre));
        ASSERT_TRUE(corners);
        ExpectGon(corners->upperLeft.hz, expected.left);
        ExpectGon(corners->lowerRight.hz, expected.right);
        ExpectGon(corners->upperLeft.v, expected.upper);
        ExpectGon(corners->lowerRight.v, expected.lower);
    }
}

TEST(AngleWindows, HaveNoCornersOffTheCirclesOrUndefined)
{
    for (const WindowT& window :
         {WindowT{At(-1, 100), 1, 1}, WindowT{At(0, 100), 7, 1}, WindowT{At(0, 10), 1, 30 * GON},
          WindowT{At(0, 205), 1, 30 * GON}, WindowT{At(0, 100), 1, std::nan("")}, WindowT{At(0, 100)}})
        EXPECT_FALSE(CornersOf(window));
    EXPECT_TRUE(CornersOf({At(0, 300), 1, 30 * GON}));
}

TEST(AngleWindows, RangesHaveInCommonWhatLiesInBoth)
{
    const struct {
        double e1, e2, l1, l2, present, begin, end;
    } cases[] = {{50, 150, 80, 180, 0, 80, 150},     {50, 150, 70, 120, 0, 70, 120},
                 {350, 60, 380, 100, 200, 380, 60},  {50, 100, 150, 180, 123, 123, 123},
                 {50, 350, 50, 120, 340, 50, 120},   {0, 400, 350, 30, 100, 350, 30},
                 {50, 350, 300, 120, 100, 50, 120},  {50, 350, 300, 120, 320, 300, 350},
                 {50, 350, 300, 120, 250, 300, 350}, {50, 350, 300, 120, 20, 50, 120}};
    for (const auto& o : cases) {
        const AngleRangeT eyepiece{o.e1 * GON, o.e2 * GON}, lens{o.l1 * GON, o.l2 * GON};
        for (const auto range :
             {CommonRange(eyepiece, lens, o.present * GON), CommonRange(lens, eyepiece, o.present * GON)}) {
            ExpectGon(range.begin, o.begin);
            ExpectGon(range.end, o.end);
        }
    }
}

TEST(AngleWindows, DistancesGoInSteps)
{
    const std::pair<double, long> metres[] = {{-1, 0}, {12.4, 0}, {12.5, 1}, {60, 2}, {62.5, 3}, {162.5, 7}, {1e30, 7}};
    for (const auto& [distance, step] : metres)
        EXPECT_EQ(NearestDistanceStep(distance, false), step) << distance;
    EXPECT_EQ(NearestDistanceStep(100, true), 4); // 328 ft: 300 ft
    EXPECT_EQ(NearestDistanceStep(11, true), 0);
    EXPECT_NEAR(DistanceOfStep(2, true), 45.72, 1e-9);
    EXPECT_EQ(DistanceOfStep(7, false), 175);
    EXPECT_EQ(DistanceOfStep(0, true), -1);
}
} // namespace
