#pragma once

#include "Applications/WMX/Traverse/Screens.h"

namespace TRA {
// The misclosures of the closed traverse. When it has just been closed on its start, the user is first asked whether
// the start's backsight closes the angle.
ControllerPtrT MakeResultsScreen(TraverseModelC&, bool isJustClosed);

// The trial has become the closing of the traverse.
inline constexpr long EC_Closed = 1000;

// The misclosure that a foresight of a station would have on a known point of the user's choice
ControllerPtrT MakeTrialScreen(TraverseModelC&, std::size_t station, const ResultRefT& foresight, bool mayClose);

// Asks for the known direction from the closing point. With CONT the model's station has it.
ControllerPtrT MakeCloseAngleScreen(TraverseModelC&);
} // namespace TRA
