#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

namespace ODM {
class DbDatabaseC;
}

// Lines and areas that are open for points; all inside a transaction
namespace ABL {
// The point had a place before this position was stored, null: before the next one. Then it joins open lines only when
// the user says so: it may be a check.
bool IsMeasuredAgain(const ODM::DbAbstractPointRefC&, const ODM::DbTechnicalPointRefC& stored);

// Names of the open lines and areas that could go on through it; it is no corner of theirs, or may close them
StringC GetOpenWithout(const ODM::DbAbstractPointRefC&, ODM::DbDatabaseC* job);
} // namespace ABL
