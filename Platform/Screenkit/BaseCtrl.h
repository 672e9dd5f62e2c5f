#pragma once

#include "Screenkit/Widget.h"

namespace GUI {
class ActivateSelectionI;
class BaseCtrlC;
class InputValidationC;
} // namespace GUI
namespace OBS {
class SubjectC;
}

namespace GUI {
// Codes on a control's subject; datum = widget id unless noted
enum CtrlNoticeT : unsigned short {
    // Combo box: the user chose another entry
    NC_ON_SELECTION_CHANGED = 1,
    // Table: ENTER or tap on the selected row
    NC_ON_SELECTION_ACCEPTED = 2,
    // Combo box: its list closed; datum = close code
    NC_ON_LIST_CLOSED = 3,
    // Combo box with automatic opening off
    NC_ON_LIST_REQUESTED = 4,
    NC_ON_EDIT_BEGIN = 5,
    // The input was left or ENTER pressed
    NC_ON_EDIT_END = 6,
    // Table: the user switched the columns
    NC_ON_COLCONFIG_CHANGED = 8,
    // Table: another row is selected
    NC_ON_ROW_CHANGED = 9,
    NC_ON_SLIDER_MOVED = 11
};

class BaseCtrlC : public WidgetC {
public:
    enum CtrlStateT {
        // Greyed, cannot take the focus
        CS_Disabled = 0,
        // Shown normally, cannot take the focus: a display line
        CS_FocusUnable = 1,
        // Takes the focus, cannot be changed
        CS_ReadOnly = 2,
        CS_ReadWrite = 3
    };
    virtual bool SetCtrlState(CtrlStateT);
    CtrlStateT GetCtrlState() const;

    // False: invisible, disabled or not in the active dialog
    virtual bool SetFocus();

    bool HasFocus() const;
    virtual short GetPreferredHeight() const;

    // Asks to be painted at the end of this turn
    virtual void Draw();

    OBS::SubjectC* GetSubject();
};

// Part of every input, and of the line around it
class InputValidationC {
public:
    enum ResultT { VR_Valid = 0, VR_Empty = 1, VR_Invalid = 2 };
    virtual ~InputValidationC();
    virtual ResultT Validate();

    // False at construction
    bool SetEmptyAllowed(bool);

    bool GetEmptyAllowed() const;
    bool GetChangedByUser() const;
    void SetChangedByUser(bool);
};

// A choice that takes effect only when told to
class ActivateSelectionI {
public:
    virtual ~ActivateSelectionI() = default;
    virtual bool Activate() = 0;
    virtual bool ValidateActivate() = 0;
};
} // namespace GUI
