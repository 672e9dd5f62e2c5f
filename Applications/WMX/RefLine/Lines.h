#pragma once

#include "Applications/WMX/RefLine/Config.h"
#include "Applications/WMX/RefLine/Reference.h"
#include "Registry/Texts10010.h"
#include "Screenkit/Lines.h"

// What the pages of this application are made of. Labels are its own texts, whoever's page it is.
namespace REF {
namespace T = TXT10010;
using L = GUI::ComboLineCtrlC;

// Of this application, or of the system
StringC Text(unsigned short token);
void ShowNote(const StringC&);

template <class Enum>
GUI::ChoiceT Choice(int token, Enum value)
{
    return {token, static_cast<long>(value)};
}
std::vector<GUI::ChoiceT> NoOrYes();

L* AddChoice(GUI::StandardDialogC&, long id, int label, GUI::ValueT, std::vector<GUI::ChoiceT>);

// A length to be entered, within a limit to either side
L* AddInput(GUI::StandardDialogC&, long id, int label, GUI::ValueT, double limit);
inline constexpr double MAX_CHAINAGE = 1e9, MAX_LENGTH = 1e6, MAX_HEIGHT = 1e4;

// One that is only shown: with every refresh of the page, what the function answers then
L* AddOutput(GUI::StandardDialogC&, long id, int label, std::function<ValueC()>, L::InputControlT = L::IC_Distance);

// Dashes for none; blank in a line that may be empty. Leaves alone what the user is typing
void ShowValue(L&, ValueC);

// Answers the line
L* AsChainage(L*, ChainageFormatT);

// The user has ended the input with another value. Asking forgets that.
bool IsEntered(unsigned short event, L&);

void Enable(L*, bool);

// As a child of the screen, in place of a former one with that id
void Open(GUI::ControllerC& screen, long id, std::unique_ptr<GUI::ControllerC>);

// SHIFT F2 opens the settings as that child.
void ShowConfigKey(GUI::ControllerC& screen, long id, ConfigModelC&);
} // namespace REF
