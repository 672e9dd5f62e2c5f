#pragma once

#include "Appframe/Data/FeatureListIterator.h"
#include "Applications/WMX/RefPlane/Model.h"
#include "Screenkit/Controller.h"

namespace ABL {
class GenericFeatureListIteratorC;
}
namespace WBL {
class MeasurementC;
}

namespace REP {
struct ScanGridT;
using ScreenT = std::unique_ptr<GUI::ControllerC>;

// Beside CONT, ESC and QUIT
enum ExitCodeT : long { EC_EditPlane = 1001, EC_NewPlane = 1003, EC_MendPlane = 1004 };

// Task and plane. CONT: the model has both; else EC_NewPlane, or EC_MendPlane for a stored plane that gives none
ScreenT MakeChooseScreen(RefPlaneModelC&);

// The planes of the job, with NEW, EDIT and DEL. The iterator stands on the selected one.
ScreenT MakePlaneList(const RefPlaneModelC&, ABL::GenericFeatureListIteratorC&);

// Measures points against the plane. EC_EditPlane on F5
ScreenT MakeSurveyScreen(RefPlaneModelC&);

// The offsets of any point of the job. They are stored with the run of that measuring screen.
ScreenT MakeCompareScreen(const RefPlaneModelC&, TaskRunC&, WBL::MeasurementC&);

// Corners and grid of a scan, and then the scan
ScreenT MakeScanParamScreen(RefPlaneModelC&);

// Scans at once, with the model's start id
ScreenT MakeScanScreen(RefPlaneModelC&, const ScanGridT&);
} // namespace REP
