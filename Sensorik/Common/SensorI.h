#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"
#include "Sensorik/Common/SensorTypes.h"

#include <cstdint>
#include <string>
#include <vector>

namespace SEN {
class AngI;
class AtaI;
class AtaMeasureI;
class AutI;
class CentralServicesI;
class DbgI;
class DistanceI;
class EdmI;
class EdmLoaderI;
class IcdI;
class MotI;
class QrxI;
class RemoteSensorLoaderI;
class RmiI;
class ScoI;
class SensorAdjustI;
class SensorI;
class TmcAdjustI;
class TmcConfigI;
class TmcI;
class TmcMathI;
class ZsMeasureI;
} // namespace SEN
namespace SEN::QRX {
class AngI;
class AtaI;
class AtaSensorI;
class AutI;
class DistanceI;
class EdmI;
class MotI;
class TmcAdjustI;
class TmcConfigI;
class TmcI;
class ZSSensorI;
} // namespace SEN::QRX

namespace SEN {
// Configuration synchronisation; declared with the configurator, only passed on here
class SyncI;

class QrxI;

// Remote instrument; no layer has one
class RmiI {
public:
    virtual ~RmiI() = default;
};

// Remote GNSS antenna; no layer has one
class ScoI {
public:
    virtual ~ScoI() = default;
};

// Driven as a component: init, start, stop(mode), cleanup
class SensorI : public BSS::TSK::SysComponentContainerC {
public:
    // 1 simulated, 2 sensor board
    virtual std::uint16_t getId() const = 0;

    virtual TmcI& getTmc() = 0;
    virtual EdmI& getEdm() = 0;
    virtual AngI& getAng() = 0;
    virtual AtaI& getAta() = 0;
    virtual MotI& getMot() = 0;
    virtual AutI& getAut() = 0;
    virtual CentralServicesI& getCentralServices() = 0;

    // remote-command-level views
    virtual QrxI* getQrx() { return nullptr; }

    virtual ScoI* getSco() { return nullptr; }
    virtual RmiI* getRmi() { return nullptr; }
    virtual RemoteSensorLoaderI* getRemoteSensorLoader() { return nullptr; }
    virtual EdmLoaderI* getEdmLoader() { return nullptr; }
    virtual IcdI* getIcd() { return nullptr; }
    virtual DbgI* getDbg() { return nullptr; }

    // Null: no connection supervision
    virtual BSS::TSK::SubjectC* getConnectionSubject() { return nullptr; }
};

// Null members: not offered
class QrxI {
public:
    virtual ~QrxI() = default;
    virtual QRX::MotI* getQrxMot() = 0;
    virtual QRX::AutI* getQrxAut() = 0;
    virtual QRX::EdmI* getQrxEdm() = 0;
    virtual QRX::AngI* getQrxAng() = 0;
    virtual QRX::AtaI* getQrxAta() = 0;
    virtual QRX::AtaSensorI* getQrxAtaSensor() = 0;
    virtual QRX::ZSSensorI* getQrxZSSensor() = 0;
    virtual QRX::TmcI* getQrxTmc() = 0;
    virtual QRX::TmcConfigI* getQrxTmcConfig() = 0;
    virtual QRX::TmcAdjustI* getQrxTmcAdjust() = 0;
    virtual QRX::DistanceI* getQrxDistance() = 0;
};
} // namespace SEN

// Exported by each sensor layer; the firmware core owns the result
extern "C" SEN::SensorI* createInstance();

namespace SEN {
class IcdI {
public:
    virtual ~IcdI() = default;

    // Block ids; 9 calibration history, 10 country block
    enum SubIdT : uint32_t {};

