#pragma once

#include "Applications/WMX/Traverse/Screens.h"

namespace TRA {
// Has the first station set up by the station setup, and takes the backsight over from it; of several targets the user
// chooses. With CONT that measurement is the first of the model's series.
ControllerPtrT MakeFirstBacksightScreen(TraverseModelC&);
} // namespace TRA
