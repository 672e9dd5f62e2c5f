#include "Jobstore/Sqlite.h"

#include "Toolbox/Ids.h"
#include "Toolbox/Text.h"

#include <cerrno>
#include <limits>
#include <new>
#include <sqlite3.h>

namespace ODM {
namespace {
constexpr int BUSY_TIMEOUT = 5000; // ms

struct ErrorTextT {
    DbErrorC::KindT kind;
    const char* text;
};

ErrorTextT FromSystem(int error, ErrorTextT other)
{
    switch (error) {
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
        return {DbErrorC::EK_StorageFull, "the storage device is full"};
    case EACCES:
    case EPERM:
    case EROFS:
        return {DbErrorC::EK_WriteProtected, "the storage device is write-protected"};
    default:
        return other;
    }
}

ErrorTextT FromSqlite(int result, int systemError)
{
    switch (result & 0xFF) {
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
        return {DbErrorC::EK_Locked, "in use by another task"};
    case SQLITE_FULL:
        return {DbErrorC::EK_StorageFull, "the storage device is full"};
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
        return {DbErrorC::EK_Damaged, "damaged"};
    case SQLITE_READONLY:
        return {DbErrorC::EK_WriteProtected, "write-protected"};
    case SQLITE_CANTOPEN:
        return FromSystem(systemError, {DbErrorC::EK_NotFound, "cannot be opened"});
    case SQLITE_CONSTRAINT:
        return result == SQLITE_CONSTRAINT_FOREIGNKEY
                   ? ErrorTextT{DbErrorC::EK_RecordDeleted, "a record refers to a deleted one"}
                   : ErrorTextT{DbErrorC::EK_Duplicate, "a record with this key exists"};
    default:
        return FromSystem(systemError, {DbErrorC::EK_Io, "reading or writing failed"});
    }
}

std::string ToUri(const std::string& path)
{
    std::string uri = "file:";
    for (const char c : path)
        uri += c == '%' ? "%25" : c == '?' ? "%3f" : c == '#' ? "%23" : std::string(1, c);
    return uri;
}

int OnProgress(void* tester)
{
    return static_cast<DbAbortTesterI*>(tester)->IsAborted();
}

// The end of a range (Sqlite.h): -1 or 1; 0: an id
int TakeEnd(std::string_view& text)
{
    const char last = text.empty() ? '\0' : text.back();
    if (last != BEFORE_SAME_IDS && last != AFTER_SAME_IDS)
        return 0;
    text.remove_suffix(1);
    return last == BEFORE_SAME_IDS ? -1 : 1;
}

// Of equal ids the one with the smaller bytes goes first.
int CompareIds(void*, int sizeA, const void* a, int sizeB, const void* b)
{
    std::string_view first(static_cast<const char*>(a), static_cast<std::size_t>(sizeA));
    std::string_view second(static_cast<const char*>(b), static_cast<std::size_t>(sizeB));
    const int endA = TakeEnd(first), endB = TakeEnd(second);
    const int order = UTL::CompareIds(first, second);
    return order != 0 ? order : endA != endB ? endA - endB : first.compare(second);
}

// FOLDED(text): SQLite's own LIKE takes only the letters of ASCII for equal in both cases.
void Fold(sqlite3_context* context, int, sqlite3_value** values)
{
    const auto* const text = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
    const std::string folded = text ? UTL::ToUtf8(UTL::ToLower(UTL::FromUtf8(text))) : std::string();
    sqlite3_result_text(context, folded.data(), static_cast<int>(folded.size()), SQLITE_TRANSIENT);
}

void OnRow(void* handler, int operation, const char*, const char* table, sqlite3_int64 id)
{
    (*static_cast<const ConnectionC::RowHandlerT*>(handler))(operation == SQLITE_DELETE, table,
                                                             static_cast<std::uint32_t>(id));
}
} // namespace

StatementC::StatementC(ConnectionC& connection, std::string_view sql)
    : m_oConnection(connection), m_poPlace(connection.GetPlace(sql)), m_poStatement(std::exchange(m_poPlace, nullptr))
{
    if (!m_poStatement)
        connection.Check(sqlite3_prepare_v3(connection.m_poDatabase, sql.data(), static_cast<int>(sql.size()),
                                            SQLITE_PREPARE_PERSISTENT, &m_poStatement, nullptr));
}

StatementC::~StatementC()
{
    sqlite3_reset(m_poStatement);
    sqlite3_clear_bindings(m_poStatement);
    sqlite3_finalize(std::exchange(m_poPlace, m_poStatement));
}

StatementC& StatementC::Bind(const DbValueT& value)
{
    const int index = m_lNext++;
    if (const auto* integer = std::get_if<long long>(&value))
        SetInteger(index, *integer);
    else if (const auto* real = std::get_if<double>(&value))
        SetReal(index, *real);
    else if (const auto* text = std::get_if<std::string>(&value))
        SetText(index, *text);
    else
        SetNull(index);
    return *this;
}

StatementC& StatementC::Bind(const std::vector<DbValueT>& values)
{
    for (const DbValueT& value : values)
        Bind(value);
    return *this;
}

void StatementC::SetInteger(int index, long long value)
{
    m_oConnection.Check(sqlite3_bind_int64(m_poStatement, index, value));
}

void StatementC::SetReal(int index, double value)
{
    m_oConnection.Check(sqlite3_bind_double(m_poStatement, index, value));
}

void StatementC::SetText(int index, std::string_view value)
{
    m_oConnection.Check(sqlite3_bind_text64(m_poStatement, index, value.data() ? value.data() : "", value.size(),
                                            SQLITE_TRANSIENT, SQLITE_UTF8));
}

void StatementC::SetBlob(int index, std::string_view value)
{
    m_oConnection.Check(
        sqlite3_bind_blob64(m_poStatement, index, value.data() ? value.data() : "", value.size(), SQLITE_TRANSIENT));
}

void StatementC::SetNull(int index)
{
    m_oConnection.Check(sqlite3_bind_null(m_poStatement, index));
}

bool StatementC::Step()
{
    const int result = sqlite3_step(m_poStatement);
    if (result == SQLITE_ROW)
        return true;
    if (result == SQLITE_INTERRUPT && m_oConnection.m_poAbort)
        m_oConnection.m_bAborted = true;
    else if (result != SQLITE_DONE)
        m_oConnection.Throw(result);
    return false;
}

bool StatementC::IsNull(int column) const
{
    return sqlite3_column_type(m_poStatement, column) == SQLITE_NULL;
}

long long StatementC::GetInteger(int column) const
{
    return sqlite3_column_int64(m_poStatement, column);
}

double StatementC::GetReal(int column) const
{
    return IsNull(column) ? std::numeric_limits<double>::quiet_NaN() : sqlite3_column_double(m_poStatement, column);
}

std::string_view StatementC::GetText(int column) const
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_poStatement, column));
    return text ? std::string_view(text, static_cast<std::size_t>(sqlite3_column_bytes(m_poStatement, column)))
                : std::string_view();
}

