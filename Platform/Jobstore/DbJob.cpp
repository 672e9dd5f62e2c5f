#include "Jobstore/DbJob.h"

#include "Jobstore/DbTransaction.h"
#include "Jobstore/Records.h"
#include "Jobstore/Results.h"
#include "Jobstore/Session.h"

namespace ODM {
namespace {
// The record of the target that stands for one of the source, made from it when there is none.
DbCodeGroupRefC ImportGroup(const DbCodeGroupRefC& group, DbDatabaseC* to)
{
    if (group.IsNull())
        return {};
    DbCodeGroupIteratorC found;
    if (DbCodeGroupExtentC(to).Find(found, *group, {SO_Ascending, 1}))
        return found.GetElement();
    return DbCodeGroupC::CreateCodeGroup(to, group.Ptr());
}

StringC GetGroupName(const DbCodeDescriptorC& code)
{
    return code.GetCodeGroup().IsNull() ? StringC() : code.GetCodeGroup()->GetName();
}

bool HasCode(DbDatabaseC* job, const DbCodeDescriptorC& code)
{
    DbCodeDescriptorIteratorC found;
    const DbCodeDescriptorExtentC codes(job);
    if (!codes.Find(found, code, {SO_Ascending, 1}))
        return false;
    for (; found.Not_done(); found.Advance()) {
        const DbCodeDescriptorRefC other = found.GetElement();
        if (other->GetCodeId() != code.GetCodeId())
            return false;
        if (other->GetIntendedUse() == code.GetIntendedUse() && GetGroupName(*other) == GetGroupName(code))
            return true;
    }
    return false;
}
} // namespace

void DbJobC::Exchange(DbRowC& row)
{
    row("name", m_strName)("creator", m_strCreator)("client", m_strClient)("comment", m_strComment);
    row("sub_kind", m_lSubKind).Time("creation_time", m_dCreationTime);
    row.Time("intersection_circle", m_dInterseptionCircle)("averaging_mode", m_eAveragingMode);
    row("averaging_limit_pos", m_dAveragingLimitPos)("averaging_limit_hgt", m_dAveragingLimitHgt);
}

void DbJobC::PrepareImport(DbImportMementoC& memento)
{
    memento = DbImportMementoC();
}

void DbJobC::ImportCodeDescriptors(const DbDatabaseC* from, DbDatabaseC* to, DbImportMementoC& memento,
                                   unsigned long& imported, unsigned long& skipped,
                                   const DbFilterT<DbCodeDescriptorC>* filter)
{
    DbTransactionC transaction;
    transaction.Begin(true, false);
    unsigned long copied = 0;
    unsigned long present = 0;
    const DbCodeDescriptorExtentC codes(from);
    for (const DbCodeDescriptorRefC& code : filter ? codes.Select(*filter) : codes.SetupIterator()) {
        if (!memento.m_aulImported.insert(code.GetUniqueId()).second || HasCode(to, *code)) {
            ++present;
            continue;
        }
        DbCodeDescriptorC* copy = DbCodeDescriptorC::CreateCodeDescriptor(to, code.Ptr());
        copy->SetCodeGroup(ImportGroup(code->GetCodeGroup(), to));
        for (const DbCodeAttributeDescriptorRefC& attribute : Each(code->GetCodeAttributeDescriptorSet()))
            DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(to, attribute.Ptr())->SetCodeDescriptor(copy);
        ++copied;
    }
    transaction.Commit();
    imported = copied;
    skipped = present;
}

void DbJobC::FinishImport(DbImportMementoC& memento)
{
    memento = DbImportMementoC();
}

DbJobAttachmentC* DbJobAttachmentC::CreateJobAttachment(DbDatabaseC* database, const DbJobAttachmentC* prototype)
{
    return Create(database, prototype);
}

DbGenericResultC* DbJobAttachmentC::GetGenericResult(const char* name)
{
    return OpenResult(ResultsC::RS_Result, name ? name : "");
}

const DbGenericResultC* DbJobAttachmentC::PeekGenericResult(const char* name) const
{
    return PeekResult(ResultsC::RS_Result, name ? name : "");
}

void DbJobAttachmentC::SetGenericResult(const DbGenericResultC& result)
{
    StoreResult(ResultsC::RS_Result, result);
}

void DbJobAttachmentC::Exchange(DbRowC& row)
{
    row("identifier", m_strIdentifier)("kind", m_lKind);
}
} // namespace ODM
