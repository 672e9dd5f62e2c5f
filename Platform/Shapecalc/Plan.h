#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

// Small plane geometry that the classes of this library share.
namespace GMP::Plan {
inline constexpr double TWO_PI = 2 * std::numbers::pi;

// Metres within which a foot or distance beyond an end still counts as the end
inline constexpr double SNAP = 1e-8;

struct VecC {
    double x = 0;
    double y = 0;
    VecC operator+(VecC o) const { return {x + o.x, y + o.y}; }
    VecC operator-(VecC o) const { return {x - o.x, y - o.y}; }
    VecC operator*(double f) const { return {x * f, y * f}; }
    double Dot(VecC o) const { return x * o.x + y * o.y; }
    // Positive when the other points to the left
    double Cross(VecC o) const { return x * o.y - y * o.x; }
    double Length() const { return std::hypot(x, y); }
    double Direction() const { return std::atan2(y, x); }
    VecC Left() const { return {-y, x}; }
    VecC Right() const { return {y, -x}; }
};

template <class From, class To>
VecC Between(const From& from, const To& to)
{
    return {to.GetX() - from.GetX(), to.GetY() - from.GetY()};
}

inline VecC Unit(double direction)
{
    return {std::cos(direction), std::sin(direction)};
}

// [0, 2π)
inline double Normalise(double angle)
{
    if (angle < 0 || angle >= TWO_PI) {
        angle = std::fmod(angle, TWO_PI);
        if (angle < 0)
            angle += TWO_PI;
    }
    return angle >= TWO_PI ? 0 : angle;
}

// (−π, π]
inline double NormaliseTurn(double angle)
{
    angle = Normalise(angle);
    return angle > std::numbers::pi ? angle - TWO_PI : angle;
}

struct BoxC {
    double xMin = std::numeric_limits<double>::infinity();
    double yMin = std::numeric_limits<double>::infinity();
    double xMax = -std::numeric_limits<double>::infinity();
    double yMax = -std::numeric_limits<double>::infinity();
    void Add(VecC p)
    {
        xMin = std::min(xMin, p.x), yMin = std::min(yMin, p.y);
        xMax = std::max(xMax, p.x), yMax = std::max(yMax, p.y);
    }
    void Add(const BoxC& o)
    {
        xMin = std::min(xMin, o.xMin), yMin = std::min(yMin, o.yMin);
        xMax = std::max(xMax, o.xMax), yMax = std::max(yMax, o.yMax);
    }
    double SquaredDistance(VecC p) const
    {
        const double dx = std::max({xMin - p.x, p.x - xMax, 0.0});
        const double dy = std::max({yMin - p.y, p.y - yMax, 0.0});
        return dx * dx + dy * dy;
    }
};

// The unit vectors between two directions, the turn being positive counter-clockwise; all of them when it is NaN
inline BoxC TangentBox(double direction, double turn)
{
    if (std::isnan(turn) || std::abs(turn) >= TWO_PI)
        return {-1, -1, 1, 1};
    BoxC box;
    box.Add(Unit(direction));
    box.Add(Unit(direction + turn));
    const double low = std::min(direction, direction + turn), high = std::max(direction, direction + turn);
    for (double k = std::ceil(low / (TWO_PI / 4)); k * (TWO_PI / 4) <= high; ++k)
        box.Add(Unit(k * (TWO_PI / 4)));
    return box;
}

// Integral of a smooth function by five Gauss points
template <class Function>
auto Integrate(Function&& function, double from, double to)
{
    constexpr double aX[] = {0, 0.5384693101056831, 0.9061798459386640};
    constexpr double aW[] = {0.5688888888888889, 0.4786286704993665, 0.2369268850561891};
    const double half = (to - from) / 2, mid = from + half;
    auto sum = function(mid) * aW[0];
    for (int i = 1; i < 3; ++i)
        sum = sum + (function(mid - half * aX[i]) + function(mid + half * aX[i])) * aW[i];
    return sum * half;
}

// The root between two places where the function has different signs. It answers its value and slope.
template <class Function>
double FindRoot(Function&& function, double low, double high)
{
    double fLow = function(low).first;
    if (fLow == 0)
        return low;
    double x = low + (high - low) / 2;
    for (int i = 0; i < 100; ++i) {
        const auto [f, slope] = function(x);
        if (f == 0)
            return x;
        ((f > 0) == (fLow > 0) ? low : high) = x;
        double next = x - f / slope;
        if (!(next > std::min(low, high) && next < std::max(low, high)))
            next = low + (high - low) / 2;
        if (std::abs(next - x) <= 1e-14 * (1 + std::abs(x)))
            return next;
        x = next;
    }
    return x;
}
} // namespace GMP::Plan
