// Lists the road application under Programs. Tunnel and rail add themselves to it from plug-ins of their own.
#include "Appframe/Shell/PlugIn.h"
#include "Common/Veltrak/Application/RoadApplication.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Registry/Commands.h"

namespace {
ABL::PlugInC<VK::RoadApplicationC, CMD::Engineering> s_oPlugIn(VK::GetVersion());
}

extern "C" unsigned long Start10050(int a, int b)
{
    return s_oPlugIn.Start(a, b);
}
