#pragma once

#include "Screenkit/Dialog.h"
#include "Toolbox/Text.h"

namespace GUI {
class MenuDialogC;
}
namespace OBS {
class SubjectC;
}

namespace GUI {
enum : unsigned short { NC_ON_SELECTION_DONE = 7 };
class MenuDialogC : public BaseDialogC {
public:
    using BaseDialogC::BaseDialogC;

    // False when the id exists
    bool AddItemTok(unsigned short tok, unsigned long appl, unsigned short id);

    bool AddItemStr(const StringC&, unsigned short id);
    void SetEmpty();
    void EnableMenuItem(unsigned short id);
    void DisableMenuItem(unsigned short id);
    bool IsMenuItemEnabled(unsigned short id) const;
    bool SetSelected(unsigned short id);
    unsigned short GetSelected() const;

    // Base: GetSubject()->Notify(NC_ON_SELECTION_DONE, GetSelected())
    virtual void OnSelectionDone();

    virtual OBS::SubjectC* GetSubject();
};
} // namespace GUI
