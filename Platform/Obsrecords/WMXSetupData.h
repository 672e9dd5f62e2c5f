#pragma once

#include "Obsrecords/WMXMeasData.h"

#include <cstdint>

namespace SDI {

// Orientation and heights of one station setup. The azimuth of a measured direction is its horizontal angle + the
// delta-azimuth correction. The horizontal orientation correction is the offset of the circle and already in the
// readings.
class WMXSetupDataC {
public:
    enum SetupMethodT : std::int32_t {
        SM_None = 0,
        SM_KnownAzimuth = 1, // typed azimuth, set by a program
        SM_KnownBacksight = 2,
        SM_Resection = 3,
        SM_HelmertResection = 4,
        SM_OriHeightTransfer = 5,
        SM_Unused6 = 6,
        SM_Default = 7,
        SM_LocalResection = 8,
        SM_SetAzimuth = 9
    };

    enum SetupStatusT : std::uint32_t {
        SS_Dynamic = 4,       // the setup goes on while the survey runs
        SS_Complete = 8,      // the dynamic setup has been finished and set
        SS_DirectionOnly = 16 // the station has a direction, but nobody has said where it is
    };

    double GetCreationTime() const { return m_dCreationTime; }
    void SetCreationTime(double value) { m_dCreationTime = value; }
    double GetHorizOrientationCorrection() const { return m_dHorizOrientationCorrection; }
    void SetHorizOrientationCorrection(double value) { m_dHorizOrientationCorrection = value; }
    double GetHorizOrientationStdDev() const { return m_dHorizOrientationStdDev; }
    void SetHorizOrientationStdDev(double value) { m_dHorizOrientationStdDev = value; }
    double GetDeltaAzimuthCorrection() const { return m_dDeltaAzimuthCorrection; }
    void SetDeltaAzimuthCorrection(double value) { m_dDeltaAzimuthCorrection = value; }
    double GetDeltaAngleRightCorrection() const { return m_dDeltaAngleRightCorrection; }
    void SetDeltaAngleRightCorrection(double value) { m_dDeltaAngleRightCorrection = value; }
    float GetInstrumentHeight() const { return m_fInstrumentHeight; }
    void SetInstrumentHeight(float value) { m_fInstrumentHeight = value; }
    float GetStationCenteringPositionAccuracy() const { return m_fStationCenteringPositionAccuracy; }
    void SetStationCenteringPositionAccuracy(float value) { m_fStationCenteringPositionAccuracy = value; }
    float GetStationCenteringHeightAccuracy() const { return m_fStationCenteringHeightAccuracy; }
    void SetStationCenteringHeightAccuracy(float value) { m_fStationCenteringHeightAccuracy = value; }
    WMXMeasDataC::DataSourceKindT GetInstrHeightSource() const { return m_eInstrHeightSource; }
    void SetInstrHeightSource(long kind) { m_eInstrHeightSource = static_cast<WMXMeasDataC::DataSourceKindT>(kind); }
    WMXMeasDataC::DataSourceKindT GetHorizOrientationSource() const { return m_eHorizOrientationSource; }
    void SetHorizOrientationSource(long kind)
    {
        m_eHorizOrientationSource = static_cast<WMXMeasDataC::DataSourceKindT>(kind);
    }
    WMXMeasDataC::DataSourceKindT GetDeltaAzimuthSource() const { return m_eDeltaAzimuthSource; }
    void SetDeltaAzimuthSource(long kind) { m_eDeltaAzimuthSource = static_cast<WMXMeasDataC::DataSourceKindT>(kind); }
    SetupMethodT GetSetupMethod() const { return m_eSetupMethod; }
    void SetSetupMethod(long kind) { m_eSetupMethod = static_cast<SetupMethodT>(kind); }
    unsigned long GetSetupStatus() const { return m_ulSetupStatus; }
    // First sets the bits of the first argument, then clears those of the second.
    void ModifySetupStatus(unsigned long set, unsigned long clear)
    {
        m_ulSetupStatus = (m_ulSetupStatus | set) & ~clear;
    }

    // Every member, the creation time included; numbers to 13 digits.
    bool IsEqual(const WMXSetupDataC& other) const;
    bool operator==(const WMXSetupDataC&) const = default;

private:
    double m_dCreationTime = 0;
    double m_dHorizOrientationCorrection = 0;
    double m_dHorizOrientationStdDev = 0;
    double m_dDeltaAzimuthCorrection = 0;
    double m_dDeltaAngleRightCorrection = 0;
    float m_fInstrumentHeight = 0;
    float m_fStationCenteringPositionAccuracy = 0;
    float m_fStationCenteringHeightAccuracy = 0;
    WMXMeasDataC::DataSourceKindT m_eInstrHeightSource = WMXMeasDataC::DS_Entered;
    WMXMeasDataC::DataSourceKindT m_eHorizOrientationSource = WMXMeasDataC::DS_Entered;
    WMXMeasDataC::DataSourceKindT m_eDeltaAzimuthSource = WMXMeasDataC::DS_Entered;
    SetupMethodT m_eSetupMethod{};
    unsigned long m_ulSetupStatus = 0;
};
} // namespace SDI
