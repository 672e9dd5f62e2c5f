#include "Common/StationBase/MeasCtrl/SensorState.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/ReturnCodes.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Screenkit/Application.h"
#include "Toolbox/Log.h"

namespace WBL {
using NMN::NimboSystemAccessorC;

bool CheckSensorConnection(bool ask)
{
    const auto* const status = NimboSystemAccessorC::getNimboStatusController();
    if (status && status->isSensorConnected())
        return true;
    if (!ask)
        return false;
    ABL::MsgDefC lost(MSG::ConnectionLost, 0);
    if (!CCF::HasProperty(CCF::PROP_REMOTE)) // else there is no connection to choose
        lost.SetResultMask(ABL::AnswerT::MBR_OK);
    if (ABL::ShowMessage(lost) == ABL::AnswerT::MBR_Conf)
        GUI::AppMgntC::ShowController(ABL::ControllerFactoryContainerC::CreateController(CTR::RemoteInstrument));
    return false;
}

bool CheckCompensator()
{
    using HandlerT = MeasErrorHandlerC;
    WPI::MeasConfigC config;
    UTL_VERIFY(config.Get());
    const auto status = GetCompensatorStatus();
    if (!config.GetCompensatorMode() || (status != CS_Tilt && status != CS_OutOfRange))
        return true;
    HandlerT().HandleMeasError(status == CS_Tilt ? HandlerT::ME_Tilt : HandlerT::ME_NoFullCorrection,
                               HandlerT::MS_Inclination, 0);
    return false;
}

bool IsFullyCorrected(const WPI::MeasDataC& meas)
{
    const auto code = meas.getRetCode();
    return code != WPI::RCW::NO_FULL_CORRECTION && code != WPI::RCW::ANGLE_NO_FULL_CORRECTION;
}

CompensatorStatusT GetCompensatorStatus()
{
    const auto* const status = NimboSystemAccessorC::getNimboStatusController();
    return status ? static_cast<CompensatorStatusT>(status->getCompensatorStatus()) : CS_Unknown;
}

OBS::SubjectC* GetCompensatorStatusSubjectHandle()
{
    auto* const status = NimboSystemAccessorC::getNimboStatusController();
    return status ? status->getCompensatorStatusSubject() : nullptr;
}

bool HasMotors()
{
    return WPI::Sensor() && WPI::Sensor()->IsDeviceAvailable(NSC::DEV_MOTORS);
}

AutomationStateT GetAutomationState()
{
    switch (SensorSupervisorC::Instance()->GetAutState()) {
    case NSC::AUT_LOCKED_IN:
        return AS_LockedIn;
    case NSC::AUT_PREDICTION:
        return AS_Prediction;
    case NSC::AUT_QTK_SEARCHING:
        return AS_QtkSearch;
    case NSC::AUT_READY:
        return AS_Ready;
    case NSC::AUT_RELOCKING:
        return AS_Relocking;
    case NSC::AUT_ZS_SEARCHING:
        return AS_ZsSearch;
    default:
        return AS_Unknown;
    }
}

bool LockIn()
{
    auto* const system = NimboSystemAccessorC::getNimboSystemController();
    return system && system->lockIn() == RC_OK;
}

bool LockOut()
{
    auto* const system = NimboSystemAccessorC::getNimboSystemController();
    return system && system->lockOut() == RC_OK;
}
} // namespace WBL
