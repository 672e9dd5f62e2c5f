#pragma once

#include "Obsrecords/WMXMeasData.h"

#include <cstdint>

namespace SDI {
class WMXSetupDataC;
}

namespace SDI {

// Orientation and heights of one station setup
class WMXSetupDataC {
public:
    enum SetupMethodT : std::int32_t {
        SM_None = 0,
        SM_KnownAzimuth = 1 /*typed azimuth, set by a program*/,
        SM_KnownBacksight = 2,
        SM_Resection = 3,
        SM_HelmertResection = 4,
        SM_OriHeightTransfer = 5,
        SM_Unused6 = 6,
        SM_Default = 7,
        SM_LocalResection = 8,
        SM_SetAzimuth = 9
    };

    // Setup goes on while the survey runs (names chosen)
    enum SetupStatusT : std::uint32_t {
        SS_Dynamic = 4,
        // The dynamic setup has been finished and set
        SS_Complete = 8
    };

    // Numbers 0, method 0, status 0, sources DS_Entered
    WMXSetupDataC();

    double GetCreationTime() const;
    void SetCreationTime(double);
    double GetHorizOrientationCorrection() const;
    void SetHorizOrientationCorrection(double);
    double GetHorizOrientationStdDev() const;
    void SetHorizOrientationStdDev(double);
    double GetDeltaAzimuthCorrection() const;
    void SetDeltaAzimuthCorrection(double);
    double GetDeltaAngleRightCorrection() const;
    void SetDeltaAngleRightCorrection(double);
    float GetInstrumentHeight() const;
    void SetInstrumentHeight(float);
    float GetStationCenteringPositionAccuracy() const;
    void SetStationCenteringPositionAccuracy(float);
    float GetStationCenteringHeightAccuracy() const;
    void SetStationCenteringHeightAccuracy(float);
    WMXMeasDataC::DataSourceKindT GetInstrHeightSource() const;
    void SetInstrHeightSource(long);
    WMXMeasDataC::DataSourceKindT GetHorizOrientationSource() const;
    void SetHorizOrientationSource(long);
    WMXMeasDataC::DataSourceKindT GetDeltaAzimuthSource() const;
    void SetDeltaAzimuthSource(long);
    SetupMethodT GetSetupMethod() const;
    void SetSetupMethod(long);
    unsigned long GetSetupStatus() const;
    void ModifySetupStatus(unsigned long set, unsigned long clear);

    // Every member, the creation time included; numbers to 13 digits
    bool IsEqual(const WMXSetupDataC& other) const;
};
} // namespace SDI
