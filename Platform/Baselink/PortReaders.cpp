#include "Baselink/PortReaders.h"

#include <utility>

namespace CDV {
std::string ScanControllerC::take()
{
    const std::lock_guard oGuard(m_oMutex);
    return std::exchange(m_strHeard, {});
}

void ScanControllerC::onReceived(const unsigned char* pBytes, unsigned short unLength)
{
    const std::lock_guard oGuard(m_oMutex);
    m_strHeard.append(pBytes, pBytes + unLength);
    if (m_strHeard.size() > CAPACITY)
        m_strHeard.erase(0, m_strHeard.size() - CAPACITY);
}

FileLoggerC::FileLoggerC(const std::filesystem::path& oPath) : m_oFile(oPath, std::ios::binary | std::ios::app) {}

bool FileLoggerC::isGood()
{
    const std::lock_guard oGuard(m_oMutex);
    return m_oFile.good();
}

void FileLoggerC::onReceived(const unsigned char* pBytes, unsigned short unLength)
{
    const std::lock_guard oGuard(m_oMutex);
    m_oFile.write(reinterpret_cast<const char*>(pBytes), unLength).flush();
}

ReplayDispatcherC::ReplayDispatcherC(const std::filesystem::path& oPath) : m_oFile(oPath, std::ios::binary) {}

void ReplayDispatcherC::setReceiver(ReaderI* poReceiver)
{
    const std::lock_guard oGuard(m_oMutex);
    m_poReceiver = poReceiver;
}

unsigned short ReplayDispatcherC::dispatch(unsigned short unMaxLength)
{
    const std::lock_guard oGuard(m_oMutex);
    if (!m_poReceiver)
        return 0;
    std::string strBytes(unMaxLength, '\0');
    const auto unRead = static_cast<unsigned short>(m_oFile.read(strBytes.data(), unMaxLength).gcount());
    if (unRead > 0)
        m_poReceiver->onReceived(reinterpret_cast<const unsigned char*>(strBytes.data()), unRead);
    return unRead;
}

void CorrectionInputC::setReplay(std::shared_ptr<ReplayDispatcherC> poReplay)
{
    if (m_poReplay)
        m_poReplay->setReceiver(nullptr);
    m_poReplay = std::move(poReplay);
    if (m_poReplay)
        m_poReplay->setReceiver(this);
}

void CorrectionInputC::onReceived(const unsigned char* pBytes, unsigned short unLength)
{
    if (m_poLogger)
        m_poLogger->onReceived(pBytes, unLength);
    m_oConsumer.onReceived(pBytes, unLength);
}
} // namespace CDV
