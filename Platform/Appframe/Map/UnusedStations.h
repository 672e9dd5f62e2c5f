#pragma once

#include <set>

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Points of setups that were only taken for granted and never measured from: nobody knows where these stations are.
std::set<unsigned long> FindUnusedStations(ODM::DbDatabaseC*);
} // namespace ABL
