#pragma once

#include "Applications/WMX/Stakeout/Settings.h"
#include "Obsrecords/Position.h"

#include <optional>

// From what is measured to what is to be staked. Metres and radians; a value that cannot be computed is empty.
namespace STO {
using ValueC = std::optional<double>;

// Where the telescope points, and what it has measured there
struct SightingT {
    SDI::PositionC station;

    // In face I
    ValueC azimuth{};

    // Without coordinates until there is a distance
    SDI::PositionC position{};
};

// Stake point minus measured point
struct DifferencesT {
    // The turn to the right, and the distance to add
    ValueC hz{}, dist{};

    // To the right and forward, along the line of sight
    ValueC cross{}, length{};

    // The same along the line from the station to the stake point
    ValueC crossTarget{}, lengthTarget{};

    ValueC northing{}, easting{}, height{};

    // How far there is to go in plan, and in which direction from the line of sight
    ValueC position{}, movingDirection{};

    // The bearing that is forward for the orientation
    ValueC oriAngle{};
};

// The stake point is in the local grid, and may have only a place or only a height.
DifferencesT CalcDifferences(const SightingT&, const SDI::PositionC& stake, OrientationT, ValueC referenceBearing = {});

// What the one at the reflector is told, as the orientation sees it
struct GuidanceT {
    // Then `right` is an angle.
    bool isPolar = false;
    ValueC forward{}, right{}, up{};

    // The reflector from the stake point, for the graphic: in the view from the station, or with north up
    ValueC reflectorRight{}, reflectorUp{};
};
GuidanceT GetGuidance(const DifferencesT&, const SettingsT&);

// Each: false while its check is off, and without the difference
bool IsPosLimitExceeded(const DifferencesT&, const SettingsT&);
bool IsHtLimitExceeded(const DifferencesT&, const SettingsT&);
} // namespace STO
