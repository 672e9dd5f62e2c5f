#include "Jobstore/Session.h"

#include "Jobstore/DbTransaction.h"
#include "Jobstore/Kinds.h"
#include "Jobstore/PendingSize.h"
#include "Jobstore/Results.h"
#include "Jobstore/Row.h"
#include "Toolbox/Log.h"

#include <span>

namespace ODM {
namespace {
constexpr std::size_t AHEAD = 64; // records loaded by one statement
constexpr std::uint32_t MAX_ID = 0x7FFFFFFF;

std::string GetSavepoint(const char* command, std::size_t level)
{
    return std::string(command) + " s" + std::to_string(level);
}
} // namespace

WorkC::WorkC(SessionC& session, std::shared_ptr<FileC> file, bool durable)
    : m_oSession(session), m_poFile(std::move(file)), m_bDurable(durable), m_poConnection(m_poFile->Take())
{
    m_poConnection->SetDurable(durable);
}

WorkC::~WorkC()
{
    Abort(false);
    m_aoRecords.clear();
    if (!m_poFailure)
        m_poFile->GiveBack(std::move(m_poConnection));
}

// After a failure of the storage SQLite may have taken back some or all of the transaction: then nothing more may be
// done in it, for that would be half of the caller's work.
void WorkC::CheckSound()
{
    if (const DbErrorC* failure = m_poConnection->GetFailure(); failure && m_eState == WS_Writing && !m_poFailure)
        m_poFailure = std::make_unique<DbErrorC>(*failure);
    if (m_poFailure)
        throw DbErrorC(*m_poFailure);
}

// Runs what reads or writes records.
template <class F>
void WorkC::Guard(F action)
{
    CheckSound();
    try {
        action();
    } catch (const DbErrorC& error) {
        if (error.GetKind() == DbErrorC::EK_Damaged)
            m_poFile->SetDamaged();
        if (m_eState == WS_Writing && (!m_poConnection->IsInTransaction() || error.GetKind() == DbErrorC::EK_Damaged))
            m_poFailure = std::make_unique<DbErrorC>(error);
        throw;
    }
}

void WorkC::Begin(const char* sql)
{
    StatementC(*m_poConnection, sql).Run();
    const long long version = m_poConnection->GetNumber("PRAGMA data_version");
    if (version != std::exchange(m_llVersion, version))
        ReloadAll();
}

void WorkC::StartReading()
{
    CheckSound();
    if (m_eState != WS_Idle)
        return;
    Begin("BEGIN");
    m_eState = WS_Reading;
}

void WorkC::StartWriting()
{
    CheckSound();
    if (m_eState == WS_Writing)
        return;
    m_poFile->AwaitCheck();
    if (m_poFile->IsDamaged())
        throw DbErrorC(DbErrorC::EK_Damaged, "Job '" + m_poFile->GetName() + "' is damaged and must be opened anew.");
    if (!m_poFile->IsWritable())
        throw DbErrorC(DbErrorC::EK_WriteProtected, "Job '" + m_poFile->GetName() + "' is write-protected.");
    if (std::exchange(m_eState, WS_Idle) == WS_Reading)
        StatementC(*m_poConnection, "COMMIT").Run();
    m_poConnection->ForgetFailure();
    Begin("BEGIN IMMEDIATE");
    m_eState = WS_Writing;
    m_uiStoredNextId = static_cast<std::uint32_t>(m_poConnection->GetNumber("SELECT next_id FROM job"));
    m_uiNextId = m_poFile->StartIds(m_uiStoredNextId);
    OpenSavepoints();
}

void WorkC::OpenSavepoints()
{
    if (m_eState != WS_Writing)
        return;
    for (const std::size_t level : m_oSession.GetNestedWriters()) {
        if (!m_aoSavepoints.empty() && m_aoSavepoints.back().level >= level)
            continue;
        Flush();
        Guard([&] { m_poConnection->Execute(GetSavepoint("SAVEPOINT", level).c_str()); });
        m_aoSavepoints.push_back({level, m_aoLog.size()});
    }
}

void WorkC::CommitSavepoint(std::size_t level)
{
    Flush();
    if (m_aoSavepoints.empty() || m_aoSavepoints.back().level != level)
        return;
    Guard([&] { m_poConnection->Execute(GetSavepoint("RELEASE", level).c_str()); });
    m_aoSavepoints.pop_back();
}

void WorkC::AbortSavepoint(std::size_t level) noexcept
{
    if (m_aoSavepoints.empty() || m_aoSavepoints.back().level != level)
        return;
    const std::size_t log = m_aoSavepoints.back().log;
    m_aoSavepoints.pop_back();
    try {
        Guard([&] {
            m_poConnection->Execute(GetSavepoint("ROLLBACK TO", level).c_str());
            m_poConnection->Execute(GetSavepoint("RELEASE", level).c_str());
        });
    } catch (const DbErrorC& error) {
        if (!m_poFailure)
            m_poFailure = std::make_unique<DbErrorC>(error);
    }
    ReloadFrom(log);
}

void WorkC::Commit()
{
    CheckSound();
    if (m_eState != WS_Writing)
        return;
    Flush();
    if (m_aoLog.empty()) {
        StatementC(*m_poConnection, "COMMIT").Run();
        m_eState = WS_Idle;
        return;
    }
    if (m_poFile->IsGone())
        throw DbErrorC(DbErrorC::EK_Removed, "Job '" + m_poFile->GetName() + "': the storage device was removed.");
    Guard([&] {
        if (m_uiNextId != m_uiStoredNextId)
            StatementC(*m_poConnection, "UPDATE job SET next_id=?").Bind(static_cast<long long>(m_uiNextId)).Run();
        StatementC(*m_poConnection, "COMMIT").Run();
    });
    m_eState = WS_Idle;
    const bool mustSync = std::exchange(m_bSync, false);
    if (mustSync)
        m_poFile->Sync();
    if (mustSync || m_bDurable)
        m_poFile->BringIn();
    m_poFile->EndIds(m_uiNextId);
    if (m_poFile->IsGone())
        throw DbErrorC(DbErrorC::EK_Removed, "Job '" + m_poFile->GetName() + "': the storage device was removed.");

    std::map<unsigned short, unsigned long> events;
    for (const TouchedT& touched : m_aoLog) {
        const KindT& kind = GetKind(touched.kind);
        const unsigned long id = kind.part ? 0 : touched.id;
        const auto [place, isNew] = events.emplace(kind.event, id);
        if (!isNew && place->second != id)
            place->second = 0;
    }
    m_aoEvents.assign(events.begin(), events.end());
    m_aoLog.clear();
}

void WorkC::Abort(bool keepRecords) noexcept
{
    m_aoSavepoints.clear();
    try {
        if (m_poConnection->IsInTransaction())
            StatementC(*m_poConnection, "ROLLBACK").Run();
    } catch (const DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
    }
    m_poFile->EndIds(m_uiNextId);
    m_eState = WS_Idle;
    if (!keepRecords)
        return;
    m_poFailure.reset();
    ReloadFrom(0);
}

std::vector<std::pair<unsigned short, unsigned long>> WorkC::TakeEvents()
{
    return std::exchange(m_aoEvents, {});
}

void WorkC::Log(DbKindT kind, std::uint32_t id)
{
    if (m_aoLog.empty())
        m_ulFirstChange = m_oSession.CountChange();
    m_aoLog.push_back({kind, id});
}

// The records have other values now than those in memory.
void WorkC::ReloadAll()
{
    for (const auto& [id, record] : m_aoRecords)
        Reload(record->m_eKind, id);
}

void WorkC::ReloadFrom(std::size_t log) noexcept
{
    for (DbObjectC* record : std::exchange(m_apoChanged, {}))
        record->m_bChanged = false;
    for (std::size_t i = log; i < m_aoLog.size(); ++i) {
        try {
            Reload(m_aoLog[i].kind, m_aoLog[i].id);
        } catch (const std::exception& error) {
            UTL_LOG(UTL::LL_DEBUG, "Record %u could not be read again: %s\n", m_aoLog[i].id, error.what());
        }
    }
    m_aoLog.resize(log);
}

void WorkC::Reload(DbKindT kind, std::uint32_t id)
{
    const auto found = m_aoRecords.find(id);
    if (found == m_aoRecords.end())
        return;
    DbObjectC& record = *found->second;
    StatementC statement(*m_poConnection, GetKind(kind).columns);
    statement.SetInteger(1, id);
    record.m_bDeleted = !statement.Step();
    if (!record.m_bDeleted)
        DbRowC(DbRowC::RM_Read, record, &statement);
    if (record.m_poResults)
        record.m_poResults->Reload(*m_poConnection, record);
    record.ForgetParts();
}

DbObjectC* WorkC::Load(const std::shared_ptr<const LinkC>& link, DbKindT kind, StatementC& statement)
{
    std::unique_ptr<DbObjectC> record = GetKind(kind).create();
    record->m_poWork = this;
    record->m_poLink = link;
    record->m_eKind = kind;
    record->m_uiId = static_cast<std::uint32_t>(statement.GetInteger(0));
    DbRowC(DbRowC::RM_Read, *record, &statement);
    std::unique_ptr<DbObjectC>& place = m_aoRecords[record->m_uiId];
    place = std::move(record);
    return place.get();
}

// All databases on the file share its records. A record that was met first through one that only reads, or is closed
// by now, passes to one that can do more with it.
void WorkC::Relink(DbObjectC& record, const std::shared_ptr<const LinkC>& link)
{
    if (record.m_poLink->PeekFile() && record.m_poLink->GetAccess() >= link->GetAccess())
        return;
    Flush();
    record.m_poLink = link;
    Guard([&] { Reload(record.m_eKind, record.m_uiId); });
}

DbObjectC* WorkC::Find(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::uint32_t id)
{
    if (const auto found = m_aoRecords.find(id); found != m_aoRecords.end()) {
        DbObjectC& known = *found->second;
        if (known.m_bDeleted || known.m_eKind != kind)
            return nullptr;
        Relink(known, link);
        return &known;
    }
    DbObjectC* record = nullptr;
    Guard([&] {
        StatementC statement(*m_poConnection, GetKind(kind).columns);
        statement.SetInteger(1, id);
        if (statement.Step())
            record = Load(link, kind, statement);
    });
    return record;
}

bool WorkC::Exists(DbKindT kind, std::uint32_t id)
{
    if (const auto found = m_aoRecords.find(id); found != m_aoRecords.end())
        return !found->second->m_bDeleted && found->second->m_eKind == kind;
    bool exists = false;
    Guard([&] {
        StatementC statement(*m_poConnection, std::string("SELECT 1 FROM ") + GetKind(kind).table + " WHERE id=?");
        statement.SetInteger(1, id);
        exists = statement.Step();
    });
    return exists;
}

void WorkC::LoadAhead(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::span<const std::uint32_t> ids)
{
    static const std::string places = [] {
        std::string text = "(?";
        for (std::size_t i = 1; i < AHEAD; ++i)
            text += ",?";
        return text + ")";
    }();
    const std::string& columns = GetKind(kind).columns;
    Guard([&] {
        StatementC statement(*m_poConnection, columns.substr(0, columns.rfind('=')) + " IN " + places);
        int index = 0;
        for (const std::uint32_t id : ids.first(std::min(ids.size(), AHEAD)))
            if (!m_aoRecords.contains(id))
                statement.SetInteger(++index, id);
        while (index > 0 && statement.Step())
            Load(link, kind, statement);
    });
}

DbObjectC* WorkC::Insert(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::unique_ptr<DbObjectC> record)
{
    CheckWritable(*link);
    StartWriting();
    if (m_uiNextId > MAX_ID)
        throw DbErrorC(DbErrorC::EK_StorageFull, "Job '" + m_poFile->GetName() + "' has no room for more records.");
    record->m_poLink = link;
    record->m_eKind = kind;
    record->m_poWork = this;
    DbRowC(DbRowC::RM_Localise, *record);
    if (record->m_poResults)
        record->m_poResults->Adopt(*record);
    record->m_uiId = m_uiNextId;
    record->m_bNew = record->m_bChanged = true;
    DbObjectC* stored = record.get();
    m_aoRecords[m_uiNextId] = std::move(record);
    m_apoChanged.push_back(stored);
    Log(kind, m_uiNextId++);
    return stored;
}

void WorkC::CheckWritable(const LinkC& link)
{
    if (m_oSession.IsReadOnly())
        throw DbErrorC(DbErrorC::EK_ReadTransaction,
                       "Job '" + m_poFile->GetName() + "': a change in a transaction that only reads.");
    if (link.GetAccess() != AS_ReadWrite && m_poFile->LacksRoom())
        throw DbErrorC(DbErrorC::EK_StorageFull, "Job '" + m_poFile->GetName() + "': the storage device is full.");
    if (link.GetAccess() != AS_ReadWrite)
        throw DbErrorC(DbErrorC::EK_WriteProtected, "Job '" + m_poFile->GetName() + "' is open for reading only.");
    if (m_aoLog.empty() && (m_poFile->IsGone() || m_poFile->IsLeft() || !link.IsDeviceThere()))
        throw DbErrorC(DbErrorC::EK_Removed, "Job '" + m_poFile->GetName() + "': the storage device is out.");
    m_bSync = m_bSync || (link.IsDurable() && !m_bDurable);
}

void WorkC::BeginChange(DbObjectC& record)
{
    CheckWritable(*record.m_poLink);
    StartWriting();
    if (record.m_bDeleted)
        throw DbErrorC(DbErrorC::EK_RecordDeleted, "Job '" + m_poFile->GetName() + "': the record was deleted.");
    if (record.m_bChanged)
        return;
    m_apoChanged.push_back(&record);
    record.m_bChanged = true;
    Log(record.m_eKind, record.m_uiId);
}

void WorkC::Flush()
{
    if (m_apoChanged.empty())
        return;
    std::size_t written = 0;
    try {
        Guard([&] {
            for (; written < m_apoChanged.size(); ++written)
                Write(*m_apoChanged[written]);
        });
    } catch (...) {
        m_apoChanged.erase(m_apoChanged.begin(), m_apoChanged.begin() + static_cast<std::ptrdiff_t>(written));
        throw;
    }
    m_apoChanged.clear();
}

std::uint64_t WorkC::GetGrowth()
{
    if (m_eState != WS_Writing)
        return 0;
    const auto size = static_cast<std::uint64_t>(m_poConnection->GetNumber("PRAGMA page_count") *
                                                 m_poConnection->GetNumber("PRAGMA page_size"));
    return size - std::min(size, m_poFile->GetSize());
}

void WorkC::Write(DbObjectC& record)
{
    if (!record.m_bDeleted) {
        const KindT& kind = GetKind(record.m_eKind);
        StatementC statement(*m_poConnection, record.m_bNew ? kind.insert : kind.update);
        statement.SetInteger(1, record.m_uiId);
        DbRowC(DbRowC::RM_Write, record, &statement);
        statement.Run();
        record.m_bNew = false;
        record.WriteParts(*m_poConnection);
        if (record.m_poResults)
            record.m_poResults->Write(*m_poConnection, record);
    }
    record.m_bChanged = false;
}

void WorkC::Delete(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::uint32_t id)
{
    if (kind == DK_Job)
        throw DbErrorC(DbErrorC::EK_InvalidArgument,
                       "Job '" + m_poFile->GetName() + "': the job itself is no record to delete.");
    CheckWritable(*link);
    StartWriting();
    Flush();
    // Also what goes along with the record, and what referred to it
    std::vector<TouchedT> touched;
    const ConnectionC::RowHandlerT handler = [&](bool, std::string_view table, std::uint32_t row) {
        if (const DbKindT rowKind = FindKind(table); rowKind != DK_None)
            touched.push_back({rowKind, row});
    };
    Guard([&] {
        m_poConnection->SetRowHandler(&handler);
        try {
            StatementC statement(*m_poConnection, std::string("DELETE FROM ") + GetKind(kind).table + " WHERE id=?");
            statement.SetInteger(1, id);
            statement.Run();
        } catch (...) {
            m_poConnection->SetRowHandler(nullptr);
            throw;
        }
        m_poConnection->SetRowHandler(nullptr);
        for (const TouchedT& row : touched) {
            Log(row.kind, row.id);
            Reload(row.kind, row.id);
        }
    });
}

SessionC& SessionC::Get()
{
    thread_local SessionC session;
    return session;
}

SessionC::~SessionC()
{
    while (IsActive())
        AbortTop();
}

std::size_t SessionC::GetRoot() const
{
    for (std::size_t i = 0; i < m_aoLevels.size(); ++i)
        if (!m_aoLevels[i].readOnly)
            return i;
    return NONE;
}

std::vector<std::size_t> SessionC::GetNestedWriters() const
{
    std::vector<std::size_t> levels;
    for (std::size_t i = GetRoot(); i != NONE && ++i < m_aoLevels.size();)
        if (!m_aoLevels[i].readOnly)
            levels.push_back(i);
    return levels;
}

WorkC* SessionC::Find(const FileC* file) const
{
    for (const auto& work : m_apoWorks)
        if (work->GetFile() == file)
            return work.get();
    return nullptr;
}

WorkC& SessionC::Join(const std::shared_ptr<const LinkC>& link)
{
    if (!link)
        throw DbErrorC(DbErrorC::EK_NullReference, "A null reference was used.");
    const FileC* open = link->PeekFile();
    if (!open)
        throw DbErrorC(DbErrorC::EK_DatabaseClosed, "The job of this record is closed.");
    if (!IsActive())
        throw DbErrorC(DbErrorC::EK_NoTransaction,
                       "Job '" + open->GetName() + "': a record was used without a transaction.");
    WorkC* work = Find(open);
    if (!work)
        work = m_apoWorks.emplace_back(std::make_unique<WorkC>(*this, link->GetFile(), link->IsDurable())).get();
    if (m_aoLevels.back().update && link->GetAccess() == AS_ReadWrite && !open->IsDamaged())
        work->StartWriting();
    else
        work->StartReading();
    return *work;
}

void SessionC::Begin(DbTransactionC* owner, bool update, bool readOnly)
{
    m_aoLevels.push_back({owner, update, readOnly, false});
    if (readOnly || GetRoot() == m_aoLevels.size() - 1)
        return;
    try {
        for (const auto& work : m_apoWorks)
            work->OpenSavepoints();
    } catch (...) {
        AbortTop();
        throw;
    }
}

void SessionC::Checkpoint()
{
    for (const auto& work : m_apoWorks)
        work->Flush();
}

std::uint64_t SessionC::GetGrowth() const
{
    std::uint64_t growth = 0;
    for (const auto& work : m_apoWorks)
        growth += work->GetGrowth();
    return growth;
}

void SessionC::Commit(DbTransactionC* owner)
{
    AbortInner(owner);
    const std::size_t level = m_aoLevels.size() - 1;
    const std::size_t root = GetRoot();
    if (m_aoLevels[level].readOnly)
        return Pop();
    if (level == root)
        return CommitRoot();
    try {
        for (const auto& work : m_apoWorks)
            work->CommitSavepoint(level);
    } catch (...) {
        AbortTop();
        throw;
    }
    m_aoLevels[root].innerCommitted = true;
    Pop();
}

void SessionC::CommitRoot()
{
    std::vector<WorkC*> works;
    for (const auto& work : m_apoWorks)
        works.push_back(work.get());
    std::stable_sort(works.begin(), works.end(),
                     [](const WorkC* a, const WorkC* b) { return a->GetFirstChange() < b->GetFirstChange(); });

    std::exception_ptr failure;
    std::vector<std::pair<std::shared_ptr<FileC>, std::vector<std::pair<unsigned short, unsigned long>>>> changes;
    try {
        for (WorkC* work : works) {
            work->Commit();
            if (auto events = work->TakeEvents(); !events.empty())
                changes.emplace_back(work->ShareFile(), std::move(events));
        }
        Pop();
    } catch (...) {
        failure = std::current_exception();
        AbortTop();
    }
    // Without any lock and outside the transaction, so that a handler may begin its own
    for (const auto& [file, events] : changes)
        file->Notify(events);
    if (failure)
        std::rethrow_exception(failure);
}

void SessionC::Abort(DbTransactionC* owner) noexcept
{
    AbortInner(owner);
    AbortTop();
}

// Transactions end in the reverse order of their beginning: one that was left open inside this one ends without commit.
void SessionC::AbortInner(DbTransactionC* owner) noexcept
{
    while (m_aoLevels.back().owner != owner) {
        UTL_LOG(UTL::LL_DEBUG, "A transaction ends while another one inside it is still active\n");
        AbortTop();
    }
}

void SessionC::AbortTop() noexcept
{
    const std::size_t level = m_aoLevels.size() - 1;
    if (level == GetRoot()) {
        if (m_aoLevels[level].innerCommitted &&
            std::any_of(m_apoWorks.begin(), m_apoWorks.end(), [](const auto& work) { return work->HasChanges(); }))
            UTL_LOG(UTL::LL_DEBUG, "Committed changes are lost: the transaction around them ends without commit\n");
        for (const auto& work : m_apoWorks)
            work->Abort(level > 0);
    } else if (!m_aoLevels[level].readOnly) {
        for (const auto& work : m_apoWorks)
            work->AbortSavepoint(level);
    }
    Pop();
}

void SessionC::Pop() noexcept
{
    m_aoLevels.back().owner->m_poSession = nullptr;
    m_aoLevels.pop_back();
    if (m_aoLevels.empty())
        m_apoWorks.clear();
}

ReaderC::ReaderC(const std::shared_ptr<const LinkC>& link)
{
    SessionC& session = SessionC::Get();
    if (session.IsActive()) {
        WorkC& work = session.Join(link);
        work.Flush();
        m_poConnection = &work.GetConnection();
        return;
    }
    m_poFile = link->GetFile();
    m_poOwn = m_poFile->Take();
    m_poConnection = m_poOwn.get();
}

ReaderC::~ReaderC()
{
    if (m_poOwn)
        m_poFile->GiveBack(std::move(m_poOwn));
}

DbTransactionC::DbTransactionC() = default;

DbTransactionC::~DbTransactionC()
{
    Abort();
}

void DbTransactionC::Begin(bool update, bool read)
{
    if (m_poSession)
        throw DbErrorC(DbErrorC::EK_InvalidArgument, "The transaction is active already.");
    SessionC& session = SessionC::Get();
    session.Begin(this, update, read && !update);
    m_poSession = &session;
}

void DbTransactionC::Checkpoint()
{
    if (!m_poSession)
        throw DbErrorC(DbErrorC::EK_NoTransaction, "The transaction has not begun.");
    m_poSession->Checkpoint();
}

void DbTransactionC::Commit()
{
    if (!m_poSession)
        throw DbErrorC(DbErrorC::EK_NoTransaction, "The transaction has not begun.");
    m_poSession->Commit(this);
}

void DbTransactionC::Abort() noexcept
{
    if (m_poSession)
        m_poSession->Abort(this);
}

DbTransactionC* DbTransactionC::Current()
{
    return SessionC::Get().GetInnermost();
}

std::uint64_t GetPendingSize()
{
    return 2 * SessionC::Get().GetGrowth();
}
} // namespace ODM
