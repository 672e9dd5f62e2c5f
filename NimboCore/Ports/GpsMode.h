#pragma once

#include "Baselink/ReturnCode.h"

// The GNSS antenna on the instrument.
namespace NCF::ITF {
enum GpsModeT : long {
    GPS_OFF = 0,
    GPS_LINGERING = 1, // on until the switch-off delay has passed
    GPS_ON = 2,
    GPS_RESET = 3 // off at once
};

class GpsModeControllerI {
public:
    virtual ~GpsModeControllerI() = default;
    virtual RetCodeT setGpsMode(long lMode) = 0;
};

class WmxPortControllerFunctionsI : public GpsModeControllerI {
public:
    virtual bool isZephAntennaAttached() = 0;

    // The mode is GPS_ON.
    virtual bool getGpsMode() = 0;
};

// Works the antenna of an instrument at the other end of a radio link; made by the on-board user interface.
class RemoteGpsControllerI {
public:
    virtual ~RemoteGpsControllerI() = default;
    virtual RetCodeT setMode(long lMode) = 0;
    virtual bool isAntennaAttached() = 0;
};
} // namespace NCF::ITF