    virtual RetCodeT ReadCalData(SubIdT, std::vector<uint8_t>&, uint16_t&);
    virtual RetCodeT WriteCalData(SubIdT, const std::vector<uint8_t>&, uint16_t);
    virtual RetCodeT GetCalDataSize(SubIdT, uint16_t&);
};
class EdmLoaderI {
public:
    virtual ~EdmLoaderI() = default;
    virtual RetCodeT startSensor(EDM::INTERFACE_MODE);
    virtual RetCodeT openTolvikTransfer(EDM::LOAD_FW_KIND, uint16_t);
    virtual RetCodeT transfer(const std::string&);
    virtual RetCodeT closeTransfer();
    virtual RetCodeT erase();
};
class EdmI {
public:
    virtual ~EdmI() = default;
    virtual bool isSensorAvailable();
    virtual bool isTolvikLoaderOnly();
    virtual void setSensorAvailableFlag(bool);
    virtual bool isTolvikAvailable();
    virtual RetCodeT getTolvikFWVersion(uint16_t&, uint16_t&);
    virtual RetCodeT getDevice(Device_TypeT&);
    virtual void getSensorIdentifyData(IDENTIFY_TYPE&);
    virtual RetCodeT getFWVersion(uint16_t&, uint16_t&);
    virtual void setInitCommunication(bool);
    virtual void setPort(uint16_t);
    virtual bool isSensorCalibrationCompleted();
    virtual void newHardwareOptions(uint32_t);
    virtual RetCodeT getModeQGL(ON_OFF_TYPE&);
    virtual RetCodeT setModeQGL(ON_OFF_TYPE);
    virtual RetCodeT setIntensQGL(EDM::QGLINTENSITY_TYPE);
    virtual bool isAvailableQGL();
    virtual RetCodeT getModeGQR58(ON_OFF_TYPE&);
    virtual RetCodeT setModeGQR58(ON_OFF_TYPE);
    virtual RetCodeT setIntensGQR58(uint8_t);
    virtual bool isAvailableGQR58();
    virtual RetCodeT getModeLaserpointer(ON_OFF_TYPE&);
    virtual RetCodeT setModeLaserpointer(ON_OFF_TYPE);
    virtual bool isAvailableLaserpointer();
    virtual RetCodeT getModeReticleIll(ON_OFF_TYPE&);
    virtual RetCodeT setModeReticleIll(ON_OFF_TYPE);
    virtual RetCodeT setIntensReticleIll(uint8_t);
    virtual RetCodeT readErrorChannel(uint16_t&);
    virtual bool isAnyMeasurementActive(EDM::MEASUREMENT_TYPE);
    virtual RetCodeT setType(uint32_t);
    virtual RetCodeT setMaxDistanceAllowed(double);
};
class AngI {
public:
    virtual ~AngI() = default;
    virtual bool isSensorCalibrationCompleted();
    virtual void newSensorType(ANG::AccuracyT);
    virtual BSS::TSK::SubjectC* getPasswordSubject();
};
class AtaMeasureI {
public:
    virtual ~AtaMeasureI() = default;
    virtual bool isSensorAvailable();
    virtual bool isTolvikSensorAvailable();
    virtual bool isQTK3SensorReplacementAvailable();
    virtual RetCodeT getSWVersion(int16_t&, int16_t&, int16_t&);
    virtual RetCodeT setFoggyConditions(bool);
    virtual RetCodeT setQuarnMode(bool);
    virtual RetCodeT setFOV(uint16_t);
    virtual RetCodeT storeCollAxis(int32_t, int32_t, bool, bool, bool, bool);
    virtual RetCodeT determineCollAxis(bool, bool);
    virtual RetCodeT initJpegImage(uint16_t, uint16_t, bool, uint16_t, uint32_t&, uint32_t&, uint32_t&);
    virtual RetCodeT getJpegImageBlocks(uint16_t, std::string&);
    virtual RetCodeT setJpegExposureTime(uint16_t);
};
class ZsMeasureI {
public:
    virtual ~ZsMeasureI() = default;
    virtual bool isSensorAvailable();
    virtual bool isTolvikSensorAvailable();
    virtual RetCodeT getVersionNumber(int16_t&, int16_t&, int16_t&);
    virtual bool isSensorCalibrationCompleted();
};
class SensorAdjustI {
public:
    virtual ~SensorAdjustI() = default;
    virtual RetCodeT init();
    virtual RetCodeT measurePoint(bool);
    virtual RetCodeT getCollimation(ATA::CollimationT&, ATA::CollimationT&);
    virtual RetCodeT setCollimation(const ATA::CollimationT&, const ATA::CollimationT&);
};
class AtaI {
public:
    virtual ~AtaI() = default;
    virtual void setInitCommunication(bool);
    virtual void setPort(uint16_t);
    virtual RetCodeT setTargetType(ATA_PRISM);
    virtual RetCodeT setQtkStatus(ON_OFF_TYPE);
    virtual AtaMeasureI& getAtaMeas();
    virtual ZsMeasureI& getZSMeas();
    virtual SensorAdjustI& getSensorAdjust();
};
class TmcAdjustI {
public:
    virtual ~TmcAdjustI() = default;
    virtual RetCodeT adjInit();
    virtual RetCodeT adjGet(double&, double&, double&, double&, double&);
    virtual RetCodeT adjMeasurePoint(bool&);
    virtual RetCodeT adjSet(double, double, double, double, double);
};
class DistanceI {
public:
    virtual ~DistanceI() = default;
    virtual RetCodeT suspend();
    virtual RetCodeT resume();
    virtual RetCodeT startFrequency();
    virtual RetCodeT startSignal();
    virtual bool getEdmResult(double&);
    virtual RetCodeT setHandDist(double);
    virtual RetCodeT getAvgInfo(TMC_DIST_AVERAGE&);
};
class TmcConfigI {
public:
    virtual ~TmcConfigI() = default;
    virtual RetCodeT getStation(TMC_STATION&);
    virtual RetCodeT setStation(const TMC_STATION&);
    virtual RetCodeT getAtmCorr(TMC_ATMOS_TEMPERATURE&);
    virtual RetCodeT setAtmCorr(const TMC_ATMOS_TEMPERATURE&);
    virtual RetCodeT setGeomProjection(const TMC_GEOM_PROJECTION&);
    virtual RetCodeT setRefractiveCorr(const TMC_REFRACTION&);
    virtual RetCodeT getDistPpm(TMC_PPM_CORR&);
    virtual RetCodeT setDistPpm(const TMC_PPM_CORR&);
    virtual RetCodeT setAngleHzOffset(double);
    virtual RetCodeT getAngleHzOffset(double&);
    virtual RetCodeT setDeltaAzimut(double);
    virtual RetCodeT setOrientationFace(TMC_FACE_DEF);
    virtual RetCodeT setPrismCorr(double);
    virtual RetCodeT setPrismType(TMC_AIM_TYPE);
    virtual RetCodeT setAbsDistAcc(double);
    virtual RetCodeT getAbsDistAcc(double&);
    virtual RetCodeT setRelDistAcc(double);
    virtual RetCodeT getRelDistAcc(double&);
    virtual RetCodeT setEdmMode(EDM_MODE);
    virtual RetCodeT setAvgCounterLimit(uint16_t);
    virtual RetCodeT setHeight(const TMC_HEIGHT&);
    virtual RetCodeT setQtkStatus(ON_OFF_TYPE);
    virtual RetCodeT getAngSwitch(TMC_ANG_SWITCH&);
    virtual RetCodeT setAngSwitch(const TMC_ANG_SWITCH&);
    virtual RetCodeT setFoggyStatus(bool);
    virtual RetCodeT setAngleFaceDef(TMC_FACE_DEF);
    virtual RetCodeT setOffsetDist(const TMC_OFFSETDIST&);
    virtual RetCodeT setOffsetMode(TMC_OFFSET_MODE);
};
class TmcMathI {
public:
    virtual ~TmcMathI() = default;
    virtual bool geomReduction(double, double, double&);
    virtual bool geomProjection(double, double, double, double&);
    virtual bool atmCorr(double, double, double, double&);
    virtual bool convHgt2Press(double, double&);
    virtual bool convPress2Hgt(double, double&);
    virtual bool convDryRel2Wet(double, double, double, double&);
    virtual bool convWetDry2Rel(double, double, double, double&);
};
class TmcI {
public:
    virtual ~TmcI() = default;
    virtual RetCodeT MeasAngleOfAim(double&, double&, double&, double&);
    virtual RetCodeT setLightMode(TMC::LightT, TMC::LightModeT);
    virtual TMC::LightModeT getLightMode(TMC::LightT);
    virtual RetCodeT setLaserPlummetIntensity(uint16_t);
    virtual uint16_t getFace();
    virtual uint16_t getInclineState();
    virtual void setAngleInterpolation(bool);
    virtual bool getAngleInterpolation();
    virtual bool isSensorCalibrationCompleted();
    virtual void setSynchronize(bool);
    virtual void updateCoordinate();
    virtual RetCodeT startIncline();
    virtual RetCodeT startAngle();
    virtual RetCodeT startAngle(TMC_INCLINE_PRG, TMC::CalledByT);
    virtual RetCodeT stopAngle();
    virtual RetCodeT stopAngle(TMC_INCLINE_PRG, TMC::CalledByT);
    virtual RetCodeT startDist();
    virtual RetCodeT stopDist(bool);
    virtual bool IsTrackDistance();
    virtual bool IsDistanceMeasurementRunning();
    virtual RetCodeT getMeasurement(bool, uint16_t, TMC::TMC_INTERFACE_MEASURMENT_DATA&);
    virtual uint16_t getLastMeasHandle();
    virtual bool getInclineResult(uint16_t, double&, double&);
    virtual RetCodeT setAutoModeOnlyFastInc(bool);
    virtual RetCodeT getAutoModeOnlyFastInc(bool&);
    virtual RetCodeT SetSubPixel(bool);
    virtual RetCodeT getAccuracySystem(TMC_ACCURACY&);
    virtual TmcConfigI& getConfig();
    virtual TmcAdjustI& getSensorAdjust();
    virtual TmcMathI& getMath();
    virtual DistanceI& getDistance();