std::string_view StatementC::GetBlob(int column) const
{
    const auto* data = static_cast<const char*>(sqlite3_column_blob(m_poStatement, column));
    return data ? std::string_view(data, static_cast<std::size_t>(sqlite3_column_bytes(m_poStatement, column)))
                : std::string_view();
}

DbValueT StatementC::GetValue(int column) const
{
    switch (sqlite3_column_type(m_poStatement, column)) {
    case SQLITE_INTEGER:
        return GetInteger(column);
    case SQLITE_FLOAT:
        return GetReal(column);
    case SQLITE_TEXT:
        return std::string(GetText(column));
    default:
        return {};
    }
}

ConnectionC::ConnectionC(const std::string& path, std::string name, ModeT mode) : m_strName(std::move(name))
{
    const int access = mode == CM_Immutable ? SQLITE_OPEN_READONLY
                       : mode == CM_Create  ? SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE
                                            : SQLITE_OPEN_READWRITE;
    const std::string uri = ToUri(path) + (mode == CM_Immutable ? "?immutable=1" : "");
    const int result =
        sqlite3_open_v2(uri.c_str(), &m_poDatabase, access | SQLITE_OPEN_URI | SQLITE_OPEN_NOMUTEX, nullptr);
    try {
        Check(result);
        sqlite3_extended_result_codes(m_poDatabase, 1);
        sqlite3_busy_timeout(m_poDatabase, BUSY_TIMEOUT);
        Check(sqlite3_create_collation(m_poDatabase, "IDS", SQLITE_UTF8, nullptr, CompareIds));
        Check(sqlite3_create_function(m_poDatabase, "FOLDED", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, Fold,
                                      nullptr, nullptr));
        Execute("PRAGMA foreign_keys=ON; PRAGMA synchronous=FULL; PRAGMA cache_size=-32000");
    } catch (...) {
        sqlite3_close_v2(m_poDatabase);
        throw;
    }
}

