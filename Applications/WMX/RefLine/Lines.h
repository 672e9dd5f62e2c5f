#pragma once

#include "Appframe/Shell/Message.h"
#include "Applications/WMX/RefLine/Config.h"
#include "Applications/WMX/RefLine/Reference.h"
#include "Registry/Texts10010.h"
#include "Screenkit/Lines.h"

// What the pages of this application are made of. Labels are its own texts, whoever's page it is.
namespace REF {
namespace T = TXT10010;
using ABL::ShowNote;
using GUI::Choice;
using L = GUI::ComboLineCtrlC;

// Of this application, or of the system
StringC Text(unsigned short token);
std::vector<GUI::ChoiceT> NoOrYes();

// A length to be entered, within a limit to either side
L* AddInput(GUI::StandardDialogC&, long id, int label, GUI::ValueT, double limit);
inline constexpr double MAX_CHAINAGE = 1e9, MAX_LENGTH = 1e6, MAX_HEIGHT = 1e4;

// A length that is only shown, as the function answers with every refresh of the page; dashes for none
L* AddOutput(GUI::StandardDialogC&, long id, int label, std::function<ValueC()>);

// Answers the line
L* AsChainage(L*, ChainageFormatT);

// The user has ended the input with another value. Asking forgets that.
bool IsEntered(unsigned short event, L&);

// SHIFT F2 opens the settings as that child.
void ShowConfigKey(GUI::ControllerC& screen, long id, ConfigModelC&);
} // namespace REF
