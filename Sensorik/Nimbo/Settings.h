#pragma once

#include <cstdint>

namespace SEN {

// What the simulated instrument meets, from section "Settings" of the simulator's settings; read anew in every cycle.
struct TargetT {
    double dHz, dV; // where the telescope points: oriented circle reading and zenith angle, 0 … 2π
    double dSlope;  // metres to the target
    bool bThere;    // something reflects
    double dSignal; // percent of the light that comes back
    double dInclineLong, dInclineCross; // tilt of the standing axis
    bool bConnected;                    // the sensor answers
};
TargetT ReadTarget();
void WriteDirection(double dHz, double dV);

// The devices fitted, from section "Configuration"; they hold for one run of the firmware.
struct DevicesT {
    bool bMotors, bQtk, bFastSearch, bGuideLight, bLaserGuide, bLaserPointer;
    unsigned uiReflectorlessClass; // 0 none to 4
};
DevicesT ReadDevices();

} // namespace SEN
