#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"

#include <set>

namespace SDI {
class PositionC;
class WMXSetupDataC;
} // namespace SDI

// An instrument that nobody has set up takes itself to stand at the origin, and its circle is turned anyhow. Whoever
// measures all the same has its station in the job, as a point like others.
namespace ABL {
// The setup does not say where its station is: there was none, or it was only given a direction.
bool IsUnplaced(const SDI::WMXSetupDataC&, const SDI::PositionC& station);

// To be called by whoever makes a setup: whether it says where its station is
void SetPlaced(SDI::WMXSetupDataC&, bool);

// What a job holds of such stations, at the time when this is made. Points are given by their unique ids
class StationsC {
public:
    StationsC() = default;

    // The setup that is just being made doesn't count. Null: a job without stations
    explicit StationsC(ODM::DbDatabaseC*, const ODM::DbWMXInstrumentSetupRefC& inMaking = {});

    // Its record does not say where the point is: for whoever asks for its place. What was measured from there stays
    // where it is until the user moves it
    bool IsUnplaced(unsigned long point) const { return m_setUnplaced.contains(point); }
    const std::set<unsigned long>& GetUnplaced() const { return m_setUnplaced; }

    // Nothing was measured from there either: for whoever shows, counts or proposes the points of the job
    bool IsIdle(unsigned long point) const { return m_setIdle.contains(point); }

private:
    std::set<unsigned long> m_setUnplaced;
    std::set<unsigned long> m_setIdle;
};
} // namespace ABL
