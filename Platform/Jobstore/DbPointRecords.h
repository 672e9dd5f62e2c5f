#pragma once

#include <vector>

namespace ODM {
class DbGenericResultC;
class DbPointResultC;

// All records of a point result, whatever their names; they last as long as the transaction.
std::vector<DbGenericResultC*> GetRecordsOf(const DbPointResultC&);
} // namespace ODM
