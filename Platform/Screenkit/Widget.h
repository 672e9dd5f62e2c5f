#pragma once

#include "Screenkit/Geometry.h"

namespace GUI {
class WidgetC;
}

namespace GUI {
// Anything that stands on the screen
class WidgetC {
public:
    virtual ~WidgetC();

    // -1 until set
    void SetId(long);
    long GetId() const;

    void SetType(unsigned short);
    unsigned short GetType() const;

    // Screen coordinates
    void SetSize(const RectT&);
    RectT GetSize() const;

    void SetInvisible(bool);
    bool IsInvisible() const;

    // It and all around it are on the screen
    bool IsShown() const;

    // A child; deep: also children of children; null when absent
    WidgetC* Find(long id, bool deep = false);

    WidgetC* GetParent() const;

    // Paint again after the current handler
    void Invalidate();

    virtual void OnShow();
    virtual void OnHide();
    virtual void OnFocusGot();
    virtual void OnFocusLost();

    // False: swallowed
    virtual bool OnKeyPress(wchar_t key, bool pressed);

    // False: swallowed
    virtual bool OnMouseClick(bool inside, bool penDown, const PointT&);

protected:
    // The toolkit's own widgets; screens use DrawCtrlC
    virtual void Paint(class CanvasC&);
};
using WindowC = WidgetC;
} // namespace GUI
