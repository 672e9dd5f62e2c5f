#pragma once

#include "Baselink/Config.h"

// The mode of the remote-control unit, in a configuration set; an empty one is the active set
namespace WBL {
struct TLK_ModeT {
    bool m_bOn = false;

    // As printed at the port
    unsigned short m_unPortNum = 0;

    // The device on the port. Only read; it is chosen elsewhere
    std::wstring m_strDevice{};
};

// Through the radio handle when it is on the instrument, else as it was on before in another set, else as the unit was
// used last. A link that is on where it can be reached stays.
void EnableTLKMode(const CCF::ConfigSetPtrT& = {}, const TLK_ModeT& before = {});
void DisableTLKMode(const CCF::ConfigSetPtrT& = {});

// False and cleared without exactly one unit
bool GetTLKMode(TLK_ModeT&, const CCF::ConfigSetPtrT& = {});
bool SetTLKMode(const TLK_ModeT&, const CCF::ConfigSetPtrT& = {});
} // namespace WBL
