#pragma once

#include <cstdint>

namespace SDI {

// Distance corrections. New code uses the accessors with a capital.
class WMXCorrectionDataC {
public:
    enum CorrectionFlagT : std::uint32_t { CF_AtmosphereFromWeather = 2 }; // ppm computed from temperature and pressure

    double GetCreationTime() const { return m_dCreationTime; }
    void SetCreationTime(double value) { m_dCreationTime = value; }
    void setCreationTime(double value) { SetCreationTime(value); }
    double GetReferenceRadius() const { return m_dReferenceRadius; }
    void SetReferenceRadius(double value) { m_dReferenceRadius = value; }
    void setReferenceRadius(double value) { SetReferenceRadius(value); }
    double GetOffsetCentralMeridian() const { return m_dOffsetCentralMeridian; }
    void SetOffsetCentralMeridian(double value) { m_dOffsetCentralMeridian = value; }
    void setOffsetCentralMeridian(double value) { SetOffsetCentralMeridian(value); }
    double GetScaleFactorCentralMeridian() const { return m_dScaleFactorCentralMeridian; }
    void SetScaleFactorCentralMeridian(double value) { m_dScaleFactorCentralMeridian = value; }
    void setScaleFactorCentralMeridian(double value) { SetScaleFactorCentralMeridian(value); }
    double GetDryTemp() const { return m_dDryTemp; }
    void SetDryTemp(double value) { m_dDryTemp = value; }
    void setDryTemp(double value) { SetDryTemp(value); }
    double GetWetTemp() const { return m_dWetTemp; }
    void SetWetTemp(double value) { m_dWetTemp = value; }
    void setWetTemp(double value) { SetWetTemp(value); }
    double GetPressure() const { return m_dPressure; }
    void SetPressure(double value) { m_dPressure = value; }
    void setPressure(double value) { SetPressure(value); }
    double GetRefractionCoefficient() const { return m_dRefractionCoefficient; }
    void SetRefractionCoefficient(double value) { m_dRefractionCoefficient = value; }
    void setRefractionCoefficient(double value) { SetRefractionCoefficient(value); }
    float GetAtmosphericPPM() const { return m_fAtmosphericPPM; }
    void SetAtmosphericPPM(float value) { m_fAtmosphericPPM = value; }
    float GetProjectionPPM() const { return m_fProjectionPPM; }
    void SetProjectionPPM(float value) { m_fProjectionPPM = value; }
    float GetHeightReductionPPM() const { return m_fHeightReductionPPM; }
    void SetHeightReductionPPM(float value) { m_fHeightReductionPPM = value; }
    void setHeightReductionPPM(float value) { SetHeightReductionPPM(value); }
    float GetIndividualPPM() const { return m_fIndividualPPM; }
    void SetIndividualPPM(float value) { m_fIndividualPPM = value; }
    void setIndividualPPM(float value) { SetIndividualPPM(value); }

    // A common spelling of AtmosphericPPM.
    float GetAtmoshericPPM() const { return GetAtmosphericPPM(); }
    void SetAtmoshericPPM(float value) { SetAtmosphericPPM(value); }
    float getAtmoshericPPM() const { return GetAtmosphericPPM(); }
    void setAtmoshericPPM(float value) { SetAtmosphericPPM(value); }

    unsigned long GetCorrectionFlag() const { return m_ulCorrectionFlag; }
    unsigned long getCorrectionFlag() const { return m_ulCorrectionFlag; }
    // First sets the bits of the first argument, then clears those of the second.
    void ModifyCorrectionFlag(unsigned long set, unsigned long clear)
    {
        m_ulCorrectionFlag = (m_ulCorrectionFlag | set) & ~clear;
    }
    void modifyCorrectionFlag(unsigned long set, unsigned long clear) { ModifyCorrectionFlag(set, clear); }

