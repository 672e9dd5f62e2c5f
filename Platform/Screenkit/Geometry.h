#pragma once

namespace GUI {
struct PointT {
    short x = 0, y = 0;
};

// All four edges lie inside the rectangle.
struct RectT {
    short left = 0, top = 0, right = 0, bottom = 0;

    short Width() const { return short(right - left + 1); }
    short Height() const { return short(bottom - top + 1); }
    bool Contains(const PointT& p) const { return p.x >= left && p.x <= right && p.y >= top && p.y <= bottom; }
};

// Grey levels from 0 (black) to 15 (white).
struct ColorT {
    unsigned char fore = 0;  // lines, text, outline
    unsigned char back = 15; // text background, filling of closed figures
    unsigned char fill = 0;  // 1: paint the background or filling
};
} // namespace GUI
