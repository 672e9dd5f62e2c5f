#pragma once

#include "Screenkit/ComboBox.h"
#include "Screenkit/Controller.h"

#include <functional>
#include <memory>

namespace GUI {
class ListIteratorC;
class ManagedComboBoxC;
class TableDialogC;
} // namespace GUI

namespace GUI {
// Its list is a screen that also makes, edits and deletes entries
class ManagedComboBoxC : public ComboBoxDynCtrlC, public ControllerC {
public:
    // Iterator not owned; the screen is made at each opening
    ManagedComboBoxC(ListIteratorC*, std::function<std::unique_ptr<ControllerC>()> makeScreen);

protected:
    TableDialogC* OpenTable() override;
    void OnActiveControllerClosed(long id, long code) override;
};
} // namespace GUI
