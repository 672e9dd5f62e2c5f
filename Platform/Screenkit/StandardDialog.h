#pragma once

#include "Screenkit/Dialog.h"

#include <memory>
#include <vector>

namespace GUI {
class DrawCtrlC;

// Lines from top to bottom, scrolled when there are too many. A control that was given a size before it was added keeps
// its place; the others follow each other.
class StandardDialogC : public BaseDialogC {
public:
    explicit StandardDialogC(unsigned long txtApplicationId = 0);
    ~StandardDialogC() override;

    // The lines that know where their value lives
    void RefreshControls() override;
    void UpdateData() override;

    // Null when the id is taken
    template <class C>
    C* AddCtrl(std::unique_ptr<C>&& poCtrl)
    {
        return Take(poCtrl.get(), GetCount(), false) ? poCtrl.release() : nullptr;
    }

    // Above the scrolling lines
    template <class C>
    C* AddCtrlFix(std::unique_ptr<C>&& poCtrl)
    {
        return Take(poCtrl.get(), GetFixCount(), true) ? poCtrl.release() : nullptr;
    }

    // Null also when the existing one is not here
    template <class C>
    C* InsertBeforeCtrl(BaseCtrlC* existing, std::unique_ptr<C>&& poCtrl)
    {
        const long lPlace = FindPlace(existing);
        return lPlace >= 0 && Take(poCtrl.get(), lPlace, lPlace < GetFixCount()) ? poCtrl.release() : nullptr;
    }

    template <class C>
    C* ReplaceCtrl(BaseCtrlC* old, std::unique_ptr<C>&& poCtrl, std::unique_ptr<BaseCtrlC>* removed = nullptr)
    {
        return TakeInstead(old, poCtrl.get(), removed) ? poCtrl.release() : nullptr;
    }

    // Empty when it is not here; may be inserted again
    std::unique_ptr<BaseCtrlC> RemoveCtrl(BaseCtrlC*);

    // To build the dialog anew; also from a handler of one of them
    void RemoveAllCtrls();

    // Two neighbours that follow the user's coordinate order, also when it changes
    void SetEastNorthLines(BaseCtrlC* east, BaseCtrlC* north);

    // 0: one line
    BaseCtrlC* InsertEmptyLine(short height = 0);
    BaseCtrlC* InsertEmptyLineFix(short height = 0);
    BaseCtrlC* InsertEmptyLineHalf();
    BaseCtrlC* InsertEmptyLineHalfFix();
    BaseCtrlC* InsertHorizontalLineSeparatorFix();

    // 153 at first
    void SetColonPosLong(short x);

    // Where the focus goes when the dialog shows next; at once when it shows
    virtual void SetInitialFocusCtrl(long id);

    // False: one of the choices refuses, none has taken effect
    bool ActivateComboBoxDynCtrls();

    // Graphic area beside the lines; off at first
    void AddMap(std::unique_ptr<DrawCtrlC>);
    void SwitchMapOnOff(bool);

protected:
    // Taller for a drawing that covers the bars as well
    RectT GetContentRect() const override;

    void Layout() override;
    void Paint(CanvasC&) override;
    bool HandleKey(wchar_t key) override;
    std::vector<BaseCtrlC*> GetControls() const override;
    BaseCtrlC* GetInitialFocus() override;
    void MakeVisible(BaseCtrlC&) override;
    bool ScrollAt(const PointT&) override;
    void BeOpened() override;

private:
    struct LineT {
        std::unique_ptr<BaseCtrlC> poCtrl;
        bool bFix = false;
        bool bPlaced = false; // by its maker
    };

    bool Take(BaseCtrlC*, long lPlace, bool bFix);
    bool TakeInstead(BaseCtrlC* old, BaseCtrlC*, std::unique_ptr<BaseCtrlC>* removed);
    long FindPlace(const BaseCtrlC*) const;
    long GetCount() const { return static_cast<long>(m_vecLines.size()); }
    long GetFixCount() const;
    void OrderEastNorth();
    void ApplyColon();
    short LayoutFix(short sRight);
    bool Scroll(long lLines);
    short GetScrollRight() const;
    bool IsMapShown() const;

    std::vector<LineT> m_vecLines;
    std::unique_ptr<BaseCtrlC> m_poMap;
    bool m_bMapOn = false;
    BaseCtrlC* m_poEast = nullptr;
    BaseCtrlC* m_poNorth = nullptr;
    short m_sColon;
    long m_lInitialFocus = -1;
    bool m_bInitialFocusUsed = false;

    // The scrolling lines, in pixels: where they start on the screen, how far they are scrolled, how long they are
    short m_sScrollTop = 0;
    long m_lScrolled = 0;
    long m_lLength = 0;

    OBS::ObserverC m_oOrderObserver;
};
using AssemblyDialogC = StandardDialogC;
} // namespace GUI
