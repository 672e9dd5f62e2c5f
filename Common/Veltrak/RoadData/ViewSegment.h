#pragma once

#include "Common/Veltrak/Design/RoadLayer.h"
#include "Screenkit/Controller.h"

namespace VK {
// The screen that walks the elements of a line in plan and profile, from a node of it on. The layer outlives it.
std::unique_ptr<GUI::ControllerC> CreateViewSegDataController(const RoadLayerC&, const RCL::SectionC::NodeT&);
} // namespace VK
