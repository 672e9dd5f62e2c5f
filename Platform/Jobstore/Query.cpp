#include "Jobstore/DbDatabase.h"
#include "Jobstore/Kinds.h"
#include "Jobstore/Row.h"
#include "Jobstore/Selection.h"
#include "Jobstore/Session.h"

#include <span>

// Selections read pages of ids in the order of their criterion and go on from the last key, so that the first element
// of a long list costs one page and a walk never holds all of it.
namespace ODM {
namespace {
constexpr std::size_t PAGE = 256;
constexpr std::size_t AHEAD = 64;
constexpr std::size_t SEARCHED_ALONE = 2; // elements of a page loaded one by one before the others are loaded together

bool IsAbsent(const DbValueT& value)
{
    return value.index() == 0;
}

// Asks the tester while statements run; null: none
class AbortC {
public:
    AbortC(ConnectionC& connection, DbAbortTesterI* tester) : m_oConnection(connection) { connection.SetAbort(tester); }
    ~AbortC() { m_oConnection.SetAbort(nullptr); }
    AbortC(const AbortC&) = delete;
    AbortC& operator=(const AbortC&) = delete;

private:
    ConnectionC& m_oConnection;
};
} // namespace

void DbConditionT::Add(const DbConditionT& other, const char* conjunction)
{
    if (!other.sql.empty()) {
        sql = sql.empty() ? "(" + other.sql + ")" : "(" + sql + conjunction + "(" + other.sql + "))";
        values.insert(values.end(), other.values.begin(), other.values.end());
    }
    if (!other.distance.empty()) {
        distance = other.distance;
        distanceValues = other.distanceValues;
    }
}

struct IteratorImplC::KeyT {
    std::vector<DbValueT> values;
    std::uint32_t id = 0;
    std::size_t place = 0; // in a list
};

struct IteratorImplC::PageT {
    std::vector<KeyT> keys;
    std::vector<std::uint32_t> ids;
};

struct IteratorImplC::QueryT : SelectionT {
    std::shared_ptr<const LinkC> link;

    // Whoever asks for a list of ids holds them anyway: all that it selects is found at once, not a part for each page.
    std::vector<unsigned long> list;

    QueryT(std::shared_ptr<const LinkC> file, DbKindT records, DbConditionT filter, long order, long criterion)
        : SelectionT(records, std::move(filter), order, criterion), link(std::move(file))
    {}

    bool IsList() const { return condition.sql.find("json_each") != std::string::npos; }

    // In the order of sorting
    std::vector<unsigned long> GetIds(DbAbortTesterI* abort = nullptr) const
    {
        std::vector<DbValueT> values;
        const std::string sql = GetSql("t.id", values) + GetOrder(descending);
        std::vector<unsigned long> ids;
        ReaderC reader(link);
        const AbortC abortable(reader.GetConnection(), abort);
        StatementC statement(reader.GetConnection(), sql);
        statement.Bind(values);
        while (statement.Step())
            ids.push_back(static_cast<unsigned long>(statement.GetInteger(0)));
        if (reader.GetConnection().WasAborted())
            ids.clear();
        return ids;
    }

    std::string GetWhat() const
    {
        std::string what = "t.id";
        for (const SortKeyT& key : keys)
            what += ", " + key.GetSql();
        return what;
    }

    // Records after the key in the order of sorting. On the way down those with an absent first key come last: the
    // range of one that is there leaves them out.
    std::string GetAfter(const KeyT& from, bool down, bool including, std::vector<DbValueT>& values) const
    {
        const std::string comparison = std::string(down ? "<" : ">") + (including ? "=" : "");
        if (std::ranges::any_of(from.values, IsAbsent))
            return GetAfterAbsent(from, 0, down, comparison, values);
        std::string columns;
        std::string places;
        for (std::size_t i = 0; i < keys.size(); ++i) {
            columns += keys[i].GetSql() + ", ";
            places += "?, ";
            values.push_back(from.values[i]);
        }
        values.emplace_back(static_cast<long long>(from.id));
        return "(" + columns + "t.id) " + comparison + " (" + places + "?)";
    }

