#include "NimboCore/Ports/NimboCLYObjectFactory.h"

#include "Baselink/Debug.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "Sensorik/Common/SensorI.h"

namespace NCF {

namespace {
template <class Object>
std::unique_ptr<Object> Create(const LOD::LibraryC& oLibrary, const char* szEntryPoint)
{
    auto* pfnCreate = oLibrary ? oLibrary.Symbol<Object*()>(szEntryPoint) : nullptr;
    return std::unique_ptr<Object>(pfnCreate ? pfnCreate() : nullptr);
}
} // namespace

NimboCLYObjectFactoryC::~NimboCLYObjectFactoryC()
{
    if (m_oLibrary)
        PANIC("m_hNimboCLYDll == 0");
}

RetCodeT NimboCLYObjectFactoryC::init(BSS::TSK::StartModeT)
{
    constexpr std::uint16_t WITH_OWN_USER_INTERFACE = 3;
    if (SEN::getSensor().getId() != WITH_OWN_USER_INTERFACE)
        return RC_OK;
    m_oLibrary = LOD::LibraryC::Load("Calyra");
    if (m_oLibrary)
        return RC_OK;
    PANIC("m_hNimboCLYDll != 0");
    return CPI::RC_MISSING;
}

RetCodeT NimboCLYObjectFactoryC::cleanup(BSS::TSK::StopModeT)
{
    m_oLibrary = {};
    return RC_OK;
}

std::unique_ptr<SyncManagerI> NimboCLYObjectFactoryC::createSyncManager() const
{
    return Create<SyncManagerI>(m_oLibrary, "createSyncManager");
}

std::unique_ptr<ITF::RemoteGpsControllerI> NimboCLYObjectFactoryC::createZephStationController() const
{
    return Create<ITF::RemoteGpsControllerI>(m_oLibrary, "createZephStationController");
}

} // namespace NCF
