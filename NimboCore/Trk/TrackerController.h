#pragma once

#include "Baselink/Task.h"

namespace TRK {
// Follows the target. Has its place among the components, nothing calls it yet.
class TrackerControllerC : public BSS::TSK::SysComponentC {};
} // namespace TRK
