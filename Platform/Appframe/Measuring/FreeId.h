#pragma once

#include "Jobstore/PointQueries.h"

namespace ABL {
class IDIncC;

// Counts on to the first id that no point of the job has, or no line or area. False: there is none
bool CountToFreeId(IDIncC&, const ODM::DbDatabaseC* job, ODM::IdsOfT = ODM::IO_Points);
} // namespace ABL
