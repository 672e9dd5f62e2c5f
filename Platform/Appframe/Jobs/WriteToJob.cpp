#include "Appframe/Jobs/WriteToJob.h"

#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Jobstore/DbError.h"

namespace ABL {
bool WriteToJob(const std::function<bool()>& change, unsigned long message)
{
    TransactionManagerC transaction;
    try {
        transaction.Begin();
        if (!change())
            return false;
        transaction.Commit();
        return true;
    } catch (const ODM::DbErrorC& error) {
        transaction.HandleError(error, false);
        TellJobError(error, GUI::MessageDialogC::MT_Warning, message);
        return false;
    }
}
} // namespace ABL
