#pragma once

#include "Appframe/Shell/Message.h"
#include "Applications/WMX/SetsOfAngles/Records.h"
#include "Applications/WMX/SetsOfAngles/SetsModel.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Registry/Messages.h"
#include "Registry/Messages10090.h"
#include "Registry/Texts.h"
#include "Registry/Texts10090.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Lines.h"
#include "Screenkit/Opener.h"

namespace ABL {
class MapDialogC;
}

// The screens of the application, and what they are made of.
namespace SOA {
namespace T = TXT10090;
namespace M = MSG10090;
using ABL::IsConfirmed;
using ABL::ShowNote;
using GUI::Choice;
using WBL::HasMotors;
using L = GUI::ComboLineCtrlC;

// A screen is made anew each time that it opens.
using ControllerPtrT = std::unique_ptr<GUI::ControllerC>;

ControllerPtrT MakeConfigScreen(SetsModelC&);
ControllerPtrT MakeListsScreen(SetsModelC&);
ControllerPtrT MakeTargetsListEditor(SetsModelC&);
ControllerPtrT MakeSelectScreen(SetsModelC&);
ControllerPtrT MakeTimerScreen(SetsModelC&);
ControllerPtrT MakeSetCountScreen(SetsModelC&);
ControllerPtrT MakeSetsSurveyScreen(SetsModelC&);
ControllerPtrT MakeAnglesScreen(SetsModelC&);
ControllerPtrT MakeDistancesScreen(SetsModelC&);
ControllerPtrT MakeComputeScreen(SetsModelC&);

// The sets with their angles (Q_Hz) or distances; and the final results of face I only
ControllerPtrT MakeSetsView(SetsModelC&, QuantityT);
ControllerPtrT MakeOneFaceView(SetsModelC&);

StringC Text(unsigned short token);

L::InputControlT LineKindOf(QuantityT);
StringC ValueText(QuantityT, std::optional<double>);

// What the instrument reads: the vertical angle is shown as the user has it
StringC ReadingText(QuantityT, std::optional<double>);

// A line that only shows what its function gives
L* AddValue(GUI::StandardDialogC&, long id, int label, L::InputControlT, std::function<std::optional<double>()>);
L* AddSwitch(GUI::StandardDialogC&, long id, int label, GUI::ValueT);

// The directions of the first set, from the station in force
void DrawTargets(ABL::MapDialogC&, const RunC&);
} // namespace SOA
