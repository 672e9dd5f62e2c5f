#pragma once

#include <filesystem>
#include <string>

namespace CPI {
// Bits: 1 << memory number.
enum DeviceT { deviceInternal = 1, devicePcCard = 2, deviceSystemMemory = 4, deviceApplicationMemory = 8 };

// Folder numbers.
enum FileTypeT {
    ftConfigSet = 100,
    ftUserAscii = 101,
    ftPointRelatedDB = 102,
    ftCodelist = 103,
    ftGeoid = 104,
    ftCSCS = 105,
    ftTrafoSet = 106,
    ftImage = 107,
    ftFormat = 108,
    ftNvRam = 110,
    ftDebugLog = 111,
    ftDeviceList = 115,
    ftSystemConfig = 151
};
} // namespace CPI
namespace CDT::FIL {
// Where the instrument keeps its files. Memories: 0 internal, 1 memory card, 2 system, 3 application memory.
class PathMapC {
public:
    // The host, before the start.
    static void setRoots(const std::filesystem::path& oDeviceRoot, const std::filesystem::path& oCardRoot);

    // The folder's path with a slash at the end; the folder is made. False, and an empty path, for an unknown number, a
    // card that is not inserted or a memory that is not fitted.
    static bool getPath(unsigned short unMemory, unsigned short unFolder, std::string& strPath);

    // The memory's own folder, which may not exist. Empty for an unknown number.
    static std::filesystem::path getRoot(unsigned short unMemory);
};
} // namespace CDT::FIL
