#include "Applications/WMX/Brinmor/BrinmorAppl.h"
#include "NimboCore/Sensor/Config.h"
#include "Toolbox/Log.h"

namespace BMR {
namespace {
using MLK::ReplyT;
using MeasT = SDI::WMXMeasDataC;

template <class Settings>
bool Change(const std::function<void(Settings&)>& change)
{
    Settings settings;
    if (!settings.Get())
        return false;
    change(settings);
    return settings.Activate();
}

ReplyT Answer(const ComProtocolC& request, bool isDone)
{
    return isDone ? Ok(request) : MID_WMX_E_CmdFailed();
}

// What the link can carry of a name
std::string ToText(const StringC& name)
{
    constexpr std::size_t MAX_NAME = 16;
    return UTL::UnicodeToAscii(name).substr(0, MAX_NAME);
}
} // namespace

// --- Settings of the application

ReplyT ComInterpretC::InterpretSetReflectorHeight(RequestT request, double height)
{
    auto& config = m_oApplication.GetConfigModel();
    config.SetReflectorHeight(height);
    return Answer(request, config.Store() && Change<WPI::MeasConfigC>([=](auto& meas) {
                               meas.SetReflectorHeight(static_cast<float>(height), MeasT::DS_Entered);
                           }));
}

ReplyT ComInterpretC::InterpretGetReflectorHeight(RequestT)
{
    return MID_WMX_D_ReflectorHeight(m_oApplication.GetConfigModel().GetReflectorHeight());
}

ReplyT ComInterpretC::InterpretSetOperationRange(RequestT request, U16 min, U16 max)
{
    if (min >= max)
        return MID_WMX_E_ParameterInvalid();
    auto& config = m_oApplication.GetConfigModel();
    config.SetOperationRange({min, max});
    return Answer(request, config.Store());
}

ReplyT ComInterpretC::InterpretGetOperationRange(RequestT)
{
    const auto range = m_oApplication.GetConfigModel().GetOperationRange();
    return MID_WMX_D_OperationRange(range.min, range.max);
}

// --- Corrections

ReplyT ComInterpretC::InterpretSetAtmPpm(RequestT request, double ppm)
{
    return Answer(request, Change<WPI::CorrectionC>([=](auto& correction) {
                      correction.SetAtmosphericPPM(static_cast<float>(ppm));
                      correction.ModifyCorrectionFlag(0, SDI::WMXCorrectionDataC::CF_AtmosphereFromWeather);
                  }));
}

ReplyT ComInterpretC::InterpretGetAtmPpm(RequestT)
{
    WPI::CorrectionC correction;
    return correction.Get() ? MID_WMX_D_AtmPpm(correction.GetAtmosphericPPM()) : MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretSetGeoPpm(RequestT request, double scale, double offset, double heightPpm,
                                         double individualPpm)
{
    return Answer(request, Change<WPI::CorrectionC>([=](auto& correction) {
                      correction.SetScaleFactorCentralMeridian(scale);
                      correction.SetOffsetCentralMeridian(offset);
                      correction.SetHeightReductionPPM(static_cast<float>(heightPpm));
                      correction.SetIndividualPPM(static_cast<float>(individualPpm));
                  }));
}

ReplyT ComInterpretC::InterpretGetGeoPpm(RequestT)
{
    WPI::CorrectionC correction;
    if (!correction.Get())
        return MID_WMX_E_CmdFailed();
    return MID_WMX_D_GeoPpm(correction.GetScaleFactorCentralMeridian(), correction.GetOffsetCentralMeridian(),
                            correction.GetHeightReductionPPM(), correction.GetIndividualPPM());
}

ReplyT ComInterpretC::InterpretSetRefractiveCorr(RequestT request, bool on, double radius, double coefficient)
{
    return Answer(request, Change<WPI::CorrectionC>([=](auto& correction) {
                      correction.SetRefractionMode(on);
                      correction.SetRefractionCoefficient(coefficient);
                      correction.SetReferenceRadius(radius);
                  }));
}

ReplyT ComInterpretC::InterpretGetRefractiveCorr(RequestT)
{
    WPI::CorrectionC correction;
    if (!correction.Get())
        return MID_WMX_E_CmdFailed();
    const double radius = correction.GetReferenceRadius(), coefficient = correction.GetRefractionCoefficient();
    UTL_LOG(UTL::LL_APPLFILE, "Refraction: radius: %f, scale: %f\n", radius, coefficient);
    return MID_WMX_D_RefractiveCorr(correction.GetRefractionMode(), radius, coefficient);
}

// --- Low visibility and reflectors

ReplyT ComInterpretC::InterpretSetLowVisMode(RequestT request, U8 mode)
{
    return Answer(request, Change<WPI::MeasConfigC>(
                               [=](auto& meas) { meas.SetLowVisMode(static_cast<MeasT::LowVisModeT>(mode)); }));
}

ReplyT ComInterpretC::InterpretGetLowVisMode(RequestT)
{
    WPI::MeasConfigC meas;
    return meas.Get() ? MID_WMX_D_LowVisMode(static_cast<U8>(meas.GetLowVisMode())) : MID_WMX_E_CmdFailed();
}

ReplyT ComInterpretC::InterpretSetReflector(RequestT request, const std::string& name)
{
    WPI::MeasConfigC meas;
    if (!meas.Get())
        return MID_WMX_E_CmdFailed();
    if (!meas.SetReflector(UTL::AsciiToUnicode(name)))
        return MID_WMX_E_ParameterInvalid();
    return Answer(request, meas.Activate());
}

ReplyT ComInterpretC::InterpretGetReflector(RequestT)
{
    WPI::MeasConfigC meas;
    if (!meas.Get())
        return MID_WMX_E_CmdFailed();
    return MID_WMX_D_Reflector(ToText(meas.GetReflector()), meas.GetReflectorConstant());
}

ReplyT ComInterpretC::InterpretGetReflectorList(RequestT)
{
    WPI::MeasConfigC meas;
    std::vector<WPI::MeasConfigC::ReflectorDefinitionC> reflectors;
    WPI::MeasConfigC::ReflectorDefinitionC reflector;
    if (!meas.Get())
        return MID_WMX_E_CmdFailed();
    for (bool more = meas.GetReflectorDefFirst(reflector); more; more = meas.GetReflectorDefNext(reflector))
        reflectors.push_back(reflector);
    auto list = MID_WMX_D_ReflectorList(static_cast<U16>(reflectors.size()));
    for (const auto& each : reflectors) {
        if (!list.Add(ToText(each.GetNameStr())) || !list.Add(each.GetConstant()))
            return MID_WMX_E_CmdFailed();
    }
    return reflectors.empty() ? MID_WMX_E_CmdFailed() : list;
}
} // namespace BMR
