#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

namespace NIO::KDM {
class KeyboardDisplayControllerC;
}

namespace NIO::KDM {
constexpr unsigned char SD_TOUCH_CAL_END = 6;
class KeyboardDisplayControllerC : public BSS::TSK::SysComponentC {
public:
    RetCodeT getSwVersion(short&, short&, short&);
};
} // namespace NIO::KDM
