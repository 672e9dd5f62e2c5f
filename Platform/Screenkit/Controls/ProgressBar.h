#pragma once

#include "Screenkit/Controls/BaseCtrl.h"

namespace GUI {
// How far a long work has come. Values outside the range are brought to its ends.
class ProgressBarCtrlC : public BaseCtrlC {
public:
    ProgressBarCtrlC() { SetCtrlState(CS_FocusUnable); }

    // 0 to 100 at construction. False: min is not below max
    bool SetRange(long min, long max);

    // Redraw: on the screen before the call returns
    bool SetValue(long value, bool redraw = true);

    long GetValue() const { return m_lValue; }

protected:
    void Paint(CanvasC&) override;

private:
    long m_lValue = 0;
    long m_lMin = 0;
    long m_lMax = 100;
};
} // namespace GUI
