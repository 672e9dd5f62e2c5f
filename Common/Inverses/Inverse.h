#pragma once

#include "Toolbox/Text.h"

namespace COG {
// From one point to another, in metres and radians
struct InverseT {
    bool hasPosition = false;
    bool hasHeight = false;

    // One above the other: there is no bearing
    bool isSamePlace = false;

    double bearing = 0;
    double horizDist = 0;
    double slopeDist = 0;

    // Angle of slope, positive upwards
    double grade = 0;

    double diffEasting = 0;
    double diffNorthing = 0;
    double diffHeight = 0;

    bool HasBearing() const { return hasPosition && !isSamePlace; }
    bool HasSlope() const { return hasPosition && hasHeight; }
};

// "NE", "SE", "SW" or "NW"; empty for what is no number
StringC DetermineQuadrant(double bearing);
} // namespace COG
