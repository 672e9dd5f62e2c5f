#pragma once

#include "Sensorik/Caldora/Jobs.h"
#include "Sensorik/Caldora/MeasCache.h"
#include "Sensorik/Caldora/Remote.h"
#include "Sensorik/Caldora/Subjects.h"
#include "Sensorik/Common/SensorI.h"

// The measurement core on the sensor board.
namespace SEN {
class TmcAdjustCaldoraC : public TmcAdjustI, CMH::ProxyC<CALDORA::SEN::TmcAdjustCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT adjInit() override { return Remote(&Stub::adjInit)(); }
    RetCodeT adjGet(double& d1, double& d2, double& d3, double& d4, double& d5) override
    {
        return Remote(&Stub::adjGet)(d1, d2, d3, d4, d5);
    }
    RetCodeT adjMeasurePoint(bool& b) override { return Remote(&Stub::adjMeasurePoint)(b); }
    RetCodeT adjSet(double d1, double d2, double d3, double d4, double d5) override
    {
        return Remote(&Stub::adjSet)(d1, d2, d3, d4, d5);
    }
};

class DistanceCaldoraC : public DistanceI, CMH::ProxyC<CALDORA::SEN::DistanceCaldoraC> {
public:
    DistanceCaldoraC(CMH::CorbaCmdIfC& oBoard, TMC::MeasCacheC& oCache) : ProxyC(oBoard), m_oCache(oCache) {}

    RetCodeT suspend() override { return Remote(&Stub::suspend)(); }
    RetCodeT resume() override { return Remote(&Stub::resume)(); }
    RetCodeT startFrequency() override { return Remote(&Stub::startFrequency)(); }
    RetCodeT startSignal() override { return Remote(&Stub::startSignal)(); }
    bool getEdmResult(double& d) override { return Remote(&Stub::getEdmResult)(d); }
    RetCodeT setHandDist(double d) override { return m_oCache.changedBy(Remote(&Stub::setHandDist)(d)); }
    RetCodeT getAvgInfo(TMC_DIST_AVERAGE& o) override { return Remote(&Stub::getAvgInfo)(o); }

private:
    TMC::MeasCacheC& m_oCache;
};

class TmcConfigCaldoraC : public TmcConfigI, CMH::ProxyC<CALDORA::SEN::TmcConfigCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT getStation(TMC_STATION& o) override { return Remote(&Stub::getStation)(o); }
    RetCodeT setStation(const TMC_STATION& o) override { return Remote(&Stub::setStation)(o); }
    RetCodeT getAtmCorr(TMC_ATMOS_TEMPERATURE& o) override { return Remote(&Stub::getAtmCorr)(o); }
    RetCodeT setAtmCorr(const TMC_ATMOS_TEMPERATURE& o) override { return Remote(&Stub::setAtmCorr)(o); }
    RetCodeT setGeomProjection(const TMC_GEOM_PROJECTION& o) override { return Remote(&Stub::setGeomProjection)(o); }
    RetCodeT setRefractiveCorr(const TMC_REFRACTION& o) override { return Remote(&Stub::setRefractiveCorr)(o); }
    RetCodeT getDistPpm(TMC_PPM_CORR& o) override { return Remote(&Stub::getDistPpm)(o); }
    RetCodeT setDistPpm(const TMC_PPM_CORR& o) override { return Remote(&Stub::setDistPpm)(o); }
    RetCodeT setAngleHzOffset(double d) override { return Remote(&Stub::setAngleHzOffset)(d); }
    RetCodeT getAngleHzOffset(double& d) override { return Remote(&Stub::getAngleHzOffset)(d); }
    RetCodeT setDeltaAzimut(double d) override { return Remote(&Stub::setDeltaAzimut)(d); }
    RetCodeT setOrientationFace(TMC_FACE_DEF e) override { return Remote(&Stub::setOrientationFace)(e); }
    RetCodeT setPrismCorr(double d) override { return Remote(&Stub::setPrismCorr)(d); }
    RetCodeT setPrismType(TMC_AIM_TYPE e) override { return Remote(&Stub::setPrismType)(e); }
    RetCodeT setAbsDistAcc(double d) override { return Remote(&Stub::setAbsDistAcc)(d); }
    RetCodeT getAbsDistAcc(double& d) override { return Remote(&Stub::getAbsDistAcc)(d); }
    RetCodeT setRelDistAcc(double d) override { return Remote(&Stub::setRelDistAcc)(d); }
    RetCodeT getRelDistAcc(double& d) override { return Remote(&Stub::getRelDistAcc)(d); }
    RetCodeT setEdmMode(EDM_MODE e) override { return Remote(&Stub::setEdmMode)(e); }
    RetCodeT setAvgCounterLimit(uint16_t un) override { return Remote(&Stub::setAvgCounterLimit)(un); }
    RetCodeT setHeight(const TMC_HEIGHT& o) override { return Remote(&Stub::setHeight)(o); }
    RetCodeT setQtkStatus(ON_OFF_TYPE e) override { return Remote(&Stub::setQtkStatus)(e); }
    RetCodeT getAngSwitch(TMC_ANG_SWITCH& o) override { return Remote(&Stub::getAngSwitch)(o); }
    RetCodeT setAngSwitch(const TMC_ANG_SWITCH& o) override { return Remote(&Stub::setAngSwitch)(o); }
    RetCodeT setFoggyStatus(bool b) override { return Remote(&Stub::setFoggyStatus)(b); }
    RetCodeT setAngleFaceDef(TMC_FACE_DEF e) override { return Remote(&Stub::setAngleFaceDef)(e); }
    RetCodeT setOffsetDist(const TMC_OFFSETDIST& o) override { return Remote(&Stub::setOffsetDist)(o); }
    RetCodeT setOffsetMode(TMC_OFFSET_MODE e) override { return Remote(&Stub::setOffsetMode)(e); }
};

