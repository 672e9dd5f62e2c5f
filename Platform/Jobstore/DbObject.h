#pragma once

#include "Jobstore/DbError.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace ODM {
class ConnectionC;
class DbAbortTesterI;
class DbDatabaseC;
class DbGenericResultC;
class DbObjectC;
class DbRowC;
class ExtentImplC;
class LinkC;
class ResultsC;
class WorkC;

// The number of a record class, see Fwd.h
enum DbKindT : std::uint8_t;
template <class R>
struct DbKindOfT;

// Null, or a record of an open database. It stands for the record, not for an object in memory: it may be kept and
// given to another thread, and finds the record again in the next transaction.
class DbRefAnyC {
public:
    DbRefAnyC() = default;

    // Refers to nothing
    bool IsNull() const { return m_uiId == 0; }

    // The record exists (false for null, deleted, closed database); needs no transaction
    bool IsInDB() const;

    // Makes the reference null; the record stays
    void Clear() { *this = DbRefAnyC(); }

    // Deletes the record, then Clear()
    void DeleteObject();

    // 0 for null; needs no transaction
    unsigned long GetUniqueId() const { return m_uiId; }

    // Same record; false: compare only the ids
    bool IsEqual(const DbRefAnyC& other, bool sameDatabase = true) const;

    bool operator==(const DbRefAnyC& other) const { return IsEqual(other); }

protected:
    explicit DbRefAnyC(const DbObjectC* record); // null stays null
    DbRefAnyC(const DbRefAnyC& other, DbKindT kind) : DbRefAnyC(other.m_eKind == kind ? other : DbRefAnyC()) {}
    DbRefAnyC(std::shared_ptr<const LinkC> link, DbKindT kind, std::uint32_t id);
    DbObjectC& Resolve() const;

private:
    friend class DbObjectC;
    friend class DbRowC;
    friend class DbFieldsC;
    friend class ExtentImplC;
    friend class IteratorImplC;
    friend class DbDatabaseC;
    std::shared_ptr<const LinkC> m_poLink;
    std::uint32_t m_uiId = 0;
    DbKindT m_eKind{};
};

template <class R>
class DbRefT : public DbRefAnyC {
public:
    DbRefT() = default;

    // From a stored record; a record that is not stored: EK_NullReference
    DbRefT(R* record) : DbRefAnyC(static_cast<const DbObjectC*>(record)) {}

    // Null when the record is of another kind
    explicit DbRefT(const DbRefAnyC& other) : DbRefAnyC(other, DbKindOfT<R>::value) {}

    // Null reference: EK_NullReference
    R* Ptr() const { return static_cast<R*>(&Resolve()); }
    R* operator->() const { return Ptr(); }
    R& operator*() const { return *Ptr(); }
};

// Base of every record class. A record is a stored object, reached through references, or a plain value of the caller.
class DbObjectC {
public:
    virtual ~DbObjectC();

    // 1 … 2^31-1, unique among all records of the job, never reused; 0: not stored
    unsigned long GetUniqueId() const { return m_uiId; }

    // With everything that belongs to it
    void DeleteObject();

protected:
    DbObjectC();

    // A plain value with the values and results of the other
    DbObjectC(const DbObjectC& other);

    // Takes the values and results, but stays the record that it is
    DbObjectC& operator=(const DbObjectC& other);

    // All setters go through these.
    template <class T, class V>
    void Set(T& member, const V& value)
    {
        BeginChange();
        member = value;
    }
    template <class R>
    void Set(DbRefT<R>& member, const DbRefT<R>& value)
    {
        BeginChange();
        member = DbRefT<R>(CheckReference(value));
    }
    void Modify(unsigned long& status, unsigned long set, unsigned long clear)
    {
        BeginChange();
        status = (status | set) & ~clear;
    }
    void BeginChange();
    DbRefAnyC CheckReference(const DbRefAnyC& value) const;

    template <class R>
    static R* Create(DbDatabaseC* database, const R* prototype)
    {
        return static_cast<R*>(
            Insert(database, DbKindOfT<R>::value, prototype ? std::make_unique<R>(*prototype) : std::make_unique<R>()));
    }

    // In the job of that record
    template <class R>
    static R* CreateBeside(const DbRefAnyC& other)
    {
        return static_cast<R*>(Insert(other.m_poLink, DbKindOfT<R>::value, std::make_unique<R>()));
    }

    // The records of a kind whose column names this one; null when there are none or when this is a plain value.
    template <class E>
    const E* GetSet(const char* column) const
    {
        std::shared_ptr<void>& set = m_aoSets[{column, E::KIND}];
        if (!set && m_uiId != 0)
            set = std::make_shared<E>(*this, column);
        const E* extent = static_cast<const E*>(set.get());
        return extent && !extent->IsEmpty() ? extent : nullptr;
    }

    // The results of this record by place and name; opening one makes it when it is missing.
    DbGenericResultC* OpenResult(int slot, const char* name);
    const DbGenericResultC* PeekResult(int slot, const char* name) const;
    void StoreResult(int slot, const DbGenericResultC& result, bool single = false);

