#include "Jobstore/Selection.h"

#include "Jobstore/PointRank.h"

namespace ODM {
namespace {
// One that an index of its own answers with few records
bool IsNarrow(const std::string& condition)
{
    return condition.find("t.point_id=?") != std::string::npos ||
           condition.find("t.abstract_id=?") != std::string::npos;
}

// The points of each class are in the order of ids: those of several would be sorted anew for every page.
bool HasSeveralClasses(const std::string& condition)
{
    const std::size_t classes = condition.find("{class} IN (");
    return classes != std::string::npos && condition.find(',', classes) < condition.find(')', classes);
}
} // namespace

SelectionT::SelectionT(DbKindT records, DbConditionT filter, long order, long criterion)
    : kind(records), condition(std::move(filter)), descending(order == SO_Descending)
{
    const SortT* sort = GetKind(kind).FindSort(criterion);
    if (!sort || (std::string_view(sort->keys[0].column) == "distance" && condition.distance.empty()))
        return;
    keys = sort->keys;
}

std::string SelectionT::GetSql(const std::string& what, std::vector<DbValueT>& values, bool isPage) const
{
    const char* table = GetKind(kind).table;
    std::string sql = "SELECT " + what + " FROM ";
    if (!keys.empty() && std::string_view(keys[0].column) == "distance") {
        sql += "(SELECT *, " + condition.distance + " AS distance FROM " + table + ") t";
        values.insert(values.end(), condition.distanceValues.begin(), condition.distanceValues.end());
    } else {
        sql += std::string(table) + " t";
    }
    sql += " WHERE ";
    // An index that many records share serves less than that of a sort key or of a narrow condition. What that of a
    // range finds would be sorted anew for every page in another order.
    const bool usesShared = keys.empty() && !IsNarrow(condition.sql) && !(isPage && HasSeveralClasses(condition.sql));
    const std::string_view all = condition.sql.empty() ? "1" : std::string_view(condition.sql);
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (all[i] == '{') {
            sql += usesShared ? "t." : "+t.";
        } else if (all[i] == '[') {
            const std::string column = "t." + std::string(all.substr(i + 1, all.find(']', i) - i - 1));
            sql += !isPage || (!keys.empty() && keys[0].GetSql() == column) ? "t." : "+t.";
        } else if (all[i] != '}' && all[i] != ']') {
            sql += all[i];
        }
    }
    values.insert(values.end(), condition.values.begin(), condition.values.end());
    return sql;
}

std::string SelectionT::GetOrder(bool down) const
{
    std::string order = " ORDER BY ";
    for (const SortKeyT& key : keys)
        order += key.GetSql() + (down ? " DESC, " : ", ");
    return order + (down ? "t.id DESC" : "t.id");
}

std::string GetList(const std::vector<unsigned long>& ids)
{
    std::string list = "[";
    for (const auto id : ids)
        list += (list.size() > 1 ? "," : "") + std::to_string(id);
    return list + "]";
}

std::string GetPlaceInId(const std::string& point)
{
    const auto get = [&](const char* column) { return point + "." + column; };
    const auto getStatus = [&](unsigned long bits) { return get("averaging_status & ") + std::to_string(bits); };
    return get("class IN (0, 50), ") + getStatus(RANK_BITS) + ", CASE " + get("class WHEN 25 THEN 36 ELSE ") +
           get("class END, ") + getStatus(LEFT_OUT) + ", -" + get("time_stamp, -") + get("id");
}
} // namespace ODM
