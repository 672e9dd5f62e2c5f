#include "Appframe/Shell/Message.h"
#include "Applications/WMX/SurveyXSection/ElementEditor.h"
#include "Applications/WMX/SurveyXSection/TemplateScreens.h"
#include "Baselink/Resources.h"
#include "Registry/Messages.h"
#include "Registry/Messages12100.h"
#include "Registry/Texts.h"
#include "Registry/Texts12100.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TableDialog.h"

namespace SXS {
namespace {
namespace T = TXT12100;
using ElementsT = std::vector<TemplateElementC>;

// Known by their number from 1
class TemplateElementListIteratorC : public GUI::IndexListIteratorC {
public:
    explicit TemplateElementListIteratorC(const ElementsT& elements) : m_vecElements(elements) {}
    unsigned long GetItemCount() const override { return m_vecElements.size(); }
    const StringC& GetText(unsigned long place) const override { return m_strNumber = std::to_wstring(place + 1); }
    const TemplateElementC& GetElement() const { return m_vecElements.at(Position()); }

private:
    const ElementsT& m_vecElements;
    mutable StringC m_strNumber;
};

int GetTypeText(const TemplateElementC& element)
{
    if (element.m_strCodeName.empty())
        return TXT::NoValue;
    switch (element.m_eCodeType) {
    case CodeTypeT::IU_FreeCode:
        return TXT::Free;
    case CodeTypeT::IU_LineCode:
        return TXT::Line;
    case CodeTypeT::IU_AreaCode:
        return TXT::Area;
    default:
        return TXT::Point;
    }
}

void FillElement(const TemplateElementListIteratorC& rows, GUI::RowC& row)
{
    const auto& element = rows.GetElement();
    row.SetCellStr(0, rows.GetElementStr());
    row.SetCell(1, element.m_strCodeName.empty() ? GUI::TextT(TXT::NoValue) : GUI::TextT(element.m_strCodeName));
    row.SetCell(2, GetTypeText(element));
}
} // namespace

TemplateHandlingControllerC::TemplateHandlingControllerC(const SettingsT& settings, const TemplateC& edited,
                                                         std::vector<StringC> otherNames)
    : OpenerC(APPLICATION),
      m_oSettings(settings),
      m_oTemplate(edited),
      m_oBefore(edited),
      m_vecOtherNames(std::move(otherNames))
{
    GetTabbedDialog()->SetTxtApplicationId(APPLICATION);
    SetFunctionKey(F1, {TXT::STORE});
    AddGeneralPage();
    AddElementsPage();
}

void TemplateHandlingControllerC::AddGeneralPage()
{
    m_poGeneral = AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), APPLICATION, T::GeneralTab);
    m_poGeneral->SetHelpTok(T::EditorHelp);
    m_poGeneral->InsertEmptyLine();
    AddLine(*m_poGeneral, {.id = 1, .label = T::TemplateName, .value = &m_oTemplate.m_strName, .emptyAllowed = true});
}

void TemplateHandlingControllerC::AddElementsPage()
{
    m_poElements = AddPage(std::make_unique<GUI::TableDialogC>(APPLICATION), APPLICATION, T::ElementsTab);
    m_poElements->SetHelpTok(T::EditorHelp);
    m_poElements->SetAcceptKey(F1);
    m_poList = m_poElements->AddTable(std::make_unique<GUI::ListDynCtrlC>());
    m_poList->SetCols({T::NumberColumn, T::Code, T::TypeColumn}, {{{0, 36}, {1, 162}, {2, 90}}});
    m_poList->SetRows(std::make_unique<TemplateElementListIteratorC>(m_oTemplate.m_vecElements), FillElement);
    ShowKeys();
}

void TemplateHandlingControllerC::ShowKeys()
{
    const auto show = [this](short key, int label, bool isOffered, std::function<void()> action) {
        isOffered ? m_poElements->SetFunctionKey(key, label, std::move(action)) : m_poElements->HideFunctionKey(key);
    };
    const bool hasRoom = m_oTemplate.m_vecElements.size() < MAX_ELEMENTS;
    const bool hasAny = !m_oTemplate.m_vecElements.empty();
    show(F2, TXT::ADD, hasRoom, [this] { EditElement(ElementModeT::Add); });
    show(F3, TXT::EDIT, hasAny, [this] { EditElement(ElementModeT::Edit); });
    show(F4, TXT::DEL, hasAny, [this] { DeleteElement(); });
    show(F5, T::InsertKey, hasAny && hasRoom, [this] { EditElement(ElementModeT::Insert); });
}

void TemplateHandlingControllerC::EditElement(ElementModeT mode)
{
    const auto selected = static_cast<std::size_t>(std::max(m_poList->GetSelectedId(), 0L));
    Open(std::make_unique<TemplateElementControllerC>(m_oSettings, m_oTemplate.m_vecElements, mode, selected),
         [this](const TemplateElementControllerC& closed, long) {
             m_poList->Refresh(true);
             m_poList->SetSelectedId(static_cast<long>(closed.GetLastKept()));
             ShowKeys();
         });
}

void TemplateHandlingControllerC::DeleteElement()
{
    const long selected = m_poList->GetSelectedId();
    const auto what = RSC::LoadTxt(APPLICATION, T::TheElement) + L" " + std::to_wstring(selected + 1);
    if (!ABL::IsConfirmed(MSG::AskDelete, what))
        return;
    m_oTemplate.m_vecElements.erase(m_oTemplate.m_vecElements.begin() + selected);
    m_poList->Refresh(true);
    ShowKeys();
}

void TemplateHandlingControllerC::OnF1Pressed()
{
    if (!m_poGeneral->TakeInput() || !CheckName() || !CheckElements())
        return;
    SettleAttribute(m_oTemplate, m_oSettings);
    Close(EC_KEY_CONT);
}

bool TemplateHandlingControllerC::CheckName()
{
    auto& name = m_oTemplate.m_strName;
    name = UTL::Trim(name);
    const bool isTaken = std::ranges::find(m_vecOtherNames, name) != m_vecOtherNames.end();
    if (!name.empty() && !isTaken)
        return true;
    GetTabbedDialog()->SelectPage(PG_General);
    name.empty() ? ABL::ShowMessage(MSG::InputMissing, RSC::LoadTxt(APPLICATION, T::TemplateName))
                 : ABL::ShowMessage(MSG::NameTaken, name);
    return false;
}

bool TemplateHandlingControllerC::CheckElements()
{
    if (!m_oTemplate.m_vecElements.empty())
        return true;
    GetTabbedDialog()->SelectPage(PG_Elements);
    return ABL::ShowMessage(MSG12100::TemplateIsEmpty) == GUI::MessageDialogC::MBR_Abort;
}

bool TemplateHandlingControllerC::ConfirmClose(bool byUser)
{
    const bool isChanged = m_oTemplate != m_oBefore || m_poGeneral->IsChangedByUser();
    return (!byUser || !isChanged || ABL::MayLoseChanges()) && TabbedControllerC::ConfirmClose(byUser);
}
} // namespace SXS
