#pragma once

#include <QLockFile>
#include <QStringList>
#include <QTemporaryDir>
#include <filesystem>

// Data, settings and field of its own for a key sequence that is shown. The user's are back when it goes; what was done
// in it is gone then, unless he keeps it. Make and destroy it while the instrument is off.
class SandboxC {
public:
    // Throws when there is no room for it.
    SandboxC();
    ~SandboxC();
    SandboxC(const SandboxC&) = delete;

    QString GetFolder() const { return m_oFolder.path(); }

    // The user goes on in it by himself: what is stored from the first call on is his.
    void GoOn() const;
    bool HasGoneOn() const;

    // The jobs in which he has stored something
    QStringList FindHisJobs() const;

    // Onto his own card, under names that are free there; these are answered. Throws when a job cannot be kept: then
    // the folder stays, and the next start of the program tries again.
    QStringList KeepHisJobs();

    // After a program that was killed: his jobs are kept, and told to him; all else that it has left goes.
    static void ClearLeft();

private:
    QTemporaryDir m_oFolder;
    QLockFile m_oLock; // says that the program runs

    // The user's
    const std::filesystem::path m_oData, m_oSettings;
    const bool m_bCard;
};
