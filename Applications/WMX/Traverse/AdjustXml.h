#pragma once

#include "Applications/WMX/Traverse/Job.h"

namespace TRA {
// The report of a stored adjustment, in the user's units: XML in ISO 8859-1. Runs inside Read.
std::string MakeReport(const TraverseT&);
} // namespace TRA
