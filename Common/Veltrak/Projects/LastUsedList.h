#pragma once

#include "Common/Veltrak/Projects/LastUsed.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Screenkit/TableDialog.h"

namespace VK {
// Projects or tasks in the user's order
class LastUsedItemIteratorC : public GUI::IndexListIteratorC {
public:
    virtual const LastUsedItemC& GetItem(unsigned long index) const = 0;
    virtual SortOrderT GetSortOrder() const = 0;

    // The same item stays selected.
    virtual void SetSortOrder(SortOrderT) = 0;

    const StringC& GetText(unsigned long index) const override { return GetItem(index).name; }
};

// Their names with the date or the time of their making. SHIFT F5 changes the order, ENTER is F1.
class LastUsedListDialogC : public GUI::TableDialogC {
public:
    explicit LastUsedListDialogC(LastUsedItemIteratorC&);
    void RefreshTable() override;

    // Deletes the selected item when the user confirms it.
    void AskToDelete(const StringC& kind);

private:
    LastUsedItemIteratorC& m_oItems;
};
} // namespace VK
