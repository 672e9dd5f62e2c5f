#pragma once

#include "Screenkit/Controls/BaseCtrl.h"
#include "Screenkit/Geometry.h"
#include "Toolbox/Text.h"

#include <memory>

namespace GUI {
class CanvasC;
struct PictureT;

// While one lives, nothing reaches the screen, not even from a message or wait inside the call; rarely needed
class BeginEndDrawC {
public:
    BeginEndDrawC() { Lock(); }
    ~BeginEndDrawC() { Unlock(); }
    BeginEndDrawC(const BeginEndDrawC&) = delete;
    BeginEndDrawC& operator=(const BeginEndDrawC&) = delete;

    // The same from suspend to restart
    static void Lock();
    static void Unlock();
};

// A free drawing; (0,0) is its own top left corner. It paints into its own picture, so figures may be drawn at any time
// and stay until Clear. Draw is called when the control is shown or its size changed; an override does BeginDraw,
// Clear, its figures, EndDraw. Everything is clipped to the control.
class DrawCtrlC : public BaseCtrlC {
public:
    DrawCtrlC();
    ~DrawCtrlC() override;

    // True at construction
    void SetFrame(bool);

    // Screen coordinates
    using WidgetC::SetSize;
    void SetSize(short left, short top, short width, short height);

    short GetWidth() const { return GetSize().Width(); }
    short GetHeight() const { return GetSize().Height(); }
    short GetPreferredHeight() const override;

    // Base: the frame
    void Draw() override;

    // Nest; the last EndDraw asks for the screen
    void BeginDraw();
    void EndDraw();

    // White, frame kept
    void Clear();

    void Line(short x1, short y1, short x2, short y2, ColorT, short width = 1);

    // The same figure twice restores what was there, as long as no Clear came between
    void LineXOR(short x1, short y1, short x2, short y2, ColorT, short width = 1);
    void Rect(short x1, short y1, short x2, short y2, ColorT, short width = 1);
    void Circle(short x, short y, short radius, ColorT, short width = 1);
    void Polygon(const PointT*, unsigned short count, ColorT);

    // Top left corner
    void Text(short x, short y, const StringC&, ColorT, short font = 0);

    short TextWidth(const StringC&, short font = 0) const;

    // Nothing for an unknown number
    void Bitmap(short x, short y, unsigned short bitmap, bool centred = false);
    void BitmapXOR(short x, short y, unsigned short bitmap, bool centred = false);

    void OnShow() override { m_bDrawNeeded = true; }

protected:
    void Paint(CanvasC&) override;

private:
    class StrokeC;

    bool FitPicture();
    void PaintFrame();

    std::unique_ptr<PictureT> m_poPicture;
    int m_nDrawing = 0;
    bool m_bFrame = true;
    bool m_bDrawNeeded = true;
    bool m_bPainting = false;
};

// Takes focus, taps and cursor keys
class SelectableDrawCtrlC : public DrawCtrlC {
public:
    SelectableDrawCtrlC();

    // As OnMouseClick; false: swallowed
    virtual bool OnTouch(bool inside, bool penDown, const PointT& inDrawing);

    // 0 up, 1 right, 2 down, 3 left; false: swallowed
    virtual bool OnCursorPressed(short key);

    bool OnKeyPress(wchar_t key, bool pressed) override;
    bool OnMouseClick(bool inside, bool penDown, const PointT&) override;
};

// From doubles to pixels
class DeviceContextC {
public:
    // Clips the line to the range of the pixels; false when no part of it lies there or a value is not a number
    static bool ProjectGeometryPointsToSigned(double x1, double y1, double x2, double y2, short& sx1, short& sy1,
                                              short& sx2, short& sy2);
};
} // namespace GUI
