#include "Applications/Common/DXFImport/CodePage.h"

#include <cstring>
#include <iconv.h>

namespace DXF {
namespace {
bool IsAscii(std::string_view bytes)
{
    return std::ranges::all_of(bytes, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

// Two of their bytes may look like a character in UTF-8.
bool HasDoubleBytes(std::string_view charset)
{
    return charset == "CP932" || charset == "CP936" || charset == "CP949" || charset == "CP950";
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
    if (IsAscii(bytes))
        return UTL::FromUtf8(bytes);
    if (m_bUnicode || !HasDoubleBytes(m_strCharset)) {
        if (const StringC text = UTL::FromUtf8(bytes); UTL::ToUtf8(text) == bytes)
            return text;
    }
    return Convert(bytes);
}

StringC CodePageC::Convert(std::string bytes) const
{
    const auto failed = reinterpret_cast<iconv_t>(-1);
    iconv_t converter = iconv_open("WCHAR_T", m_strCharset.c_str());
    if (converter == failed)
        converter = iconv_open("WCHAR_T", "CP1252");
    if (converter == failed)
        return UTL::AsciiToUnicode(bytes);

    StringC text(bytes.size(), L'\0');
    char* in = bytes.data();
    auto* out = reinterpret_cast<char*>(text.data());
    std::size_t inLeft = bytes.size(), outLeft = text.size() * sizeof(wchar_t);
    while (inLeft > 0 && iconv(converter, &in, &inLeft, &out, &outLeft) == static_cast<std::size_t>(-1) && outLeft > 0) {
        constexpr wchar_t UNKNOWN = 0xFFFD;
        std::memcpy(out, &UNKNOWN, sizeof(wchar_t));
        out += sizeof(wchar_t), outLeft -= sizeof(wchar_t);
        ++in, --inLeft;
    }
    iconv_close(converter);
    text.resize(text.size() - outLeft / sizeof(wchar_t));
    return text;
}
} // namespace DXF
