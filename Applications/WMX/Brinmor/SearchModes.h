#pragma once

#include "Common/MessageLink/SearchWindow.h"

#include <cstdint>
#include <optional>

namespace BMR {
// Where the rover has its prism searched; other values are refused.
enum class SearchModeT : std::uint8_t {
    AroundSight = 8,
    WorkingArea = 9,
    FullTurn = 11,
    FullTurnRight = 12,
    FullTurnLeft = 13,
    NextPrism = 14
};
bool IsKnown(SearchModeT);
bool IsFullTurn(SearchModeT);

// Whether the shorter way from one reading to the other is a turn to the right
bool IsToTheRight(double fromHz, double toHz);

// For the telescope's direction. A full turn begins there, the way that the mode or `toTheRight` says; the config has
// the working area. Not of NextPrism
MLK::WindowT GetSearchWindow(SearchModeT, MLK::DirectionT telescope, const WPI::PrismSearchConfigC&,
                             std::optional<bool> toTheRight);
} // namespace BMR
