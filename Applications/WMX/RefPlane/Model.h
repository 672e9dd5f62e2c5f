#pragma once

#include "Appframe/Jobs/JobHelper.h"
#include "Applications/WMX/RefPlane/Config.h"
#include "Applications/WMX/RefPlane/Definition.h"
#include "Common/StationBase/MeasCtrl/ApplicationRun.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"

namespace REP {
enum class TaskT { Measure = 0, Scan = 1 };
enum class PlaneDefKindT { New = 0, FromJob = 1 };

// Of the application's archives. The settings have key 0; the last three are forgotten when the instrument goes off.
enum ArchiveKeyT : unsigned long {
    KEY_Choice = 1,
    KEY_Scan = 2,
    KEY_SurveyPage = 3,
    KEY_EditorPage = 4,
    KEY_PlaneView = 5
};

// What was chosen last
struct ChoiceT {
    TaskT task = TaskT::Measure;
    PlaneDefKindT planeDef = PlaneDefKindT::FromJob;
    StringC planeName;
};

// How the next scan begins
struct ScanParamsT {
    double spacingX = 0.5;
    double spacingZ = 0.5;
    StringC startId = L"Scan0001";
    unsigned long idIncrement = 1;

    ABL::IDIncC GetIds() const;
};

// Where a point lies, and how far from the plane
struct OffsetsT {
    VecT grid;
    VecT inPlane;
    double distance = 0;
    std::optional<double> heightDiff;
};

// What the screens share: job, settings, the plane in use and the measurement.
class RefPlaneModelC : public WBL::SurveyModelC {
public:
    // Takes the measurement job and the configuration set that are in force. False: there is no job; the user was told
    bool Open();
    void Close();
    ODM::DbDatabaseC& GetJob() const { return *m_oJob.GetDatabase(); }
    ConfigModelC& GetSettings() const { return *m_poSettings; }

    // Both are kept in the configuration set; the start id holds for this job only.
    const ChoiceT& GetChoice() const { return m_oChoice; }
    void SetChoice(const ChoiceT&);
    const ScanParamsT& GetScanParams() const { return m_oScan; }
    void SetScanParams(const ScanParamsT&);

    // It becomes the plane chosen last. False: its points give no plane
    bool LoadPlane(const ODM::DbFeatureRefC&);

    // The one of LoadPlane, by its name when its record is another by now. Null: it has been deleted. None: the job
    // cannot be read, as another card is in
    std::optional<ODM::DbFeatureRefC> FindPlaneAgain() const;

    // After LoadPlane; with its offset
    const REP_PlaneC& GetPlane() const { return m_oPlane.value(); }
    const PlaneDefinitionT& GetDefinition() const { return m_oDefinition; }

    std::optional<OffsetsT> CalcOffsets(const std::optional<VecT>& place) const;
    std::optional<OffsetsT> CalcMeasResults() const { return CalcOffsets(Conv2LocalGridOrthoHt(GetPosition())); }

    // Where the line of sight of that measurement meets the plane, from the station in force
    std::optional<VecT> Intersect(const WPI::MeasDataC&) const;

    // Task, station, plane and its points, into the record of a task. Inside a transaction
    void CreateDbApplSettings(ODM::DbApplicationC&) const;

private:
    StringC GetJobName() const;
    void LoadChoice();
    void LoadScanParams();
    void WriteDefPoints(ODM::DbApplicationC&) const;

    const UTL::RefPtrC<ConfigModelC> m_poSettings = UTL::MakeRef<ConfigModelC>();
    ABL::JobHelperC m_oJob;
    ChoiceT m_oChoice;
    ScanParamsT m_oScan;
    PlaneDefinitionT m_oDefinition;
    FitT m_oFit;
    std::optional<REP_PlaneC> m_oPlane;
};

// The record of the chosen task in the job
class TaskRunC : public WBL::ApplicationRunC {
public:
    explicit TaskRunC(const RefPlaneModelC&);

    // As the base; a record tells of one plane
    bool Prepare(WBL::MeasurementC&);

    // After each store
    void UpdateLog();

    // Completes the log file, if there is a record, and ends that. The next store begins another.
    void Finish();

private:
    const RefPlaneModelC& m_oModel;
    std::optional<REP_PlaneC> m_oPlane;
};

// To be stored with the next point, once it has its record
ODM::DbPointResultC MakePointResult(const std::string& role = "measured");

// The result gets the accessor's record.
void WriteOffsets(ODM::DbPointResultC&, MeasurePntsResultAccessorC&, const OffsetsT&);

// The result of a point that is in the job already. Inside a transaction
ODM::DbPointResultC& AddPointResult(ODM::DbDatabaseC& job, ODM::DbApplicationC&, const ODM::DbTechnicalPointRefC&,
                                    const std::string& role);
} // namespace REP
