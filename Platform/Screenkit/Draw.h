#pragma once

#include "Screenkit/BaseCtrl.h"
#include "Screenkit/Geometry.h"
#include "Toolbox/Text.h"

namespace GUI {
class BeginEndDrawC;
class DeviceContextC;
class DrawCtrlC;
class SelectableDrawCtrlC;
} // namespace GUI

namespace GUI {
// While one lives, nothing reaches the screen, not even
class BeginEndDrawC {
public:
    // From a message or wait inside the call; rarely needed

    BeginEndDrawC();
    ~BeginEndDrawC();

    // The same from suspend to restart
    static void Lock();
    static void Unlock();
};

// A free drawing; (0,0) is its own top left corner
class DrawCtrlC : public BaseCtrlC {
public:
    // True at construction
    void SetFrame(bool);

    // Screen coordinates
    void SetSize(short left, short top, short width, short height);

    short GetWidth() const;
    short GetHeight() const;

    // Base: the frame
    void Draw() override;

    // Nest; the last EndDraw asks for the screen
    void BeginDraw();
    void EndDraw();

    // White, frame kept
    void Clear();

    void Line(short x1, short y1, short x2, short y2, ColorT, short width = 1);
    void LineXOR(short x1, short y1, short x2, short y2, ColorT, short width = 1);
    void Rect(short x1, short y1, short x2, short y2, ColorT, short width = 1);
    void Circle(short x, short y, short radius, ColorT, short width = 1);
    void Polygon(const PointT*, unsigned short count, ColorT);

    // Top left corner
    void Text(short x, short y, const StringC&, ColorT, short font = 0);

    short TextWidth(const StringC&, short font = 0) const;
    void Bitmap(short x, short y, unsigned short bitmap, bool centred = false);
    void BitmapXOR(short x, short y, unsigned short bitmap, bool centred = false);
};

// Takes focus, taps and cursor keys
class SelectableDrawCtrlC : public DrawCtrlC {
public:
    // As OnMouseClick; false: swallowed
    virtual bool OnTouch(bool inside, bool penDown, const PointT& inDrawing);

    // 0 up, 1 right, 2 down, 3 left; false: swallowed
    virtual bool OnCursorPressed(short key);
};

// From doubles to pixels
class DeviceContextC {
public:
    static bool ProjectGeometryPointsToSigned(double x1, double y1, double x2, double y2, short& sx1, short& sy1,
                                              short& sx2, short& sy2);
};
} // namespace GUI
