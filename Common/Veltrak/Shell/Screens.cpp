#include "Common/Veltrak/Shell/Screens.h"

#include "Baselink/Files/Archive.h"

namespace VK {
L* AddDisplayLine(GUI::StandardDialogC& dialog, L::InputControlT kind, const GUI::TextT& label)
{
    long id = 100;
    while (dialog.Find(id))
        ++id;
    return AddLine(dialog, {.id = id, .kind = kind, .label = label, .state = L::CS_FocusUnable, .startsEmpty = true});
}

void EnableLine(GUI::StandardDialogC& dialog, long id, bool enabled)
{
    if (auto* const line = GetLine(dialog, id))
        line->SetCtrlState(enabled ? L::CS_ReadWrite : L::CS_Disabled);
}

void EnableIfChoice(L& line)
{
    line.SetCtrlState(line.GetComboBoxInputCtrl()->GetItemCount() > 1 ? L::CS_ReadWrite : L::CS_FocusUnable);
}

void PageMemoryC::Recall(GUI::TabbedDialogC& pages) const
{
    CPI::TemporaryArchiveC archive(APPL_Road, m_eScreen);
    short page = 0;
    if (archive.Load())
        archive >> page;
    pages.SelectPage(page);
}

void PageMemoryC::Remember(const GUI::TabbedDialogC& pages) const
{
    CPI::TemporaryArchiveC archive(APPL_Road, m_eScreen);
    archive << pages.GetActivePage();
    archive.Store();
}

void RoadTabbedDialogC::OnDialogActivated()
{
    m_oMemory.Recall(*this);
    TabbedDialogC::OnDialogActivated();
}

void RoadTabbedDialogC::OnDialogClosed(long code)
{
    m_oMemory.Remember(*this);
    TabbedDialogC::OnDialogClosed(code);
}
} // namespace VK
