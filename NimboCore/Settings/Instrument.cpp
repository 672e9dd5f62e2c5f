#include "NimboCore/Settings/Instrument.h"

#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Sensorik/Common/SensorI.h"

namespace NCF {
using NMN::NimboSystemAccessorC;

bool IsRunning()
{
    return NimboSystemAccessorC::getNimboConfigurator() && NimboSystemAccessorC::getNimboStatusController();
}

bool IsFitted(DeviceT eDevice)
{
    return IsRunning() && NimboSystemAccessorC::getNimboStatusController()->isDeviceAvailable(eDevice);
}

bool IsWorkedFromController()
{
    return IsRunning() && NimboSystemAccessorC::getNimboConfigurator()->getSensorTypeProperties()->hasOstrelFeatures();
}

bool IsBoardOutOfStep()
{
    return SEN::isSensorBoard() && IsRunning() &&
           !NimboSystemAccessorC::getNimboStatusController()->isSensorConnected();
}

SEN::TmcConfigI& SensorConfig()
{
    return SEN::getSensor().getTmc().getConfig();
}

RetCodeT RunSteps(std::initializer_list<std::function<RetCodeT()>> afnSteps)
{
    for (const auto& fnStep : afnSteps)
        if (const RetCodeT lCode = fnStep(); lCode != RC_OK)
            return lCode;
    return RC_OK;
}

SyncManagerI* FindSyncManager()
{
    const bool bDue = IsWorkedFromController() && NimboSystemAccessorC::getNimboStatusController()->isSensorConnected();
    return bDue ? NimboSystemAccessorC::getNimboConfigurator()->getSyncManager() : nullptr;
}

} // namespace NCF
