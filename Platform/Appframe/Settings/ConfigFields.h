#pragma once

#include "Baselink/Files/Archive.h"
#include "Toolbox/Text.h"

#include <limits>

namespace ABL {
struct FieldRuleT {
    // The version of the settings in which the field came
    unsigned long since = 0;

    // Of a number or an enumeration
    double min = -std::numeric_limits<double>::infinity();
    double max = std::numeric_limits<double>::infinity();
};

// Walks the list of an application's settings, to read them from an archive or to write them there: see
// AppConfigModelC::Fields. A field that the archive lacks, or holds outside its range, keeps its value.
class FieldsC {
public:
    enum class DirectionT { Read, Write };
    FieldsC(CPI::ArchiveC& archive, DirectionT direction, StringC& displayMask)
        : m_oArchive(archive), m_eDirection(direction), m_strDisplayMask(displayMask)
    {}

    // A number, flag, enumeration (32 bits) or text
    template <class T>
    void operator()(T& value, const FieldRuleT& rule = {})
    {
        As<T>(value, rule);
    }

    // One that is stored with another type than it has
    template <class Stored, class T>
    void As(T& value, const FieldRuleT& rule = {})
    {
        if (m_oArchive.GetVersionNumber() < rule.since)
            return;
        auto stored = static_cast<Stored>(value);
        if (!IsReading())
            return void(m_oArchive << stored);
        m_oArchive >> stored;
        if (IsWithin(stored, rule))
            value = static_cast<T>(stored);
    }

    // A place in the archive that is written with this value and means nothing
    template <class Stored>
    void Reserved(Stored value, const FieldRuleT& rule = {})
    {
        As<Stored>(value, rule);
    }

    void DisplayMask(const FieldRuleT& rule = {}) { As<StringC>(m_strDisplayMask, rule); }

    bool IsReading() const { return m_eDirection == DirectionT::Read; }

    // Of the archive, for a field whose meaning has changed
    unsigned long GetVersion() const { return m_oArchive.GetVersionNumber(); }

private:
    template <class T>
    static bool IsWithin(const T& value, const FieldRuleT& rule)
    {
        if constexpr (std::is_enum_v<T>)
            return IsWithin(static_cast<std::underlying_type_t<T>>(value), rule);
        else if constexpr (std::is_arithmetic_v<T>)
            return !(value < rule.min || value > rule.max);
        else
            return true;
    }

    CPI::ArchiveC& m_oArchive;
    const DirectionT m_eDirection;
    StringC& m_strDisplayMask;
};
} // namespace ABL
