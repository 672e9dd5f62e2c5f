#pragma once

#include "Sensorik/Common/SensorTypes.h"

namespace WBL {
bool IsLightOn(TMC::LightT);

// As the user's choice: the guide light comes back so after a search, and a laser ends the lock. False: refused
bool SwitchLight(TMC::LightT, bool on);
} // namespace WBL
