#include "Applications/Common/Trellan/Screens/Editor.h"

#include "Applications/Common/Trellan/Shell/Model.h"
#include "Screenkit/Desktop.h"

namespace VKE {
bool ChangeHolderC::MayDropChange() const
{
    return !IsChanged() || IsYes(ABL::ShowMessage(M::AskCancel));
}

bool ChangeHolderC::MayQuit()
{
    for (auto* screen = GUI::DesktopC::GetCurrentController(); screen;
         screen = dynamic_cast<GUI::ControllerC*>(screen->GetParent()))
        if (const auto* const holder = dynamic_cast<ChangeHolderC*>(screen); holder && holder->IsChanged())
            return holder->MayDropChange();
    return true;
}
} // namespace VKE
