#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/File.h"

#include <unordered_map>

namespace ODM {
class DbTransactionC;
class SessionC;
struct KindT;

// One file inside the transactions of one thread: the connection and the records that were touched
class WorkC {
public:
    WorkC(SessionC& session, std::shared_ptr<FileC> file, bool durable);
    ~WorkC();
    const FileC* GetFile() const { return m_poFile.get(); }
    std::shared_ptr<FileC> ShareFile() const { return m_poFile; }

    // To be called before each use
    void StartReading();
    void StartWriting();
    ConnectionC& GetConnection() { return *m_poConnection; }

    DbObjectC* Find(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::uint32_t id); // null: no such record
    bool Exists(DbKindT kind, std::uint32_t id);

    // Loads those of the records that are not in memory yet.
    void LoadAhead(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::span<const std::uint32_t> ids);

    DbObjectC* Insert(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::unique_ptr<DbObjectC> record);
    void Delete(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::uint32_t id);
    void BeginChange(DbObjectC& record);
    void Flush(); // writes the changed records
    std::uint64_t GetGrowth(); // of the file, when what is flushed is in it

    // Nested transactions
    void OpenSavepoints();
    void CommitSavepoint(std::size_t level);
    void AbortSavepoint(std::size_t level) noexcept;

    // The outermost writing one
    bool HasChanges() const { return !m_aoLog.empty(); }
    unsigned long GetFirstChange() const { return m_ulFirstChange; }
    void Commit();
    void Abort(bool keepRecords) noexcept;

    // What the last commit has changed
    std::vector<std::pair<unsigned short, unsigned long>> TakeEvents();

private:
    enum StateT { WS_Idle, WS_Reading, WS_Writing };
    struct TouchedT {
        DbKindT kind;
        std::uint32_t id;
    };
    struct SavepointT {
        std::size_t level;
        std::size_t log; // entries before it
    };
    template <class F>
    void Guard(F action);
    void CheckSound();
    void CheckWritable(const LinkC& link);
    void Relink(DbObjectC& record, const std::shared_ptr<const LinkC>& link);
    void Begin(const char* sql);
    void ReloadAll();
    void Reload(DbKindT kind, std::uint32_t id);
    void ReloadFrom(std::size_t log) noexcept;
    DbObjectC* Load(const std::shared_ptr<const LinkC>& link, DbKindT kind, StatementC& statement);
    void Write(DbObjectC& record);
    void Log(DbKindT kind, std::uint32_t id);

    SessionC& m_oSession;
    const std::shared_ptr<FileC> m_poFile;
    const bool m_bDurable;
    std::unique_ptr<ConnectionC> m_poConnection;
    StateT m_eState = WS_Idle;
    long long m_llVersion = -1; // of the data that the records were read from
    bool m_bSync = false;       // a commit must reach the disk though the connection does not wait for it
    std::uint32_t m_uiNextId = 0;
    std::uint32_t m_uiStoredNextId = 0;
    unsigned long m_ulFirstChange = 0;
    std::unique_ptr<DbErrorC> m_poFailure; // after SQLite has rolled back by itself
    std::unordered_map<std::uint32_t, std::unique_ptr<DbObjectC>> m_aoRecords;
    std::vector<DbObjectC*> m_apoChanged;
    std::vector<TouchedT> m_aoLog; // since the beginning of the outermost writing transaction
    std::vector<SavepointT> m_aoSavepoints;
    std::vector<std::pair<unsigned short, unsigned long>> m_aoEvents;
};

// The transactions of one thread
class SessionC {
public:
    static SessionC& Get();
    ~SessionC();

    bool IsActive() const { return !m_aoLevels.empty(); }
    DbTransactionC* GetInnermost() const { return m_aoLevels.empty() ? nullptr : m_aoLevels.back().owner; }
    bool IsReadOnly() const { return m_aoLevels.back().readOnly; }
    std::vector<std::size_t> GetNestedWriters() const; // levels with a savepoint
    unsigned long CountChange() { return ++m_ulChanges; }

    // The file of a record or database. Closed: EK_DatabaseClosed; without a transaction: EK_NoTransaction.
    WorkC& Join(const std::shared_ptr<const LinkC>& link);
    WorkC* Find(const FileC* file) const;

    void Begin(DbTransactionC* owner, bool update, bool readOnly);
    void Checkpoint();
    std::uint64_t GetGrowth() const; // of all files
    void Commit(DbTransactionC* owner);
    void Abort(DbTransactionC* owner) noexcept;

private:
    struct LevelT {
        DbTransactionC* owner;
        bool update;
        bool readOnly;
        bool innerCommitted;
    };
    static constexpr std::size_t NONE = std::size_t(-1);
    std::size_t GetRoot() const; // the outermost writing transaction
    void AbortInner(DbTransactionC* owner) noexcept;
    void AbortTop() noexcept;
    void Pop() noexcept;
    void CommitRoot();

    std::vector<LevelT> m_aoLevels;
    std::vector<std::unique_ptr<WorkC>> m_apoWorks;
    unsigned long m_ulChanges = 0;
};

// A connection for a query: the one of the running transaction, with all changes written, or one for the moment
class ReaderC {
public:
    explicit ReaderC(const std::shared_ptr<const LinkC>& link);
    ~ReaderC();
    ConnectionC& GetConnection() { return *m_poConnection; }

private:
    std::shared_ptr<FileC> m_poFile;
    std::unique_ptr<ConnectionC> m_poOwn;
    ConnectionC* m_poConnection;
};
} // namespace ODM
