#pragma once

#include "Baselink/Interface.h"
#include "Baselink/ReturnCode.h"
#include "NimboCore/Ports/Lb2Frame.h"
#include "NimboCore/Remote/QuorixController.h"

#include <cstdint>

namespace NCF {
class NimboConfiguratorC;
}

// The interfaces that the instrument puts on its ports.
namespace NDV {
using CDV::REMOTE_INSTRUMENT_INTERF;

// The interface controller; passes each frame on to CPI::ApplCommunicatorC::onReceived.
class ApplMessageReceiverI {
public:
    virtual ~ApplMessageReceiverI() = default;
    virtual void onApplMessage(std::uint8_t uiPort, const std::uint8_t* pData, std::uint16_t unLength) = 0;

    // On the link of the remote-control unit: any bytes have come; it has told its version.
    virtual void onLinkData(std::uint8_t uiPort) = 0;
    virtual void onVersionRecord(std::uint8_t uiPort, const LB2::VersionRecordT&) = 0;
};

// Hears the receiver of data records where no remote commands run: a line that is no request acknowledges a record.
class AcknowledgeReaderC : public CDV::ReaderI {
public:
    explicit AcknowledgeReaderC(std::uint8_t uiPort) : m_uiPort(uiPort) {}
    void onReceived(const unsigned char*, unsigned short unLength) override;

private:
    const std::uint8_t m_uiPort;
    std::optional<unsigned char> m_oucFirst; // of the line that is arriving
};

class PortInterfaceC : public CDV::InterfaceBaseC {
public:
    PortInterfaceC(NCF::NimboConfiguratorC* poConfigurator, ApplMessageReceiverI* poReceiver, std::uint8_t uiPort)
        : m_poConfigurator(poConfigurator), m_poReceiver(poReceiver), m_uiPort(uiPort)
    {}

protected:
    NCF::NimboConfiguratorC* const m_poConfigurator;
    ApplMessageReceiverI* const m_poReceiver;
    const std::uint8_t m_uiPort;
};

// Data records, which are written with the interface controller's writeToPort.
class QZFOutputInterfaceC : public PortInterfaceC {
public:
    using PortInterfaceC::PortInterfaceC;
    CDV::InterfaceKindT getKind() const override { return CDV::QZF_OUTPUT_INTERF; }
    CDV::ReaderI* getReader() override { return &m_oReader; }

private:
    AcknowledgeReaderC m_oReader{m_uiPort};
};

// Remote commands.
class QuorixInterfaceC : public PortInterfaceC {
public:
    using PortInterfaceC::PortInterfaceC;
    ~QuorixInterfaceC() override { close(); }
    CDV::InterfaceKindT getKind() const override { return CDV::QUORIX_INTERF; }
    void setQuorixController(::COM::QuorixControllerC* poController) { m_poController = poController; }

    // Missing argument RC_FAILED; no controller or configurator RC_NOT_OPEN
    RetCodeT open(CDV::WriterI*, ::COM::ConnectReaderT);

    // Not opened: RC_NOT_OPEN
    RetCodeT close();

private:
    ::COM::QuorixControllerC* m_poController = nullptr;
    bool m_bOpen = false;
};

// The link of the remote-control unit; attached at first.
class TlkInterfaceC : public PortInterfaceC, private CDV::ReaderI {
public:
    using PortInterfaceC::PortInterfaceC;
    CDV::InterfaceKindT getKind() const override { return CDV::TLK_INTERF; }
    void connectWriter(CDV::WriterI* poLine) override { m_poLine = poLine; }
    CDV::ReaderI* getReader() override { return this; }

    // Command channel inside the link; null while the link is not attached
    CDV::WriterI* getQuorixWriter();
    ::COM::ConnectReaderT getQuorixReader();

    // A link that is not attached hears nothing, and its writers answer RC_NOT_OPEN
    void attachToPort(bool bAttach) { m_bAttached = bAttach; }
    bool isAttached() const { return m_bAttached; }

    // The answer goes to the receiver
    RetCodeT queryVersion() { return Send({LB2::VERSION, {}}); }

    // Closing message: type 241, 50 zero bytes, then 10 ms pause
    void sendLB2Msg241();

    // Application messages for the remote-control unit, each at most LB2::MAX_PAYLOAD bytes
    CDV::WriterI* getWriter() { return &m_oMessageWriter; }

private:
    class ChannelWriterC : public CDV::WriterI {
    public:
        ChannelWriterC(TlkInterfaceC& oLink, LB2::TypeT eType) : m_oLink(oLink), m_eType(eType) {}
        RetCodeT write(const unsigned char*, unsigned short unLength) override;

    private:
        TlkInterfaceC& m_oLink;
        const LB2::TypeT m_eType;
    };

    RetCodeT Send(const LB2::FrameT&);
    void onReceived(const unsigned char*, unsigned short unLength) override;

    std::atomic<CDV::WriterI*> m_poLine = nullptr;
    std::atomic<bool> m_bAttached = true;
    ChannelWriterC m_oCommandWriter{*this, LB2::COMMANDS}, m_oMessageWriter{*this, LB2::APPLICATION};
    LB2::DecoderC m_oDecoder;
    unsigned long m_ulLastHeard = 0;
    AcknowledgeReaderC m_oAcknowledgeReader{m_uiPort};
    BSS::TSK::MutexC m_oReaderMutex; // held while the command reader runs
    CDV::ReaderI* m_poCommandReader = nullptr;
};

// Occupies the port; no remote instrument exists here.
class RemoteInstrumentInterfaceC : public PortInterfaceC {
public:
    using PortInterfaceC::PortInterfaceC;
    CDV::InterfaceKindT getKind() const override { return REMOTE_INSTRUMENT_INTERF; }
};
} // namespace NDV
