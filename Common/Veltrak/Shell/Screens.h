#pragma once

#include "Common/Veltrak/Shell/Ids.h"
#include "Screenkit/Lines.h"
#include "Screenkit/Opener.h"
#include "Screenkit/TabbedDialog.h"

// What the screens of the road application have in common
namespace VK {
using L = GUI::ComboLineCtrlC;

// An entry of a choice line for a value of an enumeration
template <class Enum>
GUI::ChoiceT Choice(int token, Enum value, unsigned long applId = APPL_Road)
{
    return {token, static_cast<long>(value), applId};
}

// The texts of a tunnel or rail: the screens that they take over have the road's, so their own say whose they are.
struct OwnTextsT {
    unsigned long variant;

    GUI::TextT operator()(unsigned short token) const { return {token, variant}; }
    StringC Load(unsigned short token) const { return (*this)(token).Resolve(); }

    template <class Enum>
    GUI::ChoiceT operator()(unsigned short token, Enum value) const
    {
        return Choice(token, value, variant);
    }
};

// A line that only shows; empty at first
L* AddDisplayLine(GUI::StandardDialogC&, L::InputControlT, const GUI::TextT& label);

// Where the line exists: to be changed, or grey
void EnableLine(GUI::StandardDialogC&, long id, bool enabled);

// A choice of one or none is only shown.
void EnableIfChoice(L&);

// The page of a screen with tabs that was shown last, until the instrument is switched off
class PageMemoryC {
public:
    explicit PageMemoryC(ControllerIdT screen) : m_eScreen(screen) {}
    void Recall(GUI::TabbedDialogC&) const;
    void Remember(const GUI::TabbedDialogC&) const;

private:
    const ControllerIdT m_eScreen;
};

// Pages that open on the one shown last
class RoadTabbedDialogC : public GUI::TabbedDialogC {
public:
    explicit RoadTabbedDialogC(ControllerIdT screen) : TabbedDialogC(APPL_Road), m_oMemory(screen) {}
    void OnDialogActivated() override;
    void OnDialogClosed(long code) override;

private:
    const PageMemoryC m_oMemory;
};
} // namespace VK
