#include "Common/Veltrak/Shell/ObjectKinds.h"

#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
namespace {
using O = ObjectKindT;
constexpr unsigned short NONE = GUI::TextT::NoToken;

constexpr ObjectInfoT OBJECTS[] = {
    {O::Stringline, 10041, "Stl", T::StringlineMethod, T::StakeStringlineTitle, T::CheckStringlineTitle,
     T::ChooseStringline, T::StringlineTasks, T::PickLine, T::StringlineGeneralHelp, T::StringlineStakeHelp,
     T::StringlineInfoHelp, T::StringlinePlotHelp, T::StringlineDefineHelp},
    {O::Slope, 10043, "Slp", T::SlopeMethod, T::StakeSlopeTitle, T::CheckSlopeTitle, T::ChooseSlope, T::SlopeTasks,
     T::PickSlope, T::SlopeGeneralHelp, T::SlopeStakeHelp, T::SlopeInfoHelp, T::SlopePlotHelp, T::SlopeDefineHelp},
    {O::XSlope, 10042, "XSl", T::XSlopeMethod, T::StakeXSlopeTitle, T::CheckXSlopeTitle, T::ChooseXSlope,
     T::XSlopeTasks, T::PickXSlope, T::XSlopeGeneralHelp, T::XSlopeStakeHelp, T::XSlopeInfoHelp, T::XSlopePlotHelp,
     T::XSlopeDefineHelp},
    {O::ManualSlope, 10043, "MSl", T::ManualSlopeMethod, T::StakeSlopeTitle, T::CheckSlopeTitle, T::ChooseSlope,
     T::ManualSlopeTasks, T::PickHinge, T::SlopeGeneralHelp, T::SlopeStakeHelp, T::SlopeInfoHelp, T::SlopePlotHelp,
     T::ManualSlopeDefineHelp},
    {O::Crown, 10046, "Cro", T::CrownMethod, T::StakeCrownTitle, T::CheckCrownTitle, T::ChooseCrown, T::CrownTasks,
     T::PickCrown, T::CrownGeneralHelp, T::CrownStakeHelp, T::CrownInfoHelp, T::CrownPlotHelp, T::CrownDefineHelp},
    {O::Layer, 10045, "Lay", T::LayerMethod, T::StakeLayerTitle, T::CheckLayerTitle, T::ChooseLayer, T::LayerTasks,
     NONE, T::LayerGeneralHelp, T::LayerStakeHelp, T::LayerLinesHelp, T::LayerPlotHelp, T::LayerDefineHelp},
    {O::IndivStringline, 10041, "ISt", T::IndivLineTask, T::StakeIndivLineTitle, T::CheckIndivLineTitle,
     T::ChooseIndivLine, T::IndivLineTasks, T::PickLine, NONE, NONE, NONE, NONE, NONE},
    {O::Dtm, 10044, "DTM", T::DtmMethod, NONE, T::CheckDtmTitle, T::ChooseDtm, T::DtmTasks, NONE, T::DtmGeneralHelp,
     NONE, T::DtmInfoHelp, NONE, T::DtmDefineHelp},
    {O::None, 0, "", NONE, NONE, NONE, NONE, NONE, NONE, NONE, NONE, NONE, NONE, NONE},
};
} // namespace

const ObjectInfoT& GetObjectInfo(long setoutType)
{
    return *std::ranges::find(OBJECTS, GetObjectKind(setoutType), &ObjectInfoT::kind);
}
} // namespace VK
