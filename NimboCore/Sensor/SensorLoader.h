#pragma once

namespace SEN {
class RmiI;
class SensorI;

// Loads the layer that the simulator's settings name; called by mainFirmware() before the system object exists. False
// after the panic "m_pActiveInterface!=NULL".
bool loadSensor();

// The loaded layer. While none is loaded, one whose operations all answer RC_NOT_OFFERED.
SensorI& getSensor();

// The layer is that of the sensor board, which may come and go and then knows no settings.
bool isSensorBoard();

// Null with both sensor layers.
RmiI* getRemoteInstrument();

// At the end of the firmware; the next start may load the other layer.
void releaseSensor();

// Tests: this layer instead of a loaded one; not owned, null takes it back.
void setSensor(SensorI*);
} // namespace SEN
