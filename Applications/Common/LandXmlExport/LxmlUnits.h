#pragma once

#include "Screenkit/Config.h"

#include <string>
#include <vector>

namespace EXP {
// The units of a LandXML document, which follow the user's, and the texts of numbers in them. The values given are
// metres, radians, degrees Celsius and hectopascals.
class LxmlUnitsC {
public:
    using C = GUI::ConfigC;
    explicit LxmlUnitsC(GUI::UnitDistanceC::UnitT = GUI::UnitDistanceC::Metre,
                        GUI::UnitAngleC::UnitT = GUI::UnitAngleC::Gon, C::UnitPressureT = C::MilliBar);

    // The element in "Units" and its attributes
    const char* GetSystem() const;
    std::vector<std::pair<const char*, const char*>> GetNames() const;

    // Of ellipsoidal heights, which are metres where a document does not say it. Version 1.0 has no such attribute, and
    // none has a name for the survey foot.
    const char* GetElevationUnit() const;

    static std::string Number(double, int decimals = 6);
    static std::string Degrees(double, int decimals = 12);
    std::string Length(double, int decimalsOfMetres = 6) const;
    std::string Angle(double, int decimals = 12) const;
    std::string Area(double) const;
    std::string Temperature(double) const;
    std::string Pressure(double) const;

    struct LinearT;
    struct FactorT;

private:
    const LinearT* m_poLinear;
    GUI::UnitAngleC::UnitT m_eAngle;
    const FactorT* m_poPressure;
};
} // namespace EXP
