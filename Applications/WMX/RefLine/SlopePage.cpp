#include "Applications/WMX/RefLine/SlopePage.h"

#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Applications/WMX/RefLine/Lines.h"
#include "Registry/Lines.h"
#include "Screenkit/TabbedDialog.h"

namespace REF {
using enum MaskItemT;

SlopePageDialogC* SlopePageDialogC::AddTo(GUI::TabbedDialogC& pages, RefLineModelC& model, ABL::SurveyModelC& survey,
                                          const MeasuredT& measured)
{
    const auto mask = ConfigMaskC::LoadConfigMaskDef();
    if (!model.m_oSlope.isUsed || !mask.visible)
        return nullptr;
    return pages.InsertPage(pages.GetPageCount() - 1, std::make_unique<SlopePageDialogC>(model, survey, measured, mask),
                            mask.name);
}

SlopePageDialogC::SlopePageDialogC(RefLineModelC& model, ABL::SurveyModelC& survey, const MeasuredT& measured,
                                   const ConfigMaskC& mask)
    : StandardDialogC(APPLICATION), m_poModel(&model), m_poSurvey(&survey), m_oMeasured(measured)
{
    SetHelpTok(T::SlopeHelp);
    long count = std::ssize(mask.lines);
    while (count > 0 && mask.lines[count - 1] <= HalfSpace)
        --count;
    for (long i = 0; i < count; ++i) {
        const bool isFixed = i < mask.fixedLines;
        if (mask.lines[i] == FullSpace) {
            isFixed ? InsertEmptyLineFix() : InsertEmptyLine();
        } else if (mask.lines[i] == HalfSpace) {
            isFixed ? InsertEmptyLineHalfFix() : InsertEmptyLineHalf();
        } else if (auto line = MakeItem(mask.lines[i])) {
            line->SetId(i + 1);
            isFixed ? AddCtrlFix(std::move(line)) : AddCtrl(std::move(line));
        }
    }
}

std::unique_ptr<L> SlopePageDialogC::MakeItem(MaskItemT item)
{
    static const std::map<MaskItemT, unsigned short> NUMBERED{{PointId, LIN::PointId},
                                                              {ReflectorHeight, LIN::ReflectorHeight},
                                                              {AntennaHeight, LIN::ReflectorHeight},
                                                              {Quality3D, LIN::Quality3D},
                                                              {Quality2D, LIN::Quality2D},
                                                              {RtkPositions, LIN::RtkPositions}};
    if (const auto line = NUMBERED.find(item); line != NUMBERED.end())
        return ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(line->second, m_poSurvey.Get());
    if (item < Chainage || item > Height)
        return nullptr;
    const bool isGrade = item == CurrentSlope || item == DesignSlope;
    auto line = GUI::MakeLine({.kind = isGrade ? L::IC_Grade : L::IC_Distance, .state = L::CS_FocusUnable});
    m_aValueLines.emplace_back(line.get(), item);
    return line;
}

SlopePageDialogC::ShownT SlopePageDialogC::Get(MaskItemT item) const
{
    const RefLineModelC& model = *m_poModel;
    const MeasuredT& at = m_oMeasured;
    const ValueC fill = at.slope.cutFill;
    switch (item) {
    case Chainage:
        return {T::Chainage, model.GetChainage(at.along)};
    case CurrentSlope:
        return {T::CurrentSlope, at.slope.grade};
    case CutFill:
        if (!fill || !model.m_oSlope.IsOnItsSide(at.offset))
            return {T::ItemCutFill, {}};
        return {*fill < 0 ? T::SlopeCut : T::SlopeFill, std::abs(*fill)};
    case DesignSlope:
        return {T::DesignSlope, model.m_oSlope.grade};
    case Offset:
        return {T::DeltaOffset, at.offset};
    case HingeOffset:
        return {T::FromHinge, at.slope.offset};
    case DistanceToReference:
        return {model.ByKind(T::SlopeDistLine, T::SlopeDistArc), at.slope.distanceToReference};
    case DistanceToHinge:
        return {T::SlopeDistHinge, at.slope.distance};
    case AboveReference:
        return {model.ByKind(T::SlopeAboveLine, T::SlopeAboveArc), at.aboveDesign};
    case AboveHinge:
        return {T::AboveHinge, at.slope.height};
    case Along:
        return {model.ByKind(T::DeltaLine, T::DeltaArc), at.along};
    case ToEnd:
        return {model.ByKind(T::DeltaLineEnd, T::DeltaArcEnd), at.toEnd};
    case StartChainage:
        return {T::StartChainage, model.GetDefinition().chainage};
    case Northing:
        return {T::LocalNorthing, Known(at.point.GetY())};
    case Easting:
        return {T::LocalEasting, Known(at.point.GetX())};
    default:
        return {T::LocalHeight, Known(at.point.GetZ())};
    }
}

// On the other side of the reference only the offsets are shown.
void SlopePageDialogC::RefreshControls()
{
    for (const auto& [line, item] : m_aValueLines) {
        const auto [label, value] = Get(item);
        const bool isShown =
            item == Offset || item == HingeOffset || m_poModel->m_oSlope.IsOnItsSide(m_oMeasured.offset);
        line->GetTextCtrl()->SetTextTok(static_cast<unsigned short>(label), APPLICATION);
        if (item == Chainage || item == StartChainage)
            AsChainage(line, m_poModel->GetConfigModel().m_eChainageFormat);
        ShowValue(*line, isShown ? value : ValueC());
    }
}
} // namespace REF
