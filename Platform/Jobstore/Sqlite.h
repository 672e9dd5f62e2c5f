#pragma once

#include "Jobstore/DbError.h"
#include "Jobstore/DbObject.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace ODM {
class ConnectionC;

// Behind the id that ends a range of ids: before or after all that differ from it only in case and leading zeros. No
// text has these bytes.
inline constexpr char BEFORE_SAME_IDS = '\xFE';
inline constexpr char AFTER_SAME_IDS = '\xFF';

// A prepared statement in use. Its destructor makes it ready for the next use.
class StatementC {
public:
    StatementC(ConnectionC& connection, std::string_view sql);
    ~StatementC();
    StatementC(const StatementC&) = delete;
    StatementC& operator=(const StatementC&) = delete;

    // To the next parameter
    StatementC& Bind(const DbValueT& value);
    StatementC& Bind(const std::vector<DbValueT>& values);

    // To the parameter of this number, from 1. Texts are UTF-8; NaN becomes NULL.
    void SetInteger(int index, long long value);
    void SetReal(int index, double value);
    void SetText(int index, std::string_view value);
    void SetBlob(int index, std::string_view value);
    void SetNull(int index);

    bool Step(); // true: on a row
    void Run() { Step(); }

    // Columns from 0. What a text or blob answers is good until the next step.
    bool IsNull(int column) const;
    long long GetInteger(int column) const;
    double GetReal(int column) const; // NULL: NaN
    std::string_view GetText(int column) const;
    std::string_view GetBlob(int column) const;
    DbValueT GetValue(int column) const;

private:
    ConnectionC& m_oConnection;
    sqlite3_stmt*& m_poPlace; // where it waits for the next use
    sqlite3_stmt* m_poStatement;
    int m_lNext = 1;
};

// A connection to one file with its prepared statements; used by one thread at a time.
class ConnectionC {
public:
    enum ModeT { CM_Create, CM_Write, CM_Immutable };
    ConnectionC(const std::string& path, std::string name, ModeT mode);
    ~ConnectionC();
    ConnectionC(const ConnectionC&) = delete;
    ConnectionC& operator=(const ConnectionC&) = delete;

    void Execute(const char* sql); // one or more statements without parameters
    long long GetNumber(std::string_view sql);

    bool IsInTransaction() const;
    void SetDurable(bool durable);  // whether a commit reaches the disk before it returns
    void SetPatient(bool waits);    // whether it waits for other users of the file; it does from the beginning
    void LeaveLogOnClose();         // the file stays as it is
    bool SyncFile();                // waits until the file, without its log, is on the disk
    void SetAbort(DbAbortTesterI*); // asked while statements run; null: none
    bool WasAborted() const { return m_bAborted; }

    // The rows that are changed or deleted while it is set, also those that follow from a deletion
    using RowHandlerT = std::function<void(bool deleted, std::string_view table, std::uint32_t id)>;
    void SetRowHandler(const RowHandlerT* handler);

    // The first failure of the storage since the last call of ForgetFailure, whichever statement met it; null: none
    const DbErrorC* GetFailure() const { return m_oFailure ? &*m_oFailure : nullptr; }
    void ForgetFailure() { m_oFailure.reset(); }
    void SetDamageHandler(std::function<void()> handler) { m_fnDamaged = std::move(handler); }

    [[noreturn]] void Throw(int result);

private:
    friend class StatementC;
    void Check(int result);
    sqlite3_stmt*& GetPlace(std::string_view sql);

    std::string m_strName;
    sqlite3* m_poDatabase = nullptr;
    struct HashT {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    std::unordered_map<std::string, sqlite3_stmt*, HashT, std::equal_to<>> m_aoStatements;
    DbAbortTesterI* m_poAbort = nullptr;
    bool m_bAborted = false;
    bool m_bDurable = true;
    std::optional<DbErrorC> m_oFailure;
    std::function<void()> m_fnDamaged;
};
} // namespace ODM
