#pragma once

#include "Applications/WMX/Traverse/Screens.h"

// Both write to the memory card, and close with CONT only when all is there.
namespace TRA {
// The model's adjustment as a new job
ControllerPtrT MakeStoreScreen(TraverseModelC&);

// The report of the adjustment that was stored last, or of the one whose job is at hand
ControllerPtrT MakeReportScreen(TraverseModelC&);
} // namespace TRA
