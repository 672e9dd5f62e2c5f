#pragma once

namespace ODM {
class SessionC;

// Work on one or several jobs that happens whole or not at all. It belongs to the thread, not to a database: each
// database joins when it is first used in it. A transaction begun while another one of the thread is active nests in
// it.
class DbTransactionC {
public:
    // Destructor: Abort() when still active, throws nothing
    DbTransactionC();
    ~DbTransactionC();
    DbTransactionC(const DbTransactionC&) = delete;
    DbTransactionC& operator=(const DbTransactionC&) = delete;

    // (false, true) only reads and never waits; the others may write. With update, the write lock of a job is taken at
    // its first use, else at the first change.
    void Begin(bool update = true, bool read = false);

    // Writes what was changed so far, inside the transaction
    void Checkpoint();

    // On the disk when it returns, for the outermost writing transaction. After an error nothing of it is in the job.
    void Commit();

    void Abort() noexcept;
    bool Is_active() const { return m_poSession != nullptr; }

    // Innermost active transaction of this thread, or null
    static DbTransactionC* Current();

private:
    friend class SessionC;
    SessionC* m_poSession = nullptr;
};
} // namespace ODM
