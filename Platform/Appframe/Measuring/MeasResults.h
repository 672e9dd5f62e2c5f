#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Measuring/PointAveraging.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Model.h"
#include "Toolbox/Text.h"

#include <functional>
#include <memory>
#include <vector>

namespace ODM {
class DbDatabaseC;
class DbTechnicalPointC;
} // namespace ODM

namespace ABL {
class SurveyModelC;

// Stores the point of a survey model in the measurement job. Its model is a SurveyModelC
class MeasResultsC : public GUI::ModelHandlerC {
public:
    MeasResultsC();
    ~MeasResultsC() override;
    bool SetModel(GUI::ModelC*) override;

    // The point with all that belongs to it, or nothing; the model's results go with it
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

    // Off: the application keeps results of its own kind, and its points get none. On at first
    void EnablePointResults(bool on) { m_bPointResults = on; }

    // Writes what is to be stored with a point or not at all: in its transaction, before the point
    void SetFurtherRecords(std::function<void(ODM::DbDatabaseC&)> write) { m_fnFurtherRecords = std::move(write); }

    // On at first
    void EnableUnknownBsPointCheck(bool);

    // 1: the point stays out of averages
    void ModifyAveragingStatus(unsigned long set, unsigned long clear);

    // False at first
    void SetPointAveragingAllowed(bool);
    bool IsPointAveragingAllowed() const;

    // Of the point stored last
    PointAveragingC& GetAveraging() { return m_oAveraging; }

    // The title of a measuring screen: it names the lines and areas that the next point joins
    StringC AddOpenNames(const StringC& title) const;

    // Of a point that the job has already: whether its code is replaced, and whether open lines go on through it. A
    // measuring screen asks before it stores; unasked the point keeps its code and joins nothing
    void AskAboutKnownPoint();

    // 0 failed: abort the transaction; 1 done. Who is a corner already stays that; a line's first one closes it if it may
    static long AddPointToOpenLines(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job, bool mayClose);
    static long AddPointToOpenAreas(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job, bool mayClose);

protected:
    // True
    virtual bool RunValidations();

    // True
    virtual bool StoreMeasData(ODM::DbTechnicalPointC* point, bool noOutput);

    virtual void OnStoreFinished();

private:
    SDI::PositionC GetPosition(const SurveyModelC& model) const;
    bool JoinsLines() const;
    bool StoreRecords(ODM::DbDatabaseC& job, SurveyModelC& model, double now);
    void StoreCode(const SurveyModelC& model) const;
    void StoreAnnotations(const SurveyModelC& model) const;
    void StorePointResult(ODM::DbDatabaseC& job, const SurveyModelC& model, double now);
    void AddToOpenFeatures(ODM::DbDatabaseC& job, const SurveyModelC& model) const;

    ODM::DbApplicationRefC m_oApplication;
    ODM::DbTechnicalPointRefC m_oPoint;
    ODM::DbPointResultRefC m_oPointResult;
    std::function<void(ODM::DbDatabaseC&)> m_fnFurtherRecords;
    double m_dTimeStamp = 0;
    double m_dTimeStampCode = 0;
    long m_lSource = 0;
    unsigned long m_ulAveragingStatus = 0;
    bool m_bBusy = false;
    bool m_bLockCheck = false;
    bool m_bPointResults = true;
    bool m_bUnknownBsPointCheck = true;
    bool m_bAveragingAllowed = false;
    PointAveragingC m_oAveraging;
};

// Several measurements of one point id and their mean, which is there while the job averages. Pegs have their own: they
// never move the point that they were set out from.
class AverageHelperC {
public:
    AverageHelperC();
    AverageHelperC(const StringC& pointId, ODM::DbDatabaseC* job, bool pegs = false);

    // Those that this point belongs to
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
