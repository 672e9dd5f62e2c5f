#pragma once

#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Registry/Commands.h"
#include "Registry/Texts.h"
#include "Registry/Texts10020.h"

namespace COG {
// Also the number of the texts of all functions
inline constexpr unsigned long APPLICATION = CMD::Cogo;

namespace T = TXT10020;

// The edition with fewer methods, no tools on the input pages, grid distances only and no log file
inline bool IsSimpleEdition()
{
    return CPI::HasProperty(CCF::PROP_SIMPLE_COGO);
}
} // namespace COG
