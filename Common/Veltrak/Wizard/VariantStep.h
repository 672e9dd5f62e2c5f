#pragma once

#include "Common/Veltrak/Wizard/WizardStep.h"

namespace VK {
// Makes a step of the wizard. Empty: none follows.
using NextStepT = std::function<std::unique_ptr<GUI::ControllerC>()>;

// One of the road's steps in a variant's wizard, with the variant's dialog (void: the step's own) and successor.
// Further arguments go to both step and dialog.
template <class Step, class Dialog = void>
class VariantStepC : public Step {
public:
    template <class... Args>
    explicit VariantStepC(NextStepT next, Args... args) : Step(args...), m_fnNext(std::move(next))
    {
        if constexpr (!std::is_void_v<Dialog>)
            m_fnDialog = [=] { return std::make_unique<Dialog>(args...); };
    }

protected:
    std::unique_ptr<GUI::ControllerC> CreateNextController() override { return m_fnNext(); }
    bool IsWizardAtEnd() const override { return !m_fnNext; }

    std::unique_ptr<GUI::BaseDialogC> CreateDlg() override
    {
        if constexpr (std::is_void_v<Dialog>)
            return Step::CreateDlg();
        else
            return m_fnDialog();
    }

private:
    const NextStepT m_fnNext;
    std::function<std::unique_ptr<GUI::BaseDialogC>()> m_fnDialog;
};
} // namespace VK
