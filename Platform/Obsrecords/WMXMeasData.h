#pragma once

#include <cstdint>
#include <string>

namespace SDI {
class WMXMeasDataC;
}

namespace SDI {

// One total-station measurement
class WMXMeasDataC {
public:
    enum EDMKindT : std::int32_t {
        EK_None = 0,
        EK_IR = 2 /*prism*/,
        EK_RL = 3 /*reflectorless*/,
        EK_LR = 4 /*long range*/
    };
    enum EDMModeT : std::int32_t {
        EM_None = 0,
        EM_Standard = 1,
        EM_Fast = 2,
        EM_Tracking = 3,
        EM_RapidTracking = 4 /*chosen*/,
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

    // Target recognition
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
    enum DataSourceKindT : std::int32_t { DS_None = 0, DS_Measured = 1 /*chosen*/, DS_Calculated = 2, DS_Entered = 3 };
    enum MeasurementStatusT : std::uint32_t {
        MS_HorizontalAngle = 0x01,
        MS_VerticalAngle = 0x02,
        MS_SlopeDistance = 0x04,
        MS_HorizontalDistance = 0x08,
        MS_HeightDiff = 0x10,
        // Angles corrected for inclination (name chosen)
        MS_Compensator = 0x400,
        // Horizontal corrections applied (name chosen)
        MS_HzCorrection = 0x800
    };

    // Numbers 0, status 0, kinds 0, empty reflector name
    WMXMeasDataC();

    unsigned long GetMeasurementStatus() const;
    void ModifyMeasurementStatus(unsigned long set, unsigned long clear);
    bool IsHorizontalAngleValid() const;
    bool IsVerticalAngleValid() const;
    bool IsSlopeDistValid() const;
    bool IsHorizontalDistValid() const;
    // A setter stores the value and leaves the status bits alone
    double GetHorizontalAngle() const;
    void SetHorizontalAngle(double);
    double GetVerticalAngle() const;
    void SetVerticalAngle(double);
    double GetSlopeDistance() const;
    void SetSlopeDistance(double);
    double GetHorizontalDistance() const;
    void SetHorizontalDistance(double);
    double GetHeightDiff() const;
    void SetHeightDiff(double);
    double GetTimeStamp() const;
    void SetTimeStamp(double);
    double GetInclinationLength() const;
    void SetInclinationLength(double);
    double GetInclinationCross() const;
    void SetInclinationCross(double);
    double GetOffsetLength() const;
    void SetOffsetLength(double);
    double GetOffsetRight() const;
    void SetOffsetRight(double);
    double GetOffsetUp() const;
    void SetOffsetUp(double);
    float GetReflectorConstant() const;
    void SetReflectorConstant(float);
    EDMKindT GetEDMKind() const;
    void SetEDMKind(long);
    EDMModeT GetEDMMode() const;
    void SetEDMMode(long);
    ReflectorKindT GetReflectorKind() const;
    void SetReflectorKind(long);
    QTKModeEnumT GetQTKMode() const;
    void SetQTKMode(long);
    FaceKindT GetFaceKind() const;
    void SetFaceKind(long);
    DataSourceKindT GetSlopeDistanceSource() const;
    void SetSlopeDistanceSource(long);
    DataSourceKindT GetHorizontalDistanceSource() const;
    void SetHorizontalDistanceSource(long);
    float GetReflectorHeight() const;
    DataSourceKindT GetReflectorHeightSource() const;
    void SetReflectorHeight(float height, DataSourceKindT source = DS_Entered);

    // Cut to 16 characters
    const std::wstring& GetReflectorName() const;
    void SetReflectorName(const std::wstring& name);

    // Every member but the time stamp
    bool IsEqual(const WMXMeasDataC&) const;
};
} // namespace SDI
