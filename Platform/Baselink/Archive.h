#pragma once

#include "Baselink/Config.h"

#include <cstddef>
#include <string>
#include <type_traits>

namespace CPI {
class ArchiveC;
class ConfigSetArchiveC;
class SystemArchiveC;
class TemporaryArchiveC;
} // namespace CPI

namespace CPI {
class ArchiveC {
public:
    ArchiveC(unsigned long ulApplication, unsigned long ulKey, unsigned long ulVersion = 0);
    virtual ~ArchiveC();

    // False when there is no such record; reading starts at its first field
    bool Load();

    // Writes the fields put in, as a whole
    bool Store();

    void Clear();
    bool SetVersionNumber(unsigned long);

    // As loaded or set
    unsigned long GetVersionNumber() const;

    // No read has failed since Load
    bool IsGood() const;

    template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) ArchiveC& operator<<(T);
    template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) ArchiveC& operator>>(T&);
    ArchiveC& operator<<(const std::wstring&);
    ArchiveC& operator>>(std::wstring&);

    // Cut to the buffer, always ended
    bool ReadText(wchar_t* szBuffer, std::size_t unSize);
};

// In a user configuration set, the active one unless told otherwise
class ConfigSetArchiveC : public ArchiveC {
public:
    using ArchiveC::ArchiveC;

    // False when there is no such set
    bool SetConfigSetName(const std::wstring&);

    // Empty = the active set
    bool SetConfigSetProxy(const CCF::ConfigSetPtrT&);
};

// One per instrument
class SystemArchiveC : public ArchiveC {
public:
    using ArchiveC::ArchiveC;
};

// In memory until the firmware stops
class TemporaryArchiveC : public ArchiveC {
public:
    using ArchiveC::ArchiveC;
};
} // namespace CPI
