#pragma once

#include "Jobstore/DbPoint.h"

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// The mean that the job holds of an id's places, or of its pegs; null: none. Inside a transaction
ODM::DbTechnicalPointRefC FindAverage(const StringC& pointId, bool pegs, ODM::DbDatabaseC* job);

// The one that a measured point belongs to
ODM::DbTechnicalPointRefC FindAverage(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job);
} // namespace ABL
