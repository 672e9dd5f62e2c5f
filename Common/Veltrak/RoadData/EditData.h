#pragma once

#include "Common/Veltrak/Projects/JobPage.h"
#include "Common/Veltrak/RoadData/LayerEdit.h"

namespace VK {
class ConfigI;

// Edits a design job and one of its layers. STORE writes all of it or nothing, and closes with CONT.
class EditDataControllerC : public GUI::ControllerC {
public:
    EditDataControllerC(ConfigI& variant, const JobT&, ABL::OpenJobPtrT, const RoadLayerPtrT&);

    bool HasChangedChainages() const { return m_oEdit.HasChangedChainages(); }

private:
    void Store();

    const JobT m_oJob;
    const long m_lSubKind;
    const ABL::OpenJobPtrT m_poOpen;
    LayerEditC m_oEdit;
    GUI::TabbedDialogC* m_poPages;
    JobPageDialogC* m_poJobPage;
    JobDescriptionT m_oBefore;
};
} // namespace VK
