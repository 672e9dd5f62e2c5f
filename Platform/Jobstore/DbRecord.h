#pragma once

#include "Jobstore/DbGenericResult.h"

#include <optional>
#include <vector>

namespace ODM {
// What a number is for people. The stored quantity, which readers of a job go by, may be none or coarser.
enum class ShownAsT { Stored, Length, Angle, Azimuth, Grade, ZenithGrade, Area, Volume, Temperature, Time };

// Of a key by its name, as the records that this program has used declare it
ShownAsT GetShownAs(const std::string& key);

// An application's record, declared by its keys: each with type, name and default in one line. A variant derives and
// adds its own. Attach it (AttachPointResult …), or give it a record in hand; the keys then work like variables.
//
//     struct DbSetAccessorC : ODM::DbRecordC {
//         using DbRecordC::DbRecordC;
//         const char* GetAccessorName() const override { return "SetResult"; }
//
//         LengthT Tolerance{this, "_Tolerance", 0.01};
//         KeyT<MethodT, unsigned char> Method{this, "_Method"};
//         KeyT<bool> Used{this, "_Used", true, Initially(false)};
//         IndexedT<PointT> Target{this, "_Target%d"};
//     };
//     set.Target[2] = point;
//     if (set.Used) limit = set.Tolerance;
class DbRecordC : public DbGenericResultAccessorC {
    using V = DbVariantC;

    template <class T>
    struct InitialT {
        T value;
    };
    struct NoInitialT {};

    class KeyBaseC {
    public:
        KeyBaseC(const KeyBaseC&) = delete;
        std::string GetName() const;
        bool Exists() const { return Read().has_value(); }
        void Remove();

    protected:
        KeyBaseC(DbRecordC* record, const char* name, ShownAsT shown, std::optional<int> index = {})
            : m_poRecord(record), m_szName(name), m_iIndex(index)
        {
            if (shown != ShownAsT::Stored)
                Declare(name, shown);
        }
        ~KeyBaseC() = default;
        std::optional<V> Read() const;
        void Write(const V&);

    private:
        friend class DbRecordC;
        static void Declare(const char* name, ShownAsT);
        virtual void WriteInitial() = 0;

        DbRecordC* m_poRecord;
        const char* m_szName;
        std::optional<int> m_iIndex;
    };

    template <class T>
    static constexpr V::ValueTypeT GetValueType();

public:
    // The record is read and written as T and holds it as Stored: bool, a number, StringC, std::string (ASCII) or a
    // reference to a point or feature. An enumeration names the number type that it is stored as.
    template <class T, class Stored = T, V::PhysicalQuantityKindT QUANTITY = V::PQ_None,
              ShownAsT SHOWN = ShownAsT::Stored>
    class KeyT final : public KeyBaseC {
    public:
        using ValueT = T;

        // The default is what an absent key reads as, and what InitDefaults writes unless told otherwise.
        KeyT(DbRecordC* record, const char* name, T byDefault = {})
            : KeyT(record, name, byDefault, InitialT<T>{byDefault})
        {}

        // Shown as something else than others of the type
        KeyT(DbRecordC* record, const char* name, ShownAsT shown) : KeyT(record, name, {}, InitialT<T>{}, shown) {}
        template <class U>
        KeyT(DbRecordC* record, const char* name, T byDefault, InitialT<U> initial, ShownAsT shown = SHOWN)
            : KeyBaseC(record, name, shown), m_oDefault(std::move(byDefault)), m_oInitial(std::move(initial.value))
        {
            record->m_apoInitialised.push_back(this);
        }
        KeyT(DbRecordC* record, const char* name, T byDefault, NoInitialT, std::optional<int> index = {})
            : KeyBaseC(record, name, SHOWN, index), m_oDefault(std::move(byDefault))
        {}

        // None: the key is absent
        std::optional<T> Find() const
        {
            const auto value = Read();
            if (!value)
                return std::nullopt;
            if constexpr (std::is_arithmetic_v<Stored>)
                return static_cast<T>(value->template GetNumber<Stored>());
            else if constexpr (std::is_same_v<T, StringC>)
                return value->GetWStringVal();
            else if constexpr (TYPE == V::VT_ASCIIString)
                return value->GetASCIIStringVal();
            else if constexpr (TYPE == V::VT_TechPointRef)
                return value->GetTechPointRefVal();
            else
                return value->GetFeatureRefVal();
        }
        T Get() const { return Find().value_or(m_oDefault); }
        operator T() const { return Get(); }

