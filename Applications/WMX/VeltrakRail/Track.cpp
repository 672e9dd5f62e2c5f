#include "Applications/WMX/VeltrakRail/Track.h"

#include "Common/RCL/Functions.h"

namespace VKR {
using RCL::DoubleC;
using VK::SectionPointT;

namespace {
DoubleC GetLower(const DoubleC& a, const DoubleC& b)
{
    return a <= b ? a : b < a ? b : DoubleC();
}

// Of the line over the rail heads against the level
double GetCosine(const DoubleC& cant, double base)
{
    return std::sqrt(1 - std::pow(std::min(std::abs(cant.GetDbl()) / base, 1.0), 2));
}

void PlaceByGauge(TrackT& track, const RailSettingsT& settings, const TrackInputT& input)
{
    const bool isEntered = settings.m_eSuperElevationMode == VKR_SuperElevationModeT::Entered;
    const bool isOwnHeight = isEntered && settings.m_eCLHeightMethod != VKR_CentreLineHeightT::Geometry;
    const DoubleC left = isEntered ? input.leftAbove : 0, right = isEntered ? input.rightAbove : 0;
    const double half = GetCosine(left - right, settings.m_dSuperElevationBase) * settings.m_dNominalGauge / 2;
    track.cant = left - right;
    track.baseHeight = isOwnHeight ? input.height : input.centre.height;
    track.left = {input.centre.offset - half, track.baseHeight + left};
    track.right = {input.centre.offset + half, track.baseHeight + right};
}

DoubleC GetCentreHeight(VKR_CentreLineHeightT method, const TrackT& track, const DoubleC& ofGeometry)
{
    if (method == VKR_CentreLineHeightT::MeanOfRails)
        return (track.left.height + track.right.height) / 2;
    return method == VKR_CentreLineHeightT::LowerRail ? GetLower(track.left.height, track.right.height) : ofGeometry;
}
} // namespace

bool IsBeyondBase(const DoubleC& cant, double base)
{
    return RCL::RCL_Abs(cant) > base;
}

PendulumT CalculatePendulumDisplacement(double length, double base, const DoubleC& cant)
{
    if (length == 0 || base == 0 || !cant.IsValid() || IsBeyondBase(cant, base))
        return {};
    const double sine = std::clamp((0 - cant.GetDbl()) / base, -1.0, 1.0);
    return {sine * length, std::asin(sine)};
}

SectionPointT TrackT::At(RailT rail) const
{
    const SectionPointT& point = rail == RailT::Left ? left : rail == RailT::Right ? right : centre;
    return {point.offset + move.horizontal, point.height + move.vertical};
}

DoubleC TrackT::GetLowerRailHeight() const
{
    return GetLower(left.height, right.height) + move.vertical;
}

TrackT MakeTrack(const RailSettingsT& settings, const TrackInputT& input)
{
    const double base = settings.m_dSuperElevationBase;
    TrackT track;
    track.isFromLines = input.rails && settings.m_eSuperElevationMode == VKR_SuperElevationModeT::Design;
    if (track.isFromLines) {
        std::tie(track.left, track.right) = *input.rails;
        track.cant = track.left.height - track.right.height;
    } else {
        PlaceByGauge(track, settings, input);
    }
    if (IsBeyondBase(track.cant, base)) {
        TrackT steep;
        std::tie(steep.isFromLines, steep.cant, steep.isBeyondBase) = std::tuple(track.isFromLines, track.cant, true);
        return steep;
    }
    track.centre = {input.centre.offset, GetCentreHeight(settings.m_eCLHeightMethod, track, input.centre.height)};
    if (settings.m_bCalcPendDisplacement)
        track.pendulum = CalculatePendulumDisplacement(settings.m_dPendulumLength, base, track.cant);
    track.move = input.shifts;
    if (track.pendulum.displacement.IsValid())
        track.move.horizontal += track.pendulum.displacement;

    const DoubleC middle = track.At(RailT::Centre).offset, half = GetCosine(track.cant, base) * base / 2;
    track.leftHead = {middle - half, track.At(RailT::Left).height};
    track.rightHead = {middle + half, track.At(RailT::Right).height};
    return track;
}

SectionPointT GetInRailPlane(const RailSettingsT& settings, const TrackT& track, RailT rail, const SectionPointT& point)
{
    const double base = settings.m_dSuperElevationBase, gauge = settings.m_dNominalGauge;
    const DoubleC cosine = (track.rightHead.offset - track.leftHead.offset) / base,
                  sine = (track.rightHead.height - track.leftHead.height) / base;
    const DoubleC right = point.offset - track.leftHead.offset, up = point.height - track.leftHead.height;
    const double gaugePoint = base / 2 + (rail == RailT::Left ? -gauge / 2 : rail == RailT::Right ? gauge / 2 : 0);
    return {right * cosine + up * sine - gaugePoint, up * cosine - right * sine};
}

SectionPointT GetPoleCorrection(const RailSettingsT& settings, const TrackT& track, double poleHeight)
{
    constexpr double LEVEL = 1e-5;
    const double base = settings.m_dSuperElevationBase;
    if (settings.m_eReflectorHeightMode == VKR_ReflectorHeightT::Plumbline || poleHeight == 0 || track.isBeyondBase ||
        !(RCL::RCL_Abs(track.cant) >= LEVEL))
        return {};
    return {-track.cant / base * poleHeight, (1 - GetCosine(track.cant, base)) * poleHeight};
}
} // namespace VKR
