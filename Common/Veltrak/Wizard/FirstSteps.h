#pragma once

#include "Common/Veltrak/Wizard/WizardStep.h"

// The task's name and kinds of shift, then its layer
namespace VK {
class ObjectWizardStartDialogC : public ObjectWizardBaseDialogC {
public:
    enum LineIdT : long { ID_Type = 3, ID_Name, ID_ZigZag, ID_ShiftHoriz, ID_ShiftVert };

    ObjectWizardStartDialogC() : ObjectWizardBaseDialogC(PANEL_WizardStart) {}

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;
    void FollowChoices() override;
};

class ObjectWizardStartControllerC : public ObjectWizardBaseControllerC {
public:
    ObjectWizardStartControllerC();

protected:
    std::unique_ptr<GUI::BaseDialogC> CreateDlg() override { return std::make_unique<ObjectWizardStartDialogC>(); }
    std::unique_ptr<GUI::ControllerC> CreateNextController() override;
    bool IsWizardAtBegin() const override { return true; }
    bool IsInputValid() override;
};

class ObjectWizardViewDialogC : public ObjectWizardBaseDialogC {
public:
    enum LineIdT : long { ID_Layer = 3, ID_SelectView, ID_PlotChainage, ID_PlotStep };

    ObjectWizardViewDialogC();

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;
    void FollowChoices() override;
    void UpdateData() override;

private:
    void Reset();

    RoadLayerPtrT m_poRangeLayer = m_oTask.GetSelectedLayer(); // of limits and shifts
};

class ObjectWizardViewControllerC : public ObjectWizardBaseControllerC {
protected:
    std::unique_ptr<GUI::BaseDialogC> CreateDlg() override { return std::make_unique<ObjectWizardViewDialogC>(); }
    std::unique_ptr<GUI::ControllerC> CreateNextController() override;
    bool IsInputValid() override;

    // Cuts the section that the next step shows; tells when the method cannot work on it.
    virtual bool IsXSectionPossible() const;
};
} // namespace VK
