#include "NimboCore/System/ServiceController.h"

namespace CSV {

void ServiceControllerC::update(const NCF::NimboVersionC& oVersion)
{
    const std::lock_guard oGuard(m_oMutex);
    m_oVersion = oVersion;
}

NCF::NimboVersionC ServiceControllerC::getVersion() const
{
    const std::lock_guard oGuard(m_oMutex);
    return m_oVersion;
}

} // namespace CSV
