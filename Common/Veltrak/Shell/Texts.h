#pragma once

#include "Appframe/Shell/Message.h"
#include "Common/Veltrak/Shell/Ids.h"
#include "Registry/Messages10040.h"
#include "Registry/Texts.h"
#include "Registry/Texts10040.h"

// The road application's own texts and messages; for sources, not for headers
namespace VK {
namespace T = TXT10040;
namespace M = MSG10040;

// The road edition of the instrument calls the application by another name.
unsigned short remapToken2SensorType(unsigned short token);

// Empty for no token
StringC Text(unsigned short token);

// The name of a kind of alignment element; empty for an unknown number
StringC GetSegmentTypeText(long segmentType);
} // namespace VK
