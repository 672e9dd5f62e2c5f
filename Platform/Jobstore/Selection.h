#pragma once

#include "Jobstore/Kinds.h"

namespace ODM {
// Which records of a kind are asked for, and in which order, as parts of a statement
struct SelectionT {
    DbKindT kind;
    DbConditionT condition;
    bool descending;
    std::vector<SortKeyT> keys;

    SelectionT(DbKindT records, DbConditionT filter, long order, long criterion);

    // "SELECT what FROM … WHERE condition", with its parameters
    std::string GetSql(const std::string& what, std::vector<DbValueT>& values, bool isPage = false) const;

    // " ORDER BY …"
    std::string GetOrder(bool down) const;
};
} // namespace ODM
