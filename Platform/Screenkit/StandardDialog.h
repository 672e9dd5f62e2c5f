#pragma once

#include "Screenkit/Dialog.h"

#include <memory>

namespace GUI {
class BaseCtrlC;
class DrawCtrlC;
class StandardDialogC;
} // namespace GUI

namespace GUI {
// Lines from top to bottom, scrolled when there are too many
class StandardDialogC : public BaseDialogC {
public:
    using BaseDialogC::BaseDialogC;

    // The lines that know where their value lives
    void RefreshControls() override;
    void UpdateData() override;

    // Null when the id is taken
    template <class C>
    C* AddCtrl(std::unique_ptr<C>&&);

    // Above the scrolling lines
    template <class C>
    C* AddCtrlFix(std::unique_ptr<C>&&);

    template <class C>
    C* InsertBeforeCtrl(BaseCtrlC* existing, std::unique_ptr<C>&&);
    template <class C>
    C* ReplaceCtrl(BaseCtrlC* old, std::unique_ptr<C>&&, std::unique_ptr<BaseCtrlC>* removed = nullptr);

    // Empty when it is not here; may be inserted again
    std::unique_ptr<BaseCtrlC> RemoveCtrl(BaseCtrlC*);

    // To build the dialog anew
    void RemoveAllCtrls();

    // Two neighbours that follow the user's coordinate order, also when it changes
    void SetEastNorthLines(BaseCtrlC* east, BaseCtrlC* north);

    // 0: one line
    BaseCtrlC* InsertEmptyLine(short height = 0);
    BaseCtrlC* InsertEmptyLineFix(short height = 0);

    BaseCtrlC* InsertEmptyLineHalf();
    BaseCtrlC* InsertEmptyLineHalfFix();
    BaseCtrlC* InsertHorizontalLineSeparatorFix();

    // 153 at first
    void SetColonPosLong(short x);

    virtual void SetInitialFocusCtrl(long id);
    bool ActivateComboBoxDynCtrls();

    // Graphic area beside the lines
    void AddMap(std::unique_ptr<DrawCtrlC>);
    void SwitchMapOnOff(bool);
};
using AssemblyDialogC = StandardDialogC;
} // namespace GUI
