#include "Common/Veltrak/Settings/InfoPageConfig.h"

#include "Appframe/Shell/ComboLineFactory.h"
#include "Common/Veltrak/Setout/Values.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Registry/Lines.h"

namespace VK {
namespace {
using CaptionT = std::pair<long, unsigned short>;
constexpr CaptionT CAPTIONS[] = {{VAL::DtmTask, T::DtmTask},
                                 {VAL::DtmName, T::DtmName},
                                 {VAL::DtmHeight, T::DtmHeight},
                                 {VAL::DtmHeightDiff, T::DtmHeightDiff},
                                 {VAL::FlowDirection, T::FlowDirection},
                                 {VAL::FlowRatio, T::FlowRatio},
                                 {VAL::SecondDtmName, T::SecondDtmName},
                                 {VAL::SecondDtmHeight, T::SecondDtmHeight},
                                 {VAL::SecondDtmHeightDiff, T::SecondDtmHeightDiff},
                                 {VAL::SecondFlowDirection, T::SecondFlowDirection},
                                 {VAL::SecondFlowRatio, T::SecondFlowRatio},
                                 {VAL::DefinedChainage, T::DefinedChainage},
                                 {VAL::DefinedChainageShown, T::DefinedChainage},
                                 {VAL::CurrentChainage, T::CurrentChainage},
                                 {VAL::ChainageIncrement, T::ChainageIncrement},
                                 {VAL::CentrelineOffset, T::CentrelineOffset},
                                 {VAL::CentrelineHeightDiff, T::CentrelineHeightDiff},
                                 {VAL::DeltaChainage, T::DeltaChainage},
                                 {VAL::CentrelineTangent, T::CentrelineTangent},
                                 {VAL::CentrelineHeight, T::CentrelineHeight},
                                 {VAL::CentrelineRadius, T::CentrelineRadius},
                                 {VAL::ToTangentPoint, T::ToTangentPoint},
                                 {VAL::ToVerticalTangentPoint, T::ToVerticalTangentPoint},
                                 {VAL::CentrelineGrade, T::CentrelineGrade},
                                 {VAL::CentrelineElement, T::CentrelineElement},
                                 {VAL::ProfileSquareOffset, T::ProfileSquareOffset},
                                 {VAL::ProfileLength, T::ProfileLength},
                                 {VAL::ProfileEndHeight, T::ProfileEndHeight},
                                 {VAL::ProfileEndHeightDiff, T::ProfileEndHeightDiff},
                                 {VAL::DesignEasting, T::DesignEasting},
                                 {VAL::DesignNorthing, T::DesignNorthing},
                                 {VAL::DesignHeight, T::DesignHeight},
                                 {VAL::DirectionToPoint, T::DirectionToPoint},
                                 {VAL::DistanceToPoint, T::DistanceToPoint},
                                 {VAL::CurrentDesignEasting, T::CurrentDesignEasting},
                                 {VAL::CurrentDesignNorthing, T::CurrentDesignNorthing},
                                 {VAL::CurrentDesignHeight, T::CurrentDesignHeight},
                                 {VAL::MeasuredEasting, T::MeasuredEasting},
                                 {VAL::MeasuredNorthing, T::MeasuredNorthing},
                                 {VAL::MeasuredHeight, T::MeasuredHeight},
                                 {VAL::CrownTask, T::CrownTask},
                                 {VAL::CrownSide, T::CrownSide},
                                 {VAL::CrownLineName, T::CrownLineName},
                                 {VAL::LeftXSlope, T::LeftXSlope},
                                 {VAL::RightXSlope, T::RightXSlope},
                                 {VAL::CurrentXSlope, T::CurrentXSlope},
                                 {VAL::DeltaHeightLeft, T::DeltaHeightLeft},
                                 {VAL::DeltaHeightRight, T::DeltaHeightRight},
                                 {VAL::LeftXSlopeHeightDiff, T::LeftXSlopeHeightDiff},
                                 {VAL::RightXSlopeHeightDiff, T::RightXSlopeHeightDiff},
                                 {VAL::CrownHeightDiff, T::CrownHeightDiff},
                                 {VAL::CrownLineOffset, T::CrownLineOffset},
                                 {VAL::CrownLineHeightDiff, T::CrownLineHeightDiff},
                                 {VAL::LeftWidth, T::LeftWidth},
                                 {VAL::RightWidth, T::RightWidth},
                                 {VAL::LayerName, T::LayerName},
                                 {VAL::LayerTask, T::LayerTask},
                                 {VAL::LayerOffset, T::LayerOffset},
                                 {VAL::LayerHeightDiff, T::LayerHeightDiff},
                                 {VAL::SlopeTask, T::SlopeTask},
                                 {VAL::HingeName, T::HingeName},
                                 {VAL::SlopeEndName, T::SlopeEndName},
                                 {VAL::SlopeOffset, T::SlopeOffset},
                                 {VAL::SlopeHeightDiff, T::SlopeHeightDiff},
                                 {VAL::RailHeightDiff, T::RailHeightDiff},
                                 {VAL::HingeOffset, T::HingeOffset},
                                 {VAL::HingeHeightDiff, T::HingeHeightDiff},
                                 {VAL::SlopeEndOffset, T::SlopeEndOffset},
                                 {VAL::SlopeEndHeightDiff, T::SlopeEndHeightDiff},
                                 {VAL::DesignSlope, T::DesignSlope},
                                 {VAL::SlopeDistanceToHinge, T::SlopeDistanceToHinge},
                                 {VAL::SlopeInGon, T::SlopeInGon},
                                 {VAL::SlopeInDegrees, T::SlopeInDegrees},
                                 {VAL::SlopeInPercent, T::SlopeInPercent},
                                 {VAL::CurrentSlope, T::CurrentSlope},
                                 {VAL::RailHeight, T::RailHeight},
                                 {VAL::DeltaOffset, T::DeltaOffset},
                                 {VAL::DeltaHeight, T::DeltaHeight},
                                 {VAL::StringlineOffset, T::StringlineOffset},
                                 {VAL::StringlineHeightDiff, T::StringlineHeightDiff},
                                 {VAL::StakeOffset, T::StakeOffset},
                                 {VAL::StakeHeightDiff, T::StakeHeightDiff},
                                 {VAL::StringlineName, T::StringlineName},
                                 {VAL::StringlineTask, T::StringlineTask},
                                 {VAL::CurrentOffsetAngle, T::CurrentOffsetAngle},
                                 {VAL::XSlopeTask, T::XSlopeTask},
                                 {VAL::LeftLineName, T::LeftLineName},
                                 {VAL::RightLineName, T::RightLineName},
                                 {VAL::XSlope, T::XSlope},
                                 {VAL::ReferenceSide, T::ReferenceSide},
                                 {VAL::ReferenceLineOffset, T::ReferenceLineOffset},
                                 {VAL::XSlopeOffset, T::XSlopeOffset},
                                 {VAL::ReferenceLineHeightDiff, T::ReferenceLineHeightDiff},
                                 {VAL::XSlopeHeightDiff, T::XSlopeHeightDiff},
                                 {VAL::LeftLineOffset, T::LeftLineOffset},
                                 {VAL::RightLineOffset, T::RightLineOffset},
                                 {VAL::LeftLineHeightDiff, T::LeftLineHeightDiff},
                                 {VAL::RightLineHeightDiff, T::RightLineHeightDiff},
                                 {VAL::SquareOffset, T::SquareOffset},
                                 {VAL::XSlopeWidth, T::XSlopeWidth},
                                 {VAL::ManualHeight, T::ManualHeight},
                                 {VAL::DefinedOffsetAngle, T::DefinedOffsetAngle},
                                 {VAL::SecondLineName, T::SecondLine},
                                 {VAL::SecondLineChainage, T::SecondLineChainage},
                                 {VAL::SecondLineOffset, T::SecondLineOffset},
                                 {VAL::SecondLineHeightDiff, T::SecondLineHeightDiff},
                                 {VAL::SecondLineDefinedOffset, T::SecondLineDefinedOffset},
                                 {VAL::SecondLineDefinedHeightDiff, T::SecondLineDefinedHeightDiff}};

unsigned short GetFactoryName(long lineId, unsigned long applId)
{
    const auto* const factory =
        ABL::ComboLineFactoryContainerC::GetFactory(static_cast<unsigned short>(lineId), applId);
    return factory ? factory->GetNameTok() : GUI::TextT::NoToken;
}
} // namespace

InfoPageConfigC::InfoPageConfigC(long setoutType, unsigned short nameTok, MenuConfigC lines,
                                 const std::vector<long>& defaults)
    : m_lSetoutType(setoutType), m_unNameTok(nameTok), m_aoLines(std::move(lines))
{
    for (MenuItemT& line : m_aoLines) {
        if (line.token == GUI::TextT::NoToken)
            line.token = GetFactoryName(line.id, line.applId);
    }
    m_aoLines.push_back({VAL::HalfSpace, TXT::LineSpaceHalf});
    m_aoLines.push_back({VAL::FullSpace, TXT::LineSpaceFull});
    m_alDefaults.fill(VAL::HalfSpace);
    std::copy_n(defaults.begin(), std::min(defaults.size(), m_alDefaults.size()), m_alDefaults.begin());
}

MenuItemT InfoPageConfigC::GetRoadLine(long lineId)
{
    if (lineId == VAL::Quality3D)
        return {lineId, GetFactoryName(LIN::Quality3D, 0), APPL_Road};
    const auto* const found = std::ranges::find(CAPTIONS, lineId, &CaptionT::first);
    return {lineId, found == std::end(CAPTIONS) ? MenuItemT().token : found->second, APPL_Road};
}

const MenuItemT* InfoPageConfigC::FindLine(long lineId) const
{
    const auto found = std::ranges::find(m_aoLines, lineId, &MenuItemT::id);
    return found == m_aoLines.end() ? nullptr : &*found;
}

InfoPageConfigC::MaskT InfoPageConfigC::LoadInfoMask() const
{
    MaskT mask = m_alDefaults;
    CPI::ConfigSetArchiveC archive(APPL_Road, m_lSetoutType);
    if (!IsArchiveVersionValid(archive))
        return mask;
    for (long& line : mask) {
        long stored = line;
        archive >> stored;
        if (FindLine(stored))
            line = stored;
    }
    return mask;
}

bool InfoPageConfigC::StoreInfoMask(const MaskT& mask)
{
    CPI::ConfigSetArchiveC archive(APPL_Road, m_lSetoutType, ARCHIVE_VERSION);
    for (const long line : mask)
        archive << line;
    if (!archive.Store())
        return false;
    m_oSubject.Notify(EV_InfoMaskStored, m_lSetoutType);
    return true;
}
} // namespace VK
