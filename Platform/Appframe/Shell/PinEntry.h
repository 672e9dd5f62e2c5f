#pragma once

#include "Screenkit/StandardDialog.h"

namespace ABL {
// Is the instrument still locked by its PIN?
bool IsPinPending();

// Asks for the PIN after switching on; nothing but the right one, or switching off, ends it. Then the system has
// started for the user.
class PinEntryDialogC : public GUI::StandardDialogC {
public:
    PinEntryDialogC();
    bool OnKeyPress(wchar_t key, bool pressed) override;
    bool ConfirmClose(bool byUser) override;
    void OnF1Pressed() override;

private:
    void ShowTyped();

    std::string m_strPin;
};
} // namespace ABL
