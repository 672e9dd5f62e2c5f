#pragma once

#include "Screenkit/Controls/BaseCtrl.h"
#include "Screenkit/Controls/TextCtrl.h"
#include "Toolbox/Text.h"

#include <chrono>
#include <optional>
#include <vector>

namespace GUI {
class ListIteratorC;
class TableDialogC;

enum SortModeT { SM_None = 0, SM_ById = 1, SM_Descending = 2, SM_Ascending = 3 };

// What choices have in common: LEFT and RIGHT go round the entries, typing searches, ENTER, a tap on the arrow or a
// second one opens the list. Only what the user chooses notifies.
class ChoiceCtrlC : public BaseCtrlC, public InputValidationC {
public:
    ChoiceCtrlC();

    // The text shown
    virtual StringC GetShownText() const = 0;

    ResultT Validate() override;
    bool OnKeyPress(wchar_t key, bool pressed) override;
    bool OnMouseClick(bool inside, bool penDown, const PointT&) override;

protected:
    virtual bool HasSelection() const = 0;

    // Opens the list; base choices may ask the owner instead
    virtual void RequestList() = 0;

    // The next or previous entry; false: there is no other
    virtual bool Step(bool forward) = 0;

    // An entry for what was typed; false: none
    virtual bool SearchText(const StringC& typed) = 0;
    virtual bool CanSearch() const { return true; }

    // Expires with this control: lists that stay open longer ask it
    std::weak_ptr<ChoiceCtrlC> GetLink() const { return m_poLink; }

    void ChangedByUser();

    // At the right of the field
    bool IsOnArrow(const PointT&) const;

    void Paint(CanvasC&) override;

private:
    const std::shared_ptr<ChoiceCtrlC> m_poLink;
    StringC m_strTyped;
    std::chrono::steady_clock::time_point m_oTyped;
};

// A fixed list of entries. The first one added is selected until told otherwise.
class ComboBoxCtrlC : public ChoiceCtrlC {
public:
    // -1: the next free id from 0. False: the id exists
    bool AddItemTok(unsigned short tok, unsigned long appl, long id = -1);
    bool AddItemStr(const StringC&, long id = -1);
    bool RemoveItem(long id);

    // Removes every entry
    void SetEmpty();

    // Nothing is selected
    bool IsEmpty() const { return m_lSelected < 0; }

    short GetItemCount() const { return static_cast<short>(m_oItems.size()); }

    // -1: none. False: no such entry, the selection stays
    bool SetSelectedId(long id);
    long GetSelectedId() const { return m_lSelected; }
    void ClearSelection();

    // In the order shown
    bool SetSelectedIndex(short);
    short GetSelectedIndex() const;
    bool SetSelectedTok(unsigned short);
    unsigned short GetSelectedTok() const;
    bool SetSelectedStr(const StringC&);
    StringC GetSelectedStr() const { return GetShownText(); }

    // SM_None: in the order added
    void SetSortMode(SortModeT mode) { m_eSortMode = mode; }

    // 0 none, 1 beginning (default), 2 anywhere in the text
    void SetSearchMode(short mode) { m_nSearchMode = mode; }

    // False: NC_ON_LIST_REQUESTED instead of the list
    void SetAutoOpen(bool open) { m_bAutoOpen = open; }

    StringC GetShownText() const override;

protected:
    bool HasSelection() const override { return !IsEmpty(); }
    void RequestList() override;
    bool Step(bool forward) override;
    bool SearchText(const StringC& typed) override;
    bool CanSearch() const override { return m_nSearchMode != 0; }

private:
    struct ItemT {
        long id;
        TextT text;
    };
    bool AddItem(const TextT&, long id);
    const ItemT* GetSelected() const;
    std::vector<const ItemT*> GetOrdered() const;
    void OnListClosed(long code, long index);

    std::vector<ItemT> m_oItems;
    long m_lSelected = -1;
    SortModeT m_eSortMode = SM_None;
    short m_nSearchMode = 1;
    bool m_bAutoOpen = true;
};

// Entries from a list iterator, whose current element is the selection
class ComboBoxDynCtrlC : public ChoiceCtrlC {
public:
    ComboBoxDynCtrlC(short x = 0, short y = 0, short width = 0, ListIteratorC* = nullptr);

    // False: no such entry, the selection stays
    bool SetSelectedStr(const StringC&, bool nearest);
    StringC GetSelectedStr(bool unique = false) const;

    // Shows a text without moving the iterator, until an entry is selected
    void SetSelectedText(const StringC&);
    bool IsTextShown() const { return m_oText.has_value(); }

    // Offers "<None>" (text 6368) as first entry
    void SetNoneOption(bool);

    // Selects it, when offered
    bool SelectNone();
    bool IsNoneSelected() const { return m_bNoneSelected; }

    // CreateIterator and InitIterator on first use
    virtual ListIteratorC* GetIterator();

    // Reload: the iterator's Refresh() first
    void Refresh(bool reload);

    StringC GetShownText() const override;

protected:
    // Answers the iterator; who makes it owns it
    virtual ListIteratorC* CreateIterator() { return nullptr; }

    // Selects the first entry to show
    virtual void InitIterator(ListIteratorC*) {}

    // Opens the list; null: nothing opens. Whoever overrides it calls OnListClosed when the user has chosen
    virtual TableDialogC* OpenTable();

    // Takes the iterator's current element (1) or restores the former selection, and notifies
    void OnListClosed(long code, bool none = false);

    bool HasSelection() const override;
    void RequestList() override;
    bool Step(bool forward) override;
    bool SearchText(const StringC& typed) override;

private:
    ListIteratorC* Iterator() const { return const_cast<ComboBoxDynCtrlC*>(this)->GetIterator(); }
    void SetNone(bool);

    // What ESC in the list goes back to
    struct SelectionT {
        StringC unique;
        bool none = false;
        std::optional<StringC> text{};
    };

    ListIteratorC* m_poIterator;
    std::optional<StringC> m_oText;
    bool m_bNoneOption = false;
    bool m_bNoneSelected = false;
    SelectionT m_oFormer;
};
} // namespace GUI
