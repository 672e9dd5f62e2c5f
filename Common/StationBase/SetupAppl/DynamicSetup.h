#pragma once

#include "Toolbox/Text.h"

namespace WBL {
class SetupModelC;

// Takes the setup that waits for more targets (see HasOpenDynamicSetupSession) into the model: its records in the job
// and its targets. False: there is none, or it cannot be read
bool LoadDynamicSetup(SetupModelC&);

// After a power failure: the job's last setup has made this station before it had a result, at a place where it is not.
void DeleteUnfinishedStation(const StringC& stationId);
} // namespace WBL
