#pragma once

#include "Baselink/CommonRecords.h"

namespace CCF {
// Output of the GNSS antenna's position. It is kept beside the records, in an archive of the set.
struct PositionOutputConfigC {
    static constexpr unsigned short ID = 2116;

    std::vector<InterfConfigItemC> m_vecItems;
    long m_lSeconds = 10; // between two sentences

    RetCodeT get(const ConfigSetPtrT& = {});
    RetCodeT activate(const ConfigSetPtrT& = {});
    unsigned long IsPortUsed(unsigned char ucPort) const { return GetItemsPortUse(*this, ucPort); }
};
} // namespace CCF
