#include "Applications/WMX/Stakeout/Settings.h"

#include "Appframe/Measuring/FreeId.h"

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
    if (m_eStorePtIdMethod == StorePtIdT::Same || id.empty())
        return id;
    return ABL::AddAffix(id, m_strIndivPrefix, m_eStorePtIdMethod == StorePtIdT::Prefix);
}
} // namespace STO
