#pragma once

#include "Baselink/Task.h"
#include "Sensorik/Common/SensorI.h"
#include "Sensorik/Nimbo/AxisErrors.h"
#include "Sensorik/Nimbo/Jobs.h"
#include "Sensorik/Nimbo/Reduction.h"
#include "Sensorik/Nimbo/Settings.h"
#include "Sensorik/Nimbo/SimulatedSensor.h"

#include <atomic>
#include <deque>
#include <mutex>

namespace SEN {

// What the parts of the simulated instrument share.
struct InstrumentT {
    explicit InstrumentT(const SimTimingT& oSimTiming) : oTiming(oSimTiming) {}

    // What the telescope meets now; while it follows a prism of the field, that one.
    TargetT Look() const;
    void Follow(const std::string& strPrism); // empty: none

    const SimTimingT oTiming;
    const DevicesT oDevices = ReadDevices();
    BSS::TSK::TaskC oWorker{"SimulatedSensor"}; // all periodic work
    JobsC oJobs;
    std::atomic<bool> bLocked = false;       // the target is followed, also while it is lost for a moment
    std::atomic<bool> bOnTarget = false;     // and the telescope stands on it
    std::function<void()> fnCheckConnection; // a lost connection is told before the failure that it causes

private:
    mutable std::mutex m_oMutex;
    std::string m_strFollowed;
};

// Measurement core: angles, inclination, distances, corrections, lights.
class SimulatedTmcC : public TmcI, public TmcConfigI, public TmcAdjustI, public DistanceI {
public:
    explicit SimulatedTmcC(InstrumentT&);

    // Ends the angle stream and the distance.
    void Stop();

    // TmcI
    RetCodeT MeasAngleOfAim(double& dHz, double& dV, double& dLength, double& dCross) override;
    RetCodeT setLightMode(TMC::LightT, TMC::LightModeT) override;
    TMC::LightModeT getLightMode(TMC::LightT) override;
    RetCodeT setLaserPlummetIntensity(uint16_t) override { return RC_OK; }
    uint16_t getFace() override;
    uint16_t getInclineState() override;
    void setAngleInterpolation(bool bOn) override { m_bAngleInterpolation = bOn; }
    bool getAngleInterpolation() override { return m_bAngleInterpolation; }
    bool isSensorCalibrationCompleted() override { return true; }
    RetCodeT startIncline() override { return RC_OK; }
    RetCodeT startAngle() override;
    RetCodeT startAngle(TMC_INCLINE_PRG, TMC::CalledByT) override { return startAngle(); }
    RetCodeT stopAngle() override;
    RetCodeT stopAngle(TMC_INCLINE_PRG, TMC::CalledByT) override { return stopAngle(); }
    RetCodeT startDist() override;
    RetCodeT stopDist(bool bClear) override;
    bool IsTrackDistance() override;
    bool IsDistanceMeasurementRunning() override;
    RetCodeT getMeasurement(bool bRunning, uint16_t unHandle, TMC::TMC_INTERFACE_MEASURMENT_DATA&) override;
    uint16_t getLastMeasHandle() override;
    bool getInclineResult(uint16_t unHandle, double& dLength, double& dCross) override;
    RetCodeT setAutoModeOnlyFastInc(bool) override;
    RetCodeT getAutoModeOnlyFastInc(bool&) override;
    RetCodeT SetSubPixel(bool) override { return RC_OK; }
    TmcConfigI& getConfig() override { return *this; }
    TmcAdjustI& getSensorAdjust() override { return *this; }
    DistanceI& getDistance() override { return *this; }
    BSS::TSK::SubjectC* getLightSubject() override { return &m_oLightSubject; }
    BSS::TSK::SubjectC* getFaceSubject() override { return &m_oFaceSubject; }
    BSS::TSK::SubjectC* getInclienStateSubject() override { return &m_oInclineSubject; }
    BSS::TSK::SubjectC* getDistSubject() override { return &m_oDistSubject; }
    BSS::TSK::SubjectC* getMeasSubject() override { return &m_oMeasSubject; }

    // TmcConfigI
    RetCodeT getStation(TMC_STATION&) override;
    RetCodeT setStation(const TMC_STATION&) override;
    RetCodeT getAtmCorr(TMC_ATMOS_TEMPERATURE&) override;
    RetCodeT setAtmCorr(const TMC_ATMOS_TEMPERATURE&) override;
    RetCodeT setGeomProjection(const TMC_GEOM_PROJECTION&) override;
    RetCodeT setRefractiveCorr(const TMC_REFRACTION&) override;
    RetCodeT getDistPpm(TMC_PPM_CORR&) override;
    RetCodeT setDistPpm(const TMC_PPM_CORR&) override;
    RetCodeT setAngleHzOffset(double) override;
    RetCodeT getAngleHzOffset(double&) override;
    RetCodeT setDeltaAzimut(double) override;
    RetCodeT setOrientationFace(TMC_FACE_DEF) override { return RC_OK; }
    RetCodeT setPrismCorr(double) override;
    RetCodeT setPrismType(TMC_AIM_TYPE) override;
    RetCodeT setAbsDistAcc(double) override;
    RetCodeT getAbsDistAcc(double&) override;
    RetCodeT setRelDistAcc(double) override;
    RetCodeT getRelDistAcc(double&) override;
    RetCodeT setEdmMode(EDM_MODE) override;
    RetCodeT setAvgCounterLimit(uint16_t) override;
    RetCodeT setHeight(const TMC_HEIGHT&) override;
    RetCodeT setQtkStatus(ON_OFF_TYPE) override;
    RetCodeT getAngSwitch(TMC_ANG_SWITCH&) override;
    RetCodeT setAngSwitch(const TMC_ANG_SWITCH&) override;
    RetCodeT setFoggyStatus(bool) override { return RC_OK; }
    RetCodeT setAngleFaceDef(TMC_FACE_DEF) override { return RC_OK; }
    RetCodeT setOffsetDist(const TMC_OFFSETDIST&) override;
    RetCodeT setOffsetMode(TMC_OFFSET_MODE) override { return RC_OK; }

