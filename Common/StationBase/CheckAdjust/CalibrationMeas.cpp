#include "Common/StationBase/CheckAdjust/CalibrationMeas.h"

#include "Appframe/Shell/Message.h"
#include "NimboCore/Sensor/ReturnCodes.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Registry/Messages.h"

#include <optional>

namespace WBL {
namespace {
using NMN::NimboSystemAccessorC;

// None: broken off by the user, or the instrument is switched off
std::optional<RetCodeT> Measure()
{
    auto* const system = NimboSystemAccessorC::getNimboSystemController();
    if (!system)
        return CPI::RC_MISSING;

    GUI::MessageDialogC wait;
    ABL::MsgDefC(MSG::DoNotTouch).ApplyTo(wait);
    std::optional<RetCodeT> result;
    OBS::ObserverC observer([&](unsigned short, unsigned long code) {
        result = static_cast<RetCodeT>(code);
        wait.AbortExecute();
    });
    observer.Attach(system->getCalibrationMeasSubject());
    if (const RetCodeT code = system->doCalibrationMeas(); code != CPI::RC_OK)
        return code;
    if (!result)
        wait.Execute();
    if (!result)
        system->stopPositioning(); // ends whatever job the sensor has
    return result;
}

CalibrationMeasT EvaluateMeasResult(std::optional<RetCodeT> code)
{
    if (!code)
        return CalibrationMeasT::Abort;
    if (*code == CPI::RC_OK)
        return CalibrationMeasT::Done;
    const auto answer = *code == WPI::RCE::QTK_NO_TARGETS ? ABL::ShowMessage(MSG::AskRetrySearch)
                                                          : ABL::ShowMessage(MSG::CompensatorUnsteady);
    return answer == ABL::AnswerT::MBR_Retry ? CalibrationMeasT::Retry : CalibrationMeasT::Abort;
}
} // namespace

CalibrationMeasT MeasureFirstFace(bool withQtk)
{
    auto* const system = NimboSystemAccessorC::getNimboSystemController();
    const RetCodeT code = system ? system->startNewCalibration(withQtk) : CPI::RC_MISSING;
    return EvaluateMeasResult(code == CPI::RC_OK ? Measure() : code);
}

CalibrationMeasT MeasureSecondFace()
{
    return EvaluateMeasResult(Measure());
}
} // namespace WBL
