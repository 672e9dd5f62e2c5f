#include "Common/StationBase/MeasCtrl/Functions.h"

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/System.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "NimboCore/Ports/NimboInterfController.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/ReturnCodes.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SyncManager.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Numerix/Angle.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Screenkit/Application.h"
#include "Toolbox/Log.h"

#include <limits>
#include <numbers>

namespace WBL {
namespace {
using NMN::NimboSystemAccessorC;

double GetAzimuthCorrection()
{
    WPI::InstrumentSetupC setup;
    UTL_VERIFY(setup.Get());
    return setup.GetDeltaAzimuthCorrection();
}

// Modules of the sensor, and where their numbers begin among the return codes of the remote commands
struct ModuleT {
    const wchar_t* name;
    unsigned long first;
};
constexpr unsigned long FIRST_MODULE = 600;
constexpr ModuleT Modules[] = {{L"ANG", 256},   {L"ATA", 512},  {L"EDM", 768},  {L"TMC", 1280},
                               {L"MOT", 1792},  {L"CSV", 4096}, {L"AUT", 8704}, {L"ICD", 12288},
                               {L"KDM", 12544}, {L"NMN", 0},    {L"COV", 0},    {L"LOV", 0}};
} // namespace

double ConvertAz2Hz(double azimuth)
{
    return MAT::AdjustAngle(azimuth - GetAzimuthCorrection());
}

double ConvertHz2Az(double hz, double v)
{
    return MAT::AdjustAngle(hz + GetAzimuthCorrection() + (v > std::numbers::pi ? std::numbers::pi : 0));
}

double ConvertVAngle2Face1(double v)
{
    return v >= std::numbers::pi ? 2 * std::numbers::pi - v : v;
}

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

unsigned long GetFirmwareVersion()
{
    auto* const configurator = NimboSystemAccessorC::getNimboConfigurator();
    NCF::NimboVersionC version;
    if (configurator)
        configurator->getVersion(version);
    return version.m_aoEntries[0].getVersionAsInt();
}

void ConvertSensorError(RetCodeT code, StringC& module, unsigned long& number, bool& isError)
{
    const auto bits = static_cast<std::uint32_t>(code);
    const unsigned long index = ((bits >> 20) & 0x7FF) - FIRST_MODULE;
    isError = (bits >> 31) != 0;
    module = L"General";
    number = bits & 0xFFF;
    if (index >= std::size(Modules))
        return;
    module = Modules[index].name;
    number += Modules[index].first;
}

WPI::InstrumentSetupC GetSetupInForce()
{
    WPI::InstrumentSetupC setup;
    UTL_VERIFY(setup.Get());
    return setup;
}

bool ActivateRemoteWmxIntrumentSetup(WPI::InstrumentSetupC* setup)
{
    if (!setup)
        return false;
    if (CCF::HasProperty(CCF::PROP_REMOTE)) {
        auto* const configurator = NimboSystemAccessorC::getNimboConfigurator();
        if (!configurator || !configurator->getSyncManager())
            return false;
        if (auto* const onBoard = configurator->getSyncManagerOnboardInterface())
            onBoard->oneShotSetInstrumentSetupConfig(false);
    }
    if (!setup->Activate())
        return false;
    FollowStationWithScale();
    return true;
}

// Who calls this has put it into force as the data job, which tells it from others of that name.
void SetSetupFixPtJob(const StringC& job)
{
    using SystemT = ABL::AppSystemInfoC;
    const auto* const inForce = SystemT::GetDataJobDbInfo();
    if (!inForce || inForce->GetJobName() != job)
        return;
    const UTL::RefPtrC<SetupModelC> setup(new SetupModelC);
    setup->LoadFromArchive();
    setup->SetFixpointJob({*inForce, SystemT::GetActiveJobId(ABL::JobHelperC::JUT_DataJob).device});
    setup->StoreToArchive();
}

bool SetSystemTime(TimeBaseT base, const YmdhmsT& time)
{
    BSS::TIM::YmdhmsC now;
    now.m_unYear = time.year;
    now.m_ucMonth = time.month;
    now.m_ucDay = time.day;
    now.m_ucHour = time.hour;
    now.m_ucMinute = time.minute;
    now.m_ucSecond = time.second;
    now.setTimeBase(base);
    return now.makeToCurrentTime() == RC_OK;
}

void LogTime(unsigned long id)
{
    if (auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController())
        system->idLoggerWithTime(id);
}

bool WriteToPort(unsigned char port, std::string_view data)
{
    auto* const configurator = NimboSystemAccessorC::getNimboConfigurator();
    auto* const interfaces = configurator ? configurator->getNimboInterfaceController() : nullptr;
    if (!interfaces || data.size() > std::numeric_limits<unsigned short>::max())
        return false;
    return interfaces->writeToPort(port, reinterpret_cast<const unsigned char*>(data.data()),
                                   static_cast<unsigned short>(data.size())) == RC_OK;
}
} // namespace WBL
