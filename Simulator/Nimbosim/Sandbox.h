#pragma once

#include <QTemporaryDir>
#include <filesystem>

// Data, settings and field of its own for a key sequence that is shown. The user's are back when it goes; what was done
// in it is gone then. Make and destroy it while the instrument is off.
class SandboxC {
public:
    // Throws when there is no room for it.
    SandboxC();
    ~SandboxC();
    SandboxC(const SandboxC&) = delete;

private:
    const QTemporaryDir m_oFolder;

    // The user's
    const std::filesystem::path m_oData, m_oSettings;
    const bool m_bCard, m_bRemoteControl;
};
