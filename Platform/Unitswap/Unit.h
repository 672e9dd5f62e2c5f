#pragma once

#include <concepts>

namespace Unit {
// 0.3048 m
double M2IntFoot(double m);
double IntFoot2M(double ft);

// 1200/3937 m
double M2USFoot(double m);
double USFoot2M(double ft);

// 5280 US survey feet
double M2USMiles(double m);

double Sqm2SqIntFoot(double m2);
double Sqm2SqUSFoot(double m2);
double Celsius2Fahrenheit(double c);

// Sign −1 or 1
void Deg2DMS(double degrees, int& sign, int& d, int& m, double& s, int decimals);

void Rad2DMS(double radians, int& sign, int& d, int& m, double& s, int decimals);

// Packed: sign · ddd.mmss
double Rad2DMS(double radians, int decimals);

// Modified Julian date, UTC
double GetMjd(int year, int month, int day, int hour, int minute, double second);

template <std::integral T>
void SetMjd(double mjd, T& year, T& month, T& day, T& hour, T& minute, T& second);
template <std::integral T>
void SetMjd(double mjd, T& year, T& month, T& day, T& hour, T& minute, T& second, T& millisecond);
} // namespace Unit
