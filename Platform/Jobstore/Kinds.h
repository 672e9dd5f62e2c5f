#pragma once

#include "Jobstore/Fwd.h"

#include <string>
#include <string_view>

namespace ODM {
inline constexpr long long SCHEMA_VERSION = 2;
inline constexpr long long APPLICATION_ID = 0x4A4F4244; // "JOBD"
extern const char* const SCHEMA;
extern const char* const UPGRADE; // of version 1

// A key of a sort criterion: a column or an expression. References may be absent, other keys not.
struct SortKeyT {
    const char* column;
    bool nullable = false;
    const char* expression = nullptr; // default: the column
    std::string GetSql() const { return expression ? expression : std::string("t.") + column; }
};
struct SortT {
    long criterion;
    std::vector<SortKeyT> keys;
    std::size_t searched = 2; // keys that count for Find
};

// What the library knows about a record class
struct KindT {
    const char* table = nullptr;
    std::unique_ptr<DbObjectC> (*create)() = nullptr;
    unsigned short event = 0; // of the notification
    bool part = false;        // counts with another record, whose id is not known
    bool results = false;     // has generic results
    std::vector<SortT> sorts = {};

    // Made from the columns. Parameter 1 is the id, the others follow in the order of the columns; so do the results.
    std::string columns = {};
    std::string insert = {};
    std::string update = {};
    void MakeStatements();

    const SortT* FindSort(long criterion) const; // null: order of creation
};
const KindT& GetKind(DbKindT kind);
DbKindT FindKind(std::string_view table); // DK_None: a table without records
} // namespace ODM
