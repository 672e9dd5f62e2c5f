#include "Common/StationBase/CheckAdjust/Formats.h"

#include "Baselink/Resources.h"
#include "Registry/Texts.h"
#include "Screenkit/Config.h"
#include "Screenkit/Units.h"
#include "Toolbox/Angles.h"
#include "Unitswap/Unit.h"

#include <cmath>

namespace WBL {
namespace {
using GUI::ConfigC;
using GUI::UnitAngleC;

template <class... Args>
StringC Fill(unsigned short token, const Args&... args)
{
    return UTL::Format(RSC::LoadTxt(0, token), args...);
}

UnitAngleC::UnitT GetAngleUnit()
{
    return ConfigC::Instance()->GetUnitAngle();
}

StringC GetAngleUnitText()
{
    constexpr const wchar_t* TEXTS[] = {L" gon", L"°", L"°", L" mil"};
    return TEXTS[GetAngleUnit()];
}

// What rounds to zero has no sign.
StringC FormatNumber(double value, int decimals)
{
    const StringC digits = UTL::Format(L"%." + std::to_wstring(decimals) + L"f", std::abs(value));
    return value < 0 && digits.find_first_not_of(L"0.") != StringC::npos ? L'-' + digits : digits;
}

bool ShowsZenithAngles()
{
    return ConfigC::Instance()->GetFormatAngleVert() == ConfigC::ZenithAngle;
}

struct ShownRangeT {
    int from, to;
    StringC unit;
};

// Percent are rounded inwards. An elevation below the horizon is read downwards: -30 to -70.
ShownRangeT Show(SightRangeT range)
{
    const auto inUnit = [](int gon) {
        return static_cast<int>(std::lround(gon * UnitAngleC::GetFullCircle(GetAngleUnit()) / 400));
    };
    if (ShowsZenithAngles())
        return {inUnit(range.from), inUnit(range.to), GetAngleUnitText()};

    const int lowest = 100 - range.to, highest = 100 - range.from;
    ShownRangeT shown{inUnit(lowest), inUnit(highest), GetAngleUnitText()};
    if (ConfigC::Instance()->GetFormatAngleVert() == ConfigC::ElevationPercent) {
        const auto percent = [](int gon) { return 100 * std::tan(gon * UTL::GON); };
        shown = {static_cast<int>(std::ceil(percent(lowest))), static_cast<int>(std::floor(percent(highest))), L"%"};
    }
    if (highest < 0)
        std::swap(shown.from, shown.to);
    return shown;
}

StringC FillRange(unsigned short token, SightRangeT range)
{
    const auto [from, to, unit] = Show(range);
    return Fill(token, from, unit, to, unit);
}

StringC FillRanges(unsigned short token, SightRangeT first, SightRangeT second)
{
    const auto a = Show(first), b = Show(second);
    return Fill(token, a.from, a.unit, a.to, a.unit, b.from, b.unit, b.to, b.unit);
}

StringC GetLeastDistance()
{
    using U = GUI::UnitDistanceC;
    const auto unit = ConfigC::Instance()->GetUnitDistance();
    return U::IsMetric(unit) || unit == U::USMile ? L"100 m" : L"330 " + U::GetUnitAbbreviation();
}
} // namespace

StringC GetDegMinSecString(double radians)
{
    int sign = 1, degrees = 0, minutes = 0;
    double seconds = 0;
    Unit::Rad2DMS(radians, sign, degrees, minutes, seconds, 0);
    const bool isNegative = sign < 0 && degrees + minutes + seconds > 0;
    return UTL::Format(L"%s%d°%02d'%02d\"", isNegative ? L"-" : L"", degrees, minutes,
                       static_cast<int>(std::lround(seconds)));
}

StringC FormatError(double radians, int milDecimals)
{
    if (GetAngleUnit() == UnitAngleC::DegMinSec)
        return GetDegMinSecString(radians);
    return FormatNumber(UnitAngleC::ConvertStdTo(radians), GetAngleUnit() == UnitAngleC::Mil ? milDecimals : 4);
}

StringC FormatLimit(double radians)
{
    if (GetAngleUnit() == UnitAngleC::DegMinSec)
        return GetDegMinSecString(radians);
    StringC number = FormatError(radians, 4);
    number.erase(number.find_last_not_of(L'0') + 1);
    if (number.ends_with(L'.'))
        number.pop_back();
    return number + GetAngleUnitText();
}

StringC FormatTemperature(double celsius)
{
    if (!std::isfinite(celsius))
        return RSC::LoadTxt(0, TXT::NoValue);
    const bool isCelsius = ConfigC::Instance()->GetUnitTemperature() == ConfigC::Celsius;
    return FormatNumber(std::trunc(isCelsius ? celsius : Unit::Celsius2Fahrenheit(celsius)), 0);
}

StringC FormatAimingHint(AdjustModeT mode)
{
    return mode == MODE_Combined ? Fill(TXT::AimLevel, GetLeastDistance())
                                 : FillRanges(TXT::AimHighOrLow, HIGH_SIGHT, LOW_SIGHT);
}

StringC FormatSightRanges(AdjustModeT mode)
{
    if (mode == MODE_Combined) {
        const StringC first = FillRange(TXT::VRange, LEVEL_SIGHT);
        return ShowsZenithAngles() ? first + L'\n' + FillRange(TXT::VRange, LEVEL_SIGHT.InFace2()) : first;
    }
    if (!ShowsZenithAngles())
        return FillRange(TXT::HighPointRange, HIGH_SIGHT) + L"\n\n" + FillRange(TXT::LowPointRange, LOW_SIGHT);
    return FillRanges(TXT::HighPointRanges, HIGH_SIGHT, HIGH_SIGHT.InFace2()) + L"\n\n" +
           FillRanges(TXT::LowPointRanges, LOW_SIGHT, LOW_SIGHT.InFace2());
}
} // namespace WBL
