#pragma once

#include <cstdint>

namespace SDI {
class DisplayAttributesC;
}

namespace SDI {

class DisplayAttributesC {
public:
    enum LineStyleT : std::int32_t { LS_Solid = 0, LS_Dashed = 1, LS_Dotted = 2, LS_DashDot = 3, LS_DashDotDot = 4 };

    // 0, 0, 0
    DisplayAttributesC();

    // Red lowest byte, then green, blue
    unsigned long GetColour() const;
    void SetColour(unsigned long rgb);

    long GetLineStyle() const;
    void SetLineStyle(long style);
    unsigned short GetLineThickness() const;
    void SetLineThickness(unsigned short t);
    bool operator==(const DisplayAttributesC&) const = default;
};
} // namespace SDI
