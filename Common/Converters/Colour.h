#pragma once

namespace EXP {
// Between the colour numbers of DXF and display colours, which have red in the lowest byte. What has no partner gives
// 0: black, or "by block".
struct ColourC {
    enum NumberT : int { ByBlock = 0, Red = 1, Yellow = 2, Cyan = 4, Blue = 5, Magenta = 6, White = 7, Green = 70 };

    static unsigned long ToDisplay(int number);
    static int ToNumber(unsigned long display);
};
} // namespace EXP
