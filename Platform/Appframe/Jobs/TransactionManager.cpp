#include "Appframe/Jobs/TransactionManager.h"

#include "Appframe/Jobs/MissingCard.h"
#include "Jobstore/DbError.h"
#include "Registry/Messages.h"
#include "Toolbox/Log.h"

namespace ABL {
TransactionManagerC::~TransactionManagerC() = default;

void TransactionManagerC::Begin(bool update, bool read)
{
    m_oTransaction.Begin(update, read);
}

void TransactionManagerC::BeginRead()
{
    Begin(false, true);
}

void TransactionManagerC::Checkpoint()
{
    m_oTransaction.Checkpoint();
}

void TransactionManagerC::Commit()
{
    m_oTransaction.Commit();
}

void TransactionManagerC::Abort()
{
    m_oTransaction.Abort();
}

bool TransactionManagerC::IsActive() const
{
    return m_oTransaction.Is_active();
}

void TransactionManagerC::HandleError(const ODM::DbErrorC& error, bool report)
{
    Abort();
    UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
    if (report)
        TellJobError(error, GUI::MessageDialogC::MT_Info, MSG::JobError.number);
}

void TransactionManagerC::HandleErrorTransaction(const ODM::DbErrorC& error, long, bool report)
{
    TransactionManagerC().HandleError(error, report);
}

bool TransactionManagerC::RunWrite(const std::function<bool()>& fn, bool report)
{
    TransactionManagerC transaction;
    try {
        transaction.Begin(true, false);
        const bool isDone = fn();
        if (isDone)
            transaction.Commit();
        return isDone;
    } catch (const ODM::DbErrorC& error) {
        transaction.HandleError(error, report);
        return false;
    }
}

bool TransactionManagerC::RunRead(const std::function<bool()>& fn, bool report)
{
    TransactionManagerC transaction;
    try {
        transaction.BeginRead();
        return fn();
    } catch (const ODM::DbErrorC& error) {
        transaction.HandleError(error, report);
        return false;
    }
}
} // namespace ABL
