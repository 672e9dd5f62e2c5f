#pragma once

#include "Screenkit/Controls/BaseCtrl.h"
#include "Screenkit/Controls/ComboBox.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Screenkit/Controls/TextCtrl.h"
#include "Screenkit/FunctionKey.h"
#include "Toolbox/Text.h"

#include <chrono>
#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

namespace GUI {
// One column of a layout. Widths in pixels, 9 per character; the last column takes what is left
struct ColT {
    short column, width;
    int align = 0; // ListConfigColsC::AlignT
};

// One layout: the columns shown side by side
class ListConfigColsC {
public:
    enum AlignT { AL_LEFT = 0, AL_CENTER = 1, AL_RIGHT = 2 };

    bool AddCol(short width, int align, short column);
    const std::vector<ColT>& GetCols() const { return m_oCols; }

private:
    std::vector<ColT> m_oCols;
};

// One table row while it is filled
class RowC {
public:
    bool SetCellStr(short column, const StringC& text) { return SetCell(column, text); }

    // 0xFFFF clears
    bool SetCellTok(short column, unsigned short tok, unsigned long appl = TextT::OfDialog)
    {
        return SetCell(column, TextT(tok, appl));
    }
    bool SetCell(short column, const TextT&);

    // No text where nothing was set
    const TextT& GetCell(short column) const;

private:
    std::vector<std::pair<short, TextT>> m_oCells;
};

// Header, rows and selection; rows kept by the control. Only the user's moves notify.
class ListMultiColCtrlC : public BaseCtrlC, public FunctionKeyEventI {
public:
    using RowC = GUI::RowC;

    // Replaces headers (of columns 0, 1, …) and layouts, and shows the first layout
    void SetCols(const std::vector<TextT>& headers, const std::vector<std::vector<ColT>>& layouts);

    // Header texts
    bool AddColTok(unsigned short tok, unsigned long appl, short column);

    // Index of the layout, from 0
    short AddColConfig(const ListConfigColsC&, bool enabled = true);
    bool EnableColConfig(short);
    bool DisableColConfig(short);

    // Layout shown; -1: none. The first enabled one until it is set
    bool SetConfig(short);
    short GetConfig() const;

    // LEFT, RIGHT and MORE go round the enabled layouts. False: there is only one
    bool HasMoreConfigs() const;
    bool ShowNextConfig(bool forward = true);

    // By column 0; SM_None at construction
    virtual void SetSortMode(SortModeT);
    void DisableSearch() { m_bSearch = false; }

    // False when the id exists. The first row is selected
    virtual bool AddRow(long id);
    virtual bool RemoveItem(long id);
    virtual void RemoveAllItems();
    bool SetCellStr(short column, long id, const StringC&);

    // 0xFFFF clears
    bool SetCellTok(short column, long id, unsigned short tok, unsigned long appl = TextT::OfDialog);

    virtual unsigned long GetItemCount() const;

    // -1: none
    virtual long GetSelectedId() const;
    virtual bool SetSelectedId(long);

    // What the user has typed ahead
    StringC GetSearchStr() const;

    bool OnKeyPress(wchar_t key, bool pressed) override;
    bool OnMouseClick(bool inside, bool penDown, const PointT&) override;
    void OnPenMove(const PointT&) override;
    void OnShow() override { ForgetRows(); }
    void Draw() override { ForgetRows(); }

protected:
    // The rows as a list of places from 0, which the table shows and moves in. -1: none
    virtual long CountPlaces() const;
    virtual long GetPlace() const;
    virtual void GoToPlace(long place);
    virtual void ReadRows(long first, long count, std::vector<RowC>& rows);
    virtual bool SearchText(const StringC& typed);

    // What was read for painting is read again
    void ForgetRows();

