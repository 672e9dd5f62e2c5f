#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

namespace ODM {
// Whoever keeps a line, area, plane, layer or terrain model asks here for it again, by its record and the name that it
// had: a road that is converted again is made of new records, and after a card has come back with another file the kept
// one is gone. The record while it has that name, else the one of that name, else the record, which was renamed. Null:
// it is gone. Inside a transaction
DbFeatureRefC FindAgain(const DbDatabaseC*, const DbFeatureRefC& kept, const StringC& name,
                        const DbFilterT<DbFeatureC>& kind);
} // namespace ODM