    // TmcAdjustI
    RetCodeT adjInit() override;
    RetCodeT adjGet(double&, double&, double&, double&, double&) override;
    RetCodeT adjMeasurePoint(bool& bComplete) override;
    RetCodeT adjSet(double, double, double, double, double) override;

    // DistanceI
    RetCodeT startFrequency() override { return StartTest(RUN_FREQUENCY); }
    RetCodeT startSignal() override { return StartTest(RUN_SIGNAL); }
    bool getEdmResult(double&) override;
    RetCodeT setHandDist(double dHorizontal) override;
    RetCodeT getAvgInfo(TMC_DIST_AVERAGE&) override;

    void SetMaxDistance(double dMetres);
    void SetLockStatus(ON_OFF_TYPE);

private:
    // What the user has set; a getter copies a member, a setter replaces it.
    struct ConfigT {
        TMC_STATION oStation{};
        TMC_ATMOS_TEMPERATURE oAtmosphere{7.8e-7, 1013.25, 12, 8.264284245};
        TMC_PPM_CORR oPpm{};
        TMC_REFRACTION oRefraction{ON, 6378000, 0.13};
        TMC_ANG_SWITCH oSwitch{ON, ON, ON, ON};
        TMC_HEIGHT oHeight{};
        TMC_OFFSETDIST oOffset{};
        EDM_MODE eProgram = EDM_MODE(1);
        ON_OFF_TYPE eQtk = OFF, eLock = OFF;
        uint16_t unAverageLimit = 10;
        double dHzOffset = 0, dDeltaAzimuth = 0, dPrismConstant = 0, dAbsAccuracy = 0.002, dRelAccuracy = 2,
               dMaxDistance = 0;
        bool bFastInclineOnly = false;
    };
    // The distance held since it was measured or typed; it goes into every record until it is cleared.
    struct HeldT {
        ReducedT oReduced{}; // on the ground
        double dV = 0, dVariance = 0;
        uint16_t unCount = 0;
        EDM_MODE eProgram{};
        RetCodeT lCode = RC_OK;
        bool bMeasured = false, bByHand = false;

        bool IsValid() const { return bMeasured && oReduced.dSlope > 0; }
    };
    struct RecordT {
        uint16_t unHandle = 0, unInclineState = 0;
        RetCodeT lCode = RC_OK;
        double dHz = 0, dV = 0, dInclineLong = 0, dInclineCross = 0;
        HeldT oHeld;
    };
    enum RunT { RUN_NOTHING, RUN_DISTANCE, RUN_SIGNAL, RUN_FREQUENCY };

    template <class T>
    RetCodeT Get(T ConfigT::*pMember, T& oValue) const;
    template <class T>
    RetCodeT Set(T ConfigT::*pMember, const T& oValue);

    void OnAngle();
    void OnDistance();
    void OnTest(const TargetT&);
    RetCodeT StartTest(RunT);
    EDM_MODE GetProgram() const;
    bool Recognises(EDM_MODE) const;
    std::optional<double> SlopeTo(const TargetT&) const;
    double GridScale() const;
    RetCodeT CheckDistance(const TargetT&) const;
    void HoldDistance(const TargetT&);
    uint16_t InclineState(const TargetT&) const;
    uint16_t AddRecord(const TargetT&);
    void NotifyChanges(const TargetT&);
    bool HasTurned(const TargetT&) const;
    const RecordT* FindRecord(uint16_t unHandle) const;

    InstrumentT& m_oInstrument;
    mutable std::mutex m_oMutex; // guards everything below but the subjects and timers
    ConfigT m_oConfig;
    HeldT m_oHeld;
    std::deque<RecordT> m_oRecords;
    uint16_t m_unLastHandle = 0;
    unsigned m_uiJitter = 0;
    RunT m_eRun = RUN_NOTHING;
    EDM_MODE m_eRunProgram{}; // of the distance that runs, whatever is set meanwhile
    bool m_bAnglesOn = false;
    std::vector<double> m_vecAveraged;
    std::optional<double> m_oTestValue;
    std::array<TMC::LightModeT, 5> m_aeLights{};
    uint16_t m_unFace = 0, m_unInclineState = 1;
    AxisErrorsT m_oErrors;                     // in force
    std::optional<DirectionT> m_ooAdjustSight; // the last of the determination
    std::optional<AxisErrorsT> m_ooDetermined = m_oErrors;
    std::atomic<bool> m_bAngleInterpolation = false;

    BSS::TSK::SubjectC m_oLightSubject, m_oFaceSubject, m_oInclineSubject, m_oDistSubject, m_oMeasSubject;
    BSS::TSK::TimeServiceRequestC m_oAngleTimer, m_oDistanceTimer;
};

} // namespace SEN