    void Paint(CanvasC&) override;

private:
    struct LayoutT {
        std::vector<ColT> cols;
        bool enabled = true;
    };
    void MoveByUser(long place);
    bool Type(wchar_t key);
    void EnsureRows();
    short GetHeaderHeight() const;
    long GetRowsShown() const;
    bool IsOnScrollMark(const PointT&) const;
    void ScrollTo(const PointT&);
    void Sort() const;
    StringC CellText(const TextT&) const;
    void PaintCells(CanvasC&, const RectT& row, const std::function<StringC(short column)>& text, short font,
                    unsigned int colour) const;

    std::vector<std::pair<short, TextT>> m_oHeaders;
    std::vector<LayoutT> m_oLayouts;
    short m_nConfig = -1;
    bool m_bSearch = true;
    StringC m_strTyped;
    std::chrono::steady_clock::time_point m_oTyped;
    bool m_bScrolling = false;

    // What the window shows, as it was read for painting
    long m_lFirst = 0;
    bool m_bRowsRead = false;
    unsigned long m_ulUnitsRead = 0;
    std::vector<RowC> m_oShown;

    // Rows of this class itself
    std::unordered_map<long, RowC> m_oRows;
    mutable std::vector<long> m_oOrder;
    mutable bool m_bSorted = true;
    SortModeT m_eSortMode = SM_None;
    long m_lSelected = -1;
};

// Rows asked from an iterator, which stands on the selected row whenever the table is not being painted. So a list of
// any length costs no more than the rows on the screen.
class ListDynCtrlC : public ListMultiColCtrlC {
public:
    // A list without a class of its own; answers the iterator, which is kept here
    template <class I>
    I* SetRows(std::unique_ptr<I> iterator, std::type_identity_t<std::function<void(I&, RowC&)>> fill)
    {
        I* const kept = iterator.get();
        SetIterator(nullptr);
        m_poKept = std::move(iterator);
        SetRows(*kept, std::move(fill));
        return kept;
    }

    // The same; the iterator stays with its owner
    template <class I>
    void SetRows(I& iterator, std::type_identity_t<std::function<void(I&, RowC&)>> fill)
    {
        m_fnFill = [&iterator, fill = std::move(fill)](RowC& row) { fill(iterator, row); };
        SetIterator(&iterator);
    }

    // Not owned; its current element is selected
    bool SetIterator(ListIteratorC*);

    // CreateIterator and InitIterator on first use
    ListIteratorC* GetIterator();

    // A first row "<None>"; false at construction
    void SetNoneOption(bool);

    // Reload: the iterator's Refresh() first; then repaints
    void Refresh(bool reload);

    bool SetSelectedStr(const StringC&, bool nearest);

    // Empty when there is none
    StringC GetSelectedStr() const;

    // IsDeletable, then Delete of the iterator
    bool DeleteSelectedItem();

    // Places of the elements from 0; -1: none, or "<None>"
    unsigned long GetItemCount() const override;
    long GetSelectedId() const override;
    bool SetSelectedId(long) override;

protected:
    // Fills the cells of the iterator's current element; false leaves the row blank. Base: the function of SetRows
    virtual bool GetRow(ListIteratorC*, RowC*);

    // Who makes it owns it
    virtual ListIteratorC* CreateIterator() { return nullptr; }

    // Base: the first element
    virtual void InitIterator(ListIteratorC*);

    long CountPlaces() const override;
    long GetPlace() const override;
    void GoToPlace(long place) override;
    void ReadRows(long first, long count, std::vector<RowC>& rows) override;
    bool SearchText(const StringC& typed) override;

private:
    ListIteratorC* Iterator() const { return const_cast<ListDynCtrlC*>(this)->GetIterator(); }
    long GetElement() const;
    void GoToElement(long element);
    void SelectNone(bool);

    std::unique_ptr<ListIteratorC> m_poKept;
    ListIteratorC* m_poIterator = nullptr;
    std::function<void(RowC&)> m_fnFill;
    bool m_bNoneOption = false;
    bool m_bNoneSelected = false;

    // Of an iterator that does not know its place; -1: to be counted
    mutable long m_lElement = -1;
};
} // namespace GUI
