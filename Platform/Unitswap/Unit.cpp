#include "Unitswap/Unit.h"

#include <chrono>
#include <cmath>
#include <limits>
#include <numbers>

namespace Unit {
namespace {
constexpr double INT_FOOT = 0.3048;
constexpr double US_FOOT = 1200.0 / 3937.0;
constexpr double RAD_TO_DEG = 180 / std::numbers::pi;
constexpr long long MS_PER_DAY = 86'400'000;
constexpr std::chrono::sys_days MJD_EPOCH = std::chrono::year(1858) / 11 / 17;
} // namespace

double M2IntFoot(double m)
{
    return m / INT_FOOT;
}
double IntFoot2M(double ft)
{
    return ft * INT_FOOT;
}
double M2USFoot(double m)
{
    return m / US_FOOT;
}
double USFoot2M(double ft)
{
    return ft * US_FOOT;
}
double M2USMiles(double m)
{
    return m / (5280 * US_FOOT);
}
double Sqm2SqIntFoot(double m2)
{
    return m2 / (INT_FOOT * INT_FOOT);
}
double Sqm2SqUSFoot(double m2)
{
    return m2 / (US_FOOT * US_FOOT);
}
double Celsius2Fahrenheit(double c)
{
    return c * 1.8 + 32;
}

void Deg2DMS(double degrees, int& sign, int& d, int& m, double& s, int decimals)
{
    sign = degrees < 0 ? -1 : 1;
    d = m = 0;
    s = std::numeric_limits<double>::quiet_NaN();
    if (!(std::abs(degrees) < 1e9))
        return;

    // Counting in seconds keeps 10.1° at 10° 6′ 0″.
    double seconds = std::abs(degrees) * 3600;
    if (decimals >= 0) {
        const double step = std::pow(10.0, decimals);
        seconds = std::round(seconds * step) / step;
    }
    if (seconds == 0)
        sign = 1;
    d = static_cast<int>(seconds / 3600);
    seconds -= d * 3600.0;
    m = static_cast<int>(seconds / 60);
    s = seconds - m * 60.0;
    if (decimals >= 0) {
        const double step = std::pow(10.0, decimals);
        s = std::round(s * step) / step;
    }
}

void Rad2DMS(double radians, int& sign, int& d, int& m, double& s, int decimals)
{
    Deg2DMS(radians * RAD_TO_DEG, sign, d, m, s, decimals);
}

double Rad2DMS(double radians, int decimals)
{
    int sign = 1, d = 0, m = 0;
    double s = 0;
    Rad2DMS(radians, sign, d, m, s, decimals);
    return sign * (d + m / 100.0 + s / 10000);
}

double GetMjd(int year, int month, int day, int hour, int minute, double second)
{
    using namespace std::chrono;
    const sys_days firstOfMonth = (std::chrono::year(year) / January + months(month - 1)) / 1;
    return (firstOfMonth - MJD_EPOCH).count() + day - 1 + (hour * 3600.0 + minute * 60.0 + second) / 86400;
}

double GetMjdNow()
{
    const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    return 40587 + now.count() / 86400;
}

DateT SplitMjd(double mjd)
{
    using namespace std::chrono;
    if (!(std::abs(mjd) < 1e7))
        mjd = 0;
    const milliseconds time(std::llround(mjd * MS_PER_DAY));
    const days day = floor<days>(time);
    const year_month_day date(MJD_EPOCH + day);
    const hh_mm_ss clock(time - day);
    return {int(date.year()),
            int(unsigned(date.month())),
            int(unsigned(date.day())),
            int(clock.hours().count()),
            int(clock.minutes().count()),
            int(clock.seconds().count()),
            int(clock.subseconds().count())};
}
} // namespace Unit
