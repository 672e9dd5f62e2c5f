#pragma once

#include "Baselink/Loader.h"
#include "Baselink/Task.h"
#include "NimboCore/Ports/GpsMode.h"
#include "NimboCore/Settings/SyncManager.h"

namespace NCF {
// Loads the library of the on-board user interface for a sensor that has one, and makes its two objects.
class NimboCLYObjectFactoryC : public BSS::TSK::SysComponentC {
public:
    ~NimboCLYObjectFactoryC() override;
    RetCodeT init(BSS::TSK::StartModeT) override;
    RetCodeT cleanup(BSS::TSK::StopModeT) override;

    // Null without the library or its entry point.
    std::unique_ptr<SyncManagerI> createSyncManager() const;
    std::unique_ptr<ITF::RemoteGpsControllerI> createZephStationController() const;

private:
    LOD::LibraryC m_oLibrary;
};
} // namespace NCF
