#pragma once

#include "Screenkit/StandardDialog.h"

namespace KBX {
class PinControllerC;
}

namespace ABL {
// Null when the firmware does not run
KBX::PinControllerC* PinController();

// Is the instrument still locked by its PIN?
bool IsPinPending();

// A PIN that is typed shows as stars only. False: the key is no digit and not CE, which takes the last one away
bool TypePin(StringC& pin, wchar_t key);
StringC HidePin(const StringC& pin);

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

    StringC m_strPin;
};
} // namespace ABL
