#include "Applications/Common/DXFImport/CodePage.h"

#include <charconv>
#include <cstring>
#include <iconv.h>

namespace DXF {
namespace {
constexpr wchar_t UNKNOWN = 0xFFFD;

bool IsAscii(std::string_view bytes)
{
    return std::ranges::all_of(bytes, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

// Of the Asian ones, whose names are short, two or three bytes may look like a character in UTF-8.
bool MayLookLikeUtf8(std::string_view charset)
{
    return charset == "CP874" || charset == "CP932" || charset == "CP936" || charset == "CP949" || charset == "CP950" ||
           charset == "CP1361";
}

StringC Convert(std::string bytes, const std::string& charset)
{
    const auto failed = reinterpret_cast<iconv_t>(-1);
    iconv_t converter = iconv_open("WCHAR_T", charset.c_str());
    if (converter == failed)
        converter = iconv_open("WCHAR_T", "CP1252");
    if (converter == failed)
        return UTL::AsciiToUnicode(bytes);

    StringC text(bytes.size(), L'\0');
    char* in = bytes.data();
    auto* out = reinterpret_cast<char*>(text.data());
    std::size_t inLeft = bytes.size(), outLeft = text.size() * sizeof(wchar_t);
    constexpr auto FAILED = static_cast<std::size_t>(-1);
    while (inLeft > 0 && iconv(converter, &in, &inLeft, &out, &outLeft) == FAILED && outLeft > 0) {
        std::memcpy(out, &UNKNOWN, sizeof(wchar_t));
        out += sizeof(wchar_t), outLeft -= sizeof(wchar_t);
        ++in, --inLeft;
    }
    iconv_close(converter);
    text.resize(text.size() - outLeft / sizeof(wchar_t));
    return text;
}

// Characters that the code page lacks stand as \U+00E4, or with the number of an Asian code page as \M+193B9.
void ReplaceEscapes(StringC& name)
{
    constexpr const char* PAGES[] = {"CP932", "CP950", "CP949", "CP1361", "CP936"};
    const auto readHex = [&](std::size_t at) {
        const std::string digits = UTL::UnicodeToAscii(name.substr(std::min(at, name.size()), 4));
        unsigned code = 0;
        const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
        return read.ptr - digits.data() == 4 ? std::optional(code) : std::nullopt;
    };
    for (std::size_t at = 0; (at = name.find(L'\\', at)) != name.npos; ++at) {
        if (name.compare(at, 3, L"\\U+") == 0) {
            if (const auto code = readHex(at + 3))
                name.replace(at, 7, 1, *code >= 0xD800 && *code < 0xE000 ? UNKNOWN : static_cast<wchar_t>(*code));
        } else if (name.compare(at, 3, L"\\M+") == 0 && name.size() > at + 3) {
            const auto page = static_cast<std::size_t>(name[at + 3] - L'1');
            if (const auto code = readHex(at + 4); code && page < std::size(PAGES))
                name.replace(at, 8, Convert({static_cast<char>(*code >> 8), static_cast<char>(*code)}, PAGES[page]));
        }
    }
}
} // namespace

void CodePageC::SetVersion(std::string_view version)
{
    m_bUnicode = version >= "AC1021";
}

// "ANSI_1250", "DOS850", "ISO8859-2"; others are too rare to be known.
void CodePageC::SetName(std::string_view name)
{
    std::string upper(name);
    std::ranges::transform(upper, upper.begin(), [](char c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c; });
    const std::pair<std::string_view, std::string_view> families[] = {
        {"ANSI_", "CP"}, {"DOS", "CP"}, {"ISO8859-", "ISO8859-"}, {"ISO_8859-", "ISO8859-"}};
    for (const auto& [family, charset] : families) {
        const std::string number = upper.starts_with(family) ? upper.substr(family.size()) : std::string();
        if (!number.empty() && number.size() <= 4 && number.find_first_not_of("0123456789") == number.npos)
            m_strCharset = std::string(charset) + number;
    }
}

StringC CodePageC::Decode(const std::string& bytes) const
{
    StringC text = UTL::FromUtf8(bytes);
    const bool isUtf8 = (m_bUnicode || !MayLookLikeUtf8(m_strCharset)) && UTL::ToUtf8(text) == bytes;
    if (!IsAscii(bytes) && !isUtf8)
        text = Convert(bytes, m_strCharset);
    ReplaceEscapes(text);
    return text;
}
} // namespace DXF
