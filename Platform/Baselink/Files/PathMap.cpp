#include "Baselink/Files/PathMap.h"

#include "Baselink/Files/UserFolders.h"
#include "Baselink/Hardware.h"

namespace CDT::FIL {
namespace {
struct RootsT {
    std::filesystem::path oDevice, oCard;
};

std::mutex s_oMutex;

RootsT& GetRoots()
{
    static const std::filesystem::path oDefault = BSS::UTI::GetDataFolder() / "wmx6271-simulator";
    static RootsT& oRoots = *new RootsT{oDefault, oDefault / "Card"};
    return oRoots;
}

const char* GetFolderName(unsigned short unFolder)
{
    switch (unFolder) {
    case CPI::ftConfigSet:
    case CPI::ftDeviceList:
    case CPI::ftSystemConfig:
        return "Config";
    case CPI::ftUserAscii:
        return "Data";
    case CPI::ftPointRelatedDB:
        return "Job"; // four characters with its slash: callers cut so many off to reach the memory's own folder
    case CPI::ftCodelist:
        return "Code";
    case CPI::ftGeoid:
        return "Geoid";
    case CPI::ftCSCS:
        return "Cscs";
    case CPI::ftTrafoSet:
        return "Trafo";
    case CPI::ftImage:
        return "Image";
    case CPI::ftFormat:
        return "Format";
    case CPI::ftNvRam:
        return "NvRam";
    case CPI::ftDebugLog:
        return "Debug";
    }
    return nullptr;
}
} // namespace

void PathMapC::setRoots(const std::filesystem::path& oDeviceRoot, const std::filesystem::path& oCardRoot)
{
    const std::lock_guard oGuard(s_oMutex);
    GetRoots() = {oDeviceRoot, oCardRoot};
}

std::filesystem::path PathMapC::getRoot(unsigned short unMemory)
{
    const std::lock_guard oGuard(s_oMutex);
    const RootsT& oRoots = GetRoots();
    switch (unMemory) {
    case 0:
        return oRoots.oDevice / "Internal";
    case 1:
        return oRoots.oCard;
    case 2:
        return oRoots.oDevice / "System";
    case 3:
        return oRoots.oDevice / "Transfer";
    }
    return {};
}

bool PathMapC::getPath(unsigned short unMemory, unsigned short unFolder, std::string& strPath)
{
    strPath.clear();
    const char* szFolder = GetFolderName(unFolder);
    if (!szFolder || !BSS::HAL::SimulationC::Instance().IsMemoryAvailable(unMemory))
        return false;
    const std::filesystem::path oFolder = getRoot(unMemory) / szFolder;
    std::error_code oError;
    std::filesystem::create_directories(oFolder, oError);
    if (!std::filesystem::is_directory(oFolder, oError))
        return false;
    strPath = oFolder.string() + "/";
    return true;
}
} // namespace CDT::FIL
