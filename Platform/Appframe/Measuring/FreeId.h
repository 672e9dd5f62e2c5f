#pragma once

#include "Jobstore/PointQueries.h"

#include <functional>

// What can be done with an id alone
namespace ABL {
class IDIncC;
using ODM::MAX_POINT_ID;

// With the affix before or behind it. One that gets too long loses its beginning, and the blanks that then lead.
StringC AddAffix(StringC id, const StringC& affix, bool isPrefix);

// The id with _1 behind it, or with the first higher number that is not taken. One that gets too long loses its end.
StringC MakeFreeId(const StringC& id, const std::function<bool(const StringC&)>& isTaken, unsigned long from = 1);

// Counts on to the first id that no point of the job has, or no line or area. False: there is none
bool CountToFreeId(IDIncC&, const ODM::DbDatabaseC* job, ODM::IdsOfT = ODM::IO_Points);
} // namespace ABL
