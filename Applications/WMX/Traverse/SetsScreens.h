#pragma once

#include "Applications/WMX/Traverse/Screens.h"

namespace TRA {
// The sets to a point of a stored station, with their residuals or spreads. CONT carries a new choice of the sets in
// use through the traverse.
ControllerPtrT MakeSetsScreen(TraverseModelC&, std::size_t station, const ResultRefT& point);

// Asks which foresights of the station at hand get how many further sets. With CONT the model's series has them.
// Null: no more are possible; the user has been told
ControllerPtrT MakeAddSetsScreen(TraverseModelC&);
} // namespace TRA
