#include "NimboCore/Ports/Interfaces.h"

#include "Baselink/Time.h"

#include <thread>
#include <utility>

namespace NDV {

void AcknowledgeReaderC::onReceived(const unsigned char* pBytes, unsigned short unLength)
{
    for (const unsigned char uc : std::span(pBytes, unLength)) {
        if (uc != '\n') {
            if (!m_oucFirst && uc != '\r')
                m_oucFirst = uc;
            continue;
        }
        const std::optional<unsigned char> oucFirst = std::exchange(m_oucFirst, std::nullopt);
        CMN::QuorixControllerI* poController = CMN::CommonSystemAccessorC::getQuorixController();
        constexpr unsigned char NAK = 0x15; // refuses the record
        if (oucFirst && oucFirst != NAK && (*oucFirst < '0' || *oucFirst > '9') && poController)
            poController->getAcknowledgeSubject()->Notify(0, m_uiPort);
    }
}

// --- Remote commands

RetCodeT QuorixInterfaceC::open(CDV::WriterI* poWriter, ::COM::ConnectReaderT fnConnect)
{
    if (!poWriter || !fnConnect)
        return CPI::RC_FAILED;
    if (!m_poController || !m_poConfigurator)
        return CPI::RC_NOT_OPEN;
    const RetCodeT lCode = m_poController->open(m_uiPort, poWriter, std::move(fnConnect));
    m_bOpen = m_bOpen || lCode == RC_OK;
    return lCode;
}

RetCodeT QuorixInterfaceC::close()
{
    return std::exchange(m_bOpen, false) ? m_poController->close(m_uiPort) : CPI::RC_NOT_OPEN;
}

// --- Link of the remote-control unit

CDV::WriterI* TlkInterfaceC::getQuorixWriter()
{
    return m_bAttached ? &m_oCommandWriter : nullptr;
}

::COM::ConnectReaderT TlkInterfaceC::getQuorixReader()
{
    if (!m_bAttached)
        return nullptr;
    return [this](CDV::ReaderI* poReader) {
        const BSS::TSK::GuardC oGuard(m_oReaderMutex);
        m_poCommandReader = poReader;
    };
}

void TlkInterfaceC::sendLB2Msg241()
{
    if (Send({LB2::CLOSING, std::string(50, '\0')}) == RC_OK)
        std::this_thread::sleep_for(std::chrono::milliseconds(10)); // until it has left the line
}

RetCodeT TlkInterfaceC::Send(const LB2::FrameT& oFrame)
{
    CDV::WriterI* poLine = m_poLine;
    if (!poLine || !m_bAttached)
        return CPI::RC_NOT_OPEN;
    const std::string strBytes = LB2::Encode(oFrame);
    return poLine->write(reinterpret_cast<const unsigned char*>(strBytes.data()),
                         static_cast<unsigned short>(strBytes.size()));
}

// Commands are a stream and may take several frames, a message may not.
RetCodeT TlkInterfaceC::ChannelWriterC::write(const unsigned char* pBytes, unsigned short unLength)
{
    if (m_eType == LB2::APPLICATION && unLength > LB2::MAX_PAYLOAD)
        return CPI::RC_OVERFLOW;
    RetCodeT lCode = RC_OK;
    for (std::size_t un = 0; un < unLength && lCode == RC_OK; un += LB2::MAX_PAYLOAD)
        lCode = m_oLink.Send({m_eType, {pBytes + un, pBytes + std::min<std::size_t>(un + LB2::MAX_PAYLOAD, unLength)}});
    return lCode;
}

void TlkInterfaceC::onReceived(const unsigned char* pBytes, unsigned short unLength)
{
    if (!m_bAttached)
        return;
    // A frame comes in one go. The rest of one from a partner that has gone must not swallow those of the next.
    constexpr unsigned long MAX_PAUSE = 1000; // ms
    const unsigned long ulNow = BSS::TIM::SysTimeC::getSysTime();
    if (ulNow - std::exchange(m_ulLastHeard, ulNow) > MAX_PAUSE)
        m_oDecoder = {};
    m_oDecoder.Append({reinterpret_cast<const char*>(pBytes), unLength});
    while (const std::optional<LB2::FrameT> ooFrame = m_oDecoder.Next()) {
        const auto* pPayload = reinterpret_cast<const unsigned char*>(ooFrame->strPayload.data());
        const auto unPayload = static_cast<unsigned short>(ooFrame->strPayload.size());
        const BSS::TSK::GuardC oGuard(m_oReaderMutex);
        if (ooFrame->unType == LB2::COMMANDS)
            (m_poCommandReader ? m_poCommandReader : &m_oAcknowledgeReader)->onReceived(pPayload, unPayload);
        else if (ooFrame->unType == LB2::APPLICATION && m_poReceiver)
            m_poReceiver->onApplMessage(m_uiPort, pPayload, unPayload);
        else if (LB2::VersionRecordT aRecord;
                 ooFrame->unType == LB2::VERSION && unPayload == aRecord.size() && m_poReceiver) {
            std::copy_n(pPayload, unPayload, aRecord.begin());
            m_poReceiver->onVersionRecord(m_uiPort, aRecord);
        }
    }
    if (m_poReceiver)
        m_poReceiver->onLinkData(m_uiPort);
}

} // namespace NDV
