#pragma once

#include "Applications/WMX/SurveyXSection/ElementEditor.h"
#include "Applications/WMX/SurveyXSection/SurveyModel.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/Opener.h"
#include "Screenkit/TabbedController.h"

namespace GUI {
class ListDynCtrlC;
class TableDialogC;
} // namespace GUI

namespace SXS {
// The templates of the job, with NEW, EDIT, DEL and COPY. CONT writes the changes, any other way out gives them up. The
// template that is current on CONT is selected.
class TemplatesManagementControllerC : public GUI::OpenerC<GUI::ControllerC> {
public:
    explicit TemplatesManagementControllerC(SxsSurveyModelC&);

    void RequestNewTemplate();

private:
    bool ConfirmClose(bool byUser) override;
    void OnControllerClosed(long code) override;
    void OnF1Pressed() override;

    void ShowKeys();
    void Edit(int title, const TemplateC&, std::optional<std::size_t> replaced = {});
    void Delete();
    bool IsChanged() const { return m_oModel.GetTemplates() != m_vecStored; }

    SxsSurveyModelC& m_oModel;
    TemplateCollectionC m_vecStored;
    GUI::ListDynCtrlC* m_poList;
};

// Selects a template; that screen is its list.
std::unique_ptr<GUI::ComboLineCtrlC> MakeTemplateLine(SxsSurveyModelC&);

// The name and the elements of a template, new or not. STORE closes it with 1; the template is then complete.
class TemplateHandlingControllerC : public GUI::OpenerC<GUI::TabbedControllerC> {
public:
    // A name is taken when one of the others has it.
    TemplateHandlingControllerC(const SettingsT&, const TemplateC&, std::vector<StringC> otherNames);

    const TemplateC& GetTemplate() const { return m_oTemplate; }

private:
    enum PageT : short { PG_General, PG_Elements };

    void AddGeneralPage();
    void AddElementsPage();
    bool ConfirmClose(bool byUser) override;
    void OnF1Pressed() override;
    bool CheckName();
    bool CheckElements();

    void ShowKeys();
    void EditElement(ElementModeT);
    void DeleteElement();

    const SettingsT& m_oSettings;
    TemplateC m_oTemplate;
    const TemplateC m_oBefore;
    const std::vector<StringC> m_vecOtherNames;
    GUI::StandardDialogC* m_poGeneral = nullptr;
    GUI::TableDialogC* m_poElements = nullptr;
    GUI::ListDynCtrlC* m_poList = nullptr;
};
} // namespace SXS
