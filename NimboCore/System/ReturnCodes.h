#pragma once

#include "Baselink/ReturnCode.h"

#include <cstdint>

namespace NSC {
namespace RCE {
constexpr RetCodeT AUT_RC_TIMEOUT = 0x25E00000, AUT_RC_DETENT_ERROR = 0x25E00001, AUT_RC_MOTOR_ERROR = 0x25E00003,
                   AUT_RC_DEV_ERROR = 0x25E00005, AUT_RC_NO_TARGET = 0x25E00006, AUT_RC_ACCURACY = 0x25E0000C,
                   AUT_RC_INCACC = 0x25E0000D /*chosen*/, MOT_RC_USER_ABORT = 0x25C0000C,
                   ATA_RC_BACKGROUND = 0x25900004;
}
constexpr std::uint16_t AUT_LOCKED_IN = 0;
constexpr std::uint16_t AUT_PREDICTION = 1;
constexpr std::uint16_t AUT_QTK_SEARCHING = 2;
constexpr std::uint16_t AUT_READY = 3;
constexpr std::uint16_t AUT_RELOCKING = 4;
constexpr std::uint16_t AUT_ZS_SEARCHING = 5;
} // namespace NSC
