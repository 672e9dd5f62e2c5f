#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Measuring/PointAveraging.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Toolbox/Text.h"

#include <vector>

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Of one or several places in one reference system
SDI::PositionC GetMean(const std::vector<SDI::PositionC>&);

// Several measurements of one point id and their mean, which is there while the job averages. Pegs have their own: they
// never move the point that they were set out from.
class AverageHelperC {
public:
    AverageHelperC();
    AverageHelperC(const StringC& pointId, ODM::DbDatabaseC* job, bool pegs = false);

    // The measurements that this point belongs to: those of its id, or its pegs
    AverageHelperC(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job);

    // Brings the means up to date, of one id or of all, in the caller's transaction; throws DbErrorC
    static void WriteAverages(const StringC& pointId, ODM::DbDatabaseC* job);
    static void WriteAverages(ODM::DbDatabaseC* job);
    void SetPointId(const StringC&);
    void SetDatabase(ODM::DbDatabaseC*);

    // The average takes class source and codes from it
    void SetExampleRefTP(const ODM::DbTechnicalPointRefC&);

    // Differences and limits are taken against it
    void SetRefTP(const ODM::DbTechnicalPointRefC&);

    // Two measured points of this id or more
    bool EnoughPointsForAveraging();

    // Computes, stores nothing. Exceeded: a measurement differs by more than the job allows
    bool CalculateAverage(bool& exceeded);

    // Computes and writes, creates or removes the average point
    bool UpdateAverage();

    // The same in the caller's transaction; throws DbErrorC
    void WriteAverage();

    // False: all measurements of the id
    long GetNumOfPoints(bool usedOnly) const;

    // Of those in use, when they were computed last: not the ones in another reference system
    long GetNumOfCompared() const { return m_lCompared; }

    // The job's
    AveragingT GetAverageMode() const;

    const ODM::DbTechnicalPointRefC& GetAveragePoint() const;

    // The measurements; inside a transaction
    using PointsT = std::vector<ODM::DbTechnicalPointRefC>;
    PointsT FindMeasured(bool usedOnly) const;

private:
    PointsT Find(ODM::CoordClassMaskT classes) const;
    bool Calculate(const PointsT& used, bool& exceeded);
    void Write();
    ODM::DbDatabaseC* GetJob() const;

    StringC m_strPointId;
    JobPtrC m_poJob;
    bool m_bPegs = false;
    ODM::DbTechnicalPointRefC m_oExample;
    ODM::DbTechnicalPointRefC m_oReference;
    ODM::DbTechnicalPointRefC m_oAveragePoint;
    SDI::PositionC m_oMean;
    long m_lCompared = 0;
};
} // namespace ABL
