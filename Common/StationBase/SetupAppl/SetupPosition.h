#pragma once

#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Toolbox/Text.h"

namespace WBL {
// Brings a known position into the local grid, with orthometric height where possible. A height that cannot be brought
// along leaves a position without height. False: no plan position in the grid, and nothing changed. With tell the user
// has been told of both.
bool ConvertToLocalGrid(SDI::PositionC&, bool tell = true);

// Position of a stored point; false: null, or a database error, which the user has been told
bool ReadPosition(const ODM::DbTechnicalPointRefC&, SDI::PositionC&);

// The ppm of distances on their way to the grid, for the station in force or the one given, when they follow from the
// position. False: they cannot be computed, and the user wants to enter them
bool ComputeGeometricPpm();
bool ComputeGeometricPpm(const SDI::PositionC& station);

// Empty for null
StringC ReadPointId(const ODM::DbTechnicalPointRefC&);
} // namespace WBL
