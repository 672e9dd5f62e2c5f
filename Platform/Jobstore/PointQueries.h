#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"

namespace SDI {
class PositionC;
}

// What lists and maps of many points need without a record for each; inside a transaction
namespace ODM {
using PointFilterT = DbFilterT<DbTechnicalPointC>;

// The positions without their quality, in any order. It ends early when false is answered.
void ReadPositions(const DbDatabaseC&, const PointFilterT&,
                   const std::function<bool(unsigned long id, const SDI::PositionC&)>& take);

// Of the points that pass, the next one after that record, or the last one before it. From 0: the first or the last of
// all. 0: there is none
unsigned long FindNeighbour(const DbDatabaseC&, const PointFilterT&, const DbSortCriterionT<DbTechnicalPointC>&,
                            unsigned long from, bool isForward);
} // namespace ODM
