#pragma once

namespace NMN {
class NimboSystemC;
}

namespace NMN {
// Owns the components; used by mainFirmware only
class NimboSystemC {
public:
    NimboSystemC();
    ~NimboSystemC();
};
} // namespace NMN
