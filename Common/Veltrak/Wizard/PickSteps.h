#pragma once

#include "Common/Veltrak/Picking/RoadMap.h"
#include "Common/Veltrak/Picking/SectionPicker.h"
#include "Common/Veltrak/Wizard/WizardStep.h"

// The task's lines are picked in the cross section or on the map.
namespace VK {
class ObjectWizardSelectDialogC : public ObjectWizardBaseDialogC {
public:
    enum LineIdT : long { ID_First = 3, ID_Second };

    ObjectWizardSelectDialogC();
    void OnInitDialog() override;
    void RefreshControls() override;

protected:
    std::vector<long> GetLineIds() const override;
    std::unique_ptr<L> CreateCtrl(long lineId) override;

    // The lines that the task has, else the innermost
    virtual void InitSelection();

private:
    SectionPickerC m_oPicker;
};

class ObjectWizardSelectControllerC : public ObjectWizardBaseControllerC {
protected:
    std::unique_ptr<GUI::BaseDialogC> CreateDlg() override { return std::make_unique<ObjectWizardSelectDialogC>(); }
    std::unique_ptr<GUI::ControllerC> CreateNextController() override;
};

class ObjectWizardMapControllerC : public ObjectWizardBaseControllerC {
protected:
    std::unique_ptr<GUI::BaseDialogC> CreateDlg() override;
    std::unique_ptr<GUI::ControllerC> CreateNextController() override;

    // It becomes the task's middle line.
    virtual void SelectLine(unsigned long id);

    RoadMapDialogC* m_poMap = nullptr;
};

// With a marker at the plot chainage. An individual stringline becomes its own centreline, and can be chosen in a list.
class ObjectWizardStringlineMapControllerC : public ObjectWizardMapControllerC {
public:
    void OnActiveControllerClosed(long id, long code) override;

protected:
    void SetFunctionKeys() override;
    void SelectLine(unsigned long id) override;

private:
    void ShowMarker();

    // In the list
    unsigned long m_ulListed = 0;
};
} // namespace VK
