#pragma once

#include "Jobstore/DbTransaction.h"

#include <cstdint>
#include <functional>

namespace EXP {
// Ends an export or import. The numbers are those of its messages.
struct FailureT {
    enum CodeT : long { File = 8003, JobNotOpened = 8005, Job = 8006, NoSpace = 8007, Cancelled = 8009 };
    CodeT code;
};

// One export or import: its progress, ESC, the free space, and its transactions. What it reads is read in short ones,
// none of which is open while the user is asked. What it writes is one, to the end: whatever ends the run early leaves
// nothing of it, unless the user has stopped it.
class RunC {
public:
    static constexpr long MIN_FREE_KB = 500;

    // Whoever has started it; without one nothing stops a run
    struct HostT {
        std::function<void(long percent)> showProgress = [](long) {};
        std::function<bool()> isEscPending = [] { return false; };
        std::function<bool()> confirmStop = [] { return true; };

        // Bytes on the device that is written to
        std::function<std::uint64_t()> getFreeSpace = [] { return UINT64_MAX; };

        // False: the card has been taken out. Then the job takes nothing of a file that was perhaps not read whole.
        std::function<bool()> isDeviceThere = [] { return true; };
    };

    RunC() = default;
    explicit RunC(HostT host) : m_oHost(std::move(host)) {}

    // Throws FailureT::NoSpace
    void CheckFreeSpace();

    void BeginReading();

    // The function runs last in the transaction.
    void BeginWriting(std::function<void()> beforeCommit);

    // Commits what is written, or throws FailureT::File. Without it the last transaction is given up with the run.
    void End();

    // Between two objects: a reading transaction may be another one afterwards. Throws FailureT when space runs out, or
    // when the user stops the run: what was written until then is committed.
    void Step();

    // How much was written, in points; tells when the free space is read again
    void AddUnits(unsigned long units) { m_ulUnits += units; }

    // The host hears of it when the whole per cent has grown.
    void SetProgress(std::uint64_t done, std::uint64_t total);

private:
    void Begin();

    HostT m_oHost;
    ODM::DbTransactionC m_oTransaction;
    std::function<void()> m_fnBeforeCommit; // empty: it only reads
    unsigned long m_ulSteps = 0;
    unsigned long m_ulUnits = 0;
    long m_lProgress = 0;
};
} // namespace EXP
