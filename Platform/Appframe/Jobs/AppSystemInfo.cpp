#include "Appframe/Jobs/AppSystemInfo.h"

#include "Appframe/Shell/Message.h"
#include "Baselink/Configurator.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/System.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Application.h"
#include "Screenkit/DesktopTask.h"

namespace ABL {
namespace {
// Empty while the device is missing
std::string JobFolder(AppSystemInfoC::eDevicesT device)
{
    std::string path;
    if (device != AppSystemInfoC::DEV_None)
        CDT::FIL::PathMapC::getPath(device - 1, CPI::ftPointRelatedDB, path);
    return path;
}
} // namespace

AppSystemInfoC* AppSystemInfoC::Instance()
{
    static AppSystemInfoC instance;
    return &instance;
}

OBS::SubjectC* AppSystemInfoC::GetSubject()
{
    static auto* const subject = new OBS::SubjectC;
    return subject;
}

unsigned long AppSystemInfoC::GetInstrumentType()
{
    return GUI::SubSystemC::GetPlatform();
}

unsigned long AppSystemInfoC::GetAvailableDevices()
{
    unsigned long devices = 0;
    for (const auto device : {DEV_Internal, DEV_Card}) {
        if (!JobFolder(device).empty())
            devices |= device;
    }
    return devices;
}

AppSystemInfoC::eDevicesT AppSystemInfoC::GetDefaultDevice()
{
    return GetAvailableDevices() & DEV_Card ? DEV_Card : DEV_Internal;
}

unsigned long long AppSystemInfoC::GetFreeSpaceOnDevice(eDevicesT device)
{
    std::error_code error;
    const auto folder = JobFolder(device);
    const auto space = std::filesystem::space(folder, error);
    return folder.empty() || error ? 0 : space.available;
}

std::string AppSystemInfoC::GetDatabasePath(eDevicesT device, unsigned long)
{
    return JobFolder(device);
}

StringC AppSystemInfoC::GetCurrentConfigurationSet()
{
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator ? configurator->getActiveUserConfigSet() : StringC();
}

std::int32_t AppSystemInfoC::SetCurrentConfigurationSet(const StringC& name, bool showMessages, bool activate)
{
    enum : std::int32_t { Changed = 0, WasActive = 1, Unknown = 2, Refused = 3, Failed = -1 };
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    if (!configurator)
        return Failed;
    if (name == configurator->getActiveUserConfigSet())
        return WasActive;
    const auto sets = configurator->getUserConfigSets();
    if (std::ranges::find(sets, name) == sets.end())
        return Unknown;
    if (GUI::AppMgntC::GetProgramBelow()) {
        if (showMessages)
            ShowMessage(MSG::CloseProgramFirst);
        return Refused;
    }
    if (!activate || configurator->activateUserConfigSet(name) == CPI::RC_OK)
        return Changed;
    if (showMessages)
        ShowMessage(MSG::ConfigSetNotLoaded, name);
    return Failed;
}
} // namespace ABL
