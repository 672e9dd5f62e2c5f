#include "Sensorik/Caldora/Test/TestBoard.h"

namespace {
constexpr RetCodeT CODE = static_cast<RetCodeT>(0xA5A00007); // with bit 31

// Gives each plain value another number. Flags are one bit of that number: the one of the round.
class FillerC {
public:
    explicit FillerC(int iRound) : m_iRound(iRound) {}

    template <class T>
    void operator()(T& o)
    {
        if constexpr (requires { sizeof(CMH::Members<T>); })
            std::apply([&](auto&... members) { ((*this)(members), ...); }, CMH::Members<T>::Of(o));
        else if constexpr (std::is_same_v<T, std::string>)
            o = "t" + std::to_string(++m_iCount);
        else if constexpr (std::ranges::range<T>)
            std::ranges::for_each(o, std::ref(*this));
        else if constexpr (std::is_same_v<T, bool>)
            o = ++m_iCount >> m_iRound & 1;
        else if constexpr (sizeof o == 1)
            o = static_cast<T>(128 + ++m_iCount % 128);
        else if constexpr (std::is_floating_point_v<T>)
            o = static_cast<T>(++m_iCount) / 16;
        else
            o = static_cast<T>(std::is_signed_v<T> ? -++m_iCount : ++m_iCount);
        Limit(o);
    }

private:
    // Counts and enumerations that the adapter knows.
    void Limit(auto&) {}
    void Limit(ON_OFF_TYPE& e) { e = ON_OFF_TYPE(Bit()); }
    void Limit(TMC_FACE_DEF& e) { e = TMC_FACE_DEF(Bit()); }
    void Limit(EDM::QGLINTENSITY_TYPE& e) { e = EDM::QGLINTENSITY_TYPE(2 + Bit()); }
    void Limit(TMC_ANGLE& o) { o.eFace = Bit(); }
    void Limit(TMC_REFRACTION& o) { o.eRefOn = Bit(); }
    void Limit(TMC_ANG_SWITCH& o) { o = {Bit(), Bit(), Bit(), Bit()}; }
    void Limit(ATA_MT_ANGLE& o) { o.nNumOfTargets = 3; }
    void Limit(ATA_ZS_DISTSIG_ST& o) { o.unNumber = 4; }
    void Limit(ATA_ZS_DIST_ST& o) { o.unNumber = 20; }
    void Limit(CMH::MeasurementT& o)
    {
        std::tie(o.Ang.eFace, o.Inc.IncState, o.Edm.eEdmKind, o.Edm.eEDMMode, o.Ata.eQtkMode) =
            std::tuple(1, 4, 3, 7, 2);
    }
    unsigned Bit() { return ++m_iCount >> m_iRound & 1; }

    const int m_iRound;
    int m_iCount = 0;
};

class Operations : public Board {
protected:
    // Every argument arrives at the operation of that name, and all that it answers comes back.
    template <class Interface, class Result, class... Parameters>
    void Check(const std::string& strName, Interface& oInterface, Result (Interface::*pfn)(Parameters...))
    {
        for (int iRound = 0; iRound < 4; ++iRound) {
            FillerC oFill(iRound);
            std::tuple<std::remove_cvref_t<Parameters>...> oArguments;
            std::string strSent, strFilled, strGot, strResult;
            std::apply([&](auto&... o) { (Prepare<Parameters>(o, oFill, strSent, strFilled), ...); }, oArguments);
            if constexpr (std::is_same_v<Result, RetCodeT>)
                strResult = Words(CODE);
            else if constexpr (!std::is_void_v<Result>)
                strResult = Words(iRound % 2);
            Expect(strName, strResult + strFilled);
            if constexpr (std::is_void_v<Result>)
                std::apply([&](auto&... o) { (oInterface.*pfn)(o...); }, oArguments);
            else
                strGot = Words(std::apply([&](auto&... o) { return (oInterface.*pfn)(o...); }, oArguments));
            std::apply([&](auto&... o) { ((strGot += IS_OUT<Parameters> ? Words(o) : ""), ...); }, oArguments);
            Compare(strName + strSent, strResult + strFilled, strGot);
        }
    }

