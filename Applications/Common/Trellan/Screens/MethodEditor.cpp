#include "Applications/Common/Trellan/Screens/MethodEditor.h"

#include "Registry/Texts.h"

namespace VKE {
namespace {
using L = GUI::ComboLineCtrlC;
using C = GUI::ConfigC;

constexpr long ID_Method = F_COUNT;
} // namespace

MethodEditorC::MethodEditorC(VKEditorModelC& model, bool hasMapSettings, LayoutT layout)
    : MapViewControllerC(model, hasMapSettings),
      m_oInput(AddPage(std::make_unique<InputPageC>(model, layout.help, layout.tools, OpenIn(*this),
                                                    [this] { m_bChanged = m_bTyped = true; }),
                       T::Input)),
      m_oDetails(AddPage(std::make_unique<FieldPageC>(model, layout.help), T::Details)),
      m_oLayout(std::move(layout))
{
    m_oInput.addHeadLines = [this] { AddHeadLines(m_oInput), AddMethodLine(); };
    m_oDetails.addHeadLines = [this] { AddHeadLines(m_oDetails); };
    m_oInput.SetFunctionKey(SHF4, TXT::RESET, [this] { Restart(); });
    m_oOrderObserver.Attach(C::Instance()->GetCoordOrderSubject());
}

void MethodEditorC::OnControllerActivated()
{
    Restart();
    MapViewControllerC::OnControllerActivated();
}

std::size_t MethodEditorC::GetMethodIndex() const
{
    const auto& methods = m_oLayout.methods;
    const auto chosen = std::ranges::find(methods, *m_oLayout.method, &MethodT::id);
    return chosen == methods.end() ? 0 : static_cast<std::size_t>(chosen - methods.begin());
}

void MethodEditorC::Restart()
{
    m_oValues = Reset();
    m_bChanged = m_bTyped = false;
    ShowValues();
}

void MethodEditorC::ShowValues()
{
    m_oInput.Show(m_oLayout.methods[GetMethodIndex()].inputs, m_oValues);
    m_oDetails.Show(m_oLayout.details, m_oValues, true);
    ShowGradeKey();
}

void MethodEditorC::AddMethodLine()
{
    std::vector<GUI::ChoiceT> choices;
    for (const MethodT& method : m_oLayout.methods)
        choices.push_back({method.name, method.id});
    L& line = *AddLine(m_oInput, {.id = ID_Method,
                                  .kind = L::IC_ComboBox,
                                  .label = T::Method,
                                  .state = choices.size() > 1 ? L::CS_ReadWrite : L::CS_FocusUnable,
                                  .choices = choices});
    line.SetSelectedId(m_oLayout.methods[GetMethodIndex()].id);
    m_oMethodObserver.Attach(line.GetSubject());
}

void MethodEditorC::OnMethodChanged(unsigned short event, unsigned long)
{
    L& line = *GetLine(m_oInput, ID_Method);
    const auto chosen = static_cast<short>(line.GetSelectedId()), former = m_oLayout.methods[GetMethodIndex()].id;
    if (event != GUI::NC_ON_SELECTION_CHANGED || chosen == former)
        return;
    line.SetSelectedId(former);
    if (!Apply())
        return;
    *m_oLayout.method = chosen;
    ShowValues();
}

void MethodEditorC::OfferGradeFormat(short key, bool onInputPage)
{
    m_nGradeKey = key;
    m_bGradeKeyOnInput = onInputPage;
}

// Its label is the next format.
void MethodEditorC::ShowGradeKey()
{
    if (m_nGradeKey == FK_NONE)
        return;
    const auto format = GetSettings().gradeFormat;
    const auto [next, label] = format == C::RatioHV        ? std::pair(C::GradePercent, +T::ToPercent)
                               : format == C::GradePercent ? std::pair(C::RatioVH, +T::ToRatioVH)
                                                           : std::pair(C::RatioHV, +T::ToRatioHV);
    const auto change = [this, next = next] {
        GetSettings().gradeFormat = next;
        m_oInput.ShowGradeFormat();
        m_oDetails.ShowGradeFormat();
        ShowGradeKey();
    };
    m_oDetails.SetFunctionKey(m_nGradeKey, label, change);
    if (!m_bGradeKeyOnInput)
        return;
    m_oInput.SetFunctionKey(m_nGradeKey, label, change);
    m_oInput.EnableFunctionKey(m_nGradeKey, GetLine(m_oInput, F_Grade) || GetLine(m_oInput, F_StartGrade));
}

// With an empty line nothing is computed; what was typed is kept for the next method.
bool MethodEditorC::Apply()
{
    if (!m_bTyped)
        return true;
    ValuesC inputs = m_oValues;
    if (!m_oInput.Take(inputs))
        return false;
    const auto values = m_oInput.IsComplete() ? Compute(GetMethodIndex(), inputs) : inputs;
    if (!values)
        return false;
    m_oValues = *values;
    m_bTyped = !m_oInput.IsComplete();
    return true;
}

// A new element that has no values yet may be looked at; one that is half typed may not.
bool MethodEditorC::MayLeavePage()
{
    if (!m_bTyped)
        return true;
    if (!m_oInput.TakeInput() || !Apply())
        return false;
    ShowValues();
    return true;
}

void MethodEditorC::OnF1Pressed()
{
    if (!m_oInput.IsComplete())
        m_poTabs->SelectPage(0);
    if (m_oInput.TakeInput() && Apply() && Accept())
        Close(EC_KEY_CONT);
}
} // namespace VKE
