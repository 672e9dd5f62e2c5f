#pragma once

#include "Baselink/Files/IniFile.h"

#include <filesystem>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <sys/stat.h>

namespace BSS::UTI {
// The simulator's settings: one INI-style file. Values are read from memory; a file changed by another instance is read
// again. A damaged file is set aside, the user is told and the defaults serve.
class RegistryC {
public:
    static RegistryC& Instance();
    bool Has(std::string_view strSection, std::string_view strName) const;

    // The default serves also where the value is not a number.
    std::string GetString(std::string_view strSection, std::string_view strName,
                          std::string_view strDefault = "") const;
    unsigned long GetDword(std::string_view strSection, std::string_view strName, unsigned long ulDefault = 0) const;
    double GetDouble(std::string_view strSection, std::string_view strName, double dDefault = 0.0) const;

    // Saved when it returns. False when the file cannot be written or the text has more than one line.
    bool SetString(std::string_view strSection, std::string_view strName, std::string_view strValue);
    bool SetDword(std::string_view strSection, std::string_view strName, unsigned long ulValue);
    bool SetDouble(std::string_view strSection, std::string_view strName, double dValue);

    // As SetDouble writes it: with 6 decimals, or 12 where these would round it: 0.000001 rad is a millimetre at 1000
    // m.
    static std::string ToText(double dValue);

    struct ValueT {
        std::string_view strSection, strName, strValue;
    };

    // In one go: all of them, or those that are not there yet.
    bool SetAll(std::span<const ValueT>);
    bool SetMissing(std::span<const ValueT>);

    // Before first use; for tests.
    void SetFile(const std::filesystem::path&);
    const std::filesystem::path& GetFile() const { return m_oFile; }

private:
    struct StampT { // tells a changed file
        ino_t ulFile = 0;
        timespec oTime{};
        off_t lSize = -1;
        bool operator==(const StampT&) const;
    };

    RegistryC();
    StampT GetStamp() const;
    void Refresh() const;
    void Read() const;
    bool Change(std::span<const ValueT>, bool bOnlyMissing);

    mutable std::mutex m_oMutex;
    std::filesystem::path m_oFile;
    mutable StampT m_oStamp;
    mutable IniFileC m_oValues;
};
} // namespace BSS::UTI
