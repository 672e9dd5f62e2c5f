#pragma once

#include "Common/Veltrak/Projects/LastUsedList.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Screenkit/Controller.h"

namespace VK {
// The projects of the selected device; moving in it selects.
class ProjectMgmtIteratorC : public LastUsedItemIteratorC {
public:
    unsigned long GetItemCount() const override { return m_oProjects.GetItems().size(); }
    const LastUsedItemC& GetItem(unsigned long index) const override { return m_oProjects.GetItems().at(index); }
    unsigned long GetIndex() const override { return m_oProjects.GetSelectedIndex(); }
    void SetIndex(unsigned long index) override { m_oProjects.SetSelectedIndex(index); }
    SortOrderT GetSortOrder() const override { return m_oProjects.GetSortOrder(); }
    void SetSortOrder(SortOrderT order) override { m_oProjects.SetSortOrder(order); }
    bool Delete() override { return m_oProjects.DeleteSelectedProject(); }

private:
    ProjectManagerC& m_oProjects = *ProjectManagerC::Instance();
};

// Chooses, makes, edits and deletes projects. ESC goes back to the one that was selected.
class ProjectMgmtControllerC : public GUI::ControllerC {
public:
    ProjectMgmtControllerC();

private:
    void OnActiveControllerClosed(long id, long code) override;
    void OnControllerClosed(long code) override;
    void Show();

    ProjectManagerC::SelectionT m_oBefore;
    ProjectMgmtIteratorC m_oProjects;
    LastUsedListDialogC* m_poList;
};

// For the selected project; null when it cannot be opened, which is told. A job that is missing is chosen on the second
// page.
std::unique_ptr<GUI::ControllerC> CreateEditProjectController(bool choosesJob = false);
} // namespace VK
