#include "Sensorik/Caldora/Jobs.h"

#include <utility>

namespace CMH {
using std::chrono::steady_clock;

void ResultObserverC::clear()
{
    const std::lock_guard oGuard(m_oMutex);
    m_olCode.reset();
    m_oGiveUp = TimeT::max();
}

RetCodeT ResultObserverC::wait(std::optional<MillisecondsT> oLimit)
{
    const TimeT oEnd = oLimit ? steady_clock::now() + *oLimit : TimeT::max();
    std::unique_lock oLock(m_oMutex);
    while (!m_olCode) {
        if (steady_clock::now() >= m_oGiveUp)
            return CPI::RC_STOPPED;
        if (steady_clock::now() >= oEnd)
            return CPI::RC_TIME_OUT;
        m_oChanged.wait_until(oLock, std::min(oEnd, m_oGiveUp));
    }
    m_oGiveUp = TimeT::max();
    return *std::exchange(m_olCode, std::nullopt);
}

void ResultObserverC::tell(RetCodeT lCode)
{
    const std::lock_guard oGuard(m_oMutex);
    m_olCode = lCode;
    m_oChanged.notify_all();
}

void ResultObserverC::giveUpAfter(MillisecondsT oTime)
{
    const std::lock_guard oGuard(m_oMutex);
    m_oGiveUp = std::min(m_oGiveUp, steady_clock::now() + oTime);
    m_oChanged.notify_all();
}

} // namespace CMH
