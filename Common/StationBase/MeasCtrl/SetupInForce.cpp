#include "Common/StationBase/MeasCtrl/SetupInForce.h"

#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SyncManager.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
bool IsSameSetup(const WPI::InstrumentSetupC& a, const WPI::InstrumentSetupC& b)
{
    return a.SDI::WMXSetupDataC::IsEqual(b) && a.GetStationId() == b.GetStationId() &&
           a.GetBacksightId() == b.GetBacksightId() && a.GetStationPosition() == b.GetStationPosition();
}
} // namespace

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

InForceT InForceT::Read()
{
    return {GetSetupInForce(), MeasJobInfoC::Instance()->GetKnownInstrumentSetup()};
}

// Without a record one is looked for, or made, when the next screen measures.
void InForceT::Restore()
{
    const auto now = Read();
    if (!IsSameSetup(now.setup, setup))
        UTL_VERIFY(ActivateRemoteWmxIntrumentSetup(&setup));
    if (now.record == record)
        return;
    if (record.IsNull())
        MeasJobInfoC::Cleanup();
    else
        MeasJobInfoC::Instance()->SetInstrumentSetup(record);
}

bool InForceT::operator==(const InForceT& other) const
{
    return IsSameSetup(setup, other.setup) && record == other.record;
}
} // namespace WBL
