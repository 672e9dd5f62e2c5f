#include "Applications/WMX/Dravik/Config.h"

#include "Applications/WMX/Dravik/Messages.h"
#include "Registry/Texts10140.h"
#include "Unitswap/Unit.h"

namespace DVK {
namespace {
constexpr unsigned long KEY_Main = 0, VERSION_Main = 4;
constexpr unsigned long KEY_Extended = 1, VERSION_Extended = 5;
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 0);
}

ConfigModelC::ConfigModelC()
{
    SetApplicationNumber(APPLICATION);
    SetConfigKey(KEY_Main);
    SetConfigVersionNumber(VERSION_Main);
    SetAppName(TXT10140::ApplicationName);
    SetAppVersion(GetVersion());
    SetAppVersionDate(Unit::GetMjd(2026, 12, 26, 0, 0, 0));
}

void ConfigModelC::Fields(ABL::FieldsC& field)
{
    field.As<U16>(startWithBeginPanel);
    field(wrongPrismRadius, {.min = 0, .max = 10});
    for (bool* const flag : {&remoteConfigAllowed, &autoRestart, &controlMeasKey, &machineConfigKey, &prismSelectKey})
        field.As<U16>(*flag);
    field(maxDistance, {.min = 0});
    field(compTimeout, {.min = 0, .max = 999});
    for (double* const tolerance : {&tieTolerances.hz, &tieTolerances.position, &tieTolerances.height})
        field(*tolerance, {.min = 0});
}

void ConfigModelC::ExchangeExtended(CPI::ArchiveC& archive, ABL::FieldsC::DirectionT direction)
{
    StringC noMask;
    ABL::FieldsC field(archive, direction, noMask);
    field.As<U16>(extendedSwitch);
    field.As<U16>(writeLogFile);
    field.As<U16>(thinning);
    field(lossOfLockDelay, {.max = 10});
    field.As<U16>(subPixelMode);
    field.As<U16>(predictionOn);
    field(predictionSamples, {.min = 4, .max = 50});
    field(predictionOrder, {.min = 1, .max = 3});
}

bool ConfigModelC::LoadConfigData()
{
    if (!AppConfigModelC::LoadConfigData())
        return false;
    static_cast<ExtendedSettingsT&>(*this) = {};
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_Extended);
    if (archive.SetConfigSetName(GetConfigSetName()) && archive.Load() &&
        archive.GetVersionNumber() == VERSION_Extended)
        ExchangeExtended(archive, ABL::FieldsC::DirectionT::Read);
    GetSubject()->Notify();
    return true;
}

bool ConfigModelC::StoreExtendedConfig()
{
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_Extended, VERSION_Extended);
    ExchangeExtended(archive, ABL::FieldsC::DirectionT::Write);
    GetSubject()->Notify();
    return archive.SetConfigSetName(GetConfigSetName()) && archive.Store();
}
} // namespace DVK