    // Names every column with its member; serves reading, writing and searching.
    virtual void Exchange(DbRowC& row) = 0;

    // For what lies outside the record's own row: read late, written after the row, forgotten when the row has changed.
    virtual void Complete() const;
    virtual void WriteParts(ConnectionC&) {}
    virtual void ForgetParts() {}

    const std::shared_ptr<const LinkC>& GetLink() const { return m_poLink; }

private:
    friend class DbGenericResultAccessorC;
    friend class DbGenericResultC;
    friend class DbRefAnyC;
    friend class DbRowC;
    friend class ExtentImplC;
    friend class ResultsC;
    friend class WorkC;
    static DbObjectC* Insert(DbDatabaseC*, DbKindT, std::unique_ptr<DbObjectC>);
    static DbObjectC* Insert(const std::shared_ptr<const LinkC>&, DbKindT, std::unique_ptr<DbObjectC>);
    ResultsC& GetResults() const;
    DbRefAnyC FindLocal(const DbRefAnyC& value) const;

    WorkC* m_poWork = nullptr; // null: a plain value
    std::shared_ptr<const LinkC> m_poLink;
    mutable std::unique_ptr<ResultsC> m_poResults;
    mutable std::map<std::pair<std::string_view, DbKindT>, std::shared_ptr<void>> m_aoSets;
    std::vector<std::string> m_astrUnknown; // fields of a later version, by blob
    std::uint32_t m_uiId = 0;
    DbKindT m_eKind{};
    bool m_bNew = false;     // without a row yet
    bool m_bChanged = false; // to be written
    bool m_bDeleted = false;
};

enum SortOrderT : long { SO_Ascending = 0, SO_Descending = 1 };
enum CompareTypeT : long { CT_Equal = 1, CT_Greater = 2, CT_GreaterEqual = 3, CT_Less = 4, CT_LessEqual = 5 };

// Criterion 0 is the order of creation, for every kind. Equal keys follow in order of creation.
template <class R>
struct DbSortCriterionT {
    long order = SO_Ascending;
    long criterion = 0;
};

// Empty, a number or a text in UTF-8
using DbValueT = std::variant<std::monostate, long long, double, std::string>;

// A condition on records and its parameters. {column} stands for a column that does not narrow a search.
struct DbConditionT {
    std::string sql;
    std::vector<DbValueT> values;

    // An expression to sort by, named "distance"
    std::string distance;
    std::vector<DbValueT> distanceValues;

    void Add(const DbConditionT& other, const char* conjunction);
};

// Base of the filters of one kind; a value
template <class R>
class DbFilterT {
public:
    DbFilterT(const DbFilterT&) = default;
    DbFilterT& operator=(const DbFilterT&) = default;
    virtual ~DbFilterT() = default;
    const DbConditionT& GetCondition() const { return m_oCondition; }

protected:
    DbFilterT() = default;
    explicit DbFilterT(std::string sql, std::vector<DbValueT> values = {})
        : m_oCondition{std::move(sql), std::move(values), {}, {}}
    {}
    DbConditionT m_oCondition;
};

template <class R>
class DbFilterListT : public DbFilterT<R> {
public:
    // False: a record must pass all filters, true: one of them. Without filters all pass.
    explicit DbFilterListT(bool any = false) : m_bAny(any) {}
    void AppendFilter(const DbFilterT<R>& filter)
    {
        this->m_oCondition.Add(filter.GetCondition(), m_bAny ? " OR " : " AND ");
    }

private:
    bool m_bAny;
};

template <class R>
DbFilterT<R> operator&&(const DbFilterT<R>& a, const DbFilterT<R>& b)
{
    DbFilterListT<R> both;
    both.AppendFilter(a);
    both.AppendFilter(b);
    return both;
}

// Asked during a long selection; when it answers true, the selection is empty.
class DbAbortTesterI {
public:
    virtual ~DbAbortTesterI() = default;
    virtual bool IsAborted() = 0;
};

// What iterators of all kinds have in common. They hold a page of ids and go on from its last key, so they stay valid
// when a transaction ends and when records are added or deleted.
class IteratorImplC {
public:
    // To the first element, or to the last
    void Reset(bool toEnd = false);

    // On an element
    bool Not_done() const;

    void Advance();
    void StepBack();

protected:
    IteratorImplC() = default;
    DbRefAnyC GetCurrent() const; // null when done or when the record was deleted meanwhile

private:
    friend class ExtentImplC;
    struct QueryT;
    struct KeyT;
    struct PageT;
    enum StartT { ST_First, ST_After, ST_At };
    void Read(bool forward, StartT start, const KeyT* key, DbAbortTesterI* abort = nullptr);

    std::shared_ptr<const QueryT> m_poQuery;
    std::shared_ptr<const PageT> m_poPage;
    std::ptrdiff_t m_iIndex = 0; // in the page; one before it or after it when done
    mutable std::size_t m_uiLoadedTo = 0;
};

