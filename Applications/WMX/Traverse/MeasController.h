#pragma once

#include "Applications/WMX/Traverse/NewStation.h"
#include "Applications/WMX/Traverse/Screens.h"

namespace TRA {
// Measures the model's series to its end and stores the station; then it closes with CONT. The new station is null
// when the instrument is oriented already.
ControllerPtrT MakeMeasScreen(TraverseModelC&, std::unique_ptr<NewStationC>);
} // namespace TRA
