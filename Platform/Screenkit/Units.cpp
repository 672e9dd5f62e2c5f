#include "Screenkit/Units.h"

#include "Screenkit/Config.h"

#include <numbers>

namespace GUI {
namespace {
constexpr double INT_FOOT = 0.3048;
constexpr double US_FOOT = 1200.0 / 3937.0;

struct DistanceUnitT {
    double metres;
    const wchar_t* abbreviation;
};
constexpr DistanceUnitT DISTANCES[] = {{1, L"m"},        {INT_FOOT, L"fi"}, {INT_FOOT, L"fi"},      {US_FOOT, L"ft"},
                                       {US_FOOT, L"ft"}, {1000, L"km"},     {5280 * US_FOOT, L"mi"}};

struct AngleUnitT {
    double fullCircle;
    const wchar_t* abbreviation;
};
constexpr AngleUnitT ANGLES[] = {{400, L"g"}, {360, L""}, {360, L"°"}, {6400, L"mil"}};

double UserMetres()
{
    return UnitDistanceC::GetMetres(ConfigC::Instance()->GetUnitDistance());
}
double UserRadians()
{
    return 2 * std::numbers::pi / UnitAngleC::GetFullCircle(ConfigC::Instance()->GetUnitAngle());
}
} // namespace

double UnitDistanceC::ConvertStdTo(double metres)
{
    return metres / UserMetres();
}
double UnitDistanceC::ConvertToStd(double shown)
{
    return shown * UserMetres();
}
double UnitDistanceC::GetMetres(UnitT unit)
{
    return DISTANCES[unit].metres;
}
double UnitDistanceC::GetFoot(UnitT unit)
{
    return unit == IntFoot || unit == IntFootInch ? INT_FOOT : US_FOOT;
}
StringC UnitDistanceC::GetUnitAbbreviation(long)
{
    return DISTANCES[ConfigC::Instance()->GetUnitDistance()].abbreviation;
}

double UnitAngleC::ConvertStdTo(double radians)
{
    return radians / UserRadians();
}
double UnitAngleC::ConvertToStd(double shown)
{
    return shown * UserRadians();
}
double UnitAngleC::GetFullCircle(UnitT unit)
{
    return ANGLES[unit].fullCircle;
}
StringC UnitAngleC::GetUnitAbbreviation(long)
{
    return GetUnitAbbreviationOf(ConfigC::Instance()->GetUnitAngle());
}
StringC UnitAngleC::GetUnitAbbreviationOf(UnitT unit)
{
    return ANGLES[unit].abbreviation;
}
bool UnitAngleC::IsDegMinSecFormat()
{
    return ConfigC::Instance()->GetUnitAngle() == DegMinSec;
}
} // namespace GUI
