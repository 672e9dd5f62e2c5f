#pragma once

namespace GUI {
// Busy sign, on the screen at once. Counted; not seen while a message is open
class HourGlasC {
public:
    explicit HourGlasC(int = 0);
    ~HourGlasC();
    HourGlasC(const HourGlasC&) = delete;
    HourGlasC& operator=(const HourGlasC&) = delete;
};
} // namespace GUI
