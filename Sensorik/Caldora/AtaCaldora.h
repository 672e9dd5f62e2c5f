#pragma once

#include "Sensorik/Caldora/Remote.h"
#include "Sensorik/Common/SensorI.h"

// Target recognition and prism search on the sensor board.
namespace SEN {
class AtaMeasureCaldoraC : public AtaMeasureI, CMH::ProxyC<CALDORA::SEN::AtaMeasureCaldoraC> {
public:
    using ProxyC::ProxyC;

    bool isSensorAvailable() override { return Remote(&Stub::isSensorAvailable)(); }
    bool isTolvikSensorAvailable() override { return Remote(&Stub::isTolvikSensorAvailable)(); }
    bool isQTK3SensorReplacementAvailable() override { return Remote(&Stub::isQTK3SensorReplacementAvailable)(); }
    RetCodeT getSWVersion(int16_t& n1, int16_t& n2, int16_t& n3) override
    {
        return Remote(&Stub::getSWVersion)(n1, n2, n3);
    }
    RetCodeT setFoggyConditions(bool b) override { return Remote(&Stub::setFoggyConditions)(b); }
    RetCodeT setQuarnMode(bool b) override { return Remote(&Stub::setQuarnMode)(b); }
    RetCodeT setFOV(uint16_t un) override { return Remote(&Stub::setFOV)(un); }
    RetCodeT storeCollAxis(int32_t l1, int32_t l2, bool b1, bool b2, bool b3, bool b4) override
    {
        return Remote(&Stub::storeCollAxis)(l1, l2, b1, b2, b3, b4);
    }
    RetCodeT determineCollAxis(bool b1, bool b2) override { return Remote(&Stub::determineCollAxis)(b1, b2); }
    RetCodeT initJpegImage(uint16_t un1, uint16_t un2, bool b, uint16_t un3, uint32_t& ul1, uint32_t& ul2,
                           uint32_t& ul3) override
    {
        return Remote(&Stub::initJpegImage)(un1, un2, b, un3, ul1, ul2, ul3);
    }
    RetCodeT getJpegImageBlocks(uint16_t un, std::string& str) override
    {
        return Remote(&Stub::getJpegImageBlocks)(un, str);
    }
    RetCodeT setJpegExposureTime(uint16_t un) override { return Remote(&Stub::setJpegExposureTime)(un); }
};

class ZsMeasureCaldoraC : public ZsMeasureI, CMH::ProxyC<CALDORA::SEN::ZsMeasureCaldoraC> {
public:
    using ProxyC::ProxyC;

    bool isSensorAvailable() override { return Remote(&Stub::isSensorAvailable)(); }
    bool isTolvikSensorAvailable() override { return Remote(&Stub::isTolvikSensorAvailable)(); }
    RetCodeT getVersionNumber(int16_t& n1, int16_t& n2, int16_t& n3) override
    {
        return Remote(&Stub::getVersionNumber)(n1, n2, n3);
    }
    bool isSensorCalibrationCompleted() override { return Remote(&Stub::isSensorCalibrationCompleted)(); }
};

class SensorAdjustCaldoraC : public SensorAdjustI, CMH::ProxyC<CALDORA::SEN::SensorAdjustCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT init() override { return Remote(&Stub::init)(); }
    RetCodeT measurePoint(bool b) override { return Remote(&Stub::measurePoint)(b); }
    RetCodeT getCollimation(ATA::CollimationT& o1, ATA::CollimationT& o2) override
    {
        return Remote(&Stub::getCollimation)(o1, o2);
    }
    RetCodeT setCollimation(const ATA::CollimationT& o1, const ATA::CollimationT& o2) override
    {
        return Remote(&Stub::setCollimation)(o1, o2);
    }
};

class AtaCaldoraC : public AtaI, CMH::ProxyC<CALDORA::SEN::AtaCaldoraC> {
public:
    explicit AtaCaldoraC(CMH::CorbaCmdIfC& oBoard)
        : ProxyC(oBoard), m_oAtaMeas(oBoard), m_oZSMeas(oBoard), m_oSensorAdjust(oBoard)
    {}

    void setInitCommunication(bool b) override { Remote (&Stub::setInitCommunication)(b); }
    void setPort(uint16_t un) override { Remote (&Stub::setPort)(un); }
    RetCodeT setTargetType(ATA_PRISM e) override { return Remote(&Stub::setTargetType)(e); }
    RetCodeT setQtkStatus(ON_OFF_TYPE e) override { return Remote(&Stub::setQtkStatus)(e); }

    AtaMeasureI& getAtaMeas() override { return m_oAtaMeas; }
    ZsMeasureI& getZSMeas() override { return m_oZSMeas; }
    SensorAdjustI& getSensorAdjust() override { return m_oSensorAdjust; }

private:
    AtaMeasureCaldoraC m_oAtaMeas;
    ZsMeasureCaldoraC m_oZSMeas;
    SensorAdjustCaldoraC m_oSensorAdjust;
};
} // namespace SEN