    // Accepted, nothing kept
    virtual void connect(SyncI*);

    virtual BSS::TSK::SubjectC* getLightSubject();
    virtual BSS::TSK::SubjectC* getFaceSubject();
    virtual BSS::TSK::SubjectC* getInclienStateSubject();
    virtual BSS::TSK::SubjectC* getDistSubject();
    virtual BSS::TSK::SubjectC* getMeasSubject();
};
class MotI {
public:
    virtual ~MotI() = default;
    virtual bool isMotorized();
    virtual RetCodeT setVelocity(double, double);
    virtual RetCodeT stopVelocityControl();
    virtual RetCodeT setPredictionDuration(uint8_t);
    virtual RetCodeT readLockStatus(MOT_LOCK_STATUS&);
    virtual RetCodeT doRunIn();
    virtual bool isMotOperationTimeExceeded();
    virtual RetCodeT setLimitedSpeed(uint8_t);
    virtual RetCodeT getGearVersion(MOT_GEAR&);
};
class AutI {
public:
    virtual ~AutI() = default;
    virtual RetCodeT getRetCode();
    virtual bool spotDetected();
    virtual RetCodeT abortJob();
    virtual RetCodeT setUserSpiral(const AUT_SEARCH_SPIRAL&);
    virtual RetCodeT setSearchArea(const AUT_SEARCH_AREA&);
    virtual RetCodeT ZS_setRange(int32_t, int32_t);
    virtual RetCodeT ZS_enableRange(bool);
    virtual RetCodeT setLockStatus(ON_OFF_TYPE);
    virtual RetCodeT setQTKStatus(ON_OFF_TYPE);
    virtual void handleDeviceEvent(AUT::DeviceIdT, bool);
    virtual RetCodeT fineAdjust();
    virtual RetCodeT fineAdjust(double, double);
    virtual RetCodeT fineAdjust(double, double, int32_t);
    virtual RetCodeT fineAdjust(double, double, TMC_MEASURE_PRG, TMC_INCLINE_PRG, int32_t);
    virtual RetCodeT callServiceCommand(const std::string&, std::string&);
    virtual RetCodeT search_QTK(uint16_t);
    virtual RetCodeT search_QTK_lostLock();
    virtual RetCodeT search_ZS_window();
    virtual RetCodeT search_ZS_lostLock(uint16_t);
    virtual RetCodeT search_ZS_next(bool);
    virtual RetCodeT changeFace(bool);
    virtual RetCodeT randomPositioningTest();
    virtual RetCodeT makePositioning(double, double);
    virtual RetCodeT lockIn();
    virtual RetCodeT lockOut();
    virtual RetCodeT setDetents(const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&);

