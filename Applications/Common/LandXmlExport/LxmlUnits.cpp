#include "Applications/Common/LandXmlExport/LxmlUnits.h"

#include "Common/Converters/Text.h"
#include "Unitswap/Unit.h"

#include <cmath>
#include <numbers>

namespace EXP {
struct LxmlUnitsC::FactorT {
    const char* name;
    double factor;
};

struct LxmlUnitsC::LinearT {
    bool isMetric;
    FactorT length, area;
    const char* volume;
    const char* elevation;
};

namespace {
using D = GUI::UnitDistanceC;
using FactorT = LxmlUnitsC::FactorT;
using LinearT = LxmlUnitsC::LinearT;

constexpr double PI = std::numbers::pi;

const LinearT* GetLinear(D::UnitT unit)
{
    static const LinearT metre{true, {"meter", 1}, {"squareMeter", 1}, "cubicMeter", "meter"};
    static const LinearT kilometre{true, {"kilometer", 0.001}, {"hectare", 0.0001}, "hectareMeter", "kilometer"};
    static const LinearT foot{
        false, {"foot", Unit::M2IntFoot(1)}, {"squareFoot", Unit::Sqm2SqIntFoot(1)}, "cubicFeet", "feet"};
    static const LinearT surveyFoot{
        false, {"USSurveyFoot", Unit::M2USFoot(1)}, {"squareFoot", Unit::Sqm2SqUSFoot(1)}, "cubicFeet", "feet"};
    static const LinearT mile{
        false, {"mile", Unit::M2USMiles(1)}, {"squareMiles", 1e-6 / 2.5899}, "cubicFeet", "miles"};
    static const LinearT* const byUnit[] = {&metre, &foot, &foot, &surveyFoot, &surveyFoot, &kilometre, &mile};
    return byUnit[unit];
}

// By the user's unit. LandXML has no mil, and metric documents have no inches of mercury.
constexpr FactorT ANGLES[] = {
    {"grads", 200 / PI}, {"decimal dd.mm.ss", 0}, {"decimal degrees", 180 / PI}, {"radians", 1}};
constexpr FactorT METRIC_PRESSURES[] = {{"milliBars", 1}, {"mmHG", 0.750062}, {"mmHG", 0.750062}, {"HPA", 1}};
constexpr FactorT IMPERIAL_PRESSURE{"inchHG", 0.02953};

// As ddd.mmss, put together from its digits: as a number 45.3 could come out as 45° 29′ 99.99″.
std::string Pack(double radians, int decimals)
{
    const int ofSeconds = std::min(decimals - 4, 8);
    int sign = 1, degrees = 0, minutes = 0;
    double seconds = 0;
    Unit::Rad2DMS(radians, sign, degrees, minutes, seconds, ofSeconds);
    if (std::isnan(seconds))
        return LxmlUnitsC::Number(seconds);
    std::string digits = std::to_string(100 + minutes).substr(1) + Fixed(100 + seconds, ofSeconds).substr(1);
    std::erase(digits, '.');
    digits.resize(decimals, '0');
    return (sign < 0 && degrees + minutes + seconds > 0 ? "-" : "") + std::to_string(degrees) + "." + digits;
}
} // namespace

LxmlUnitsC::LxmlUnitsC(D::UnitT distance, GUI::UnitAngleC::UnitT angle, C::UnitPressureT pressure)
    : m_poLinear(GetLinear(distance)),
      m_eAngle(angle),
      m_poPressure(m_poLinear->isMetric ? &METRIC_PRESSURES[pressure] : &IMPERIAL_PRESSURE)
{}

const char* LxmlUnitsC::GetSystem() const
{
    return m_poLinear->isMetric ? "Metric" : "Imperial";
}

std::vector<std::pair<const char*, const char*>> LxmlUnitsC::GetNames() const
{
    return {{"linearUnit", m_poLinear->length.name},
            {"areaUnit", m_poLinear->area.name},
            {"volumeUnit", m_poLinear->volume},
            {"angularUnit", ANGLES[m_eAngle].name},
            {"temperatureUnit", m_poLinear->isMetric ? "celsius" : "fahrenheit"},
            {"pressureUnit", m_poPressure->name}};
}

const char* LxmlUnitsC::GetElevationUnit() const
{
    return m_poLinear->elevation;
}

std::string LxmlUnitsC::Number(double value, int decimals)
{
    return std::isfinite(value) ? Fixed(value, decimals) : std::isnan(value) ? "NaN" : value > 0 ? "INF" : "-INF";
}

std::string LxmlUnitsC::Degrees(double radians, int decimals)
{
    return Number(radians * 180 / PI, decimals);
}

std::string LxmlUnitsC::Length(double metres, int decimals) const
{
    const double factor = m_poLinear->length.factor;
    return Number(metres * factor, GetDecimals(1 / factor, decimals));
}

std::string LxmlUnitsC::Angle(double radians, int decimals) const
{
    return m_eAngle == GUI::UnitAngleC::DegMinSec ? Pack(radians, decimals)
                                                  : Number(radians * ANGLES[m_eAngle].factor, decimals);
}

std::string LxmlUnitsC::Area(double squareMetres) const
{
    return Number(squareMetres * m_poLinear->area.factor);
}

std::string LxmlUnitsC::Temperature(double celsius) const
{
    return Number(m_poLinear->isMetric ? celsius : Unit::Celsius2Fahrenheit(celsius));
}

std::string LxmlUnitsC::Pressure(double hectopascals) const
{
    return Number(hectopascals * m_poPressure->factor);
}
} // namespace EXP
