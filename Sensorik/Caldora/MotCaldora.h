#pragma once

#include "Sensorik/Caldora/Jobs.h"
#include "Sensorik/Caldora/Remote.h"
#include "Sensorik/Common/SensorI.h"

// The motors on the sensor board.
namespace SEN {
class MotCaldoraC : public MotI, CMH::ProxyC<CALDORA::SEN::MotCaldoraC> {
public:
    MotCaldoraC(CMH::CorbaCmdIfC& oBoard, AUT::JobRunnerC& oJobs) : ProxyC(oBoard), m_oJobs(oJobs) {}

    bool isMotorized() override { return Remote(&Stub::isMotorized)(); }
    RetCodeT setVelocity(double d1, double d2) override { return m_oJobs.Between(Remote(&Stub::setVelocity), d1, d2); }
    RetCodeT stopVelocityControl() override { return Remote(&Stub::stopVelocityControl)(); }
    RetCodeT setPredictionDuration(uint8_t uc) override { return Remote(&Stub::setPredictionDuration)(uc); }
    RetCodeT readLockStatus(MOT_LOCK_STATUS& e) override { return Remote(&Stub::readLockStatus)(e); }
    RetCodeT doRunIn() override
    {
        const CMH::CallTimeC oUntilItHasRun(std::chrono::minutes(10));
        return m_oJobs.Between(Remote(&Stub::doRunIn));
    }
    bool isMotOperationTimeExceeded() override { return Remote(&Stub::isMotOperationTimeExceeded)(); }
    RetCodeT setLimitedSpeed(uint8_t uc) override { return Remote(&Stub::setLimitedSpeed)(uc); }
    RetCodeT getGearVersion(MOT_GEAR& e) override { return Remote(&Stub::getGearVersion)(e); }

private:
    AUT::JobRunnerC& m_oJobs;
};
} // namespace SEN

namespace SEN::QRX {
class MotCaldoraC : public MotI, CMH::ProxyC<CALDORA::SEN::QRX::MotCaldoraC> {
public:
    MotCaldoraC(CMH::CorbaCmdIfC& oBoard, AUT::JobRunnerC& oJobs) : ProxyC(oBoard), m_oJobs(oJobs) {}

    RetCodeT getCtrlPar(MOT_MODE e1, CTRL_PHASE e2, MOT_VOLTAGE e3, uint16_t un, double& d1, double& d2, double& d3,
                        double& d4, double& d5, double& d6) override
    {
        return Remote(&Stub::getCtrlPar)(e1, e2, e3, un, d1, d2, d3, d4, d5, d6);
    }
    RetCodeT setMotDrv(const MOT_COM_PAIR& o, bool b) override
    {
        return m_oJobs.Between(Remote(&Stub::setMotDrv), o, b);
    }
    RetCodeT readMotionPar(MOT_MOTIONPAR& o) override { return Remote(&Stub::readMotionPar)(o); }
    RetCodeT setMotionPar(const MOT_MOTIONPAR& o, bool b) override { return Remote(&Stub::setMotionPar)(o, b); }
    RetCodeT readTol(MOT_POSTOL& o) override { return Remote(&Stub::readTol)(o); }
    RetCodeT setTol(const MOT_POSTOL& o, bool b) override { return Remote(&Stub::setTol)(o, b); }
    RetCodeT readMode(MOT_MODE& e) override { return Remote(&Stub::readMode)(e); }
    RetCodeT readStatus(MOT_STATUS& e) override { return Remote(&Stub::readStatus)(e); }
    RetCodeT readKnobParameter(MOT_KNOBPAR& o) override { return Remote(&Stub::readKnobParameter)(o); }
    RetCodeT setKnobParameter(const MOT_KNOBPAR& o, bool b) override { return Remote(&Stub::setKnobParameter)(o, b); }
    RetCodeT init(INIT_MODE e) override { return Remote(&Stub::init)(e); }
    RetCodeT stop(STOP_MODE e) override { return Remote(&Stub::stop)(e); }
    RetCodeT setGearVersion(MOT_GEAR e) override { return Remote(&Stub::setGearVersion)(e); }
    RetCodeT getGearVersion(MOT_GEAR& e) override { return Remote(&Stub::getGearVersion)(e); }
    RetCodeT readCtrlPar(MOT_MODE e1, CTRL_PHASE e2, uint16_t un, double& d1, double& d2, double& d3, double& d4,
                         double& d5, double& d6) override
    {
        return Remote(&Stub::readCtrlPar)(e1, e2, un, d1, d2, d3, d4, d5, d6);
    }
    RetCodeT setCtrlPar(MOT_MODE e1, CTRL_PHASE e2, MOT_VOLTAGE e3, uint16_t un, double d1, double d2, double d3,
                        double d4, double d5, double d6, bool b) override
    {
        return Remote(&Stub::setCtrlPar)(e1, e2, e3, un, d1, d2, d3, d4, d5, d6, b);
    }
    RetCodeT setActOffset(double d1, double d2, double d3, double d4) override
    {
        return Remote(&Stub::setActOffset)(d1, d2, d3, d4);
    }
    RetCodeT getActOffset(double& d1, double& d2, double& d3, double& d4) override
    {
        return Remote(&Stub::getActOffset)(d1, d2, d3, d4);
    }
    RetCodeT checkCalib(bool& b) override { return Remote(&Stub::checkCalib)(b); }
    RetCodeT resetMotOperatingTime() override { return Remote(&Stub::resetMotOperatingTime)(); }
    RetCodeT getMotOperatingTime(double& d) override { return Remote(&Stub::getMotOperatingTime)(d); }
    RetCodeT setMotServiceInterval(double d) override { return Remote(&Stub::setMotServiceInterval)(d); }
    RetCodeT stopController(MOT_STOPMODE e) override { return Remote(&Stub::stopController)(e); }
    RetCodeT startController(MOT_MODE e) override { return m_oJobs.Between(Remote(&Stub::startController), e); }
    RetCodeT setVelocity(const MOT_COM_PAIR& o) override { return m_oJobs.Between(Remote(&Stub::setVelocity), o); }
    RetCodeT readLockStatus(MOT_LOCK_STATUS& e) override { return Remote(&Stub::readLockStatus)(e); }
    RetCodeT setEncoderParameter(int32_t l, bool b1, uint16_t un, bool b2) override
    {
        return Remote(&Stub::setEncoderParameter)(l, b1, un, b2);
    }
    RetCodeT getEncoderParameter(int32_t& l, bool& b, uint16_t& un) override
    {
        return Remote(&Stub::getEncoderParameter)(l, b, un);
    }
    RetCodeT setInfoMode(int32_t l) override { return Remote(&Stub::setInfoMode)(l); }
    bool isMotorized() override { return Remote(&Stub::isMotorized)(); }
    void startEncoderSum() override { Remote (&Stub::startEncoderSum)(); }
    void stopEncoderSum() override { Remote (&Stub::stopEncoderSum)(); }
    void getEncodersum(MotEnCoderT& o) override { Remote (&Stub::getEncodersum)(o); }
    RetCodeT getEncoderMotion(MotEnCoderT& o) override { return Remote(&Stub::getEncoderMotion)(o); }
    RetCodeT getMotorTemp(MOT_TEMP_ID e, double& d) override { return Remote(&Stub::getMotorTemp)(e, d); }

private:
    AUT::JobRunnerC& m_oJobs;
};
} // namespace SEN::QRX
