#include "Applications/WMX/Dravik/SingleMeasShot.h"

#include "Applications/WMX/Dravik/Messages.h"
#include "Common/StationBase/MeasCtrl/DistanceMeasProcedure.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Screenkit/Desktop.h"
#include "Toolbox/Log.h"

namespace DVK {
using MeasT = SDI::WMXMeasDataC;

SingleMeasShotC::SingleMeasShotC(MachinePcC& pc) : m_oPc(pc)
{
    SetTxtApplicationId(APPLICATION);
    SetSurveyModel(UTL::MakeRef<WBL::SurveyModelC>().Get());
}

void SingleMeasShotC::OnControllerActivated()
{
    m_oErrorHandler.Attach();
    ControllerC::OnControllerActivated();
}

void SingleMeasShotC::OnControllerClosed(long code)
{
    FinishShot();
    m_oErrorHandler.Detach();
    m_oScreenLoan.GiveBack();
    ControllerC::OnControllerClosed(code);
}

void SingleMeasShotC::Borrow(const MLK::MeasChangeT& change)
{
    MLK::BorrowMeasConfig(m_oScreenLoan, change);
    OnConfigChanged(0, NCF::MeasurementConfigC::ID);
}

void SingleMeasShotC::Tell(unsigned short token)
{
    GUI::DesktopC::MessageShow(token, APPLICATION, GUI::MessageDialogC::MT_Note, false);
}

void SingleMeasShotC::StartShot(ShotT measured)
{
    if (m_fnMeasured)
        return;
    m_fnMeasured = std::move(measured);
    const bool isSet = MLK::BorrowMeasConfig(m_oShotLoan, [](WPI::MeasConfigC& config) {
        config.SetEDMMode(MeasT::EM_Standard);
        config.SetQTKMode(config.GetEDMKind() == MeasT::EK_RL ? MeasT::AM_Off : MeasT::AM_On);
    });
    if (!isSet)
        return FinishShot();
    m_oHourGlass.emplace();
    ActivateMeasurement();
    MeasTargetPoint({WBL::MeasMethodC::MI_Distance}, 0, 0);
}

void SingleMeasShotC::OnTargetPointMeasFinished(MeasResultT result)
{
    SetMeasData(GetDistanceProc()->GetMeasDataHandle());
    const auto meas = GetSurveyModel()->GetMeas();
    const auto position = GetSurveyModel()->GetPosition();
    const auto measured = m_fnMeasured;
    FinishShot();
    if (result != WBL::MeasMethodC::MR_Ok)
        UTL_LOG(UTL::LL_APPLFILE, "Search Prism Event: No Prism Found\n");
    else if (measured && MLK::IsMeasDataValid(meas))
        measured(meas, position);
    else
        ValidateMeasData();
}

void SingleMeasShotC::FinishShot()
{
    m_fnMeasured = nullptr;
    DeactivateMeasurement(EC_KEY_CONT);
    m_oShotLoan.GiveBack();
    m_oHourGlass.reset();
}
} // namespace DVK
