#pragma once

#include "Appframe/Jobs/DbHelpers.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Common/StationBase/MeasCtrl/KnownPoint.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Jobstore/Fwd.h"
#include "NimboCore/Sensor/Config.h"
#include "Numerix/FreeStation.h"
#include "Numerix/Inverse.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXMeasData.h"
#include "Obsrecords/WMXSetupData.h"
#include "Toolbox/Observer.h"
#include "Toolbox/Text.h"

#include <optional>
#include <vector>

namespace ABL {
struct JobChoiceT;
}
namespace WBL {
// A target of a setup: where it is known to be, what was measured, and how well both agree
struct SetupTargetT {
    enum UseT : std::int32_t { TU_3D = 1, TU_2D = 2, TU_None = 3, TU_1D = 4 };

    // Position, or height
    bool HasPosition() const { return eUse == TU_3D || eUse == TU_2D; }
    bool HasHeight() const { return eUse == TU_3D || eUse == TU_1D; }

    // "3D", "2D", "1D" or "NO"
    StringC GetUseText() const;

    StringC strPointId;

    // Place among the targets of the last calculation; -1: took no part
    short nCalcIndex = 0;

    // As chosen, and as in the result that is shown
    UseT eUse = TU_None;
    UseT eUseCalculated = TU_None;

    SDI::WMXMeasDataC oMeasData;

    // Known; of a local resection: as computed. Measured: under the setup in force at that time
    SDI::PositionC oTargetPosition;
    SDI::PositionC oMeasuredPosition;

    MAT::TargetResidualsT residuals;

    // As it was chosen
    KnownPointT oKnown;

    // In the measurement job. The known point may be null until the setup is stored
    ODM::DbTechnicalPointRefC oTechPoint;
    ODM::DbWMXMeasurementRefC oMeasurement;

    // The known point's unique text in the point list
    StringC strListText;
};

// The setup being made, shared by all its screens: what the user chose, what was measured and what came out.
class SetupModelC : public SurveyModelC {
public:
    // Codes with which the setup's screens close, beside the general ones: compute the station; measure more targets;
    // put the result into force; show the additional information
    enum CloseCodeT : long { EC_KEY_CALC = 1000, EC_KEY_SURV = 1001, EC_KEY_SET = 1002, EC_KEY_INFO = 1003 };

    enum MethodT : std::int32_t {
        ME_SetAzimuth = 1,
        ME_KnownBacksight = 2,
        ME_OriHeightTransfer = 3,
        ME_Resection = 5,
        ME_HelmertResection = 6,
        ME_LocalResection = 7
    };

    // Where the station's coordinates come from
    enum CoordSourceT : std::int32_t {
        CS_FixpointJob = 1,
        CS_Retain = 2,
        CS_Gnss = 3,
        CS_MeasJob = 4,
        CS_Computed = 5
    };
    enum HeightSourceT : std::int32_t { HS_Entered = 1, HS_FirstTarget = 2 };
    enum FixpointsT : std::int32_t { FP_AllNow = 1, FP_AddLater = 2, FP_Continue = 3 };
    static constexpr std::size_t MAX_TARGETS = 10;

    // Which parts of a result are put into force
    enum ResultKindT : std::int32_t {
        RK_NULL = 0,
        RK_Resection_E_N_HT_ORI = 1,
        RK_Resection_E_N_HT = 2,
        RK_Resection_E_N_ORI = 3,
        RK_OriHtTransfer_HT_ORI = 4,
        RK_OriHtTransfer_HT = 5,
        RK_OriHtTransfer_ORI = 6
    };

    // What becomes of a computed scale
    enum ScaleSetAsT : std::int32_t { PK_GeometricPPM = 1, PK_None = 2 };

    // With the instrument's setup of now
    SetupModelC();
    ~SetupModelC() override;

    // Method, sources and jobs used last
    void LoadFromArchive();
    void StoreToArchive();

    // Known points come from there
    ABL::JobChoiceT GetFixpointJob() const;
    void SetFixpointJob(const ABL::JobChoiceT&);

    // Of the fixpoint job. The user is asked once about a point that the measurement job has elsewhere; see
    // KnownPoint.h
    std::optional<KnownPointT> ChooseKnownPoint(const ODM::DbTechnicalPointRefC&);

    // None: it was not asked for, or has been corrected since
    std::optional<KnownPointT> FindKnownPoint(const ODM::DbTechnicalPointRefC&) const;

    // Turns the circle so that the backsight reads its azimuth: the known one (set azimuth) or the computed one (known
    // backsight). In force at once; false when the instrument refuses, and nothing has changed
    bool ApplyOrientation();

    // Scale factor and ppm of the distances at the station. False, with 1 and 0, when they are not known
    bool GetScaleFactor(double& scale, double& ppm) const;

    // The instrument computes the scale from the station's position; else it is entered by hand
    static bool IsScaleComputed();

    // All targets must be measured at once
    void SetForceMeasureAllNow(bool);
    bool IsForceMeasureAllNow() const { return m_bForceMeasureAllNow; }

    // CS_Computed for the resections
    long GetEffectiveCoordSource() const;

    // Calculations. From a station to a target, into `inverse`; false: nothing in common
    bool CalcInverse(const SDI::PositionC& station, const SDI::PositionC& target);

