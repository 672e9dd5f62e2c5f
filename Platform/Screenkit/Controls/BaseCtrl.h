#pragma once

#include "Screenkit/Widget.h"
#include "Toolbox/Observer.h"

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

// The dialog gives keys, taps and the focus to the control that was added to it; a line hands them on to its input.
// A key or tap that the control has used is swallowed (false). A tap gives the focus after the control has seen it.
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
    virtual CtrlStateT GetCtrlState() const { return m_eState; }

    // False: invisible, disabled or not in the active dialog
    virtual bool SetFocus();

    // It, or the line that it stands in, gets the keys
    bool HasFocus() const;

    // The toolkit asks before it gives the focus
    virtual bool CanTakeFocus() const;

    virtual short GetPreferredHeight() const;

    // Asks to be painted at the end of this turn
    virtual void Draw();

    // That of the line around it, when there is one
    OBS::SubjectC* GetSubject();

    // A field that is being edited gets every key but the function keys; these first call EndEdit
    virtual bool IsEditing() const { return false; }

    // Takes what was typed. False: it is not valid, the edit stays open
    virtual bool EndEdit() { return true; }

    // Of lines that know where their value lives: model to screen, screen to model
    virtual void Load() {}
    virtual void Store() {}

    // Where the colons of the dialog's lines stand
    virtual void SetDialogColon(short) {}

protected:
    // Tells what the user did, on its own subject and on that of the line around it; datum: the line's id
    void NotifyUser(unsigned short unCode);
    void NotifyUser(unsigned short unCode, unsigned long ulDatum);

private:
    CtrlStateT m_eState = CS_ReadWrite;
    OBS::SubjectC m_oSubject;
};

// Part of every input, and of the line around it
class InputValidationC {
public:
    enum ResultT { VR_Valid = 0, VR_Empty = 1, VR_Invalid = 2 };
    virtual ~InputValidationC() = default;
    virtual ResultT Validate() { return VR_Valid; }

    // False at construction
    virtual bool SetEmptyAllowed(bool);
    virtual bool GetEmptyAllowed() const { return m_bEmptyAllowed; }
    virtual bool GetChangedByUser() const { return m_bChangedByUser; }
    virtual void SetChangedByUser(bool bChanged) { m_bChangedByUser = bChanged; }

private:
    bool m_bEmptyAllowed = false;
    bool m_bChangedByUser = false;
};

// A choice that takes effect only when told to
class ActivateSelectionI {
public:
    virtual ~ActivateSelectionI() = default;
    virtual bool Activate() = 0;
    virtual bool ValidateActivate() = 0;
};
} // namespace GUI
