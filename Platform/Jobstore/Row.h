#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Jobstore/Sqlite.h"
#include "Toolbox/Text.h"

#include <utility>

// How records and rows become each other: a record names its columns and members once, in its Exchange function.
namespace ODM {
class DbVariantC;

// The list of named, typed values in a blob. Values that are missing keep their default; those that nobody asked for
// are kept for the version that wrote them.
class DbFieldsC {
public:
    explicit DbFieldsC(std::shared_ptr<const LinkC> link) : m_poLink(std::move(link)) {} // for writing
    DbFieldsC(std::shared_ptr<const LinkC> link, std::string_view blob);                 // for reading

    bool IsReading() const { return m_bReading; }

    template <class T>
    DbFieldsC& operator()(const char* key, T& value)
    {
        if constexpr (std::is_floating_point_v<T>) {
            double number = value;
            Real(key, number, sizeof(T) == sizeof(float));
            value = static_cast<T>(number);
        } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
            auto number = static_cast<long long>(value);
            Integer(key, number);
            value = static_cast<T>(number);
        } else {
            Value(key, value);
        }
        return *this;
    }

    // For a value behind a getter and a setter
    template <class O, class G, class S>
    DbFieldsC& operator()(const char* key, O& object, G get, S set)
    {
        std::decay_t<std::invoke_result_t<G, const O&>> value = std::invoke(get, std::as_const(object));
        (*this)(key, value);
        if (m_bReading)
            std::invoke(set, object, value);
        return *this;
    }

    void Integer(const char* key, long long& value);
    void Real(const char* key, double& value, bool isFloat);
    void Value(const char* key, StringC& value);
    void Value(const char* key, std::string& value);
    void Value(const char* key, DbVariantC& value);

    struct FieldT {
        std::string_view key;
        std::string_view value;
        std::string_view all; // with key and type
        unsigned char type;
        unsigned char quantity;
        bool asked;
    };
    const std::vector<FieldT>& GetFields() const { return m_aoFields; }
    void ReadVariant(const FieldT& field, DbVariantC& value) const;

    const std::string& GetBytes() const { return m_strBytes; } // written so far
    std::string GetUnread() const;                             // as they stood in the blob

private:
    const FieldT* Find(std::string_view key);
    void Begin(std::string_view key, long type, long quantity = 0);
    void Number(std::uint64_t value, int bytes);
    void Text(std::string_view text);

    std::shared_ptr<const LinkC> m_poLink;
    bool m_bReading = false;
    std::string m_strBytes;
    std::vector<FieldT> m_aoFields;
    std::size_t m_uiNext = 0;
};

// One pass over the columns of a record
class DbRowC {
public:
    enum ModeT {
        RM_Name,     // collects the names of the columns
        RM_Read,     // from the row of a statement, whose column 0 is the id
        RM_Write,    // to the parameters of a statement, whose parameter 1 is the id
        RM_Localise, // clears references to records of other databases
        RM_Search    // takes out the value of one column
    };
    DbRowC(ModeT mode, DbObjectC& record, StatementC* statement = nullptr, const char* wanted = nullptr);

    template <class T>
    DbRowC& operator()(const char* column, T& value)
    {
        if constexpr (std::is_base_of_v<DbRefAnyC, T>) {
            DbRefAnyC reference = value;
            Reference(column, reference, KindOf(value));
            if (m_eMode == RM_Read || m_eMode == RM_Localise)
                value = T(reference);
        } else if constexpr (std::is_floating_point_v<T>) {
            double number = value;
            Real(column, number);
            value = static_cast<T>(number);
        } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
            auto number = static_cast<long long>(value);
            Integer(column, number);
            value = static_cast<T>(number);
        } else {
            Text(column, value);
        }
        return *this;
    }

    // For a value behind a getter and a setter
    template <class O, class G, class S>
    DbRowC& operator()(const char* column, O& object, G get, S set)
    {
        std::decay_t<std::invoke_result_t<G, const O&>> value = std::invoke(get, std::as_const(object));
        (*this)(column, value);
        if (m_eMode == RM_Read)
            std::invoke(set, object, value);
        return *this;
    }

    // A time or station that others are sorted by: an absent one is stored as 0.
    DbRowC& Time(const char* column, double& value);

    // A value whose parts lie together in a blob, by the function Exchange(DbFieldsC&, T&) for its type
    template <class T>
    DbRowC& Data(const char* column, T& value)
    {
        return Blob(column, [&](DbFieldsC& fields) {
            if (fields.IsReading())
                value = T();
            Exchange(fields, value);
        });
    }
    template <class F>
    DbRowC& Blob(const char* column, F exchange)
    {
        const std::size_t blob = m_uiBlob++;
        if (m_eMode == RM_Read) {
            DbFieldsC fields(GetLink(), NextBlob());
            exchange(fields);
            KeepUnread(blob, fields);
        } else if (m_eMode == RM_Write) {
            DbFieldsC fields(GetLink());
            exchange(fields);
            WriteBlob(blob, fields);
        } else if (m_eMode == RM_Name) {
            m_astrNames.emplace_back(column);
        }
        return *this;
    }

    // For searching by what is not a column: the function answers the value.
    template <class F>
    DbRowC& Key(const char* name, F value)
    {
        if (m_eMode == RM_Search && !m_bFound && IsWanted(name))
            Found(value());
        return *this;
    }

    ModeT GetMode() const { return m_eMode; }
    const std::shared_ptr<const LinkC>& GetLink() const;
    const std::vector<std::string>& GetNames() const { return m_astrNames; }
    const DbValueT& GetFound() const { return m_oFound; }

private:
    template <class R>
    static DbKindT KindOf(const DbRefT<R>&)
    {
        return DbKindOfT<R>::value;
    }
    void Reference(const char* column, DbRefAnyC& value, DbKindT kind);
    void Real(const char* column, double& value);
    void Integer(const char* column, long long& value);
    void Text(const char* column, StringC& value);
    void Text(const char* column, std::string& value);
    std::string_view NextBlob();
    void WriteBlob(std::size_t blob, const DbFieldsC& fields);
    void KeepUnread(std::size_t blob, const DbFieldsC& fields);
    bool Name(const char* column); // true: nothing else to do
    bool IsWanted(const char* name) const;
    void Found(DbValueT value);

    ModeT m_eMode;
    DbObjectC& m_oRecord;
    StatementC* m_poStatement;
    int m_iColumn = 1;
    std::size_t m_uiBlob = 0;
    std::vector<std::string> m_astrNames;
    const char* m_szWanted = nullptr;
    bool m_bFound = false;
    DbValueT m_oFound;
};
} // namespace ODM
