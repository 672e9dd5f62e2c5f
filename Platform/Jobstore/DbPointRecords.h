#pragma once

#include "Jobstore/Fwd.h"

#include <vector>

namespace ODM {
// What all applications have found out about a point, oldest first
std::vector<DbPointResultRefC> GetResultsOf(const DbTechnicalPointC&);

// All records of a point result or a run, whatever their names; they last as long as the transaction.
std::vector<DbGenericResultC*> GetRecordsOf(const DbPointResultC&);
std::vector<DbGenericResultC*> GetRecordsOf(const DbApplicationC&);
} // namespace ODM
