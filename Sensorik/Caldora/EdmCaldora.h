#pragma once

#include "Sensorik/Caldora/Remote.h"
#include "Sensorik/Common/SensorI.h"

// The distance meter on the sensor board.
namespace SEN {
class EdmCaldoraC : public EdmI, CMH::ProxyC<CALDORA::SEN::EdmCaldoraC> {
public:
    using ProxyC::ProxyC;

    bool isSensorAvailable() override { return Remote(&Stub::isSensorAvailable)(); }
    bool isTolvikLoaderOnly() override { return Remote(&Stub::isTolvikLoaderOnly)(); }
    void setSensorAvailableFlag(bool b) override { Remote (&Stub::setSensorAvailableFlag)(b); }
    bool isTolvikAvailable() override { return Remote(&Stub::isTolvikAvailable)(); }
    RetCodeT getTolvikFWVersion(uint16_t& un1, uint16_t& un2) override
    {
        return Remote(&Stub::getTolvikFWVersion)(un1, un2);
    }
    RetCodeT getDevice(Device_TypeT& o) override { return Remote(&Stub::getDevice)(o); }
    void getSensorIdentifyData(IDENTIFY_TYPE& o) override { Remote (&Stub::getSensorIdentifyData)(o); }
    RetCodeT getFWVersion(uint16_t& un1, uint16_t& un2) override { return Remote(&Stub::getFWVersion)(un1, un2); }
    void setInitCommunication(bool b) override { Remote (&Stub::setInitCommunication)(b); }
    void setPort(uint16_t un) override { Remote (&Stub::setPort)(un); }
    bool isSensorCalibrationCompleted() override { return Remote(&Stub::isSensorCalibrationCompleted)(); }
    void newHardwareOptions(uint32_t ul) override { Remote (&Stub::newHardwareOptions)(ul); }
    RetCodeT getModeQGL(ON_OFF_TYPE& e) override { return Remote(&Stub::getModeQGL)(e); }
    RetCodeT setModeQGL(ON_OFF_TYPE e) override { return Remote(&Stub::setModeQGL)(e); }
    RetCodeT setIntensQGL(EDM::QGLINTENSITY_TYPE e) override { return Remote(&Stub::setIntensQGL)(e); }
    bool isAvailableQGL() override { return Remote(&Stub::isAvailableQGL)(); }
    RetCodeT getModeGQR58(ON_OFF_TYPE& e) override { return Remote(&Stub::getModeGQR58)(e); }
    RetCodeT setModeGQR58(ON_OFF_TYPE e) override { return Remote(&Stub::setModeGQR58)(e); }
    RetCodeT setIntensGQR58(uint8_t uc) override { return Remote(&Stub::setIntensGQR58)(uc); }
    bool isAvailableGQR58() override { return Remote(&Stub::isAvailableGQR58)(); }
    RetCodeT getModeLaserpointer(ON_OFF_TYPE& e) override { return Remote(&Stub::getModeLaserpointer)(e); }
    RetCodeT setModeLaserpointer(ON_OFF_TYPE e) override { return Remote(&Stub::setModeLaserpointer)(e); }
    bool isAvailableLaserpointer() override { return Remote(&Stub::isAvailableLaserpointer)(); }
    RetCodeT getModeReticleIll(ON_OFF_TYPE& e) override { return Remote(&Stub::getModeReticleIll)(e); }
    RetCodeT setModeReticleIll(ON_OFF_TYPE e) override { return Remote(&Stub::setModeReticleIll)(e); }
    RetCodeT setIntensReticleIll(uint8_t uc) override { return Remote(&Stub::setIntensReticleIll)(uc); }
    RetCodeT readErrorChannel(uint16_t& un) override { return Remote(&Stub::readErrorChannel)(un); }
    bool isAnyMeasurementActive(EDM::MEASUREMENT_TYPE e) override { return Remote(&Stub::isAnyMeasurementActive)(e); }
    RetCodeT setType(uint32_t ul) override { return Remote(&Stub::setType)(ul); }
    RetCodeT setMaxDistanceAllowed(double d) override { return Remote(&Stub::setMaxDistanceAllowed)(d); }
};

class EdmLoaderCaldoraC : public EdmLoaderI, CMH::ProxyC<CALDORA::SEN::EdmLoaderInterfaceCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT startSensor(EDM::INTERFACE_MODE e) override { return Remote(&Stub::startSensor)(e); }
    RetCodeT openTolvikTransfer(EDM::LOAD_FW_KIND e, uint16_t un) override
    {
        return Remote(&Stub::openTolvikTransfer)(e, un);
    }
    RetCodeT transfer(const std::string& str) override { return Remote(&Stub::transfer)(str); }
    RetCodeT closeTransfer() override { return Remote(&Stub::closeTransfer)(); }
    RetCodeT erase() override { return Remote(&Stub::erase)(); }
};
} // namespace SEN

namespace SEN::QRX {
class EdmCaldoraC : public EdmI, CMH::ProxyC<CALDORA::SEN::QRX::EdmCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT send(const std::string& str) override { return Remote(&Stub::send)(str); }
    RetCodeT receive(std::string& str, uint16_t un, uint32_t ul) override
    {
        return Remote(&Stub::receive)(str, un, ul);
    }
    bool isPwdSet() override { return Remote(&Stub::isPwdSet)(); }
    bool isSensorCalibrationCompleted() override { return Remote(&Stub::isSensorCalibrationCompleted)(); }
    RetCodeT getDevice(Device_TypeT& o) override { return Remote(&Stub::getDevice)(o); }
    bool isAnyMeasurementActive(EDM::MEASUREMENT_TYPE e) override { return Remote(&Stub::isAnyMeasurementActive)(e); }
    RetCodeT setAccessoriesAvailableFlag(EDM::ACCESSORIES_TYPE e, bool b) override
    {
        return Remote(&Stub::setAccessoriesAvailableFlag)(e, b);
    }
    RetCodeT getAccessoriesAvailableFlag(EDM::ACCESSORIES_TYPE e, bool& b) override
    {
        return Remote(&Stub::getAccessoriesAvailableFlag)(e, b);
    }
    RetCodeT getReticleIllum(uint8_t& uc) override { return Remote(&Stub::getReticleIllum)(uc); }
    RetCodeT getQglIntensity(EDM::QGLINTENSITY_TYPE& e) override { return Remote(&Stub::getQglIntensity)(e); }
    RetCodeT setIntensQGL(EDM::QGLINTENSITY_TYPE e) override { return Remote(&Stub::setIntensQGL)(e); }
    RetCodeT setIntensGQR58(uint8_t uc) override { return Remote(&Stub::setIntensGQR58)(uc); }
    RetCodeT getDLIntens(uint8_t& uc) override { return Remote(&Stub::getDLIntens)(uc); }
    RetCodeT getDLOperatingTime(double& d) override { return Remote(&Stub::getDLOperatingTime)(d); }
    RetCodeT resetDLOperatingTime() override { return Remote(&Stub::resetDLOperatingTime)(); }
    RetCodeT setIntensReticleIll(uint8_t uc) override { return Remote(&Stub::setIntensReticleIll)(uc); }
};
} // namespace SEN::QRX