    // Everything but the creation time.
    bool IsEqual(const WMXCorrectionDataC& other) const
    {
        WMXCorrectionDataC sameTime = other;
        sameTime.m_dCreationTime = m_dCreationTime;
        return sameTime == *this;
    }
    bool operator==(const WMXCorrectionDataC&) const = default;

private:
    double m_dCreationTime = 0;
    double m_dReferenceRadius = 6378000;
    double m_dOffsetCentralMeridian = 0;
    double m_dScaleFactorCentralMeridian = 1;
    double m_dDryTemp = 12;
    double m_dWetTemp = 8.264284245;
    double m_dPressure = 1013.25;
    double m_dRefractionCoefficient = 0.13;
    float m_fAtmosphericPPM = 0;
    float m_fProjectionPPM = 0;
    float m_fHeightReductionPPM = 0;
    float m_fIndividualPPM = 0;
    unsigned long m_ulCorrectionFlag = CF_AtmosphereFromWeather;
};

// Instrument errors in radians, with both spellings too.
class WMXCalibrationDataC {
public:
    double GetCreationTime() const { return m_dCreationTime; }
    void SetCreationTime(double value) { m_dCreationTime = value; }
    void setCreationTime(double value) { SetCreationTime(value); }
    double GetCompensatorLongitudinalIndexError() const { return m_dCompensatorLongitudinalIndexError; }
    void SetCompensatorLongitudinalIndexError(double value) { m_dCompensatorLongitudinalIndexError = value; }
    double getCompensatorLongitudinalIndexError() const { return GetCompensatorLongitudinalIndexError(); }
    void setCompensatorLongitudinalIndexError(double value) { SetCompensatorLongitudinalIndexError(value); }
    double GetCompensatorTransversalIndexError() const { return m_dCompensatorTransversalIndexError; }
    void SetCompensatorTransversalIndexError(double value) { m_dCompensatorTransversalIndexError = value; }
    double getCompensatorTransversalIndexError() const { return GetCompensatorTransversalIndexError(); }
    void setCompensatorTransversalIndexError(double value) { SetCompensatorTransversalIndexError(value); }
    double GetVerticalIndexError() const { return m_dVerticalIndexError; }
    void SetVerticalIndexError(double value) { m_dVerticalIndexError = value; }
    double getVerticalIndexError() const { return GetVerticalIndexError(); }
    void setVerticalIndexError(double value) { SetVerticalIndexError(value); }
    double GetHzCollimationError() const { return m_dHzCollimationError; }
    void SetHzCollimationError(double value) { m_dHzCollimationError = value; }
    double getHzCollimationError() const { return GetHzCollimationError(); }
    void setHzCollimationError(double value) { SetHzCollimationError(value); }
    double GetTiltingAxisError() const { return m_dTiltingAxisError; }
    void SetTiltingAxisError(double value) { m_dTiltingAxisError = value; }
    double getTiltingAxisError() const { return GetTiltingAxisError(); }
    void setTiltingAxisError(double value) { SetTiltingAxisError(value); }
    double GetHorizontalQTKError() const { return m_dHorizontalQTKError; }
    void SetHorizontalQTKError(double value) { m_dHorizontalQTKError = value; }
    double getHorizontalQTKError() const { return GetHorizontalQTKError(); }
    void setHorizontalQTKError(double value) { SetHorizontalQTKError(value); }
    double GetVerticalQTKError() const { return m_dVerticalQTKError; }
    void SetVerticalQTKError(double value) { m_dVerticalQTKError = value; }
    double getVerticalQTKError() const { return GetVerticalQTKError(); }
    void setVerticalQTKError(double value) { SetVerticalQTKError(value); }

    // The seven errors, without the creation time.
    bool IsEqual(const WMXCalibrationDataC& other) const
    {
        WMXCalibrationDataC sameTime = other;
        sameTime.m_dCreationTime = m_dCreationTime;
        return sameTime == *this;
    }
    bool operator==(const WMXCalibrationDataC&) const = default;

private:
    double m_dCreationTime = 0;
    double m_dCompensatorLongitudinalIndexError = 0;
    double m_dCompensatorTransversalIndexError = 0;
    double m_dVerticalIndexError = 0;
    double m_dHzCollimationError = 0;
    double m_dTiltingAxisError = 0;
    double m_dHorizontalQTKError = 0;
    double m_dVerticalQTKError = 0;
};
} // namespace SDI
