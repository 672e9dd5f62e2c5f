#pragma once

#include <cstdint>

namespace SDI {
class WMXCalibrationDataC;
class WMXCorrectionDataC;
} // namespace SDI

namespace SDI {

class WMXCorrectionDataC {
public:
    // Atmospheric ppm computed from temperature and pressure
    enum CorrectionFlagT : std::uint32_t { CF_AtmosphereFromWeather = 2 };

    WMXCorrectionDataC();
    double GetCreationTime() const;
    void SetCreationTime(double);
    double getCreationTime() const;
    void setCreationTime(double);
    double GetReferenceRadius() const;
    void SetReferenceRadius(double);
    double getReferenceRadius() const;
    void setReferenceRadius(double);
    double GetOffsetCentralMeridian() const;
    void SetOffsetCentralMeridian(double);
    double getOffsetCentralMeridian() const;
    void setOffsetCentralMeridian(double);
    double GetScaleFactorCentralMeridian() const;
    void SetScaleFactorCentralMeridian(double);
    double getScaleFactorCentralMeridian() const;
    void setScaleFactorCentralMeridian(double);
    double GetDryTemp() const;
    void SetDryTemp(double);
    double getDryTemp() const;
    void setDryTemp(double);
    double GetWetTemp() const;
    void SetWetTemp(double);
    double getWetTemp() const;
    void setWetTemp(double);
    double GetPressure() const;
    void SetPressure(double);
    double getPressure() const;
    void setPressure(double);
    double GetRefractionCoefficient() const;
    void SetRefractionCoefficient(double);
    double getRefractionCoefficient() const;
    void setRefractionCoefficient(double);
    float GetAtmosphericPPM() const;
    void SetAtmosphericPPM(float);
    float getAtmosphericPPM() const;
    void setAtmosphericPPM(float);
    float GetAtmoshericPPM() const;
    void SetAtmoshericPPM(float);
    float getAtmoshericPPM() const;
    void setAtmoshericPPM(float);
    float GetProjectionPPM() const;
    void SetProjectionPPM(float);
    float getProjectionPPM() const;
    void setProjectionPPM(float);
    float GetHeightReductionPPM() const;
    void SetHeightReductionPPM(float);
    float getHeightReductionPPM() const;
    void setHeightReductionPPM(float);
    float GetIndividualPPM() const;
    void SetIndividualPPM(float);
    float getIndividualPPM() const;
    void setIndividualPPM(float);

    // 2
    unsigned long GetCorrectionFlag() const;
    unsigned long getCorrectionFlag() const;

    void ModifyCorrectionFlag(unsigned long set, unsigned long clear);
    void modifyCorrectionFlag(unsigned long set, unsigned long clear);

    // Everything but the creation time
    bool IsEqual(const WMXCorrectionDataC& other) const;
};

// Instrument errors in radians, 0 after construction
class WMXCalibrationDataC {
public:
    double GetCreationTime() const;
    void SetCreationTime(double);
    double getCreationTime() const;
    void setCreationTime(double);
    double GetCompensatorLongitudinalIndexError() const;
    void SetCompensatorLongitudinalIndexError(double);
    double getCompensatorLongitudinalIndexError() const;
    void setCompensatorLongitudinalIndexError(double);
    double GetCompensatorTransversalIndexError() const;
    void SetCompensatorTransversalIndexError(double);
    double getCompensatorTransversalIndexError() const;
    void setCompensatorTransversalIndexError(double);
    double GetVerticalIndexError() const;
    void SetVerticalIndexError(double);
    double getVerticalIndexError() const;
    void setVerticalIndexError(double);
    double GetHzCollimationError() const;
    void SetHzCollimationError(double);
    double getHzCollimationError() const;
    void setHzCollimationError(double);
    double GetTiltingAxisError() const;
    void SetTiltingAxisError(double);
    double getTiltingAxisError() const;
    void setTiltingAxisError(double);
    double GetHorizontalQTKError() const;
    void SetHorizontalQTKError(double);
    double getHorizontalQTKError() const;
    void setHorizontalQTKError(double);
    double GetVerticalQTKError() const;
    void SetVerticalQTKError(double);
    double getVerticalQTKError() const;
    void setVerticalQTKError(double);

    // The seven errors
    bool IsEqual(const WMXCalibrationDataC& other) const;
};
} // namespace SDI
