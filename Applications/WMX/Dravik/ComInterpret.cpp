#include "Applications/WMX/Dravik/ComInterpret.h"

#include "Appframe/Jobs/DbHelpers.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Applications/WMX/Dravik/DravikAppl.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/SystemTime.h"
#include "Jobstore/DbDatabase.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Numerix/Angle.h"
#include "Registry/Texts10140.h"
#include "Screenkit/Desktop.h"

#include <ctime>

namespace DVK {
namespace {
using ABL::AppSystemInfoC;
using MLK::ALWAYS;
using MLK::In;
using MLK::ReplyT;
using UTL::LL_APPLFILE;
using enum DravikStateT;

struct RuleT {
    // The answer in other states; null: MID_E_InstrumentNotReady
    const MLK::MessageT<>* refusal = nullptr;

    bool isRemoteConfig = false;
};

ComProtocolC Ok(const ComProtocolC& request)
{
    return MID_A_DravikOk(request.GetHeader());
}

SDI::PositionC ToPosition(double east, double north, double height)
{
    return {SDI::LOCAL_GRID, {north, east, height}};
}

StringC GetInstrumentId()
{
    StringC id;
    WPI::Sensor()->GetInstrumentId(id);
    return id;
}

// Clockwise from the first corner to the second. None unless it is at least 1 gon wide and high
std::optional<MLK::WindowT> GetWindowBetween(const SDI::PositionC& corner1, const SDI::PositionC& corner2)
{
    const auto a = MLK::GetDirectionTo(corner1, 0), b = MLK::GetDirectionTo(corner2, 0);
    if (!a || !b || std::abs(MAT::CalcDirectionDifference(a->hz, b->hz)) < MLK::GON || std::abs(a->v - b->v) < MLK::GON)
        return std::nullopt;
    return MLK::WindowT{a->hz, b->hz, std::min(a->v, b->v), std::max(a->v, b->v)};
}
} // namespace

ReplyT ComInterpretC::Dispatch(RequestT request)
{
    using C = ComInterpretC;
    using CommandT = MLK::CommandT<C, RuleT>;
    constexpr RuleT REMOTE_CONFIG{.isRemoteConfig = true};
    static const CommandT COMMANDS[] = {
        {MID_C_TestDravik, ALWAYS, &C::InterpretTestDravik, {}},
        {MID_C_InitInstrument, ~In(Setup), &C::InterpretInitInstrument, {}},
        {MID_C_GetSetupResults, ALWAYS, &C::InterpretGetSetupResults, {}},
        {MID_C_GetInstrumentInfo, ALWAYS, &C::InterpretGetInstrumentInfo, {}},
        {MID_C_SetConfiguration, In(Ready), &C::InterpretSetConfiguration, REMOTE_CONFIG},
        {MID_C_TrackingStart, In(Ready), &C::InterpretTrackingStart, {}},
        {MID_C_TrackingStartAtPos, In(Ready), &C::InterpretTrackingStartAtPos, {}},
        {MID_C_TrackingStop, In(Ready, Tracking), &C::InterpretTrackingStop, {.refusal = &MID_E_StopRefused}},
        {MID_C_SearchManual, In(Ready, Tracking), &C::InterpretSearchManual, {}},
        {MID_C_SearchManualInWin, In(Ready, Tracking), &C::InterpretSearchManualInWin, REMOTE_CONFIG},
        {MID_C_TiepointCheck, In(Ready), &C::InterpretTiepointCheck, {}},
        {MID_C_SetTimeAndDate, ALWAYS, &C::InterpretSetTimeAndDate, {}},
        {MID_C_StartDravik, ALWAYS, &C::InterpretStartDravik, {}},
        {MID_C_StopDravik, ALWAYS, &C::InterpretStopDravik, {}},
        {MID_C_GetJobInfo, ALWAYS, &C::InterpretGetJobInfo, {}},
        {MID_C_UploadJob, In(Ready), &C::InterpretUploadJob, REMOTE_CONFIG},
        {MID_C_DownloadJob, In(Ready), &C::InterpretDownloadJob, {}},
        {MID_C_ShutdownInstrument, ~In(Setup, Searching), &C::InterpretStopDravik, {.refusal = &MID_E_CmdFailed}},
        {MID_C_UploadCnfSet, In(Ready), &C::InterpretUploadSet, REMOTE_CONFIG},
        {MID_C_DownloadCnfSet, In(Ready), &C::InterpretDownloadCnfSet, {}},
        {MID_C_UploadTrfSet, In(Ready), &C::InterpretUploadSet, REMOTE_CONFIG},
        {MID_C_DownloadTrfSet, In(Ready), &C::InterpretDownloadTrfSet, {}}};

    const auto* const command = std::ranges::find(COMMANDS, request.GetMsgId(), &CommandT::id);
    if (command == std::end(COMMANDS)) {
        if (request.GetMsgId() != 0)
            UTL_LOG(LL_APPLFILE, "InterpretMsg: Message ID not implemented\n");
        UTL_LOG(LL_APPLFILE, "Interpreting Unknown Message\n");
        return MID_E_MessageUnknown();
    }
    UTL_LOG(LL_APPLFILE, "Interpreting Command %s\n", command->name);
    if (command->rule.isRemoteConfig && !m_oApplication.GetConfigModel().remoteConfigAllowed)
        return MID_E_AutoConfigDisabled();
    if (const auto state = m_oApplication.GetDravikState(); (command->states & In(state)) == 0)
        return command->rule.refusal ? (*command->rule.refusal)() : MID_E_InstrumentNotReady(state);
    return command->run(*this, request).value_or(MID_E_ParameterInvalid());
}

void ComInterpretC::InterpretMsg(const ComProtocolC& command)
{
    const auto reply = Dispatch(command);
    if (reply.answer)
        m_oApplication.GetMachinePc().Answer(command, *reply.answer);
    if (reply.then)
        reply.then();
}

// --- Questions

ReplyT ComInterpretC::InterpretTestDravik(RequestT request)
{
    return Ok(request);
}

ReplyT ComInterpretC::InterpretInitInstrument(RequestT)
{
    WPI::InstrumentSetupC setup;
    if (!setup.Get())
        return MID_E_InstrumentError();
    const auto& station = setup.GetStationPosition();
    return MID_D_InitInfo(GetInstrumentId(), setup.GetStationId(), station.GetEast(), station.GetNorth(),
                          station.GetHeight(), setup.GetHorizOrientationCorrection());
}

ReplyT ComInterpretC::InterpretGetSetupResults(RequestT)
{
    return PackSetupResults(MID_D_SetupResults);
}

ReplyT ComInterpretC::InterpretGetInstrumentInfo(RequestT)
{
    WPI::CalibrationC calibration;
    WPI::PrismSearchConfigC search;
    WPI::MeasConfigC meas;
    if (!calibration.Get() || !search.Get() || !meas.Get())
        return MID_E_InstrumentError();
    CPI::ModjulC now;
    now.SetFromLocalTime();
    WPI::InstrumentInfoC instrument;
    WPI::Sensor()->GetInstrumentInfo(instrument);
    const auto& config = m_oApplication.GetConfigModel();
    const auto* const job = AppSystemInfoC::GetDataJobDbInfo();
    return MID_D_InstrumentInfo(
        now.GetMjd(), GetInstrumentId(), instrument.GetInstrumentSerialNum(),
        instrument.GetInstrumentFwVersion().getVersionAsInt(), config.GetAppVersion().getVersionAsInt(),
        calibration.GetCreationTime(), job ? job->GetJobName() : StringC(),
        AppSystemInfoC::GetCurrentConfigurationSet(), config.remoteConfigAllowed, config.autoRestart,
        search.GetLossOfLockPredictionDuration(), static_cast<U8>(search.GetLossOfLockSearchKind()),
        search.GetSearchWindowRangeHz(), search.GetSearchWindowRangeV(), search.GetWorkingAreaRangeHz(),
        search.GetWorkingAreaRangeV(), search.GetWorkingAreaCenterHz(), search.GetWorkingAreaCenterV(),
        search.GetWorkingAreaDistMin(), search.GetWorkingAreaDistMax(), meas.GetCompensatorMode());
}

ReplyT ComInterpretC::InterpretGetJobInfo(RequestT, const StringC& name)
{
    if (name.empty())
        return MID_E_ParameterInvalid();
    ODM::DbDatabaseInfoC job;
    for (bool more = ABL::JobHelperC::GetFirstDatabaseInfo(AppSystemInfoC::GetDefaultDevice(), job); more;
         more = ABL::JobHelperC::GetNextDatabaseInfo(job))
    {
        if (UTL::Compare(job.GetJobName(), name, true) == 0)
            return MID_D_JobInfo(true, job.GetMaxAccessStatus() != ODM::AS_Closed, job.GetDatabaseName(),
                                 job.GetCreationTime());
    }
    return MID_D_JobInfo(false, false, "", 0);
}

// --- Settings

ReplyT ComInterpretC::InterpretSetConfiguration(RequestT request, const StringC& name)
{
    enum : std::int32_t { Changed = 0, WasActive = 1, Refused = 3 };
    if (!m_oApplication.ReturnToBeginPanel())
        return MID_E_CmdFailed();
    switch (AppSystemInfoC::SetCurrentConfigurationSet(name, false, true)) {
    case Changed:
    case WasActive:
        m_oApplication.ReloadConfiguration();
        return Ok(request);
    case Refused:
        GUI::DesktopC::MessageShow(UTL::Format(RSC::LoadTxt(APPLICATION, TXT10140::SetRefused), name),
                                   GUI::MessageDialogC::MT_Note, true);
        return MID_E_CnfSetRefused();
    default:
        return MID_E_CmdFailed();
    }
}

ReplyT ComInterpretC::InterpretSetTimeAndDate(RequestT request, I32 seconds)
{
    const std::time_t time = seconds;
    std::tm utc{};
    ::gmtime_r(&time, &utc);
    const WBL::YmdhmsT date{U16(utc.tm_year + 1900), U8(utc.tm_mon + 1), U8(utc.tm_mday),
                            U8(utc.tm_hour),         U8(utc.tm_min),     U8(utc.tm_sec)};
    return WBL::SetSystemTime(BSS::TIM::TIMEBASE_UTC, date) ? Ok(request) : MID_E_CmdFailed();
}

// --- Tracking, search and check

ReplyT ComInterpretC::InterpretTrackingStart(RequestT request)
{
    auto* const track = m_oApplication.GoToMainTrack();
    if (!track)
        return MID_E_TrackingNotStarted();
    return {Ok(request), [track] { track->StartTracking(); }};
}

ReplyT ComInterpretC::InterpretTrackingStartAtPos(RequestT request, double east, double north, double height)
{
    auto* const track = m_oApplication.GoToMainTrack();
    WPI::MeasConfigC config;
    const auto direction =
        config.Get() ? MLK::GetDirectionTo(ToPosition(east, north, height), config.GetReflectorHeight()) : std::nullopt;
    if (!track || !direction)
        return MID_E_TrackingNotStarted();
    return {Ok(request), [=] { track->StartTrackingAt(*direction); }};
}

ReplyT ComInterpretC::InterpretTrackingStop(RequestT request)
{
    m_oApplication.StopTracking();
    return Ok(request);
}

ReplyT ComInterpretC::InterpretSearchManual(RequestT request)
{
    auto* const track = m_oApplication.GoToMainTrack();
    if (!track)
        return MID_E_CmdFailed();
    return {Ok(request), [track] { track->SearchWorkingArea(); }};
}

ReplyT ComInterpretC::InterpretSearchManualInWin(RequestT request, double east1, double north1, double height1,
                                                 double east2, double north2, double height2)
{
    const auto window = GetWindowBetween(ToPosition(east1, north1, height1), ToPosition(east2, north2, height2));
    auto* const track = window ? m_oApplication.GoToMainTrack() : nullptr;
    if (!track)
        return MID_E_CmdFailed();
    return {Ok(request), [=] { track->SearchWindow(*window); }};
}

ReplyT ComInterpretC::InterpretTiepointCheck(RequestT request)
{
    if (!m_oApplication.PrepareTiepointCheck())
        return MID_E_CmdFailed();
    auto& check = m_oApplication.GetTiepointCheck();
    return {check.CanAim() ? Ok(request) : MID_E_CmdFailed(),
            [&] { check.Start(m_oApplication.GetConfigModel().tieTolerances); }};
}

// --- The application

ReplyT ComInterpretC::InterpretStartDravik(RequestT)
{
    return MID_E_ApplAlreadyRunning();
}

ReplyT ComInterpretC::InterpretStopDravik(RequestT request)
{
    m_oApplication.StopApplication(request.GetMsgId() == MID_C_ShutdownInstrument.id, [this, request](bool isDone) {
        m_oApplication.GetMachinePc().Answer(request, isDone ? Ok(request) : MID_E_CmdFailed());
    });
    return {std::nullopt};
}

// --- Files

ReplyT ComInterpretC::InterpretUploadJob(RequestT request, const std::string& name, U16 parts, U16 part,
                                         const BlockT& block)
{
    return m_oTransfer.Upload(TransferC::KindT::Job, name, parts, part, block).value_or(Ok(request));
}

ReplyT ComInterpretC::InterpretUploadSet(RequestT request, U16 parts, U16 part, const BlockT& block)
{
    if (!m_oApplication.ReturnToBeginPanel())
        return MID_E_CmdFailed();
    const bool isCnfSet = request.GetMsgId() == MID_C_UploadCnfSet.id;
    if (const auto error =
            m_oTransfer.Upload(isCnfSet ? TransferC::KindT::CnfSet : TransferC::KindT::TrfSet, "", parts, part, block))
        return *error;
    if (isCnfSet && part == parts)
        m_oApplication.ReloadConfiguration(); // it may have replaced the set in force
    return Ok(request);
}

ReplyT ComInterpretC::InterpretDownloadJob(RequestT, const std::string& name, U16 part)
{
    return m_oTransfer.Download(TransferC::KindT::Job, name, part);
}

ReplyT ComInterpretC::InterpretDownloadCnfSet(RequestT, const StringC& name, U16 part)
{
    return m_oTransfer.Download(TransferC::KindT::CnfSet, UTL::ToUtf8(name), part);
}

ReplyT ComInterpretC::InterpretDownloadTrfSet(RequestT, U16 part)
{
    return m_oTransfer.Download(TransferC::KindT::TrfSet, "", part);
}
} // namespace DVK
