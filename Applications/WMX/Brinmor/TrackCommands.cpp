#include "Applications/WMX/Brinmor/BrinmorAppl.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"

namespace BMR {
namespace {
using MLK::ReplyT;
using SearchT = WPI::PrismSearchConfigC;

// What follows a lost lock, in the order of the strategies on the line
constexpr SearchT::SearchKindT STRATEGIES[] = {SearchT::SK_None, SearchT::SK_Zenscan, SearchT::SK_Qtk};

// A position without height has no direction.
SDI::PositionC ToPosition(double east, double north, double height)
{
    if (height == ResectionSampleT::NO_HEIGHT)
        return {SDI::LOCAL_GRID_2D, {north, east, 0}};
    return {SDI::LOCAL_GRID, {north, east, height}};
}
} // namespace

// --- Tracking

ReplyT ComInterpretC::InterpretStartTracking(RequestT request, bool isAutomatic)
{
    auto* const track = m_oApplication.GetFreeMainTrack();
    if (!track || !track->CanFollow())
        return MID_WMX_E_CmdFailed();
    m_oApplication.GetConfigModel().autoTracking = isAutomatic;
    return {Ok(request), [track] { track->StartTracking(); }};
}

ReplyT ComInterpretC::InterpretStopTracking(RequestT request)
{
    return {Ok(request), [this] { m_oApplication.GetMainTrack().StopTracking(); }};
}

// --- Telescope and search

ReplyT ComInterpretC::InterpretPositTelescope(RequestT request, double east, double north, double height)
{
    auto* const track = m_oApplication.GetFreeMainTrack();
    WPI::MeasConfigC config;
    const auto direction =
        config.Get() ? MLK::GetDirectionTo(ToPosition(east, north, height), config.GetReflectorHeight()) : std::nullopt;
    if (!track || !direction)
        return MID_WMX_E_CmdFailed();
    return {Ok(request), [=] { track->PositTelescope(*direction); }};
}

ReplyT ComInterpretC::InterpretPositTelescopeAngles(RequestT request, double hz, double v)
{
    auto* const track = m_oApplication.GetFreeMainTrack();
    if (!track)
        return MID_WMX_E_CmdFailed();
    return {Ok(request), [=] { track->PositTelescope({hz, v}); }};
}

ReplyT ComInterpretC::InterpretSearchPrism(RequestT request, U8 mode)
{
    auto* const track = m_oApplication.GetFreeMainTrack();
    if (!track || !track->CanFollow() || !IsKnown(SearchModeT{mode}))
        return MID_WMX_E_CmdFailed();
    return {Ok(request), [=] { track->SearchPrism(SearchModeT{mode}); }};
}

// The working area is switched on and off elsewhere.
ReplyT ComInterpretC::InterpretSetSearchWindow(RequestT request, U8 /*kind*/, double centreHz, double centreV,
                                               double rangeHz, double rangeV)
{
    const auto status = m_oApplication.GetApplStatus();
    if (status != ApplStatusT::Ready && status != ApplStatusT::Tracking)
        return Refuse();
    SearchT config;
    if (!config.Get())
        return MID_WMX_E_CmdFailed();
    config.SetWorkingAreaCenterHz(centreHz);
    config.SetWorkingAreaCenterV(centreV);
    config.SetWorkingAreaRangeHz(rangeHz);
    config.SetWorkingAreaRangeV(rangeV);
    return config.Activate() ? Ok(request) : MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretSetSearchStrategy(RequestT request, U8 strategy)
{
    SearchT config;
    if (!config.Get())
        return MID_WMX_E_CmdFailed();
    config.SetLossOfLockSearchKind(STRATEGIES[strategy]);
    return config.Activate() ? Ok(request) : MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretGetSearchStrategy(RequestT)
{
    SearchT config;
    if (!config.Get())
        return MID_WMX_E_CmdFailed();
    const auto* const found = std::ranges::find(STRATEGIES, config.GetLossOfLockSearchKind());
    return MID_WMX_D_SearchStrategy(found == std::end(STRATEGIES) ? 0 : found - STRATEGIES);
}

// --- The station

ReplyT ComInterpretC::InterpretSetBenchingHeight(RequestT request, double height)
{
    auto& track = m_oApplication.GetMainTrack();
    const auto difference = track.GetHeightDiff();
    WPI::InstrumentSetupC setup;
    if (!difference || !setup.Get())
        return MID_WMX_E_CmdFailed();
    auto station = setup.GetStationPosition();
    station.GetCoords().SetOrd3(height - *difference);
    setup.SetStationPosition(station);
    if (!WBL::ActivateRemoteWmxIntrumentSetup(&setup))
        return MID_WMX_E_CmdFailed();
    return {Ok(request), [&] { track.TellStationChanged(StationSetupStatusT::Benching); }};
}

ReplyT ComInterpretC::InterpretCalcResection(RequestT request, bool isNew, double east, double north, double height,
                                             double hz, double v, double slope)
{
    const ResectionSampleT sample{east, north, height, hz, v, slope};
    return {Ok(request), [=, this] { m_oApplication.GetMainTrack().AddResectionSample(isNew, sample); }};
}
} // namespace BMR