class TmcMathCaldoraC : public TmcMathI, CMH::ProxyC<CALDORA::SEN::TmcMathCaldoraC> {
public:
    using ProxyC::ProxyC;

    bool geomReduction(double dHeight, double dRadius, double& dPpm) override
    {
        return Remote(&Stub::geomReduction)(dHeight, dRadius, dPpm);
    }
    bool geomProjection(double dOffset, double dScale, double dRadius, double& dPpm) override
    {
        return Remote(&Stub::geomProjection)(dOffset, dScale, dRadius, dPpm);
    }
    bool atmCorr(double dPressure, double dDryTemp, double dWetTemp, double& dPpm) override
    {
        return Remote(&Stub::atmCorr)(dPressure, dDryTemp, dWetTemp, dPpm);
    }
    bool convHgt2Press(double dHeight, double& dPressure) override
    {
        return Remote(&Stub::convHgt2Press)(dHeight, dPressure);
    }
    bool convPress2Hgt(double dPressure, double& dHeight) override
    {
        return Remote(&Stub::convPress2Hgt)(dPressure, dHeight);
    }
    bool convDryRel2Wet(double dPressure, double dDryTemp, double dHumidity, double& dWetTemp) override
    {
        return Remote(&Stub::convDryRel2Wet)(dPressure, dDryTemp, dHumidity, dWetTemp);
    }
    bool convWetDry2Rel(double dPressure, double dWetTemp, double dDryTemp, double& dHumidity) override
    {
        return Remote(&Stub::convWetDry2Rel)(dPressure, dWetTemp, dDryTemp, dHumidity);
    }
};

class TmcCaldoraC : public TmcI, CMH::ProxyC<CALDORA::SEN::TmcCaldoraC> {
public:
    TmcCaldoraC(CMH::CorbaCmdIfC& oBoard, BoardSubjectsC& oSubjects, TMC::MeasCacheC& oCache)
        : ProxyC(oBoard),
          m_oSubjects(oSubjects),
          m_oCache(oCache),
          m_oConfig(oBoard),
          m_oSensorAdjust(oBoard),
          m_oMath(oBoard),
          m_oDistance(oBoard, oCache)
    {}

