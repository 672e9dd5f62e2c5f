#pragma once

#include "Screenkit/BaseCtrl.h"

namespace GUI {
class SliderCtrlC;
}

namespace GUI {
class SliderCtrlC : public BaseCtrlC, public InputValidationC {
public:
    bool SetValues(long value, long min, long max, bool redraw = true);
    bool SetValue(long);
    long GetValue() const;

    // 1 at construction
    void SetScale(long step);

    // LEFT and RIGHT move it
    void EnableKeyNavigation(bool);

    // The number beside the slider, moved by x, y
    void ShowValue(short x, short y, bool show);
};
} // namespace GUI
