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

// The open lines and areas that a point could join: it is no corner of theirs, or the first one of a line
struct JoinableT {
    StringC names;
    bool isClosed = false; // nothing but a line that ends at its first point
};
JoinableT GetJoinable(const ODM::DbAbstractPointRefC&, ODM::DbDatabaseC* job);
} // namespace ABL
