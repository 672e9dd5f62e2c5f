#include "Unitswap/Unit.h"

#include <gtest/gtest.h>
#include <limits>
#include <numbers>

using namespace Unit;

TEST(Units, LengthAreaAndTemperature)
{
    EXPECT_NEAR(M2IntFoot(100), 328.0839895013, 1e-10);
    EXPECT_NEAR(M2USFoot(100), 328.0833333333, 1e-10);
    EXPECT_NEAR(M2USMiles(1000), 0.6213699495, 1e-10);
    EXPECT_NEAR(Sqm2SqIntFoot(1000), 10763.9104167097, 1e-9);
    EXPECT_NEAR(Sqm2SqUSFoot(1000), 10763.8673611111, 1e-9);
    EXPECT_NEAR(USFoot2M(3937), 1200, 1e-12);
    EXPECT_DOUBLE_EQ(Celsius2Fahrenheit(20), 68);
}

TEST(Units, SecondsCarryOver)
{
    constexpr double NO_NUMBER = std::numeric_limits<double>::quiet_NaN();
    const struct {
        double degrees;
        int decimals, sign, d, m;
        double s;
    } cases[] = {
        {57 + 17 / 60.0 + 44.8062470964 / 3600, -1, 1, 57, 17, 44.8062470964},
        {-(12 + 59 / 60.0 + 59.96 / 3600), 1, -1, 13, 0, 0},
        {-(12 + 59 / 60.0 + 59.96 / 3600), 2, -1, 12, 59, 59.96},
        {359.9999999, 0, 1, 360, 0, 0},
        {10.1, -1, 1, 10, 6, 0},
        {-0.0000001, 0, 1, 0, 0, 0},
        {NO_NUMBER, 1, 1, 0, 0, NO_NUMBER},
    };
    for (const auto& c : cases) {
        int sign = 0, d = 0, m = 0;
        double s = 0;
        Deg2DMS(c.degrees, sign, d, m, s, c.decimals);
        EXPECT_EQ(std::tie(sign, d, m), std::tie(c.sign, c.d, c.m)) << c.degrees;
        if (c.s == c.s)
            EXPECT_NEAR(s, c.s, 1e-9) << c.degrees;
        else
            EXPECT_TRUE(s != s);
    }
    EXPECT_NEAR(Rad2DMS(1, -1), 57.1744806247, 1e-10);
    EXPECT_NEAR(Rad2DMS(-std::numbers::pi / 2, 2), -90, 1e-12);
}

TEST(Dates, ComeBackExactly)
{
    EXPECT_EQ(GetMjd(2004, 3, 29, 0, 0, 0), 53093);
    EXPECT_NEAR(GetMjd(2004, 3, 29, 18, 30, 15), 53093.7710069444, 1e-10);

    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, millisecond = 0;
    const int seconds[] = {0, 1, 29, 59};
    for (int s : seconds) {
        SetMjd(GetMjd(2024, 2, 29, 23, 59, s + 0.999), year, month, day, hour, minute, second, millisecond);
        EXPECT_EQ(std::tie(year, month, day, hour, minute, second, millisecond),
                  std::make_tuple(2024, 2, 29, 23, 59, s, 999));
    }
    SetMjd(std::numeric_limits<double>::quiet_NaN(), year, month, day, hour, minute, second);
    EXPECT_EQ(std::tie(year, month, day, hour, minute, second), std::make_tuple(1858, 11, 17, 0, 0, 0));
}
