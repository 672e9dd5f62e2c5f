#pragma once

#include "Baselink/SensorTypeProperties.h"
#include "Sensorik/Common/SensorTypes.h"

namespace NCF {
class SensorTypePropertiesC;
}

namespace NCF {
class SensorTypePropertiesC : public CCF::SensorTypePropertiesC {
public:
    bool isKBXHotshoeAvailable() const;
    bool isKBXBluetoothAvailable() const;
    bool isKBXSupported() const;
    bool hasHarvaneFeatures() const;
    bool isTolvikTelescopeAvailable() const;
    bool isSmallDistanceSensor() const;
    bool isLimitedSpeed() const;

    // What kind of instrument the code stands for; 0 unknown
    enum SensorClassT : unsigned char {};
    SensorClassT getSensorClass() const;
    SensorClassT getSensorClass(unsigned short unSensorType) const;

    ANG::AccuracyT getSensorAccuracy() const;
    ANG::AccuracyT getSensorAccuracy(unsigned short unSensorType) const;
};
} // namespace NCF
