#include "Applications/WMX/Brinmor/ComInterpret.h"

#include "Applications/WMX/Brinmor/BrinmorAppl.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Toolbox/Log.h"

#include <numbers>

namespace BMR {
namespace {
using MLK::ALWAYS;
using MLK::In;
using MLK::ReplyT;
using UTL::LL_APPLFILE;
using enum ApplStatusT;

// Of a number; without limits it may be any
struct LimitT {
    enum EndsT { Closed, Open, OpenAbove };

    bool Allows(double number) const
    {
        return (ends == Open ? number > min : number >= min) && (ends == Closed ? number <= max : number < max);
    }

    double min = -INFINITY;
    double max = INFINITY;
    EndsT ends = Closed;
};

struct RuleT {
    template <class... Items>
    bool Allows(const Items&... items) const
    {
        std::size_t at = 0;
        [[maybe_unused]] const auto isAllowed = [&](const auto& item) {
            const LimitT limit = at < limits.size() ? limits[at] : LimitT();
            ++at;
            if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(item)>>)
                return limit.Allows(item);
            else
                return true;
        };
        return (isAllowed(items) && ...);
    }

    // Of the first items
    std::vector<LimitT> limits{};

    // The answer in other states; null: MID_WMX_E_StateFailure
    const MLK::MessageT<>* refusal = nullptr;

    // Changes what the user measures with, so it has to wait while he is at work in another application.
    bool waits = false;
};

// For commands whose items do not matter, or may be missing
template <class... Items>
MLK::MessageT<> WithoutItems(const MLK::MessageT<Items...>& message)
{
    return {message.id, message.name};
}
} // namespace

ReplyT ComInterpretC::Refuse() const
{
    return MID_WMX_E_StateFailure(m_oApplication.GetApplStatus());
}

