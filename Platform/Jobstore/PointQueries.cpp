#include "Jobstore/PointQueries.h"

#include "Jobstore/DbFilter.h"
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

const std::string ROW = "t.id, t.abstract_id, t.point_id, t.averaging_status, t.class, t.system_kind, t.datum_kind, "
                        "t.height_kind, t.ord1, t.ord2, t.ord3";

// From the columns of ROW
PointRowT GetRow(const StatementC& statement)
{
    const auto getNumber = [&](int column) { return static_cast<long>(statement.GetInteger(column)); };
    const auto getId = [&](int column) { return static_cast<unsigned long>(statement.GetInteger(column)); };
    PointRowT row{getId(0), getId(1), statement.GetText(2), GetRank(getId(3)), {}};
    row.position = {{getNumber(5), getNumber(6), getNumber(7)},
                    {statement.GetReal(8), statement.GetReal(9), statement.GetReal(10)}};
    row.position.SetCoordinateClass(getNumber(4));
    return row;
}

// Of the point of a record k. Points without an id have nothing in common. Most have one record:
// then nothing has to be put in order, which takes longer than all the rest.
std::string GetMainOf()
{
    const auto find = [](const std::string& first) {
        return "(SELECT m.id FROM technical_point m WHERE m.point_id=k.point_id AND (m.status & 1)=0 ORDER BY " +
               first + GetPlaceInId("m") + " LIMIT 1)";
    };
    return "CASE WHEN k.point_id='' OR NOT EXISTS(SELECT 1 FROM technical_point m WHERE m.point_id=k.point_id "
           "AND m.id<>k.id) THEN k.id WHEN (k.averaging_status & ?1)=?2 THEN " +
           find("(m.averaging_status & ?1)<>?2, ") + " ELSE " + find("") + " END";
}

void ReadMains(const std::shared_ptr<const LinkC>& link, const std::vector<unsigned long>& kept,
               const std::function<void(unsigned long kept, const PointRowT& main)>& take)
{
    static const std::string SQL = "SELECT " + ROW + ", k.id FROM json_each(?3) wanted " +
                                   "CROSS JOIN technical_point k ON k.id=wanted.value " +
                                   "CROSS JOIN technical_point t ON t.id=" + GetMainOf() + " WHERE (t.status & 1)=0";
    ReaderC reader(link);
    StatementC statement(reader.GetConnection(), SQL);
    statement.SetInteger(1, RANK_BITS);
    statement.SetInteger(2, static_cast<long long>(PointRankT::Peg) << 8);
    statement.SetText(3, GetList(kept));
    while (statement.Step())
        take(static_cast<unsigned long>(statement.GetInteger(11)), GetRow(statement));
}
} // namespace

void ReadPoints(const DbDatabaseC& job, const PointFilterT& filter, const std::function<bool(const PointRowT&)>& take)
{
    const SelectionT points(DK_TechnicalPoint, filter.GetCondition(), 0, 0);
    std::vector<DbValueT> values;
    const std::string sql = points.GetSql(ROW, values);
    ReaderC reader(GetLink(job));
    StatementC statement(reader.GetConnection(), sql);
    statement.Bind(values);
    while (statement.Step() && take(GetRow(statement))) {
    }
}

DbTechnicalPointRefC FindMain(const DbTechnicalPointRefC& kept)
{
    unsigned long main = 0;
    if (kept.IsInDB())
        ReadMains(DbRowC(DbRowC::RM_Name, *kept).GetLink(), {kept.GetUniqueId()},
                  [&](unsigned long, const PointRowT& row) { main = row.id; });
    return main == 0 ? DbTechnicalPointRefC() : DbTechnicalPointExtentC(*kept, "id").CreateRefForUniqueId(main);
}

DbTechnicalPointRefC FindAgain(const DbDatabaseC* job, const DbTechnicalPointRefC& kept, const StringC& id)
{
    const DbTechnicalPointRefC main = FindMain(kept);
    return main.IsNull() ? DbTechnicalPointExtentC(job)
                               .Select(DbTechPointIdFilterC(id) && DbTechPointMainOfFilterC(CCF_Any))
                               .GetElement()
                         : main;
}

void ReadMains(const DbDatabaseC& job, const std::vector<unsigned long>& kept,
               const std::function<void(unsigned long kept, const PointRowT& main)>& take)
{
    ReadMains(GetLink(job), kept, take);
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
