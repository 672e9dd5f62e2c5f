#pragma once

#include "Screenkit/Geometry.h"

#include <vector>

namespace GUI {
class BaseDialogC;
class CanvasC;

// Anything that stands on the screen. A widget keeps the order of its children, their owner keeps the objects.
class WidgetC {
public:
    WidgetC() = default;
    WidgetC(const WidgetC&) = delete;
    WidgetC& operator=(const WidgetC&) = delete;
    virtual ~WidgetC();

    // -1 until set
    void SetId(long);
    long GetId() const { return m_lId; }

    void SetType(unsigned short unType) { m_unType = unType; }
    unsigned short GetType() const { return m_unType; }

    // Screen coordinates
    void SetSize(const RectT&);
    RectT GetSize() const { return m_oSize; }

    void SetInvisible(bool);
    bool IsInvisible() const { return m_bInvisible; }

    // It and all around it are on the screen
    virtual bool IsShown() const;

    // A child; deep: also children of children; null when absent
    WidgetC* Find(long id, bool deep = false);

    // The first one of that class inside; null when there is none
    template <class W>
    W* FindKind() const
    {
        for (auto* const child : m_vpoChildren) {
            if (auto* const found = dynamic_cast<W*>(child))
                return found;
            if (auto* const found = child->FindKind<W>())
                return found;
        }
        return nullptr;
    }

    WidgetC* GetParent() const { return m_poParent; }

    // The dialog that it stands in; a dialog answers itself. Null outside
    BaseDialogC* GetDialog() const;

    // Paint again after the current handler
    void Invalidate();

    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void OnFocusGot() {}
    virtual void OnFocusLost() {}

    // False: swallowed. Called twice for each key
    virtual bool OnKeyPress(wchar_t key, bool pressed);

    // False: swallowed. A tap is when both are true
    virtual bool OnMouseClick(bool inside, bool penDown, const PointT&);

    // The pen that went down in this widget has moved
    virtual void OnPenMove(const PointT&) {}

protected:
    // The toolkit's own widgets paint themselves here, screens use DrawCtrlC. Clipped to the size; children follow
    virtual void Paint(CanvasC&) {}

    // Children in the order of painting; a child leaves its former parent. Index -1: at the end
    void AddChild(WidgetC&, long lIndex = -1);
    void RemoveChild(WidgetC&);
    const std::vector<WidgetC*>& GetChildren() const { return m_vpoChildren; }
    static const std::vector<WidgetC*>& GetChildrenOf(const WidgetC& oWidget) { return oWidget.m_vpoChildren; }

    // A child was shown or hidden; its place may change
    virtual void OnChildChanged(WidgetC&) {}

    // Also while the child is being destroyed: only its address counts
    virtual void OnChildRemoved(WidgetC&) {}

    // Paints this widget and its children
    void PaintAll(CanvasC&);
    static void PaintAll(WidgetC& oWidget, CanvasC& oCanvas) { oWidget.PaintAll(oCanvas); }

private:
    friend class KeyBarC;

    long m_lId = -1;
    unsigned short m_unType = 0;
    bool m_bInvisible = false;
    RectT m_oSize{0, 0, -1, -1};
    WidgetC* m_poParent = nullptr;
    std::vector<WidgetC*> m_vpoChildren;
};
using WindowC = WidgetC;
} // namespace GUI
