#include "Screenkit/Controls/EditUnits.h"

#include "Baselink/Resources.h"
#include "Baselink/Time.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/NumberFormat.h"
#include "Screenkit/Drawing/Theme.h"

#include <cwctype>
#include <numbers>

namespace GUI {
namespace {
constexpr double FULL_CIRCLE = 2 * std::numbers::pi;
constexpr double QUARTER = std::numbers::pi / 2;
constexpr double UPRIGHT = 1e-9;     // the cosine of a grade from there on
constexpr double MAX_PERCENT = 300;  // steeper telescopes show no slope
constexpr double UNIX_EPOCH = 40587; // as a modified Julian date

void SetPlace(BaseCtrlC& input, short x, short y, short width)
{
    input.SetSize({x, y, static_cast<short>(x + width - 1), static_cast<short>(y + Theme::LINE_HEIGHT - 1)});
}

short UsersLengthDecimals()
{
    return ConfigC::Instance()->GetDecimalPlacesDistance();
}

int WholeDigits(EditDistanceCtrlC::DisplayFormatT format)
{
    return format == EditDistanceCtrlC::DF_StationKm ? 3 : format;
}

StringC DistanceText(double metres, bool withUnit, EditDistanceCtrlC::DisplayFormatT format, short decimals,
                     double pegDist)
{
    if (std::isnan(metres))
        return NO_VALUE;
    const double shown = UnitDistanceC::ConvertStdTo(metres);
    const int places = LengthDecimals(ConfigC::Instance()->GetUnitDistance(), decimals);
    StringC text;
    switch (format) {
    case EditDistanceCtrlC::DF_Distance:
        if (UnitDistanceC::IsFootInch(ConfigC::Instance()->GetUnitDistance()))
            return FeetInchText(shown);
        text = FixedText(shown, places);
        break;
    case EditDistanceCtrlC::DF_Pegs:
        text = PegText(shown, places, UnitDistanceC::ConvertStdTo(pegDist));
        break;
    default:
        text = StationText(shown, places, WholeDigits(format));
        if (format == EditDistanceCtrlC::DF_StationKm && !text.starts_with(L"-"))
            text.insert(0, 1, L'+');
    }
    return withUnit && text != NO_VALUE ? text + L" " + UnitDistanceC::GetUnitAbbreviation() : text;
}

// 45.75 lies within the range and is still no angle: its minutes are too many.
StringC DegMinSecHint(int low, int high)
{
    return UTL::Format(RSC::LoadTxt(0, TXT::AllowedRange), std::to_wstring(low) + L"°",
                       std::to_wstring(high) + L"°, 45.3015 = 45°30'15\"");
}

bool Take(const std::optional<double>& read, double factor, double& std)
{
    if (read)
        std = *read * factor;
    return read.has_value();
}

// Elevation of the line of sight, whichever face it was read in
double Elevation(double zenith)
{
    zenith = WrapCircle(zenith, FULL_CIRCLE, 0);
    return zenith <= std::numbers::pi ? QUARTER - zenith : zenith - 3 * QUARTER;
}

// The numbers between the marks, or figures without marks cut into pieces of two; the year may take four
std::vector<int> ReadGroups(const StringC& text, size_t longGroup)
{
    std::vector<int> groups;
    StringC figures;
    const auto take = [&](const StringC& part) {
        if (!part.empty() && part.size() <= 4)
            groups.push_back(std::stoi(part));
    };
    for (const wchar_t c : text + L' ') {
        if (c >= L'0' && c <= L'9') {
            figures += c;
            continue;
        }
        if (groups.empty() && figures.size() >= 4 && text.find_last_not_of(L"0123456789 ") == text.npos) {
            const bool hasLong = figures.size() == 8;
            for (size_t at = 0; at < figures.size();) {
                const size_t size = hasLong && groups.size() == longGroup ? 4 : 2;
                take(figures.substr(at, size));
                at += size;
            }
        } else {
            take(figures);
        }
        figures.clear();
    }
    return groups;
}

std::optional<double> ReadTime(const StringC& text)
{
    const StringC lower = UTL::ToLower(text);
    const bool am = lower.find(L'a') != lower.npos;
    const bool pm = lower.find(L'p') != lower.npos;
    std::vector<int> parts = ReadGroups(lower.substr(0, lower.find_first_of(L"apm")), 9);
    if (parts.empty() || parts.size() > 3)
        return {};
    parts.resize(3);
    if (am || pm) {
        if (parts[0] < 1 || parts[0] > 12)
            return {};
        parts[0] = parts[0] % 12 + (pm ? 12 : 0);
    }
    if (parts[0] > 23 || parts[1] > 59 || parts[2] > 59)
        return {};
    return (parts[0] * 3600 + parts[1] * 60 + parts[2]) / 86400.0;
}

struct DateOrderT {
    size_t year, month, day;
    wchar_t mark;
};

DateOrderT GetDateOrder()
{
    static constexpr DateOrderT ORDERS[] = {{2, 1, 0, L'.'}, {2, 0, 1, L'/'}, {0, 1, 2, L'-'}};
    return ORDERS[ConfigC::Instance()->GetFormatDate()];
}

std::optional<double> ReadDate(const StringC& text)
{
    using namespace std::chrono;
    const DateOrderT order = GetDateOrder();
    const std::vector<int> parts = ReadGroups(text, order.year);
    if (parts.size() != 3)
        return {};
    const int given = parts[order.year];
    const int full = given >= 100 ? given : given < 80 ? 2000 + given : 1900 + given;
    const year_month_day date{year(full), month(unsigned(parts[order.month])), day(unsigned(parts[order.day]))};
    if (!date.ok())
        return {};
    return UNIX_EPOCH + static_cast<double>(sys_days(date).time_since_epoch().count());
}

StringC TwoDigits(long long number)
{
    return UTL::Format(L"%02d", number);
}

// Milliseconds since the Unix epoch, so that 14:30:05 is not shown a second early
long long Milliseconds(double mjd)
{
    return std::llround((mjd - UNIX_EPOCH) * 86400000);
}

bool IsTime(double mjd)
{
    return std::isfinite(mjd) && mjd != 0 && std::abs(mjd) < 1e7;
}
} // namespace

EditDistanceCtrlC::EditDistanceCtrlC(short x, short y, short width)
{
    SetPlace(*this, x, y, width);
}

bool EditDistanceCtrlC::SetDistanceDisplayFormat(DisplayFormatT format)
{
    if (format < DF_Distance || format > DF_Pegs)
        return false;
    m_eFormat = format;
    Invalidate();
    return true;
}

bool EditDistanceCtrlC::SetPegDist(double metres)
{
    if (!(metres > 0) || std::isinf(metres))
        return false;
    m_dPegDist = metres;
    Invalidate();
    return true;
}

StringC EditDistanceCtrlC::Value2String(double metres, bool withUnit, DisplayFormatT format, double pegDist)
{
    return DistanceText(metres, withUnit, format, UsersLengthDecimals(), pegDist);
}

StringC LeastLengthText(double metres)
{
    constexpr double SAME = 1e-9;
    const auto unit = ConfigC::Instance()->GetUnitDistance();
    const double steps = UnitDistanceC::IsFootInch(unit) ? SIXTEENTHS_IN_FOOT
                                                         : std::pow(10, LengthDecimals(unit, UsersLengthDecimals()));
    const double shown = std::ceil(UnitDistanceC::ConvertStdTo(metres - SAME) * steps) / steps;
    return EditDistanceCtrlC::Value2String(UnitDistanceC::ConvertToStd(shown), true);
}

StringC EditDistanceCtrlC::Value2String(double metres, double limit, int width)
{
    const bool isBeyond = limit > 0 && std::abs(metres) > limit;
    const StringC text = isBeyond ? NO_VALUE : Value2String(metres, false);
    return text.size() < size_t(std::max(width, 0)) ? StringC(width - text.size(), L' ') + text : text;
}

EditNumberCtrlC::ScaleT EditDistanceCtrlC::GetScale() const
{
    return {.factor = UnitDistanceC::ConvertStdTo(1)};
}

StringC EditDistanceCtrlC::Format(double std, bool withUnit) const
{
    return DistanceText(std, withUnit, m_eFormat, GetDecimals(UsersLengthDecimals()), m_dPegDist);
}

bool EditDistanceCtrlC::Parse(const StringC& text, double& std) const
{
    const double metres = UnitDistanceC::ConvertToStd(1);
    if (m_eFormat == DF_Pegs)
        return Take(ReadPeg(text, m_dPegDist / metres), metres, std);
    if (m_eFormat != DF_Distance)
        return Take(ReadStation(text, WholeDigits(m_eFormat)), metres, std);
    const bool feetInch = UnitDistanceC::IsFootInch(ConfigC::Instance()->GetUnitDistance());
    return Take(feetInch ? ReadFeetInch(text) : ReadFixed(text), metres, std);
}

EditNumberCtrlC::ScaleT EditSubDistanceCtrlC::GetScale() const
{
    if (UnitDistanceC::IsMetric(ConfigC::Instance()->GetUnitDistance()))
        return {.factor = 1000, .decimals = 1, .unit = L" mm"};
    return {.factor = 12 * UnitDistanceC::ConvertStdTo(1), .decimals = 3, .unit = L"\""};
}

EditAngleCtrlC::EditAngleCtrlC(short x, short y, short width)
{
    SetPlace(*this, x, y, width);
}

bool EditAngleCtrlC::SetUnit(UnitAngleC::UnitT unit, unsigned char decimals, ConfigC::ResolutionAngleT resolution)
{
    m_bOwnUnit = true;
    m_oUnit = {unit, decimals, resolution};
    Invalidate();
    return true;
}

bool EditAngleCtrlC::UseConfigUnit()
{
    m_bOwnUnit = false;
    Invalidate();
    return true;
}

EditAngleCtrlC::UnitT EditAngleCtrlC::GetUsersUnit()
{
    const ConfigC& config = *ConfigC::Instance();
    return {config.GetUnitAngle(), config.GetDecimalPlacesAngle(), config.GetResolutionAngle()};
}

EditAngleCtrlC::UnitT EditAngleCtrlC::GetUnit() const
{
    UnitT unit = m_bOwnUnit ? m_oUnit : GetUsersUnit();
    unit.decimals = GetDecimals(unit.decimals);
    return unit;
}

StringC EditAngleCtrlC::AngleText(double radians, const UnitT& unit, bool withUnit)
{
    const double shown = radians * UnitAngleC::GetFullCircle(unit.unit) / FULL_CIRCLE;
    if (std::isnan(shown))
        return NO_VALUE;
    if (unit.unit == UnitAngleC::DegMinSec)
        return DegMinSecText(shown, unit.resolution);
    const StringC text = FixedText(shown, unit.decimals);
    if (!withUnit || text == NO_VALUE)
        return text;
    const StringC abbreviation = UnitAngleC::GetUnitAbbreviationOf(unit.unit);
    return text + (unit.unit == UnitAngleC::Degree ? abbreviation : L" " + abbreviation);
}

double EditAngleCtrlC::GetStep(const UnitT& unit)
{
    static constexpr double SECONDS[] = {0.1, 1, 5, 10, 60};
    if (unit.unit == UnitAngleC::DegMinSec)
        return SECONDS[unit.resolution] / 3600 * FULL_CIRCLE / 360;
    return std::pow(10.0, -unit.decimals) * FULL_CIRCLE / UnitAngleC::GetFullCircle(unit.unit);
}

StringC EditAngleCtrlC::Value2String(double radians, unsigned short width, bool withUnit)
{
    UnitT unit = GetUsersUnit();
    StringC text = AngleText(radians, unit, withUnit);
    while (width > 0 && text.size() > width) {
        if (unit.unit == UnitAngleC::DegMinSec && unit.resolution != ConfigC::Min1)
            unit.resolution = unit.resolution == ConfigC::FullResolution ? ConfigC::Sec1 : ConfigC::Min1;
        else if (unit.unit != UnitAngleC::DegMinSec && unit.decimals > 0)
            --unit.decimals;
        else
            break;
        text = AngleText(radians, unit, withUnit);
    }
    return text;
}

double EditAngleCtrlC::ToShown(double std) const
{
    return std * UnitAngleC::GetFullCircle(GetUnit().unit) / FULL_CIRCLE;
}

double EditAngleCtrlC::ToStd(double shown) const
{
    return shown * FULL_CIRCLE / UnitAngleC::GetFullCircle(GetUnit().unit);
}

StringC EditAngleCtrlC::Format(double std, bool withUnit) const
{
    return AngleText(std, GetUnit(), withUnit);
}

bool EditAngleCtrlC::Parse(const StringC& text, double& std) const
{
    const auto shown = GetUnit().unit == UnitAngleC::DegMinSec ? ReadDegMinSec(text) : ReadFixed(text);
    if (shown)
        std = ToStd(*shown);
    return shown.has_value();
}

StringC EditAngleHzCtrlC::Format(double std, bool withUnit) const
{
    return AngleText(WrapCircle(std, FULL_CIRCLE, GetStep(GetUnit())), GetUnit(), withUnit);
}

// One turn to either side is understood
bool EditAngleHzCtrlC::Parse(const StringC& text, double& std) const
{
    double typed = 0;
    if (!EditAngleCtrlC::Parse(text, typed) || std::abs(typed) > FULL_CIRCLE * (1 + 1e-12))
        return false;
    std = WrapCircle(typed, FULL_CIRCLE, 1e-12);
    return true;
}

StringC EditAngleHzCtrlC::GetTypingHint() const
{
    if (GetUnit().unit == UnitAngleC::DegMinSec)
        return DegMinSecHint(0, 360);
    return UTL::Format(RSC::LoadTxt(0, TXT::AllowedRange), AngleText(0, GetUnit(), false),
                       AngleText(FULL_CIRCLE, GetUnit(), true));
}

StringC EditBearingCtrlC::Format(double std, bool withUnit) const
{
    const double azimuth = WrapCircle(std, FULL_CIRCLE, GetStep(GetUnit()));
    switch (ConfigC::Instance()->GetFormatAngleHoriz()) {
    case ConfigC::NorthAnticlockwise:
        return EditAngleHzCtrlC::Format(-std, withUnit);
    case ConfigC::SouthAzimuth:
        return EditAngleHzCtrlC::Format(std + std::numbers::pi, withUnit);
    case ConfigC::Bearing:
        break;
    default:
        return EditAngleHzCtrlC::Format(std, withUnit);
    }
    if (std::isnan(azimuth))
        return NO_VALUE;
    const bool south = azimuth > QUARTER && azimuth <= 3 * QUARTER;
    const bool west = azimuth > std::numbers::pi;
    const double angle = south ? std::abs(azimuth - std::numbers::pi) : west ? FULL_CIRCLE - azimuth : azimuth;
    return (south ? L"S " : L"N ") + AngleText(angle, GetUnit(), false) + (west ? L" W" : L" E");
}

bool EditBearingCtrlC::Parse(const StringC& text, double& std) const
{
    StringC upper = UTL::Trim(text);
    std::transform(upper.begin(), upper.end(), upper.begin(), std::towupper);
    if (upper.empty() || std::wstring_view(L"NS").find(upper.front()) == std::wstring_view::npos) {
        if (!EditAngleHzCtrlC::Parse(text, std))
            return false;
        const auto format = ConfigC::Instance()->GetFormatAngleHoriz();
        const double azimuth = format == ConfigC::NorthAnticlockwise ? -std
                               : format == ConfigC::SouthAzimuth     ? std - std::numbers::pi
                                                                     : std;
        std = WrapCircle(azimuth, FULL_CIRCLE, 1e-12);
        return true;
    }
    const bool south = upper.front() == L'S';
    const bool west = upper.back() == L'W';
    double angle = 0;
    if ((!west && upper.back() != L'E') || !EditAngleCtrlC::Parse(upper.substr(1, upper.size() - 2), angle) ||
        angle < 0 || angle > QUARTER * (1 + 1e-12))
        return false;
    const double azimuth =
        south == west ? angle + (south ? std::numbers::pi : 0) : (south ? std::numbers::pi : FULL_CIRCLE) - angle;
    std = WrapCircle(azimuth, FULL_CIRCLE, 1e-12);
    return true;
}

StringC EditBearingCtrlC::GetTypingHint() const
{
    if (ConfigC::Instance()->GetFormatAngleHoriz() != ConfigC::Bearing)
        return EditAngleHzCtrlC::GetTypingHint();
    return UTL::Format(RSC::LoadTxt(0, TXT::ExpectedForm), Format(QUARTER / 2, false));
}

double EditAngleVCtrlC::ToShown(double std) const
{
    const auto format = ConfigC::Instance()->GetFormatAngleVert();
    if (format == ConfigC::ElevationPercent)
        return 100 * std::tan(Elevation(std));
    return EditAngleCtrlC::ToShown(format == ConfigC::ElevationAngle ? Elevation(std) : std);
}

double EditAngleVCtrlC::ToStd(double shown) const
{
    const auto format = ConfigC::Instance()->GetFormatAngleVert();
    if (format == ConfigC::ElevationPercent)
        return QUARTER - std::atan(shown / 100);
    const double angle = EditAngleCtrlC::ToStd(shown);
    return format == ConfigC::ElevationAngle ? QUARTER - angle : angle;
}

StringC EditAngleVCtrlC::Format(double std, bool withUnit) const
{
    if (std::isnan(std))
        return NO_VALUE;
    const auto format = ConfigC::Instance()->GetFormatAngleVert();
    if (format == ConfigC::ElevationAngle)
        return AngleText(Elevation(std), GetUnit(), withUnit);
    if (format == ConfigC::ZenithAngle)
        return AngleText(WrapCircle(std, FULL_CIRCLE, GetStep(GetUnit())), GetUnit(), withUnit);
    const double percent = ToShown(std);
    return (std::abs(percent) > MAX_PERCENT ? L"--.--" : FixedText(percent, GetDecimals(2))) +
           StringC(withUnit ? L"%" : L"");
}

bool EditAngleVCtrlC::Parse(const StringC& text, double& std) const
{
    const auto format = ConfigC::Instance()->GetFormatAngleVert();
    if (format == ConfigC::ElevationPercent) {
        const auto percent = ReadFixed(text);
        if (percent)
            std = ToStd(*percent);
        return percent.has_value();
    }
    double angle = 0;
    if (!EditAngleCtrlC::Parse(text, angle)) // answers by way of ToStd, so as a zenith angle
        return false;
    const bool isElevation = format == ConfigC::ElevationAngle;
    if (angle < -1e-12 || angle > (isElevation ? std::numbers::pi : FULL_CIRCLE) + 1e-12)
        return false;
    std = isElevation ? angle : WrapCircle(angle, FULL_CIRCLE, 1e-12);
    return true;
}

StringC EditAngleVCtrlC::GetTypingHint() const
{
    const auto format = ConfigC::Instance()->GetFormatAngleVert();
    if (format == ConfigC::ElevationPercent)
        return EditAngleCtrlC::GetTypingHint();
    const bool isElevation = format == ConfigC::ElevationAngle;
    if (GetUnit().unit == UnitAngleC::DegMinSec)
        return DegMinSecHint(isElevation ? -90 : 0, isElevation ? 90 : 360);
    return UTL::Format(RSC::LoadTxt(0, TXT::AllowedRange), AngleText(isElevation ? -QUARTER : 0, GetUnit(), false),
                       AngleText(isElevation ? QUARTER : FULL_CIRCLE, GetUnit(), true));
}

EditGradeCtrlC::EditGradeCtrlC(short x, short y, short width)
{
    SetPlace(*this, x, y, width);
}

bool EditGradeCtrlC::SetFormat(ConfigC::FormatGradeT format)
{
    m_bOwnFormat = true;
    m_eFormat = format;
    Invalidate();
    return true;
}

ConfigC::FormatGradeT EditGradeCtrlC::GetFormat() const
{
    return m_bOwnFormat ? m_eFormat : ConfigC::Instance()->GetFormatGrade();
}

StringC EditGradeCtrlC::GradeText(double radians, ConfigC::FormatGradeT format, short decimals, bool withUnit)
{
    if (!std::isfinite(radians) || std::abs(std::cos(radians)) < UPRIGHT)
        return NO_VALUE;
    const double slope = std::tan(radians);
    const auto text = [decimals](double value, short users) {
        return FixedText(value, decimals < 0 ? users : decimals);
    };
    switch (format) {
    case ConfigC::RatioHV:
        if (std::abs(slope) < 1e-9)
            return L"0:1"; // level
        return (slope < 0 ? L"-1:" : L"1:") + text(1 / std::abs(slope), 3);
    case ConfigC::RatioVH:
        return (slope < 0 ? L"-1:" : L"1:") + text(std::abs(slope), 3);
    case ConfigC::GradePercent:
        return text(100 * slope, 2) + (withUnit ? L"%" : L"");
    default:
        return EditAngleCtrlC::Value2String(radians, 0, withUnit);
    }
}

StringC EditGradeCtrlC::Value2String(double radians, ConfigC::FormatGradeT format)
{
    return GradeText(radians, format, -1, true);
}

double EditGradeCtrlC::ToShown(double std) const
{
    switch (GetFormat()) {
    case ConfigC::RatioHV:
        return 1 / std::tan(std);
    case ConfigC::RatioVH:
        return std::tan(std);
    case ConfigC::GradePercent:
        return 100 * std::tan(std);
    default:
        return UnitAngleC::ConvertStdTo(std);
    }
}

double EditGradeCtrlC::ToStd(double shown) const
{
    switch (GetFormat()) {
    case ConfigC::RatioHV:
        return std::atan(1 / shown);
    case ConfigC::RatioVH:
        return std::atan(shown);
    case ConfigC::GradePercent:
        return std::atan(shown / 100);
    default:
        return UnitAngleC::ConvertToStd(shown);
    }
}

StringC EditGradeCtrlC::Format(double std, bool withUnit) const
{
    return GradeText(std, GetFormat(), GetDecimals(-1), withUnit);
}

// A ratio may be typed whole, 1:2.5, or with its second part alone. A percent sign always means percent. Upright is no
// grade: nothing at a distance has a height on it.
bool EditGradeCtrlC::Parse(const StringC& text, double& std) const
{
    const auto format = GetFormat();
    const size_t percent = text.find(L'%'), colon = text.find(L':');
    double grade = std::numeric_limits<double>::quiet_NaN();
    if (percent != text.npos) {
        if (const auto value = ReadFixed(text.substr(0, percent)))
            grade = std::atan(*value / 100);
    } else if (colon != text.npos) {
        const auto first = ReadFixed(text.substr(0, colon)), second = ReadFixed(text.substr(colon + 1));
        if (first && second)
            grade = format == ConfigC::RatioVH ? std::atan(*second / *first) : std::atan(*first / *second);
    } else if (format == ConfigC::GradeAngle && UnitAngleC::IsDegMinSecFormat()) {
        Take(ReadDegMinSec(text), UnitAngleC::ConvertToStd(1), grade);
    } else if (const auto value = ReadFixed(text)) {
        grade = EditGradeCtrlC::ToStd(*value);
    }
    if (!(std::abs(grade) < QUARTER && std::cos(grade) > UPRIGHT))
        return false;
    std = grade;
    return true;
}

double EditGradeCtrlC::GetExample() const
{
    return std::atan(0.1);
}

EditZenithGradeCtrlC::EditZenithGradeCtrlC()
{
    SetValueStd(QUARTER);
}

StringC EditZenithGradeCtrlC::Value2String(double zenith, ConfigC::FormatGradeT format)
{
    return EditGradeCtrlC::Value2String(QUARTER - zenith, format);
}

double EditZenithGradeCtrlC::ToShown(double std) const
{
    return EditGradeCtrlC::ToShown(QUARTER - std);
}

double EditZenithGradeCtrlC::ToStd(double shown) const
{
    return QUARTER - EditGradeCtrlC::ToStd(shown);
}

StringC EditZenithGradeCtrlC::Format(double std, bool withUnit) const
{
    return EditGradeCtrlC::Format(QUARTER - std, withUnit);
}

bool EditZenithGradeCtrlC::Parse(const StringC& text, double& std) const
{
    double inclination = 0;
    if (!EditGradeCtrlC::Parse(text, inclination))
        return false;
    std = QUARTER - inclination;
    return true;
}

double EditZenithGradeCtrlC::GetExample() const
{
    return QUARTER - EditGradeCtrlC::GetExample();
}

bool EditFractionCtrlC::SetUnit(UnitT unit)
{
    m_eUnit = unit;
    Invalidate();
    return true;
}

EditNumberCtrlC::ScaleT EditFractionCtrlC::GetScale() const
{
    if (m_eUnit == Percent)
        return {.factor = 100, .decimals = 2, .unit = L"%"};
    return {.factor = 1e6, .decimals = 1, .unit = L" ppm"};
}

EditNumberCtrlC::ScaleT EditAreaCtrlC::GetScale() const
{
    const auto unit = ConfigC::Instance()->GetUnitDistance();
    if (UnitDistanceC::IsMetric(unit))
        return {.decimals = 2, .unit = L" m²"};
    const double foot = UnitDistanceC::GetFoot(unit);
    return {.factor = 1 / (foot * foot), .decimals = 2, .unit = L" ft²"};
}

EditNumberCtrlC::ScaleT EditVolumeCtrlC::GetScale() const
{
    const auto unit = ConfigC::Instance()->GetUnitDistance();
    if (UnitDistanceC::IsMetric(unit))
        return {.decimals = 2, .unit = L" m³"};
    const double yard = 3 * UnitDistanceC::GetFoot(unit);
    return {.factor = 1 / (yard * yard * yard), .decimals = 2, .unit = L" yd³"};
}

EditNumberCtrlC::ScaleT EditTemperatureCtrlC::GetScale() const
{
    if (ConfigC::Instance()->GetUnitTemperature() == ConfigC::Fahrenheit)
        return {.factor = 1.8, .offset = 32, .decimals = 1, .unit = L" °F"};
    return {.decimals = 1, .unit = L" °C"};
}

EditNumberCtrlC::ScaleT EditPressureCtrlC::GetScale() const
{
    switch (ConfigC::Instance()->GetUnitPressure()) {
    case ConfigC::MmHg:
        return {.factor = 760 / 1013.25, .decimals = 1, .unit = L" mmHg"};
    case ConfigC::InchHg:
        return {.factor = 760 / 1013.25 / 25.4, .decimals = 2, .unit = L" inHg"};
    case ConfigC::HPa:
        return {.decimals = 1, .unit = L" hPa"};
    default:
        return {.decimals = 1, .unit = L" mbar"};
    }
}

double EditTimeCtrlC::GetActualTime()
{
    CPI::ModjulC now;
    now.SetFromLocalTime();
    return now.GetMjd();
}

StringC EditTimeCtrlC::Time2String(double mjd, bool withHundredths)
{
    if (!IsTime(mjd))
        return NO_VALUE;
    constexpr long long DAY = 86400000;
    const long long ms = (Milliseconds(mjd) % DAY + DAY) % DAY;
    const long long hour = ms / 3600000;
    const bool twelve = ConfigC::Instance()->GetFormatTime() == ConfigC::Hours12;
    StringC text = TwoDigits(twelve ? (hour + 11) % 12 + 1 : hour) + L":" + TwoDigits(ms / 60000 % 60) + L":" +
                   TwoDigits(ms / 1000 % 60);
    if (withHundredths)
        text += L"." + TwoDigits(ms / 10 % 100);
    return twelve ? text + (hour < 12 ? L" AM" : L" PM") : text;
}

StringC EditTimeCtrlC::Format(double std, bool) const
{
    return Time2String(std, false);
}

bool EditTimeCtrlC::Parse(const StringC& text, double& std) const
{
    const auto time = ReadTime(text);
    if (time)
        std = (IsEmpty() ? 0 : std::floor(GetValueStd())) + *time;
    return time.has_value();
}

StringC EditDateCtrlC::Date2String(double mjd, bool longYear)
{
    if (!IsTime(mjd))
        return NO_VALUE;
    using namespace std::chrono;
    const year_month_day date(floor<days>(sys_time<milliseconds>(milliseconds(Milliseconds(mjd)))));
    const int year = int(date.year());
    const DateOrderT order = GetDateOrder();
    std::array<StringC, 3> parts;
    parts[order.year] = longYear ? UTL::Format(L"%04d", year) : TwoDigits(std::abs(year) % 100);
    parts[order.month] = TwoDigits(unsigned(date.month()));
    parts[order.day] = TwoDigits(unsigned(date.day()));
    return parts[0] + order.mark + parts[1] + order.mark + parts[2];
}

StringC EditDateCtrlC::Format(double std, bool) const
{
    return Date2String(std, true);
}

bool EditDateCtrlC::Parse(const StringC& text, double& std) const
{
    const auto date = ReadDate(text);
    if (date)
        std = *date + (IsEmpty() ? 0 : GetValueStd() - std::floor(GetValueStd()));
    return date.has_value();
}

double EditDateCtrlC::GetExample() const
{
    return EditTimeCtrlC::GetActualTime();
}
} // namespace GUI
