#pragma once

#include "NimboCore/Remote/Dispatcher.h"

namespace COM {
// What an outside computer can ask for, by number; null when there is no such procedure.
ProcedureT FindProcedure(std::uint16_t unNumber);
} // namespace COM
