#include "Baselink/PositionOutput.h"

#include "Baselink/Files/Archive.h"

namespace CCF {
RetCodeT PositionOutputConfigC::get(const ConfigSetPtrT& poSets)
{
    CPI::ConfigSetArchiveC oArchive(0, ID);
    if (!oArchive.SetConfigSetProxy(poSets))
        return CPI::RC_NOT_AVAILABLE;
    *this = {};
    m_vecItems.resize(1);
    if (oArchive.Load())
        oArchive >> m_vecItems[0].m_bInUse >> m_vecItems[0].m_uiRS232PortNum >> m_lSeconds;
    return RC_OK;
}

RetCodeT PositionOutputConfigC::activate(const ConfigSetPtrT& poSets)
{
    const auto oItem = m_vecItems.empty() ? InterfConfigItemC() : m_vecItems[0];
    CPI::ConfigSetArchiveC oArchive(0, ID, 1);
    oArchive << oItem.m_bInUse << oItem.m_uiRS232PortNum << m_lSeconds;
    return oArchive.SetConfigSetProxy(poSets) && oArchive.Store() ? RC_OK : CPI::RC_FAILED;
}
} // namespace CCF