    RetCodeT MeasAngleOfAim(double& d1, double& d2, double& d3, double& d4) override
    {
        return Remote(&Stub::MeasAngleOfAim)(d1, d2, d3, d4);
    }
    RetCodeT setLightMode(TMC::LightT e1, TMC::LightModeT e2) override { return Remote(&Stub::setLightMode)(e1, e2); }
    TMC::LightModeT getLightMode(TMC::LightT e) override
    {
        return Remote(&Stub::getLightMode).UpTo(TMC::LM_NOT_AVAILABLE, TMC::LM_NOT_AVAILABLE, e);
    }
    RetCodeT setLaserPlummetIntensity(uint16_t un) override { return Remote(&Stub::setLaserPlummetIntensity)(un); }
    uint16_t getFace() override { return Remote(&Stub::getFace).UpTo(TMC_FACE_II, TMC_FACE_I); }
    uint16_t getInclineState() override
    {
        return Remote(&Stub::getInclineState).UpTo<uint16_t>(CMH::LAST_INCLINE_STATE, 0);
    }
    void setAngleInterpolation(bool b) override { Remote (&Stub::setAngleInterpolation)(b); }
    bool getAngleInterpolation() override { return Remote(&Stub::getAngleInterpolation)(); }
    bool isSensorCalibrationCompleted() override { return Remote(&Stub::isSensorCalibrationCompleted)(); }
    void setSynchronize(bool b) override { Remote (&Stub::setSynchronize)(b); }
    void updateCoordinate() override { m_oCache.changedBy(Remote(&Stub::updateCoordinate)()); }
    RetCodeT startIncline() override { return Remote(&Stub::startIncline)(); }
    RetCodeT startAngle() override
    {
        m_bAnglesOn = true;
        return Remote(&Stub::startAngle)();
    }
    RetCodeT startAngle(TMC_INCLINE_PRG e1, TMC::CalledByT e2) override { return Remote(&Stub::startAngle2)(e1, e2); }
    RetCodeT stopAngle() override
    {
        m_bAnglesOn = false;
        return Remote(&Stub::stopAngle)();
    }
    RetCodeT stopAngle(TMC_INCLINE_PRG e1, TMC::CalledByT e2) override { return Remote(&Stub::stopAngle2)(e1, e2); }
    RetCodeT startDist() override { return m_oCache.changedBy(Remote(&Stub::startDist)()); }
    RetCodeT stopDist(bool b) override { return m_oCache.changedBy(Remote(&Stub::stopDist)(b)); }
    bool IsTrackDistance() override { return Remote(&Stub::IsTrackDistance)(); }
    bool IsDistanceMeasurementRunning() override { return Remote(&Stub::IsDistanceMeasurementRunning)(); }
    RetCodeT getMeasurement(bool bRunning, uint16_t unHandle, CMH::MeasurementT& oData) override
    {
        return m_oCache.get(bRunning, unHandle, oData,
                            [&](CMH::MeasurementT& o) { return Remote(&Stub::getMeasurement)(bRunning, unHandle, o); });
    }
    uint16_t getLastMeasHandle() override { return Remote(&Stub::getLastMeasHandle)(); }
    bool getInclineResult(uint16_t un, double& d1, double& d2) override
    {
        return Remote(&Stub::getInclineResult)(un, d1, d2);
    }
    RetCodeT setAutoModeOnlyFastInc(bool b) override { return Remote(&Stub::setAutoModeOnlyFastInc)(b); }
    RetCodeT getAutoModeOnlyFastInc(bool& b) override { return Remote(&Stub::getAutoModeOnlyFastInc)(b); }
    RetCodeT SetSubPixel(bool b) override { return Remote(&Stub::SetSubPixel)(b); }
    RetCodeT getAccuracySystem(TMC_ACCURACY& o) override { return Remote(&Stub::getAccuracySystem)(o); }

    TmcConfigI& getConfig() override { return m_oConfig; }
    TmcAdjustI& getSensorAdjust() override { return m_oSensorAdjust; }
    TmcMathI& getMath() override { return m_oMath; }
    DistanceI& getDistance() override { return m_oDistance; }
    BSS::TSK::SubjectC* getLightSubject() override { return &m_oSubjects.m_oLight; }
    BSS::TSK::SubjectC* getFaceSubject() override { return &m_oSubjects.m_oFace; }
    BSS::TSK::SubjectC* getInclienStateSubject() override { return &m_oSubjects.m_oInclineState; }
    BSS::TSK::SubjectC* getDistSubject() override { return &m_oSubjects.m_oDist; }
    BSS::TSK::SubjectC* getMeasSubject() override { return &m_oSubjects.m_oMeas; }

    // A screen that shows angles gets them from a new server too.
    void resumeAngles()
    {
        if (m_bAnglesOn)
            Remote (&Stub::startAngle)();
    }

private:
    BoardSubjectsC& m_oSubjects;
    TMC::MeasCacheC& m_oCache;
    TmcConfigCaldoraC m_oConfig;
    TmcAdjustCaldoraC m_oSensorAdjust;
    TmcMathCaldoraC m_oMath;
    DistanceCaldoraC m_oDistance;
    std::atomic<bool> m_bAnglesOn = false;
};
} // namespace SEN

