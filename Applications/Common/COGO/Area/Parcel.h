#pragma once

#include "Applications/Common/COGO/Geometry/Boundary.h"
#include "Applications/Common/COGO/Shell/Model.h"

namespace COG {
// An area of the job, read for its division
struct ParcelT {
    ODM::DbFeatureRefC feature;
    StringC id{};

    // Its corners, and one more for each arc
    unsigned long points = 0;

    // The points of the job that its edges begin in; null where there is none
    std::vector<PointRefT> corners{};

    // False: it cannot be brought into the local grid, and the rest is missing
    bool isInGrid = false;
    double area = NAN;
    double perimeter = NAN;

    // The outer one, which follows curves to a hundredth of a millimetre
    BoundaryT boundary{};
    bool hasHoles = false;
};

// Without points for a null reference and after an error of the job
ParcelT ReadParcel(const ODM::DbFeatureRefC&);

// As it is now; without points when it has been deleted
ParcelT ReadAgain(const ParcelT&);

// An area without points in the measurement job. Null: the job refuses, and the user has been told.
ODM::DbFeatureRefC CreateNewFeatureArea(const StringC& id);
} // namespace COG
