#pragma once

namespace GUI {
class HourGlasC;
}

namespace GUI {
// Busy sign, on the screen at once
class HourGlasC {
public:
    explicit HourGlasC(int = 0);
    ~HourGlasC();
};
} // namespace GUI
