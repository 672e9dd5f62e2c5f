#pragma once

#include "Applications/Common/COGO/Shell/Model.h"

// What the job knows of stations and of the points measured from them.
namespace COG {
std::vector<PointRefT> SearchAllSetups();

// The instrument stands on it now.
bool IsCurrentStation(const PointRefT&);

// Unique ids, also of the points that were stored without a distance
std::vector<unsigned long> SearchAllMeasOfSetup(const PointRefT& station);

// Its station is left empty. None: no measurement has made the point.
std::optional<SightT> ReadSight(const PointRefT& measured);
} // namespace COG
