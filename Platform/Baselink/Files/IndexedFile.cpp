#include "Baselink/Files/IndexedFile.h"

#include "Baselink/Files/File.h"
#include "Toolbox/Log.h"

#include <utility>

namespace CDT {
namespace {
constexpr unsigned short MARKER = 0xAE9C;
constexpr std::size_t RECORD_HEADER = 6; // marker, length, id
constexpr std::size_t CHECK = 2;

std::size_t GetTableSize(unsigned short unSlots)
{
    return 3 + 4u * unSlots + 3;
}

const unsigned char* GetBytes(std::string_view str)
{
    return reinterpret_cast<const unsigned char*>(str.data());
}

std::string ToRecord(unsigned short unId, std::string_view strData)
{
    std::string strRecord(RECORD_HEADER + strData.size() + CHECK, '\0');
    auto* p = reinterpret_cast<unsigned char*>(strRecord.data());
    BSS::BIO::outUint16_t(p, MARKER);
    BSS::BIO::outUint16_t(p, static_cast<unsigned short>(strData.size()));
    BSS::BIO::outUint16_t(p, unId);
    p = std::copy(strData.begin(), strData.end(), p);
    BSS::BIO::outUint16_t(p, BSS::BIO::GetCheck(std::string_view(strRecord).substr(4, 2 + strData.size())));
    return strRecord;
}

std::optional<std::string> ReadRecord(std::string_view strFile, std::size_t unOffset, unsigned short unId)
{
    if (unOffset > strFile.size() || strFile.size() - unOffset < RECORD_HEADER + CHECK)
        return std::nullopt;
    const unsigned char* p = GetBytes(strFile) + unOffset;
    const unsigned short unMarker = BSS::BIO::inUint16_t(p), unLength = BSS::BIO::inUint16_t(p);
    if (unMarker != MARKER || BSS::BIO::inUint16_t(p) != unId ||
        strFile.size() - unOffset < RECORD_HEADER + unLength + CHECK)
        return std::nullopt;
    const unsigned char* pCheck = p + unLength;
    if (BSS::BIO::inUint16_t(pCheck) != BSS::BIO::GetCheck(strFile.substr(unOffset + 4, 2u + unLength)))
        return std::nullopt;
    return std::string(strFile.substr(unOffset + RECORD_HEADER, unLength));
}
} // namespace

std::optional<IndexedContentT> ParseIndexed(std::string_view strBytes)
{
    if (strBytes.size() < GetTableSize(0))
        return std::nullopt;
    const unsigned char* p = GetBytes(strBytes);
    IndexedContentT oContent;
    oContent.unSlots = BSS::BIO::inUint16_t(p);
    if (strBytes.size() < GetTableSize(oContent.unSlots))
        return std::nullopt;
    ++p;
    std::size_t unRoom = strBytes.size(); // records that overlap could take far more memory than the file
    for (unsigned short unId = 0; unId < oContent.unSlots; ++unId) {
        const std::uint32_t ulOffset = BSS::BIO::inUint32_t(p);
        if (ulOffset == 0)
            continue;
        auto ostrRecord = ReadRecord(strBytes, ulOffset, unId);
        if (!ostrRecord || ostrRecord->size() > unRoom) {
            oContent.bDamaged = true;
            continue;
        }
        unRoom -= ostrRecord->size();
        oContent.mapRecords[unId] = std::move(*ostrRecord);
    }
    return oContent;
}

std::optional<IndexedContentT> LoadIndexed(const std::string& strFile)
{
    std::string strBytes;
    return BSS::BIO::LoadFile(strFile, strBytes) ? ParseIndexed(strBytes) : std::nullopt;
}

std::string ToIndexedBytes(const IndexedContentT& oContent, std::size_t unLength)
{
    std::string strBytes(GetTableSize(oContent.unSlots), '\0');
    auto* p = reinterpret_cast<unsigned char*>(strBytes.data());
    BSS::BIO::outUint16_t(p, oContent.unSlots);
    for (const auto& [unId, strData] : oContent.mapRecords) {
        const std::string strRecord = ToRecord(unId, strData);
        if (unId == oContent.mapRecords.rbegin()->first && strBytes.size() + strRecord.size() < unLength)
            strBytes.resize(unLength - strRecord.size());
        p = reinterpret_cast<unsigned char*>(strBytes.data()) + 3 + 4u * unId;
        BSS::BIO::outUint32_t(p, static_cast<std::uint32_t>(strBytes.size()));
        strBytes += strRecord;
    }
    return strBytes;
}

SimpleIndexedFileC::SimpleIndexedFileC(const std::filesystem::path& oPath) : m_oPath(oPath) {}

SimpleIndexedFileC::~SimpleIndexedFileC()
{
    UTL_VERIFY(close() == RC_OK);
}

RetCodeT SimpleIndexedFileC::open()
{
    std::string strBytes;
    if (!BSS::BIO::LoadFile(m_oPath, strBytes))
        return CPI::RC_NOT_AVAILABLE;
    m_mapAdded.clear();
    std::optional<IndexedContentT> ooContent = ParseIndexed(strBytes);
    m_bOpen = ooContent.has_value();
    if (!m_bOpen)
        return CPI::RC_FAILED;
    m_unSlots = ooContent->unSlots;
    m_mapRecords = std::move(ooContent->mapRecords);
    return RC_OK;
}

RetCodeT SimpleIndexedFileC::create(unsigned short unSlots)
{
    m_unSlots = unSlots;
    m_mapRecords.clear();
    m_mapAdded.clear();
    m_bOpen = true;
    return RC_OK;
}

RetCodeT SimpleIndexedFileC::read(unsigned short unId, unsigned short& unSize, unsigned char* pBuffer)
{
    if (!m_bOpen)
        return CPI::RC_NOT_OPEN;
    const auto it = m_mapRecords.find(unId);
    if (it == m_mapRecords.end())
        return CPI::RC_NOT_AVAILABLE;
    if (it->second.size() > unSize)
        return CPI::RC_OVERFLOW;
    std::copy(it->second.begin(), it->second.end(), pBuffer);
    unSize = static_cast<unsigned short>(it->second.size());
    return RC_OK;
}

RetCodeT SimpleIndexedFileC::add(unsigned short unId, unsigned short unSize, const unsigned char* pBuffer)
{
    if (!m_bOpen)
        return CPI::RC_NOT_OPEN;
    if (unId >= m_unSlots)
        return CPI::RC_TOO_MANY;
    const std::string strData(reinterpret_cast<const char*>(pBuffer), unSize);
    m_mapRecords[unId] = strData;
    m_mapAdded[unId] = strData;
    return RC_OK;
}

RetCodeT SimpleIndexedFileC::close()
{
    m_bOpen = false;
    const RecordsT mapAdded = std::exchange(m_mapAdded, {});
    if (mapAdded.empty())
        return RC_OK;
    const BSS::BIO::FolderLockC oLock(m_oPath);
    IndexedContentT oContent = LoadIndexed(m_oPath).value_or(IndexedContentT());
    oContent.unSlots = std::max(oContent.unSlots, m_unSlots);
    const RecordsT mapBefore = oContent.mapRecords;
    for (const auto& [unId, strData] : mapAdded)
        oContent.mapRecords[unId] = strData;
    if (oContent.mapRecords == mapBefore)
        return RC_OK;
    return BSS::BIO::SaveFile(m_oPath, ToIndexedBytes(oContent)) ? RC_OK : CPI::RC_FAILED;
}
} // namespace CDT
