#pragma once

#include "Baselink/SensorTypeProperties.h"
#include "Sensorik/Common/SensorTypes.h"

namespace NCF {
// What the instrument can do, by its sensor-type code, the simulated hardware options and what the sensor has.
class SensorTypePropertiesC : public CCF::SensorTypePropertiesC {
public:
    bool isKBXHotshoeAvailable() const;
    bool isKBXBluetoothAvailable() const;
    bool isKBXSupported() const { return true; }
    bool hasHarvaneFeatures() const;
    bool hasMonitoringFeatures() const;
    bool hasAngleCheckAndRebootFeatures() const;
    bool hasSerialNet() const { return isKBXHotshoeAvailable() || hasOstrelFeatures(); }
    bool isQuorixAUTLimited() const;
    bool isFieldToOfficeAvailable() const;
    bool isColorDisplayLumadex() const { return false; }
    bool isConfigTargetCheckAvailable() const { return hasResectionHelmert(); }
    bool isConfigOffsetsAvailable() const { return hasEDM(); }
    bool isConfigWMXCorrectionsAvailable() const { return hasEDM(); }

    // Every part of the sensor that is fitted has been calibrated
    bool isSensorCalibrationCompleted() const;

    // GNSS: logging, corrections, and their formats
    bool isRawDataLoggingEnabled() const { return isKBXHotshoeAvailable(); }
    bool isDGPSInEnabled() const { return true; }
    bool isRTKInEnabled() const { return true; }
    bool isCmrInEnabled() const { return hasSerialNet(); }
    bool isCmrPlusInEnabled() const { return hasSerialNet(); }
    bool isKorvelInEnabled() const { return hasSerialNet(); }
    bool isKorvel4GInEnabled() const { return hasSerialNet(); }
    bool isKorvelLiteInEnabled() const { return hasSerialNet(); }
    bool isRTCM3InEnabled() const { return hasSerialNet(); }
    bool isRTCM_1_2InEnabled() const { return hasSerialNet(); }
    bool isRTCM_9_2InEnabled() const { return hasSerialNet(); }
    bool isRTCM_18_19InEnabled() const { return hasSerialNet(); }
    bool isRTCM_20_21InEnabled() const { return hasSerialNet(); }
    bool isRTCM_1_2_18_19Enabled() const { return hasSerialNet(); }

    // The telescope has a distance meter of its own
    bool isTolvikTelescopeAvailable() const;

    // It has lost its software and waits for a new one
    bool isTolvikTelescopeLoaderOnlyAvailable() const;

    // The sensor's software fits this one
    bool isSensorFirmwareActual() const;

    // Measures at most 150 m
    bool isSmallDistanceSensor() const;

    bool isLimitedSpeed() const;

    // The kind of instrument, 1 to 16; 0 unknown
    enum SensorClassT : unsigned char { SC_Unknown = 0 };
    SensorClassT getSensorClass() const { return getSensorClass(getSensorType()); }
    SensorClassT getSensorClass(unsigned short unSensorType) const;

    // 0 best to 6; 7 unknown
    ANG::AccuracyT getSensorAccuracy() const { return getSensorAccuracy(getSensorType()); }
    ANG::AccuracyT getSensorAccuracy(unsigned short unSensorType) const;

    // Standard deviation of a direction in seconds of arc; 0 unknown
    static double getAngleDeviation(ANG::AccuracyT);

    // By its delivered settings a code stands for an instrument that finds prisms, and so has motors
    bool isMadeWithTargetRecognition(unsigned short unSensorType) const;

    unsigned long getDefConfigId() const override;
    bool isInternetInterfaceAvailable() const override;
    bool isLockModeAvailable() const override;
    bool hasLockModeWithZephAntenna() const override;
    bool hasEDM() const override;
    bool useZephStationCnfg() const override;
    bool isEdmPreciseAvailable() const override;
    bool isAutomaticPrismSearchAvailable() const override;
    bool isEdmAndQtkConfigShared() const override;
    bool hasResectionHelmert() const override;
    bool hasLocalResection() const override;
    bool hasKnownBacksightSetup() const override { return hasEDM(); }
    bool hasHeightAndOriTransferSetup() const override { return hasEDM(); }
    bool hasResectionSetup() const override { return true; }
    bool hasGpsRtkInterface() const override;
    bool hasExportJobInterface() const override;
    bool hasQuorixModeInterface() const override;
    bool hasTlkModeInterface() const override;
    bool hasQzfOutputInterface() const override;
    bool hasEasyDeviceConfig() const override;
    bool hasFixPointJob() const override;
    bool isMgtReflectorsAvailable() const override { return hasEDM(); }
};
} // namespace NCF
