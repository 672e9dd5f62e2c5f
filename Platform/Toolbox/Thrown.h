#pragma once

#include <string>

// What a handler or task has thrown, and nobody has caught: the next one runs all the same.
namespace UTL {
// Within a catch block: it is logged, also on standard error, and kept for TakeThrown.
void ReportThrown();

// What was reported first since this was asked last; empty: nothing
std::string TakeThrown();
} // namespace UTL
