#include "Appframe/Jobs/WriteToJob.h"

#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/Message.h"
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
        ShowMessageBox(GUI::MessageDialogC::MT_Warning, message, DBErrorMsgInfoC(error));
        return false;
    }
}
} // namespace ABL
