#pragma once

#include "Jobstore/Fwd.h"

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Abstract point, its points, codes; existing id in the destination: its points are added to
struct CopyPointHelperC {
    static bool CopyPointToDestinationDb(const ODM::DbTechnicalPointRefC& source, ODM::DbDatabaseC* destination,
                                         ODM::DbTechnicalPointRefC& copy, unsigned long& pointsCopied);

    // The codes of one id for that of the point, in the caller's transaction
    static void CopyCodes(const ODM::DbAbstractPointRefC& source, const ODM::DbTechnicalPointRefC& copy,
                          ODM::DbDatabaseC* destination);

    // The same code in the other job, made with its attributes when it is missing; in the caller's transaction
    static ODM::DbCodeDescriptorRefC CopyCodeDescriptor(const ODM::DbCodeDescriptorRefC&,
                                                        ODM::DbDatabaseC* destination);
};
} // namespace ABL