    // The same where keys may be absent; these come first.
    std::string GetAfterAbsent(const KeyT& from, std::size_t index, bool down, const std::string& comparison,
                               std::vector<DbValueT>& values) const
    {
        if (index == keys.size()) {
            values.emplace_back(static_cast<long long>(from.id));
            return "t.id " + comparison + " ?";
        }
        const std::string key = keys[index].GetSql();
        const DbValueT& value = from.values[index];
        std::string sql = "(";
        if (IsAbsent(value)) {
            sql += down ? "0" : key + " IS NOT NULL";
        } else {
            sql += down ? key + " < ? OR " + key + " IS NULL" : key + " > ?";
            values.push_back(value);
        }
        values.push_back(value);
        sql += " OR (" + key + " IS ? AND ";
        return sql + GetAfterAbsent(from, index + 1, down, comparison, values) + "))";
    }

    std::vector<KeyT> ReadRows(bool down, const std::string& after, const std::vector<DbValueT>& more,
                               DbAbortTesterI* abort) const
    {
        std::vector<DbValueT> values;
        const std::string sql =
            GetSql(GetWhat(), values, true) + after + GetOrder(down) + " LIMIT " + std::to_string(PAGE);
        values.insert(values.end(), more.begin(), more.end());

        std::vector<KeyT> rows;
        ReaderC reader(link);
        const AbortC abortable(reader.GetConnection(), abort);
        StatementC statement(reader.GetConnection(), sql);
        statement.Bind(values);
        while (statement.Step()) {
            KeyT& row = rows.emplace_back();
            row.id = static_cast<std::uint32_t>(statement.GetInteger(0));
            for (std::size_t i = 0; i < keys.size(); ++i)
                row.values.push_back(statement.GetValue(static_cast<int>(i) + 1));
        }
        if (reader.GetConnection().WasAborted())
            rows.clear();
        return rows;
    }

    // A page in the order of sorting; none when the tester has aborted
    std::vector<KeyT> ReadPage(bool forward, StartT start, const KeyT* from, DbAbortTesterI* abort) const
    {
        const bool down = descending == forward;
        std::vector<DbValueT> values;
        const std::string after =
            start == ST_First ? std::string() : " AND " + GetAfter(*from, down, start == ST_At, values);
        std::vector<KeyT> rows = ReadRows(down, after, values, abort);
        const bool isRange = start != ST_First && std::ranges::none_of(from->values, IsAbsent);
        if (down && isRange && rows.size() < PAGE && !keys.empty() && keys[0].nullable)
            std::ranges::move(ReadRows(down, " AND " + keys[0].GetSql() + " IS NULL", {}, abort),
                              std::back_inserter(rows));
        if (!forward)
            std::reverse(rows.begin(), rows.end());
        return rows;
    }

