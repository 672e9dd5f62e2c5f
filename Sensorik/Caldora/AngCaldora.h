#pragma once

#include "Sensorik/Caldora/Remote.h"
#include "Sensorik/Caldora/Subjects.h"
#include "Sensorik/Common/SensorI.h"

// The angle sensor on the sensor board.
namespace SEN {
class AngCaldoraC : public AngI, CMH::ProxyC<CALDORA::SEN::AngCaldoraC> {
public:
    AngCaldoraC(CMH::CorbaCmdIfC& oBoard, BoardSubjectsC& oSubjects) : ProxyC(oBoard), m_oSubjects(oSubjects) {}

    bool isSensorCalibrationCompleted() override { return Remote(&Stub::isSensorCalibrationCompleted)(); }
    void newSensorType(ANG::AccuracyT e) override { Remote (&Stub::newSensorType)(e); }

    BSS::TSK::SubjectC* getPasswordSubject() override { return &m_oSubjects.m_oPassword; }

private:
    BoardSubjectsC& m_oSubjects;
};
} // namespace SEN

namespace SEN::QRX {
class AngCaldoraC : public AngI, CMH::ProxyC<CALDORA::SEN::QRX::AngCaldoraC> {
public:
    using ProxyC::ProxyC;

    RetCodeT measureAngle(ANG_COMMAND_TYPE e, uint32_t ul, uint16_t un, ANG_RESULT_ST& o) override
    {
        return Remote(&Stub::measureAngle)(e, ul, un, o);
    }
    RetCodeT getValue(ANG_PARAM e, ANG_PAR_VAL_ST& o) override { return Remote(&Stub::getValue)(e, o); }
    RetCodeT putValue(ANG_PARAM e, const ANG_PAR_VAL_ST& o, bool b) override
    {
        return Remote(&Stub::putValue)(e, o, b);
    }
    RetCodeT readValueSet(ANG_PARAM_SET e, uint16_t un1, uint16_t& un2, ANG_LONG_DATA& o) override
    {
        return Remote(&Stub::readValueSet)(e, un1, un2, o);
    }
    RetCodeT putValueSet(ANG_PARAM_SET e, const ANG_LONG_DATA& o) override { return Remote(&Stub::putValueSet)(e, o); }
    RetCodeT setPassword(const ANG_PASS_STR& o) override { return Remote(&Stub::setPassword)(o); }
    RetCodeT meas(ANG_SENSOR e1, ANG_HW_MODE e2, uint16_t un1, uint16_t un2, double& d1, double& d2) override
    {
        return Remote(&Stub::meas)(e1, e2, un1, un2, d1, d2);
    }
    RetCodeT initTap(ANG_CCD_TAP e) override { return Remote(&Stub::initTap)(e); }
    RetCodeT adjustIllum(ANG_CCD_TAP e) override { return Remote(&Stub::adjustIllum)(e); }
    RetCodeT execGeneric(uint16_t un, GENERIC_DATA& o) override { return Remote(&Stub::execGeneric)(un, o); }
    void startContPic(ANG_CCD_TAP e) override { Remote (&Stub::startContPic)(e); }
    void stopContPic() override { Remote (&Stub::stopContPic)(); }
};
} // namespace SEN::QRX
