#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"

#include <set>

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Points of stations that were only taken for granted and never measured from: nobody knows where these are.
// The setup that is just being made doesn't count.
std::set<unsigned long> FindUnusedStations(ODM::DbDatabaseC*, const ODM::DbWMXInstrumentSetupRefC& inMaking = {});
} // namespace ABL
