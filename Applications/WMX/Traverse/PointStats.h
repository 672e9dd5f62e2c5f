#pragma once

#include "Applications/WMX/Traverse/Screens.h"

namespace TRA {
// The user wants further sets at the station.
inline constexpr long EC_AddSets = 10;

// The statistics of a stored station, where its heights, sets and points are edited and the traverse is closed.
// Without review it is the station at hand: sets can be added, and ESC asks whether to discard it.
ControllerPtrT MakePointStatsScreen(TraverseModelC&, std::size_t station, bool isReview);
} // namespace TRA
