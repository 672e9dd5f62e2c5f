#pragma once

#include "Baselink/Resources.h"

namespace ABL {
enum CommandTypeT : unsigned long { CT_Plain = 0, CT_Controller = 1, CT_Application = 2, CT_Function = 3 };

inline constexpr unsigned short NO_TOKEN = RSC::TxtC::NIL_TOKEN;

// The table of texts about the data of jobs
inline constexpr unsigned long DATA_TEXTS = 603;
} // namespace ABL
