#include "Common/Inverses/Inverse.h"

#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"
#include "Obsrecords/Position.h"

#include <cmath>
#include <numbers>

namespace COG {
InverseT MakeInverse(const MAT::InverseT& computed, const SDI::PositionC& from, const SDI::PositionC& to,
                     bool hasHeights)
{
    return {.hasPosition = true,
            .hasHeight = hasHeights,
            .isSamePlace = computed.code == MAT::RC_SAME,
            .bearing = computed.azimuth,
            .horizDist = computed.horizDist,
            .slopeDist = computed.slopeDist,
            .grade = std::numbers::pi / 2 - computed.zenith,
            .diffEasting = to.GetEast() - from.GetEast(),
            .diffNorthing = to.GetNorth() - from.GetNorth(),
            .diffHeight = computed.heightDiff};
}

StringC DetermineQuadrant(double bearing)
{
    using std::numbers::pi;
    if (!std::isfinite(bearing))
        return {};
    const double azimuth = MAT::AdjustAngle(bearing);
    return azimuth < pi / 2 ? L"NE" : azimuth < pi ? L"SE" : azimuth < 3 * pi / 2 ? L"SW" : L"NW";
}
} // namespace COG
