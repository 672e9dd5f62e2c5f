#pragma once

#include "Common/Veltrak/Setout/SetoutMethod.h"

namespace VK {
// The road's fifteen methods, in the order in which lists offer them
class RoadSetoutMethodContainerC : public SetoutMethodContainerC {
public:
    RoadSetoutMethodContainerC();
};
} // namespace VK
