#pragma once

#include "Toolbox/Text.h"

namespace WPI {
class InstrumentSetupC;
}

// A setup puts its station into force before its orientation. Should the power fail in between, the instrument must not
// start with half of each.
namespace WBL {
void NoteUnfinishedSetup(const WPI::InstrumentSetupC& former, const StringC& station);

// A setup is in force; also one that was interrupted before needs no word any more.
void ForgetUnfinishedSetup();

// The user has given it up, and the former setup is back. What was interrupted before is still to be told.
void GiveUpUnfinishedSetup();

// At the start: the former setup comes back when one was noted
void UndoUnfinishedSetup();

// Before the first measurement after that: the user hears of it, and may set up again
void TellInterruptedSetup();
} // namespace WBL