ConnectionC::~ConnectionC()
{
    for (const auto& [sql, statement] : m_aoStatements)
        sqlite3_finalize(statement);
    sqlite3_close_v2(m_poDatabase);
}

sqlite3_stmt*& ConnectionC::GetPlace(std::string_view sql)
{
    const auto found = m_aoStatements.find(sql);
    return found != m_aoStatements.end() ? found->second : m_aoStatements.emplace(sql, nullptr).first->second;
}

void ConnectionC::Execute(const char* sql)
{
    Check(sqlite3_exec(m_poDatabase, sql, nullptr, nullptr, nullptr));
}

long long ConnectionC::GetNumber(std::string_view sql)
{
    StatementC statement(*this, sql);
    return statement.Step() ? statement.GetInteger(0) : 0;
}

bool ConnectionC::IsInTransaction() const
{
    return !sqlite3_get_autocommit(m_poDatabase);
}

void ConnectionC::SetDurable(bool durable)
{
    if (durable != m_bDurable)
        Execute(durable ? "PRAGMA synchronous=FULL" : "PRAGMA synchronous=NORMAL");
    m_bDurable = durable;
}

void ConnectionC::SetPatient(bool waits)
{
    sqlite3_busy_timeout(m_poDatabase, waits ? BUSY_TIMEOUT : 0);
}

void ConnectionC::LeaveLogOnClose()
{
    sqlite3_db_config(m_poDatabase, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
}

// Through SQLite: closing another handle of the file would take its locks away.
bool ConnectionC::SyncFile()
{
    sqlite3_file* file = nullptr;
    return sqlite3_file_control(m_poDatabase, "main", SQLITE_FCNTL_FILE_POINTER, &file) == SQLITE_OK && file &&
           file->pMethods && file->pMethods->xSync(file, SQLITE_SYNC_NORMAL) == SQLITE_OK;
}

void ConnectionC::SetAbort(DbAbortTesterI* tester)
{
    m_poAbort = tester;
    m_bAborted = false;
    sqlite3_progress_handler(m_poDatabase, tester ? 20000 : 0, tester ? OnProgress : nullptr, tester);
}

void ConnectionC::SetRowHandler(const RowHandlerT* handler)
{
    sqlite3_update_hook(m_poDatabase, handler ? OnRow : nullptr, const_cast<RowHandlerT*>(handler));
}

void ConnectionC::Check(int result)
{
    if (result != SQLITE_OK)
        Throw(result);
}

void ConnectionC::Throw(int result)
{
    if (result == SQLITE_NOMEM)
        throw std::bad_alloc();
    const ErrorTextT error = FromSqlite(result, m_poDatabase ? sqlite3_system_errno(m_poDatabase) : 0);
    const char* detail = m_poDatabase ? sqlite3_errmsg(m_poDatabase) : sqlite3_errstr(result);
    const DbErrorC thrown(error.kind, "Job '" + m_strName + "': " + error.text + " (" + detail + ").");
    if (error.kind == DbErrorC::EK_Damaged && m_fnDamaged)
        m_fnDamaged();
    if (error.kind >= DbErrorC::EK_NotFound && error.kind != DbErrorC::EK_Duplicate && !m_oFailure)
        m_oFailure = thrown;
    throw thrown;
}
} // namespace ODM
