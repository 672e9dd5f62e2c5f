#pragma once

namespace SEN {
class AngI;
}

namespace ANG {
// Tells the angle sensor the accuracy class of a new sensor type.
class SensorTypeChangeAdaptorC {
public:
    explicit SensorTypeChangeAdaptorC(SEN::AngI* poAng = nullptr) : m_poAng(poAng) {}

    // Without an angle sensor: the panic "false".
    void onSensorTypeChanged(unsigned short unCode);

private:
    SEN::AngI* m_poAng;
};
} // namespace ANG
