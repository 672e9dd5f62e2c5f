#pragma once

#include "Simulator/Nimbosim/RunLock.h"

#include <QStringList>
#include <QTemporaryDir>
#include <filesystem>

// Data, settings and a field for one key sequence that is shown. When the sandbox is destroyed, the user's own are
// back, and what was done in it is lost, unless the user keeps it. Make and destroy it while the instrument is off.
class SandboxC {
public:
    // Throws when there is no room for it.
    SandboxC();
    ~SandboxC();
    SandboxC(const SandboxC&) = delete;

    QString GetFolder() const { return m_oFolder.path(); }

    // The sequence has ended and the user goes on: what is stored from the first call on is the user's work.
    void GoOn() const;
    bool HasGoneOn() const;

    // The jobs in which the user has stored something since GoOn
    QStringList FindHisJobs() const;

    // Copies these jobs onto the user's own card and answers the names that they got there. Throws when one cannot be
    // kept: then the folder stays, and the next start of the program tries again.
    QStringList KeepHisJobs();

    // At the start, for a program that was killed: keeps the user's jobs and says so, and deletes all else that it
    // left.
    static void ClearLeft();

private:
    QTemporaryDir m_oFolder;
    const RunLockC m_oLock;

    // The user's
    const std::filesystem::path m_oData, m_oSettings;
    const bool m_bCard;
};
