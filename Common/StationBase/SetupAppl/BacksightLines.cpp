#include "Common/StationBase/SetupAppl/BacksightLines.h"

#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Registry/Messages.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Keys.h"
#include "Screenkit/Lines.h"

#include <cwctype>

namespace WBL {
using L = GUI::ComboLineCtrlC;

void BacksightLinesC::AllowChanges(bool isFace1)
{
    for (const auto id : m_vecEntered)
        GUI::GetLine(*this, id)->SetCtrlState(isFace1 ? L::CS_ReadWrite : L::CS_ReadOnly);
}

bool BacksightLinesC::OnKeyPress(wchar_t key, bool pressed)
{
    const bool isInput = key == GUI::KEY_ENTER || key == GUI::KEY_CE || key == GUI::KEY_SIGN ||
                         (key < GUI::KEY_F1 && std::iswprint(key));
    return !(pressed && isInput && TellLocked()) && StandardDialogC::OnKeyPress(key, pressed);
}

// The first tap on a line gives it the focus.
bool BacksightLinesC::OnMouseClick(bool inside, bool penDown, const GUI::PointT& point)
{
    const bool isOnFocus = inside && penDown && GetFocusCtrl() && GetFocusCtrl()->GetSize().Contains(point);
    return !(isOnFocus && TellLocked()) && StandardDialogC::OnMouseClick(inside, penDown, point);
}

bool BacksightLinesC::TellLocked() const
{
    const auto* const line = GetFocusCtrl();
    if (!line || line->GetCtrlState() != L::CS_ReadOnly)
        return false;
    GUI::DesktopC::MessageShow(ABL::MsgDefC(MSG::WrongFace, 0).GetText(), GUI::MessageDialogC::MT_Note, true);
    RSC::Beep(RSC::BEEP_Alarm);
    return true;
}
} // namespace WBL
