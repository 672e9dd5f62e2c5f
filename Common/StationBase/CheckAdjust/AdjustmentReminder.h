#pragma once

#include "Toolbox/Observer.h"

namespace BSS::TIM {
class ModJulC;
}
namespace NCF {
class CalibrationConfigC;
}

namespace WBL {
struct ReminderIntervalT;

// The interval has passed since the oldest of the errors was determined. A day that the later month lacks becomes its
// last.
bool IsAdjustmentDue(const NCF::CalibrationConfigC&, bool hasQtk, const ReminderIntervalT&,
                     const BSS::TIM::ModJulC& now);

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
