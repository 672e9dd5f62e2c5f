#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Sensor.h"
#include "Baselink/Task.h"
#include "NimboCore/System/Devices.h"
#include "Sensorik/Common/SensorTypes.h"

#include <atomic>

namespace SDI {
class PositionC;
}

namespace WPI {
class InstrumentInfoC;
class MeasDataC;

// The distance meter at work. Every distance, also a failed one and a start that failed, notifies (measurement handle,
// return code).
class DistOperationC : public CPI::OperationC {
public:
    RetCodeT Start() override;

    // Returns when no distance and no test of the distance meter runs any more
    RetCodeT Stop() override;

    StateT GetState() const override;

private:
    std::atomic<bool> m_bStartFailed = false;
};

// Measuring, for the applications: angles and distances of the instrument. Registers itself as the sensor of Baselink.
class SensorC : public CPI::SensorC, public BSS::TSK::SysComponentC {
public:
    SensorC();
    ~SensorC() override;

    // Null when the firmware does not run
    static SensorC* Instance();

    // The angle stream; calls do not count. While it runs, GetMeasSubject() notifies (handle, return code) about every
    // 200 ms
    bool Activate() override;
    bool Deactivate() override;
    unsigned short GetMeasHandleLast() const override;

    // As the user has set it, else the serial number
    bool GetInstrumentId(std::wstring&) const override;

    DistOperationC* GetDistOperation() { return &m_oDistOperation; }

    // Vertical angle and distance as measured together. SEN::NEWEST or a handle; false for an unknown one
    bool GetMeasurement(unsigned short unHandle, MeasDataC&);

    // Vertical angle of now with the horizontal distance kept
    bool GetMeasurementRunning(unsigned short unHandle, MeasDataC&);

    // North, east, height in the local grid; without dimensions when there is no distance
    bool GetPosition(unsigned short unHandle, SDI::PositionC&) const override;
    bool GetPositionRunning(unsigned short unHandle, SDI::PositionC&) const;

    // The handle is not used
    bool GetInclineMeasurement(unsigned short unHandle, double& dLongitudinal, double& dTransversal);

    void GetInstrumentInfo(InstrumentInfoC&);

    // One of NSC::DeviceT
    bool IsDeviceAvailable(unsigned long ulDevice);

    // Drops the distance held and puts the current offsets into force; nothing while a distance runs
    void ClearDistance();

    // In place of a measured one, metres
    void SetHorizontalDistance(double dDistance);

    // Locked onto a prism, also while it is predicted
    bool IsTrackTarget();

    // A continuous distance runs
    bool IsTrackDistance();

    bool IsDistanceMeasurementRunning();
    bool SpotDetected();
    bool ActivateIncline();
    RetCodeT ActivateLaserPointer();
    RetCodeT DeactivateLaserPointer();
    RetCodeT SetAutoModeOnlyFastInc(bool);
    RetCodeT SetSubPixel(bool);

    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;

private:
    bool ReadMeasurement(bool bRunning, unsigned short unHandle, MeasDataC&) const;
    bool ReadPosition(bool bRunning, unsigned short unHandle, SDI::PositionC&) const;

    DistOperationC m_oDistOperation;
    OBS::ObserverC m_oMeasObserver, m_oDistObserver;
};

// The same object
SensorC* Sensor();
} // namespace WPI
