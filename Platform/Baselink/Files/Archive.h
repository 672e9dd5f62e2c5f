#pragma once

#include "Baselink/Config.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>
#include <utility>

namespace CPI {
// A small versioned record of settings, addressed by application number and key. Fields are read in the order written.
//
//     CPI::ConfigSetArchiveC oArchive(10024, 0, 1);
//     oArchive << nTask << nMethod;
//     if (!UTL_VERIFY(oArchive.Store())) return false;
class ArchiveC {
public:
    ArchiveC(unsigned long ulApplication, unsigned long ulKey, unsigned long ulVersion = 0);
    virtual ~ArchiveC();

    // False when there is no such record; reading starts at its first field.
    bool Load();

    // Writes the fields put in, as a whole. False also when one of them could not be taken.
    bool Store();

    void Clear();
    bool SetVersionNumber(unsigned long ulVersion);

    // As loaded or set.
    unsigned long GetVersionNumber() const { return m_ulVersion; }

    // No read has failed since Load. A read past the end, of another kind or out of range leaves the variable as it
    // was.
    bool IsGood() const { return m_bGood; }

    // long, unsigned long and enumerations are stored with 32 bits. A whole number may be read into any whole-number
    // variable that can hold it, a floating one into any floating one.
    template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) ArchiveC& operator<<(T value)
    {
        if constexpr (std::is_enum_v<T>)
            PutInteger(static_cast<long long>(value), sizeof(std::int32_t), true);
        else if constexpr (std::is_floating_point_v<T>)
            PutFloating(value, std::is_same_v<T, float>);
        else if constexpr (std::is_same_v<T, bool>)
            PutBool(value);
        else
            PutInteger(static_cast<long long>(value), sizeof value, std::is_signed_v<T>);
        return *this;
    }

    template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) ArchiveC& operator>>(T& value)
    {
        if constexpr (std::is_floating_point_v<T>) {
            double d = value;
            if (GetFloating(d))
                value = static_cast<T>(d);
        } else if constexpr (std::is_enum_v<T>) {
            long long ll = 0;
            if (GetInteger(ll))
                value = static_cast<T>(ll);
        } else {
            GetWhole(value);
        }
        return *this;
    }

    ArchiveC& operator<<(const std::wstring&);
    ArchiveC& operator>>(std::wstring&);

    // Cut to the buffer, always ended.
    bool ReadText(wchar_t* szBuffer, std::size_t unSize);

protected:
    // The file with the record; empty when there is none. Records without a file last as long as the firmware runs.
    virtual bool GetFile(std::string& strFile) const = 0;
    virtual void OnStored() const {}
    unsigned long GetKey() const { return m_ulKey; }

private:
    template <class T>
    bool GetWhole(T& value)
    {
        long long ll = 0;
        const std::size_t unField = m_unRead;
        if (!GetInteger(ll))
            return false;
        if constexpr (std::is_same_v<T, bool>) {
            if (ll != 0 && ll != 1)
                return Reject(unField);
        } else if constexpr (std::is_same_v<T, char> || std::is_same_v<T, wchar_t>) {
            // characters are codes, whether or not they have a sign here
        } else if (!std::in_range<T>(ll)) {
            return Reject(unField);
        }
        value = static_cast<T>(ll);
        return true;
    }

    void PutInteger(long long, std::size_t unSize, bool bSigned);
    void PutFloating(double, bool bSingle);
    void PutBool(bool);
    bool GetInteger(long long&);
    bool GetFloating(double&);
    bool Reject(std::size_t unField);

    template <class T>
    void Put(unsigned char ucTag, T value);
    template <class T>
    bool Take(T& value);

    const unsigned long m_ulApplication, m_ulKey;
    unsigned long m_ulVersion;
    std::string m_strValues;
    std::size_t m_unRead = 0;
    bool m_bGood = true, m_bComplete = true;
};

// In a user configuration set, the active one unless told otherwise. Before the firmware runs there is none: what is
// stored then lasts as long as the program.
class ConfigSetArchiveC : public ArchiveC {
public:
    using ArchiveC::ArchiveC;

    // False when there is no such set. Empty = the active set.
    bool SetConfigSetName(const std::wstring&);

    // Empty = the active set. False for a set that has no name yet.
    bool SetConfigSetProxy(const CCF::ConfigSetPtrT&);

protected:
    bool GetFile(std::string& strFile) const override;
    void OnStored() const override;

private:
    std::wstring m_strSet;
};

// One per instrument.
class SystemArchiveC : public ArchiveC {
public:
    using ArchiveC::ArchiveC;

protected:
    bool GetFile(std::string& strFile) const override;
};

// In memory until the firmware stops.
class TemporaryArchiveC : public ArchiveC {
public:
    using ArchiveC::ArchiveC;

    // When the firmware stops.
    static void ClearAll();

protected:
    bool GetFile(std::string& strFile) const override;
};
} // namespace CPI
