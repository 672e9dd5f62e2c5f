#pragma once

#include "Screenkit/KeysAhead.h"

namespace GUI {

// Waits while the screen lives on
class ModalDelayC {
public:
    // 0 (as at first): until ESC or AbortExecute
    void SetDelay(long seconds) { m_lSeconds = seconds; }

    // True at first: only ESC works meanwhile
    void EnableFunctionKeyLocking(bool bLock) { m_eKeys = bLock ? KeysT::Off : KeysT::Act; }

    // For a wait that the user need not know of: keys that are pressed meanwhile act afterwards, unless ESC is pressed
    void KeepKeys() { m_eKeys = KeysT::Kept; }

    // ESC ends the wait on the screens of this owner, also when another application comes above meanwhile and goes
    // again. At first: on what shows when the wait begins
    void SetOwner(const AppBaseC& oOwner) { m_poOwner = &oOwner; }

    void Execute();

    // From a handler
    void AbortExecute() { m_bEnded = true; }
    bool IsDelayElapsed() const { return m_bElapsed; }
    bool IsESCPressed() const { return m_bEscPressed; }

private:
    using KeysT = KeysAheadC::KeysT;
    const AppBaseC* m_poOwner = nullptr;
    long m_lSeconds = 0;
    KeysT m_eKeys = KeysT::Off;
    bool m_bEnded = false;
    bool m_bElapsed = false;
    bool m_bEscPressed = false;
};
} // namespace GUI
