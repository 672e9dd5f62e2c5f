#pragma once

namespace GUI {
class ModalDelayC;
}

namespace GUI {
// Waits while the screen lives on
class ModalDelayC {
public:
    // 0 (as at first): until ESC or AbortExecute
    void SetDelay(long seconds);

    // True at first: only ESC works meanwhile
    void EnableFunctionKeyLocking(bool);

    void Execute();
    void AbortExecute();
    bool IsDelayElapsed() const;
    bool IsESCPressed() const;
};
} // namespace GUI
