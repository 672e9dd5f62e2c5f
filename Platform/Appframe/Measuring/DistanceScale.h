#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"

#include <functional>
#include <map>

namespace SDI {
class PositionC;
class WMXCorrectionDataC;
} // namespace SDI

namespace ABL {
// Changes the scale among the corrections; false: it stays
using ScaleChangeT = std::function<bool(SDI::WMXCorrectionDataC&)>;

// The station's place is corrected: a scale that was computed from it goes with it. A typed one never equals it.
ScaleChangeT FollowStation(const SDI::PositionC& former, const SDI::PositionC& now);

// The scale of these corrections
ScaleChangeT TakeScale(const SDI::WMXCorrectionDataC&);

// Gives stored distances another scale, and a record of it; what else they were corrected by stays. In a write
// transaction
class DistanceScaleC {
public:
    DistanceScaleC(ODM::DbDatabaseC* job, ScaleChangeT change) : m_poJob(job), m_fnChange(std::move(change)) {}
    void Apply(const ODM::DbWMXMeasurementRefC&);

private:
    ODM::DbWMXCorrectionRefC Change(const ODM::DbWMXCorrectionRefC& former) const;

    ODM::DbDatabaseC* m_poJob;
    ScaleChangeT m_fnChange;

    // By the number of the former record
    std::map<unsigned long, ODM::DbWMXCorrectionRefC> m_mapRecords;
};
} // namespace ABL
