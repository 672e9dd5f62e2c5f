#include "Applications/WMX/VeltrakTunnel/Settings.h"

#include "Applications/WMX/VeltrakTunnel/Texts.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/Veltrak/Shell/Configuration.h"

namespace VKT {
using VK::Choice16;

unsigned short GetApplicationNameTok()
{
    return CPI::HasProperty(CCF::PROP_NO_ANTENNA) ? T::TunnelEdition : T::Tunnel;
}

TunnelConfigModelC::TunnelConfigModelC()
{
    SetApplicationNumber(APPL_Tunnel);
    SetConfigKey(KEY_Settings);
    SetAppName(GetApplicationNameTok());
}

// There is no north underground, and a round tunnel is drawn round.
void TunnelConfigModelC::SetDefaults()
{
    RoadConfigModelC::SetDefaults();
    static_cast<TunnelSettingsT&>(*this) = {};
    m_eOrientation = VK::OrientateT::Alignment;
    m_eStakeMode = VK::StakeModeT::ChainageOffset;
    m_eExaggeration = VK::VerticalExaggerationT::One;
}

void TunnelConfigModelC::Fields(ABL::FieldsC& field)
{
    constexpr VK::MaxIterationT TEN_ATTEMPTS = 8;
    constexpr ABL::FieldRuleT LIMIT{.min = MIN_LIMIT, .max = MAX_LIMIT};
    RoadConfigModelC::Fields(field);
    unsigned long owner = APPL_Tunnel;
    field(owner);
    if (owner != APPL_Tunnel)
        return;
    field(m_dReserved1);
    field(m_dReserved2);
    field(m_bProfileExtraOffset);
    Choice16(field, m_eOffsetSign, OffsetSignT::Anticlockwise);
    field(m_dProfileTolerance, {.min = 0});
    Choice16(field, m_eScanMode, ScanModeT::Tilted);
    Choice16(field, m_eScanIncrementMethod, ScanIncrementT::Distance);
    field(m_dScanChainLimit, LIMIT);
    field(m_dScanBailoutLimit);
    Choice16(field, m_unScanPositionAttempts, TEN_ATTEMPTS);
    Choice16(field, m_eScanToleranceMode, ScanToleranceModeT::WarnAndReject);
    field(m_dScanTolerance, LIMIT);
    field(m_dScanOutlierLimit, {.min = 0});
    Choice16(field, m_eScanDisplayMode, ScanRangeInputT::Chainage);
    Choice16(field, m_eJumboMode, JumboModeT::AtAngles);
}

void TunnelConfigModelC::AnnounceChanges()
{
    RoadConfigModelC::AnnounceChanges();
    const TunnelSettingsT& now = *this;
    Announce(std::exchange(m_oAnnouncedTunnel, now), now, EV_TunnelSettings);
}

TunnelConfigModelC& GetSettings()
{
    return *VK::ModelManagerC::Get<TunnelConfigModelC>(MODEL_Settings);
}
} // namespace VKT
