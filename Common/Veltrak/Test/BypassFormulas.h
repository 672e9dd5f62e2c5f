#pragma once

#include "Common/Veltrak/Samples/Bypass.h"
#include "Shapecalc/Point3D.h"

#include <algorithm>

// The sample road from its description, without the road calculation library
inline double AzimuthAt(const VK::BypassT& road, double chainage)
{
    const auto within = [=](double start, double length) { return std::clamp(chainage - start, 0.0, length); };
    const double in = within(1100, 60), out = within(1310, 60);
    const double turn = (in * in / 120 + within(1160, 150) + out - out * out / 120) / road.radius;
    return std::fmod(road.azimuth * std::numbers::pi / 200 + turn + 2 * std::numbers::pi, 2 * std::numbers::pi);
}

inline double HeightAt(double chainage)
{
    const double onCrest = std::clamp(chainage - 1150, 0.0, 100.0);
    return 100 + 0.02 * (chainage - 1000) - 0.05 * (onCrest * onCrest / 200 + std::max(chainage - 1250, 0.0));
}

// By summing up short steps along the centreline
inline GMP::Point3DC PlaceBeside(const VK::BypassT& road, double chainage, double offset, double height)
{
    constexpr int STEPS = 20000;
    const double step = (chainage - 1000) / STEPS;
    std::complex<double> place(road.north, road.east);
    for (int i = 0; i < STEPS; ++i)
        place += step * std::polar(1.0, AzimuthAt(road, 1000 + (i + 0.5) * step));
    place += offset * std::polar(1.0, AzimuthAt(road, chainage) + std::numbers::pi / 2);
    return {place.imag(), place.real(), height};
}
