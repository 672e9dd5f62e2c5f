#pragma once

#include "Toolbox/Text.h"

namespace GUI {
// A zenith angle in the user's vertical format, for lists and messages; a line is of IC_AngleV
StringC VerticalAngleText(double zenith, bool withUnit);
} // namespace GUI
