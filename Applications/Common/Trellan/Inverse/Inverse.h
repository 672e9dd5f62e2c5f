#pragma once

#include "Common/Inverses/InverseRecords.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Controller.h"
#include "Screenkit/StandardDialog.h"

namespace VKE {
using TakeInverseT = std::function<void(const COG::InverseT&)>;

// From one point of the job to another. STORE records the result and hands it over.
std::unique_ptr<GUI::ControllerC> MakeInverseController(TakeInverseT);

// The inverses that the job holds, with their distances or azimuths. CONT hands the selected one over.
std::unique_ptr<GUI::ControllerC> MakeLastInverseController(bool showsDistances, TakeInverseT);

// The lines of the results, and their values
void AddInverseLines(GUI::StandardDialogC&);
void ShowInverse(GUI::StandardDialogC&, const COG::InverseT&);

// With a place in the local grid, or with an orthometric height. Empty: it has none, and the user has been told
std::optional<SDI::PositionC> TransformToLocalGrid(const ODM::DbTechnicalPointRefC&, bool forHeight);
} // namespace VKE
