#pragma once

namespace ANG {
class SensorTypeChangeAdaptorC;
}
namespace SEN {
class AngI;
}

namespace ANG {
class SensorTypeChangeAdaptorC {
public:
    explicit SensorTypeChangeAdaptorC(SEN::AngI* = nullptr);
    void onSensorTypeChanged(unsigned short unCode);
};
} // namespace ANG
