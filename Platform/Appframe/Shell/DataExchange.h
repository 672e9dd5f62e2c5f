#pragma once

#include "Toolbox/Text.h"

#include <map>
#include <string>
#include <type_traits>
#include <variant>

namespace ABL {
// Named values handed to a screen of another application; a mix-in of its model
class DataExchangeC {
public:
    virtual ~DataExchangeC() = default;
    template <class T>
    requires std::is_arithmetic_v<T>
    void SetValue(const char* key, T value)
    {
        if constexpr (std::is_floating_point_v<T>)
            m_aoValues[key] = static_cast<double>(value);
        else
            m_aoValues[key] = static_cast<long long>(value);
    }

    // False and output unchanged when the key was never set, or holds a text
    template <class T>
    requires std::is_arithmetic_v<T>
    bool GetValue(const char* key, T& value) const
    {
        const auto found = m_aoValues.find(key);
        if (found == m_aoValues.end())
            return false;
        if (const auto* const whole = std::get_if<long long>(&found->second))
            value = static_cast<T>(*whole);
        else if (const auto* const number = std::get_if<double>(&found->second))
            value = static_cast<T>(*number);
        else
            return false;
        return true;
    }

    void SetString(const char* key, const StringC& text) { m_aoValues[key] = text; }
    bool GetString(const char* key, StringC& text) const
    {
        const auto found = m_aoValues.find(key);
        const auto* const value = found == m_aoValues.end() ? nullptr : std::get_if<StringC>(&found->second);
        if (value)
            text = *value;
        return value != nullptr;
    }

private:
    std::map<std::string, std::variant<long long, double, StringC>, std::less<>> m_aoValues;
};
} // namespace ABL
