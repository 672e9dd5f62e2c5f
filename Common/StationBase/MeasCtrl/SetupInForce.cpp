#include "Common/StationBase/MeasCtrl/SetupInForce.h"

#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SyncManager.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Numerix/Angle.h"
#include "Toolbox/Log.h"

#include <cmath>

namespace WBL {
namespace {
bool IsSameSetup(const WPI::InstrumentSetupC& a, const WPI::InstrumentSetupC& b)
{
    return a.SDI::WMXSetupDataC::IsEqual(b) && a.GetStationId() == b.GetStationId() &&
           a.GetBacksightId() == b.GetBacksightId() && a.GetStationPosition() == b.GetStationPosition();
}

// Each of these has azimuths of its own; one that is still open has those of the setup before it.
bool HasOwnAzimuths(const SDI::WMXSetupDataC& setup)
{
    using S = SDI::WMXSetupDataC;
    const auto method = setup.GetSetupMethod();
    return method == S::SM_None || method == S::SM_KnownAzimuth || method == S::SM_SetAzimuth ||
           (setup.GetSetupStatus() & (S::SS_Dynamic | S::SS_Complete)) == S::SS_Dynamic;
}

// A local system has its own, too, but finds them again.
bool HaveSameAzimuths(const SDI::WMXSetupDataC& a, const SDI::WMXSetupDataC& b)
{
    constexpr auto LOCAL = SDI::WMXSetupDataC::SM_LocalResection;
    return !HasOwnAzimuths(a) && !HasOwnAzimuths(b) && (a.GetSetupMethod() == LOCAL) == (b.GetSetupMethod() == LOCAL);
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

FormerWindowC::FormerWindowC() : m_oSetup(GetSetupInForce())
{
    WPI::PrismSearchConfigC search;
    if (UTL_VERIFY(search.Get()))
        m_dCentre = search.GetWorkingAreaCenterHz();
}

void FormerWindowC::KeepAzimuth() const
{
    constexpr double ROUNDING = 1e-9;
    const auto now = GetSetupInForce();
    const double turn = now.GetHorizOrientationCorrection() - m_oSetup.GetHorizOrientationCorrection();
    WPI::PrismSearchConfigC search;
    if (!HaveSameAzimuths(m_oSetup, now) || !UTL_VERIFY(search.Get()) ||
        std::abs(MAT::CalcDirectionDifference(m_dCentre + turn, search.GetWorkingAreaCenterHz())) > ROUNDING)
        return;
    search.SetWorkingAreaCenterHz(m_dCentre);
    UTL_VERIFY(search.Activate());
}
} // namespace WBL
