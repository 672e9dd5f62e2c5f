#pragma once

#include "Sensorik/Nimbo/Field/Direction.h"

#include <optional>
#include <string>

namespace SEN {

// What the simulated instrument meets, from section "Settings" of the simulator's settings; read anew in every cycle.
// While the field is empty, prism and surface stand at the typed distance, wherever the telescope points.
struct TargetT {
    DirectionT oSight;
    std::optional<double> odPrism = {}, odSurface = {}; // metres to what reflects there
    std::string strPrism = {};                          // its name in the field
    bool bAimedAt = true;                               // the crosshair stands on the prism
    double dSignal;                                     // percent of the light that comes back
    double dInclineLong, dInclineCross;                 // tilt of the standing axis
    bool bConnected;                                    // the sensor answers
};

// A telescope that follows a prism of the field points to it and sees no other.
TargetT ReadTarget(const std::string& strFollowed = {});

// The devices fitted, from section "Configuration"; they hold for one run of the firmware. What finds a prism has to
// turn to it: without motors there is none of that.
struct DevicesT {
    bool bMotors, bQtk, bFastSearch, bGuideLight, bLaserGuide, bLaserPointer;
    unsigned uiReflectorlessClass; // 0 none to 4
};
DevicesT ReadDevices();

} // namespace SEN
