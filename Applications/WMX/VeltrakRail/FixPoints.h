#pragma once

#include "Applications/WMX/VeltrakRail/Track.h"
#include "Jobstore/Fwd.h"

// A fix point is a mark beside the track, known by its offsets from one rail. The rail job holds it as a control point
// whose first two ordinates are these offsets.
namespace VKR {
struct FixPointT {
    StringC id;
    double horizontal = 0, vertical = 0;
    RailT rail = RailT::Centre;

    bool operator==(const FixPointT&) const = default;
};

// By the unique id of its point. Empty: it is not there, or cannot be read, which is told.
std::optional<FixPointT> LoadFixPoint(ODM::DbDatabaseC&, unsigned long uniqueId, bool tell = true);

// Over that point, or as a new one with 0; answers its unique id. 0, and nothing has changed: the user has been told
// that another fix point has the id or that the job has failed.
unsigned long StoreFixPoint(ODM::DbDatabaseC&, const FixPointT&, unsigned long uniqueId = 0);
} // namespace VKR
