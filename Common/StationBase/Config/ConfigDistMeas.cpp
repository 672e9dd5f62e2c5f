#include "Common/StationBase/Config/ConfigDistMeas.h"

#include "Baselink/Files/Archive.h"

#include <string>

namespace WBL {
bool ConfigDistMeasModelC::LoadConfigData()
{
    return m_oData.Get(GetConfigSetProxy());
}

bool ConfigDistMeasModelC::StoreConfigData()
{
    return m_oData.Activate(GetConfigSetProxy());
}

bool ConfigDistMeasModelC::LoadSettings(SettingsT settings, WPI::MeasConfigC& config, const CCF::ConfigSetPtrT& set)
{
    CPI::ConfigSetArchiveC archive(0, settings);
    if (!archive.SetConfigSetProxy(set) || !archive.Load() || archive.GetVersionNumber() != unConfigVersionNo)
        return false;
    auto kind = config.GetEDMKind();
    auto mode = config.GetEDMMode();
    short averaged = config.GetAveragedDistCountMax();
    std::wstring reflector = config.GetReflector();
    auto recognition = config.GetQTKMode();
    auto visibility = config.GetLowVisMode();
    double height = config.GetReflectorHeight();
    auto view = WPI::TargetViewModeT{};
    archive >> kind >> mode >> averaged >> reflector >> recognition >> visibility >> height;
    if (!archive.IsGood())
        return false;
    archive >> view; // not in the records of earlier versions
    config.SetEDMKind(kind);
    config.SetEDMMode(mode);
    config.SetAveragedDistCountMax(averaged);
    config.SetReflector(reflector);
    config.SetQTKMode(recognition);
    config.SetLowVisMode(visibility);
    config.SetReflectorHeight(static_cast<float>(height), SDI::WMXMeasDataC::DS_Entered);
    config.SetTargetViewMode(view);
    return true;
}

bool ConfigDistMeasModelC::StoreSettings(SettingsT settings, const WPI::MeasConfigC& config,
                                         const CCF::ConfigSetPtrT& set)
{
    CPI::ConfigSetArchiveC archive(0, settings, unConfigVersionNo);
    if (!archive.SetConfigSetProxy(set))
        return false;
    archive << config.GetEDMKind() << config.GetEDMMode() << config.GetAveragedDistCountMax() << config.GetReflector()
            << config.GetQTKMode() << config.GetLowVisMode() << static_cast<double>(config.GetReflectorHeight())
            << config.GetTargetViewMode();
    return archive.Store();
}
} // namespace WBL
