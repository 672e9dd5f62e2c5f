#pragma once

#include "Baselink/Config.h"

// The mode of the remote-control unit, in a configuration set; an empty one is the active set
namespace WBL {
struct TLK_ModeT {
    bool m_bOn = false;

    // As printed at the port
    unsigned short m_unPortNum = 0;
};

void EnableTLKMode(const CCF::ConfigSetPtrT& = {});
void DisableTLKMode(const CCF::ConfigSetPtrT& = {});

// False and cleared without exactly one unit
bool GetTLKMode(TLK_ModeT&, const CCF::ConfigSetPtrT& = {});
bool SetTLKMode(const TLK_ModeT&, const CCF::ConfigSetPtrT& = {});
} // namespace WBL
