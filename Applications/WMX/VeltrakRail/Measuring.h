#pragma once

#include "Screenkit/Controller.h"

namespace VKR {
// The road's measuring screen with the rail's first page and the cant from two points
std::unique_ptr<GUI::ControllerC> CreateMeasuringScreen();
} // namespace VKR