        // Throws DbErrorC while the record is not attached
        void operator=(const T& value)
        {
            if constexpr (std::is_arithmetic_v<Stored>)
                Write({TYPE, static_cast<Stored>(value), QUANTITY});
            else
                Write({TYPE, value});
        }
        void operator=(const KeyT& other) { *this = other.Get(); }

    private:
        static constexpr V::ValueTypeT TYPE = GetValueType<Stored>();
        void WriteInitial() override { *this = m_oInitial; }

        T m_oDefault;
        T m_oInitial{};
    };

    // Metres, radians, modified Julian date
    using LengthT = KeyT<double, double, V::PQ_Length>;
    using AngleT = KeyT<double, double, V::PQ_Angle>;
    using AzimuthT = KeyT<double, double, V::PQ_Angle, ShownAsT::Azimuth>;
    using TimeT = KeyT<double, double, V::PQ_Time>;

    // Square metres
    using AreaT = KeyT<double, double, V::PhysicalQuantityKindT{6}, ShownAsT::Area>;

    // A length that is stored as a number without quantity
    using PlainLengthT = KeyT<double, double, V::PQ_None, ShownAsT::Length>;

    using TextT = KeyT<StringC>;
    using AsciiT = KeyT<std::string>;

    // Any text, in a key that is stored as an ASCII one
    using NarrowTextT = KeyT<StringC, std::string>;

    // Null when the point or feature has been deleted
    using PointT = KeyT<DbTechnicalPointRefC>;
    using FeatureT = KeyT<DbFeatureRefC>;

    // Keys whose names differ by a number, which stands for "%d". InitDefaults writes none of them.
    template <class Key>
    class IndexedT {
    public:
        IndexedT(DbRecordC* record, const char* name, typename Key::ValueT byDefault = {})
            : m_poRecord(record), m_szName(name), m_oDefault(std::move(byDefault))
        {}
        Key operator[](int index) { return {m_poRecord, m_szName, m_oDefault, NotInitially, index}; }
        const Key operator[](int index) const { return {m_poRecord, m_szName, m_oDefault, NotInitially, index}; }

    private:
        DbRecordC* m_poRecord;
        const char* m_szName;
        typename Key::ValueT m_oDefault;
    };

    explicit DbRecordC(DbGenericResultC* result = nullptr) : DbGenericResultAccessorC(result) {}
    DbRecordC(const DbRecordC&) = delete;
    DbRecordC& operator=(const DbRecordC&) = delete;

    // Writes every key with its initial value.
    void InitDefaults() override;

protected:
    // For a key that InitDefaults writes with another value than its default, or not at all
    template <class T>
    static InitialT<T> Initially(T value)
    {
        return {std::move(value)};
    }
    static constexpr NoInitialT NotInitially{};

private:
    std::vector<KeyBaseC*> m_apoInitialised;
};

template <class T>
constexpr DbVariantC::ValueTypeT DbRecordC::GetValueType()
{
    constexpr auto type = std::is_same_v<T, bool>                   ? V::VT_Boolean
                          : std::is_same_v<T, char>                 ? V::VT_Char
                          : std::is_same_v<T, unsigned char>        ? V::VT_UChar
                          : std::is_same_v<T, short>                ? V::VT_Short
                          : std::is_same_v<T, unsigned short>       ? V::VT_UShort
                          : std::is_same_v<T, long>                 ? V::VT_Long
                          : std::is_same_v<T, unsigned long>        ? V::VT_ULong
                          : std::is_same_v<T, float>                ? V::VT_Float
                          : std::is_same_v<T, double>               ? V::VT_Double
                          : std::is_same_v<T, StringC>              ? V::VT_WString
                          : std::is_same_v<T, std::string>          ? V::VT_ASCIIString
                          : std::is_same_v<T, DbTechnicalPointRefC> ? V::VT_TechPointRef
                          : std::is_same_v<T, DbFeatureRefC>        ? V::VT_FeatureRef
                                                                    : V::VT_Empty;
    static_assert(type != V::VT_Empty, "Say what the key is stored as: KeyT<MethodT, short>");
    return type;
}
} // namespace ODM
