#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"

#include <vector>

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// What is proposed for new work: the newest first, each id once, no idle station (StationsC). In a job that has fewer,
// the last one is repeated; in an empty one they are null. Without a job: the measurement job
std::vector<ODM::DbTechnicalPointRefC> GetNewestPoints(std::size_t count, ODM::DbDatabaseC* job = nullptr);
} // namespace ABL
