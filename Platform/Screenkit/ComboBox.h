#pragma once

#include "Screenkit/BaseCtrl.h"
#include "Toolbox/Text.h"

namespace GUI {
class ComboBoxCtrlC;
class ComboBoxDynCtrlC;
class ListIteratorC;
class TableDialogC;
} // namespace GUI

namespace GUI {
enum SortModeT { SM_None = 0, SM_ById = 1, SM_Descending = 2, SM_Ascending = 3 };

// A fixed list of entries
class ComboBoxCtrlC : public BaseCtrlC, public InputValidationC {
public:
    // -1: the next free id from 0
    bool AddItemTok(unsigned short tok, unsigned long appl, long id = -1);

    bool AddItemStr(const StringC&, long id = -1);
    bool RemoveItem(long id);

    // Removes every entry
    void SetEmpty();

    // Nothing is selected
    bool IsEmpty() const;

    short GetItemCount() const;

    // -1: none
    bool SetSelectedId(long id);
    long GetSelectedId() const;

    bool SetSelectedIndex(short);
    short GetSelectedIndex() const;
    bool SetSelectedTok(unsigned short);
    unsigned short GetSelectedTok() const;
    bool SetSelectedStr(const StringC&);
    StringC GetSelectedStr() const;

    // SM_None: in the order added
    void SetSortMode(SortModeT);

    // 0 none, 1 beginning (default), 2 anywhere in the text
    void SetSearchMode(short);

    // False: NC_ON_LIST_REQUESTED instead of the list
    void SetAutoOpen(bool);
};

// Entries from a list iterator
class ComboBoxDynCtrlC : public BaseCtrlC, public InputValidationC {
public:
    ComboBoxDynCtrlC(short x = 0, short y = 0, short width = 0, ListIteratorC* = nullptr);
    bool SetSelectedStr(const StringC&, bool nearest);
    StringC GetSelectedStr(bool unique = false) const;

    // Shows a text without moving the iterator
    void SetSelectedText(const StringC&);

    // Offers "<None>" (text 6368) as first entry
    void SetNoneOption(bool);

    // CreateIterator on first use
    virtual ListIteratorC* GetIterator();

    void Refresh(bool reload);

protected:
    // Answers the iterator; who makes it owns it
    virtual ListIteratorC* CreateIterator();

    // Selects the first entry to show
    virtual void InitIterator(ListIteratorC*);

    // Opens the list; null: nothing opens
    virtual TableDialogC* OpenTable();
};
} // namespace GUI
