#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace BSS::UTI {
class RegistryC;
}

namespace BSS::UTI {
class RegistryC {
public:
    static RegistryC& Instance();
    bool Has(std::string_view strSection, std::string_view strName) const;
    std::string GetString(std::string_view strSection, std::string_view strName,
                          std::string_view strDefault = "") const;
    unsigned long GetDword(std::string_view strSection, std::string_view strName, unsigned long ulDefault = 0) const;
    double GetDouble(std::string_view strSection, std::string_view strName, double dDefault = 0.0) const;
    bool SetString(std::string_view strSection, std::string_view strName, std::string_view strValue);
    bool SetDword(std::string_view strSection, std::string_view strName, unsigned long ulValue);

    // "%f"
    bool SetDouble(std::string_view strSection, std::string_view strName, double dValue);

    // Before first use; for tests
    void SetFile(const std::filesystem::path&);
};
} // namespace BSS::UTI
