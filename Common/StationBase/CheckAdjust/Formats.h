#pragma once

#include "Common/StationBase/CheckAdjust/Procedures.h"
#include "Toolbox/Text.h"

// The values of check and adjust as texts, in the user's units and V format of the moment
namespace WBL {
// "-0°01'15\""
StringC GetDegMinSecString(double radians);

// Without its unit; gon and degrees have four decimals.
StringC FormatError(double radians, int milDecimals);

// "0.1 gon"
StringC FormatLimit(double radians);

// Whole degrees, cut off; "-----" when it is not finite
StringC FormatTemperature(double celsius);

// For the two procedures with a target: where to aim in the first face, and all ranges for one who has missed them
StringC FormatAimingHint(AdjustModeT);
StringC FormatSightRanges(AdjustModeT);
} // namespace WBL
