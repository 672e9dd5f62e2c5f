#pragma once

#include "Baselink/Properties.h"
#include "NimboCore/Settings/SyncManager.h"
#include "NimboCore/System/Devices.h"

#include <functional>
#include <initializer_list>

namespace SEN {
class TmcConfigI;
}

// What the parts of the configuration ask of the instrument around them.
namespace NCF {
using NSC::DeviceT;
using enum NSC::DeviceT;
using CCF::PropertyT;
using enum CCF::PropertyT;

// All false while the firmware does not run.
bool IsRunning();
bool IsFitted(DeviceT);
bool IsWorkedFromController();

// The sensor board is away, or has come and has not yet been given the settings: nothing is known of what it holds.
bool IsBoardOutOfStep();

SEN::TmcConfigI& SensorConfig();

// The steps in order, up to the first that fails; its code.
RetCodeT RunSteps(std::initializer_list<std::function<RetCodeT()>>);

// The sync manager, when the records go through it: on an instrument that is worked from a field controller, while its
// sensor is connected. Else null.
SyncManagerI* FindSyncManager();

// Hands the record over, if there is such a manager. RC_SYNC_FAILED when it refuses.
template <class Record>
RetCodeT Synchronise(RetCodeT (SEN::SyncI::*pfnSync)(Record*), Record& oRecord)
{
    SyncManagerI* poManager = FindSyncManager();
    return !poManager || (poManager->*pfnSync)(&oRecord) == RC_OK ? RC_OK : CPI::RC_SYNC_FAILED;
}
} // namespace NCF
