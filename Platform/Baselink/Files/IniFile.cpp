#include "Baselink/Files/IniFile.h"

#include "Toolbox/Text.h"

#include <charconv>

namespace BSS::UTI {
namespace {
constexpr std::string_view BLANKS = " \t\r";

std::string_view Trim(std::string_view str)
{
    const std::size_t unFirst = str.find_first_not_of(BLANKS);
    if (unFirst == str.npos)
        return {};
    return str.substr(unFirst, str.find_last_not_of(BLANKS) - unFirst + 1);
}

bool HasControlCharacters(std::string_view str)
{
    return std::any_of(str.begin(), str.end(), [](unsigned char c) { return c < 0x20 && c != '\t'; });
}

bool IsUtf8(std::string_view str)
{
    return UTL::ToUtf8(UTL::FromUtf8(str)) == str;
}

template <class T, class... A>
std::optional<T> ToNumber(std::string_view str, A... args)
{
    T value{};
    const auto [pEnd, eError] = std::from_chars(str.data(), str.data() + str.size(), value, args...);
    if (eError != std::errc() || pEnd != str.data() + str.size())
        return std::nullopt;
    return value;
}
} // namespace

IniFileC::ValuesT IniFileC::GetValues(std::string_view strSection) const
{
    const SectionT* const pSection = FindSection(strSection);
    return pSection ? pSection->mapValues : ValuesT();
}

bool IniFileC::IsName(std::string_view str)
{
    return !str.empty() && IsValue(str) && str.find_first_of("=]") == str.npos &&
           std::string_view("[;#").find(str.front()) == str.npos;
}

bool IniFileC::IsValue(std::string_view str)
{
    return Trim(str) == str && !HasControlCharacters(str) && IsUtf8(str);
}

bool IniFileC::Parse(std::string_view strText)
{
    if (!IsUtf8(strText))
        return false;
    if (constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF"; strText.starts_with(BYTE_ORDER_MARK))
        strText.remove_prefix(BYTE_ORDER_MARK.size());
    IniFileC oRead;
    SectionT* poSection = nullptr;
    while (!strText.empty()) {
        const std::size_t unEnd = std::min(strText.find('\n'), strText.size());
        const std::string_view strLine = Trim(strText.substr(0, unEnd));
        strText.remove_prefix(std::min(unEnd + 1, strText.size()));
        if (strLine.empty() || strLine.front() == ';' || strLine.front() == '#')
            continue;
        if (strLine.front() == '[' && strLine.back() == ']') {
            poSection = &oRead.GetSection(strLine.substr(1, strLine.size() - 2));
            continue;
        }
        const std::size_t unEqual = strLine.find('=');
        if (unEqual == strLine.npos || !poSection || HasControlCharacters(strLine))
            return false;
        poSection->mapValues.insert_or_assign(std::string(Trim(strLine.substr(0, unEqual))),
                                              std::string(Trim(strLine.substr(unEqual + 1))));
    }
    *this = std::move(oRead);
    return true;
}

std::string IniFileC::ToText() const
{
    std::string strText;
    for (const SectionT& oSection : m_vecSections) {
        strText += "[" + oSection.strName + "]\n";
        for (const auto& [strName, strValue] : oSection.mapValues)
            strText += strName + "=" + strValue + "\n";
    }
    return strText;
}

const IniFileC::SectionT* IniFileC::FindSection(std::string_view strName) const
{
    const auto it = std::find_if(m_vecSections.begin(), m_vecSections.end(),
                                 [&](const SectionT& o) { return o.strName == strName; });
    return it == m_vecSections.end() ? nullptr : &*it;
}

IniFileC::SectionT& IniFileC::GetSection(std::string_view strName)
{
    if (const SectionT* poSection = FindSection(strName))
        return m_vecSections[static_cast<std::size_t>(poSection - m_vecSections.data())];
    m_vecSections.push_back({std::string(strName), {}});
    return m_vecSections.back();
}

const std::string* IniFileC::Find(std::string_view strSection, std::string_view strName) const
{
    const SectionT* poSection = FindSection(strSection);
    if (!poSection)
        return nullptr;
    const auto it = poSection->mapValues.find(strName);
    return it == poSection->mapValues.end() ? nullptr : &it->second;
}

void IniFileC::Set(std::string_view strSection, std::string_view strName, std::string_view strValue)
{
    GetSection(strSection).mapValues.insert_or_assign(std::string(strName), std::string(strValue));
}

std::vector<std::string> IniFileC::GetSections() const
{
    std::vector<std::string> vecNames;
    for (const SectionT& oSection : m_vecSections)
        vecNames.push_back(oSection.strName);
    return vecNames;
}

std::optional<unsigned long> ToUnsigned(std::string_view str)
{
    str = Trim(str);
    return str.starts_with("0x") ? ToNumber<unsigned long>(str.substr(2), 16) : ToNumber<unsigned long>(str, 10);
}

std::optional<double> ToDouble(std::string_view str)
{
    return ToNumber<double>(Trim(str));
}
} // namespace BSS::UTI
