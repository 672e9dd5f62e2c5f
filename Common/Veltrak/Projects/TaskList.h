#pragma once

#include "Common/Veltrak/Projects/LastUsedList.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Screenkit/Controller.h"

namespace VK {
// The tasks of the active method
class TaskMgmtIteratorC : public LastUsedItemIteratorC {
public:
    explicit TaskMgmtIteratorC(ObjectWizardModelC& wizard) : m_oWizard(wizard) {}

    // Reads them anew; selects the one with that id, else the first.
    void Read(unsigned long selectedId);

    // 0: there is none
    unsigned long GetSelectedTaskId() const { return IsEmpty() ? 0 : m_aoTasks[Position()].taskId; }

    unsigned long GetItemCount() const override { return m_aoTasks.size(); }
    const LastUsedItemC& GetItem(unsigned long index) const override { return m_aoTasks.at(index); }
    SortOrderT GetSortOrder() const override;
    void SetSortOrder(SortOrderT) override;

    // The one before it is selected.
    bool Delete() override;

private:
    ObjectWizardModelC& m_oWizard;
    std::vector<TaskItemC> m_aoTasks;
};

// Closes with CONT when a task is ready to be set out: a stored one, or one that the wizard has just made.
class TaskMgmtControllerC : public GUI::ControllerC {
public:
    TaskMgmtControllerC();

private:
    void OnActiveControllerClosed(long id, long code) override;
    void ShowKeys();
    bool LoadSelected();
    void Edit();
    void New(bool isTemporary);
    void StartObjectWizard();

    ObjectWizardModelC& m_oWizard;
    TaskMgmtIteratorC m_oTasks{m_oWizard};
    LastUsedListDialogC* m_poList;
};
} // namespace VK
