#pragma once

namespace ABL {
enum CommandTypeT : unsigned long { CT_Plain = 0, CT_Controller = 1, CT_Application = 2, CT_Function = 3 };

// Type flag of CommandListingC: an application program that works on the current job
inline constexpr unsigned long CTF_Application = 64;

inline constexpr unsigned short NO_TOKEN = 0xFFFF;
} // namespace ABL
