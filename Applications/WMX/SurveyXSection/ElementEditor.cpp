#include "Applications/WMX/SurveyXSection/ElementEditor.h"

#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/SurveyXSection/SurveyModel.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"
#include "Registry/Texts12100.h"
#include "Screenkit/Lines.h"

namespace SXS {
namespace {
namespace T = TXT12100;
using L = GUI::ComboLineCtrlC;

enum LineIdT : long { ID_Number = 1, ID_Type, ID_RecFreeCode };
enum SxsCodeTypeT : long { CT_Free = 1, CT_Thematic = 2 };

unsigned short TitleOf(ElementModeT mode)
{
    return mode == ElementModeT::Add ? T::NewElement : mode == ElementModeT::Edit ? T::EditElement : T::InsertElement;
}
} // namespace

TemplateElementControllerC::TemplateElementControllerC(const SettingsT& settings,
                                                       std::vector<TemplateElementC>& elements, ElementModeT mode,
                                                       std::size_t selected)
    : m_oSettings(settings),
      m_vecElements(elements),
      m_eMode(mode),
      m_unPlace(mode == ElementModeT::Add ? elements.size() : selected),
      m_unLastKept(selected),
      m_oElement(elements.empty() ? TemplateElementC() : elements.at(selected)),
      m_poModel(UTL::MakeRef<ABL::SurveyModelC>())
{
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(TitleOf(mode));
    m_poDialog = AddDialog(0, std::make_unique<GUI::StandardDialogC>(APPLICATION), true);
    m_poDialog->SetHelpTok(T::ElementHelp);
    ShowKeys();
    ShowElement();
}

void TemplateElementControllerC::ShowKeys()
{
    SetFunctionKey(F1, {TXT::CONT});
    if (m_eMode == ElementModeT::Add)
        SetFunctionKey(F5, TXT::NEXT, [this] { AddNext(); });
    if (m_eMode != ElementModeT::Edit)
        return;
    SetFunctionKey(F5, TXT::PREV, [this] { GoTo(m_unPlace - 1); });
    SetFunctionKey(F6, TXT::NEXT, [this] { GoTo(m_unPlace + 1); });
}

void TemplateElementControllerC::OnF1Pressed()
{
    TakeElement();
    Keep();
    Close(EC_KEY_CONT);
}

void TemplateElementControllerC::Keep()
{
    const auto place = m_vecElements.begin() + static_cast<std::ptrdiff_t>(m_unPlace);
    if (m_eMode == ElementModeT::Edit)
        *place = m_oElement;
    else
        m_vecElements.insert(place, m_oElement);
    m_unLastKept = m_unPlace;
}

// The next element begins with what this one has. The last that a template can take is kept by CONT.
void TemplateElementControllerC::AddNext()
{
    if (m_unPlace + 1 >= MAX_ELEMENTS)
        return;
    TakeElement();
    Keep();
    ++m_unPlace;
    ShowElement();
}

void TemplateElementControllerC::GoTo(std::size_t place)
{
    if (place >= m_vecElements.size())
        return;
    TakeElement();
    Keep();
    m_unPlace = place;
    m_oElement = m_vecElements[place];
    ShowElement();
}

bool TemplateElementControllerC::ConfirmClose(bool byUser)
{
    if (!byUser)
        return true;
    TakeElement();
    return m_oElement == m_oShown || ABL::MayLoseChanges();
}

void TemplateElementControllerC::ShowElement()
{
    m_oShown = m_oElement;
    BuildDialog();
}

void TemplateElementControllerC::BuildDialog()
{
    auto& dialog = *m_poDialog;
    const bool isFree = m_oElement.IsFreeCode();
    auto shown = m_oElement;
    if (shown.m_ucAttribute != m_oSettings.m_ucAttribute)
        shown.m_strAttribute.clear();
    shown.m_ucAttribute = m_oSettings.m_ucAttribute;
    TakeCode(*m_poModel, shown);

    dialog.BeginDraw();
    dialog.RemoveAllCtrls();
    const auto number = std::to_wstring(m_unPlace + 1);
    AddLine(dialog, {.id = ID_Number, .label = T::ElementNumber, .state = L::CS_FocusUnable})
        ->SetString(m_eMode == ElementModeT::Edit ? number + L"/" + std::to_wstring(m_vecElements.size()) : number);
    dialog.InsertEmptyLine();
    auto* const type = AddChoice(dialog, ID_Type, {TXT::CodeType, 0}, {},
                                 {{T::FreeCode, CT_Free, APPLICATION}, {T::ThematicCode, CT_Thematic, APPLICATION}});
    type->SetSelectedId(isFree ? CT_Free : CT_Thematic);
    m_oTypeObserver.Attach(type->GetSubject());
    if (isFree)
        AddChoice(dialog, ID_RecFreeCode, TXT::RecFreeCode, &m_oElement.m_eRecFreeCode,
                  {GUI::Choice(TXT::BeforePoint, CodingRecCodeT::BeforePoint),
                   GUI::Choice(TXT::AfterPoint, CodingRecCodeT::AfterPoint)});
    else
        dialog.InsertEmptyLine();
    auto* const code = ABL::AddNumberedLine(dialog, isFree ? LIN::FreeCode : LIN::ThematicCode, m_poModel.Get());
    ABL::AddNumberedLine(dialog, LIN::CodeDescription, m_poModel.Get());
    if (m_oSettings.m_bShowAttribute)
        ABL::AddNumberedLine(dialog, static_cast<unsigned short>(LIN::Attribute1 + m_oSettings.m_ucAttribute),
                             m_poModel.Get());
    dialog.RefreshControls();
    dialog.SetFocusCtrl(code);
    dialog.EndDraw();
}

// An attribute belongs to its code. One that is not shown stays.
void TemplateElementControllerC::TakeElement()
{
    m_poDialog->UpdateData();
    const bool isFree = m_oElement.IsFreeCode();
    const auto name = isFree ? m_poModel->GetFreeCodeValue() : m_poModel->GetCodeValue();
    const auto type = isFree ? CodeTypeT::IU_FreeCode : static_cast<CodeTypeT>(m_poModel->GetCodeType());
    if (name != m_oElement.m_strCodeName || type != m_oElement.m_eCodeType)
        m_oElement.m_strAttribute.clear();
    m_oElement.m_strCodeName = name;
    m_oElement.m_eCodeType = type;
    const auto attribute = m_poModel->GetCodeAttributeValue(m_oSettings.m_ucAttribute + 1);
    const bool isOther = m_oElement.m_ucAttribute != m_oSettings.m_ucAttribute;
    if (!m_oSettings.m_bShowAttribute || (isOther && attribute.empty()))
        return;
    m_oElement.m_strAttribute = attribute;
    m_oElement.m_ucAttribute = m_oSettings.m_ucAttribute;
}

void TemplateElementControllerC::OnTypeChanged()
{
    const bool isFree = GetLine(*m_poDialog, ID_Type)->GetSelectedId() == CT_Free;
    if (isFree == m_oElement.IsFreeCode())
        return;
    m_poDialog->UpdateData();
    m_oElement.m_eCodeType = isFree ? CodeTypeT::IU_FreeCode : CodeTypeT::IU_PointCode;
    m_oElement.m_strCodeName.clear();
    m_oElement.m_strAttribute.clear();
    BuildDialog();
    m_poDialog->SetFocus(ID_Type);
}
} // namespace SXS
