#pragma once

namespace GUI {
// Waits while the screen lives on
class ModalDelayC {
public:
    // 0 (as at first): until ESC or AbortExecute
    void SetDelay(long seconds) { m_lSeconds = seconds; }

    // True at first: only ESC works meanwhile
    void EnableFunctionKeyLocking(bool bLock) { m_bLocksKeys = bLock; }

    void Execute();

    // From a handler
    void AbortExecute() { m_bEnded = true; }
    bool IsDelayElapsed() const { return m_bElapsed; }
    bool IsESCPressed() const { return m_bEscPressed; }

private:
    long m_lSeconds = 0;
    bool m_bLocksKeys = true;
    bool m_bEnded = false;
    bool m_bElapsed = false;
    bool m_bEscPressed = false;
};
} // namespace GUI
