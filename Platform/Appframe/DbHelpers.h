#pragma once

#include "Jobstore/Fwd.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Projection.h"
#include "Unitswap/Transformation.h"

namespace ABL {
class PointAddingLockC;
class TransferC;
struct CompactHelperC;
struct CopyPointHelperC;
struct OdmCvtAssignmentC;
} // namespace ABL
namespace ODM {
class DbDatabaseC;
class DbProjectionC;
class DbTransformationC;
class DbTransformationSetC;
} // namespace ODM

namespace ABL {
// Abstract point, its points, codes; existing id in the destination: its points are added to
struct CopyPointHelperC {
    static bool CopyPointToDestinationDb(const ODM::DbTechnicalPointRefC& source, ODM::DbDatabaseC* destination,
                                         ODM::DbTechnicalPointRefC& copy, unsigned long& pointsCopied);
};

// Drop code and transformation records that nothing refers to any more
struct CompactHelperC {
    static void CompactCodeLists();
    static void CompactGlobalTrafoSet();
};

// RAII: while one lives, stored points do not join open lines and areas
class PointAddingLockC {
public:
    PointAddingLockC();
    ~PointAddingLockC();
    static bool IsLocked();
};

// Copies records between two databases, each in its own transaction
class TransferC {
public:
    TransferC(ODM::DbDatabaseC* from, ODM::DbDatabaseC* to, bool showMessages);
    bool TransferTransformationSet(bool replaceSameName, bool makeActive, const ODM::DbTransformationSetRefC&);
};

// job-database records to conversion objects
struct OdmCvtAssignmentC {
    static CVT::ProjectionC OdmProjection2CvtProjection(const ODM::DbProjectionC&);

    // With its point pairs
    static CVT::TransformationC OdmTransformation2CvtTransformation(const ODM::DbTransformationC&);

    static CVT::TransformationSetC OdmTrfSet2CvtTrsSet(const ODM::DbTransformationSetC&);
};
} // namespace ABL
