#pragma once

#include "Applications/WMX/SetsOfAngles/Run.h"
#include "Jobstore/Fwd.h"

// A power failure ends a run, but its measurements are in the job.
namespace SOA {
// One, and one more for each time that it has gone on
using RecordsT = std::vector<ODM::DbApplicationRefC>;

// While it is measured: its records, and that it has ended
void NoteRun(const RecordsT&);
void ForgetRun();

// Empty: none was cut off in the measurement job
RecordsT FindCutOffRun();

// As far as it was measured
RunC ReadRun(const RecordsT&, MAT::SetOrderT);
} // namespace SOA
