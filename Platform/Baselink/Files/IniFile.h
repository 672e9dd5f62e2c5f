#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace BSS::UTI {
// Sections with names and values, one a line: `[section]`, `name=value`; `;` and `#` begin comments. UTF-8.
class IniFileC {
public:
    // False when it is not such a text; nothing is taken over then.
    bool Parse(std::string_view strText);
    std::string ToText() const;

    // Null when there is none.
    const std::string* Find(std::string_view strSection, std::string_view strName) const;
    void Set(std::string_view strSection, std::string_view strName, std::string_view strValue);

    // In the order of the file.
    std::vector<std::string> GetSections() const;

    // Empty for a section that is not there
    std::map<std::string, std::string, std::less<>> GetValues(std::string_view strSection) const;

    // Names and values that fit into one line and read back as they were written.
    static bool IsName(std::string_view);
    static bool IsValue(std::string_view);

private:
    using ValuesT = std::map<std::string, std::string, std::less<>>;
    struct SectionT {
        std::string strName;
        ValuesT mapValues;
    };
    const SectionT* FindSection(std::string_view) const;
    SectionT& GetSection(std::string_view);

    std::vector<SectionT> m_vecSections;
};

// Whatever the locale; empty when the text is not a number.
std::optional<unsigned long> ToUnsigned(std::string_view);
std::optional<double> ToDouble(std::string_view);
} // namespace BSS::UTI