    // Accepted, nothing kept
    virtual void connect(SyncI*);

    virtual BSS::TSK::SubjectC* getAutEventSubject();
};
class RemoteSensorLoaderI {
public:
    virtual ~RemoteSensorLoaderI() = default;
    virtual RetCodeT getSensorFWVersion(uint16_t&, uint16_t&, uint16_t&);
    virtual RetCodeT getSensorBootVersion(uint16_t&, uint16_t&, uint16_t&);
    virtual RetCodeT openTransfer(uint32_t);
    virtual RetCodeT transfer(const LOB::TransferDataT&);
    virtual void closeTransfer();
    virtual RetCodeT erase();
    virtual RetCodeT resetFirmwareRecoveryFlag();
};
class CentralServicesI {
public:
    virtual ~CentralServicesI() = default;
    enum DEVICE_TYPE_ID : uint32_t { DEV_FIRST_LINE = 0, DEV_SECOND_LINE = 1 };
    virtual void shutDown(uint16_t);
    virtual RetCodeT getInclinationTemperature(double&);
    virtual RetCodeT getBoardTemperature(double&);
    virtual RetCodeT switchDeviceOn(DEVICE_TYPE_ID, bool);
    virtual RetCodeT uploadEfiFw(bool);
    virtual RetCodeT getSensorActivityCounter(uint32_t&);
    virtual RetCodeT getIDLVersion(uint32_t&);

    // 0 = the sensor firmware is current
    virtual RetCodeT checkSensorVersion();

    // Port controllers call it with (port == 4, on)
    RetCodeT switchDeviceOn(bool bSecondLine, bool bOn);

    virtual BSS::TSK::SubjectC* getTriggerKeySubject();
};
class DbgI {
public:
    virtual ~DbgI() = default;
    virtual bool interpretLine(const std::string&);
};
} // namespace SEN

