#include "Screenkit/Controls/NumberFormat.h"

#include <charconv>
#include <cwctype>

namespace GUI {
namespace {
constexpr double LARGEST = 9e15; // whole numbers beyond it have gaps

double PowerOfTen(int exponent)
{
    return std::pow(10.0, exponent);
}

// The value in whole steps. A product that lies a hair below the half, as 1.0005 * 1000 does, counts as the half.
double RoundSteps(double steps)
{
    return std::round(steps * (1 + 4 * std::numeric_limits<double>::epsilon()));
}

bool CanShow(double steps)
{
    return std::abs(steps) < LARGEST;
}

StringC Padded(long long number, int digits)
{
    StringC text = std::to_wstring(number);
    return text.size() < size_t(digits) ? StringC(digits - text.size(), L'0') + text : text;
}

// Whole steps of 10^-decimals as a number with at least so many whole digits
StringC StepsText(long long steps, int decimals, int wholeDigits = 1)
{
    StringC text = Padded(steps, wholeDigits + decimals);
    if (decimals > 0)
        text.insert(text.size() - decimals, 1, L'.');
    return text;
}

StringC Sign(double value, double steps)
{
    return value < 0 && steps != 0 ? L"-" : L"";
}

// Takes a leading sign off; true for minus
bool TakeSign(std::wstring_view& text)
{
    const bool negative = !text.empty() && text.front() == L'-';
    if (negative || (!text.empty() && text.front() == L'+'))
        text.remove_prefix(1);
    return negative;
}

std::optional<double> Signed(bool negative, std::optional<double> value)
{
    if (value && negative)
        *value = -*value;
    return value;
}

// Figures without sign
std::optional<double> ReadFigures(std::wstring_view text)
{
    std::string narrow;
    for (const wchar_t c : text) {
        if (!(c >= L'0' && c <= L'9') && c != L'.' && c != L',')
            return {};
        narrow += c == L',' ? '.' : char(c);
    }
    double value = 0;
    const char* const end = narrow.data() + narrow.size();
    const auto result = std::from_chars(narrow.data(), end, value, std::chars_format::fixed);
    return result.ec == std::errc() && result.ptr == end ? std::optional(value) : std::nullopt;
}

// The numbers in a text, parted by blanks and the marks given
std::optional<std::vector<double>> ReadParts(std::wstring_view text, std::wstring_view marks)
{
    std::vector<double> parts;
    for (size_t at = 0; at < text.size();) {
        if (std::iswspace(text[at]) || marks.find(text[at]) != marks.npos) {
            ++at;
            continue;
        }
        size_t end = at;
        while (end < text.size() && !std::iswspace(text[end]) && marks.find(text[end]) == marks.npos)
            ++end;
        const auto part = ReadFigures(text.substr(at, end - at));
        if (!part)
            return {};
        parts.push_back(*part);
        at = end;
    }
    return parts;
}

std::optional<double> FromDegMinSec(double degrees, double minutes, double seconds)
{
    if (minutes >= 60 || seconds >= 60)
        return {};
    return degrees + minutes / 60 + seconds / 3600;
}
} // namespace

StringC FixedText(double value, int decimals)
{
    const double steps = RoundSteps(std::abs(value) * PowerOfTen(decimals));
    return CanShow(steps) ? Sign(value, steps) + StepsText(std::llround(steps), decimals) : NO_VALUE;
}

std::optional<double> ReadFixed(std::wstring_view text)
{
    const StringC trimmed = UTL::Trim(text);
    text = trimmed;
    const bool negative = TakeSign(text);
    return Signed(negative, ReadFigures(text));
}

StringC DegMinSecText(double degrees, ConfigC::ResolutionAngleT resolution)
{
    static constexpr int TENTHS[] = {1, 10, 50, 100, 600}; // of a second, in one step
    const int step = TENTHS[resolution];
    const double steps = RoundSteps(std::abs(degrees) * 36000 / step);
    if (!CanShow(steps * step))
        return NO_VALUE;
    const long long tenths = std::llround(steps) * step;
    StringC text = Sign(degrees, steps) + std::to_wstring(tenths / 36000) + L"°" + Padded(tenths / 600 % 60, 2) + L"'";
    if (resolution != ConfigC::Min1)
        text += Padded(tenths / 10 % 60, 2);
    if (resolution == ConfigC::FullResolution)
        text += L"." + std::to_wstring(tenths % 10);
    return resolution == ConfigC::Min1 ? text : text + L"\"";
}

std::optional<double> ReadDegMinSec(std::wstring_view text)
{
    const StringC trimmed = UTL::Trim(text);
    text = trimmed;
    const bool negative = TakeSign(text);
    const auto parts = ReadParts(text, L"°'\"");
    if (!parts || parts->empty() || parts->size() > 3)
        return {};
    const bool marked = text.find_first_of(L"°'\" ") != text.npos;
    if (marked)
        return Signed(negative, FromDegMinSec(parts->at(0), parts->size() > 1 ? parts->at(1) : 0,
                                              parts->size() > 2 ? parts->at(2) : 0));
    // degrees, point, two figures of minutes, the others seconds; missing figures are zeros
    StringC figures(text);
    size_t point = figures.find_first_of(L".,");
    if (point == figures.npos)
        return Signed(negative, parts->at(0));
    figures.resize(std::max(figures.size(), point + 5), L'0');
    const auto degrees = point > 0 ? ReadFigures(figures.substr(0, point)) : 0;
    const auto minutes = ReadFigures(figures.substr(point + 1, 2));
    const auto seconds = ReadFigures(figures.substr(point + 3, 2) + L"." + figures.substr(point + 5) + L"0");
    return Signed(negative, FromDegMinSec(*degrees, *minutes, *seconds));
}

StringC FeetInchText(double feet)
{
    const double steps = RoundSteps(std::abs(feet) * SIXTEENTHS_IN_FOOT);
    if (!CanShow(steps))
        return NO_VALUE;
    const long long sixteenths = std::llround(steps);
    StringC text =
        Sign(feet, steps) + std::to_wstring(sixteenths / SIXTEENTHS_IN_FOOT) + L"' " + Padded(sixteenths / 16 % 12, 2);
    if (sixteenths % 16)
        text += L" " + std::to_wstring(sixteenths % 16) + L"/16";
    return text + L"\"";
}

std::optional<double> ReadFeetInch(std::wstring_view text)
{
    const StringC trimmed = UTL::Trim(text);
    text = trimmed;
    const bool negative = TakeSign(text);
    if (text.find_first_of(L"'\" /") == text.npos)
        return Signed(negative, ReadFigures(text)); // decimal feet
    double inches = 0;
    if (const size_t slash = text.find(L'/'); slash != text.npos) {
        const size_t blank = text.find_last_of(L" '", slash);
        const size_t start = blank == text.npos ? 0 : blank + 1;
        const auto top = ReadFigures(text.substr(start, slash - start));
        const auto bottom = ReadParts(text.substr(slash + 1), L"\"");
        if (!top || !bottom || bottom->size() != 1 || bottom->at(0) <= 0 || *top >= bottom->at(0))
            return {};
        inches = *top / bottom->at(0);
        text = text.substr(0, start);
    }
    const auto parts = ReadParts(text, L"'\"");
    const bool onlyInches = text.find(L'\'') == text.npos && parts && parts->size() < 2;
    if (!parts || parts->size() > 2)
        return {};
    double feet = 0;
    if (!parts->empty() && onlyInches)
        inches += parts->at(0);
    else if (!parts->empty())
        feet = parts->at(0);
    if (parts->size() == 2)
        inches += parts->at(1);
    if (!onlyInches && inches >= 12)
        return {};
    return Signed(negative, feet + inches / 12);
}

StringC StationText(double value, int decimals, int wholeDigits)
{
    const double steps = RoundSteps(std::abs(value) * PowerOfTen(decimals));
    if (!CanShow(steps))
        return NO_VALUE;
    const long long part = std::llround(PowerOfTen(wholeDigits + decimals));
    const long long all = std::llround(steps);
    return Sign(value, steps) + std::to_wstring(all / part) + L"+" + StepsText(all % part, decimals, wholeDigits);
}

std::optional<double> ReadStation(std::wstring_view text, int wholeDigits)
{
    const StringC trimmed = UTL::Trim(text);
    text = trimmed;
    const bool negative = TakeSign(text);
    const size_t plus = text.find(L'+');
    if (plus == text.npos)
        return Signed(negative, ReadFigures(text));
    const auto before = ReadFigures(text.substr(0, plus));
    const auto rest = ReadFigures(text.substr(plus + 1));
    const double part = PowerOfTen(wholeDigits);
    if (!before || !rest || *before != std::floor(*before) || *rest >= part)
        return {};
    return Signed(negative, *before * part + *rest);
}

StringC PegText(double value, int decimals, double pegDistance)
{
    const double scale = PowerOfTen(decimals);
    const double steps = RoundSteps(value * scale);
    if (!CanShow(steps))
        return NO_VALUE;
    double peg = std::floor(steps / scale / pegDistance);
    double rest = RoundSteps(steps - peg * pegDistance * scale);
    if (rest >= RoundSteps(pegDistance * scale)) {
        ++peg;
        rest = 0;
    }
    return FixedText(peg, 0) + L"+" + StepsText(std::llround(std::max(rest, 0.0)), decimals);
}

std::optional<double> ReadPeg(std::wstring_view text, double pegDistance)
{
    const size_t plus = text.find(L'+', 1);
    if (plus == text.npos)
        return ReadFixed(text);
    const auto peg = ReadFixed(text.substr(0, plus));
    const auto rest = ReadFixed(text.substr(plus + 1));
    if (!peg || !rest || *peg != std::floor(*peg) || *rest < 0)
        return {};
    return *peg * pegDistance + *rest;
}

int LengthDecimals(UnitDistanceC::UnitT unit, int decimals)
{
    return unit == UnitDistanceC::Kilometre || unit == UnitDistanceC::USMile ? decimals + 3 : decimals;
}

std::vector<StringC> ShorterTexts(const StringC& number)
{
    std::vector<StringC> texts;
    if (number.find(L"' ") != number.npos) {
        const size_t end = number.rfind(L'"') + 1; // signs may follow
        const auto feet = ReadFeetInch(number.substr(0, end));
        if (!feet)
            return texts;
        if (number.find(L'/') != number.npos)
            texts.push_back(FeetInchText(std::round(*feet * 12) / 12) + number.substr(end));
        const StringC whole = FeetInchText(std::round(*feet));
        texts.push_back(whole.substr(0, whole.find(L' ')) + number.substr(end));
        return texts;
    }
    const size_t point = number.find(L'.');
    if (point == number.npos)
        return texts;
    const size_t unit = std::min(number.find_first_not_of(L"0123456789", point + 1), number.size());
    if (number.substr(unit).starts_with(L'.')) // a date
        return texts;
    const auto value = ReadFixed(number.substr(0, unit));
    for (int decimals = static_cast<int>(unit - point) - 2; value && decimals >= 0; --decimals)
        texts.push_back(FixedText(*value, decimals) + number.substr(unit));
    return texts;
}

double WrapCircle(double value, double full, double step)
{
    value = std::fmod(value, full);
    if (value < 0)
        value += full;
    return value + step / 2 * (1 + 1e-9) >= full ? 0 : value;
}
} // namespace GUI