namespace SEN::QRX {
class TmcAdjustCaldoraC : public TmcAdjustI, CMH::ProxyC<CALDORA::SEN::QRX::TmcAdjustCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT getInclineIndex(TMC_INCLINE_INDEX& o) override { return Remote(&Stub::getInclineIndex)(o); }
    RetCodeT getInclineRawIndex(TMC_INCLINE_RAW_INDEX& o) override { return Remote(&Stub::getInclineRawIndex)(o); }
    RetCodeT getInclineCross(TMC_INCLINE_CROSS& o) override { return Remote(&Stub::getInclineCross)(o); }
    RetCodeT setInclineCross(const TMC_INCLINE_CROSS& o) override { return Remote(&Stub::setInclineCross)(o); }
    RetCodeT getInclineTempInd(TMC_INCLINE_INDEX_TEMP& o) override { return Remote(&Stub::getInclineTempInd)(o); }
    RetCodeT setInclineTempInd(const TMC_INCLINE_INDEX_TEMP& o) override { return Remote(&Stub::setInclineTempInd)(o); }
    RetCodeT getInclineTempFact(TMC_INCLINE_FACT_TEMP& o) override { return Remote(&Stub::getInclineTempFact)(o); }
    RetCodeT getInclineTime(TMC_INCLINE_TIME& o) override { return Remote(&Stub::getInclineTime)(o); }
    RetCodeT setInclineTime(const TMC_INCLINE_TIME& o) override { return Remote(&Stub::setInclineTime)(o); }
    RetCodeT getInclineTempDrift(TMC_INCLINE_DRIFT& o) override { return Remote(&Stub::getInclineTempDrift)(o); }
    RetCodeT getAngleVIndex(double& d) override { return Remote(&Stub::getAngleVIndex)(d); }
    RetCodeT getAngleColFault(double& d) override { return Remote(&Stub::getAngleColFault)(d); }
    RetCodeT getAngleAxisFault(double& d) override { return Remote(&Stub::getAngleAxisFault)(d); }
    RetCodeT getAngleRawIndex(double& d) override { return Remote(&Stub::getAngleRawIndex)(d); }
    RetCodeT getAngleV_VITemp(double& d) override { return Remote(&Stub::getAngleV_VITemp)(d); }
    RetCodeT getAngleColTemp(double& d) override { return Remote(&Stub::getAngleColTemp)(d); }
    RetCodeT getAngleService(TMC_ANGLE_SRV& o) override { return Remote(&Stub::getAngleService)(o); }
    RetCodeT setAngleV_VITemp(double d) override { return Remote(&Stub::setAngleV_VITemp)(d); }
    RetCodeT setAngleColTemp(double d) override { return Remote(&Stub::setAngleColTemp)(d); }
    RetCodeT getTiltingAmplitude(double& d) override { return Remote(&Stub::getTiltingAmplitude)(d); }
    RetCodeT srvHzCol(const TMC_RAW_ANGLE& o1, const TMC_ANGLE& o2, const TMC_RAW_ANGLE& o3,
                      const TMC_ANGLE& o4) override
    {
        return Remote(&Stub::srvHzCol)(o1, o2, o3, o4);
    }
    RetCodeT srvTiltAxis(const TMC_RAW_ANGLE& o1, const TMC_ANGLE& o2, const TMC_RAW_ANGLE& o3,
                         const TMC_ANGLE& o4) override
    {
        return Remote(&Stub::srvTiltAxis)(o1, o2, o3, o4);
    }
    RetCodeT srvVerIndex(const TMC_RAW_ANGLE& o1, const TMC_RAW_ANGLE& o2) override
    {
        return Remote(&Stub::srvVerIndex)(o1, o2);
    }
    RetCodeT setAngleRawIndex(double d) override { return Remote(&Stub::setAngleRawIndex)(d); }
    RetCodeT srvVerRawIndex(const TMC_RAW_ANGLE& o1, const TMC_RAW_ANGLE& o2) override
    {
        return Remote(&Stub::srvVerRawIndex)(o1, o2);
    }
    RetCodeT srvInclineIndex(const TMC_RAW_INCLINE& o1, const TMC_RAW_INCLINE& o2) override
    {
        return Remote(&Stub::srvInclineIndex)(o1, o2);
    }
    RetCodeT srvRawInclineIndex(const TMC_RAW_INCLINE& o1, const TMC_RAW_INCLINE& o2) override
    {
        return Remote(&Stub::srvRawInclineIndex)(o1, o2);
    }
};

