#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

namespace NIO::KDM {
// Low bytes of the status controller's keyboard-display events. The calibration of the touch screen has ended; datum 0
// good.
constexpr unsigned char SD_TOUCH_CAL_END = 6;

// A key that is not on the keyboard, such as the trigger key, was pressed; datum = function key, 1 to 6.
constexpr unsigned char SD_KEY = 7;

// The instrument's keyboard with its display.
class KeyboardDisplayControllerC : public BSS::TSK::SysComponentC {
public:
    RetCodeT getSwVersion(short& nVersion, short& nRelease, short& nBuild);
};
} // namespace NIO::KDM
