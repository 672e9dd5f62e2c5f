#include "Common/Veltrak/Shell/LinesDialog.h"

#include "Common/Veltrak/Shell/PanelInfo.h"

namespace VK {
LinesDialogC::LinesDialogC(PanelIdT panel)
{
    SetPanel(*this, panel);
}

void LinesDialogC::RefreshControls()
{
    if (auto ids = GetCtrlIds(); ids != m_alShown) {
        m_alShown = std::move(ids);
        Rebuild();
    }
    StandardDialogC::RefreshControls();
}

void LinesDialogC::Rebuild()
{
    constexpr long REPEATED = 10000; // added to the id of a line that is there already
    const long focus = GetFocusCtrl() ? GetFocusCtrl()->GetId() : -1;
    m_oLineObserver.Detach();
    RemoveAllCtrls();
    for (long id : m_alShown) {
        if (id == EMPTY_LINE || id == HALF_LINE) {
            id == EMPTY_LINE ? InsertEmptyLine() : InsertEmptyLineHalf();
        } else if (auto control = CreateCtrl(id)) {
            while (Find(id))
                id += REPEATED;
            control->SetId(id);
            m_oLineObserver.Attach(control->GetSubject());
            AddCtrl(std::move(control));
        }
    }
    if (focus >= 0)
        SetFocus(focus);
}

void LinesDialogC::OnLineEvent(unsigned short event, unsigned long id)
{
    L* const line = GetLine(*this, static_cast<long>(id));
    if (line && event == GUI::NC_ON_LIST_REQUESTED)
        return OnListRequested(line->GetId());
    if (!line || (event != GUI::NC_ON_SELECTION_CHANGED && (event != GUI::NC_ON_EDIT_END || !line->GetChangedByUser())))
        return;
    line->Store();
    TellOfChange(static_cast<long>(id));
}
} // namespace VK
