#pragma once

#include "Appframe/Measuring/AverageHelper.h"
#include "Appframe/Measuring/PointAveraging.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Model.h"
#include "Toolbox/Text.h"

#include <functional>
#include <memory>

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

    virtual bool IsStoreBusy() const;

    // "Point … stored" on the message line, after Store; also how far it lies from the control point of its id
    virtual void ShowPointStoreMessage();

    // Run RunValidations() before a store; off at first
    virtual void SetLockCheck(bool);

    void SetTimeStampCode(double mjd);

    // Off: the application keeps results of its own kind, and its points get none. On at first
    void EnablePointResults(bool on) { m_bPointResults = on; }

    // Off: the points get no code, and the model keeps its own. On at first
    void EnablePointCodes(bool on) { m_bPointCodes = on; }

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

    // 0 failed: abort the transaction; 1 done. Who is a corner already stays that; a line's first one closes it if it
    // may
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
    bool m_bPointCodes = true;
    bool m_bUnknownBsPointCheck = true;
    bool m_bAveragingAllowed = false;
    PointAveragingC m_oAveraging;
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
