#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <mutex>

namespace ICD {
class CalDataC;

// The store of calibration-data blocks, one file that is replaced as a whole.
class CalDataControllerC : public BSS::TSK::SysComponentC {
public:
    static constexpr RetCodeT RC_NO_BLOCK = RetCodeT(0x8025F001), RC_WRONG_CRC = RetCodeT(0x8025F002),
                              RC_WRONG_SIZE = RetCodeT(0x8025F003);

    // Fills version and data of the block with its sub-id; unchanged on failure.
    RetCodeT getCalData(CalDataC* pBlock);

    RetCodeT setCalData(const CalDataC* pBlock);

    // Before a damaged block is written anew: keeps a copy of the store and tells the user. The text stands before the
    // path.
    void keepAside(const char* szWhat);

private:
    std::mutex m_oMutex;
};

// Polynomial 0x1021, start value 0xFFFF, no reflection.
std::uint16_t Crc16(const std::uint8_t* pData, std::size_t unLength);
} // namespace ICD