class DistanceCaldoraC : public DistanceI, CMH::ProxyC<CALDORA::SEN::QRX::DistanceCaldoraC> {
public:
    DistanceCaldoraC(CMH::CorbaCmdIfC& oBoard, TMC::MeasCacheC& oCache) : ProxyC(oBoard), m_oCache(oCache) {}

    RetCodeT getSignal(TMC_EDM_SIGNAL& o) override { return Remote(&Stub::getSignal)(o); }
    RetCodeT quickDist(TMC_HZ_V_ANG& o, double& d) override { return Remote(&Stub::quickDist)(o, d); }
    RetCodeT setHandDist(double d1, double d2, TMC_INCLINE_PRG e) override
    {
        return m_oCache.changedBy(Remote(&Stub::setHandDist)(d1, d2, e));
    }
    RetCodeT getEdmMode(EDM_MODE& e) override { return Remote(&Stub::getEdmMode)(e); }
    RetCodeT getActiveDistProgram(TMC_MEASURE_PRG& e) override { return Remote(&Stub::getActiveDistProgram)(e); }

private:
    TMC::MeasCacheC& m_oCache;
};

class TmcConfigCaldoraC : public TmcConfigI, CMH::ProxyC<CALDORA::SEN::QRX::TmcConfigCaldoraC> {
public:
    TmcConfigCaldoraC(CMH::CorbaCmdIfC& oBoard, TMC::MeasCacheC& oCache) : ProxyC(oBoard), m_oCache(oCache) {}

    RetCodeT getAngSwitch(TMC_ANG_SWITCH& o) override { return Remote(&Stub::getAngSwitch)(o); }
    RetCodeT getStation(TMC_STATION& o) override { return Remote(&Stub::getStation)(o); }
    RetCodeT getAngleHzOffset(double& d) override { return Remote(&Stub::getAngleHzOffset)(d); }
    RetCodeT getAtmCorr(TMC_ATMOS_TEMPERATURE& o) override { return Remote(&Stub::getAtmCorr)(o); }
    RetCodeT getRefractiveCorr(TMC_REFRACTION& o) override { return Remote(&Stub::getRefractiveCorr)(o); }
    RetCodeT setRefractiveMethod(uint16_t un) override { return Remote(&Stub::setRefractiveMethod)(un); }
    RetCodeT getRefractiveMethod(uint16_t& un) override { return Remote(&Stub::getRefractiveMethod)(un); }
    RetCodeT getSlopeDistCorr(double& d1, double& d2) override { return Remote(&Stub::getSlopeDistCorr)(d1, d2); }
    RetCodeT getStabChkLev(TMC_STAB_CHK& e) override { return Remote(&Stub::getStabChkLev)(e); }
    RetCodeT setStabChkLev(TMC_STAB_CHK e) override { return Remote(&Stub::setStabChkLev)(e); }
    RetCodeT setMeasureTime(uint32_t ul1, uint32_t ul2, uint32_t ul3) override
    {
        return Remote(&Stub::setMeasureTime)(ul1, ul2, ul3);
    }
    RetCodeT setMeasureTime(uint32_t ul1, uint32_t ul2) override { return Remote(&Stub::setMeasureTime2)(ul1, ul2); }
    RetCodeT getMeasureTime(uint32_t& ul1, uint32_t& ul2, uint32_t& ul3) override
    {
        return Remote(&Stub::getMeasureTime)(ul1, ul2, ul3);
    }
    RetCodeT getMeasureTime(uint32_t& ul1, uint32_t& ul2) override { return Remote(&Stub::getMeasureTime2)(ul1, ul2); }
    RetCodeT setOrientation(double d) override { return m_oCache.changedBy(Remote(&Stub::setOrientation)(d)); }
    RetCodeT getAngleFaceDef(TMC_FACE_DEF& e) override { return Remote(&Stub::getAngleFaceDef)(e); }

private:
    TMC::MeasCacheC& m_oCache;
};

class TmcCaldoraC : public TmcI, CMH::ProxyC<CALDORA::SEN::QRX::TmcCaldoraC> {
public:
    TmcCaldoraC(CMH::CorbaCmdIfC& oBoard, CMH::ResultObserverC& oFinished) : ProxyC(oBoard), m_oFinished(oFinished) {}

