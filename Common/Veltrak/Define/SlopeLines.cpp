#include "Common/Veltrak/Define/SlopeLines.h"

#include "Common/Veltrak/Setout/SetoutModel.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/ActiveModels.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"

namespace VK {
using namespace VAL;

namespace {
constexpr double PI = std::numbers::pi;

std::unique_ptr<L> Bind(const GUI::LineT& definition, std::function<void(L&)> load, std::function<void(L&)> store)
{
    auto line = MakeLine(definition);
    line->Bind(std::move(load), std::move(store));
    return line;
}

void EnableUnlessOnLine(L& line)
{
    line.SetCtrlState(GetValues().GetLong(HingeMode) == HINGE_OnLine ? L::CS_Disabled : L::CS_ReadWrite);
}

long GetHeightId()
{
    const long mode = GetValues().GetLong(HingeMode);
    return mode == HINGE_Absolute || mode == HINGE_OnLine ? DefinedHingeHeight : DefinedHingeHeightDiff;
}

void ShowHingeHeight(L& line)
{
    line.GetTextCtrl()->SetTextTok(GetHeightId() == DefinedHingeHeight ? T::DefinedHingeHeight
                                                                       : T::DefinedHingeHeightDiff);
    line.SetValueStd(GetValues().GetDouble(GetHeightId()).GetDbl());
    EnableUnlessOnLine(line);
}

// The side says which way it goes, so the ratio has no sign. It is 1:2 at first, and never level.
void SetRatio(const RCL::DoubleC& zenith)
{
    if (zenith != PI / 2)
        GetValues().SetDouble(ManualSlope, zenith > PI / 2 ? PI - zenith : zenith);
    else if (!GetValues().GetDouble(ManualSlope).IsValid())
        GetValues().SetDouble(ManualSlope, std::atan(2.0));
}

void ShowRatio(L& line)
{
    SetRatio(GetValues().GetDouble(ManualSlope));
    line.GetGradeInputCtrl()->SetFormat(GetProjectConfig().m_eSlopeFormat);
    line.SetValueStd(GetValues().GetDouble(ManualSlope).GetDbl());
}

void ShowDtms(L& line)
{
    auto& choice = *line.GetComboBoxInputCtrl();
    choice.SetEmpty();
    for (const auto& dtm : GetTask().GetDTMs())
        choice.AddItemStr(dtm->GetDtmName());
    choice.SetSelectedId(GetTask().GetData().define.dtmIndex);
    EnableIfChoice(line);
}
} // namespace

bool HasDtms()
{
    return GetTask().GetDTMFromDb();
}

void ShowHingeModes(L& line, const std::vector<long>& modes)
{
    constexpr unsigned short NAMES[] = {T::HingeAbsolute, T::HingeToLine, T::HingeOnLine, T::HingeToDtm,
                                        T::HingeToSurface};
    auto& choice = *line.GetComboBoxInputCtrl();
    choice.SetEmpty();
    for (const long mode : modes)
        choice.AddItemTok(NAMES[mode], APPL_Road, mode);
    choice.SetSelectedId(GetValues().GetLong(HingeMode));
    EnableIfChoice(line);
}

std::unique_ptr<L> CreateSlopeLine(long id)
{
    switch (id) {
    case ID_HingeMode:
        return Bind(
            {.kind = L::IC_ComboBox, .label = T::HingeFrom}, [](L&) {},
            [](L& line) { GetValues().SetLong(HingeMode, line.GetSelectedId()); });
    case ID_HingeOffset:
        return Bind(
            {.kind = L::IC_Distance, .label = T::DefinedHingeOffset},
            [](L& line) {
                line.SetValueStd(GridDistToGroundDist(GetValues().GetDouble(DefinedHingeOffset)).GetDbl());
                EnableUnlessOnLine(line);
            },
            [](L& line) { GetValues().SetDouble(DefinedHingeOffset, GroundDistToGridDist(line.GetValueStd())); });
    case ID_HingeHeight:
        return Bind({.kind = L::IC_Distance}, ShowHingeHeight,
                    [](L& line) { GetValues().SetDouble(GetHeightId(), line.GetValueStd()); });
    case ID_SlopeSide:
        return GUI::MakeLine({.kind = L::IC_ComboBox,
                              .label = T::SlopeSide,
                              .value = {[] { return GetValues().GetLong(SlopeSide); },
                                        [](long side) { GetValues().SetLong(SlopeSide, side); }},
                              .choices = {Choice(T::RightCut, SIDE_RightCut), Choice(T::LeftCut, SIDE_LeftCut),
                                          Choice(T::RightFill, SIDE_RightFill), Choice(T::LeftFill, SIDE_LeftFill)}});
    case ID_SlopeRatio:
        return Bind({.kind = L::IC_ZenithGrade, .label = T::SlopeRatio}, ShowRatio,
                    [](L& line) { SetRatio(line.GetValueStd()); });
    case ID_Dtm:
        return Bind({.kind = L::IC_ComboBox, .label = T::DtmChoice}, ShowDtms,
                    [](L& line) { GetTask().SetSelectedDTM(line.GetSelectedId()); });
    default:
        return nullptr;
    }
}
} // namespace VK
