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

// What the points of an id are sorted by; the first is the one that counts. Those with coordinates come first, then the
// lower rank, then the better class, where a measured point stands before the station reference; what the user has left
// out comes after its equals, and then the newest.
std::string GetPlaceInId(const std::string& point);

// As a parameter for json_each
std::string GetList(const std::vector<unsigned long>& ids);
} // namespace ODM
