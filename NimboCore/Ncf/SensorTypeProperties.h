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
    ANG::AccuracyT getSensorAccuracy() const;
    ANG::AccuracyT getSensorAccuracy(unsigned short unSensorType) const;
};
} // namespace NCF
