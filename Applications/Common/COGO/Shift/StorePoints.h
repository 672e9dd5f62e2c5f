#pragma once

#include "Applications/Common/COGO/Shift/PointCodes.h"
#include "Applications/Common/COGO/Shift/ShiftModel.h"

namespace COG {
// With all that it takes over from its source, so that storing one point cannot change another
struct TransformedPointT {
    StringC id;
    PositionC position;
    unsigned long status = 0;
    unsigned long averagingStatus = 0;
    std::vector<PointCodeT> codes;
};

// The point list after its transformation
struct TransformedT {
    TransformationT transformation;

    // None: the user has entered the transformation
    std::optional<PPR::PairsT> pairs{};

    // An average is there as its measurements, each of them once.
    std::vector<TransformedPointT> points{};

    // Rows of the list that were transformed, and points that could not be
    long listed = 0;
    long failed = 0;
};

// Fills in the points. False: the job cannot be read, and the user has been told.
bool ProcessPointList(TransformedT&, const PointListC&, ResidualDistributionKindT);

struct StoredPointsT {
    std::vector<PointRefT> created;
    long skipped = 0;
};

// Asks about ids that the job has and points that would be replaced, then stores all with their record in one
// transaction, and writes the log. None: nothing was stored, and the user has been told.
std::optional<StoredPointsT> StorePoints(const TransformedT&, ShiftRotateScaleModelC&, ODM::DbDatabaseC& job);
} // namespace COG
