#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

namespace NCF {
class KeyTouchAdaptorI;
}

namespace NIO::KDM {
// Low bytes of the status controller's keyboard-display events. The calibration of the touch screen has ended; datum 0
// good.
constexpr unsigned char SD_TOUCH_CAL_END = 6;

// A key that is not on the keyboard, such as the trigger key, was pressed; datum = function key, 1 to 6.
constexpr unsigned char SD_KEY = 7;

// The stylus has touched the screen while it is being calibrated; datum = x << 16 | y.
constexpr unsigned char SD_TOUCH = 8;

// The instrument's keyboard with its display.
class KeyboardDisplayControllerC : public BSS::TSK::SysComponentC {
public:
    RetCodeT getSwVersion(short& nVersion, short& nRelease, short& nBuild);

    // Not owned; null = none
    void setKeyTouchAdaptor(NCF::KeyTouchAdaptorI* poAdaptor) { m_poAdaptor = poAdaptor; }

private:
    std::atomic<NCF::KeyTouchAdaptorI*> m_poAdaptor = nullptr;
};
} // namespace NIO::KDM
