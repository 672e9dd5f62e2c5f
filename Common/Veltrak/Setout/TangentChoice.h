#pragma once

#include "Common/RCL/Stringline.h"

namespace VK {
// The direction of the line at that distance. Within 2 mm of a corner the user says which of the two is meant.
RCL::DoubleC ChooseTangent(const RCL::StringlineC&, const RCL::DoubleC& distance);
} // namespace VK
