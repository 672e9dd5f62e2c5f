#include "Common/Converters/Text.h"

#include <charconv>

namespace EXP {
std::string Fixed(double value, int decimals)
{
    char digits[400];
    const auto end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals).ptr;
    const std::string_view text(digits, end);
    const bool isNegativeZero = text.starts_with('-') && text.find_first_not_of("-0.") == text.npos;
    return std::string(text.substr(isNegativeZero));
}

int GetDecimals(double unit, int inMetres)
{
    constexpr int MOST = 15; // more than that a number does not know
    return unit < 1000 ? inMetres : std::min(inMetres + 3, MOST);
}

StringC DecodeText(std::string_view bytes)
{
    const StringC text = UTL::FromUtf8(bytes);
    return UTL::ToUtf8(text) == bytes ? text : UTL::AsciiToUnicode(bytes);
}

bool IsControlCharacter(wchar_t c)
{
    return c < 0x20 || (c >= 0x7F && c < 0xA0);
}

StringC WithEnding(const StringC& name, const StringC& ending)
{
    const auto last = name.substr(name.size() - std::min(name.size(), ending.size()));
    return UTL::Compare(last, ending, true) == 0 ? name : name + ending;
}
} // namespace EXP