    template <class Signature, class Interface>
    void Overload(const char* szName, Interface& o, std::type_identity_t<Signature Interface::*> pfn)
    {
        Check(szName, o, pfn);
    }

private:
    template <class Parameter>
    static constexpr bool IS_OUT = std::is_same_v<Parameter, std::remove_cvref_t<Parameter>&>;

    template <class Parameter, class T>
    static void Prepare(T& oArgument, FillerC& oFill, std::string& strSent, std::string& strFilled)
    {
        if constexpr (!IS_OUT<Parameter> || std::is_same_v<T, GENERIC_DATA>) {
            oFill(oArgument);
            strSent += Words(oArgument);
        }
        if constexpr (IS_OUT<Parameter>) {
            T oAnswer{};
            oFill(oAnswer);
            strFilled += Words(oAnswer);
        }
    }

    void Expect(const std::string& strName, const std::string& strWords)
    {
        m_oServer("answer('" + strName + "', *[w if w[0] == 't' else eval(w) for w in '" + strWords + "'.split()])");
    }

    void Compare(const std::string& strRequest, const std::string& strAnswered, const std::string& strGot)
    {
        EXPECT_EQ(Heard(), strRequest);
        EXPECT_EQ(strGot, strAnswered) << strRequest;
    }
};

#define CHECK(name) Check(strKey + "." #name, o, &std::remove_reference_t<decltype(o)>::name)
#define EACH(key, interface, ...)                                                                                      \
    [&](const std::string& strKey, auto& o) { FOR_EACH(CHECK, __VA_ARGS__); }(key, interface)

TEST_F(Operations, OfTheFirmwareReachThoseOfTheirNames)
{
    EACH("Icd", *m_oSensor.getIcd(), GetCalDataSize);
    EACH("EdmLoader", *m_oSensor.getEdmLoader(), startSensor, openTolvikTransfer, transfer, closeTransfer, erase);
    EACH("Edm", m_oSensor.getEdm(), isSensorAvailable, isTolvikLoaderOnly, setSensorAvailableFlag, isTolvikAvailable,
         getTolvikFWVersion, getDevice, getSensorIdentifyData, getFWVersion, setInitCommunication, setPort,
         isSensorCalibrationCompleted, newHardwareOptions, getModeQGL, setModeQGL, setIntensQGL, isAvailableQGL,
         getModeGQR58, setModeGQR58, setIntensGQR58, isAvailableGQR58, getModeLaserpointer, setModeLaserpointer,
         isAvailableLaserpointer, getModeReticleIll, setModeReticleIll, setIntensReticleIll, readErrorChannel,
         isAnyMeasurementActive, setType, setMaxDistanceAllowed);
    EACH("Ang", m_oSensor.getAng(), isSensorCalibrationCompleted, newSensorType);
    EACH("AtaMeas", m_oSensor.getAta().getAtaMeas(), isSensorAvailable, isTolvikSensorAvailable,
         isQTK3SensorReplacementAvailable, getSWVersion, setFoggyConditions, setQuarnMode, setFOV, storeCollAxis,
         determineCollAxis, initJpegImage, getJpegImageBlocks, setJpegExposureTime);
    EACH("ZSMeas", m_oSensor.getAta().getZSMeas(), isSensorAvailable, isTolvikSensorAvailable, getVersionNumber,
         isSensorCalibrationCompleted);
    EACH("AtaSensorAdjust", m_oSensor.getAta().getSensorAdjust(), init, measurePoint, getCollimation, setCollimation);
    EACH("Ata", m_oSensor.getAta(), setInitCommunication, setPort, setTargetType, setQtkStatus);
    EACH("TmcAdjust", m_oSensor.getTmc().getSensorAdjust(), adjInit, adjGet, adjMeasurePoint, adjSet);
    EACH("TmcDistance", m_oSensor.getTmc().getDistance(), suspend, resume, startFrequency, startSignal, getEdmResult,
         setHandDist, getAvgInfo);
    EACH("TmcConfig", m_oSensor.getTmc().getConfig(), getStation, setStation, getAtmCorr, setAtmCorr, setGeomProjection,
         setRefractiveCorr, getDistPpm, setDistPpm, setAngleHzOffset, getAngleHzOffset, setDeltaAzimut,
         setOrientationFace, setPrismCorr, setPrismType, setAbsDistAcc, getAbsDistAcc, setRelDistAcc, getRelDistAcc,
         setEdmMode, setAvgCounterLimit, setHeight, setQtkStatus, getAngSwitch, setAngSwitch, setFoggyStatus,
         setAngleFaceDef, setOffsetDist, setOffsetMode);
    EACH("TmcMath", m_oSensor.getTmc().getMath(), geomReduction, geomProjection, atmCorr, convHgt2Press, convPress2Hgt,
         convDryRel2Wet, convWetDry2Rel);
    EACH("Tmc", m_oSensor.getTmc(), MeasAngleOfAim, setLightMode, getLightMode, setLaserPlummetIntensity, getFace,
         getInclineState, setAngleInterpolation, getAngleInterpolation, isSensorCalibrationCompleted, setSynchronize,
         updateCoordinate, startIncline, startDist, stopDist, IsTrackDistance, IsDistanceMeasurementRunning,
         getMeasurement, getLastMeasHandle, getInclineResult, setAutoModeOnlyFastInc, getAutoModeOnlyFastInc,
         SetSubPixel, getAccuracySystem);
    Overload<RetCodeT()>("Tmc.startAngle", m_oSensor.getTmc(), &SEN::TmcI::startAngle);
    Overload<RetCodeT(TMC_INCLINE_PRG, TMC::CalledByT)>("Tmc.startAngle2", m_oSensor.getTmc(), &SEN::TmcI::startAngle);
    Overload<RetCodeT()>("Tmc.stopAngle", m_oSensor.getTmc(), &SEN::TmcI::stopAngle);
    Overload<RetCodeT(TMC_INCLINE_PRG, TMC::CalledByT)>("Tmc.stopAngle2", m_oSensor.getTmc(), &SEN::TmcI::stopAngle);
    EACH("Mot", m_oSensor.getMot(), isMotorized, setVelocity, stopVelocityControl, setPredictionDuration,
         readLockStatus, doRunIn, isMotOperationTimeExceeded, setLimitedSpeed, getGearVersion);
    EACH("Aut", m_oSensor.getAut(), getRetCode, spotDetected, abortJob, setUserSpiral, setSearchArea, ZS_setRange,
         ZS_enableRange, setLockStatus, setQTKStatus, handleDeviceEvent, callServiceCommand, search_QTK,
         search_QTK_lostLock, search_ZS_window, search_ZS_lostLock, search_ZS_next, changeFace, randomPositioningTest,
         makePositioning, lockIn, lockOut, setDetents);
    Overload<RetCodeT()>("Aut.fineAdjust", m_oSensor.getAut(), &SEN::AutI::fineAdjust);
    Overload<RetCodeT(double, double)>("Aut.fineAdjust2", m_oSensor.getAut(), &SEN::AutI::fineAdjust);
    Overload<RetCodeT(double, double, int32_t)>("Aut.fineAdjust3", m_oSensor.getAut(), &SEN::AutI::fineAdjust);
    Overload<RetCodeT(double, double, TMC_MEASURE_PRG, TMC_INCLINE_PRG, int32_t)>("Aut.fineAdjust4", m_oSensor.getAut(),
                                                                                  &SEN::AutI::fineAdjust);
    EACH("Lob", *m_oSensor.getRemoteSensorLoader(), getSensorFWVersion, getSensorBootVersion, openTransfer, transfer,
         closeTransfer, erase, resetFirmwareRecoveryFlag);
    EACH("Csv", m_oSensor.getCentralServices(), getInclinationTemperature, getBoardTemperature, uploadEfiFw,
         getIDLVersion);
    Overload<RetCodeT(SEN::CentralServicesI::DEVICE_TYPE_ID, bool)>(
        "Csv.switchDeviceOn", m_oSensor.getCentralServices(), &SEN::CentralServicesI::switchDeviceOn);
    EACH("Dbg", *m_oSensor.getDbg(), interpretLine);

    std::uint32_t ulCounter = 0; // the server does not list it, for it is the heartbeat too
    m_oServer("answer('Csv.getSensorActivityCounter', 0, 77)");
    EXPECT_EQ(m_oSensor.getCentralServices().getSensorActivityCounter(ulCounter), RC_OK);
    EXPECT_EQ(ulCounter, 77u);
}

TEST_F(Operations, OfTheServiceViewsReachThoseOfTheirNames)
{
    EACH("QrxEdm", *Qrx().getQrxEdm(), send, receive, isPwdSet, isSensorCalibrationCompleted, getDevice,
         isAnyMeasurementActive, setAccessoriesAvailableFlag, getAccessoriesAvailableFlag, getReticleIllum,
         getQglIntensity, setIntensQGL, setIntensGQR58, getDLIntens, getDLOperatingTime, resetDLOperatingTime,
         setIntensReticleIll);
    EACH("QrxAng", *Qrx().getQrxAng(), measureAngle, getValue, putValue, readValueSet, putValueSet, setPassword, meas,
         initTap, adjustIllum, execGeneric, startContPic, stopContPic);
    EACH("QrxAtaSensor", *Qrx().getQrxAtaSensor(), init, getAccGravity, getDevAngle, getTemp, power, getGravity,
         getSWVersion, setImagePar, setMaxIll, getMaxIll, setPwd, setMonitor, storeCalibPar, storeGradient, setFOV,
         getFOV, readStatus, getDevAngleMT);
    Overload<RetCodeT(bool, bool, AUT_CALIBSCAN_TYPE, ATA_CALIB&, ATA_ZERO_COORD&)>(
        "QrxAtaSensor.readCalibPar", *Qrx().getQrxAtaSensor(), &SEN::QRX::AtaSensorI::readCalibPar);
    Overload<RetCodeT(bool, bool, AUT_CALIBSCAN_TYPE, ATA_CALIB&, ATA_ZERO_COORD&, ATA_TEMP_GRAD&)>(
        "QrxAtaSensor.readCalibPar2", *Qrx().getQrxAtaSensor(), &SEN::QRX::AtaSensorI::readCalibPar);
    EACH("QrxZSSensor", *Qrx().getQrxZSSensor(), init, measureTemp, diagnostic, storeHzOffset, storeVDistortion,
         readCalData, isAvailable, getDistAndSignal, getDist, getVersionNumber, switchLaser, setSwellValueWeak,
         getSwellValueWeak, setSwellValueStrong, getSwellValueStrong, setPWMCoeff, getPWMCoeff, readErrorChanel);
    EACH("QrxAta", *Qrx().getQrxAta(), sendCommand, receiveResult, setBaudrate);
    EACH("QrxTmcAdjust", *Qrx().getQrxTmcAdjust(), getInclineIndex, getInclineRawIndex, getInclineCross,
         setInclineCross, getInclineTempInd, setInclineTempInd, getInclineTempFact, getInclineTime, setInclineTime,
         getInclineTempDrift, getAngleVIndex, getAngleColFault, getAngleAxisFault, getAngleRawIndex, getAngleV_VITemp,
         getAngleColTemp, getAngleService, setAngleV_VITemp, setAngleColTemp, getTiltingAmplitude, srvHzCol,
         srvTiltAxis, srvVerIndex, setAngleRawIndex, srvVerRawIndex, srvInclineIndex, srvRawInclineIndex);
    EACH("QrxTmcDist", *Qrx().getQrxDistance(), getSignal, quickDist, setHandDist, getEdmMode, getActiveDistProgram);
    EACH("QrxTmcConfig", *Qrx().getQrxTmcConfig(), getAngSwitch, getStation, getAngleHzOffset, getAtmCorr,
         getRefractiveCorr, setRefractiveMethod, getRefractiveMethod, getSlopeDistCorr, getStabChkLev, setStabChkLev,
         setOrientation, getAngleFaceDef);
    Overload<RetCodeT(uint32_t, uint32_t, uint32_t)>("QrxTmcConfig.setMeasureTime", *Qrx().getQrxTmcConfig(),
                                                     &SEN::QRX::TmcConfigI::setMeasureTime);
    Overload<RetCodeT(uint32_t, uint32_t)>("QrxTmcConfig.setMeasureTime2", *Qrx().getQrxTmcConfig(),
                                           &SEN::QRX::TmcConfigI::setMeasureTime);
    Overload<RetCodeT(uint32_t&, uint32_t&, uint32_t&)>("QrxTmcConfig.getMeasureTime", *Qrx().getQrxTmcConfig(),
                                                        &SEN::QRX::TmcConfigI::getMeasureTime);
    Overload<RetCodeT(uint32_t&, uint32_t&)>("QrxTmcConfig.getMeasureTime2", *Qrx().getQrxTmcConfig(),
                                             &SEN::QRX::TmcConfigI::getMeasureTime);
    EACH("QrxTmc", *Qrx().getQrxTmc(), getIncline, getActInclineState, getAngle, getAdjustmentInfo, MeasAngleOfAim,
         getFace, getPrismCorr, getHeight, ifDataAzeCorrError, ifDataIncCorrError, setLightMode, getLightMode);
    Overload<RetCodeT(TMC_MEASURE_PRG)>("QrxTmc.doMeasure", *Qrx().getQrxTmc(), &SEN::QRX::TmcI::doMeasure);
    Overload<RetCodeT(TMC_MEASURE_PRG, TMC_INCLINE_PRG)>("QrxTmc.doMeasure2", *Qrx().getQrxTmc(),
                                                         &SEN::QRX::TmcI::doMeasure);
    Overload<RetCodeT(TMC_MEASURE_PRG, TMC_INCLINE_PRG, TMC_INCLINE_MODE)>("QrxTmc.doMeasure3", *Qrx().getQrxTmc(),
                                                                           &SEN::QRX::TmcI::doMeasure);
    EACH("QrxMot", *Qrx().getQrxMot(), getCtrlPar, setMotDrv, readMotionPar, setMotionPar, readTol, setTol, readMode,
         readStatus, readKnobParameter, setKnobParameter, init, stop, setGearVersion, getGearVersion, readCtrlPar,
         setCtrlPar, setActOffset, getActOffset, checkCalib, resetMotOperatingTime, getMotOperatingTime,
         setMotServiceInterval, stopController, startController, setVelocity, readLockStatus, setEncoderParameter,
         getEncoderParameter, setInfoMode, isMotorized, startEncoderSum, stopEncoderSum, getEncodersum,
         getEncoderMotion, getMotorTemp);
    EACH("QrxAut", *Qrx().getQrxAut(), ZS_searchNext, ZS_searchWindow, ZS_searchLostLock, search, searchLostLock,
         getUserSpiral, getSearchArea, readGearTestData, setServiceMode, getServiceModeResult, init, stop,
         makePositioning, fastPositioning, quickPosit, changeFace, setTol, lockIn, lockOut, getLockStatus, getQTKStatus,
         readTol, getFineAdjustMode, setFineAdjustMode, setTimeout, readTimeout, setDetents, getDetents, enableDetents,
         getDevice, doCalibScan, startCalibScan, startControllerCalib, startGearTest, getJobProgress,
         getCalibScanResult, getGearTestResult, getControllerCalibResult, abortJob, startCalibration, getCalibResult,
         measurePoint, setInfoMode);
}
} // namespace
