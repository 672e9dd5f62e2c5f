#pragma once

#include "Baselink/ReturnCode.h"

#include <cstdint>

// General codes: Baselink/ReturnCode.h (CPI::RC_…). Here: the modules of the sensor and the remote-command protocol.
enum ModuleT {
    MOD_GENERAL = 32,
    MOD_ANG = 600,
    MOD_ATA,
    MOD_EDM,
    MOD_TMC,
    MOD_MOT,
    MOD_CSV,
    MOD_AUT,
    MOD_ICD,
    MOD_KDM,
    MOD_NMN,
    MOD_COV,
    MOD_LOV
};

// Bit 31 error, bits 20 to 30 module, low 12 bits number.
constexpr RetCodeT MakeRc(unsigned uiModule, unsigned uiNumber, bool bError = false)
{
    return static_cast<RetCodeT>((bError ? 0x80000000u : 0u) | uiModule << 20 | uiNumber);
}
constexpr unsigned RcModule(RetCodeT lRc)
{
    return static_cast<std::uint32_t>(lRc) >> 20 & 0x7FF;
}
constexpr unsigned RcNumber(RetCodeT lRc)
{
    return static_cast<std::uint32_t>(lRc) & 0xFFF;
}

// 16-bit return codes of the remote-command protocol.
namespace COV {
std::uint16_t ToProtocolRc(RetCodeT lRc);
RetCodeT FromProtocolRc(std::uint16_t rc);
} // namespace COV
