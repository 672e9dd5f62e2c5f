#pragma once

#include "Screenkit/Controller.h"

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

// Turns the telescope to these circle readings.
std::unique_ptr<GUI::ControllerC> CreateTurn(double hz, double v);
} // namespace VKT
