#pragma once

#include "Registry/Messages.h"

namespace ABL {
// Why a position could not be converted, by the kind of the CVT::ErrorC. Calculations have messages of their own for a
// position that has nothing to convert, and for all that has no message.
MSG::MessageT GetConversionMessage(int kind, MSG::MessageT notConvertible = MSG::ConversionFailed,
                                   MSG::MessageT other = MSG::NotInLocalGrid);

void ShowConversionError(int kind, MSG::MessageT notConvertible = MSG::ConversionFailed,
                         MSG::MessageT other = MSG::NotInLocalGrid);
} // namespace ABL
