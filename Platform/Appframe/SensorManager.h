#pragma once

namespace ABL {
class SensorManagerC;
}

namespace ABL {
// One per measuring screen: the sensor measures while any is active
class SensorManagerC {
public:
    // 0 total station, 1 GNSS antenna
    explicit SensorManagerC(unsigned long platform = 0);

    // Deactivates
    virtual ~SensorManagerC();

    // Twice does nothing more
    void Activate();
    void Deactivate();

    // Platform 1: data without measuring
    void ActivateStatusMode();

    // Keeps the instrument from powering down
    void SetMeasurementState(bool measuring);

    // This one, of all active, was activated last
    bool IsActivatedLast() const;

    static bool IsActivated(unsigned long platform);
    static bool IsZephStationActivated();
    static bool IsBackGroundLogging();
    static void StopBackgroundLogging();
};
} // namespace ABL
