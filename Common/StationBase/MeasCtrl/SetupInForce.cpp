#include "Common/StationBase/MeasCtrl/SetupInForce.h"

#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SyncManager.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Toolbox/Log.h"

namespace WBL {
WPI::InstrumentSetupC GetSetupInForce()
{
    WPI::InstrumentSetupC setup;
    UTL_VERIFY(setup.Get());
    return setup;
}

bool IsInForce(const WPI::InstrumentSetupC& setup)
{
    const auto now = GetSetupInForce();
    return now.IsEqual(setup) && now.GetStationPosition().IsEqual(setup.GetStationPosition());
}

bool ActivateRemoteWmxIntrumentSetup(WPI::InstrumentSetupC* setup)
{
    if (!setup)
        return false;
    if (CCF::HasProperty(CCF::PROP_REMOTE)) {
        auto* const configurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
        if (!configurator || !configurator->getSyncManager())
            return false;
        if (auto* const onBoard = configurator->getSyncManagerOnboardInterface())
            onBoard->oneShotSetInstrumentSetupConfig(false);
    }
    if (!setup->Activate())
        return false;
    FollowStationWithScale();
    return true;
}
} // namespace WBL
