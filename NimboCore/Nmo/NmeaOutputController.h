#pragma once

#include "Baselink/Task.h"

namespace NMO {
// Position output. Has its place among the components, nothing calls it yet.
class NmeaOutputControllerC : public BSS::TSK::SysComponentC {};
} // namespace NMO
