#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Sensor.h"

namespace SDI {
class PositionC;
}
namespace WPI {
class DistOperationC;
class InstrumentInfoC;
class MeasDataC;
class SensorC;
} // namespace WPI

namespace WPI {
// Start, Stop, GetState, GetSubject: (measurement handle, return code)
class DistOperationC : public CPI::OperationC {};

// Registers itself as the sensor object of Baselink
class SensorC : public CPI::SensorC {
public:
    // Null when the firmware does not run
    static SensorC* Instance();

    DistOperationC* GetDistOperation();
    bool GetMeasurement(unsigned short unHandle, MeasDataC&);
    bool GetMeasurementRunning(unsigned short unHandle, MeasDataC&);
    bool GetPosition(unsigned short unHandle, SDI::PositionC&) const override;
    bool GetPositionRunning(unsigned short unHandle, SDI::PositionC&) const;

    // The handle is not used
    bool GetInclineMeasurement(unsigned short unHandle, double& dLongitudinal, double& dTransversal);

    void GetInstrumentInfo(InstrumentInfoC&);

    // Device bits as above
    bool IsDeviceAvailable(unsigned long ulDevice);

    void ClearDistance();
    void SetHorizontalDistance(double dDistance);
    bool IsTrackTarget();
    bool IsTrackDistance();
    bool IsDistanceMeasurementRunning();
    bool SpotDetected();
    bool ActivateIncline();
    RetCodeT ActivateLaserPointer();
    RetCodeT DeactivateLaserPointer();
    RetCodeT SetAutoModeOnlyFastInc(bool);
    RetCodeT SetSubPixel(bool);
    // From CPI::SensorC: Activate, Deactivate, GetMeasSubject, GetMeasHandleLast, GetInstrumentId, files, paths
};

// The same object
SensorC* Sensor();
} // namespace WPI
