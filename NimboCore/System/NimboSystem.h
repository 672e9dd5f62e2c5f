#pragma once

#include "Baselink/Task.h"

namespace NMN {
enum class StartResultT { Running, Failed, Reboot };

// Owns the parts of the firmware and takes them through their life; used by mainFirmware() only, with a sensor layer
// loaded.
class NimboSystemC {
public:
    NimboSystemC();
    ~NimboSystemC();

    // Returns when everything runs. Stop() follows in every case.
    StartResultT Start();
    void Stop(BSS::TSK::StopModeT);

private:
    struct PartsT;
    StartResultT StartParts();
    void StopParts(BSS::TSK::StopModeT);

    std::unique_ptr<PartsT> m_poParts;
};
} // namespace NMN
