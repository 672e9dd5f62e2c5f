#include "Baselink/Files/ArchiveFile.h"

#include "Baselink/Files/File.h"
#include "Toolbox/Log.h"

namespace CPI {
namespace {
using namespace BSS::BIO;

constexpr unsigned short MARKER = 0xAE9C;
constexpr std::size_t HEADER = 18, CHECK = 2; // marker, application, key, length, version, check

unsigned short GetUint16(std::string_view strBytes, std::size_t unAt)
{
    const auto* p = reinterpret_cast<const unsigned char*>(strBytes.data()) + unAt;
    return inUint16_t(p);
}

bool HasHeader(std::string_view strBytes)
{
    return strBytes.size() >= HEADER + CHECK && GetUint16(strBytes, 0) == MARKER &&
           GetUint16(strBytes, 16) == GetCheck(strBytes.substr(2, 14)) && GetUint16(strBytes, 10) >= HEADER + CHECK;
}
} // namespace

ArchiveRecordsT ParseArchive(std::string_view strBytes)
{
    ArchiveRecordsT mapRecords;
    while (strBytes.size() >= HEADER + CHECK) {
        const std::size_t unLength = HasHeader(strBytes) ? GetUint16(strBytes, 10) : 0;
        if (unLength == 0 || unLength > strBytes.size()) {
            strBytes.remove_prefix(1); // a damaged stretch: on to the next record
            continue;
        }
        const std::string_view strValues = strBytes.substr(HEADER, unLength - HEADER - CHECK);
        const auto* p = reinterpret_cast<const unsigned char*>(strBytes.data()) + 2;
        const unsigned long ulApplication = inUint32_t(p), ulKey = inUint32_t(p);
        p += 2;
        if (GetUint16(strBytes, unLength - CHECK) == GetCheck(strValues))
            mapRecords[{ulApplication, ulKey}] = {inUint32_t(p), std::string(strValues)};
        else
            UTL_LOG(UTL::LL_DEBUG, "Archive %lu, %lu is damaged\n", ulApplication, ulKey);
        strBytes.remove_prefix(unLength);
    }
    return mapRecords;
}

std::string ToArchiveBytes(const ArchiveRecordsT& mapRecords)
{
    std::string strBytes;
    for (const auto& [oKey, oRecord] : mapRecords) {
        unsigned char aHeader[HEADER], aCheck[CHECK];
        unsigned char* p = aHeader;
        outUint16_t(p, MARKER);
        outUint32_t(p, static_cast<std::uint32_t>(oKey.first));
        outUint32_t(p, static_cast<std::uint32_t>(oKey.second));
        outUint16_t(p, static_cast<std::uint16_t>(HEADER + oRecord.strValues.size() + CHECK));
        outUint32_t(p, static_cast<std::uint32_t>(oRecord.ulVersion));
        outUint16_t(p, GetCheck({reinterpret_cast<const char*>(aHeader) + 2, 14}));
        p = aCheck;
        outUint16_t(p, GetCheck(oRecord.strValues));
        strBytes.append(reinterpret_cast<const char*>(aHeader), HEADER);
        strBytes += oRecord.strValues;
        strBytes.append(reinterpret_cast<const char*>(aCheck), CHECK);
    }
    return strBytes;
}

std::optional<ArchiveRecordT> LoadRecord(const std::string& strFile, const ArchiveKeyT& oKey)
{
    std::string strBytes;
    LoadFile(strFile, strBytes);
    ArchiveRecordsT mapRecords = ParseArchive(strBytes);
    const auto it = mapRecords.find(oKey);
    return it == mapRecords.end() ? std::nullopt : std::optional(std::move(it->second));
}

void RepairArchive(const std::string& strFile)
{
    const FolderLockC oLock(strFile);
    std::string strBytes;
    if (!LoadFile(strFile, strBytes))
        return;
    constexpr const char* WHAT = "The file of application settings";
    const std::string strGood = ToArchiveBytes(ParseArchive(strBytes));
    if (strGood.empty())
        SetAside(strFile, WHAT);
    else if (strGood.size() != strBytes.size())
        Repair(strFile, WHAT, strGood);
}

bool StoreRecord(const std::string& strFile, const ArchiveKeyT& oKey, ArchiveRecordT oRecord)
{
    const FolderLockC oLock(strFile);
    std::string strBytes;
    LoadFile(strFile, strBytes);
    ArchiveRecordsT mapRecords = ParseArchive(strBytes);
    const auto it = mapRecords.find(oKey);
    if (it != mapRecords.end() && it->second == oRecord)
        return true;
    mapRecords[oKey] = std::move(oRecord);
    return SaveFile(strFile, ToArchiveBytes(mapRecords));
}
} // namespace CPI
