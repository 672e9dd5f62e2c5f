#pragma once

#include "Toolbox/Angles.h"

#include <functional>
#include <optional>

namespace WPI {
class PrismSearchConfigC;
}

// Circle readings and zenith angles, in radians
namespace MLK {
using UTL::GON;

struct DirectionT {
    double hz = 0;
    double v = 0;
};

// To the same prism
bool IsSameSight(DirectionT, DirectionT);

// Clockwise from left to right, down from upper to lower; it may lie across 0.
struct WindowT {
    double left = 0;
    double right = 0;
    double upper = 0;
    double lower = 0;
};

// 50 gon to the left, 51 to the right, 20 up and down
WindowT WindowAround(DirectionT);

// Whether that is switched on or not
WindowT GetWorkingArea(const WPI::PrismSearchConfigC&, double maxRangeV = 400 * GON);

// And switches it on
void SetWorkingArea(WPI::PrismSearchConfigC&, const WindowT&);

// A search in a window that goes on behind each prism that turns out to be the wrong one
class SweepC {
public:
    // The first time what `choose` answers; then that window, with the border at which it began moved to the telescope.
    WindowT Next(DirectionT telescope, const std::function<WindowT(DirectionT)>& choose);

    // It went on behind a prism, and has found that one again: there is no other.
    bool IsBack(DirectionT telescope) const;

    // Where the telescope was the first time
    DirectionT GetStartDirection() const { return m_oStart; }

private:
    bool m_bBegun = false;
    bool m_bLeftFollows = true;
    DirectionT m_oStart;
    std::optional<DirectionT> m_oBehind;
    WindowT m_oWindow;
};
} // namespace MLK
