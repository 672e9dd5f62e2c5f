#pragma once

#include "Screenkit/Dialog.h"
#include "Toolbox/Text.h"

#include <vector>

namespace GUI {
enum : unsigned short { NC_ON_SELECTION_DONE = 7 };

// Numbered entries. UP and DOWN select; ENTER, F1, a tap or the digit of its place choose one. The menu stays open: who
// observes it opens the next screen.
class MenuDialogC : public BaseDialogC {
public:
    using BaseDialogC::BaseDialogC;

    // False when the id exists. What follows a tab in the text stands in a second column
    bool AddItemTok(unsigned short tok, unsigned long appl, unsigned short id);
    bool AddItemStr(const StringC&, unsigned short id);
    void SetEmpty();

    void EnableMenuItem(unsigned short id);
    void DisableMenuItem(unsigned short id);
    bool IsMenuItemEnabled(unsigned short id) const;

    // False when it is absent
    bool SetSelected(unsigned short id);

    // 0 when the menu is empty
    unsigned short GetSelected() const;

    // Base: GetSubject()->Notify(NC_ON_SELECTION_DONE, GetSelected())
    virtual void OnSelectionDone();

    // The user has chosen a grey entry, which is the selected one now
    virtual void OnDisabledChosen() {}

    virtual OBS::SubjectC* GetSubject() { return &m_oSubject; }

    bool OnMouseClick(bool inside, bool penDown, const PointT&) override;

protected:
    bool HandleKey(wchar_t key) override;
    bool ScrollAt(const PointT&) override;
    FKDef GetDefaultKey(short key) const override;
    void Paint(CanvasC&) override;

private:
    struct ItemT {
        TextT oText;
        unsigned short unId = 0;
        bool bEnabled = true;
    };

    bool AddItem(const TextT&, unsigned short id);
    void Enable(unsigned short id, bool bEnable);
    void Select(long lIndex);
    void Choose(long lIndex);
    long GetRows() const;

    std::vector<ItemT> m_vecItems;
    long m_lSelected = 0;
    long m_lFirst = 0; // on the screen
    OBS::SubjectC m_oSubject;
};
} // namespace GUI
