#include "Screenkit/Controls/BaseCtrl.h"

#include "Screenkit/Dialog.h"
#include "Screenkit/Drawing/Theme.h"

namespace GUI {

bool BaseCtrlC::SetCtrlState(CtrlStateT eState)
{
    if (eState == m_eState)
        return true;
    m_eState = eState;
    Invalidate();
    return true;
}

bool BaseCtrlC::SetFocus()
{
    if (auto* poLine = dynamic_cast<BaseCtrlC*>(GetParent()))
        return poLine->SetFocus();
    auto* poDialog = GetDialog();
    return poDialog && poDialog->SetFocusCtrl(this);
}

bool BaseCtrlC::HasFocus() const
{
    if (auto* poLine = dynamic_cast<const BaseCtrlC*>(GetParent()))
        return poLine->HasFocus();
    const auto* poDialog = GetDialog();
    return poDialog && poDialog->GetFocusCtrl() == this;
}

bool BaseCtrlC::CanTakeFocus() const
{
    return !IsInvisible() && m_eState >= CS_ReadOnly;
}

short BaseCtrlC::GetPreferredHeight() const
{
    return Theme::LINE_HEIGHT;
}

void BaseCtrlC::Draw()
{
    Invalidate();
}

OBS::SubjectC* BaseCtrlC::GetSubject()
{
    auto* poLine = dynamic_cast<BaseCtrlC*>(GetParent());
    return poLine ? poLine->GetSubject() : &m_oSubject;
}

void BaseCtrlC::NotifyUser(unsigned short unCode)
{
    const auto* poLine = dynamic_cast<const BaseCtrlC*>(GetParent());
    NotifyUser(unCode, static_cast<unsigned long>(poLine ? poLine->GetId() : GetId()));
}

void BaseCtrlC::NotifyUser(unsigned short unCode, unsigned long ulDatum)
{
    for (auto* poCtrl = this; poCtrl; poCtrl = dynamic_cast<BaseCtrlC*>(poCtrl->GetParent()))
        poCtrl->m_oSubject.Notify(unCode, ulDatum);
}

bool InputValidationC::SetEmptyAllowed(bool bAllowed)
{
    m_bEmptyAllowed = bAllowed;
    return true;
}
} // namespace GUI
