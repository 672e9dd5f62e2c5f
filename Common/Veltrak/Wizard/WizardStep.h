#pragma once

#include "Common/Veltrak/Settings/ConfigPage.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"

// A task is made in steps. Each opens the next above itself; the last stores the task, and all close with
// EC_WizardFinished.
namespace VK {
class ObjectWizardBaseControllerC : public GUI::ControllerC {
public:
    void OnInitController() override;
    void OnActiveControllerClosed(long id, long code) override;

    // ESC forgets what was entered from this step on.
    bool ConfirmClose(bool byUser) override;

protected:
    ObjectWizardBaseControllerC();

    // Its id is that of the step, a PanelIdT.
    virtual std::unique_ptr<GUI::BaseDialogC> CreateDlg() = 0;

    // Null at the end
    virtual std::unique_ptr<GUI::ControllerC> CreateNextController() = 0;
    virtual bool IsWizardAtEnd() const { return false; }
    virtual bool IsWizardAtBegin() const { return false; }
    virtual void SetFunctionKeys();

    // After the lines were taken; tells what is wrong.
    virtual bool IsInputValid() { return true; }

    // Asks for the scopes of two typed chainages; false unless the first lies before the second.
    static bool CheckRange(RCL::ChainageC& begin, RCL::ChainageC& end, const ABL::MessageIdT& reversed);

    ObjectWizardModelC& m_oTask;
    GUI::BaseDialogC* m_poDialog = nullptr;

private:
    void Continue();
};

// The lines of a step; a variant adds, drops and reorders them as on a page of settings.
class ObjectWizardBaseDialogC : public ConfigPageC {
protected:
    using LineT = VK::LineT; // not that of the base

    explicit ObjectWizardBaseDialogC(long panelId);

    static std::unique_ptr<L> MakeText(const GUI::TextT& label, std::function<StringC()> get);
    static std::unique_ptr<L> MakeYesNo(const GUI::TextT& label, GUI::ValueT value);
    static std::unique_ptr<L> MakeHeight(const GUI::TextT& label, double& value);

    // These are typed on the ground and kept on the grid. A chainage stays on the selected layer and keeps its scope.
    static std::unique_ptr<L> MakeOffset(const GUI::TextT& label, double& value);
    std::unique_ptr<L> MakeChainage(const GUI::TextT& label, RCL::ChainageC& value) const;
    void LimitToLayer(L& chainageLine) const;

    // Empty for none
    std::function<StringC()> NameOf(LineT role) const;

    ObjectWizardModelC& m_oTask;
    TaskDataC& m_oData;
};
} // namespace VK