    // The entry of the method screens: computes station, orientation, scale and heights as the method asks, with the
    // targets and their uses. With show the user is told what failed or is over its limit
    void Calculate(bool show);

    // Two targets define a local system
    bool CalcLocalResection();

    // Tells the user what is worse than the limits of the settings; each kind once
    void CheckResultQuality();

    // Both flags false: the targets that are used at all; position alone: those used for the position; else for height
    short CountTargets(bool position, bool height) const;

    // A calculation is worth trying
    bool HasEnoughTargets() const;

    // There is no result any more
    void ClearResult();

    // How far the result turns the circle, −π … π; 0 without an orientation
    double GetOrientationChange() const;

    // Which results there are, after a calculation or another choice of targets
    void UpdateResultFlags();
    bool HasHzResiduals() const { return m_bHzResidualsAvailable; }
    bool HasPositionResiduals() const { return m_bPosResidualsAvailable; }
    bool HasHeightResiduals() const { return m_bHeightResidualsAvailable; }
    bool HasScale() const { return m_bScaleAvailable; }
    bool HasStationHeight() const { return m_bStationHeightAvailable; }
    bool HasOrientation() const { return m_bOrientationAvailable; }

    // The user gives the setup up: the former one comes back when the application closes
    bool m_bQuitRequested = false;

    // What the first screen asks: MethodT, HeightSourceT, CoordSourceT, FixpointsT; the job with the known points
    struct {
        long method = ME_SetAzimuth;
        long heightSource = HS_Entered;
        long coordSource = CS_Retain;
        long fixpoints = FP_AllNow;
        StringC jobName;
        StringC jobFile; // empty: the job of that name
        long jobDevice = ABL::AppSystemInfoC::DEV_Card;
    } menu;

    // Known points are looked up in the first, everything is stored in the second
    ABL::JobHelperC m_oFixpointJobHelper;
    ABL::JobHelperC m_oMeasJobHelper;

    // The setup being built
    WPI::InstrumentSetupC m_oInstrumentSetup;

    // What was in force before
    InForceT former = InForceT::Read();
    FormerWindowC window;

    struct {
        StringC id;
        ODM::DbTechnicalPointRefC point;

        // Nobody has said where it is: the setup only gets a direction
        bool isUnplaced = false;

        // The known point has no usable height
        bool isHeightMissing = false;

        // Of a local system
        std::optional<double> enteredHeight;
    } station;

    // Its subject tells (0, 0) when it or the target has changed. Usable: it has coordinates, and a direction. Given:
    // no other point is proposed than the one in the setup. Azimuth: as typed
    struct {
        StringC id;
        ODM::DbTechnicalPointRefC point;
        SDI::PositionC position;
        bool isUsable = false;
        bool isGiven = false;
        double azimuth = 0;
        OBS::SubjectC subject;
    } backsight;

    // From the station to the backsight or target, as computed
    MAT::InverseT inverse;

    // The last orientation: the reading before it, and how far the circle was turned (reading minus azimuth)
    struct {
        double reading = 0;
        double turn = 0;
    } orientation;

    // In the measurement job; the station was there before
    struct {
        ODM::DbApplicationRefC application;
        ODM::DbTechnicalPointRefC station;
        ODM::DbWMXInstrumentSetupRefC setup;
        bool wasStationThere = false;
    } records;

    // The target being measured
    struct {
        StringC id;
        ODM::DbTechnicalPointRefC point;
        SDI::PositionC position;
        bool isNextChosen = false;
        bool canMeasure = false;
    } target;

    // The measured ones, in that order; at most MAX_TARGETS
    std::vector<SetupTargetT> m_oTargets;

    // Of the targets. State: 0 none, 1 a result, 2 one of two
    struct ResultT : MAT::FreeStationT {
        short state = 0;
        bool hasHeight = false;
        double turn = 0;
        unsigned short pointCount = 0;

        // How it is computed: WeightingMethodT, and which of two solutions
        long weighting = MAT::WM_LEAST_SQUARES;
        bool prefersFirst = true;

        // What the result screen sets, and what becomes of the scale
        long kind = RK_NULL;
        long scaleSetAs = PK_None;

        // Of a local resection, between its targets
        double localBase = 0;
    } result;

    // The target chosen in the additional information
    unsigned long m_oInfoCursor = 0;

private:
    SDI::WMXMeasDataC GetMeasAtStation(const SetupTargetT&) const;
    std::vector<MAT::MeasuredTargetT> PrepareTargets(bool position);
    void StoreResiduals(bool position);
    void CalculateOnce(bool show);
    void CalcResection(bool show);
    void CalcHelmert(bool show);
    void CalcHeight(const MAT::HeightOptionsT&);
    void RestoreStationHeight();
    void FlagResiduals();
    bool GetStationPosition(SDI::PositionC&) const;

    bool m_bHzResidualsAvailable = false;
    bool m_bPosResidualsAvailable = false;
    bool m_bHeightResidualsAvailable = false;
    bool m_bScaleAvailable = false;
    bool m_bStationHeightAvailable = false;
    bool m_bOrientationAvailable = false;
    bool m_bForceMeasureAllNow = false;

    // While a result is computed
    std::optional<double> m_odStationPpm;

    std::vector<KnownPointT> m_vecKnownPoints;

    // Points stored by the setup join no open line or area
    ABL::PointAddingLockC m_oPointAddingLock;
};
} // namespace WBL
