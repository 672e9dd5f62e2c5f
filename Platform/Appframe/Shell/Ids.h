#pragma once

namespace ABL {
enum CommandTypeT : unsigned long { CT_Plain = 0, CT_Controller = 1, CT_Application = 2, CT_Function = 3 };

inline constexpr unsigned short NO_TOKEN = 0xFFFF;
} // namespace ABL