    RetCodeT getAllCoord(uint32_t ulWait, int32_t& l1, int32_t& l2, int32_t& l3, TMC_DISTANCE& oDistance,
                         TMC_COORDINATE& oCoordinate, TMC_RAW_MEASURE& oRaw, TMC_QTK& oQtk1, TMC_QTK& oQtk2, bool b,
                         TMC_INCLINE_PRG eProgram) override
    {
        constexpr uint32_t LONGEST_DIRECT = 100, AT_ONCE = 1; // ms
        const auto Measure = [&](uint32_t ulTime) {
            return Remote(&Stub::getAllCoord)(ulTime, l1, l2, l3, oDistance, oCoordinate, oRaw, oQtk1, oQtk2, b,
                                              eProgram);
        };
        if (ulWait <= LONGEST_DIRECT)
            return Measure(ulWait);
        m_oFinished.clear();
        if (!Remote(&Stub::startGetAllCoord).Try(ulWait, eProgram))
            return CPI::RC_NOT_AVAILABLE;
        const RetCodeT lEnd = m_oFinished.wait(std::chrono::milliseconds(ulWait) + std::chrono::seconds(5));
        if (lEnd == CPI::RC_TIME_OUT)
            return Measure(AT_ONCE);
        if (lEnd == CPI::RC_STOPPED)
            return lEnd;
        return Remote(&Stub::getTMCMeasData)(l1, l2, l3, oDistance, oCoordinate, oRaw, oQtk1, oQtk2);
    }
    RetCodeT getIncline(TMC_INCLINE_MODE e, TMC_INCLINE& o1, TMC_RAW_INCLINE& o2) override
    {
        return Remote(&Stub::getIncline)(e, o1, o2);
    }
    RetCodeT getActInclineState(TMC_INCLINE_STATUS& e) override { return Remote(&Stub::getActInclineState)(e); }
    RetCodeT getAngle(TMC_ANGLE& o1, ATA_ANGLE& o2, TMC_RAW_INCLINE& o3, TMC_RAW_ANGLE& o4, TMC_INCLINE_PRG e,
                      bool b) override
    {
        return Remote(&Stub::getAngle)(o1, o2, o3, o4, e, b);
    }
    RetCodeT getAdjustmentInfo(uint32_t& ul1, uint32_t& ul2) override
    {
        return Remote(&Stub::getAdjustmentInfo)(ul1, ul2);
    }
    RetCodeT doMeasure(TMC_MEASURE_PRG e) override { return Remote(&Stub::doMeasure)(e); }
    RetCodeT doMeasure(TMC_MEASURE_PRG e1, TMC_INCLINE_PRG e2) override { return Remote(&Stub::doMeasure2)(e1, e2); }
    RetCodeT doMeasure(TMC_MEASURE_PRG e1, TMC_INCLINE_PRG e2, TMC_INCLINE_MODE e3) override
    {
        return Remote(&Stub::doMeasure3)(e1, e2, e3);
    }
    RetCodeT MeasAngleOfAim(double& d1, double& d2, double& d3, double& d4) override
    {
        return Remote(&Stub::MeasAngleOfAim)(d1, d2, d3, d4);
    }
    uint16_t getFace() override { return Remote(&Stub::getFace).UpTo(TMC_FACE_II, TMC_FACE_I); }
    RetCodeT getPrismCorr(double& d) override { return Remote(&Stub::getPrismCorr)(d); }
    RetCodeT getHeight(TMC_HEIGHT& o) override { return Remote(&Stub::getHeight)(o); }
    RetCodeT ifDataAzeCorrError(bool& b) override { return Remote(&Stub::ifDataAzeCorrError)(b); }
    RetCodeT ifDataIncCorrError(bool& b) override { return Remote(&Stub::ifDataIncCorrError)(b); }
    RetCodeT setLightMode(TMC::LightT e1, TMC::LightModeT e2) override { return Remote(&Stub::setLightMode)(e1, e2); }
    TMC::LightModeT getLightMode(TMC::LightT e) override
    {
        return Remote(&Stub::getLightMode).UpTo(TMC::LM_NOT_AVAILABLE, TMC::LM_NOT_AVAILABLE, e);
    }

private:
    CMH::ResultObserverC& m_oFinished;
};
} // namespace SEN::QRX
