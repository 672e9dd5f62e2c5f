#include "Applications/WMX/RefLine/StakeScreen.h"

#include "Applications/WMX/RefLine/Lines.h"
#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "Common/StationBase/MeasCtrl/BullsEyeDrawCtrl.h"
#include "Registry/Texts.h"

namespace REF {
using STO::OrientationT;

STO::GuidanceT StakeModelC::GetGuidance() const
{
    STO::GuidanceT way = StakeoutModelC::GetGuidance();
    if (GetSettings().m_eOrientation != OrientationT::Reference)
        return way;
    way.forward = m_oDeltaAlong;
    way.right = m_oDeltaOffset;
    if (m_oCourse && !m_oCourse->radius) {
        way.reflectorUp = Difference(0, way.forward);
        way.reflectorRight = Difference(0, way.right);
    }
    return way;
}

void StakePageC::AddPointLines()
{
    SetHelpStr(Text(m_oModel.GetSettings().IsPolar() ? T::PolarHelp : T::OrthogonalHelp));
    StakePageDialogC::AddPointLines();
}

// From 9°33' on, minutes and seconds have no room and no use.
void StakePageC::RefreshResults()
{
    constexpr double MAX_IN_FULL = 0.16666203703703705;
    using UnitT = GUI::UnitAngleC;
    StakePageDialogC::RefreshResults();
    auto* const line = GetLine(*this, ID_Right);
    auto* const angle = line ? line->GetAngleInputCtrl() : nullptr;
    if (!angle)
        return;
    if (UnitT::IsDegMinSecFormat() && std::abs(m_oModel.GetDifferences().hz.value_or(0)) > MAX_IN_FULL)
        angle->SetUnit(UnitT::Degree, 0, GUI::ConfigC::FullResolution);
    else
        angle->UseConfigUnit();
}

void StakePageC::RefreshBullsEye(WBL::BullsEyeDrawCtrlC& graphic, const STO::GuidanceT& way)
{
    StakePageDialogC::RefreshBullsEye(graphic, way);
    const auto& course = m_oModel.GetCourse();
    const ValueC turned = course ? Difference(course->bearing, m_oModel.GetDifferences().oriAngle) : ValueC();
    const bool isArc = course && course->radius;
    graphic.ShowOriLine(turned && !isArc);
    graphic.ShowOriArc(turned && isArc);
    if (isArc && m_oModel.GetSettings().m_eOrientation == OrientationT::Reference)
        graphic.SetOrientation(WBL::BullsEyeDrawCtrlC::OR_Arc);
    if (!turned)
        return;
    graphic.SetOriLine(-course->offset, *turned);
    graphic.SetOriArc(-course->offset, *turned, course->radius.value_or(0));
}

StakeScreenC::StakeScreenC(StakeModelC& model, WBL::ApplicationRunC run, SDI::PositionC::CoordinateSourceEnumT source)
    : StakeoutControllerC(model, std::move(run), source)
{
    model.SetRunningPtIdPrompt(Text(TXT::PointID));
}

void StakeScreenC::OnInitController()
{
    StakeoutControllerC::OnInitController();
    GetMapDialog()->ShowStationTouchIcon(true);
}

void StakeScreenC::OnControllerClosed(long code)
{
    StakeoutControllerC::OnControllerClosed(code);
    m_oLog.Complete(GetConfig());
}

std::unique_ptr<GUI::ControllerC> StakeScreenC::CreateConfigController()
{
    return std::make_unique<ConfigControllerC>(GetConfig());
}

void StakeScreenC::OnConfigChanged(unsigned short event, unsigned long record)
{
    StakeoutControllerC::OnConfigChanged(event, record);
    UpdateDisplay(GetSurveyState());
}

void StakeScreenC::SetMeasData(unsigned short handle)
{
    StakeoutControllerC::SetMeasData(handle);
    WBL::ShowTelescopeLine(*GetMapDialog(), GetStakeoutModel(), STO::TO_Telescope);
}

void StakeScreenC::OnEventArrived(unsigned short event, unsigned long datum)
{
    StakeoutControllerC::OnEventArrived(event, datum);
    if (SDI::PositionC tapped; event == ME_PositionSelected && GetSelectedPosition(tapped))
        GoOnWhenMeasured([=, this] { TurnTo(tapped, true); });
}
} // namespace REF
