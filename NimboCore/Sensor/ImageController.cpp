#include "NimboCore/Sensor/ImageController.h"

#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "Sensorik/Common/SensorI.h"

#include <array>
#include <charconv>
#include <cstdio>
#include <filesystem>

namespace IMG {
namespace {
// The next free number in the folder
int GetNextNumber(const std::string& strFolder)
{
    int iLast = 0;
    std::error_code oError;
    for (const auto& oEntry : std::filesystem::directory_iterator(strFolder, oError)) {
        int iNumber = 0;
        if (std::sscanf(oEntry.path().filename().c_str(), "IMG_%9d.jpg", &iNumber) == 1)
            iLast = std::max(iLast, iNumber);
    }
    return iLast + 1;
}

// Hexadecimal digits, two for each byte
bool AppendBytes(const std::string& strDigits, std::string& strBytes)
{
    for (std::size_t un = 0; un < strDigits.size(); un += 2) {
        unsigned char ucByte = 0;
        const char* const szFirst = strDigits.data() + un;
        if (un + 2 > strDigits.size() || std::from_chars(szFirst, szFirst + 2, ucByte, 16).ptr != szFirst + 2)
            return false;
        strBytes += static_cast<char>(ucByte);
    }
    return !strDigits.empty();
}

RetCodeT Fetch(const std::array<std::uint16_t, 3>& aunNumbers, std::string& strPicture)
{
    constexpr std::uint32_t MAX_BLOCKS = 0xFFFF;
    SEN::AtaMeasureI& oCamera = SEN::getSensor().getAta().getAtaMeas();
    std::uint32_t ulWidth = 0, ulHeight = 0, ulBlocks = 0;
    RetCodeT lCode =
        oCamera.initJpegImage(aunNumbers[0], aunNumbers[1], false, aunNumbers[2], ulWidth, ulHeight, ulBlocks);
    if (lCode == RC_OK && (ulBlocks == 0 || ulBlocks > MAX_BLOCKS))
        lCode = CPI::RC_NOT_AVAILABLE;
    for (std::uint32_t ul = 0; ul < ulBlocks && lCode == RC_OK; ++ul) {
        std::string strBlock;
        lCode = oCamera.getJpegImageBlocks(static_cast<std::uint16_t>(ul), strBlock);
        if (lCode == RC_OK && !AppendBytes(strBlock, strPicture))
            lCode = CPI::RC_FAILED;
    }
    return lCode == RC_OK && !strPicture.starts_with("\xFF\xD8") ? CPI::RC_FAILED : lCode;
}
} // namespace

RetCodeT Capture(const std::string& strCommand, std::string& strReply)
{
    constexpr unsigned short CARD = 1;
    std::string strFolder, strPicture;
    if (!CDT::FIL::PathMapC::getPath(CARD, CPI::ftImage, strFolder)) {
        strReply = "No image: there is no memory card";
        return CPI::RC_NOT_AVAILABLE;
    }
    std::array<std::uint16_t, 3> aunNumbers{};
    const bool bNumbered = strCommand.starts_with("jpeg");
    if (bNumbered)
        std::sscanf(strCommand.c_str(), "jpeg %hu %hu %hu", &aunNumbers[0], &aunNumbers[1], &aunNumbers[2]);
    if (const RetCodeT lCode = Fetch(aunNumbers, strPicture); lCode != RC_OK) {
        strReply = "No image: the instrument has no camera, or it does not answer";
        return lCode;
    }
    const int iNumber = GetNextNumber(strFolder);
    char szName[32];
    std::snprintf(szName, sizeof szName, "IMG_%05d.jpg", iNumber);
    if (!BSS::BIO::SaveFile(strFolder + szName, strPicture)) {
        strReply = "No image: it cannot be stored on the memory card";
        return CPI::RC_FAILED;
    }
    strReply = bNumbered ? "Image captured at number: " + std::to_string(iNumber) : "Image captured";
    return RC_OK;
}
} // namespace IMG
