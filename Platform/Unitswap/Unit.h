#pragma once

#include <concepts>

// Conversion of units and dates.
namespace Unit {

// International foot, 0.3048 m.
double M2IntFoot(double m);
double IntFoot2M(double ft);

// US survey foot, 1200/3937 m, and the mile of 5280 of them.
double M2USFoot(double m);
double USFoot2M(double ft);
double M2USMiles(double m);

double Sqm2SqIntFoot(double m2);
double Sqm2SqUSFoot(double m2);
double Celsius2Fahrenheit(double c);

// Sign (−1 or 1), degrees, minutes and seconds. The seconds are rounded to that many decimals and carry over, so that
// "60" never appears; −1 leaves them unrounded.
void Deg2DMS(double degrees, int& sign, int& d, int& m, double& s, int decimals);
void Rad2DMS(double radians, int& sign, int& d, int& m, double& s, int decimals);
// Packed as ddd.mmss.
double Rad2DMS(double radians, int decimals);

// Modified Julian date, UTC.
double GetMjd(int year, int month, int day, int hour, int minute, double second);

// UTC by the computer's clock
double GetMjdNow();

struct DateT {
    int year, month, day, hour, minute, second, millisecond;
};
// The date and time of a modified Julian date, rounded to a millisecond. No number gives 17 November 1858, 0:00.
DateT SplitMjd(double mjd);

template <std::integral T>
void SetMjd(double mjd, T& year, T& month, T& day, T& hour, T& minute, T& second, T& millisecond)
{
    const DateT date = SplitMjd(mjd);
    year = static_cast<T>(date.year);
    month = static_cast<T>(date.month);
    day = static_cast<T>(date.day);
    hour = static_cast<T>(date.hour);
    minute = static_cast<T>(date.minute);
    second = static_cast<T>(date.second);
    millisecond = static_cast<T>(date.millisecond);
}

// Cuts the milliseconds off.
template <std::integral T>
void SetMjd(double mjd, T& year, T& month, T& day, T& hour, T& minute, T& second)
{
    T millisecond{};
    SetMjd(mjd, year, month, day, hour, minute, second, millisecond);
}
} // namespace Unit
