#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"
#include "Sensorik/Common/SensorTypes.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace SEN {
class AngI;
class AtaI;
class AutI;
class CentralServicesI;
class DbgI;
class EdmI;
class EdmLoaderI;
class IcdI;
class MotI;
class QrxI;
class RemoteSensorLoaderI;
class TmcI;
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

// Remote instrument; no layer has one
class RmiI {
public:
    enum PowerStateT : std::uint32_t { PS_EXTERNAL = 0, PS_INTERNAL = 2, PS_UNKNOWN = 4 };
    struct BatteryT {
        std::uint32_t ulNumber = 0xFFFFFFFF; // as made: none
        std::uint8_t ucLevel = 0;
        std::uint16_t unValue = 0;
    };

    virtual ~RmiI() = default;
    virtual RetCodeT getBatteryStatus(PowerStateT&, std::array<BatteryT, 3>&) { return CPI::RC_NOT_OFFERED; }

    // RC_FAILED: the instrument is of another type than the one set
    virtual RetCodeT getStatus() { return CPI::RC_NOT_OFFERED; }

    virtual void setInstrument(const std::string& /* strKey */, std::uint32_t /* ulParameter */) {}
    virtual RetCodeT getIdentification(std::uint16_t& /* unKind */, std::uint32_t& /* ulFeatures */)
    {
        return CPI::RC_NOT_OFFERED;
    }
};

// Remote GNSS antenna; no layer has one
class ScoI {
public:
    virtual ~ScoI() = default;
    virtual bool isAntennaPresent() { return false; }
    virtual bool isSwitchedOn() { return false; }
    virtual RetCodeT switchOn(bool) { return CPI::RC_NOT_OFFERED; }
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

    // Remote-command-level views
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

// The sub-interfaces. Every operation has a default body that offers nothing; a layer overrides what it has.
namespace SEN {
class IcdI {
public:
    virtual ~IcdI() = default;

    // Block ids; 9 calibration history, 10 country block
    enum SubIdT : uint32_t {};

