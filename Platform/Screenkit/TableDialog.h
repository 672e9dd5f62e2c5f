#pragma once

#include "Screenkit/Dialog.h"

#include <memory>

namespace GUI {
class ListMultiColCtrlC;

// One table that fills the dialog
class TableDialogC : public BaseDialogC {
public:
    explicit TableDialogC(unsigned long txtApplicationId = 0);
    ~TableDialogC() override;

    // Null when it has one
    template <class T>
    T* AddTable(std::unique_ptr<T>&& poTable)
    {
        return TakeTable(poTable.get()) ? poTable.release() : nullptr;
    }

    ListMultiColCtrlC* GetTable() const { return m_poTable; }

    // ENTER or a second tap on a row presses this function key; at first none
    void SetAcceptKey(short key) { m_sAcceptKey = key; }

    // Called by RefreshControls
    virtual void RefreshTable();
    void RefreshControls() override;

protected:
    void Layout() override;

    // F5 MORE shows the next columns
    FKDef GetDefaultKey(short key) const override;

private:
    bool TakeTable(ListMultiColCtrlC*);

    std::unique_ptr<BaseCtrlC> m_poCtrl; // the table
    ListMultiColCtrlC* m_poTable = nullptr;
    short m_sAcceptKey = FK_NONE;
    OBS::ObserverC m_oAccepted;
};
} // namespace GUI
