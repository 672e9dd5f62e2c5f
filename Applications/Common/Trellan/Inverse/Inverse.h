#pragma once

#include "Common/Inverses/Inverse.h"
#include "Jobstore/DbPoint.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Controller.h"

namespace VKE {
using TakeInverseT = std::function<void(const COG::InverseT&)>;

// From one point of the job to another. STORE records the result and hands it over.
std::unique_ptr<GUI::ControllerC> MakeInverseController(TakeInverseT);

// With a place in the local grid, or with an orthometric height. Empty: it has none, and the user has been told
std::optional<SDI::PositionC> TransformToLocalGrid(const ODM::DbTechnicalPointRefC&, bool forHeight);
} // namespace VKE
