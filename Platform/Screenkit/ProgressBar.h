#pragma once

#include "Screenkit/BaseCtrl.h"

namespace GUI {
class ProgressBarCtrlC;
}

namespace GUI {
class ProgressBarCtrlC : public BaseCtrlC {
public:
    // 0 to 100 at construction
    bool SetRange(long min, long max);

    // Redraw: on the screen before the call returns
    bool SetValue(long value, bool redraw = true);

    long GetValue() const;
};
} // namespace GUI
