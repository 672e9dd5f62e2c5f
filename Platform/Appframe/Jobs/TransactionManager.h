#pragma once

#include "Jobstore/DbTransaction.h"

#include <functional>

namespace ODM {
class DbErrorC;
}

namespace ABL {
// A transaction of the job databases that tells the user of its errors
class TransactionManagerC {
public:
    // Aborts what was neither committed nor aborted
    ~TransactionManagerC();

    // Both flags go on unchanged to ODM::DbTransactionC::Begin
    void Begin(bool update = true, bool read = false);

    // Begin(false, true)
    void BeginRead();

    // Flush, so that new records get their ids and can be found
    void Checkpoint();

    void Commit();
    void Abort();
    bool IsActive() const;

    // Abort, log, and with report show the database-error box
    void HandleError(const ODM::DbErrorC&, bool report);

    static void HandleErrorTransaction(const ODM::DbErrorC&, long sourceLine, bool report);

    // The usual pattern in one call: begin, run fn() -> bool, commit on true, abort on false;
    // a DbErrorC goes to HandleError(error, report) and gives false.
    static bool RunWrite(const std::function<bool()>& fn, bool report = true);

    // Always ends with Abort
    static bool RunRead(const std::function<bool()>& fn, bool report = false);

private:
    ODM::DbTransactionC m_oTransaction;
};
} // namespace ABL
