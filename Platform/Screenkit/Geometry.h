#pragma once

namespace GUI {
struct ColorT;
struct PointT;
struct RectT;
} // namespace GUI

namespace GUI {
struct PointT {
    short x = 0, y = 0;
};

// All four edges inside the rectangle
struct RectT {
    short left = 0;
    short top = 0;
    short right = 0;
    short bottom = 0;
    short Width() const;
    short Height() const;
    bool Contains(const PointT&) const;
};

// Grey levels 0 (black) to 15 (white)
struct ColorT {
    // Lines, text, outline
    unsigned char fore = 0;

    // Text background, filling of closed figures
    unsigned char back = 15;

    // 1: paint the background or filling
    unsigned char fill = 0;
};
} // namespace GUI
