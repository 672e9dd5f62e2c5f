#pragma once

#include <filesystem>
#include <string>

namespace CDT::FIL {
class PathMapC;
}

namespace CPI {
enum DeviceT { deviceInternal = 1, devicePcCard = 2, deviceSystemMemory = 4, deviceApplicationMemory = 8 };

// = folder number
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
class PathMapC {
public:
    // Host, before the start
    static void setRoots(const std::filesystem::path& oDeviceRoot, const std::filesystem::path& oCardRoot);

    static bool getPath(unsigned short unMemory, unsigned short unFolder, std::string& strPath);
};
} // namespace CDT::FIL
