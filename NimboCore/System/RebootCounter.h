#pragma once

#include "Baselink/Hardware.h"

namespace NMN {
// Counts the starts that failed in a row, in non-volatile memory.
class RebootCounterC {
public:
    // True when the instrument shall start again; after three attempts in a row it has to go on as it is.
    bool AskForReboot();
    void Clear();

private:
    unsigned char Read() const;

    BSS::HAL::NvRamFileC m_oFile{"reboot", 1};
};
} // namespace NMN