// remote-command-level views
namespace SEN {
namespace QRX {
class EdmI {
public:
    virtual ~EdmI() = default;
    virtual RetCodeT send(const std::string&);
    virtual RetCodeT receive(std::string&, uint16_t, uint32_t);
    virtual bool isPwdSet();
    virtual bool isSensorCalibrationCompleted();
    virtual RetCodeT getDevice(Device_TypeT&);
    virtual bool isAnyMeasurementActive(EDM::MEASUREMENT_TYPE);
    virtual RetCodeT setAccessoriesAvailableFlag(EDM::ACCESSORIES_TYPE, bool);
    virtual RetCodeT getAccessoriesAvailableFlag(EDM::ACCESSORIES_TYPE, bool&);
    virtual RetCodeT getReticleIllum(uint8_t&);
    virtual RetCodeT getQglIntensity(EDM::QGLINTENSITY_TYPE&);
    virtual RetCodeT setIntensQGL(EDM::QGLINTENSITY_TYPE);
    virtual RetCodeT setIntensGQR58(uint8_t);
    virtual RetCodeT getDLIntens(uint8_t&);
    virtual RetCodeT getDLOperatingTime(double&);
    virtual RetCodeT resetDLOperatingTime();
    virtual RetCodeT setIntensReticleIll(uint8_t);
};
class AngI {
public:
    virtual ~AngI() = default;
    virtual RetCodeT measureAngle(ANG_COMMAND_TYPE, uint32_t, uint16_t, ANG_RESULT_ST&);
    virtual RetCodeT getValue(ANG_PARAM, ANG_PAR_VAL_ST&);
    virtual RetCodeT putValue(ANG_PARAM, const ANG_PAR_VAL_ST&, bool);
    virtual RetCodeT readValueSet(ANG_PARAM_SET, uint16_t, uint16_t&, ANG_LONG_DATA&);
    virtual RetCodeT putValueSet(ANG_PARAM_SET, const ANG_LONG_DATA&);
    virtual RetCodeT setPassword(const ANG_PASS_STR&);
    virtual RetCodeT meas(ANG_SENSOR, ANG_HW_MODE, uint16_t, uint16_t, double&, double&);
    virtual RetCodeT initTap(ANG_CCD_TAP);
    virtual RetCodeT adjustIllum(ANG_CCD_TAP);
    virtual RetCodeT execGeneric(uint16_t, GENERIC_DATA&);
    virtual void startContPic(ANG_CCD_TAP);
    virtual void stopContPic();
};
class AtaSensorI {
public:
    virtual ~AtaSensorI() = default;
    virtual RetCodeT init(INIT_MODE);
    virtual RetCodeT getAccGravity(double, ATA_COORD&);
    virtual RetCodeT getDevAngle(double, bool, ATA_ANGLE&);
    virtual RetCodeT getTemp(double&);
    virtual RetCodeT power(ON_OFF_TYPE, STOP_MODE);
    virtual RetCodeT getGravity(ATA_COORD&);
    virtual RetCodeT getSWVersion(int16_t&, int16_t&, int16_t&);
    virtual RetCodeT readCalibPar(bool, bool, AUT_CALIBSCAN_TYPE, ATA_CALIB&, ATA_ZERO_COORD&);
    virtual RetCodeT readCalibPar(bool, bool, AUT_CALIBSCAN_TYPE, ATA_CALIB&, ATA_ZERO_COORD&, ATA_TEMP_GRAD&);
    virtual RetCodeT setImagePar(const ATA_PARAM&);
    virtual RetCodeT setMaxIll(uint16_t, uint16_t);
    virtual RetCodeT getMaxIll(uint16_t&, uint16_t&);
    virtual RetCodeT setPwd(const ATA_PASS_STR&);
    virtual RetCodeT setMonitor(ON_OFF_TYPE);
    virtual RetCodeT storeCalibPar(const ATA_CALIB&, bool, AUT_CALIBSCAN_TYPE);
    virtual RetCodeT storeGradient(const ATA_TEMP_GRAD&, bool);
    virtual RetCodeT setFOV(uint16_t);
    virtual RetCodeT getFOV(uint16_t&);
    virtual RetCodeT readStatus(ATA_STATUS&);
    virtual RetCodeT getDevAngleMT(ATA_MT_MODE, int16_t, int16_t, ATA_MT_ANGLE&);
};
class ZSSensorI {
public:
    virtual ~ZSSensorI() = default;
    virtual RetCodeT init(INIT_MODE);
    virtual RetCodeT measureTemp(int16_t&);
    virtual RetCodeT diagnostic(uint16_t&);
    virtual RetCodeT storeHzOffset(double);
    virtual RetCodeT storeVDistortion(double);
    virtual RetCodeT readCalData(ATA_ZS_DATA_TY&);
    virtual RetCodeT isAvailable(bool&);
    virtual RetCodeT getDistAndSignal(ATA_ZS_DISTSIG_ST&);
    virtual RetCodeT getDist(ATA_ZS_DIST_ST&);
    virtual RetCodeT getVersionNumber(int16_t&, int16_t&, int16_t&);
    virtual RetCodeT switchLaser(ON_OFF_TYPE);
    virtual RetCodeT setSwellValueWeak(int16_t);
    virtual RetCodeT getSwellValueWeak(int16_t&);
    virtual RetCodeT setSwellValueStrong(int16_t);
    virtual RetCodeT getSwellValueStrong(int16_t&);
    virtual RetCodeT setPWMCoeff(uint16_t);
    virtual RetCodeT getPWMCoeff(uint16_t&);
    virtual RetCodeT readErrorChanel(int16_t&, bool);
};
class AtaI {
public:
    virtual ~AtaI() = default;
    virtual RetCodeT sendCommand(const std::string&);
    virtual RetCodeT receiveResult(std::string&, uint32_t);
    virtual RetCodeT setBaudrate(uint16_t);
};
class TmcAdjustI {
public:
    virtual ~TmcAdjustI() = default;
    virtual RetCodeT getInclineIndex(TMC_INCLINE_INDEX&);
    virtual RetCodeT getInclineRawIndex(TMC_INCLINE_RAW_INDEX&);
    virtual RetCodeT getInclineCross(TMC_INCLINE_CROSS&);
    virtual RetCodeT setInclineCross(const TMC_INCLINE_CROSS&);
    virtual RetCodeT getInclineTempInd(TMC_INCLINE_INDEX_TEMP&);
    virtual RetCodeT setInclineTempInd(const TMC_INCLINE_INDEX_TEMP&);
    virtual RetCodeT getInclineTempFact(TMC_INCLINE_FACT_TEMP&);
    virtual RetCodeT getInclineTime(TMC_INCLINE_TIME&);
    virtual RetCodeT setInclineTime(const TMC_INCLINE_TIME&);
    virtual RetCodeT getInclineTempDrift(TMC_INCLINE_DRIFT&);
    virtual RetCodeT getAngleVIndex(double&);
    virtual RetCodeT getAngleColFault(double&);
    virtual RetCodeT getAngleAxisFault(double&);
    virtual RetCodeT getAngleRawIndex(double&);
    virtual RetCodeT getAngleV_VITemp(double&);
    virtual RetCodeT getAngleColTemp(double&);
    virtual RetCodeT getAngleService(TMC_ANGLE_SRV&);
    virtual RetCodeT setAngleV_VITemp(double);
    virtual RetCodeT setAngleColTemp(double);
    virtual RetCodeT getTiltingAmplitude(double&);
    virtual RetCodeT srvHzCol(const TMC_RAW_ANGLE&, const TMC_ANGLE&, const TMC_RAW_ANGLE&, const TMC_ANGLE&);
    virtual RetCodeT srvTiltAxis(const TMC_RAW_ANGLE&, const TMC_ANGLE&, const TMC_RAW_ANGLE&, const TMC_ANGLE&);
    virtual RetCodeT srvVerIndex(const TMC_RAW_ANGLE&, const TMC_RAW_ANGLE&);
    virtual RetCodeT setAngleRawIndex(double);
    virtual RetCodeT srvVerRawIndex(const TMC_RAW_ANGLE&, const TMC_RAW_ANGLE&);
    virtual RetCodeT srvInclineIndex(const TMC_RAW_INCLINE&, const TMC_RAW_INCLINE&);
    virtual RetCodeT srvRawInclineIndex(const TMC_RAW_INCLINE&, const TMC_RAW_INCLINE&);
};
class DistanceI {
public:
    virtual ~DistanceI() = default;
    virtual RetCodeT getSignal(TMC_EDM_SIGNAL&);
    virtual RetCodeT quickDist(TMC_HZ_V_ANG&, double&);
    virtual RetCodeT setHandDist(double, double, TMC_INCLINE_PRG);
    virtual RetCodeT getEdmMode(EDM_MODE&);
    virtual RetCodeT getActiveDistProgram(TMC_MEASURE_PRG&);
};
class TmcConfigI {
public:
    virtual ~TmcConfigI() = default;
    virtual RetCodeT getAngSwitch(TMC_ANG_SWITCH&);
    virtual RetCodeT getStation(TMC_STATION&);
    virtual RetCodeT getAngleHzOffset(double&);
    virtual RetCodeT getAtmCorr(TMC_ATMOS_TEMPERATURE&);
    virtual RetCodeT getRefractiveCorr(TMC_REFRACTION&);
    virtual RetCodeT setRefractiveMethod(uint16_t);
    virtual RetCodeT getRefractiveMethod(uint16_t&);
    virtual RetCodeT getSlopeDistCorr(double&, double&);
    virtual RetCodeT getStabChkLev(TMC_STAB_CHK&);
    virtual RetCodeT setStabChkLev(TMC_STAB_CHK);
    virtual RetCodeT setMeasureTime(uint32_t, uint32_t, uint32_t);
    virtual RetCodeT setMeasureTime(uint32_t, uint32_t);
    virtual RetCodeT getMeasureTime(uint32_t&, uint32_t&, uint32_t&);
    virtual RetCodeT getMeasureTime(uint32_t&, uint32_t&);
    virtual RetCodeT setOrientation(double);
    virtual RetCodeT getAngleFaceDef(TMC_FACE_DEF&);
};
class TmcI {
public:
    virtual ~TmcI() = default;
    virtual RetCodeT getAllCoord(uint32_t, int32_t&, int32_t&, int32_t&, TMC_DISTANCE&, TMC_COORDINATE&,
                                 TMC_RAW_MEASURE&, TMC_QTK&, TMC_QTK&, bool, TMC_INCLINE_PRG),
        getIncline(TMC_INCLINE_MODE, TMC_INCLINE&, TMC_RAW_INCLINE&), getActInclineState(TMC_INCLINE_STATUS&),
        getAngle(TMC_ANGLE&, ATA_ANGLE&, TMC_RAW_INCLINE&, TMC_RAW_ANGLE&, TMC_INCLINE_PRG, bool),
        getAdjustmentInfo(uint32_t&, uint32_t&), doMeasure(TMC_MEASURE_PRG),
        doMeasure(TMC_MEASURE_PRG, TMC_INCLINE_PRG), doMeasure(TMC_MEASURE_PRG, TMC_INCLINE_PRG, TMC_INCLINE_MODE),
        MeasAngleOfAim(double&, double&, double&, double&);
    virtual uint16_t getFace();
    virtual RetCodeT getPrismCorr(double&);
    virtual RetCodeT getHeight(TMC_HEIGHT&);
    virtual RetCodeT ifDataAzeCorrError(bool&);
    virtual RetCodeT ifDataIncCorrError(bool&);
    virtual RetCodeT setLightMode(TMC::LightT, TMC::LightModeT);
    virtual TMC::LightModeT getLightMode(TMC::LightT);
};
class MotI {
public:
    virtual ~MotI() = default;
    virtual RetCodeT getCtrlPar(MOT_MODE, CTRL_PHASE, MOT_VOLTAGE, uint16_t, double&, double&, double&, double&,
                                double&, double&);
    virtual RetCodeT setMotDrv(const MOT_COM_PAIR&, bool);
    virtual RetCodeT readMotionPar(MOT_MOTIONPAR&);
    virtual RetCodeT setMotionPar(const MOT_MOTIONPAR&, bool);
    virtual RetCodeT readTol(MOT_POSTOL&);
    virtual RetCodeT setTol(const MOT_POSTOL&, bool);
    virtual RetCodeT readMode(MOT_MODE&);
    virtual RetCodeT readStatus(MOT_STATUS&);
    virtual RetCodeT readKnobParameter(MOT_KNOBPAR&);
    virtual RetCodeT setKnobParameter(const MOT_KNOBPAR&, bool);
    virtual RetCodeT init(INIT_MODE);
    virtual RetCodeT stop(STOP_MODE);
    virtual RetCodeT setGearVersion(MOT_GEAR);
    virtual RetCodeT getGearVersion(MOT_GEAR&);
    virtual RetCodeT readCtrlPar(MOT_MODE, CTRL_PHASE, uint16_t, double&, double&, double&, double&, double&, double&);
    virtual RetCodeT setCtrlPar(MOT_MODE, CTRL_PHASE, MOT_VOLTAGE, uint16_t, double, double, double, double, double,
                                double, bool);
    virtual RetCodeT setActOffset(double, double, double, double);
    virtual RetCodeT getActOffset(double&, double&, double&, double&);
    virtual RetCodeT checkCalib(bool&);
    virtual RetCodeT resetMotOperatingTime();
    virtual RetCodeT getMotOperatingTime(double&);
    virtual RetCodeT setMotServiceInterval(double);
    virtual RetCodeT stopController(MOT_STOPMODE);
    virtual RetCodeT startController(MOT_MODE);
    virtual RetCodeT setVelocity(const MOT_COM_PAIR&);
    virtual RetCodeT readLockStatus(MOT_LOCK_STATUS&);
    virtual RetCodeT setEncoderParameter(int32_t, bool, uint16_t, bool);
    virtual RetCodeT getEncoderParameter(int32_t&, bool&, uint16_t&);
    virtual RetCodeT setInfoMode(int32_t);
    virtual bool isMotorized();
    virtual void startEncoderSum();
    virtual void stopEncoderSum();
    virtual void getEncodersum(MotEnCoderT&);
    virtual RetCodeT getEncoderMotion(MotEnCoderT&);
    virtual RetCodeT getMotorTemp(MOT_TEMP_ID, double&);
};
class AutI {
public:
    virtual ~AutI() = default;
    virtual RetCodeT ZS_searchNext(int32_t, bool);
    virtual RetCodeT ZS_searchWindow();
    virtual RetCodeT ZS_searchLostLock(uint16_t);
    virtual RetCodeT search(double, double);
    virtual RetCodeT searchLostLock();
    virtual RetCodeT getUserSpiral(AUT_SEARCH_SPIRAL&);
    virtual RetCodeT getSearchArea(AUT_SEARCH_AREA&);
    virtual RetCodeT readGearTestData(int32_t, int32_t&, AUT_GEAR_TEST_DATA&);
    virtual RetCodeT setServiceMode(const std::string&);
    virtual RetCodeT getServiceModeResult(std::string&);
    virtual RetCodeT init(INIT_MODE);
    virtual RetCodeT stop(STOP_MODE);
    virtual RetCodeT makePositioning(double, double, AUT_POSMODE, AUT_QTKMODE);
    virtual RetCodeT fastPositioning(double, double, double, AUT_QTKMODE);
    virtual RetCodeT quickPosit(const MOT_COM_PAIR&, double);
    virtual RetCodeT changeFace(AUT_POSMODE, AUT_QTKMODE);
    virtual RetCodeT setTol(const AUT_POSTOL&);
    virtual RetCodeT lockIn();
    virtual RetCodeT lockOut();
    virtual RetCodeT getLockStatus(ON_OFF_TYPE&);
    virtual RetCodeT getQTKStatus(ON_OFF_TYPE&);
    virtual RetCodeT readTol(AUT_POSTOL&);
    virtual RetCodeT getFineAdjustMode(AUT_ADJMODE&);
    virtual RetCodeT setFineAdjustMode(AUT_ADJMODE);
    virtual RetCodeT setTimeout(const AUT_TIMEOUT&);
    virtual RetCodeT readTimeout(AUT_TIMEOUT&);
    virtual RetCodeT setDetents(const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&);
    virtual RetCodeT getDetents(AUT_DETENT&, AUT_DETENT&, AUT_DETENT&, AUT_DETENT&);
    virtual RetCodeT enableDetents(bool, bool, bool, bool);
    virtual RetCodeT getDevice(AUT_DEVTYPE&);
    virtual RetCodeT doCalibScan(AUT_CALIBSCAN_TYPE, AUT_CALPAR&);
    virtual RetCodeT startCalibScan(AUT_CALIBSCAN_TYPE);
    virtual RetCodeT startControllerCalib(bool);
    virtual RetCodeT startGearTest(bool);
    virtual RetCodeT getJobProgress(int16_t&);
    virtual RetCodeT getCalibScanResult(AUT_CALPAR&);
    virtual RetCodeT getGearTestResult();
    virtual RetCodeT getControllerCalibResult();
    virtual RetCodeT abortJob();
    virtual RetCodeT startCalibration(AUT_CALIB_ID, bool);
    virtual RetCodeT getCalibResult(AUT_RESULT_ID, double&, int32_t&);
    virtual RetCodeT measurePoint(bool, bool, uint16_t, bool, double, double, bool, double, double, double&, double&,
                                  double&, double&, double&, double&);
    virtual RetCodeT setInfoMode(int32_t);

    // Job, then its two results
    virtual RetCodeT ZS_findOffset(double&, double&);
    virtual RetCodeT ZS_checkSignal(int16_t&, int16_t&);

    virtual RetCodeT startMakePositioning(double, double, AUT_POSMODE, AUT_QTKMODE);
    virtual RetCodeT startChangeFace(AUT_POSMODE, AUT_QTKMODE);
    virtual RetCodeT startSearch(double, double);
    virtual RetCodeT startFineAdjust(double, double);
    virtual RetCodeT waitForJobResult(uint32_t ulTimeoutMs);
};
} // namespace QRX
} // namespace SEN
