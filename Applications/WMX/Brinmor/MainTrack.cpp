#include "Applications/WMX/Brinmor/MainTrack.h"

#include "Appframe/Lines/ComboLineFactory.h"
#include "Applications/WMX/Brinmor/BrinmorAppl.h"
#include "Registry/Lines.h"
#include "Registry/Texts10142.h"
#include "Screenkit/Lines.h"

namespace BMR {
MainTrackControllerC::MainTrackControllerC(WmxBrinmorApplC& application) : m_oApplication(application)
{
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(TXT10142::ReadyTitle);
    auto* const dialog = AddDialog(0, std::make_unique<GUI::StandardDialogC>(APPLICATION), true);
    for (const unsigned short line : {LIN::HzAngleCtrlC, LIN::VAngleCtrlC, LIN::SlopeDistCtrlC})
        ABL::AddNumberedLine(*dialog, line, GetSurveyModel());
    SetFunctionKey(F1, {TXT10142::START, APPLICATION});
}

void MainTrackControllerC::SetResectionAccuracy(double, double) {}

void MainTrackControllerC::OnF1Pressed()
{
    IsTracking() ? StopDist() : StartTracking();
}

MLK::TrackControllerC::OptionsT MainTrackControllerC::GetOptions() const
{
    return {.restarts = m_oApplication.GetConfigModel().autoTracking, .samples = 20};
}

void MainTrackControllerC::OnTrackingChanged(bool isTracking)
{
    m_oApplication.GetComInterface().SendEvent(isTracking ? MID_WMX_V_TrackingStarted() : MID_WMX_V_TrackingStopped());
}

bool MainTrackControllerC::OnPrismFound()
{
    m_oApplication.GetComInterface().SendEvent(MID_WMX_V_PrismFound());
    return true;
}

void MainTrackControllerC::OnPosition(bool isPredicted)
{
    m_oApplication.GetComInterface().SendTrackingData(GetSurveyModel()->GetMeas(), GetSurveyModel()->GetPosition(),
                                                      isPredicted);
}

void MainTrackControllerC::OnRecognitionBegins() {}

void MainTrackControllerC::OnLockRefused() {}

MLK::WindowT MainTrackControllerC::ChooseWindow(long, MLK::DirectionT telescope) const
{
    return MLK::WindowAround(telescope);
}
} // namespace BMR
