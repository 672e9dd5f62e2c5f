#pragma once

#include "Baselink/ReturnCode.h"

namespace WBL {
// Puts a record of the active set into force anew.
template <class Record>
void ActivateAgain()
{
    Record record;
    if (record.get() == RC_OK)
        record.activate();
}
} // namespace WBL
