#pragma once

#include "Common/Inverses/Inverse.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbRecord.h"

#include <vector>

// The inverses of a job, which coordinate geometry and the alignment editor both write and offer again. They
// hang under application records of the number CMD::CogoInverse.
namespace COG {
struct DbCogoInverseApplSettingsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CogoInverseApplSettings"; }

    AsciiT PlanificationMode{this, "_PlanificatMode"};
    LengthT HeightReduction{this, "_HeightRed"};
    TextT Task{this, "_Task"};
};

// Holds only the values that are valid.
struct DbCogoInversePointResultAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CogoInversePointResult"; }

    PointT Point1{this, "_Point1"};
    AzimuthT Bearing{this, "_Bearing"};
    TextT Quadrant{this, "_Quadrant"};
    LengthT HorizDist{this, "_HorizDist"};
    LengthT SlopeDist{this, "_SlopeDist"};
    AngleT Grade{this, "_Grade", ODM::ShownAsT::Grade}; // angle of slope, 0 … 2π
    LengthT DiffHeight{this, "_DiffHeight"};
    LengthT DiffEasting{this, "_DiffEasting"};
    LengthT DiffNorthing{this, "_DiffNorthing"};
    TimeT CreationTime{this, "_CreationTime"};
};

// Fills a new point result, in the caller's transaction. From may be null.
void WriteInverse(ODM::DbPointResultC& result, const InverseT&, const ODM::DbTechnicalPointRefC& from);

struct LastInverseEntryT {
    ODM::DbPointResultRefC result;
    StringC fromId;
    StringC toId;
    InverseT inverse;
    double creationTime = 0;
};

// The newest first, without those to a deleted point or between points that have moved since. After an error of the
// job: what was read until then.
std::vector<LastInverseEntryT> ReadLastInverses(ODM::DbDatabaseC* job);
} // namespace COG
