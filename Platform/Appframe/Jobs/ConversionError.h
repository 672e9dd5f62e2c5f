#pragma once

#include "Appframe/Shell/Message.h"
#include "Registry/Messages.h"

namespace ABL {
// The geoid or CSCS file of the coordinate system in force that is missing or damaged; empty: none
StringC FindMissingModelFile();

// Message 1694: a place cannot be converted. It names the file that is missing.
MsgDefC GetConversionFailedMessage(const StringC& missingFile = FindMissingModelFile());

// Why a position could not be converted. Calculations have messages of their own for a position that has nothing to
// convert, and for all that has no message.
MsgDefC GetConversionMessage(const CVT::ErrorC&, MSG::MessageT notConvertible = MSG::ConversionFailed,
                             MSG::MessageT other = MSG::NotInLocalGrid);

void ShowConversionError(const CVT::ErrorC&, MSG::MessageT notConvertible = MSG::ConversionFailed,
                         MSG::MessageT other = MSG::NotInLocalGrid);

// For a result that follows the input and stays empty: when a file is missing, says so over the screen, which may be
// opening. Once for each flag
void TellMissingModelFile(bool& isTold);
} // namespace ABL
