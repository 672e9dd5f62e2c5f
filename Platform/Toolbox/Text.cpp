#include "Toolbox/Text.h"

#include "Toolbox/Ids.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>

namespace UTL {
namespace {
constexpr char32_t REPLACEMENT = 0xFFFD;

char32_t ValidCodePoint(char32_t c)
{
    return c > 0x10FFFF || (c >= 0xD800 && c < 0xE000) ? REPLACEMENT : c;
}

// Takes one character from the front; a byte that starts none counts as a wrong character.
char32_t TakeUtf8(std::string_view& strText)
{
    const unsigned char first = strText.front();
    strText.remove_prefix(1);
    if (first < 0x80)
        return first;
    const int nFollowing = first >= 0xF0 && first < 0xF5   ? 3
                           : first >= 0xE0 && first < 0xF0 ? 2
                           : first >= 0xC2 && first < 0xE0 ? 1
                                                           : 0;
    if (nFollowing == 0 || strText.size() < static_cast<std::size_t>(nFollowing))
        return REPLACEMENT;
    char32_t c = first & (0x3F >> nFollowing);
    for (int i = 0; i < nFollowing; ++i) {
        if ((strText[i] & 0xC0) != 0x80)
            return REPLACEMENT;
        c = c << 6 | (strText[i] & 0x3F);
    }
    constexpr char32_t aSmallest[] = {0, 0x80, 0x800, 0x10000};
    if (c < aSmallest[nFollowing] || ValidCodePoint(c) != c)
        return REPLACEMENT;
    strText.remove_prefix(nFollowing);
    return c;
}

wchar_t ToLower(wchar_t c)
{
    struct RangeT {
        wchar_t cFirst, cLast;
        int nOffset; // 0: capital and small letters alternate, capitals at the parity of the first
    };
    static constexpr RangeT aoRanges[] = {
        {'A', 'Z', 32},     {0xC0, 0xD6, 32},   {0xD8, 0xDE, 32},     {0x100, 0x12F, 0},  {0x132, 0x137, 0},
        {0x139, 0x148, 0},  {0x14A, 0x177, 0},  {0x178, 0x178, -121}, {0x179, 0x17E, 0},  {0x386, 0x386, 38},
        {0x388, 0x38A, 37}, {0x38C, 0x38C, 64}, {0x38E, 0x38F, 63},   {0x391, 0x3A1, 32}, {0x3A3, 0x3AB, 32},
        {0x400, 0x40F, 80}, {0x410, 0x42F, 32}, {0x460, 0x481, 0},    {0x48A, 0x4BF, 0},  {0x1E00, 0x1E95, 0}};
    for (const RangeT& oRange : aoRanges)
        if (c >= oRange.cFirst && c <= oRange.cLast)
            return oRange.nOffset != 0 ? c + oRange.nOffset : c + ((c - oRange.cFirst) % 2 == 0);
    return c;
}

wchar_t Take(std::string_view& strText)
{
    return static_cast<wchar_t>(TakeUtf8(strText));
}

wchar_t Take(std::wstring_view& strText)
{
    const wchar_t c = strText.front();
    strText.remove_prefix(1);
    return c;
}

// The digits at the front, without leading zeros
template <class View>
View TakeDigits(View& strText)
{
    const auto count = [&](auto fits) {
        return static_cast<std::size_t>(std::ranges::find_if_not(strText, fits) - strText.begin());
    };
    strText.remove_prefix(count([](auto c) { return c == '0'; }));
    const View strDigits = strText.substr(0, count([](auto c) { return c >= '0' && c <= '9'; }));
    strText.remove_prefix(strDigits.size());
    return strDigits;
}

template <class View>
int CompareNaturally(View a, View b)
{
    const auto isNumber = [](View strText) { return strText.front() >= '0' && strText.front() <= '9'; };
    while (!a.empty() && !b.empty()) {
        if (isNumber(a) && isNumber(b)) {
            const View strA = TakeDigits(a), strB = TakeDigits(b);
            if (strA.size() != strB.size())
                return strA.size() < strB.size() ? -1 : 1;
            if (const int nDifference = strA.compare(strB))
                return nDifference;
        } else if (const int nDifference = ToLower(Take(a)) - ToLower(Take(b))) {
            return nDifference;
        }
    }
    return a.empty() ? -static_cast<int>(!b.empty()) : 1;
}

// One place-holder: %[flags][width][.precision][size]conversion
struct PlaceHolderT {
    bool bLeft = false, bZeros = false, bAlternative = false;
    wchar_t cPlus = 0;
    std::size_t unWidth = 0;
    std::optional<int> oPrecision;
    wchar_t cConversion = 0;
    std::size_t unLength = 0;
};

std::size_t TakeNumber(std::wstring_view strText, std::size_t& i)
{
    constexpr std::size_t LARGEST = 500;
    std::size_t unNumber = 0;
    for (; i < strText.size() && strText[i] >= '0' && strText[i] <= '9'; ++i)
        unNumber = std::min(unNumber * 10 + (strText[i] - '0'), LARGEST);
    return unNumber;
}

// strText starts with '%'. Empty when no place-holder follows.
std::optional<PlaceHolderT> ParsePlaceHolder(std::wstring_view strText)
{
    PlaceHolderT o;
    std::size_t i = 1;
    for (; i < strText.size() && std::wstring_view(L"-+ 0#").find(strText[i]) != std::wstring_view::npos; ++i) {
        const wchar_t c = strText[i];
        o.bLeft |= c == '-';
        o.bZeros |= c == '0';
        o.bAlternative |= c == '#';
        if (c == '+' || (c == ' ' && !o.cPlus))
            o.cPlus = c;
    }
    o.unWidth = TakeNumber(strText, i);
    if (i < strText.size() && strText[i] == '.')
        o.oPrecision = static_cast<int>(TakeNumber(strText, ++i));
    while (i < strText.size() && std::wstring_view(L"hlLzjt").find(strText[i]) != std::wstring_view::npos)
        ++i;
    if (i >= strText.size() || std::wstring_view(L"diuxXocsSfFeEgG").find(strText[i]) == std::wstring_view::npos)
        return std::nullopt;
    o.cConversion = strText[i];
    o.unLength = i + 1;
    return o;
}

std::string DigitsOf(double d, const PlaceHolderT& o)
{
    const wchar_t cKind = o.cConversion | 0x20;
    const auto eFormat = cKind == 'e'   ? std::chars_format::scientific
                         : cKind == 'g' ? std::chars_format::general
                                        : std::chars_format::fixed;
    char acText[1024];
    const auto oEnd = std::to_chars(acText, std::end(acText), std::abs(d), eFormat, o.oPrecision.value_or(6)).ptr;
    return {acText, oEnd};
}

std::string DigitsOf(unsigned long long ullValue, int nBase)
{
    char acText[70];
    return {acText, std::to_chars(acText, std::end(acText), ullValue, nBase).ptr};
}

std::wstring Pad(const std::wstring& strSign, std::wstring strBody, const PlaceHolderT& o, bool bNumber)
{
    const std::size_t unLength = strSign.size() + strBody.size();
    const std::size_t unPad = o.unWidth > unLength ? o.unWidth - unLength : 0;
    if (o.bLeft)
        return strSign + strBody + std::wstring(unPad, ' ');
    if (o.bZeros && bNumber)
        return strSign + std::wstring(unPad, '0') + strBody;
    return std::wstring(unPad, ' ') + strSign + strBody;
}

template <class T>
T Limited(double d)
{
    constexpr double dEnd = std::is_signed_v<T> ? 0x1p63 : 0x1p64;
    if (std::isnan(d))
        return 0;
    const double dRounded = std::round(d);
    return dRounded >= dEnd                                    ? std::numeric_limits<T>::max()
           : dRounded <= double(std::numeric_limits<T>::min()) ? std::numeric_limits<T>::min()
                                                               : static_cast<T>(dRounded);
}

std::wstring FormatReal(double d, const PlaceHolderT& o)
{
    const std::wstring strSign = std::signbit(d) && !std::isnan(d) ? L"-" : o.cPlus ? std::wstring(1, o.cPlus) : L"";
    return Pad(strSign, FromUtf8(DigitsOf(d, o)), o, std::isfinite(d));
}

std::wstring FormatWhole(const FormatArgT& oArg, const PlaceHolderT& o)
{
    const bool bSigned = o.cConversion == 'd' || o.cConversion == 'i';
    bool bNegative = false;
    unsigned long long ullValue;
    if (const auto* pll = std::get_if<long long>(&oArg)) {
        bNegative = bSigned && *pll < 0;
        ullValue = bNegative ? 0ull - *pll : *pll;
    } else if (const auto* pd = std::get_if<double>(&oArg)) {
        bNegative = bSigned && std::round(*pd) < 0;
        ullValue = Limited<unsigned long long>(bNegative ? -*pd : *pd);
    } else {
        ullValue = std::get<unsigned long long>(oArg);
    }
    const wchar_t cKind = o.cConversion | 0x20;
    const int nBase = cKind == 'x' ? 16 : cKind == 'o' ? 8 : 10;
    std::wstring strDigits = FromUtf8(DigitsOf(ullValue, nBase));
    if (o.cConversion == 'X')
        std::ranges::transform(strDigits, strDigits.begin(), [](wchar_t c) { return c >= 'a' ? c - 32 : c; });
    if (o.oPrecision && strDigits.size() < static_cast<std::size_t>(*o.oPrecision))
        strDigits.insert(0, *o.oPrecision - strDigits.size(), '0');
    std::wstring strSign = bNegative ? L"-" : bSigned && o.cPlus ? std::wstring(1, o.cPlus) : L"";
    if (o.bAlternative && nBase == 16 && ullValue != 0)
        strSign = o.cConversion == 'X' ? L"0X" : L"0x";
    return Pad(strSign, strDigits, o, !o.oPrecision);
}

std::wstring FormatOne(const FormatArgT& oArg, PlaceHolderT o)
{
    const bool bReal = std::wstring_view(L"fFeEgG").find(o.cConversion) != std::wstring_view::npos;
    if (const auto* pstr = std::get_if<std::wstring>(&oArg)) {
        const bool bCut = o.oPrecision && !bReal && static_cast<std::size_t>(*o.oPrecision) < pstr->size();
        return Pad(L"", bCut ? pstr->substr(0, *o.oPrecision) : *pstr, o, false);
    }
    if (o.cConversion == 'c' && !std::holds_alternative<double>(oArg))
        return Pad(L"",
                   std::wstring(1, std::visit(
                                       [](const auto& v) {
                                           if constexpr (std::is_integral_v<std::decay_t<decltype(v)>>)
                                               return static_cast<wchar_t>(v);
                                           else
                                               return L'?';
                                       },
                                       oArg)),
                   o, false);
    if (bReal)
        return FormatReal(std::visit(
                              [](const auto& v) {
                                  if constexpr (std::is_arithmetic_v<std::decay_t<decltype(v)>>)
                                      return static_cast<double>(v);
                                  else
                                      return 0.0;
                              },
                              oArg),
                          o);
    if ((o.cConversion | 0x20) == 's' || o.cConversion == 'c') { // a number where the text wants words
        o.cConversion = std::holds_alternative<double>(oArg) ? 'g' : 'd';
        if (o.cConversion == 'g')
            return FormatReal(std::get<double>(oArg), o);
    }
    return FormatWhole(oArg, o);
}
} // namespace

std::string UnicodeToAscii(std::wstring_view strText)
{
    std::string strResult(strText.size(), '?');
    std::ranges::transform(strText, strResult.begin(),
                           [](wchar_t c) { return c >= 0 && c < 0x100 ? static_cast<char>(c) : '?'; });
    return strResult;
}

bool UnicodeToAscii(std::wstring_view strText, char* szBuffer, std::size_t unSize)
{
    if (!szBuffer || unSize == 0)
        return false;
    const std::string strResult = UnicodeToAscii(strText.substr(0, unSize - 1));
    *std::ranges::copy(strResult, szBuffer).out = '\0';
    return strText.size() < unSize;
}

std::wstring AsciiToUnicode(std::string_view strText)
{
    std::wstring strResult(strText.size(), L'\0');
    std::ranges::transform(strText, strResult.begin(), [](char c) { return static_cast<unsigned char>(c); });
    return strResult;
}

bool HasUnicodeCharacters(std::wstring_view strText)
{
    return std::ranges::any_of(strText, [](wchar_t c) { return c < 0 || c > 0x7F; });
}

std::string ToUtf8(std::wstring_view strText)
{
    std::string strResult;
    strResult.reserve(strText.size());
    const auto append = [&](char32_t c, int nShift) { strResult += static_cast<char>(0x80 | (c >> nShift & 0x3F)); };
    for (const wchar_t cWide : strText) {
        const char32_t c = ValidCodePoint(cWide);
        if (c < 0x80) {
            strResult += static_cast<char>(c);
        } else if (c < 0x800) {
            strResult += static_cast<char>(0xC0 | c >> 6);
            append(c, 0);
        } else if (c < 0x10000) {
            strResult += static_cast<char>(0xE0 | c >> 12);
            append(c, 6), append(c, 0);
        } else {
            strResult += static_cast<char>(0xF0 | c >> 18);
            append(c, 12), append(c, 6), append(c, 0);
        }
    }
    return strResult;
}

std::wstring FromUtf8(std::string_view strText)
{
    std::wstring strResult;
    strResult.reserve(strText.size());
    while (!strText.empty())
        strResult += static_cast<wchar_t>(TakeUtf8(strText));
    return strResult;
}

std::u16string ToUtf16(std::wstring_view strText)
{
    std::u16string strResult;
    strResult.reserve(strText.size());
    for (const wchar_t cWide : strText) {
        const char32_t c = ValidCodePoint(cWide);
        if (c >= 0x10000)
            strResult += static_cast<char16_t>(0xD7C0 + (c >> 10));
        strResult += static_cast<char16_t>(c < 0x10000 ? c : 0xDC00 | (c & 0x3FF));
    }
    return strResult;
}

std::wstring FromUtf16(std::u16string_view strText)
{
    std::wstring strResult;
    strResult.reserve(strText.size());
    for (std::size_t i = 0; i < strText.size(); ++i) {
        const char32_t c = strText[i];
        const char32_t low = i + 1 < strText.size() ? strText[i + 1] : 0;
        if (c >= 0xD800 && c < 0xDC00 && low >= 0xDC00 && low < 0xE000) {
            strResult += static_cast<wchar_t>(0x10000 + ((c & 0x3FF) << 10 | (low & 0x3FF)));
            ++i;
        } else {
            strResult += static_cast<wchar_t>(ValidCodePoint(c));
        }
    }
    return strResult;
}

int Compare(std::wstring_view a, std::wstring_view b, bool bIgnoreCase)
{
    if (!bIgnoreCase)
        return a.compare(b);
    const std::size_t unCommon = std::min(a.size(), b.size());
    for (std::size_t i = 0; i < unCommon; ++i)
        if (const int nDifference = ToLower(a[i]) - ToLower(b[i]))
            return nDifference;
    return a.size() < b.size() ? -1 : a.size() > b.size();
}

int CompareIds(std::wstring_view a, std::wstring_view b)
{
    return CompareNaturally(a, b);
}

int CompareIds(std::string_view a, std::string_view b)
{
    return CompareNaturally(a, b);
}

bool IsIdBefore(std::wstring_view a, std::wstring_view b)
{
    const int nOrder = CompareIds(a, b);
    return nOrder != 0 ? nOrder < 0 : a < b;
}

std::wstring ToLower(std::wstring_view strText)
{
    std::wstring strResult(strText);
    for (wchar_t& c : strResult)
        c = ToLower(c);
    return strResult;
}

std::wstring Trim(std::wstring_view strText)
{
    constexpr std::wstring_view BLANKS = L" \t\r\n\u00A0";
    const std::size_t unFirst = strText.find_first_not_of(BLANKS);
    if (unFirst == std::wstring_view::npos)
        return {};
    return std::wstring(strText.substr(unFirst, strText.find_last_not_of(BLANKS) + 1 - unFirst));
}

std::wstring FormatArgs(std::wstring_view strFormat, std::span<const FormatArgT> aoArgs)
{
    std::wstring strResult;
    while (!strFormat.empty()) {
        const std::size_t unText = std::min(strFormat.find('%'), strFormat.size());
        strResult += strFormat.substr(0, unText);
        strFormat.remove_prefix(unText);
        if (strFormat.empty())
            break;
        const auto oPlaceHolder = ParsePlaceHolder(strFormat);
        std::size_t unTaken = 1;
        if (strFormat.starts_with(L"%%")) {
            strResult += '%';
            unTaken = 2;
        } else if (oPlaceHolder && !aoArgs.empty()) {
            strResult += FormatOne(aoArgs.front(), *oPlaceHolder);
            aoArgs = aoArgs.subspan(1);
            unTaken = oPlaceHolder->unLength;
        } else {
            strResult += '%';
        }
        strFormat.remove_prefix(unTaken);
    }
    return strResult;
}
} // namespace UTL
