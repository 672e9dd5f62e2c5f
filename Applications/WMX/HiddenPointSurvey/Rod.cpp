#include "Applications/WMX/HiddenPointSurvey/Rod.h"

#include "Numerix/Angle.h"

#include <algorithm>
#include <cmath>

namespace THP {
namespace {
constexpr double SAME_PLACE = 0.001;

enum ReflectorT { R1, R2, R3 };

double Distance(const PlaceT& a, const PlaceT& b)
{
    return std::hypot(b.north - a.north, b.east - a.east, b.height - a.height);
}

// Share 0 is a, share 1 is b.
PlaceT OnLine(const PlaceT& a, const PlaceT& b, double share)
{
    return {std::lerp(a.north, b.north, share), std::lerp(a.east, b.east, share), std::lerp(a.height, b.height, share)};
}

// A deviation that equals the tolerance passes, however the coordinates were rounded.
bool IsTolerated(const RodT& rod, double deviation)
{
    constexpr double ROUNDING = 1e-8;
    return deviation <= rod.m_dMeasTolerance + ROUNDING;
}

PlaceT TipFromR1(const RodT& rod, ReflectorsT r)
{
    return OnLine(r[R1], r[R2], rod.m_dRodLength / Distance(r[R1], r[R2]));
}

PlaceT TipFromR3(const RodT& rod, ReflectorsT r)
{
    return OnLine(r[R3], r[R2], (rod.m_dRodLength - Distance(r[R1], r[R3])) / Distance(r[R3], r[R2]));
}
} // namespace

PlaceT ScalePlan(const PlaceT& place, const PlaceT& station, double scale)
{
    return OnLine({station.north, station.east, place.height}, place, scale);
}

RodT::FaultT RodT::GetFault() const
{
    const bool hasThree = m_nNoOfReflectors == 3;
    if (m_dRodLength == 0 || m_dDistR1R2 == 0 || (hasThree && m_dDistR1R3 == 0))
        return FaultT::Incomplete;
    if (m_dDistR1R2 >= m_dRodLength)
        return FaultT::R2BeyondTip;
    return hasThree && m_dDistR1R3 >= m_dDistR1R2 ? FaultT::R3BeyondR2 : FaultT::None;
}

std::optional<DeviationT> CheckReflectorDistances(const RodT& rod, ReflectorsT r)
{
    const auto check = [&](DeviationT::SectionT section, ReflectorT a, ReflectorT b, double onRod) {
        const double deviation = std::abs(onRod - Distance(r[a], r[b]));
        return IsTolerated(rod, deviation) ? std::nullopt : std::optional(DeviationT{section, deviation});
    };
    if (r.size() < 2)
        return std::nullopt;
    if (r.size() == 2)
        return check(DeviationT::R1R2, R1, R2, rod.m_dDistR1R2);
    const auto fromR1 = check(DeviationT::R1R3, R1, R3, rod.m_dDistR1R3);
    return fromR1 ? fromR1 : check(DeviationT::R3R2, R3, R2, rod.m_dDistR1R2 - rod.m_dDistR1R3);
}

bool IsMeasuredTwice(ReflectorsT r)
{
    return std::any_of(r.begin(), r.end() - 1,
                       [&](const PlaceT& other) { return Distance(other, r.back()) < SAME_PLACE; });
}

bool CheckRodConsistency(const RodT& rod, ReflectorsT r)
{
    return r.size() < 3 || IsTolerated(rod, Distance(TipFromR1(rod, r), TipFromR3(rod, r)));
}

// The mean of one estimate for each reflector. That of reflector 2 is the same as that of reflector 1.
PlaceT CalcHiddenPoint(const RodT& rod, ReflectorsT r)
{
    return r.size() < 3 ? TipFromR1(rod, r) : OnLine(TipFromR1(rod, r), TipFromR3(rod, r), 1.0 / 3);
}

PlaceT CalcThirdReflector(const RodT& rod, ReflectorsT r)
{
    return OnLine(r[R1], r[R2], rod.m_dDistR1R3 / rod.m_dDistR1R2);
}

double CalcAzimuth(const PlaceT& from, const PlaceT& to)
{
    const double east = to.east - from.east, north = to.north - from.north;
    return std::hypot(east, north) < SAME_PLACE ? 0 : MAT::AdjustAngle(std::atan2(east, north));
}

PolarT CalcPolarValues(const PlaceT& station, double instrumentHeight, const PlaceT& target)
{
    const double horizontal = std::hypot(target.north - station.north, target.east - station.east);
    const double heightDiff = target.height - station.height;
    const double aboveTelescope = heightDiff - instrumentHeight;
    return {.azimuth = CalcAzimuth(station, target),
            .zenith = std::atan2(horizontal, aboveTelescope),
            .slopeDist = std::hypot(horizontal, aboveTelescope),
            .horizontalDist = horizontal,
            .heightDiff = heightDiff};
}
} // namespace THP
