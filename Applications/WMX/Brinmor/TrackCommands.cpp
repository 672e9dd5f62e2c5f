#include "Applications/WMX/Brinmor/BrinmorAppl.h"

namespace BMR {
using MLK::ReplyT;

ReplyT ComInterpretC::InterpretStartTracking(RequestT request, bool isAutomatic)
{
    auto* const track = m_oApplication.GetFreeMainTrack();
    if (!track)
        return MID_WMX_E_CmdFailed();
    m_oApplication.GetConfigModel().autoTracking = isAutomatic;
    return {Ok(request), [track] { track->StartTracking(); }};
}

ReplyT ComInterpretC::InterpretStopTracking(RequestT request)
{
    return {Ok(request), [this] { m_oApplication.GetMainTrack().StopDist(); }};
}

ReplyT ComInterpretC::InterpretPositTelescope(RequestT, double, double, double)
{
    return MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretPositTelescopeAngles(RequestT, double, double)
{
    return MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretSearchPrism(RequestT, U8)
{
    return MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretSetSearchWindow(RequestT, U8, double, double, double, double)
{
    return MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretSetSearchStrategy(RequestT, U8)
{
    return MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretGetSearchStrategy(RequestT)
{
    return MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretSetBenchingHeight(RequestT, double)
{
    return MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretCalcResection(RequestT, bool, double, double, double, double, double, double)
{
    return MID_WMX_E_CmdFailed();
}
} // namespace BMR