ReplyT ComInterpretC::InterpretCommand(RequestT request)
{
    using C = ComInterpretC;
    using CommandT = MLK::CommandT<C, RuleT>;
    using enum LimitT::EndsT;
    constexpr LimitT CIRCLE{0, 2 * std::numbers::pi}, ANY;
    const RuleT ELSE_FAILED{.refusal = &MID_WMX_E_CmdFailed};
    static const CommandT COMMANDS[] = {
        {MID_WMX_C_TestLink, ALWAYS, &C::InterpretTestLink, {}},
        {MID_WMX_C_StartApplication, ALWAYS, &C::InterpretStartApplication, {}},
        {MID_WMX_C_StopApplication, In(Ready, Tracking), &C::InterpretStopApplication, ELSE_FAILED},
        {MID_WMX_C_Shutdown, In(Ready, Tracking), &C::InterpretStopApplication, ELSE_FAILED},
        {MID_WMX_C_GetApplStatus, ALWAYS, &C::InterpretGetApplStatus, {}},
        {MID_WMX_C_StartTracking, In(Ready), &C::InterpretStartTracking, {}},
        {MID_WMX_C_StopTracking, In(Tracking), &C::InterpretStopTracking, {}},
        {MID_WMX_C_GetSoftwareVersion, ALWAYS, &C::InterpretGetSoftwareVersion, {}},
        {MID_WMX_C_GetSetupResults, ALWAYS, &C::InterpretGetSetupResults, {}},
        {MID_WMX_C_SetReflectorHeight,
         ALWAYS,
         &C::InterpretSetReflectorHeight,
         {.limits = {{0, 10, OpenAbove}}, .waits = true}},
        {MID_WMX_C_GetReflectorHeight, ALWAYS, &C::InterpretGetReflectorHeight, {}},
        {MID_WMX_C_SetOperationRange, ALWAYS, &C::InterpretSetOperationRange, {{{0, 999}, {0, 999}}}},
        {MID_WMX_C_GetOperationRange, ALWAYS, &C::InterpretGetOperationRange, {}},
        {MID_WMX_C_SetBenchingHeight, In(Tracking), &C::InterpretSetBenchingHeight, {}},
        {MID_WMX_C_CalcResection, In(Tracking), &C::InterpretCalcResection, {}},
        {MID_WMX_C_PositTelescope, In(Ready), &C::InterpretPositTelescope, {}},
        {MID_WMX_C_PositTelescopeAngles, In(Ready), &C::InterpretPositTelescopeAngles, {{CIRCLE, CIRCLE}}},
        {MID_WMX_C_SearchPrism, In(Ready, Tracking), &C::InterpretSearchPrism, {}},
        {MID_WMX_C_SetSearchWindow,
         ALWAYS,
         &C::InterpretSetSearchWindow,
         {.limits = {{9, 9}, CIRCLE, CIRCLE, CIRCLE, CIRCLE}, .waits = true}},
        {MID_WMX_C_SetSearchStrategy, ALWAYS, &C::InterpretSetSearchStrategy, {.limits = {{0, 2}}, .waits = true}},
        {MID_WMX_C_GetSearchStrategy, ALWAYS, &C::InterpretGetSearchStrategy, {}},
        {MID_WMX_C_SetAtmPpm,
         ALWAYS,
         &C::InterpretSetAtmPpm,
         {.limits = {{-100000, 100000, OpenAbove}}, .waits = true}},
        {MID_WMX_C_GetAtmPpm, ALWAYS, &C::InterpretGetAtmPpm, {}},
        {MID_WMX_C_SetGeoPpm,
         ALWAYS,
         &C::InterpretSetGeoPpm,
         {.limits = {{0.5, 2, OpenAbove}, {-10000000, 10000000, Open}, {-2000, 1000}, {-100000, 100000, Open}},
          .waits = true}},
        {MID_WMX_C_GetGeoPpm, ALWAYS, &C::InterpretGetGeoPpm, {}},
        {MID_WMX_C_SetRefractiveCorr,
         ALWAYS,
         &C::InterpretSetRefractiveCorr,
         {.limits = {ANY, {6000000, 9999999}, {-0.2, 0.3}}, .waits = true}},
        {MID_WMX_C_GetRefractiveCorr, ALWAYS, &C::InterpretGetRefractiveCorr, {}},
        {MID_WMX_C_GetAngles, ALWAYS, &C::InterpretGetAngles, {}},
        {MID_WMX_C_GetBatteryCapacity, ALWAYS, &C::InterpretNotPossible, {}},
        {WithoutItems(MID_WMX_C_SetInterfacePort), ALWAYS, &C::InterpretNotPossible, {}},
        {WithoutItems(MID_WMX_C_GetInterfacePort), ALWAYS, &C::InterpretNotPossible, {}},
        {MID_WMX_C_SetLowVisMode, ALWAYS, &C::InterpretSetLowVisMode, {.limits = {{0, 4}}, .waits = true}},
        {MID_WMX_C_GetLowVisMode, ALWAYS, &C::InterpretGetLowVisMode, {}},
        {MID_WMX_C_GetReflector, ALWAYS, &C::InterpretGetReflector, {}},
        {MID_WMX_C_SetReflector, ALWAYS, &C::InterpretSetReflector, {.waits = true}},
        {MID_WMX_C_GetReflectorList, ALWAYS, &C::InterpretGetReflectorList, {}},
        {WithoutItems(MID_WMX_C_ClockSync), ALWAYS, &C::InterpretClockSync, {}},
        {MID_WMX_C_SetLogging, ALWAYS, &C::InterpretSetLogging, {}},
        {MID_WMX_C_DownloadLogFile, In(Ready), &C::InterpretDownloadLogFile, {}},
        {MID_WMX_C_DeleteLogFile, ALWAYS, &C::InterpretDeleteLogFile, {}},
        {WithoutItems(MID_WMX_C_SetQGLIntensity), ALWAYS, &C::InterpretNotPossible, {}},
        {MID_WMX_C_GetQGLIntensity, ALWAYS, &C::InterpretNotPossible, {}}};

    const auto* const command = std::ranges::find(COMMANDS, request.GetMsgId(), &CommandT::id);
    if (command == std::end(COMMANDS)) {
        UTL_LOG(LL_APPLFILE, "InterpretCommand: Message ID not implemented\n");
        UTL_LOG(LL_APPLFILE, "Interpreting Unknown Message\n");
        return MID_WMX_E_MessageUnknown();
    }
    UTL_LOG(LL_APPLFILE, "Interpreting Command %s\n", command->name);
    if ((command->states & In(m_oApplication.GetApplStatus())) == 0)
        return command->rule.refusal ? (*command->rule.refusal)() : Refuse();
    if (command->rule.waits && m_oApplication.IsSuspended())
        return MID_WMX_E_CmdFailed();
    return command->run(*this, request).value_or(MID_WMX_E_ParameterInvalid());
}

void ComInterpretC::InterpretNews(const ComProtocolC& message)
{
    const auto id = message.GetMsgId();
    if (const auto accuracy = MID_GPS_D_ResectionTargetPointsAccuracy.Unpack(message)) {
        UTL_LOG(LL_APPLFILE, "Interpreting Data MID_GPS_D_ResectionTargetPointsAccuracy\n");
        m_oApplication.GetMainTrack().SetResectionAccuracy(std::get<0>(*accuracy), std::get<1>(*accuracy));
    } else if (const auto status = MID_GPS_V_StationChanged.Unpack(message)) {
        UTL_LOG(LL_APPLFILE, "Interpreting Event MID_GPS_V_StationChanged: 0x%04x\n",
                static_cast<unsigned>(std::get<0>(*status)));
        m_oApplication.SetStationSetupStatus(std::get<0>(*status));
    } else if (message.GetKind() == MLK::KindT::Data) {
        UTL_LOG(LL_APPLFILE, "InterpretSyncAnswer: Message ID not implemented: 0x%04x\n", id);
    } else if (message.GetKind() != MLK::KindT::Event) {
        UTL_LOG(LL_APPLFILE, "ProcessMsg: Message not handled: 0x%04x\n", id);
    }
}

