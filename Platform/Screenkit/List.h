#pragma once

#include "Screenkit/BaseCtrl.h"
#include "Screenkit/ComboBox.h"
#include "Screenkit/FunctionKey.h"
#include "Screenkit/ListIterator.h"
#include "Screenkit/TextCtrl.h"
#include "Toolbox/Text.h"

#include <functional>
#include <memory>
#include <vector>

namespace GUI {
class ListConfigColsC;
class ListDynCtrlC;
class ListIteratorC;
class ListMultiColCtrlC;
class RowC;
struct ColT;
} // namespace GUI
namespace GUI {
// One layout: the columns shown side by side
class ListConfigColsC {
public:
    enum AlignT { AL_LEFT = 0, AL_CENTER = 1, AL_RIGHT = 2 };

    // Pixels; 9 per character
    bool AddCol(short width, int align, short column);
};

// One column of a layout
struct ColT {
    short column, width;
    int align = ListConfigColsC::AL_LEFT;
};

// One table row while it is filled
class RowC {
public:
    bool SetCellStr(short column, const StringC&);
    bool SetCellTok(short column, unsigned short tok, unsigned long appl = TextT::OfDialog);
};

// Rows kept by the control
class ListMultiColCtrlC : public BaseCtrlC, public FunctionKeyEventI {
public:
    using RowC = GUI::RowC;

    // All in one, see below
    void SetCols(const std::vector<TextT>& headers, const std::vector<std::vector<ColT>>& layouts);

    // Header texts
    bool AddColTok(unsigned short tok, unsigned long appl, short column);

    bool AddColStr(const StringC&, short column);

    // Index of the layout, from 0
    short AddColConfig(const ListConfigColsC&, bool enabled = true);

    bool EnableColConfig(short);
    bool DisableColConfig(short);

    // Layout shown; -1: none
    bool SetConfig(short);
    short GetConfig() const;

    // By column 0; SM_None at construction
    void SetSortMode(SortModeT);

    void DisableSearch();

    // False when the id exists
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
};

// Rows asked from an iterator
class ListDynCtrlC : public ListMultiColCtrlC {
public:
    template <class I>
    I* SetRows(std::unique_ptr<I> iterator, std::type_identity_t<std::function<void(I&, RowC&)>> fill);
    // A list without a class of its own; answers the iterator,
    // which is kept here
    // The same; the iterator stays with its owner
    template <class I>
    void SetRows(I& iterator, std::type_identity_t<std::function<void(I&, RowC&)>> fill);

    // Not owned
    bool SetIterator(ListIteratorC*);

    // CreateIterator on first use
    ListIteratorC* GetIterator();

    // True at construction: a first row "<None>"
    void SetNoneOption(bool);

    // Reload: the iterator's Refresh() first; then repaints
    void Refresh(bool reload);

    bool SetSelectedStr(const StringC&, bool nearest);
    StringC GetSelectedStr() const;

    // IsDeletable, then Delete of the iterator
    bool DeleteSelectedItem();

protected:
    // Fills the cells of the iterator's current element; base: the function of SetRows
    virtual bool GetRow(ListIteratorC*, RowC*);

    virtual ListIteratorC* CreateIterator();

    // Base: Reset(false)
    virtual void InitIterator(ListIteratorC*);
};
} // namespace GUI