    std::vector<KeyT> TakeFromList(bool forward, StartT start, const KeyT* from) const
    {
        std::size_t begin = 0, end = list.size();
        if (start != ST_First)
            (forward ? begin : end) = from->place + (forward == (start == ST_After));
        forward ? end = std::min(end, begin + PAGE) : begin = end > PAGE ? end - PAGE : 0;
        std::vector<KeyT> rows;
        for (std::size_t place = begin; place < end; ++place)
            rows.push_back({{}, static_cast<std::uint32_t>(list[place]), place});
        return rows;
    }
};

void IteratorImplC::Read(bool forward, StartT start, const KeyT* key, DbAbortTesterI* abort)
{
    const auto page = std::make_shared<PageT>();
    page->keys = m_poQuery->IsList() ? m_poQuery->TakeFromList(forward, start, key)
                                     : m_poQuery->ReadPage(forward, start, key, abort);
    for (const KeyT& row : page->keys)
        page->ids.push_back(row.id);

    // At the end the old page stays, so that the iterator can turn round.
    const auto count = static_cast<std::ptrdiff_t>(page->keys.size());
    if (count == 0 && start == ST_After) {
        m_iIndex = forward ? static_cast<std::ptrdiff_t>(m_poPage->keys.size()) : -1;
        return;
    }
    m_poPage = page;
    m_iIndex = forward ? 0 : count - 1;
    m_uiLoadedTo = 0;
}

void IteratorImplC::Reset(bool toEnd)
{
    if (m_poQuery)
        Read(!toEnd, ST_First, nullptr);
}

bool IteratorImplC::Not_done() const
{
    return m_poPage && m_iIndex >= 0 && m_iIndex < static_cast<std::ptrdiff_t>(m_poPage->keys.size());
}

void IteratorImplC::Advance()
{
    if (!m_poPage || m_poPage->keys.empty() || m_iIndex >= static_cast<std::ptrdiff_t>(m_poPage->keys.size()))
        return;
    if (++m_iIndex == static_cast<std::ptrdiff_t>(m_poPage->keys.size())) {
        const std::shared_ptr<const PageT> page = m_poPage;
        Read(true, ST_After, &page->keys.back());
    }
}

void IteratorImplC::StepBack()
{
    if (!m_poPage || m_poPage->keys.empty() || m_iIndex < 0)
        return;
    if (--m_iIndex < 0) {
        const std::shared_ptr<const PageT> page = m_poPage;
        Read(false, ST_After, &page->keys.front());
    }
}

DbRefAnyC IteratorImplC::GetCurrent() const
{
    if (!Not_done())
        return {};
    const auto index = static_cast<std::size_t>(m_iIndex);
    const std::uint32_t id = m_poPage->ids[index];
    DbRefAnyC record(m_poQuery->link, m_poQuery->kind, id);
    SessionC& session = SessionC::Get();
    if (!session.IsActive())
        return record.IsInDB() ? record : DbRefAnyC();
    WorkC& work = session.Join(m_poQuery->link);
    if (index >= SEARCHED_ALONE && index >= m_uiLoadedTo) {
        const std::span<const std::uint32_t> ids = std::span(m_poPage->ids).subspan(index);
        work.LoadAhead(m_poQuery->link, m_poQuery->kind, ids.first(std::min(ids.size(), AHEAD)));
        m_uiLoadedTo = index + AHEAD;
    }
    return work.Find(m_poQuery->link, m_poQuery->kind, id) ? record : DbRefAnyC();
}

ExtentImplC::ExtentImplC(const DbDatabaseC* database, DbKindT kind) : m_eKind(kind)
{
    if (!database)
        throw DbErrorC(DbErrorC::EK_InvalidArgument, "There is no job to read from.");
    m_poLink = database->GetLink();
}

ExtentImplC::ExtentImplC(const DbObjectC& parent, const char* column, DbKindT kind)
    : m_poLink(parent.m_poLink),
      m_eKind(kind),
      m_oParent{std::string("t.") + column + "=?", {static_cast<long long>(parent.m_uiId)}, {}, {}}
{}

bool ExtentImplC::IsEmpty() const
{
    return !Exists({});
}

unsigned long ExtentImplC::GetCount() const
{
    ReaderC reader(m_poLink);
    std::vector<DbValueT> values;
    const IteratorImplC::QueryT query(m_poLink, m_eKind, m_oParent, 0, 0);
    StatementC statement(reader.GetConnection(), query.GetSql("count(*)", values));
    return statement.Bind(values).Step() ? static_cast<unsigned long>(statement.GetInteger(0)) : 0;
}

DbRefAnyC ExtentImplC::CreateRef(unsigned long id) const
{
    if (id == 0 || id > 0x7FFFFFFF)
        return {};
    const DbRefAnyC record(m_poLink, m_eKind, static_cast<std::uint32_t>(id));
    return record.IsInDB() ? record : DbRefAnyC();
}

void ExtentImplC::Setup(const DbConditionT* filter, long order, long criterion, IteratorImplC& it,
                        DbAbortTesterI* abort) const
{
    DbConditionT condition = m_oParent;
    if (filter)
        condition.Add(*filter, " AND ");
    const auto query =
        std::make_shared<IteratorImplC::QueryT>(m_poLink, m_eKind, std::move(condition), order, criterion);
    if (query->IsList())
        query->list = query->GetIds(abort);
    IteratorImplC fresh;
    fresh.m_poQuery = query;
    fresh.Read(true, IteratorImplC::ST_First, nullptr, abort);
    it = fresh;
}

std::vector<unsigned long> ExtentImplC::GetIds(const DbConditionT& filter, long order, long criterion) const
{
    DbConditionT condition = m_oParent;
    condition.Add(filter, " AND ");
    return IteratorImplC::QueryT(m_poLink, m_eKind, std::move(condition), order, criterion).GetIds();
}

bool ExtentImplC::Exists(const DbConditionT& filter) const
{
    DbConditionT condition = m_oParent;
    condition.Add(filter, " AND ");
    const IteratorImplC::QueryT query(m_poLink, m_eKind, std::move(condition), 0, 0);
    std::vector<DbValueT> values;
    ReaderC reader(m_poLink);
    StatementC statement(reader.GetConnection(), query.GetSql("1", values) + " LIMIT 1");
    return statement.Bind(values).Step();
}

bool ExtentImplC::FindFirst(IteratorImplC& it, const DbObjectC& pattern, long order, long criterion, long compare) const
{
    it = IteratorImplC();
    IteratorImplC found;
    const auto query = std::make_shared<IteratorImplC::QueryT>(m_poLink, m_eKind, m_oParent, order, criterion);
    const SortT* sort = GetKind(m_eKind).FindSort(criterion);
    std::string columns;
    std::string places;
    std::string equal;
    std::vector<DbValueT> wanted;
    for (std::size_t i = 0; i < query->keys.size() && i < sort->searched; ++i) {
        const char* separator = i == 0 ? "" : ", ";
        columns += separator + query->keys[i].GetSql();
        places += std::string(separator) + "?";
        equal += " AND " + query->keys[i].GetSql() + " IS ?";
        // Searching only reads the pattern.
        wanted.push_back(
            DbRowC(DbRowC::RM_Search, const_cast<DbObjectC&>(pattern), nullptr, query->keys[i].column).GetFound());
    }
    if (wanted.empty()) {
        columns = "t.id";
        places = "?";
        equal = " AND t.id IS ?";
        wanted.emplace_back(static_cast<long long>(pattern.m_uiId));
    }
    static constexpr const char* OPERATORS[] = {nullptr, nullptr, " > ", " >= ", " < ", " <= "};
    if (compare < CT_Equal || compare > CT_LessEqual)
        throw DbErrorC(DbErrorC::EK_InvalidArgument, "A search with an unknown comparison.");

    std::vector<DbValueT> values;
    std::string sql = query->GetSql(query->GetWhat(), values);
    sql += compare == CT_Equal ? equal : " AND (" + columns + ")" + OPERATORS[compare] + "(" + places + ")";
    values.insert(values.end(), wanted.begin(), wanted.end());
    IteratorImplC::KeyT first;
    {
        ReaderC reader(m_poLink);
        StatementC statement(reader.GetConnection(), sql + query->GetOrder(query->descending) + " LIMIT 1");
        if (!statement.Bind(values).Step())
            return false;
        first.id = static_cast<std::uint32_t>(statement.GetInteger(0));
        for (std::size_t i = 0; i < query->keys.size(); ++i)
            first.values.push_back(statement.GetValue(static_cast<int>(i) + 1));
    }
    found.m_poQuery = query;
    found.Read(true, IteratorImplC::ST_At, &first);
    it = found;
    return it.Not_done();
}
} // namespace ODM
