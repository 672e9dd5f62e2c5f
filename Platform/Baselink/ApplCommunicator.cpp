#include "Baselink/ApplCommunicator.h"

#include "Baselink/Configurator.h"
#include "Baselink/Files/File.h"
#include "Baselink/Interface.h"
#include "Toolbox/Log.h"

#include <cstring>

namespace CPI {
namespace {
constexpr std::size_t HEADER = 6, CHECK = 2;
constexpr std::size_t KEPT = 8192;

// CRC-16, polynomial 0x8005 reflected, start 0.
unsigned short GetCrc(const unsigned char* p, std::size_t unLength)
{
    unsigned unCrc = 0;
    for (; unLength > 0; --unLength) {
        unCrc ^= *p++;
        for (int i = 0; i < 8; ++i)
            unCrc = (unCrc >> 1) ^ (unCrc & 1 ? 0xA001 : 0);
    }
    return static_cast<unsigned short>(unCrc);
}

unsigned short GetNext(unsigned short unHandle)
{
    return unHandle == 0xFFFF ? 1 : static_cast<unsigned short>(unHandle + 1);
}
} // namespace

RetCodeT ApplCommunicatorC::WriteApplMessage(unsigned short unPort, const ApplMessageInfoC& oInfo, const void* pMessage,
                                             unsigned short unLength, unsigned char)
{
    if (unPort > 0xFF || unLength > 0xFFFF - HEADER - CHECK || (!pMessage && unLength > 0))
        return RC_INVALID_VALUE;
    std::string strFrame(HEADER + unLength + CHECK, '\0');
    auto* const pFrame = reinterpret_cast<unsigned char*>(strFrame.data());
    unsigned char* p = pFrame;
    BSS::BIO::outUint8_t(p, 'A');
    BSS::BIO::outUint8_t(p, 'M');
    BSS::BIO::outUint16_t(p, oInfo.GetApplId());
    BSS::BIO::outUint16_t(p, unLength);
    if (unLength > 0)
        std::memcpy(p, pMessage, unLength);
    p += unLength;
    BSS::BIO::outUint16_t(p, GetCrc(pFrame, HEADER + unLength));

    CCF::CommonConfiguratorC* poConfigurator = CCF::CommonConfiguratorC::c_poInstance;
    auto* poController = poConfigurator ? poConfigurator->getCommonInterfaceController() : nullptr;
    return poController ? poController->writeApplFrame(static_cast<unsigned char>(unPort), pFrame,
                                                       static_cast<unsigned short>(strFrame.size()))
                        : RC_NOT_AVAILABLE;
}

bool ApplCommunicatorC::onReceived(unsigned short unPort, const unsigned char* pFrame, std::size_t unLength)
{
    if (unLength < HEADER + CHECK || pFrame[0] != 'A' || pFrame[1] != 'M')
        return false;
    const unsigned char* p = pFrame + 2;
    const unsigned short unApplId = BSS::BIO::inUint16_t(p), unBytes = BSS::BIO::inUint16_t(p);
    const unsigned char* pCheck = pFrame + HEADER + unBytes;
    if (unLength != HEADER + unBytes + CHECK || BSS::BIO::inUint16_t(pCheck) != GetCrc(pFrame, HEADER + unBytes)) {
        UTL_LOG(UTL::LL_DEBUG, "A damaged message on port %d is dropped\n", unPort);
        return false;
    }
    unsigned short unHandle;
    {
        const std::lock_guard oGuard(m_oMutex);
        unHandle = m_unLatest = GetNext(m_unLatest);
        m_vecMessages.push_back({unHandle, unApplId, unPort, m_mapPartners[unPort], std::string(p, p + unBytes)});
        if (m_vecMessages.size() > KEPT)
            m_vecMessages.pop_front();
        m_oReceived.notify_all();
    }
    m_oSubject.Notify(unHandle, unPort);
    return true;
}

void ApplCommunicatorC::onNewPartner(unsigned short unPort)
{
    const std::lock_guard oGuard(m_oMutex);
    ++m_mapPartners[unPort];
}

RetCodeT ApplCommunicatorC::GetApplMessage(unsigned short unHandle, ApplMessageInfoC& oInfo, void* pBuffer,
                                           std::size_t unRoom, unsigned short& unLength, unsigned short& unPort)
{
    const std::lock_guard oGuard(m_oMutex);
    const MessageT* const poMessage = Find(unHandle);
    if (!poMessage)
        return RC_NOT_AVAILABLE;
    if (poMessage->strBytes.size() > unRoom)
        return RC_OVERFLOW;
    poMessage->strBytes.copy(static_cast<char*>(pBuffer), unRoom);
    unLength = static_cast<unsigned short>(poMessage->strBytes.size());
    unPort = poMessage->unPort;
    oInfo.SetApplId(poMessage->unApplId);
    oInfo.SetPartner(poMessage->uiPartner);
    return RC_OK;
}

unsigned short ApplCommunicatorC::GetLatestApplMessageHnd() const
{
    const std::lock_guard oGuard(m_oMutex);
    return m_unLatest;
}

const ApplCommunicatorC::MessageT* ApplCommunicatorC::Find(unsigned short unHandle) const
{
    constexpr std::size_t HANDLES = 0xFFFF;
    const std::size_t unAge = (m_unLatest + HANDLES - unHandle) % HANDLES;
    return unHandle != 0 && unAge < m_vecMessages.size() ? &m_vecMessages.rbegin()[unAge] : nullptr;
}

// The oldest one when the given message is no longer kept.
const ApplCommunicatorC::MessageT* ApplCommunicatorC::FindAfter(unsigned short unHandle) const
{
    if (m_vecMessages.empty() || unHandle == m_unLatest)
        return nullptr;
    const MessageT* const poNext = Find(GetNext(unHandle));
    return poNext ? poNext : &m_vecMessages.front();
}

RetCodeT ApplCommunicatorC::WaitForNextApplMessage(unsigned short unHandle, unsigned long ulTimeOutMs,
                                                   unsigned short& unNextHandle)
{
    std::unique_lock oLock(m_oMutex);
    if (!m_oReceived.wait_for(oLock, std::chrono::milliseconds(ulTimeOutMs),
                              [&] { return FindAfter(unHandle) != nullptr; }))
        return RC_TIME_OUT;
    unNextHandle = FindAfter(unHandle)->unHandle;
    return RC_OK;
}
} // namespace CPI
