#include "Sensorik/Caldora/MeasCache.h"

namespace TMC {

namespace {
constexpr std::size_t ENTRIES = 8;
constexpr std::chrono::minutes LIFETIME(1); // the board's handles come round again
} // namespace

RetCodeT MeasCacheC::get(bool bRunning, std::uint16_t unHandle, DataT& oData,
                         const std::function<RetCodeT(DataT&)>& fnFetch)
{
    const auto oNow = std::chrono::steady_clock::now();
    std::unique_lock oLock(m_oMutex);
    for (const EntryT& o : m_oEntries) {
        if (o.bRunning == bRunning && o.unHandle == unHandle && oNow - o.oRead < LIFETIME) {
            oData = o.oData;
            return RC_OK;
        }
    }
    const unsigned uiClearings = m_uiClearings;
    oLock.unlock();
    const RetCodeT lCode = fnFetch(oData);
    oLock.lock();
    if (lCode == RC_OK && unHandle != SEN::NEWEST && uiClearings == m_uiClearings)
        m_oEntries.push_back({bRunning, unHandle, oNow, oData});
    if (m_oEntries.size() > ENTRIES)
        m_oEntries.pop_front();
    return lCode;
}

void MeasCacheC::clear()
{
    const std::lock_guard oGuard(m_oMutex);
    m_oEntries.clear();
    ++m_uiClearings;
}

} // namespace TMC
