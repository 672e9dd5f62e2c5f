#pragma once

#include <cstdint>
#include <string>

namespace SDI {

// One total-station measurement. The horizontal angle is the circle reading, the vertical angle a zenith angle
// (above π: face II). A setter stores its value and leaves the status bits alone.
class WMXMeasDataC {
public:
    enum EDMKindT : std::int32_t {
        EK_None = 0,
        EK_IR = 2, // prism
        EK_RL = 3, // reflectorless
        EK_LR = 4  // long range
    };
    enum EDMModeT : std::int32_t {
        EM_None = 0,
        EM_Standard = 1,
        EM_Fast = 2,
        EM_Tracking = 3,
        EM_RapidTracking = 4,
        EM_Average = 5,
        EM_SyncTracking = 6,
        EM_Precise = 7
    };
    enum ReflectorKindT : std::int32_t {
        RK_None = 0,
        RK_Reflectorless = 1,
        RK_Circular = 2,
        RK_360 = 3,
        RK_Mini = 4,
        RK_MiniZero = 5,
        RK_Mini360 = 6,
        RK_Tape = 7,
        RK_UserUndefined = 8,
        RK_UserPrism = 9,
        RK_UserTape = 10,
        RK_ScannerTarget = 11,
        RK_Machine360 = 12,
        RK_Rapt27 = 13
    };
    // Target recognition.
    enum QTKModeEnumT : std::int32_t { AM_Off = 0, AM_On = 1, AM_Lock = 2 };
    enum LowVisModeT : std::int32_t {
        LV_Normal = 0,
        LV_On = 1,
        LV_AlwaysOn = 2,
        LV_ShortRange = 3,
        LV_ShortRangeAlways = 4
    };
    enum TargetViewModeT : std::int32_t { TV_Off = 0, TV_On = 1, TV_AlwaysOn = 2 };
    enum FaceKindT : std::int32_t { FK_Unknown = 0, FK_Face1 = 1, FK_Face2 = 2 };
    enum DataSourceKindT : std::int32_t { DS_None = 0, DS_Measured = 1, DS_Calculated = 2, DS_Entered = 3 };
    // Which values are valid. "A distance was measured" is MS_HorizontalDistance.
    enum MeasurementStatusT : std::uint32_t {
        MS_HorizontalAngle = 0x01,
        MS_VerticalAngle = 0x02,
        MS_SlopeDistance = 0x04,
        MS_HorizontalDistance = 0x08,
        MS_HeightDiff = 0x10,
        MS_Compensator = 0x400, // angles corrected for inclination
        MS_HzCorrection = 0x800 // horizontal corrections applied
    };

    unsigned long GetMeasurementStatus() const { return m_ulMeasurementStatus; }
    // First sets the bits of the first argument, then clears those of the second.
    void ModifyMeasurementStatus(unsigned long set, unsigned long clear)
    {
        m_ulMeasurementStatus = (m_ulMeasurementStatus | set) & ~clear;
    }
    bool IsHorizontalAngleValid() const { return (m_ulMeasurementStatus & MS_HorizontalAngle) != 0; }
    bool IsVerticalAngleValid() const { return (m_ulMeasurementStatus & MS_VerticalAngle) != 0; }
    bool IsSlopeDistValid() const { return (m_ulMeasurementStatus & MS_SlopeDistance) != 0; }
    bool IsHorizontalDistValid() const { return (m_ulMeasurementStatus & MS_HorizontalDistance) != 0; }

