#pragma once

#include "Baselink/Interface.h"
#include "Baselink/ReturnCode.h"
#include "NimboCore/Com/QuorixController.h"

#include <cstdint>

namespace NCF {
class NimboConfiguratorC;
}
namespace NDV {
class ApplMessageReceiverI;
class PortInterfaceC;
class QZFOutputInterfaceC;
class QuorixInterfaceC;
class RemoteInstrumentInterfaceC;
class TlkInterfaceC;
} // namespace NDV

namespace NDV {
// Kinds: CDV::InterfaceKindT
using CDV::REMOTE_INSTRUMENT_INTERF;

// The interface controller; passes each frame on to CPI::ApplCommunicatorC::onReceived
class ApplMessageReceiverI {
public:
    virtual ~ApplMessageReceiverI() = default;
    virtual void onApplMessage(std::uint8_t uiPort, const std::uint8_t* pData, std::uint16_t unLength) = 0;
};

// Base of the four
class PortInterfaceC : public CDV::InterfaceBaseC {
public:
    PortInterfaceC(NCF::NimboConfiguratorC*, ApplMessageReceiverI*, std::uint8_t uiPort);
};

// Kind 7: writer for data records; nothing is read but acknowledgements
class QZFOutputInterfaceC : public PortInterfaceC {
public:
    using PortInterfaceC::PortInterfaceC;
    CDV::InterfaceKindT getKind() const override;
};

// Kind 8
class QuorixInterfaceC : public PortInterfaceC {
public:
    using PortInterfaceC::PortInterfaceC;
    CDV::InterfaceKindT getKind() const override;
    void setQuorixController(::COM::QuorixControllerC*);

    // Missing argument RC_FAILED; no controller or configurator RC_NOT_OPEN
    RetCodeT open(CDV::WriterI*, ::COM::ConnectReaderT);

    // Not opened: RC_NOT_OPEN
    RetCodeT close();
};

// Kind 9: link of the remote-control unit
class TlkInterfaceC : public PortInterfaceC {
public:
    using PortInterfaceC::PortInterfaceC;
    CDV::InterfaceKindT getKind() const override;

    // Command channel inside the link; null while the link is not attached
    CDV::WriterI* getQuorixWriter();
    ::COM::ConnectReaderT getQuorixReader();

    // Registers or removes the link's decoder on its port
    void attachToPort(bool bAttach);

    // Closing message: type 241, 50 zero bytes, then 10 ms pause
    void sendLB2Msg241();

    // Data for the remote-control unit
    CDV::WriterI* getWriter();
};

// Kind 10: occupies the port; no remote instrument exists here
class RemoteInstrumentInterfaceC : public PortInterfaceC {
public:
    using PortInterfaceC::PortInterfaceC;
    CDV::InterfaceKindT getKind() const override;
};
} // namespace NDV
