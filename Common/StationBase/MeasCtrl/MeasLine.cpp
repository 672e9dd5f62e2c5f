#include "Common/StationBase/MeasCtrl/MeasLine.h"

#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/MeasCtrlBase.h"
#include "Toolbox/Compare.h"

namespace WBL {
MeasLineC::MeasLineC(unsigned short id, int labelTok, InputControlT kind, MeasLineSubjectT subject)
    : ComboLineCtrlC(kind), m_fnSubject(subject)
{
    SetType(id);
    GetTextCtrl()->SetTextTok(static_cast<unsigned short>(labelTok), 0);
    // A screen that opens shows the model at once, before its notifications have come.
    Bind([this](ComboLineCtrlC&) { MeasLineC::ModelMessage(0, 0); }, {});
}

bool MeasLineC::SetModel(GUI::ModelC* model)
{
    auto* const survey = dynamic_cast<SurveyModelC*>(model);
    if (!survey || !MeasCtrlBaseC::SetModel(model))
        return false;
    AttachModel((survey->*m_fnSubject)());
    Show(*survey);
    return true;
}

void MeasLineC::ModelMessage(unsigned short, unsigned long)
{
    if (const auto* const survey = GetSurvey())
        Show(*survey);
}

void MeasLineC::ShowValue(std::optional<double> value, int digits)
{
    if (!value) {
        if (!IsEmpty())
            SetEmpty();
    } else if (!IsShown(*value, digits)) {
        SetValueStd(*value);
    }
}

bool MeasLineC::IsShown(double value, int digits) const
{
    return !IsEmpty() && CTT::EqualIngoreDigits(value, GetValueStd(), digits);
}

void MeasLineC::ShowText(const StringC& text)
{
    if (GetString() != text)
        SetString(text);
}

ValueLineC::ValueLineC(const DefT& def)
    : MeasLineC(def.id, def.label, def.kind, def.subject), m_fnValue(def.value), m_nDigits(def.digits)
{
    SetCtrlState(CS_FocusUnable);
    SetEmptyAllowed(true);
    SetEmpty();
    if (auto* const input = GetNumberInputCtrl(); input && def.decimals >= 0)
        input->SetDecimalPlaces(def.decimals);
}

void ValueLineC::Show(const SurveyModelC& model)
{
    ShowValue(m_fnValue(model), m_nDigits);
}

LastPointIdCtrlC::LastPointIdCtrlC() : ComboLineCtrlC(IC_String)
{
    GetTextCtrl()->SetTextStr(L"Last PtID");
    GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_PointId);
    GetStringInputCtrl()->SetCharsCountMax(ABL::MAX_POINT_ID);
    SetCtrlState(CS_FocusUnable);
}

bool LastPointIdCtrlC::SetModel(GUI::ModelC* model)
{
    return dynamic_cast<SurveyModelC*>(model) && ModelHandlerC::SetModel(model);
}
} // namespace WBL
