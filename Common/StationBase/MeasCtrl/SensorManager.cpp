#include "Common/StationBase/MeasCtrl/SensorManager.h"

#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"

namespace WBL {
void SensorManagerC::Activate()
{
    constexpr unsigned long TOTAL_STATION = 0;
    if (!IsActivated(TOTAL_STATION))
        MeasJobInfoC::Instance()->Init();
    ABL::SensorManagerC::Activate();
}
} // namespace WBL
