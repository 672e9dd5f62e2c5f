#pragma once

#include <cstdint>

namespace CPI {
// Every internal return code; bit 31 may be set: compare with == and !=, never with < or >
using RetCodeT = std::int32_t;

namespace RCE {
inline constexpr RetCodeT RC_OK = 0,
                          // Value or buffer not possible
    RC_INVALID_VALUE = 0x02000002, RC_UNKNOWN_STATE = 0x02000003,
                          // The object or sensor interface needed is not there
    RC_MISSING = 0x02000004,
                          // No implementation behind the interface
    RC_NOT_OFFERED = 0x02000005, RC_TIME_OUT = 0x02000006,
                          // Activation failed and was not undone
    RC_NOT_UNDONE = 0x02000007,
                          // Ended by the user
    RC_STOPPED = 0x02000008, RC_NOT_OPEN = 0x0200000A,
                          // Not handled, not possible, sensor connection lost
    RC_FAILED = 0x0200001A,
                          // No such file, set, port, device or function
    RC_NOT_AVAILABLE = 0x0200001B, RC_TOO_MANY = 0x0200001C, RC_SYNC_FAILED = 0x26500001,
                          // Set transferred, a part was missing: counts as success   (numbers chosen)
    RC_SET_INCOMPL = 0x02000101,
                          // File of another version
    RC_IVVERSION = 0x02000102,
                          // Not enough room
    RC_OVERFLOW = 0x02000103,
                          // Nothing to do
    RC_NO_ACTION = 0x02000104;
}

// CPI::RC_OK and CPI::RCE::RC_OK
using namespace RCE;
} // namespace CPI

// These two without a namespace as well
using CPI::RC_OK;
using CPI::RetCodeT;
