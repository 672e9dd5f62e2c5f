#pragma once

#include "Applications/WMX/SurveyXSection/Template.h"
#include "Screenkit/Controller.h"

namespace ABL {
class SurveyModelC;
}
namespace GUI {
class StandardDialogC;
}

namespace SXS {
enum class ElementModeT { Add, Edit, Insert };

// One element of a template. New ones go to its end, one after the other, or one before the selected element; existing
// ones are edited one after the other. CONT and the keys that go on put the element into the template.
class TemplateElementControllerC : public GUI::ControllerC {
public:
    // It begins with what the selected element has.
    TemplateElementControllerC(const SettingsT&, std::vector<TemplateElementC>&, ElementModeT, std::size_t selected);

    // The place of the element that was put into the template last; before, of the selected one
    std::size_t GetLastKept() const { return m_unLastKept; }

private:
    bool ConfirmClose(bool byUser) override;
    void OnF1Pressed() override;
    void ShowKeys();

    void Keep();
    void AddNext();
    void GoTo(std::size_t place);

    // Model to screen, screen to model
    void ShowElement();
    void BuildDialog();
    void TakeElement();
    void OnTypeChanged();

    const SettingsT& m_oSettings;
    std::vector<TemplateElementC>& m_vecElements;
    const ElementModeT m_eMode;
    std::size_t m_unPlace;
    std::size_t m_unLastKept;
    TemplateElementC m_oElement;
    TemplateElementC m_oShown;

    // The code lines work on it, apart from the survey.
    const UTL::RefPtrC<ABL::SurveyModelC> m_poModel;

    GUI::StandardDialogC* m_poDialog;
    OBS::ObserverC m_oTypeObserver{&TemplateElementControllerC::OnTypeChanged, this, OBS::UM_IMMEDIATE};
};
} // namespace SXS
