#include "Common/StationBase/MeasCtrl/Lock.h"

#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/Status/SensorSupervisor.h"

namespace WBL {
bool IsFollowing()
{
    const auto state = GetAutomationState();
    return state == AS_LockedIn || state == AS_Prediction || state == AS_Relocking;
}

void EndLock()
{
    LockOut();
    SensorSupervisorC::Instance()->NotifySubject();
}
} // namespace WBL
