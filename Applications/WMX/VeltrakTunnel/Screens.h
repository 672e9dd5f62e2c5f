#pragma once

#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "Screenkit/Controller.h"
#include "Shapecalc/Point3D.h"

#include <optional>

// The screens that others only open
namespace VKT {
class AngularLimitsModelC;

// The first step
std::unique_ptr<GUI::ControllerC> CreateWizard();

std::unique_ptr<GUI::ControllerC> CreateDefineScreen();
std::unique_ptr<GUI::ControllerC> CreateScanScreen();

// Changes go to the job at once.
std::unique_ptr<GUI::ControllerC> CreateLimitsScreen(AngularLimitsModelC&);
std::unique_ptr<GUI::ControllerC> CreateProfilesEditor();

// To the reflector on that point, level when the point has no height. Empty: the telescope cannot aim there, which is
// told
std::optional<WBL::CirclesT> CalcAim(const GMP::Point3DC&);

// Turns the telescope to these circle readings.
std::unique_ptr<GUI::ControllerC> CreateTurn(double hz, double v);
} // namespace VKT
