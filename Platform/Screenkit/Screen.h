#pragma once

namespace GUI {
// The running desktop behind the toolkit's classes
class ScreenC {
public:
    // Something must be painted again
    static void Invalidate();
};
} // namespace GUI
