#pragma once

namespace ABL {
class AppConfigModelC;
}

namespace WBL {
class DeterminationC;
class MeasurementC;

// Puts the errors that are used into force, then records them in the job and in the log file. Tells the user what
// fails. False: the instrument has not taken them, and nothing was recorded. Without a record they are in force all
// the same.
bool AcceptAdjustment(const DeterminationC&, MeasurementC&, ABL::AppConfigModelC& log);
} // namespace WBL
