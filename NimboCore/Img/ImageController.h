#pragma once

#include "Baselink/Task.h"

namespace IMG {
// Image store. Has its place among the components, nothing calls it yet.
class ImageControllerC : public BSS::TSK::SysComponentC {};
} // namespace IMG
