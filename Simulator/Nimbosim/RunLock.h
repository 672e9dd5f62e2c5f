#pragma once

#include <QString>

// Tells other programs that this one runs, until it ends in whatever way. Where there is no room for the file, nobody
// holds it.
class RunLockC {
public:
    explicit RunLockC(const QString& strFile);
    ~RunLockC();
    RunLockC(const RunLockC&) = delete;

    bool IsHeldByAnother() const { return m_bHeldByAnother; }

private:
    const int m_iFile;
    const bool m_bHeldByAnother;
};
