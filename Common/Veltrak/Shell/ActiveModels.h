#pragma once

#include "Common/Veltrak/Shell/Configuration.h"

namespace VK {
// Those of the method and road that are in use, from the start of the road application to its end
inline SetoutMethodI& GetMethod()
{
    return *Configs().GetActiveSetoutMethod();
}
inline SetoutModelC& GetValues()
{
    return *Configs().GetActiveSetoutModel();
}
inline RoadConfigModelC& GetSettings()
{
    return *Configs().GetActiveRoadConfigModel();
}
inline ObjectWizardModelC& GetTask()
{
    return *Configs().GetActiveObjectWizardModel();
}
} // namespace VK
