#include "Common/Veltrak/Measuring/RoadModel.h"

#include "Common/Veltrak/Shell/Configuration.h"

namespace VK {
RoadModelC& GetRoadModel()
{
    return *ModelManagerC::Get<RoadModelC>(MODEL_Road);
}

bool IsContinuousMeasureModeActive()
{
    return GetRoadModel().IsContinuousMeasureMode();
}
} // namespace VK
