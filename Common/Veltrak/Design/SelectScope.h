#pragma once

#include "Common/RCL/Stringline.h"

namespace VK {
// Gives a typed grid chainage its scope on the line, and waits for the user where station equations let it occur more
// than once. False, and no scope: it has no value, lies off the line, which is told, or the user has not chosen.
bool CheckChainage(const RCL::StringlineC& chainageLine, RCL::ChainageC& chainage);
} // namespace VK
