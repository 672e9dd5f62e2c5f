#include "Jobstore/PointQueries.h"

#include "Jobstore/DbJob.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/Row.h"
#include "Jobstore/Selection.h"
#include "Jobstore/Session.h"

namespace ODM {
namespace {
const std::shared_ptr<const LinkC>& GetLink(const DbDatabaseC& job)
{
    return DbRowC(DbRowC::RM_Name, *job.GetJobObject()).GetLink();
}
} // namespace

void ReadPoints(const DbDatabaseC& job, const PointFilterT& filter, const std::function<bool(const PointRowT&)>& take)
{
    const SelectionT points(DK_TechnicalPoint, filter.GetCondition(), 0, 0);
    std::vector<DbValueT> values;
    const std::string sql =
        points.GetSql("t.id, t.abstract_id, t.point_id, t.averaging_status, t.class, t.system_kind, "
                      "t.datum_kind, t.height_kind, t.ord1, t.ord2, t.ord3",
                      values);
    ReaderC reader(GetLink(job));
    StatementC statement(reader.GetConnection(), sql);
    statement.Bind(values);
    const auto getNumber = [&](int column) { return static_cast<long>(statement.GetInteger(column)); };
    const auto getId = [&](int column) { return static_cast<unsigned long>(statement.GetInteger(column)); };
    while (statement.Step()) {
        PointRowT row{getId(0), getId(1), statement.GetText(2), GetRank(getId(3)), {}};
        row.position = {{getNumber(5), getNumber(6), getNumber(7)},
                        {statement.GetReal(8), statement.GetReal(9), statement.GetReal(10)}};
        row.position.SetCoordinateClass(getNumber(4));
        if (!take(row))
            return;
    }
}

unsigned long FindNeighbour(const DbDatabaseC& job, const PointFilterT& filter,
                            const DbSortCriterionT<DbTechnicalPointC>& sort, unsigned long from, bool isForward)
{
    const SelectionT points(DK_TechnicalPoint, filter.GetCondition(), sort.order, sort.criterion);
    const bool isDown = points.descending == isForward;
    std::vector<DbValueT> values;
    std::string sql = points.GetSql("t.id", values, true);
    if (from != 0) {
        std::string place;
        for (const SortKeyT& key : points.keys)
            place += key.GetSql() + ", ";
        place += "t.id";
        sql += " AND (" + place + (isDown ? ") < " : ") > ") + "(SELECT " + place +
               " FROM technical_point t WHERE t.id=?)";
        values.emplace_back(static_cast<long long>(from));
    }
    ReaderC reader(GetLink(job));
    StatementC statement(reader.GetConnection(), sql + points.GetOrder(isDown) + " LIMIT 1");
    return statement.Bind(values).Step() ? static_cast<unsigned long>(statement.GetInteger(0)) : 0;
}

std::set<StringC> FindUsedIds(const DbDatabaseC& job, IdsOfT kind, const std::vector<StringC>& ids)
{
    std::string sql = kind == IO_Points ? "SELECT point_id FROM technical_point WHERE (status & 1)=0 AND point_id IN ("
                                        : "SELECT feature_id FROM feature WHERE (status & 1)=0 AND listed_id IN (";
    for (std::size_t i = 0; i < ids.size(); ++i)
        sql += i == 0 ? "?" : ",?";
    ReaderC reader(GetLink(job));
    StatementC statement(reader.GetConnection(), sql + ")");
    for (const StringC& id : ids)
        statement.Bind(UTL::ToUtf8(id));
    std::set<StringC> used;
    while (statement.Step())
        used.insert(UTL::FromUtf8(statement.GetText(0)));
    return used;
}
} // namespace ODM
