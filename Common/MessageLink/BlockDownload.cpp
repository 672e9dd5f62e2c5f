#include "Common/MessageLink/BlockDownload.h"

#include <fstream>

namespace MLK {
bool BlockDownloadC::Start(const std::filesystem::path& file)
{
    *this = {};
    std::error_code error;
    const auto size = std::filesystem::file_size(file, error);
    if (error || size / BLOCK >= 0xFFFF)
        return false;
    m_oFile = file;
    m_ulSize = size;
    m_unCount = static_cast<std::uint16_t>(size / BLOCK + 1);
    return true;
}

std::optional<BlockT> BlockDownloadC::ReadNext()
{
    if (IsComplete())
        return std::nullopt;
    const std::uintmax_t start = (m_ulNext - 1) * BLOCK;
    BlockT block{std::string(std::min<std::uintmax_t>(BLOCK, m_ulSize - start), '\0')};
    std::ifstream file(m_oFile, std::ios::binary);
    if (!file.seekg(static_cast<std::streamoff>(start)) || !file.read(block.bytes.data(), std::ssize(block.bytes)))
        return std::nullopt;
    ++m_ulNext;
    return block;
}
} // namespace MLK
