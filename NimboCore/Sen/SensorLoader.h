#pragma once

namespace SEN {
class RmiI;
class SensorI;
} // namespace SEN

namespace SEN {
// mainFirmware, before the system object; false after the panic "m_pActiveInterface!=NULL"
bool loadSensor();

// The loaded layer
SensorI& getSensor();

// Null with both sensor layers
RmiI* getRemoteInstrument();

// At the end of the firmware; the next start may load the other layer
void releaseSensor();

// Tests: this layer instead of a loaded one; not owned, null takes it back
void setSensor(SensorI*);
} // namespace SEN
