#pragma once

#include "Applications/WMX/VeltrakRail/FixPoints.h"
#include "Screenkit/Controls/ComboLine.h"

namespace VKR {
// A line that chooses among the job's fix points; its list also adds, edits and deletes them. `chosen` holds the unique
// id, 0 for none. `take` runs when the user has chosen, or has changed the chosen one; none is the centreline itself.
// The line names no fix point any more as soon as that one is not in force when it is loaded.
std::unique_ptr<GUI::ComboLineCtrlC> MakeFixPointLine(ODM::DbDatabaseC&, unsigned long& chosen,
                                                      std::function<void(const FixPointT&)> take,
                                                      std::function<bool(const FixPointT&)> isInForce);
} // namespace VKR
