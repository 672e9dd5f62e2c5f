#pragma once

#include "Jobstore/Fwd.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Projection.h"
#include "Unitswap/Transformation.h"

namespace ABL {
class PointAddingLockC;
class TransferC;
struct CompactHelperC;
struct OdmCvtAssignmentC;
} // namespace ABL
namespace ODM {
class DbDatabaseC;
class DbProjectionC;
class DbTransformationC;
class DbTransformationSetC;
} // namespace ODM

namespace ABL {
// Drop code and transformation records that nothing refers to any more
struct CompactHelperC {
    static void CompactCodeLists();
    static void CompactGlobalTrafoSet();
};

// RAII: while one lives, stored points do not join open lines and areas
class PointAddingLockC {
public:
    PointAddingLockC() { ++s_iCount; }
    ~PointAddingLockC() { --s_iCount; }
    PointAddingLockC(const PointAddingLockC&) = delete;
    PointAddingLockC& operator=(const PointAddingLockC&) = delete;
    static bool IsLocked() { return s_iCount > 0; }

private:
    static int s_iCount;
};

// Copies records between two databases, each in its own transaction
class TransferC {
public:
    TransferC(ODM::DbDatabaseC* from, ODM::DbDatabaseC* to, bool showMessages);

    // With all its parts. End any open transaction before. False: nothing was copied, or it cannot come into force
    bool TransferTransformationSet(bool replaceSameName, bool makeActive, const ODM::DbTransformationSetRefC&);

private:
    ODM::DbDatabaseC* m_poFrom;
    ODM::DbDatabaseC* m_poTo;
    bool m_bShowMessages;
};

// job-database records to conversion objects
struct OdmCvtAssignmentC {
    static CVT::ProjectionC OdmProjection2CvtProjection(const ODM::DbProjectionC&);

    // With its point pairs
    static CVT::TransformationC OdmTransformation2CvtTransformation(const ODM::DbTransformationC&);

    // With the geoid and CSCS files where they lie on this instrument. Inside a transaction
    static CVT::TransformationSetC OdmTrfSet2CvtTrsSet(const ODM::DbTransformationSetC&);
};
} // namespace ABL
