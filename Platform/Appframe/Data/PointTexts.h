#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

namespace ABL {
// "CTRL", "MEAS", …
StringC GetClassText(long coordinateClass);

// "MEAS 28.12.26 14:30:05": tells the records of an id apart; inside a transaction
StringC GetRecordText(const ODM::DbTechnicalPointRefC&);

// What lists show of a point; inside a transaction
StringC GetCodeText(const ODM::DbTechnicalPointRefC&);
StringC GetQualityText(const ODM::DbTechnicalPointRefC&);

// A setup stands on the point's coordinates, or turned on them; inside a transaction
bool IsUsedBySetup(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job);

// Every setup that has used the place of this id can follow, or the user agrees that it will keep the former one
bool MayMovePoint(const StringC& pointId, ODM::DbDatabaseC* job);

} // namespace ABL
