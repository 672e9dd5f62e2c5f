#pragma once

#include "Baselink/Config.h"
#include "Baselink/ReturnCode.h"
#include "Baselink/Time.h"
#include "Obsrecords/WMXCorrectionData.h"
#include "Obsrecords/WMXSetupData.h"

#include <cstdint>
#include <string>

namespace NCF {
class CalibrationConfigC;
class CorrectionConfigC;
class InstrumentSetupConfigC;
struct AccessoriesConfigC;
struct CalibrationInfoC;
struct LightsConfigC;
} // namespace NCF
namespace SDI {
class PositionC;
}

namespace NCF {
// Of one error: °C, radians
struct CalibrationInfoC {
    BSS::TIM::ModJulC m_Date;
    double m_dTemperature = 20, m_dStdDev = 0;
};

// 210
class CalibrationConfigC : public CCF::SystemConfigC<CalibrationConfigC>, public SDI::WMXCalibrationDataC {
public:
    CalibrationInfoC m_CompensatorLongitudinal;
    CalibrationInfoC m_CompensatorTransversal;
    CalibrationInfoC m_VerticalIndex;
    CalibrationInfoC m_HzCollimation;
    CalibrationInfoC m_TiltingAxis;
    CalibrationInfoC m_HorizontalQTK;
    CalibrationInfoC m_VerticalQTK;

    // The two collimations of target recognition
    double m_dQTKHz1 = 0;
    double m_dQTKV1 = 0;
    double m_dQTKHz2 = 0;
    double m_dQTKV2 = 0;
};

// 211
class CorrectionConfigC : public CCF::SystemConfigC<CorrectionConfigC>, public SDI::WMXCorrectionDataC {
public:
    enum GeometricCalculationMode : std::uint8_t { GCM_Automatic = 0, GCM_Manual = 1 };

    // New: by hand
    GeometricCalculationMode GetGeometricCalcMode() const;
    void SetGeometricCalcMode(GeometricCalculationMode);

    bool GetRefractionMode() const;
    void SetRefractionMode(bool);
    double GetRefractionCoefficientBackup() const;
    void SetRefractionCoefficientBackup(double);
};

// 212
class InstrumentSetupConfigC : public CCF::SystemConfigC<InstrumentSetupConfigC>, public SDI::WMXSetupDataC {
public:
    enum OrientationFaceT { OF_Face1 = 0, OF_Face2 = 1 };

    // With the sensor's Hz offset of now as orientation correction
    RetCodeT get(CCF::ConfigSetPtrT = {});

    // New: grid (3, 1, 2), class 25
    const SDI::PositionC& GetStationPosition() const;
    void SetStationPosition(const SDI::PositionC&);

    // New: "1"; at most 16 characters, longer: unchanged
    const std::wstring& GetStationId() const;
    void SetStationId(const std::wstring&);

    // The same; new: empty
    const std::wstring& GetBacksightId() const;
    void SetBacksightId(const std::wstring&);

    OrientationFaceT GetOrientationFace() const;
    void SetOrientationFace(OrientationFaceT);

    // Before the activation of a new orientation
    void updateHzAngleInRegistry() const;
};

// 216
struct LightsConfigC : CCF::SystemConfigC<LightsConfigC> {
    unsigned long m_ulGuideLight = 3;
    unsigned short m_unLaserGuide = 50, m_unReticle = 50, m_unLaserPlummet = 50;
};

// 217; radians
struct AccessoriesConfigC : CCF::SystemConfigC<AccessoriesConfigC> {
    double m_dHzBegin = 0, m_dHzEnd = 1.5707963267948966, m_dEyepieceBegin = 0.7853981633974483,
           m_dEyepieceEnd = 2.356194490192345, m_dLensBegin = 0.7853981633974483, m_dLensEnd = 2.356194490192345;

    // 0 none, 1 eyepiece, 2 lens, 3 both
    bool m_bHzUse = false;
    unsigned long m_ulVUse = 0;
};
} // namespace NCF