    double GetHorizontalAngle() const { return m_dHorizontalAngle; }
    void SetHorizontalAngle(double value) { m_dHorizontalAngle = value; }
    double GetVerticalAngle() const { return m_dVerticalAngle; }
    void SetVerticalAngle(double value) { m_dVerticalAngle = value; }
    double GetSlopeDistance() const { return m_dSlopeDistance; }
    void SetSlopeDistance(double value) { m_dSlopeDistance = value; }
    double GetHorizontalDistance() const { return m_dHorizontalDistance; }
    void SetHorizontalDistance(double value) { m_dHorizontalDistance = value; }
    double GetHeightDiff() const { return m_dHeightDiff; }
    void SetHeightDiff(double value) { m_dHeightDiff = value; }
    double GetTimeStamp() const { return m_dTimeStamp; }
    void SetTimeStamp(double value) { m_dTimeStamp = value; }
    double GetInclinationLength() const { return m_dInclinationLength; }
    void SetInclinationLength(double value) { m_dInclinationLength = value; }
    double GetInclinationCross() const { return m_dInclinationCross; }
    void SetInclinationCross(double value) { m_dInclinationCross = value; }
    double GetOffsetLength() const { return m_dOffsetLength; }
    void SetOffsetLength(double value) { m_dOffsetLength = value; }
    double GetOffsetRight() const { return m_dOffsetRight; }
    void SetOffsetRight(double value) { m_dOffsetRight = value; }
    double GetOffsetUp() const { return m_dOffsetUp; }
    void SetOffsetUp(double value) { m_dOffsetUp = value; }
    float GetReflectorConstant() const { return m_fReflectorConstant; }
    void SetReflectorConstant(float value) { m_fReflectorConstant = value; }
    EDMKindT GetEDMKind() const { return m_eEDMKind; }
    void SetEDMKind(long kind) { m_eEDMKind = static_cast<EDMKindT>(kind); }
    EDMModeT GetEDMMode() const { return m_eEDMMode; }
    void SetEDMMode(long kind) { m_eEDMMode = static_cast<EDMModeT>(kind); }
    ReflectorKindT GetReflectorKind() const { return m_eReflectorKind; }
    void SetReflectorKind(long kind) { m_eReflectorKind = static_cast<ReflectorKindT>(kind); }
    QTKModeEnumT GetQTKMode() const { return m_eQTKMode; }
    void SetQTKMode(long kind) { m_eQTKMode = static_cast<QTKModeEnumT>(kind); }
    FaceKindT GetFaceKind() const { return m_eFaceKind; }
    void SetFaceKind(long kind) { m_eFaceKind = static_cast<FaceKindT>(kind); }
    DataSourceKindT GetSlopeDistanceSource() const { return m_eSlopeDistanceSource; }
    void SetSlopeDistanceSource(long kind) { m_eSlopeDistanceSource = static_cast<DataSourceKindT>(kind); }
    DataSourceKindT GetHorizontalDistanceSource() const { return m_eHorizontalDistanceSource; }
    void SetHorizontalDistanceSource(long kind) { m_eHorizontalDistanceSource = static_cast<DataSourceKindT>(kind); }

    float GetReflectorHeight() const { return m_fReflectorHeight; }
    DataSourceKindT GetReflectorHeightSource() const { return m_eReflectorHeightSource; }
    void SetReflectorHeight(float height, DataSourceKindT source = DS_Entered)
    {
        m_fReflectorHeight = height;
        m_eReflectorHeightSource = source;
    }

    const std::wstring& GetReflectorName() const { return m_strReflectorName; }
    // Cut to 16 characters.
    void SetReflectorName(const std::wstring& name) { m_strReflectorName = name.substr(0, 16); }

    // Every member but the time stamp.
    bool IsEqual(const WMXMeasDataC& other) const;
    bool operator==(const WMXMeasDataC&) const = default;

private:
    unsigned long m_ulMeasurementStatus = 0;
    double m_dHorizontalAngle = 0;
    double m_dVerticalAngle = 0;
    double m_dSlopeDistance = 0;
    double m_dHorizontalDistance = 0;
    double m_dHeightDiff = 0;
    double m_dTimeStamp = 0;
    double m_dInclinationLength = 0;
    double m_dInclinationCross = 0;
    double m_dOffsetLength = 0;
    double m_dOffsetRight = 0;
    double m_dOffsetUp = 0;
    float m_fReflectorConstant = 0;
    EDMKindT m_eEDMKind{};
    EDMModeT m_eEDMMode{};
    ReflectorKindT m_eReflectorKind{};
    QTKModeEnumT m_eQTKMode{};
    FaceKindT m_eFaceKind{};
    DataSourceKindT m_eSlopeDistanceSource{};
    DataSourceKindT m_eHorizontalDistanceSource{};
    float m_fReflectorHeight = 0;
    DataSourceKindT m_eReflectorHeightSource = DS_None;
    std::wstring m_strReflectorName;
};
} // namespace SDI
