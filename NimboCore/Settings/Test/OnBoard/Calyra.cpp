// The least on-board user interface: it answers with codes by which a test knows it.
#include "NimboCore/Ports/GpsMode.h"
#include "NimboCore/Settings/SyncManager.h"

namespace {
struct SyncManagerC : NCF::SyncManagerI {
    RetCodeT syncAll() override { return CPI::RC_TIME_OUT; }
};

struct AntennaC : NCF::ITF::RemoteGpsControllerI {
    RetCodeT setMode(long lMode) override { return lMode == NCF::ITF::GPS_ON ? RC_OK : CPI::RC_STOPPED; }
    bool isAntennaAttached() override { return true; }
};
} // namespace

extern "C" NCF::SyncManagerI* createSyncManager()
{
    return new SyncManagerC;
}

extern "C" NCF::ITF::RemoteGpsControllerI* createZephStationController()
{
    return new AntennaC;
}