// Copyable; usable in a range-for
template <class R>
class DbIteratorT : public IteratorImplC {
public:
    DbIteratorT() = default;

    // Null when done or when the record was deleted meanwhile
    DbRefT<R> GetElement() const { return DbRefT<R>(GetCurrent()); }

    // For (const DbXRefC& oX : extent.Select(…))
    struct EndT {};
    DbIteratorT begin() const { return *this; }
    EndT end() const { return {}; }
    DbRefT<R> operator*() const { return GetElement(); }
    DbIteratorT& operator++()
    {
        Advance();
        return *this;
    }
    bool operator!=(EndT) const { return Not_done(); }
};

class ExtentImplC {
public:
    bool IsEmpty() const;
    unsigned long GetCount() const;

protected:
    ExtentImplC(const DbDatabaseC* database, DbKindT kind);
    ExtentImplC(const DbObjectC& parent, const char* column, DbKindT kind);
    DbRefAnyC CreateRef(unsigned long id) const;
    void Setup(const DbConditionT* filter, long order, long criterion, IteratorImplC&, DbAbortTesterI* abort) const;
    std::vector<unsigned long> GetIds(const DbConditionT& filter, long order, long criterion) const;
    bool Exists(const DbConditionT& filter) const;
    bool FindFirst(IteratorImplC&, const DbObjectC& pattern, long order, long criterion, long compare) const;

private:
    std::shared_ptr<const LinkC> m_poLink;
    DbKindT m_eKind;
    DbConditionT m_oParent;
};

// All records of a kind, or those of one parent
template <class R>
class DbExtentT : public ExtentImplC {
public:
    static constexpr DbKindT KIND = DbKindOfT<R>::value;
    using SortT = DbSortCriterionT<R>;

    // Null: EK_InvalidArgument; the flag has no effect
    explicit DbExtentT(const DbDatabaseC* database, bool = true) : ExtentImplC(database, DbKindOfT<R>::value) {}

    // For the sets of a record: those whose column names it
    DbExtentT(const DbObjectC& parent, const char* column) : ExtentImplC(parent, column, DbKindOfT<R>::value) {}

    // Null when there is no such record of this kind
    DbRefT<R> CreateRefForUniqueId(unsigned long id) const { return DbRefT<R>(CreateRef(id)); }

    DbIteratorT<R> SetupIterator(const SortT& sort = {}) const
    {
        DbIteratorT<R> it;
        SetupIterator(sort, it);
        return it;
    }
    DbIteratorT<R> Select(const DbFilterT<R>& filter, const SortT& sort = {}, DbAbortTesterI* abort = nullptr) const
    {
        DbIteratorT<R> it;
        Select(filter, sort, it, abort);
        return it;
    }
    bool ExistsElement(const DbFilterT<R>& filter) const { return Exists(filter.GetCondition()); }

    // For lists: one query, no records
    std::vector<unsigned long> GetUniqueIds(const DbFilterT<R>& filter, const SortT& sort = {}) const
    {
        return GetIds(filter.GetCondition(), sort.order, sort.criterion);
    }

    // Puts the iterator on the first record, in the order of the criterion, whose key stands to the pattern's key as
    // the compare type says; from there it walks on to the end of the extent.
    bool Find(DbIteratorT<R>& it, const R& pattern, const SortT& sort, long compare = CT_Equal) const
    {
        return FindFirst(it, pattern, sort.order, sort.criterion, compare);
    }

    // The same with the iterator as out-parameter
    void SetupIterator(const SortT& sort, DbIteratorT<R>& it) const
    {
        Setup(nullptr, sort.order, sort.criterion, it, nullptr);
    }
    void Select(const DbFilterT<R>& filter, const SortT& sort, DbIteratorT<R>& it,
                DbAbortTesterI* abort = nullptr) const
    {
        Setup(&filter.GetCondition(), sort.order, sort.criterion, it, abort);
    }
};
template <class R>
using DbSetT = DbExtentT<R>;

// Null: no elements
template <class R>
DbIteratorT<R> Each(const DbExtentT<R>* set, const std::type_identity_t<DbSortCriterionT<R>>& sort = {})
{
    return set ? set->SetupIterator(sort) : DbIteratorT<R>();
}

// Sets of coordinate classes
enum CoordClassMaskT : unsigned long {
    CCF_Any = 0,
    CCF_None = 1,
    CCF_Control = 2,
    CCF_Adjusted = 4,
    CCF_StationReference = 8,
    CCF_Average = 16,
    CCF_Measured = 32,
    CCF_Navigated = 64,
    CCF_Estimated = 128,
    CCF_WithCoordinates = 254,
    CCF_All = 255
};
constexpr CoordClassMaskT operator|(CoordClassMaskT a, CoordClassMaskT b)
{
    return CoordClassMaskT(static_cast<unsigned long>(a) | b);
}

// 50→1 15→2 20→4 25→8 30→16 35→32 40→64 45→128; other: EK_InvalidArgument
CoordClassMaskT ToClassMask(long coordinateClass);
} // namespace ODM
