#pragma once

#include "Common/MessageLink/ComProtocol.h"

#include <filesystem>

namespace MLK {
// A file that the peer fetches in blocks, numbered from 1 and in their order. The last one is never full.
class BlockDownloadC {
public:
    static constexpr std::size_t BLOCK = 498;

    // With the size that the file has now. False, and nothing is due: no file, or more blocks than can be numbered
    bool Start(const std::filesystem::path&);

    std::uint16_t GetCount() const { return m_unCount; }
    bool IsDue(std::uint16_t number) const { return number == m_ulNext && !IsComplete(); }
    bool IsComplete() const { return m_ulNext > m_unCount; }

    // The block that is due. None: it cannot be read, and stays due
    std::optional<BlockT> ReadNext();

private:
    std::filesystem::path m_oFile;
    std::uintmax_t m_ulSize = 0;
    std::uint16_t m_unCount = 0;
    unsigned long m_ulNext = 1;
};
} // namespace MLK
