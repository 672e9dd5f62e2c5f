#include "Appframe/Shell/PinEntry.h"

#include "Appframe/Shell/SystemState.h"
#include "Baselink/System.h"
#include "Registry/Texts.h"
#include "Screenkit/Keys.h"
#include "Screenkit/Lines.h"

#include <utility>

namespace ABL {
namespace {
constexpr std::size_t MAX_DIGITS = 6;
constexpr long ID_Pin = 1;
} // namespace

KBX::PinControllerC* PinController()
{
    auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
    return system ? system->getPinController() : nullptr;
}

bool IsPinPending()
{
    KBX::PinDataT data;
    auto* const pin = PinController();
    return pin && (pin->getStatus(data) != CPI::RC_OK || data.ucPending != 0);
}

bool TypePin(StringC& pin, wchar_t key)
{
    const bool isDigit = key >= L'0' && key <= L'9';
    if (key == GUI::KEY_CE && !pin.empty())
        pin.pop_back();
    else if (isDigit && pin.size() < MAX_DIGITS)
        pin += key;
    return isDigit || key == GUI::KEY_CE;
}

StringC HidePin(const StringC& pin)
{
    return StringC(pin.size(), L'*');
}

PinEntryDialogC::PinEntryDialogC()
{
    SetTitleTok(TXT::PINCode);
    SetHelpTok(TXT::PinPrompt);
    SetFunctionKey(F1, {TXT::CONT});
    GUI::AddLine(*this, {.id = ID_Pin, .label = TXT::PINCode, .state = GUI::BaseCtrlC::CS_FocusUnable});
}

bool PinEntryDialogC::OnKeyPress(wchar_t key, bool pressed)
{
    const bool isTyped = (key >= L'0' && key <= L'9') || key == GUI::KEY_CE;
    if (!isTyped && key != GUI::KEY_ENTER)
        return StandardDialogC::OnKeyPress(key, pressed);
    if (!pressed)
        return false;
    if (!TypePin(m_strPin, key))
        OnF1Pressed();
    ShowTyped();
    return false;
}

void PinEntryDialogC::ShowTyped()
{
    GUI::GetLine(*this, ID_Pin)->SetString(HidePin(m_strPin));
}

bool PinEntryDialogC::ConfirmClose(bool)
{
    return !IsPinPending() || SystemStateC::ShutDownApplIsActive();
}

void PinEntryDialogC::OnF1Pressed()
{
    auto* const pin = PinController();
    const bool isRight = !pin || pin->enterPin(UTL::ToUtf8(std::exchange(m_strPin, {}))) == CPI::RC_OK;
    ShowTyped();
    if (!isRight)
        return ShowMsgTok(TXT::WrongPinError);
    Close(EC_KEY_CONT);
    GetSystemStartSubject()->Notify(0, 0);
}
} // namespace ABL
