#pragma once

namespace ODM {
class DbTransactionC;
}

namespace ODM {
class DbTransactionC {
public:
    // Destructor: Abort() when still active, throws nothing
    DbTransactionC();
    ~DbTransactionC();

    void Begin(bool update = true, bool read = false);

    // Writes what was changed so far, inside the transaction
    void Checkpoint();

    void Commit();
    void Abort() noexcept;
    bool Is_active() const;

    // Innermost active transaction of this thread, or null
    static DbTransactionC* Current();
};
} // namespace ODM
