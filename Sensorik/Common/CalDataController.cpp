#include "Sensorik/Common/CalDataController.h"

#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Sensorik/Common/CalData.h"

namespace ICD {

namespace {
constexpr std::size_t HEADER = 16;

struct HeaderT {
    std::uint32_t ulVersion, ulSize, ulSubId;
    std::uint16_t unCrc;
};

HeaderT ReadHeader(const std::string& strStore, std::size_t unAt)
{
    auto* pCursor = reinterpret_cast<const unsigned char*>(strStore.data()) + unAt;
    HeaderT oHeader;
    oHeader.ulVersion = BSS::BIO::inUint32_t(pCursor);
    oHeader.ulSize = BSS::BIO::inUint32_t(pCursor);
    oHeader.ulSubId = BSS::BIO::inUint32_t(pCursor);
    oHeader.unCrc = BSS::BIO::inUint16_t(pCursor);
    return oHeader;
}

// Where the block begins; the end of the store when there is none, or when a damaged size hides what follows.
std::size_t FindBlock(const std::string& strStore, std::uint32_t ulSubId)
{
    std::size_t unAt = 0;
    while (unAt + HEADER <= strStore.size()) {
        const HeaderT oHeader = ReadHeader(strStore, unAt);
        if (oHeader.ulSubId == ulSubId)
            return unAt;
        if (oHeader.ulSize < HEADER || oHeader.ulSize > strStore.size() - unAt)
            break;
        unAt += oHeader.ulSize;
    }
    return strStore.size();
}

// Length of the blocks that lie before the first whose size cannot be right.
std::size_t GetWholeLength(const std::string& strStore)
{
    std::size_t unAt = 0;
    while (unAt + HEADER <= strStore.size()) {
        const std::uint32_t ulSize = ReadHeader(strStore, unAt).ulSize;
        if (ulSize < HEADER || ulSize > strStore.size() - unAt)
            break;
        unAt += ulSize;
    }
    return unAt;
}

bool LoadStore(std::string& strStore, std::string& strPath)
{
    if (!CDT::FIL::PathMapC::getPath(2, CPI::ftNvRam, strPath))
        return false;
    strPath += "caldata.icd";
    if (!BSS::BIO::LoadFile(strPath, strStore))
        strStore.clear();
    return true;
}
} // namespace

std::uint16_t Crc16(const std::uint8_t* pData, std::size_t unLength)
{
    std::uint16_t unCrc = 0xFFFF;
    for (std::size_t i = 0; i < unLength; ++i) {
        unCrc ^= static_cast<std::uint16_t>(pData[i] << 8);
        for (int iBit = 0; iBit < 8; ++iBit)
            unCrc = static_cast<std::uint16_t>(unCrc & 0x8000 ? unCrc << 1 ^ 0x1021 : unCrc << 1);
    }
    return unCrc;
}

RetCodeT CalDataControllerC::getCalData(CalDataC* pBlock)
{
    if (!pBlock)
        return CPI::RC_INVALID_VALUE;
    const std::lock_guard oGuard(m_oMutex);
    std::string strStore, strPath;
    if (!LoadStore(strStore, strPath))
        return RC_NO_BLOCK;
    if (std::error_code oError; strStore.empty() && std::filesystem::exists(strPath, oError))
        return RC_WRONG_SIZE; // a store is made with its first block
    const std::size_t unAt = FindBlock(strStore, pBlock->getSubId());
    if (unAt == strStore.size())
        return GetWholeLength(strStore) == strStore.size() ? RC_NO_BLOCK : RC_WRONG_SIZE;
    const HeaderT oHeader = ReadHeader(strStore, unAt);
    if (oHeader.ulSize != pBlock->getSize() || oHeader.ulSize > strStore.size() - unAt)
        return RC_WRONG_SIZE;
    auto* pData = reinterpret_cast<const std::uint8_t*>(strStore.data()) + unAt + HEADER;
    if (Crc16(pData, oHeader.ulSize - HEADER) != oHeader.unCrc)
        return RC_WRONG_CRC;
    pBlock->setVersion(oHeader.ulVersion);
    pBlock->readData(pData);
    return RC_OK;
}

RetCodeT CalDataControllerC::setCalData(const CalDataC* pBlock)
{
    if (!pBlock || pBlock->getSize() < HEADER)
        return CPI::RC_INVALID_VALUE;
    std::string strBlock(pBlock->getSize(), '\0');
    auto* pCursor = reinterpret_cast<std::uint8_t*>(strBlock.data()) + HEADER;
    pBlock->writeData(pCursor);
    const std::uint16_t unCrc =
        Crc16(reinterpret_cast<const std::uint8_t*>(strBlock.data()) + HEADER, strBlock.size() - HEADER);
    pCursor = reinterpret_cast<std::uint8_t*>(strBlock.data());
    BSS::BIO::outUint32_t(pCursor, pBlock->getVersion());
    BSS::BIO::outUint32_t(pCursor, pBlock->getSize());
    BSS::BIO::outUint32_t(pCursor, pBlock->getSubId());
    BSS::BIO::outUint16_t(pCursor, unCrc);

    const std::lock_guard oGuard(m_oMutex);
    std::string strStore, strPath;
    if (!LoadStore(strStore, strPath))
        return CPI::RC_FAILED;
    const std::string strBefore = strStore;
    strStore.resize(GetWholeLength(strStore)); // a block behind a damaged size would never be found
    const std::size_t unAt = FindBlock(strStore, pBlock->getSubId());
    strStore.replace(unAt, unAt == strStore.size() ? 0 : ReadHeader(strStore, unAt).ulSize, strBlock);
    return strStore == strBefore || BSS::BIO::SaveFile(strPath, strStore) ? RC_OK : CPI::RC_FAILED;
}

void CalDataControllerC::keepAside(const char* szWhat)
{
    const std::lock_guard oGuard(m_oMutex);
    std::string strStore, strPath;
    if (LoadStore(strStore, strPath))
        BSS::BIO::Repair(strPath, szWhat, strStore);
}

} // namespace ICD
