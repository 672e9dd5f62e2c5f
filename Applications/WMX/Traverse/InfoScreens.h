#pragma once

#include "Applications/WMX/Traverse/Screens.h"

namespace TRA {
// Chooses the traverse, from a list with NEW, EDIT and DATA, and leads to its stations and results. With CONT the
// model has the traverse that is to be measured.
ControllerPtrT MakeInfoScreen(TraverseModelC&);

// The stations of the traverse. EDIT reviews one; DEL, where allowed, deletes the last.
ControllerPtrT MakeDataScreen(TraverseModelC&, bool deleteAllowed);
} // namespace TRA