// --- The application

ReplyT ComInterpretC::InterpretTestLink(RequestT request)
{
    return Ok(request);
}

ReplyT ComInterpretC::InterpretStartApplication(RequestT)
{
    return MID_WMX_E_ApplAlreadyRunning();
}

ReplyT ComInterpretC::InterpretStopApplication(RequestT request)
{
    const bool shutsDown = request.GetMsgId() == MID_WMX_C_Shutdown.id;
    if (shutsDown && !m_oApplication.IsAlone())
        return MID_WMX_E_CmdFailed();
    return {Ok(request), [=, this] { m_oApplication.CloseAppl(shutsDown); }};
}

ReplyT ComInterpretC::InterpretGetApplStatus(RequestT)
{
    return MID_WMX_D_ApplStatus(m_oApplication.GetApplStatus());
}

ReplyT ComInterpretC::InterpretGetSoftwareVersion(RequestT)
{
    WPI::InstrumentInfoC instrument;
    WPI::Sensor()->GetInstrumentInfo(instrument);
    return MID_WMX_D_SoftwareVersion(instrument.GetInstrumentFwVersion().getVersionAsInt(),
                                     GetVersion().getVersionAsInt());
}

ReplyT ComInterpretC::InterpretGetSetupResults(RequestT)
{
    constexpr std::size_t MAX_ID = 255;
    WPI::InstrumentSetupC setup;
    if (!setup.Get())
        return MID_WMX_E_CmdFailed();
    const auto& station = setup.GetStationPosition();
    const double east = station.GetEast(), north = station.GetNorth(), height = station.GetHeight();
    UTL_LOG(LL_APPLFILE, "Setup: E: %f, N: %f, H: %f, iH: %f\n", east, north, height,
            static_cast<double>(setup.GetInstrumentHeight()));
    return MID_WMX_D_SetupResults(m_oApplication.GetStationSetupStatus(), static_cast<U16>(setup.GetSetupMethod()),
                                  UTL::UnicodeToAscii(setup.GetStationId()).substr(0, MAX_ID), east, north, height,
                                  setup.GetHorizOrientationCorrection(), setup.GetInstrumentHeight(),
                                  setup.GetStationCenteringPositionAccuracy(),
                                  setup.GetStationCenteringHeightAccuracy());
}

ReplyT ComInterpretC::InterpretGetAngles(RequestT)
{
    const auto telescope = MLK::GetCurrentDirection();
    return telescope ? MID_WMX_D_Angles(telescope->hz, telescope->v) : MID_WMX_E_CmdFailed();
}

// The rover's time comes back; 0 when it has sent none.
ReplyT ComInterpretC::InterpretClockSync(RequestT request)
{
    const auto [time] = MID_WMX_C_ClockSync.Unpack(request).value_or(std::tuple(0.0));
    return MID_WMX_D_ClockSync(time, GUI::EditTimeCtrlC::GetActualTime());
}

ReplyT ComInterpretC::InterpretNotPossible(RequestT)
{
    return MID_WMX_E_CmdNotPossible();
}

// --- The log file

ReplyT ComInterpretC::InterpretSetLogging(RequestT request, bool on)
{
    m_oApplication.GetConfigModel().logging = on;
    UTL_VERIFY(m_oApplication.GetConfigModel().Store());
    m_oApplication.GetLog().SetLogging(on);
    return Ok(request);
}

// Logging goes on when it is switched on again.
ReplyT ComInterpretC::InterpretDeleteLogFile(RequestT request)
{
    auto& log = m_oApplication.GetLog();
    log.SetLogging(false);
    if (CPI::Sensor()->RemoveFile(log.GetPath()) == RC_OK)
        return Ok(request);
    log.SetLogging(m_oApplication.GetConfigModel().logging);
    return MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretDownloadLogFile(RequestT, U16 number)
{
    if (number == 1 && !m_oDownload.Start(m_oApplication.GetLog().GetPath()))
        return MID_WMX_E_InstrumentError();
    if (!m_oDownload.IsDue(number))
        return MID_WMX_E_ParameterInvalid();
    const auto block = m_oDownload.ReadNext();
    return block ? MID_WMX_D_DownloadLogFile(m_oDownload.GetCount(), *block) : MID_WMX_E_InstrumentError();
}
} // namespace BMR
