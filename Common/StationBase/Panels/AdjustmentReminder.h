#pragma once

#include "Toolbox/Observer.h"

namespace WBL {
// Reminds the user of check and adjust when the instrument is ready and an instrument error was determined too long ago
class AdjustmentReminderC {
public:
    AdjustmentReminderC();
    void AttachToSystemStart();
    void Detach();

private:
    OBS::ObserverC m_oSystemStartObserver;
};
} // namespace WBL
