#pragma once

#include "Screenkit/Geometry.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

namespace GUI {
class ArrowDefC;
class LineSymbolC;
class PointSymbolIconC;
class SymbolC;
class TextSymbolC;
} // namespace GUI

namespace GUI {
class SymbolC : public GMP::RefCountC {
public:
    virtual ~SymbolC();
};

class ArrowDefC : public GMP::RefCountC {
public:
    // 2 open head, 4 filled head
    void SetStyle(short);

    // The line's until set
    void SetColor(ColorT);
};
class LineSymbolC : public SymbolC {
public:
    // {0,15,0}
    void SetColor(ColorT);

    // 1
    void SetWidth(short);

    // 0 plain, 1 by pattern, 4 dash-dot
    void SetStyle(short);

    // 32 pixels, repeated; sets style 1. 0x33333333 dashed, 0x55555555 dotted
    void SetLinePattern(unsigned long);

    // 0 none, 1 start, 2 middle, 3 end
    void SetArrow(const GMP::RefCountPtrC<ArrowDefC>&, short position);
};
class PointSymbolIconC : public SymbolC {
public:
    void SetBitmap(unsigned short bitmap, short hotSpot = 0, short rotation = 0, bool transparent = false);

    // hotSpot: 0 centre, 3 bottom centre (a pole)
};

class TextSymbolC : public SymbolC {
public:
    void SetTextStr(const StringC&);
    void SetTextTok(unsigned short tok, unsigned long appl);
    StringC GetTextStr() const;

    // 0
    void SetFont(short);

    // Pixels from the point, y upwards negative
    void SetOffset(double x, double y);

    // 0
    void SetTextColor(unsigned char);

    // 15
    void SetBackColor(unsigned char);

    // Paint the background; false
    void SetFill(bool);
};
} // namespace GUI
