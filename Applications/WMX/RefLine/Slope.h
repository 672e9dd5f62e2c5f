#pragma once

#include "Applications/WMX/RefLine/Reference.h"

namespace REF {
// On which side of its hinge a slope lies, and whether it falls or rises from there
enum class SlopeTypeT : short { LeftDown = 0, RightDown = 1, LeftUp = 2, RightUp = 3 };

// A plane beside the reference; it goes on beyond its hinge.
struct SlopeT {
    bool isUsed = false;
    SlopeTypeT type = SlopeTypeT::LeftDown;

    // From the horizon
    double grade = std::numbers::pi / 4;

    // To the right of the reference, and above it
    double hingeOffset = 0;
    double hingeHeight = 0;

    // Of the reference
    bool IsOnItsSide(ValueC offset) const;
};

struct SlopeValuesT {
    // From the hinge to the point
    ValueC offset{}, height{}, distance{};

    // Of that way; positive when it falls or rises as the slope does
    ValueC grade{};

    // The slope minus the point: positive is fill
    ValueC cutFill{};

    ValueC distanceToReference{};
};

// Of a point to the right of the reference and above it; all empty for a slope that is not used
SlopeValuesT CalcSlopeValues(const SlopeT&, ValueC offset, ValueC height);
} // namespace REF
