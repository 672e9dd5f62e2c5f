#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The one string type of the platform
using StringC = std::wstring;

namespace UTL {
// One byte per character (ISO 8859-1), others become '?'
std::string UnicodeToAscii(std::wstring_view);

// Cut to the buffer, always ended; false when cut
bool UnicodeToAscii(std::wstring_view, char* szBuffer, std::size_t unSize);

// ISO 8859-1
std::wstring AsciiToUnicode(std::string_view);

// Any character above 0x7F
bool HasUnicodeCharacters(std::wstring_view);

// Files, UTF-8 texts
std::string ToUtf8(std::wstring_view);
std::wstring FromUtf8(std::string_view);

// Binary records, the text module
std::u16string ToUtf16(std::wstring_view);
std::wstring FromUtf16(std::u16string_view);

// <0, 0, >0
int Compare(std::wstring_view, std::wstring_view, bool bIgnoreCase = false);

// Blanks at both ends
std::wstring Trim(std::wstring_view);

template <class... Args>
std::wstring Format(std::wstring_view, const Args&...);
} // namespace UTL
