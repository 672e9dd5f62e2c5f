#pragma once

#include "Baselink/Config.h"
#include "Baselink/ReturnCode.h"
#include "Baselink/Time.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXCorrectionData.h"
#include "Obsrecords/WMXSetupData.h"

#include <cstdint>
#include <string>

namespace NCF {
// When and how one instrument error was determined: °C, radians.
struct CalibrationInfoC {
    BSS::TIM::ModJulC m_Date;
    double m_dTemperature = 20, m_dStdDev = 0;

    // Now, at the board's temperature
    void init();
    void Fields(CCF::RecordStreamC&);
};

// The instrument errors. What counts is their copy in the calibration store: reading the record takes the values from
// there, activating it writes them there.
class CalibrationConfigC : public CCF::SystemConfigC<CalibrationConfigC>, public SDI::WMXCalibrationDataC {
public:
    static constexpr unsigned short ID = 210;
    static constexpr unsigned char VERSION = 3, OLDEST = 2;
    static bool IsReadable(unsigned char ucMajor, int iMinor) { return ucMajor == 0 && iMinor >= OLDEST; }

    CalibrationConfigC();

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

    void Fields(CCF::RecordStreamC&);
    RetCodeT deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer) override;

    // Also takes over the store's country code. The store's error, when it had to be reset.
    RetCodeT loadFromStore();

private:
    RetCodeT activateInSystem(CCF::SYS::CommonSystemConfigSetC&) override;
    RetCodeT SaveHistory() const;
};

// Atmospheric and geometric corrections of the distance.
class CorrectionConfigC : public CCF::SystemConfigC<CorrectionConfigC>, public SDI::WMXCorrectionDataC {
public:
    static constexpr unsigned short ID = 211;
    static constexpr unsigned char VERSION = 2;
    static bool IsReadable(unsigned char, int) { return true; }

    enum GeometricCalculationMode : std::uint8_t { GCM_Automatic = 0, GCM_Manual = 1 };
    GeometricCalculationMode GetGeometricCalcMode() const { return m_eGeometricCalcMode; }
    void SetGeometricCalcMode(GeometricCalculationMode eMode) { m_eGeometricCalcMode = eMode; }

    bool GetRefractionMode() const { return m_bRefraction; }
    void SetRefractionMode(bool bOn) { m_bRefraction = bOn; }
    double GetRefractionCoefficientBackup() const { return m_dRefractionCoefficientBackup; }
    void SetRefractionCoefficientBackup(double d) { m_dRefractionCoefficientBackup = d; }

    void Fields(CCF::RecordStreamC&);

private:
    RetCodeT activateInSystem(CCF::SYS::CommonSystemConfigSetC&) override;

    GeometricCalculationMode m_eGeometricCalcMode = GCM_Manual;
    bool m_bRefraction = true;
    double m_dRefractionCoefficientBackup = 0.13;
};

// The current station: where the instrument stands and how it is oriented.
class InstrumentSetupConfigC : public CCF::SystemConfigC<InstrumentSetupConfigC>, public SDI::WMXSetupDataC {
public:
    static constexpr unsigned short ID = 212;
    static constexpr unsigned char VERSION = 2, OLDEST = 2;

    enum OrientationFaceT : std::int32_t { OF_Face1 = 0, OF_Face2 = 1 };

    InstrumentSetupConfigC();

    // With the sensor's Hz offset of now as orientation correction
    RetCodeT get(CCF::ConfigSetPtrT = {});

    const SDI::PositionC& GetStationPosition() const { return m_oStation; }
    void SetStationPosition(const SDI::PositionC& oPosition) { m_oStation = oPosition; }

    // At most 16 characters; a longer one changes nothing
    const std::wstring& GetStationId() const { return m_strStationId; }
    void SetStationId(const std::wstring&);
    const std::wstring& GetBacksightId() const { return m_strBacksightId; }
    void SetBacksightId(const std::wstring&);

    OrientationFaceT GetOrientationFace() const { return m_eOrientationFace; }
    void SetOrientationFace(OrientationFaceT eFace) { m_eOrientationFace = eFace; }

    // Turns the simulated circle to this orientation; before the activation, while the sensor has the old one
    void updateHzAngleInRegistry() const;

    void Fields(CCF::RecordStreamC&);

private:
    RetCodeT activateInSystem(CCF::SYS::CommonSystemConfigSetC&) override;

    SDI::PositionC m_oStation;
    std::wstring m_strStationId = L"1", m_strBacksightId;
    OrientationFaceT m_eOrientationFace = OF_Face1;
};

// Intensities: guide light 0 to 3, the others in percent.
struct LightsConfigC : CCF::SystemConfigC<LightsConfigC> {
    static constexpr unsigned short ID = 216;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    unsigned long m_ulGuideLight = 3;
    unsigned short m_unLaserGuide = 50, m_unReticle = 50, m_unLaserPlummet = 50;

    void Fields(CCF::RecordStreamC& s) { s(m_ulGuideLight, m_unLaserGuide, m_unReticle, m_unLaserPlummet); }

private:
    RetCodeT activateInSystem(CCF::SYS::CommonSystemConfigSetC&) override;
};

// Where accessories keep the telescope from turning; radians.
struct AccessoriesConfigC : CCF::SystemConfigC<AccessoriesConfigC> {
    static constexpr unsigned short ID = 217;
    static constexpr unsigned char VERSION = 1;
    static bool IsReadable(unsigned char, int) { return true; }

    double m_dHzBegin = 0, m_dHzEnd = 1.5707963267948966, m_dEyepieceBegin = 0.7853981633974483,
           m_dEyepieceEnd = 2.356194490192345, m_dLensBegin = 0.7853981633974483, m_dLensEnd = 2.356194490192345;
    bool m_bHzUse = false;

    // 0 none, 1 eyepiece, 2 lens, 3 both
    unsigned long m_ulVUse = 0;

    void Fields(CCF::RecordStreamC& s)
    {
        s(m_dHzBegin, m_dHzEnd, m_bHzUse, m_dEyepieceEnd, m_dEyepieceBegin, m_dLensEnd, m_dLensBegin, m_ulVUse);
    }

private:
    RetCodeT activateInSystem(CCF::SYS::CommonSystemConfigSetC&) override;
};
} // namespace NCF
