#include "Baselink/Files/UserFolders.h"

#include <cstdlib>
#include <pwd.h>
#include <unistd.h>

namespace BSS::UTI {
namespace {
std::filesystem::path GetHome()
{
    if (const char* szHome = std::getenv("HOME"); szHome && *szHome)
        return szHome;
    const passwd* poUser = getpwuid(getuid());
    return poUser ? poUser->pw_dir : "/tmp";
}

// Relative paths in these variables do not count.
std::filesystem::path GetFolder(const char* szVariable, const char* szInHome)
{
    const char* szFolder = std::getenv(szVariable);
    const std::filesystem::path oFolder = szFolder ? szFolder : "";
    return (oFolder.is_absolute() ? oFolder : GetHome() / szInHome) / "korvel-vantaro";
}
} // namespace

std::filesystem::path GetConfigFolder()
{
    return GetFolder("XDG_CONFIG_HOME", ".config");
}
std::filesystem::path GetDataFolder()
{
    return GetFolder("XDG_DATA_HOME", ".local/share");
}
} // namespace BSS::UTI
