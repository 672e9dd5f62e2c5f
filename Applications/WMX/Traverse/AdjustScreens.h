#pragma once

#include "Applications/WMX/Traverse/Screens.h"

namespace TRA {
// Chooses the methods and adjusts the closed traverse; then shows the details.
ControllerPtrT MakeAdjustParamScreen(TraverseModelC&);

// The model's adjustment, just computed or read from its job: misclosures, points, methods. Leads to storing it and to
// its report.
ControllerPtrT MakeAdjustDetailsScreen(TraverseModelC&);
} // namespace TRA
