#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

// The one string type of the platform.
using StringC = std::wstring;

namespace UTL {
// ISO 8859-1: one byte per character, others become '?'.
std::string UnicodeToAscii(std::wstring_view);
std::wstring AsciiToUnicode(std::string_view);

// Cut to the buffer, always ended; false when cut.
bool UnicodeToAscii(std::wstring_view, char* szBuffer, std::size_t unSize);

// Any character above 0x7F.
bool HasUnicodeCharacters(std::wstring_view);

// Files and UTF-8 texts; binary records and the text module. What is not valid becomes U+FFFD.
std::string ToUtf8(std::wstring_view);
std::wstring FromUtf8(std::string_view);
std::u16string ToUtf16(std::wstring_view);
std::wstring FromUtf16(std::u16string_view);

// <0, 0, >0. Point ids and names of jobs, templates, surfaces and reflectors are compared ignoring case.
int Compare(std::wstring_view, std::wstring_view, bool bIgnoreCase = false);

// Latin, Greek and Cyrillic letters, whatever the locale.
std::wstring ToLower(std::wstring_view);

// Without blanks at both ends.
std::wstring Trim(std::wstring_view);

using FormatArgT = std::variant<long long, unsigned long long, double, std::wstring>;

std::wstring FormatArgs(std::wstring_view strFormat, std::span<const FormatArgT>);

template <class T>
FormatArgT ToFormatArg(const T& arg)
{
    if constexpr (std::is_enum_v<T>)
        return ToFormatArg(static_cast<std::underlying_type_t<T>>(arg));
    else if constexpr (std::is_same_v<T, wchar_t>)
        return std::wstring(1, arg);
    else if constexpr (std::is_floating_point_v<T>)
        return static_cast<double>(arg);
    else if constexpr (std::is_unsigned_v<T>)
        return static_cast<unsigned long long>(arg);
    else if constexpr (std::is_integral_v<T>)
        return static_cast<long long>(arg);
    else if constexpr (std::is_convertible_v<const T&, std::wstring_view>)
        return std::wstring(std::wstring_view(arg));
    else
        return FromUtf8(std::string_view(arg));
}

// The printf formats of the text tables, safe for any text and arguments: integers and floating values convert to what
// the place-holder says, a missing argument leaves the place-holder as it stands, a surplus one is ignored. Numbers
// have a decimal point whatever the locale.
template <class... Args>
std::wstring Format(std::wstring_view strFormat, const Args&... args)
{
    const FormatArgT aoArgs[sizeof...(Args) + 1] = {ToFormatArg(args)...};
    return FormatArgs(strFormat, std::span(aoArgs, sizeof...(Args)));
}
} // namespace UTL
