#pragma once

#include "Screenkit/Drawing/Theme.h"
#include "Screenkit/Geometry.h"
#include "Screenkit/Host.h"
#include "Toolbox/Text.h"

#include <QImage>
#include <QPainter>

// What the toolkit's own widgets paint with. The only header with Qt: include it in source files of the toolkit only.
namespace GUI {

enum FontT : short { FONT_STANDARD = 0, FONT_BOLD = 1, FONT_LARGE = 2, FONT_KEY = 3, FONT_SMALL = 4, FONT_CAPTION = 5 };
enum TextAlignT : short { TA_LEFT = 0, TA_CENTER = 1, TA_RIGHT = 2 };

// A picture with the texts written into it, for widgets that keep their drawing.
struct PictureT {
    QImage image;
    std::vector<ScreenStateT::ItemT> texts;
};

class CanvasC {
public:
    // Paints into the picture. One canvas for a picture at a time
    explicit CanvasC(PictureT&);

    // For figures; state that is changed (but pen and brush) must be restored. Without antialiasing
    QPainter& Painter() { return m_oPainter; }

    // One line of text, in the middle of the height. A text that is too wide ends in "…"
    void Text(const RectT&, const StringC&, short font = FONT_STANDARD, short align = TA_LEFT,
              Theme::RgbT colour = Theme::INK);

    // One pixel of the colour round the letters that Text writes at the left of the same place
    void Border(const RectT&, const StringC&, short font, Theme::RgbT colour);

    void Fill(const RectT&, Theme::RgbT);
    void Frame(const RectT&, Theme::RgbT);

    // Covers what was painted there with a colour that is not opaque
    void Blend(const RectT&, Theme::RgbT);

    // A filled triangle in the middle of the rectangle; direction 0 up, 1 right, 2 down, 3 left
    void Arrow(const RectT&, short direction, Theme::RgbT, short size = 4);

    // The mark at the right edge of what is longer than its place: first shown, number shown, all
    void ScrollMark(const RectT&, long first, long shown, long all);

    // Copies a kept drawing, and notes its texts
    void Picture(const PointT&, const PictureT&);

    // Nothing is painted outside until the scope ends; scopes nest
    class ClipC {
    public:
        ClipC(CanvasC&, const RectT&);
        ~ClipC();

    private:
        CanvasC& m_oCanvas;
        QRect m_oOuter;
    };

    // Pixels that the text takes. Blanks before the first letter are as wide as digits
    static short TextWidth(const StringC&, short font = FONT_STANDARD);

    // The text as it fits, cut with "…"
    static StringC Fit(const StringC&, short width, short font = FONT_STANDARD);

    // Broken at blanks and line feeds
    static std::vector<StringC> Break(const StringC&, short width, short font = FONT_STANDARD);

private:
    PictureT& m_oPicture;
    QPainter m_oPainter;
    QRect m_oClip;
};

inline QRect ToQt(const RectT& r)
{
    return {r.left, r.top, r.Width(), r.Height()};
}
} // namespace GUI
