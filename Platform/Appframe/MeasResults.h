#pragma once

#include "Jobstore/DbGenericResult.h"
#include "Jobstore/Fwd.h"
#include "Screenkit/Model.h"
#include "Toolbox/Text.h"

namespace ABL {
class AverageHelperC;
class MeasResultsC;
class TwoFaceMeasResultsAccessorC;
} // namespace ABL
namespace ODM {
class DbDatabaseC;
class DbTechnicalPointC;
} // namespace ODM

namespace ABL {
// Its model is a SurveyModelC
class MeasResultsC : public GUI::ModelHandlerC {
public:
    virtual bool Store();
    virtual bool Load(double timeStamp);

    // Stored last; null reference before
    virtual const ODM::DbTechnicalPointRefC& GetTechPointRef() const;

    virtual const ODM::DbPointResultRefC& GetPointResultRef() const;
    virtual void SetApplication(const ODM::DbApplicationRefC&);
    virtual const ODM::DbApplicationRefC& GetApplication() const;

    // 0: the time of storing
    virtual void SetTimeStamp(double mjd);
    virtual double GetTimeStamp() const;

    // Coordinate source of the points
    virtual void SetApplicationSource(long);
    virtual long GetApplicationSource() const;

    // "Point … stored" on the message line
    virtual bool IsStoreBusy() const;
    virtual void ShowPointStoreMessage();

    // Run RunValidations() before a store; off at first
    virtual void SetLockCheck(bool);

    void SetTimeStampCode(double mjd);
    void SetPointResultKind(long);

    // On at first
    void EnableUnknownBsPointCheck(bool);

    // 1: the point stays out of averages
    void ModifyAveragingStatus(unsigned long set, unsigned long clear);

    // False at first
    void SetPointAveragingAllowed(bool);
    bool IsPointAveragingAllowed() const;

    // 0 average, 1 absolute difference, 2 off
    long GetPointAveragingState() const;
    void SetPointAveragingState(long);

    // Since the last call
    bool HasPointAveragingStateChanged();

    // Owned here
    bool IsPointAveragingOutOfLimit() const;
    AverageHelperC* GetAverageHelper();

    // 0 failed: abort the transaction; 1 done; 2 done, ask no more questions
    static long AddPointToOpenLines(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job, bool showMessages);
    static long AddPointToOpenAreas(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job, bool showMessages);

protected:
    // True
    virtual bool RunValidations();

    // True
    virtual bool StoreMeasData(ODM::DbTechnicalPointC* point, bool noOutput);

    virtual void OnStoreFinished();
};

class AverageHelperC {
public:
    AverageHelperC();
    AverageHelperC(const StringC& pointId, ODM::DbDatabaseC* job);
    void SetPointId(const StringC&);
    void SetDatabase(ODM::DbDatabaseC*);

    // The average takes class source and codes from it
    void SetExampleRefTP(const ODM::DbTechnicalPointRefC&);

    // Differences and limits are taken against it
    void SetRefTP(const ODM::DbTechnicalPointRefC&);

    // Two measured points of this id or more
    bool EnoughPointsForAveraging();

    // Computes, stores nothing
    bool CalculateAverage(bool& exceeded);

    // Computes and writes, creates or removes the average point
    bool UpdateAverage();

    // False: all measurements of the id
    long GetNumOfPoints(bool usedOnly) const;

    // The job's: 0, 1, 2 as above
    long GetAverageMode() const;

    const ODM::DbTechnicalPointRefC& GetAveragePoint() const;
};

// "_DeltaHz", "_DeltaV", "_DeltaSlopeDist"
class TwoFaceMeasResultsAccessorC : public ODM::DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    void SetDeltaHz(double);
    void SetDeltaV(double);
    void SetDeltaSlopeDist(double);
    double GetDeltaHz() const;
    double GetDeltaV() const;
    double GetDeltaSlopeDist() const;
};
} // namespace ABL
