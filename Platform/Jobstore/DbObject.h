#pragma once

#include <vector>

namespace ODM {
class DbAbortTesterI;
class DbDatabaseC;
class DbObjectC;
class DbRefAnyC;
} // namespace ODM

namespace ODM {
// Base of every record class
class DbObjectC {
public:
    // 1 … 2^31-1, unique among all records of the job, never reused; 0: not stored
    unsigned long GetUniqueId() const;

    // With everything that belongs to it
    void DeleteObject();
};

// Null, or a record of an open database
class DbRefAnyC {
public:
    DbRefAnyC();

    // Refers to nothing
    bool IsNull() const;

    // The record exists (false for null, deleted, closed database)
    bool IsInDB() const;

    // Makes the reference null; the record stays
    void Clear();

    // Deletes the record, then Clear()
    void DeleteObject();

    // 0 for null; needs no transaction
    unsigned long GetUniqueId() const;

    // Same record; false: compare only the ids
    bool IsEqual(const DbRefAnyC& other, bool sameDatabase = true) const;

    bool operator==(const DbRefAnyC&) const;
};
template <class R>
class DbRefT : public DbRefAnyC {
public:
    // From a stored record; a record that is not stored: EK_NullReference
    DbRefT();
    DbRefT(R* record);

    // Null when the record is of another kind
    explicit DbRefT(const DbRefAnyC&);

    // Null reference: EK_NullReference
    R* Ptr() const;
    R* operator->() const;
    R& operator*() const;
};

enum SortOrderT : long { SO_Ascending = 0, SO_Descending = 1 };

// 2 and 4 chosen
enum CompareTypeT : long { CT_Equal = 1, CT_Greater = 2, CT_GreaterEqual = 3, CT_Less = 4, CT_LessEqual = 5 };

// {order, criterion}, table below
template <class R>
struct DbSortCriterionT {
    long order = SO_Ascending;
    long criterion = 0;
};

// Base of the filters of one kind; a value
template <class R>
class DbFilterT {
public:
    DbFilterT(const DbFilterT&);
    virtual ~DbFilterT();

protected:
    DbFilterT();
};
template <class R>
DbFilterT<R> operator&&(const DbFilterT<R>&, const DbFilterT<R>&);
template <class R>
class DbFilterListT : public DbFilterT<R> {
public:
    // False: a record must pass all filters, true: one of them
    explicit DbFilterListT(bool any = false);

    void AppendFilter(const DbFilterT<R>& filter);
};

// Asked during a long selection
class DbAbortTesterI {
public:
    virtual ~DbAbortTesterI() = default;
    virtual bool IsAborted() = 0;
};

// Copyable; usable in a range-for
template <class R>
class DbIteratorT {
public:
    DbIteratorT();
    void Reset(bool toEnd = false);

    // On an element
    bool Not_done() const;

    void Advance();
    void StepBack();

    // Null when done or when the record was deleted meanwhile
    DbRefT<R> GetElement() const;

    // For (const DbXRefC& oX : extent.Select(…))
    struct EndT {};

    DbIteratorT begin() const;
    EndT end() const;
    DbRefT<R> operator*() const;
    DbIteratorT& operator++();
    bool operator!=(EndT) const;
};

// All records of a kind, or those of one parent
template <class R>
class DbExtentT {
public:
    // Null: EK_InvalidArgument; the flag has no effect
    explicit DbExtentT(const DbDatabaseC* database, bool = true);

    bool IsEmpty() const;
    unsigned long GetCount() const;

    // Null when there is no such record of this kind
    DbRefT<R> CreateRefForUniqueId(unsigned long id) const;

    using SortT = DbSortCriterionT<R>;
    DbIteratorT<R> SetupIterator(const SortT& sort = {}) const;
    DbIteratorT<R> Select(const DbFilterT<R>& filter, const SortT& sort = {}, DbAbortTesterI* abort = nullptr) const;
    bool ExistsElement(const DbFilterT<R>& filter) const;

    // For lists
    std::vector<unsigned long> GetUniqueIds(const DbFilterT<R>& filter, const SortT& sort = {}) const;

    bool Find(DbIteratorT<R>& it, const R& pattern, const SortT& sort, long compare = CT_Equal) const;
    // The same two with the iterator as out-parameter
    // Without criterion: {}
    void SetupIterator(const SortT& sort, DbIteratorT<R>& it) const;

    void Select(const DbFilterT<R>& filter, const SortT& sort, DbIteratorT<R>& it,
                DbAbortTesterI* abort = nullptr) const;
};
template <class R>
using DbSetT = DbExtentT<R>;

// Null: no elements
template <class R>
DbIteratorT<R> Each(const DbExtentT<R>* set, const std::type_identity_t<DbSortCriterionT<R>>& sort = {});
} // namespace ODM

namespace ODM {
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
