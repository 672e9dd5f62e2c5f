#include "Common/Veltrak/Projects/TaskList.h"

#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
void TaskMgmtIteratorC::Read(unsigned long selectedId)
{
    m_oWizard.LoadAllTasks();
    m_aoTasks = m_oWizard.GetTasks(GetSortOrder());
    const auto selected = std::ranges::find(m_aoTasks, selectedId, &TaskItemC::taskId);
    SetIndex(selected == m_aoTasks.end() ? 0 : selected - m_aoTasks.begin());
}

SortOrderT TaskMgmtIteratorC::GetSortOrder() const
{
    return LoadSortOrder(KEY_TaskOrder);
}

void TaskMgmtIteratorC::SetSortOrder(SortOrderT order)
{
    StoreSortOrder(KEY_TaskOrder, order);
    Read(GetSelectedTaskId());
}

bool TaskMgmtIteratorC::Delete()
{
    const unsigned long before = Position() > 0 ? m_aoTasks[Position() - 1].taskId : 0;
    if (!m_oWizard.DeleteTask(GetSelectedTaskId()))
        return false;
    Read(before);
    return true;
}

TaskMgmtControllerC::TaskMgmtControllerC() : m_oWizard(*Configs().GetActiveObjectWizardModel())
{
    SetTxtApplicationId(APPL_Road);
    m_oTasks.Read(m_oWizard.GetCurrentTaskId());
    m_poList = AddDialog(PANEL_TaskList, std::make_unique<LastUsedListDialogC>(m_oTasks), true);
    SetPanel(*m_poList, PANEL_TaskList);
    SetFunctionKey(F1, TXT::CONT, [this] {
        if (LoadSelected())
            Close(EC_KEY_CONT);
    });
    SetFunctionKey(F2, TXT::NEW, [this] { New(false); });
    SetFunctionKey(F3, TXT::EDIT, [this] { Edit(); });
    SetFunctionKey(F4, TXT::DEL, [this] {
        m_poList->AskToDelete(Text(T::TaskToDelete));
        ShowKeys();
    });
    SetFunctionKey(F6, T::TemporaryKey, [this] { New(true); });
    ShowKeys();
}

void TaskMgmtControllerC::ShowKeys()
{
    for (const short key : {F1, F3, F4})
        EnableFunctionKey(key, !m_oTasks.IsEmpty());
}

bool TaskMgmtControllerC::LoadSelected()
{
    m_oWizard.SetEditingTask(false);
    if (m_oWizard.LoadTask(m_oTasks.GetSelectedTaskId()))
        return true;
    m_oWizard.TellWhyNotLoaded();
    return false;
}

void TaskMgmtControllerC::Edit()
{
    if (!LoadSelected())
        return;
    m_oWizard.SetEditingTask(true);
    StartObjectWizard();
}

void TaskMgmtControllerC::New(bool isTemporary)
{
    m_oWizard.SetEditingTask(false);
    m_oWizard.SetCurrentTaskId(0);
    m_oWizard.SetTaskTemporary(isTemporary);
    StartObjectWizard();
}

void TaskMgmtControllerC::StartObjectWizard()
{
    GUI::Open(*this, CTL_ObjectWizard, Configs().GetActiveSetoutMethod()->CreateObjectWizardStartController());
}

void TaskMgmtControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    const bool wasEditing = m_oWizard.IsEditingTask();
    m_oWizard.SetEditingTask(false);
    if (code == EC_KEY_QUIT)
        return void(Close(code));
    if (code == EC_WizardFinished && !wasEditing) {
        Configs().GetActiveSetoutModel()->InitSetoutData();
        return void(Close(EC_KEY_CONT));
    }
    m_oTasks.Read(m_oTasks.GetSelectedTaskId());
    m_poList->RefreshControls();
}
} // namespace VK
