#pragma once

#include "Screenkit/TabbedDialog.h"

namespace WBL {
class CorrectionsModelC;

// The pages of the atmospheric, the geometric and the refraction correction
class CorrectionsDialogC : public GUI::TabbedDialogC {
public:
    explicit CorrectionsDialogC(CorrectionsModelC&);

    void OnDialogActivated() override;
};
} // namespace WBL
