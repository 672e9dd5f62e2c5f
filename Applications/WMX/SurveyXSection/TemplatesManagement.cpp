#include "Appframe/Shell/Message.h"
#include "Applications/WMX/SurveyXSection/TemplateScreens.h"
#include "Baselink/Resources.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Registry/Texts12100.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Screenkit/Controls/ManagedComboBox.h"
#include "Screenkit/TableDialog.h"

namespace SXS {
namespace {
namespace T = TXT12100;
using L = GUI::ComboLineCtrlC;

// The current one is the selected template of the model.
class TemplateListIteratorC : public GUI::IndexListIteratorC {
public:
    explicit TemplateListIteratorC(SxsSurveyModelC& model) : m_oModel(model) {}
    unsigned long GetItemCount() const override { return m_oModel.GetTemplates().size(); }
    const StringC& GetText(unsigned long place) const override { return m_oModel.GetTemplates().at(place).m_strName; }
    unsigned long GetIndex() const override { return m_oModel.GetSelected(); }
    void SetIndex(unsigned long place) override { m_oModel.SelectTemplate(place); }
    const TemplateC& GetTemplate() const { return m_oModel.GetTemplates().at(Position()); }

    // Names may differ by capitals alone.
    bool SearchUnique(const StringC& name, bool nearest) override
    {
        const auto& templates = m_oModel.GetTemplates();
        const auto found = std::ranges::find(templates, name, &TemplateC::m_strName);
        return found == templates.end() ? Search(name, nearest)
                                        : SetPosition(static_cast<unsigned long>(found - templates.begin()));
    }

private:
    SxsSurveyModelC& m_oModel;
};

class TemplateComboBoxC : public GUI::ManagedComboBoxC {
public:
    explicit TemplateComboBoxC(SxsSurveyModelC& model)
        : ManagedComboBoxC(&m_oRows, [&model] { return std::make_unique<TemplatesManagementControllerC>(model); }),
          m_oRows(model)
    {}

private:
    TemplateListIteratorC m_oRows;
};
} // namespace

TemplatesManagementControllerC::TemplatesManagementControllerC(SxsSurveyModelC& model)
    : OpenerC(APPLICATION), m_oModel(model), m_vecStored(model.GetTemplates())
{
    SetTitleTok(T::TemplatesTitle);
    auto& dialog = *AddDialog(0, std::make_unique<GUI::TableDialogC>(APPLICATION), true);
    dialog.SetHelpTok(T::ListHelp);
    dialog.SetAcceptKey(F1);
    m_poList = dialog.AddTable(std::make_unique<GUI::ListDynCtrlC>());
    m_poList->SetCols({T::TemplateColumn, T::ElementsColumn}, {{{0, 180}, {1, 90, GUI::ListConfigColsC::AL_RIGHT}}});
    m_poList->SetRows(std::make_unique<TemplateListIteratorC>(model), [](auto& rows, GUI::RowC& row) {
        row.SetCellStr(0, rows.GetTemplate().m_strName);
        row.SetCellStr(1, std::to_wstring(rows.GetTemplate().m_vecElements.size()));
    });
    SetFunctionKey(F1, {TXT::CONT});
    ShowKeys();
}

void TemplatesManagementControllerC::ShowKeys()
{
    const auto show = [this](short key, int label, bool isOffered, std::function<void()> action) {
        isOffered ? SetFunctionKey(key, label, std::move(action)) : HideFunctionKey(key);
    };
    const auto getSelected = [this] { return m_oModel.GetTemplates().at(m_oModel.GetSelected()); };
    const bool hasRoom = m_oModel.GetTemplates().size() < MAX_TEMPLATES;
    const bool hasAny = !m_oModel.GetTemplates().empty();
    show(F2, TXT::NEW, hasRoom, [this] { RequestNewTemplate(); });
    show(F3, TXT::EDIT, hasAny, [=, this] { Edit(T::EditTemplate, getSelected(), m_oModel.GetSelected()); });
    show(F4, TXT::DEL, hasAny, [this] { Delete(); });
    show(F5, T::CopyKey, hasAny && hasRoom, [=, this] { Edit(T::CopyTemplate, getSelected()); });
}

void TemplatesManagementControllerC::RequestNewTemplate()
{
    Edit(T::NewTemplate, {});
}

// A template that has lost its elements is not put back.
void TemplatesManagementControllerC::Edit(int title, const TemplateC& edited, std::optional<std::size_t> replaced)
{
    std::vector<StringC> names;
    for (std::size_t place = 0; place < m_oModel.GetTemplates().size(); ++place) {
        if (place != replaced)
            names.push_back(m_oModel.GetTemplates()[place].m_strName);
    }
    auto editor = std::make_unique<TemplateHandlingControllerC>(m_oModel.GetConfigModel(), edited, std::move(names));
    editor->SetTitleTok(static_cast<unsigned short>(title));
    Open(std::move(editor), [this, replaced](const TemplateHandlingControllerC& closed, long code) {
        if (code != EC_KEY_CONT)
            return;
        auto& templates = m_oModel.GetTemplates();
        if (replaced)
            templates.erase(templates.begin() + static_cast<std::ptrdiff_t>(*replaced));
        if (!closed.GetTemplate().m_vecElements.empty())
            m_oModel.SelectTemplate(InsertTemplate(templates, closed.GetTemplate()));
        m_poList->Refresh(true);
        ShowKeys();
    });
}

void TemplatesManagementControllerC::Delete()
{
    auto& templates = m_oModel.GetTemplates();
    const auto selected = templates.begin() + static_cast<std::ptrdiff_t>(m_oModel.GetSelected());
    const auto what = RSC::LoadTxt(APPLICATION, T::TheTemplate) + L" " + selected->m_strName;
    if (!ABL::IsConfirmed(MSG::AskDelete, what))
        return;
    templates.erase(selected);
    m_poList->Refresh(true);
    ShowKeys();
}

void TemplatesManagementControllerC::OnF1Pressed()
{
    if (!IsChanged() || m_oModel.WriteTemplates())
        Close(EC_KEY_CONT);
}

bool TemplatesManagementControllerC::ConfirmClose(bool byUser)
{
    return !byUser || !IsChanged() || ABL::MayLoseChanges();
}

void TemplatesManagementControllerC::OnControllerClosed(long code)
{
    if (code != EC_KEY_CONT)
        m_oModel.GetTemplates() = m_vecStored;
}

std::unique_ptr<L> MakeTemplateLine(SxsSurveyModelC& model)
{
    auto line = std::make_unique<L>(L::IC_ComboBoxDyn);
    line->GetTextCtrl()->SetTextTok(T::Template, APPLICATION);
    line->SetInputCtrl(std::make_unique<TemplateComboBoxC>(model), L::IC_ComboBoxDyn);
    return line;
}
} // namespace SXS
