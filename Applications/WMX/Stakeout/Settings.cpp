#include "Applications/WMX/Stakeout/Settings.h"

namespace STO {
bool SettingsT::IsPolar() const
{
    return m_eStakeMode == StakeModeT::Polar &&
           (m_eOrientation == OrientationT::FromStation || m_eOrientation == OrientationT::ToStation);
}

bool SettingsT::HasArrows() const
{
    return m_eVisualGuides == VisualGuidesT::Arrows || m_eVisualGuides == VisualGuidesT::ArrowsAndGraphics;
}

bool SettingsT::HasGraphics() const
{
    return m_eVisualGuides == VisualGuidesT::Graphics || m_eVisualGuides == VisualGuidesT::ArrowsAndGraphics;
}

StringC SettingsT::MakeStoreId(const StringC& id) const
{
    constexpr std::size_t MAX_ID = 16;
    if (m_eStorePtIdMethod == StorePtIdT::Same || id.empty())
        return id;
    const StringC affix = m_strIndivPrefix.substr(0, MAX_ID);
    const StringC kept = id.substr(id.size() - std::min(id.size(), MAX_ID - affix.size()));
    return m_eStorePtIdMethod == StorePtIdT::Prefix ? affix + kept : kept + affix;
}
} // namespace STO
