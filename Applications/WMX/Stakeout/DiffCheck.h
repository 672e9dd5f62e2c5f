#pragma once

#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"

#include <memory>

namespace GUI {
class ComboLineCtrlC;
}
namespace STO {
class DiffCheckControllerC;
class DiffCheckDialogC;
class StakeoutModelC;
} // namespace STO

namespace STO {
// F1 closes with 1000 back, F3 takes the dialog's data and closes with 1001 store, F4 with 1002 skip
class DiffCheckControllerC : public GUI::ControllerC {
public:
    explicit DiffCheckControllerC(GUI::ControllerC* pParent);
};
class DiffCheckDialogC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
public:
    DiffCheckDialogC(unsigned long ulTextAppl, StakeoutModelC*);

    // Also shows point id and height difference
    void RefreshControls() override;

protected:
    // Names chosen; null: no line
    virtual std::unique_ptr<GUI::ComboLineCtrlC> CreateFirstDiffLine() = 0;
    virtual std::unique_ptr<GUI::ComboLineCtrlC> CreateSecondDiffLine() = 0;

    GUI::ComboLineCtrlC* GetHeightLine();
};
} // namespace STO
