#include "Applications/WMX/Stakeout/Differences.h"

#include "Appframe/Measuring/PlanOffset.h"
#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"

namespace STO {
namespace {
using MAT::CalcDirectionDifference;
using SDI::PositionC;
constexpr double PI = std::numbers::pi;

bool HasPlan(const PositionC& position)
{
    return position.GetNumOfDimensions() >= 2;
}

ValueC Negated(ValueC value)
{
    return value ? ValueC(-*value) : value;
}

ValueC GetOriAngle(OrientationT orientation, ValueC sight, ValueC design, ValueC reference)
{
    switch (orientation) {
    case OrientationT::North:
        return 0;
    case OrientationT::South:
        return PI;
    case OrientationT::MovingDirection:
        return sight;
    case OrientationT::FromStation:
        return design;
    case OrientationT::ToStation:
        return design ? ValueC(MAT::AdjustAngle(*design + PI)) : design;
    case OrientationT::Reference:
        return reference;
    }
    return {};
}

void AddPlanDifferences(DifferencesT& delta, const PositionC& measured, const PositionC& stake, ValueC sight)
{
    delta.northing = stake.GetNorth() - measured.GetNorth();
    delta.easting = stake.GetEast() - measured.GetEast();
    delta.position = std::hypot(*delta.northing, *delta.easting);
    if (sight && *delta.position > 0)
        delta.movingDirection = CalcDirectionDifference(*sight, std::atan2(*delta.easting, *delta.northing));
}

void AddSightDifferences(DifferencesT& delta, double designDist, double measuredDist)
{
    const double sin = std::sin(*delta.hz), cos = std::cos(*delta.hz);
    delta.dist = designDist - measuredDist;
    delta.cross = sin * designDist;
    delta.length = cos * designDist - measuredDist;
    delta.crossTarget = sin * measuredDist;
    delta.lengthTarget = designDist - cos * measuredDist;
}

// With that bearing as forward
void SetAlong(GuidanceT& way, const DifferencesT& delta, double bearing)
{
    way.forward = *delta.northing * std::cos(bearing) + *delta.easting * std::sin(bearing);
    way.right = *delta.easting * std::cos(bearing) - *delta.northing * std::sin(bearing);
}
} // namespace

// With a distance the measured point counts, which a target offset puts beside the line of sight. To a stake point
// plumb above or below the station the way leads along the line of sight.
DifferencesT CalcDifferences(const SightingT& sighting, const PositionC& stake, OrientationT orientation,
                             ValueC referenceBearing)
{
    const auto design = MAT::Inverse(sighting.station, stake);
    const auto measured = MAT::Inverse(sighting.station, sighting.position);
    const ValueC sight = measured.HasDirection() ? measured.azimuth : sighting.azimuth;
    const ValueC toStake = design.HasDirection() ? ValueC(design.azimuth) : HasPlan(stake) ? sight : ValueC();
    DifferencesT delta;
    if (sight && toStake)
        delta.hz = CalcDirectionDifference(*sight, *toStake);
    if (HasPlan(sighting.position) && HasPlan(stake))
        AddPlanDifferences(delta, sighting.position, stake, sight);
    if (delta.hz && delta.position)
        AddSightDifferences(delta, design.horizDist, measured.horizDist);
    if (ABL::HasHeight(sighting.position) && ABL::HasHeight(stake))
        delta.height = stake.GetHeight() - sighting.position.GetHeight();
    delta.oriAngle = GetOriAngle(orientation, sight, toStake, referenceBearing);
    return delta;
}

GuidanceT GetGuidance(const DifferencesT& delta, const SettingsT& settings)
{
    GuidanceT way{.isPolar = settings.IsPolar(),
                  .forward = settings.IsPolar() ? delta.dist : delta.length,
                  .right = settings.IsPolar() ? delta.hz : delta.cross,
                  .up = delta.height,
                  .reflectorRight = Negated(delta.crossTarget),
                  .reflectorUp = Negated(delta.lengthTarget)};
    const auto orientation = settings.m_eOrientation;
    if (orientation == OrientationT::FromStation || orientation == OrientationT::MovingDirection)
        return way;
    if (orientation == OrientationT::ToStation) {
        way.forward = Negated(way.forward);
        way.right = Negated(way.right);
        return way;
    }
    way = {.up = delta.height};
    if (!delta.position || !delta.oriAngle)
        return way;
    SetAlong(way, delta, *delta.oriAngle);
    const bool isNorthUp = orientation != OrientationT::Reference;
    way.reflectorRight = Negated(isNorthUp ? delta.easting : way.right);
    way.reflectorUp = Negated(isNorthUp ? delta.northing : way.forward);
    return way;
}

bool IsPosLimitExceeded(const DifferencesT& delta, const SettingsT& settings)
{
    return settings.m_ePosCheck == YesNoT::Yes && delta.position > settings.m_dPosLimit;
}

bool IsHtLimitExceeded(const DifferencesT& delta, const SettingsT& settings)
{
    return settings.m_eHtCheck == YesNoT::Yes && delta.height && std::abs(*delta.height) > settings.m_dHtLimit;
}
} // namespace STO
