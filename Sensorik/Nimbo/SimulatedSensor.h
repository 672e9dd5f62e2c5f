#pragma once

#include "Sensorik/Common/SensorI.h"

namespace SEN {
class SimulatedSensorC;
struct SimTimingT;
} // namespace SEN

namespace SEN {
// Milliseconds (all chosen); tests pass zeros
struct SimTimingT {
    int iAngleCycle = 200, iDistStandard = 1000, iDistFast = 500, iDistPrecise = 1500, iDistContinuous = 300,
        iDistAveraged = 500, iFineAdjust = 500, iSearch = 1500, iChangeFace = 2000, iPositStart = 300, iEdmTest = 500;

    // rad/s
    double dTurnSpeed = 0.785;
};

// getId() 1; implements TmcI, EdmI, AngI, AtaI, MotI, AutI, CentralServicesI
class SimulatedSensorC : public SensorI {
public:
    explicit SimulatedSensorC(const SimTimingT& = {});
};
} // namespace SEN
