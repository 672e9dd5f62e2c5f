#include "Applications/WMX/SetsOfAngles/ErrorHandler.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Applications/WMX/SetsOfAngles/Screens.h"
#include "NimboCore/Wpi/Sensor.h"
#include "Registry/Commands.h"
#include "Screenkit/Desktop.h"

namespace SOA {
namespace {
using ABL::AnswerT;
using H = WBL::MeasErrorHandlerC;

enum class KindT { Distance, Recognition, Incline, Retry };

struct ErrorT {
    H::MeasErrorT error;
    MSG::MessageT message;
    KindT kind;
};
constexpr ErrorT ERRORS[] = {{H::ME_Range, MSG::DistanceOutOfRange, KindT::Distance},
                             {H::ME_Timeout, MSG::DistanceTimedOut, KindT::Distance},
                             {H::ME_Weak, MSG::SignalTooWeak, KindT::Distance},
                             {H::ME_MultiTarget, MSG::SeveralTargets, KindT::Distance},
                             {H::ME_Fluctuation, MSG::BeamInterrupted, KindT::Distance},
                             {H::ME_Unsteady, MSG::TargetUnsteady, KindT::Distance},
                             {H::ME_SignalNoise, MSG::SignalNoisy, KindT::Distance},
                             {H::ME_Tilt, MSG::OutOfLevel, KindT::Incline},
                             {H::ME_NoFullCorrection, MSG::InclinationUncorrected, KindT::Incline},
                             {H::ME_NoTarget, MSG::AskSearchAgain, KindT::Retry},
                             {H::ME_Automation, MSG::RecognitionFailed, KindT::Recognition},
                             {H::ME_Accuracy, MSG::PositionNotReached, KindT::Retry}};

// Whatever the answer, the run stays on its target.
AnswerT ShowLevelMessage(const ABL::MsgDefC& message, short seconds)
{
    if (seconds == 0)
        return AnswerT::MBR_OK;
    GUI::MessageDialogC dialog;
    message.ApplyTo(dialog);
    dialog.SetAutoClose(seconds);
    dialog.SetFunctionKey(GUI::FunctionKeyI::F1, {TXT::LEVEL});
    dialog.Execute();
    if (dialog.GetResultAsFK() == GUI::FunctionKeyI::F1)
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::LevelLaserPlummetControllerC);
    return AnswerT::MBR_OK;
}
} // namespace

H::HandlingKindT SoaMeasErrorHandlerC::HandleMeasError(MeasErrorT error, MeasErrorSourceT source, unsigned long)
{
    const auto* const known = std::ranges::find(ERRORS, error, &ErrorT::error);
    if (known == std::end(ERRORS) || source == MS_Sensor || (source == MS_Distance && known->kind != KindT::Distance))
        return HK_None;
    const ABL::MsgDefC message(known->message, 0);
    const short seconds = m_oModel.GetSecondsForErrors();
    if (seconds == 0)
        GUI::DesktopC::MessageShow(message.GetText(), GUI::MessageDialogC::MT_Warning, true);
    const auto answer = known->kind == KindT::Incline
                            ? ShowLevelMessage(message, seconds)
                            : ABL::ShowMessageAutoClose(message, seconds, AnswerT::MBR_TimeOut);
    m_bHandled = true;
    m_bRemeasure = answer == AnswerT::MBR_OK || answer == AnswerT::MBR_Yes || answer == AnswerT::MBR_Retry;
    if (known->kind == KindT::Retry)
        return answer == AnswerT::MBR_Retry ? HK_Retry : HK_Declined;
    if (known->kind != KindT::Incline)
        WPI::Sensor()->ClearDistance();
    return HK_Handled;
}
} // namespace SOA
