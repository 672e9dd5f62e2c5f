#include "NimboCore/Settings/SyncManager.h"

namespace NCF::SNC {

void SyncManagerProxyC::setTarget(std::unique_ptr<SyncManagerI> poTarget)
{
    const std::lock_guard oGuard(m_oMutex);
    m_poTarget = std::move(poTarget);
}

std::shared_ptr<SyncManagerI> SyncManagerProxyC::GetTarget() const
{
    const std::lock_guard oGuard(m_oMutex);
    return m_poTarget;
}

void SyncManagerProxyC::oneShotSetInstrumentSetupConfig(bool bPassOn)
{
    if (const std::shared_ptr<SyncManagerI> poTarget = GetTarget())
        poTarget->oneShotSetInstrumentSetupConfig(bPassOn);
}

} // namespace NCF::SNC
