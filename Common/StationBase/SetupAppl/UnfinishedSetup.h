#pragma once

#include "Toolbox/Text.h"

namespace WPI {
class InstrumentSetupC;
}

// A setup puts its station into force before its orientation. Should the power fail in between, the instrument must not
// start with half of each.
namespace WBL {
void NoteUnfinishedSetup(const WPI::InstrumentSetupC& former, const StringC& station);

// It was finished or given up
void ForgetUnfinishedSetup();

// At the start: the former setup comes back when one was noted
void UndoUnfinishedSetup();

// Before the first measurement after that: the user hears of it, and may set up again
void TellInterruptedSetup();
} // namespace WBL
