#pragma once

#include "Registry/Messages.h"

#include <functional>

namespace ABL {
// An application's change of a job, in one transaction that is committed when the change answers true. An error of the
// database undoes it, is shown as a warning with the number given, and gives false.
bool WriteToJob(const std::function<bool()>& change, unsigned long message = MSG::JobWarning.number);
} // namespace ABL
