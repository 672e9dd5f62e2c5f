#pragma once

#include "NimboCore/Ncf/SyncManager.h"

#include <functional>
#include <initializer_list>

namespace SEN {
class TmcConfigI;
}

// What the parts of the configuration ask of the instrument around them.
namespace NCF {
enum DeviceT : unsigned long { DEV_REFLECTORLESS = 4, DEV_TARGET_RECOGNITION = 16, DEV_FAST_SEARCH = 2048 };

// For CCF::HasProperty.
enum PropertyT : unsigned long {
    PROP_REMOTE = 202,
    PROP_SENSOR_BOARD = 203,
    PROP_NO_ACCESSORIES = 207,
    PROP_NO_APPLICATIONS = 208,
    PROP_NO_SEARCH_UNIT = 209,
    PROP_NO_ANTENNA = 212,
    PROP_ROAD_EDITION = 214,
    PROP_NO_GNSS = 217,
    PROP_LOCK = 1061,
    PROP_LOCK_WITH_ANTENNA = 1062,
    PROP_LIMITED_VERTICAL = 1067,
    PROP_GPS_POWER_OFF = 2002,
    PROP_PRECISE = 2007
};

// All false while the firmware does not run.
bool IsRunning();
bool IsFitted(DeviceT);
bool IsWorkedFromController();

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
