#include "Jobstore/DbObject.h"

#include "Jobstore/DbDatabase.h"
#include "Jobstore/Kinds.h"
#include "Jobstore/Results.h"
#include "Jobstore/Session.h"

namespace ODM {
DbRefAnyC::DbRefAnyC(std::shared_ptr<const LinkC> link, DbKindT kind, std::uint32_t id)
    : m_poLink(std::move(link)), m_uiId(id), m_eKind(kind)
{}

DbRefAnyC::DbRefAnyC(const DbObjectC* record)
{
    if (!record)
        return;
    if (record->m_uiId == 0)
        throw DbErrorC(DbErrorC::EK_NullReference, "A reference to a record that is not stored.");
    m_poLink = record->m_poLink;
    m_uiId = record->m_uiId;
    m_eKind = record->m_eKind;
}

DbObjectC& DbRefAnyC::Resolve() const
{
    WorkC& work = SessionC::Get().Join(m_poLink);
    DbObjectC* record = work.Find(m_poLink, m_eKind, m_uiId);
    if (!record)
        throw DbErrorC(DbErrorC::EK_RecordDeleted, "Job '" + work.GetFile()->GetName() + "': the record was deleted.");
    return *record;
}

bool DbRefAnyC::IsInDB() const
{
    if (IsNull() || !m_poLink->PeekFile())
        return false;
    SessionC& session = SessionC::Get();
    if (session.IsActive())
        return session.Join(m_poLink).Exists(m_eKind, m_uiId);
    ReaderC reader(m_poLink);
    StatementC statement(reader.GetConnection(),
                         std::string("SELECT 1 FROM ") + GetKind(m_eKind).table + " WHERE id=?");
    statement.SetInteger(1, m_uiId);
    return statement.Step();
}

void DbRefAnyC::DeleteObject()
{
    if (IsNull())
        throw DbErrorC(DbErrorC::EK_NullReference, "A null reference was used.");
    SessionC::Get().Join(m_poLink).Delete(m_poLink, m_eKind, m_uiId);
    Clear();
}

bool DbRefAnyC::IsEqual(const DbRefAnyC& other, bool sameDatabase) const
{
    return m_uiId == other.m_uiId && (!sameDatabase || m_poLink == other.m_poLink ||
                                      (m_poLink && other.m_poLink && m_poLink->IsSameFile(*other.m_poLink)));
}

DbObjectC::DbObjectC() = default;
DbObjectC::~DbObjectC() = default;

DbObjectC::DbObjectC(const DbObjectC& other)
{
    other.Complete();
    if (other.m_poResults)
        m_poResults = std::make_unique<ResultsC>(*other.m_poResults);
}

DbObjectC& DbObjectC::operator=(const DbObjectC& other)
{
    if (this == &other)
        return *this;
    BeginChange();
    other.Complete();
    if (other.m_poResults || m_poResults || (m_poWork && GetKind(m_eKind).results))
        GetResults().Assign(other.m_poResults ? *other.m_poResults : ResultsC(), *this);
    return *this;
}

void DbObjectC::Complete() const
{
    if (m_poWork && GetKind(m_eKind).results)
        GetResults();
}

void DbObjectC::DeleteObject()
{
    if (!m_poWork)
        throw DbErrorC(DbErrorC::EK_NullReference, "A record that is not stored cannot be deleted.");
    m_poWork->Delete(m_poLink, m_eKind, m_uiId);
}

void DbObjectC::BeginChange()
{
    if (m_poWork)
        m_poWork->BeginChange(*this);
}

DbRefAnyC DbObjectC::CheckReference(const DbRefAnyC& value) const
{
    if (!m_poWork || value.IsNull())
        return value;
    if (value.m_poLink != m_poLink && !value.m_poLink->IsSameFile(*m_poLink))
        throw DbErrorC(DbErrorC::EK_ForeignReference,
                       "Job '" + m_poWork->GetFile()->GetName() + "': a reference to a record of another job.");
    return FindLocal(value);
}

// A record that is gone, or of another database, is no record to refer to.
DbRefAnyC DbObjectC::FindLocal(const DbRefAnyC& value) const
{
    const bool isLocal = !value.IsNull() && value.m_poLink && value.m_poLink->IsSameFile(*m_poLink) &&
                         m_poWork->Exists(value.m_eKind, value.m_uiId);
    return isLocal ? DbRefAnyC(m_poLink, value.m_eKind, value.m_uiId) : DbRefAnyC();
}

DbObjectC* DbObjectC::Insert(DbDatabaseC* database, DbKindT kind, std::unique_ptr<DbObjectC> record)
{
    if (!database)
        throw DbErrorC(DbErrorC::EK_InvalidArgument, "There is no job to store a record in.");
    return Insert(database->GetLink(), kind, std::move(record));
}

DbObjectC* DbObjectC::Insert(const std::shared_ptr<const LinkC>& link, DbKindT kind, std::unique_ptr<DbObjectC> record)
{
    if (!link)
        throw DbErrorC(DbErrorC::EK_NullReference, "There is no record to store another one beside.");
    return SessionC::Get().Join(link).Insert(link, kind, std::move(record));
}

ResultsC& DbObjectC::GetResults() const
{
    if (!m_poResults) {
        auto results = std::make_unique<ResultsC>();
        if (m_poWork && !m_bNew)
            results->Reload(m_poWork->GetConnection(), const_cast<DbObjectC&>(*this));
        m_poResults = std::move(results);
    }
    return *m_poResults;
}

DbGenericResultC* DbObjectC::OpenResult(int slot, const char* name)
{
    return GetResults().Open(slot, name, *this);
}

const DbGenericResultC* DbObjectC::PeekResult(int slot, const char* name) const
{
    const DbGenericResultC* result = GetResults().Find(slot, name);
    return result && !result->IsEmpty() ? result : nullptr;
}

void DbObjectC::StoreResult(int slot, const DbGenericResultC& result, bool single)
{
    DbGenericResultC* place = nullptr;
    if (single)
        place = OpenResult(slot, nullptr);
    else
        place = GetResults().OpenNamed(slot, result.GetName(), *this);
    *place = result;
}

CoordClassMaskT ToClassMask(long coordinateClass)
{
    static constexpr long CLASSES[] = {50, 15, 20, 25, 30, 35, 40, 45};
    for (unsigned long i = 0; i < std::size(CLASSES); ++i)
        if (CLASSES[i] == coordinateClass)
            return static_cast<CoordClassMaskT>(1UL << i);
    throw DbErrorC(DbErrorC::EK_InvalidArgument,
                   "There is no coordinate class " + std::to_string(coordinateClass) + ".");
}
} // namespace ODM