namespace SEN::QRX {
class AtaSensorCaldoraC : public AtaSensorI, CMH::ProxyC<CALDORA::SEN::QRX::AtaSensorCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT init(INIT_MODE e) override { return Remote(&Stub::init)(e); }
    RetCodeT getAccGravity(double d, ATA_COORD& o) override { return Remote(&Stub::getAccGravity)(d, o); }
    RetCodeT getDevAngle(double d, bool b, ATA_ANGLE& o) override { return Remote(&Stub::getDevAngle)(d, b, o); }
    RetCodeT getTemp(double& d) override { return Remote(&Stub::getTemp)(d); }
    RetCodeT power(ON_OFF_TYPE e1, STOP_MODE e2) override { return Remote(&Stub::power)(e1, e2); }
    RetCodeT getGravity(ATA_COORD& o) override { return Remote(&Stub::getGravity)(o); }
    RetCodeT getSWVersion(int16_t& n1, int16_t& n2, int16_t& n3) override
    {
        return Remote(&Stub::getSWVersion)(n1, n2, n3);
    }
    RetCodeT readCalibPar(bool b1, bool b2, AUT_CALIBSCAN_TYPE e, ATA_CALIB& o1, ATA_ZERO_COORD& o2) override
    {
        return Remote(&Stub::readCalibPar)(b1, b2, e, o1, o2);
    }
    RetCodeT readCalibPar(bool b1, bool b2, AUT_CALIBSCAN_TYPE e, ATA_CALIB& o1, ATA_ZERO_COORD& o2,
                          ATA_TEMP_GRAD& o3) override
    {
        return Remote(&Stub::readCalibPar2)(b1, b2, e, o1, o2, o3);
    }
    RetCodeT setImagePar(const ATA_PARAM& o) override { return Remote(&Stub::setImagePar)(o); }
    RetCodeT setMaxIll(uint16_t un1, uint16_t un2) override { return Remote(&Stub::setMaxIll)(un1, un2); }
    RetCodeT getMaxIll(uint16_t& un1, uint16_t& un2) override { return Remote(&Stub::getMaxIll)(un1, un2); }
    RetCodeT setPwd(const ATA_PASS_STR& o) override { return Remote(&Stub::setPwd)(o); }
    RetCodeT setMonitor(ON_OFF_TYPE e) override { return Remote(&Stub::setMonitor)(e); }
    RetCodeT storeCalibPar(const ATA_CALIB& o, bool b, AUT_CALIBSCAN_TYPE e) override
    {
        return Remote(&Stub::storeCalibPar)(o, b, e);
    }
    RetCodeT storeGradient(const ATA_TEMP_GRAD& o, bool b) override { return Remote(&Stub::storeGradient)(o, b); }
    RetCodeT setFOV(uint16_t un) override { return Remote(&Stub::setFOV)(un); }
    RetCodeT getFOV(uint16_t& un) override { return Remote(&Stub::getFOV)(un); }
    RetCodeT readStatus(ATA_STATUS& e) override { return Remote(&Stub::readStatus)(e); }
    RetCodeT getDevAngleMT(ATA_MT_MODE e, int16_t n1, int16_t n2, ATA_MT_ANGLE& o) override
    {
        return Remote(&Stub::getDevAngleMT)(e, n1, n2, o);
    }
};

class ZSSensorCaldoraC : public ZSSensorI, CMH::ProxyC<CALDORA::SEN::QRX::ZSSensorCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT init(INIT_MODE e) override { return Remote(&Stub::init)(e); }
    RetCodeT measureTemp(int16_t& n) override { return Remote(&Stub::measureTemp)(n); }
    RetCodeT diagnostic(uint16_t& un) override { return Remote(&Stub::diagnostic)(un); }
    RetCodeT storeHzOffset(double d) override { return Remote(&Stub::storeHzOffset)(d); }
    RetCodeT storeVDistortion(double d) override { return Remote(&Stub::storeVDistortion)(d); }
    RetCodeT readCalData(ATA_ZS_DATA_TY& o) override { return Remote(&Stub::readCalData)(o); }
    RetCodeT isAvailable(bool& b) override { return Remote(&Stub::isAvailable)(b); }
    RetCodeT getDistAndSignal(ATA_ZS_DISTSIG_ST& o) override { return Remote(&Stub::getDistAndSignal)(o); }
    RetCodeT getDist(ATA_ZS_DIST_ST& o) override { return Remote(&Stub::getDist)(o); }
    RetCodeT getVersionNumber(int16_t& n1, int16_t& n2, int16_t& n3) override
    {
        return Remote(&Stub::getVersionNumber)(n1, n2, n3);
    }
    RetCodeT switchLaser(ON_OFF_TYPE e) override { return Remote(&Stub::switchLaser)(e); }
    RetCodeT setSwellValueWeak(int16_t n) override { return Remote(&Stub::setSwellValueWeak)(n); }
    RetCodeT getSwellValueWeak(int16_t& n) override { return Remote(&Stub::getSwellValueWeak)(n); }
    RetCodeT setSwellValueStrong(int16_t n) override { return Remote(&Stub::setSwellValueStrong)(n); }
    RetCodeT getSwellValueStrong(int16_t& n) override { return Remote(&Stub::getSwellValueStrong)(n); }
    RetCodeT setPWMCoeff(uint16_t un) override { return Remote(&Stub::setPWMCoeff)(un); }
    RetCodeT getPWMCoeff(uint16_t& un) override { return Remote(&Stub::getPWMCoeff)(un); }
    RetCodeT readErrorChanel(int16_t& n, bool b) override { return Remote(&Stub::readErrorChanel)(n, b); }
};

class AtaCaldoraC : public AtaI, CMH::ProxyC<CALDORA::SEN::QRX::AtaCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT sendCommand(const std::string& str) override { return Remote(&Stub::sendCommand)(str); }
    RetCodeT receiveResult(std::string& str, uint32_t ul) override { return Remote(&Stub::receiveResult)(str, ul); }
    RetCodeT setBaudrate(uint16_t un) override { return Remote(&Stub::setBaudrate)(un); }
};
} // namespace SEN::QRX
