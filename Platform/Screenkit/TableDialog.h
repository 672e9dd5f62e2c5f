#pragma once

#include "Screenkit/Dialog.h"

#include <memory>

namespace GUI {
class ListMultiColCtrlC;
class TableDialogC;
} // namespace GUI

namespace GUI {
// One table that fills the dialog
class TableDialogC : public BaseDialogC {
public:
    using BaseDialogC::BaseDialogC;

    // Null when it has one
    template <class T>
    T* AddTable(std::unique_ptr<T>&&);

    ListMultiColCtrlC* GetTable() const;

    // ENTER or a second tap on a row presses this function key; at first none
    void SetAcceptKey(short key);

    // Called by RefreshControls
    virtual void RefreshTable();
};
} // namespace GUI
