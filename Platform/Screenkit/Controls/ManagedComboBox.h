#pragma once

#include "Screenkit/Controller.h"
#include "Screenkit/Controls/ComboBox.h"

#include <functional>
#include <memory>

namespace GUI {
// Its list is a screen that also makes, edits and deletes entries. Screen and combo box share the iterator: the row
// that is current when the screen closes with 1 is the selection, other codes restore the former one.
class ManagedComboBoxC : public ComboBoxDynCtrlC, public ControllerC {
public:
    // Iterator not owned; the screen is made at each opening
    ManagedComboBoxC(ListIteratorC*, std::function<std::unique_ptr<ControllerC>()> makeScreen);

protected:
    TableDialogC* OpenTable() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    const std::function<std::unique_ptr<ControllerC>()> m_fnMakeScreen;
};
} // namespace GUI
