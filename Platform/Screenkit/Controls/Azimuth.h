#pragma once

#include "Toolbox/Text.h"

namespace GUI {
// An azimuth, clockwise from north in radians, in the user's horizontal format, for lists and messages; a line is of
// IC_Bearing
StringC AzimuthText(double azimuth, bool withUnit);
} // namespace GUI