    virtual RetCodeT ReadCalData(SubIdT, std::vector<uint8_t>&, uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT WriteCalData(SubIdT, const std::vector<uint8_t>&, uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT GetCalDataSize(SubIdT, uint16_t&) { return CPI::RC_NOT_OFFERED; }
};
class EdmLoaderI {
public:
    virtual ~EdmLoaderI() = default;
    virtual RetCodeT startSensor(EDM::INTERFACE_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT openTolvikTransfer(EDM::LOAD_FW_KIND, uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT transfer(const std::string&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT closeTransfer() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT erase() { return CPI::RC_NOT_OFFERED; }
};
class EdmI {
public:
    virtual ~EdmI() = default;
    virtual bool isSensorAvailable() { return false; }
    virtual bool isTolvikLoaderOnly() { return false; }
    virtual void setSensorAvailableFlag(bool) {}
    virtual bool isTolvikAvailable() { return false; }
    virtual RetCodeT getTolvikFWVersion(uint16_t&, uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDevice(Device_TypeT&) { return CPI::RC_NOT_OFFERED; }
    virtual void getSensorIdentifyData(IDENTIFY_TYPE&) {}
    virtual RetCodeT getFWVersion(uint16_t&, uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual void setInitCommunication(bool) {}
    virtual void setPort(uint16_t) {}
    virtual bool isSensorCalibrationCompleted() { return false; }
    virtual void newHardwareOptions(uint32_t) {}
    virtual RetCodeT getModeQGL(ON_OFF_TYPE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setModeQGL(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setIntensQGL(EDM::QGLINTENSITY_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual bool isAvailableQGL() { return false; }
    virtual RetCodeT getModeGQR58(ON_OFF_TYPE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setModeGQR58(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setIntensGQR58(uint8_t) { return CPI::RC_NOT_OFFERED; }
    virtual bool isAvailableGQR58() { return false; }
    virtual RetCodeT getModeLaserpointer(ON_OFF_TYPE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setModeLaserpointer(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual bool isAvailableLaserpointer() { return false; }
    virtual RetCodeT getModeReticleIll(ON_OFF_TYPE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setModeReticleIll(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setIntensReticleIll(uint8_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readErrorChannel(uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual bool isAnyMeasurementActive(EDM::MEASUREMENT_TYPE) { return false; }
    virtual RetCodeT setType(uint32_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setMaxDistanceAllowed(double) { return CPI::RC_NOT_OFFERED; }
};
class AngI {
public:
    virtual ~AngI() = default;
    virtual bool isSensorCalibrationCompleted() { return false; }
    virtual void newSensorType(ANG::AccuracyT) {}
    virtual BSS::TSK::SubjectC* getPasswordSubject() { return nullptr; }
};
class AtaMeasureI {
public:
    virtual ~AtaMeasureI() = default;
    virtual bool isSensorAvailable() { return false; }
    virtual bool isTolvikSensorAvailable() { return false; }
    virtual bool isQTK3SensorReplacementAvailable() { return false; }
    virtual RetCodeT getSWVersion(int16_t&, int16_t&, int16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setFoggyConditions(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setQuarnMode(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setFOV(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT storeCollAxis(int32_t, int32_t, bool, bool, bool, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT determineCollAxis(bool, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT initJpegImage(uint16_t, uint16_t, bool, uint16_t, uint32_t&, uint32_t&, uint32_t&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT getJpegImageBlocks(uint16_t, std::string&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setJpegExposureTime(uint16_t) { return CPI::RC_NOT_OFFERED; }
};
class ZsMeasureI {
public:
    virtual ~ZsMeasureI() = default;
    virtual bool isSensorAvailable() { return false; }
    virtual bool isTolvikSensorAvailable() { return false; }
    virtual RetCodeT getVersionNumber(int16_t&, int16_t&, int16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual bool isSensorCalibrationCompleted() { return false; }
};
class SensorAdjustI {
public:
    virtual ~SensorAdjustI() = default;
    virtual RetCodeT init() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT measurePoint(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getCollimation(ATA::CollimationT&, ATA::CollimationT&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setCollimation(const ATA::CollimationT&, const ATA::CollimationT&) { return CPI::RC_NOT_OFFERED; }
};
class AtaI {
public:
    virtual ~AtaI() = default;
    virtual void setInitCommunication(bool) {}
    virtual void setPort(uint16_t) {}
    virtual RetCodeT setTargetType(ATA_PRISM) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setQtkStatus(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual AtaMeasureI& getAtaMeas();
    virtual ZsMeasureI& getZSMeas();
    virtual SensorAdjustI& getSensorAdjust();
};
class TmcAdjustI {
public:
    virtual ~TmcAdjustI() = default;
    virtual RetCodeT adjInit() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT adjGet(double&, double&, double&, double&, double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT adjMeasurePoint(bool&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT adjSet(double, double, double, double, double) { return CPI::RC_NOT_OFFERED; }
};
class DistanceI {
public:
    virtual ~DistanceI() = default;
    virtual RetCodeT suspend() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT resume() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startFrequency() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startSignal() { return CPI::RC_NOT_OFFERED; }
    virtual bool getEdmResult(double&) { return false; }
    virtual RetCodeT setHandDist(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAvgInfo(TMC_DIST_AVERAGE&) { return CPI::RC_NOT_OFFERED; }
};
class TmcConfigI {
public:
    virtual ~TmcConfigI() = default;
    virtual RetCodeT getStation(TMC_STATION&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setStation(const TMC_STATION&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAtmCorr(TMC_ATMOS_TEMPERATURE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAtmCorr(const TMC_ATMOS_TEMPERATURE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setGeomProjection(const TMC_GEOM_PROJECTION&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setRefractiveCorr(const TMC_REFRACTION&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDistPpm(TMC_PPM_CORR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setDistPpm(const TMC_PPM_CORR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAngleHzOffset(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleHzOffset(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setDeltaAzimut(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setOrientationFace(TMC_FACE_DEF) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setPrismCorr(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setPrismType(TMC_AIM_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAbsDistAcc(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAbsDistAcc(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setRelDistAcc(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getRelDistAcc(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setEdmMode(EDM_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAvgCounterLimit(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setHeight(const TMC_HEIGHT&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setQtkStatus(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngSwitch(TMC_ANG_SWITCH&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAngSwitch(const TMC_ANG_SWITCH&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setFoggyStatus(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAngleFaceDef(TMC_FACE_DEF) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setOffsetDist(const TMC_OFFSETDIST&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setOffsetMode(TMC_OFFSET_MODE) { return CPI::RC_NOT_OFFERED; }
};
// Atmosphere and projection: hPa, °C, %, metres, ppm. False and output unchanged outside the valid ranges.
class TmcMathI {
public:
    virtual ~TmcMathI() = default;
    virtual bool geomReduction(double dHeight, double dRadius, double& dPpm);
    virtual bool geomProjection(double dOffset, double dScale, double dRadius, double& dPpm);
    virtual bool atmCorr(double dPressure, double dDryTemp, double dWetTemp, double& dPpm);
    virtual bool convHgt2Press(double dHeight, double& dPressure);
    virtual bool convPress2Hgt(double dPressure, double& dHeight);
    virtual bool convDryRel2Wet(double dPressure, double dDryTemp, double dHumidity, double& dWetTemp);
    virtual bool convWetDry2Rel(double dPressure, double dWetTemp, double dDryTemp, double& dHumidity);
};
class TmcI {
public:
    virtual ~TmcI() = default;
    virtual RetCodeT MeasAngleOfAim(double&, double&, double&, double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setLightMode(TMC::LightT, TMC::LightModeT) { return CPI::RC_NOT_OFFERED; }
    virtual TMC::LightModeT getLightMode(TMC::LightT) { return {}; }
    virtual RetCodeT setLaserPlummetIntensity(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual uint16_t getFace() { return {}; }
    virtual uint16_t getInclineState() { return {}; }
    virtual void setAngleInterpolation(bool) {}
    virtual bool getAngleInterpolation() { return false; }
    virtual bool isSensorCalibrationCompleted() { return false; }
    virtual void setSynchronize(bool) {}
    virtual void updateCoordinate() {}
    virtual RetCodeT startIncline() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startAngle() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startAngle(TMC_INCLINE_PRG, TMC::CalledByT) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT stopAngle() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT stopAngle(TMC_INCLINE_PRG, TMC::CalledByT) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startDist() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT stopDist(bool) { return CPI::RC_NOT_OFFERED; }
    virtual bool IsTrackDistance() { return false; }
    virtual bool IsDistanceMeasurementRunning() { return false; }
    virtual RetCodeT getMeasurement(bool, uint16_t, TMC::TMC_INTERFACE_MEASURMENT_DATA&) { return CPI::RC_NOT_OFFERED; }
    virtual uint16_t getLastMeasHandle() { return {}; }
    virtual bool getInclineResult(uint16_t, double&, double&) { return false; }
    virtual RetCodeT setAutoModeOnlyFastInc(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAutoModeOnlyFastInc(bool&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT SetSubPixel(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAccuracySystem(TMC_ACCURACY&) { return CPI::RC_NOT_OFFERED; }
    virtual TmcConfigI& getConfig();
    virtual TmcAdjustI& getSensorAdjust();
    virtual TmcMathI& getMath();
    virtual DistanceI& getDistance();

    // Accepted, nothing kept
    virtual void connect(SyncI*) {}

    virtual BSS::TSK::SubjectC* getLightSubject() { return nullptr; }
    virtual BSS::TSK::SubjectC* getFaceSubject() { return nullptr; }
    virtual BSS::TSK::SubjectC* getInclienStateSubject() { return nullptr; }
    virtual BSS::TSK::SubjectC* getDistSubject() { return nullptr; }
    virtual BSS::TSK::SubjectC* getMeasSubject() { return nullptr; }
};
class MotI {
public:
    virtual ~MotI() = default;
    virtual bool isMotorized() { return false; }
    virtual RetCodeT setVelocity(double, double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT stopVelocityControl() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setPredictionDuration(uint8_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readLockStatus(MOT_LOCK_STATUS&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT doRunIn() { return CPI::RC_NOT_OFFERED; }
    virtual bool isMotOperationTimeExceeded() { return false; }
    virtual RetCodeT setLimitedSpeed(uint8_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getGearVersion(MOT_GEAR&) { return CPI::RC_NOT_OFFERED; }
};
class AutI {
public:
    virtual ~AutI() = default;
    virtual RetCodeT getRetCode() { return CPI::RC_NOT_OFFERED; }
    virtual bool spotDetected() { return false; }
    virtual RetCodeT abortJob() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setUserSpiral(const AUT_SEARCH_SPIRAL&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setSearchArea(const AUT_SEARCH_AREA&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT ZS_setRange(int32_t, int32_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT ZS_enableRange(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setLockStatus(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setQTKStatus(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual void handleDeviceEvent(AUT::DeviceIdT, bool) {}
    virtual RetCodeT fineAdjust() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT fineAdjust(double, double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT fineAdjust(double, double, int32_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT fineAdjust(double, double, TMC_MEASURE_PRG, TMC_INCLINE_PRG, int32_t)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT callServiceCommand(const std::string&, std::string&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT search_QTK(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT search_QTK_lostLock() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT search_ZS_window() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT search_ZS_lostLock(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT search_ZS_next(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT changeFace(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT randomPositioningTest() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT makePositioning(double, double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT lockIn() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT lockOut() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setDetents(const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&)
    {
        return CPI::RC_NOT_OFFERED;
    }

    // Accepted, nothing kept
    virtual void connect(SyncI*) {}

    virtual BSS::TSK::SubjectC* getAutEventSubject() { return nullptr; }
};
class RemoteSensorLoaderI {
public:
    virtual ~RemoteSensorLoaderI() = default;
    virtual RetCodeT getSensorFWVersion(uint16_t&, uint16_t&, uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getSensorBootVersion(uint16_t&, uint16_t&, uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT openTransfer(uint32_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT transfer(const LOB::TransferDataT&) { return CPI::RC_NOT_OFFERED; }
    virtual void closeTransfer() {}
    virtual RetCodeT erase() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT resetFirmwareRecoveryFlag() { return CPI::RC_NOT_OFFERED; }
};
class CentralServicesI {
public:
    virtual ~CentralServicesI() = default;
    enum DEVICE_TYPE_ID : uint32_t { DEV_FIRST_LINE = 0, DEV_SECOND_LINE = 1 };
    virtual void shutDown(uint16_t) {}
    virtual RetCodeT getInclinationTemperature(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getBoardTemperature(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT switchDeviceOn(DEVICE_TYPE_ID, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT uploadEfiFw(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getSensorActivityCounter(uint32_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getIDLVersion(uint32_t&) { return CPI::RC_NOT_OFFERED; }

    // 0 = the sensor firmware is current
    virtual RetCodeT checkSensorVersion() { return CPI::RC_NOT_OFFERED; }

    // Port controllers call it with (port == 4, on)
    RetCodeT switchDeviceOn(bool bSecondLine, bool bOn);

    virtual BSS::TSK::SubjectC* getTriggerKeySubject() { return nullptr; }
};
class DbgI {
public:
    virtual ~DbgI() = default;
    virtual bool interpretLine(const std::string&) { return false; }
};
} // namespace SEN

// Remote-command-level views
namespace SEN {
namespace QRX {
class EdmI {
public:
    virtual ~EdmI() = default;
    virtual RetCodeT send(const std::string&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT receive(std::string&, uint16_t, uint32_t) { return CPI::RC_NOT_OFFERED; }
    virtual bool isPwdSet() { return false; }
    virtual bool isSensorCalibrationCompleted() { return false; }
    virtual RetCodeT getDevice(Device_TypeT&) { return CPI::RC_NOT_OFFERED; }
    virtual bool isAnyMeasurementActive(EDM::MEASUREMENT_TYPE) { return false; }
    virtual RetCodeT setAccessoriesAvailableFlag(EDM::ACCESSORIES_TYPE, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAccessoriesAvailableFlag(EDM::ACCESSORIES_TYPE, bool&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getReticleIllum(uint8_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getQglIntensity(EDM::QGLINTENSITY_TYPE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setIntensQGL(EDM::QGLINTENSITY_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setIntensGQR58(uint8_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDLIntens(uint8_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDLOperatingTime(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT resetDLOperatingTime() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setIntensReticleIll(uint8_t) { return CPI::RC_NOT_OFFERED; }
};
class AngI {
public:
    virtual ~AngI() = default;
    virtual RetCodeT measureAngle(ANG_COMMAND_TYPE, uint32_t, uint16_t, ANG_RESULT_ST&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getValue(ANG_PARAM, ANG_PAR_VAL_ST&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT putValue(ANG_PARAM, const ANG_PAR_VAL_ST&, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readValueSet(ANG_PARAM_SET, uint16_t, uint16_t&, ANG_LONG_DATA&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT putValueSet(ANG_PARAM_SET, const ANG_LONG_DATA&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setPassword(const ANG_PASS_STR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT meas(ANG_SENSOR, ANG_HW_MODE, uint16_t, uint16_t, double&, double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT initTap(ANG_CCD_TAP) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT adjustIllum(ANG_CCD_TAP) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT execGeneric(uint16_t, GENERIC_DATA&) { return CPI::RC_NOT_OFFERED; }
    virtual void startContPic(ANG_CCD_TAP) {}
    virtual void stopContPic() {}
};
class AtaSensorI {
public:
    virtual ~AtaSensorI() = default;
    virtual RetCodeT init(INIT_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAccGravity(double, ATA_COORD&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDevAngle(double, bool, ATA_ANGLE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getTemp(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT power(ON_OFF_TYPE, STOP_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getGravity(ATA_COORD&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getSWVersion(int16_t&, int16_t&, int16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readCalibPar(bool, bool, AUT_CALIBSCAN_TYPE, ATA_CALIB&, ATA_ZERO_COORD&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT readCalibPar(bool, bool, AUT_CALIBSCAN_TYPE, ATA_CALIB&, ATA_ZERO_COORD&, ATA_TEMP_GRAD&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT setImagePar(const ATA_PARAM&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setMaxIll(uint16_t, uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getMaxIll(uint16_t&, uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setPwd(const ATA_PASS_STR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setMonitor(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT storeCalibPar(const ATA_CALIB&, bool, AUT_CALIBSCAN_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT storeGradient(const ATA_TEMP_GRAD&, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setFOV(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getFOV(uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readStatus(ATA_STATUS&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDevAngleMT(ATA_MT_MODE, int16_t, int16_t, ATA_MT_ANGLE&) { return CPI::RC_NOT_OFFERED; }
};
class ZSSensorI {
public:
    virtual ~ZSSensorI() = default;
    virtual RetCodeT init(INIT_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT measureTemp(int16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT diagnostic(uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT storeHzOffset(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT storeVDistortion(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readCalData(ATA_ZS_DATA_TY&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT isAvailable(bool&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDistAndSignal(ATA_ZS_DISTSIG_ST&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDist(ATA_ZS_DIST_ST&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getVersionNumber(int16_t&, int16_t&, int16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT switchLaser(ON_OFF_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setSwellValueWeak(int16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getSwellValueWeak(int16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setSwellValueStrong(int16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getSwellValueStrong(int16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setPWMCoeff(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getPWMCoeff(uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readErrorChanel(int16_t&, bool) { return CPI::RC_NOT_OFFERED; }
};
class AtaI {
public:
    virtual ~AtaI() = default;
    virtual RetCodeT sendCommand(const std::string&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT receiveResult(std::string&, uint32_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setBaudrate(uint16_t) { return CPI::RC_NOT_OFFERED; }
};
class TmcAdjustI {
public:
    virtual ~TmcAdjustI() = default;
    virtual RetCodeT getInclineIndex(TMC_INCLINE_INDEX&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getInclineRawIndex(TMC_INCLINE_RAW_INDEX&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getInclineCross(TMC_INCLINE_CROSS&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setInclineCross(const TMC_INCLINE_CROSS&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getInclineTempInd(TMC_INCLINE_INDEX_TEMP&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setInclineTempInd(const TMC_INCLINE_INDEX_TEMP&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getInclineTempFact(TMC_INCLINE_FACT_TEMP&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getInclineTime(TMC_INCLINE_TIME&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setInclineTime(const TMC_INCLINE_TIME&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getInclineTempDrift(TMC_INCLINE_DRIFT&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleVIndex(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleColFault(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleAxisFault(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleRawIndex(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleV_VITemp(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleColTemp(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleService(TMC_ANGLE_SRV&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAngleV_VITemp(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAngleColTemp(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getTiltingAmplitude(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT srvHzCol(const TMC_RAW_ANGLE&, const TMC_ANGLE&, const TMC_RAW_ANGLE&, const TMC_ANGLE&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT srvTiltAxis(const TMC_RAW_ANGLE&, const TMC_ANGLE&, const TMC_RAW_ANGLE&, const TMC_ANGLE&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT srvVerIndex(const TMC_RAW_ANGLE&, const TMC_RAW_ANGLE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setAngleRawIndex(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT srvVerRawIndex(const TMC_RAW_ANGLE&, const TMC_RAW_ANGLE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT srvInclineIndex(const TMC_RAW_INCLINE&, const TMC_RAW_INCLINE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT srvRawInclineIndex(const TMC_RAW_INCLINE&, const TMC_RAW_INCLINE&) { return CPI::RC_NOT_OFFERED; }
};
class DistanceI {
public:
    virtual ~DistanceI() = default;
    virtual RetCodeT getSignal(TMC_EDM_SIGNAL&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT quickDist(TMC_HZ_V_ANG&, double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setHandDist(double, double, TMC_INCLINE_PRG) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getEdmMode(EDM_MODE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getActiveDistProgram(TMC_MEASURE_PRG&) { return CPI::RC_NOT_OFFERED; }
};
class TmcConfigI {
public:
    virtual ~TmcConfigI() = default;
    virtual RetCodeT getAngSwitch(TMC_ANG_SWITCH&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getStation(TMC_STATION&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleHzOffset(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAtmCorr(TMC_ATMOS_TEMPERATURE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getRefractiveCorr(TMC_REFRACTION&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setRefractiveMethod(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getRefractiveMethod(uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getSlopeDistCorr(double&, double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getStabChkLev(TMC_STAB_CHK&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setStabChkLev(TMC_STAB_CHK) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setMeasureTime(uint32_t, uint32_t, uint32_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setMeasureTime(uint32_t, uint32_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getMeasureTime(uint32_t&, uint32_t&, uint32_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getMeasureTime(uint32_t&, uint32_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setOrientation(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngleFaceDef(TMC_FACE_DEF&) { return CPI::RC_NOT_OFFERED; }
};
class TmcI {
public:
    virtual ~TmcI() = default;
    virtual RetCodeT getAllCoord(uint32_t, int32_t&, int32_t&, int32_t&, TMC_DISTANCE&, TMC_COORDINATE&,
                                 TMC_RAW_MEASURE&, TMC_QTK&, TMC_QTK&, bool, TMC_INCLINE_PRG)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT getIncline(TMC_INCLINE_MODE, TMC_INCLINE&, TMC_RAW_INCLINE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getActInclineState(TMC_INCLINE_STATUS&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getAngle(TMC_ANGLE&, ATA_ANGLE&, TMC_RAW_INCLINE&, TMC_RAW_ANGLE&, TMC_INCLINE_PRG, bool)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT getAdjustmentInfo(uint32_t&, uint32_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT doMeasure(TMC_MEASURE_PRG) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT doMeasure(TMC_MEASURE_PRG, TMC_INCLINE_PRG) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT doMeasure(TMC_MEASURE_PRG, TMC_INCLINE_PRG, TMC_INCLINE_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT MeasAngleOfAim(double&, double&, double&, double&) { return CPI::RC_NOT_OFFERED; }
    virtual uint16_t getFace() { return {}; }
    virtual RetCodeT getPrismCorr(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getHeight(TMC_HEIGHT&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT ifDataAzeCorrError(bool&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT ifDataIncCorrError(bool&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setLightMode(TMC::LightT, TMC::LightModeT) { return CPI::RC_NOT_OFFERED; }
    virtual TMC::LightModeT getLightMode(TMC::LightT) { return {}; }
};
class MotI {
public:
    virtual ~MotI() = default;
    virtual RetCodeT getCtrlPar(MOT_MODE, CTRL_PHASE, MOT_VOLTAGE, uint16_t, double&, double&, double&, double&,
                                double&, double&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT setMotDrv(const MOT_COM_PAIR&, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readMotionPar(MOT_MOTIONPAR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setMotionPar(const MOT_MOTIONPAR&, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readTol(MOT_POSTOL&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setTol(const MOT_POSTOL&, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readMode(MOT_MODE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readStatus(MOT_STATUS&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readKnobParameter(MOT_KNOBPAR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setKnobParameter(const MOT_KNOBPAR&, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT init(INIT_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT stop(STOP_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setGearVersion(MOT_GEAR) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getGearVersion(MOT_GEAR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readCtrlPar(MOT_MODE, CTRL_PHASE, uint16_t, double&, double&, double&, double&, double&, double&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT setCtrlPar(MOT_MODE, CTRL_PHASE, MOT_VOLTAGE, uint16_t, double, double, double, double, double,
                                double, bool)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT setActOffset(double, double, double, double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getActOffset(double&, double&, double&, double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT checkCalib(bool&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT resetMotOperatingTime() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getMotOperatingTime(double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setMotServiceInterval(double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT stopController(MOT_STOPMODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startController(MOT_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setVelocity(const MOT_COM_PAIR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readLockStatus(MOT_LOCK_STATUS&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setEncoderParameter(int32_t, bool, uint16_t, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getEncoderParameter(int32_t&, bool&, uint16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setInfoMode(int32_t) { return CPI::RC_NOT_OFFERED; }
    virtual bool isMotorized() { return false; }
    virtual void startEncoderSum() {}
    virtual void stopEncoderSum() {}
    virtual void getEncodersum(MotEnCoderT&) {}
    virtual RetCodeT getEncoderMotion(MotEnCoderT&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getMotorTemp(MOT_TEMP_ID, double&) { return CPI::RC_NOT_OFFERED; }
};
class AutI {
public:
    virtual ~AutI() = default;
    virtual RetCodeT ZS_searchNext(int32_t, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT ZS_searchWindow() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT ZS_searchLostLock(uint16_t) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT search(double, double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT searchLostLock() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getUserSpiral(AUT_SEARCH_SPIRAL&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getSearchArea(AUT_SEARCH_AREA&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readGearTestData(int32_t, int32_t&, AUT_GEAR_TEST_DATA&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setServiceMode(const std::string&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getServiceModeResult(std::string&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT init(INIT_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT stop(STOP_MODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT makePositioning(double, double, AUT_POSMODE, AUT_QTKMODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT fastPositioning(double, double, double, AUT_QTKMODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT quickPosit(const MOT_COM_PAIR&, double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT changeFace(AUT_POSMODE, AUT_QTKMODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setTol(const AUT_POSTOL&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT lockIn() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT lockOut() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getLockStatus(ON_OFF_TYPE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getQTKStatus(ON_OFF_TYPE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readTol(AUT_POSTOL&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getFineAdjustMode(AUT_ADJMODE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setFineAdjustMode(AUT_ADJMODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setTimeout(const AUT_TIMEOUT&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT readTimeout(AUT_TIMEOUT&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT setDetents(const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT getDetents(AUT_DETENT&, AUT_DETENT&, AUT_DETENT&, AUT_DETENT&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT enableDetents(bool, bool, bool, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getDevice(AUT_DEVTYPE&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT doCalibScan(AUT_CALIBSCAN_TYPE, AUT_CALPAR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startCalibScan(AUT_CALIBSCAN_TYPE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startControllerCalib(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startGearTest(bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getJobProgress(int16_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getCalibScanResult(AUT_CALPAR&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getGearTestResult() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getControllerCalibResult() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT abortJob() { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startCalibration(AUT_CALIB_ID, bool) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT getCalibResult(AUT_RESULT_ID, double&, int32_t&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT measurePoint(bool, bool, uint16_t, bool, double, double, bool, double, double, double&, double&,
                                  double&, double&, double&, double&)
    {
        return CPI::RC_NOT_OFFERED;
    }
    virtual RetCodeT setInfoMode(int32_t) { return CPI::RC_NOT_OFFERED; }

    // Job, then its two results
    virtual RetCodeT ZS_findOffset(double&, double&) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT ZS_checkSignal(int16_t&, int16_t&) { return CPI::RC_NOT_OFFERED; }

    virtual RetCodeT startMakePositioning(double, double, AUT_POSMODE, AUT_QTKMODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startChangeFace(AUT_POSMODE, AUT_QTKMODE) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startSearch(double, double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT startFineAdjust(double, double) { return CPI::RC_NOT_OFFERED; }
    virtual RetCodeT waitForJobResult(uint32_t /* ms */) { return CPI::RC_NOT_OFFERED; }
};
} // namespace QRX
} // namespace SEN
