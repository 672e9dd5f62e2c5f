#pragma once

#include "Applications/Common/COGO/Shell/Model.h"
#include "Jobstore/DbCode.h"

// The codes that a point takes along, also into another job. Both functions work in the caller's transaction.
namespace COG {
struct PointCodeT {
    ODM::DbCodeDescriptorRefC descriptor;

    // In the order of its attributes; none: the point has no value there
    std::vector<std::optional<ODM::DbVariantC>> values;
};

std::vector<PointCodeT> ReadPointCodes(const PointRefT&);

// A code that the job lacks is made there. One that means something else there ends the copying, and one whose
// attributes do not take the values is left out.
void CopyPointCodes(const std::vector<PointCodeT>&, const PointRefT& to, ODM::DbDatabaseC& job);
} // namespace COG
