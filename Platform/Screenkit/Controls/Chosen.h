#pragma once

#include "Screenkit/Controls/BaseCtrl.h"
#include "Screenkit/FunctionKey.h"

namespace GUI {
// What a line that opens a list tells with this event: the user has chosen, if only the same entry again. After ESC he
// has not, but may have edited or deleted entries.
inline bool HasUserChosen(unsigned short event, unsigned long datum)
{
    return event == NC_ON_SELECTION_CHANGED || (event == NC_ON_LIST_CLOSED && datum == FunctionKeyI::EC_KEY_CONT);
}
} // namespace GUI
