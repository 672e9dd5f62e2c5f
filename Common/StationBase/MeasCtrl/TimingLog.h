#pragma once

#include "Baselink/System.h"

namespace WBL {
// A numbered moment on the way of a measurement, into the timing log
inline void LogTime(unsigned long id)
{
    if (auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController())
        system->idLoggerWithTime(id);
}
} // namespace WBL
