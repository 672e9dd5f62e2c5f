#pragma once

#include "Toolbox/Text.h"

namespace MAT {
struct InverseT;
}
namespace SDI {
class PositionC;
}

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

// From what was computed between two positions in the local grid. Their heights count when they can be compared.
InverseT MakeInverse(const MAT::InverseT&, const SDI::PositionC& from, const SDI::PositionC& to, bool hasHeights);

// "NE", "SE", "SW" or "NW"; empty for what is no number
StringC DetermineQuadrant(double bearing);
} // namespace COG
