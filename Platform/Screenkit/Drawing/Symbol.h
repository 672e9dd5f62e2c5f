#pragma once

#include "Screenkit/Controls/TextCtrl.h"
#include "Screenkit/Geometry.h"
#include "Toolbox/RefCounter.h"

// How geometry looks on maps. A symbol may serve several elements; changing it changes them all at the next drawing.
namespace GUI {
class SymbolC : public GMP::RefCountC {
public:
    ~SymbolC() override;
};

class ArrowDefC : public GMP::RefCountC {
public:
    // 2 open head, 4 filled head
    void SetStyle(short style) { m_nStyle = style; }
    short GetStyle() const { return m_nStyle; }

    // The line's until set
    void SetColor(ColorT color) { m_oColor = color; }
    const std::optional<ColorT>& GetColor() const { return m_oColor; }

private:
    short m_nStyle = 4;
    std::optional<ColorT> m_oColor;
};

class LineSymbolC : public SymbolC {
public:
    static constexpr unsigned long PLAIN = 0xFFFFFFFF;
    static constexpr unsigned long DASH_DOT = 0x18FF18FF;

    // {0,15,0}; areas are filled when fill is 1
    void SetColor(ColorT color) { m_oColor = color; }
    ColorT GetColor() const { return m_oColor; }

    // 1
    void SetWidth(short width) { m_nWidth = width; }
    short GetWidth() const { return m_nWidth; }

    // 0 plain, 1 by pattern, 4 dash-dot
    void SetStyle(short style) { m_nStyle = style; }

    // 32 pixels, repeated; sets style 1. 0x33333333 dashed, 0x55555555 dotted
    void SetLinePattern(unsigned long pattern);

    // What is drawn: PLAIN, or the pixels that are set
    unsigned long GetLinePattern() const;

    // 0 none, 1 start, 2 middle, 3 end
    void SetArrow(const GMP::RefCountPtrC<ArrowDefC>&, short position);
    const GMP::RefCountPtrC<ArrowDefC>& GetArrow() const { return m_poArrow; }
    short GetArrowPosition() const { return m_nArrowPosition; }

private:
    ColorT m_oColor{0, 15, 0};
    short m_nWidth = 1;
    short m_nStyle = 0;
    unsigned long m_ulPattern = PLAIN;
    GMP::RefCountPtrC<ArrowDefC> m_poArrow;
    short m_nArrowPosition = 0;
};

class PointSymbolIconC : public SymbolC {
public:
    enum HotSpotT : short { Centre = 0, BottomCentre = 3 };

    // Hot spot: 0 centre, 3 bottom centre (a pole). Rotation in degrees, clockwise
    void SetBitmap(unsigned short bitmap, short hotSpot = 0, short rotation = 0);
    unsigned short GetBitmap() const { return m_unBitmap; }
    short GetHotSpot() const { return m_nHotSpot; }
    short GetRotation() const { return m_nRotation; }

private:
    unsigned short m_unBitmap = 0;
    short m_nHotSpot = Centre;
    short m_nRotation = 0;
};

class TextSymbolC : public SymbolC {
public:
    void SetTextStr(const StringC& text) { m_oText = text; }
    void SetTextTok(unsigned short tok, unsigned long appl) { m_oText = TextT(tok, appl); }
    StringC GetTextStr() const { return m_oText.Resolve(); }

    // 0
    void SetFont(short font) { m_nFont = font; }
    short GetFont() const { return m_nFont; }

    // Pixels from the point to the text's left edge and middle, y upwards negative
    void SetOffset(double x, double y) { m_dOffsetX = x, m_dOffsetY = y; }
    double GetOffsetX() const { return m_dOffsetX; }
    double GetOffsetY() const { return m_dOffsetY; }

    // 0
    void SetTextColor(unsigned char grey) { m_oColor.fore = grey; }

    // Paint the background; false
    void SetFill(bool fill) { m_oColor.fill = fill; }
    ColorT GetColor() const { return m_oColor; }

private:
    TextT m_oText;
    short m_nFont = 0;
    double m_dOffsetX = 6;
    double m_dOffsetY = 0;
    ColorT m_oColor{0, 15, 0};
};
} // namespace GUI
