#pragma once

#include "Baselink/Time.h"

namespace WBL {
using TimeBaseT = BSS::TIM::TimeBaseT;
struct YmdhmsT {
    unsigned short year;
    unsigned char month, day, hour, minute, second, further = 0;
};

bool SetSystemTime(TimeBaseT, const YmdhmsT&);
} // namespace WBL
