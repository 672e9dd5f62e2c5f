#pragma once

#include "Common/MessageLink/ComProtocol.h"
#include "Toolbox/Observer.h"

#include <chrono>
#include <map>

namespace MLK {
using PortT = unsigned short;

// Messages through the instrument's ports, in the screen thread: numbers them for each port, waits for answers, and
// answers a repeated request as before. Another partner at the port begins anew.
class ComSyncC {
public:
    // Hears the messages that are addressed to these applications.
    explicit ComSyncC(std::vector<std::uint16_t> addresses);
    virtual ~ComSyncC() = default;

    // With the port's next number
    bool SendAsync(ComProtocolC, PortT);

    // As the answer to the request, with its origin
    bool SendResponse(ComProtocolC answer, const ComProtocolC& request, PortT);

    // Blocks until the answer has come, sending the request once more after each time-out as often as it may. Other
    // messages are processed afterwards, and so is the answer.
    std::optional<ComProtocolC> SendSync(ComProtocolC request, PortT, std::chrono::milliseconds timeOut, int repeats);

protected:
    // As it is
    bool SendMsg(const ComProtocolC&, PortT);

    // True: it is the last message of the same partner once more. If that has been answered, the answer was sent again.
    bool CheckMsgRepeat(const ComProtocolC&, PortT);

    // Every well-formed message. It runs also while a message box is open, even one that it has opened itself.
    virtual void ProcessMsg(const ComProtocolC&, PortT) = 0;

    // To whom it goes; the first address unless overridden
    virtual std::uint16_t GetAddress(const ComProtocolC&) const { return m_vecAddresses.front(); }

private:
    struct PortStateT {
        unsigned partner = 0;
        std::uint8_t lastSent = 16;
        std::string lastReceived;
        ComProtocolC lastResponse;
    };

    struct ReceivedT {
        ComProtocolC message;
        PortT port;
        unsigned partner;
    };

    std::uint8_t NextSequId(PortT);
    std::optional<ReceivedT> ReceiveMsg(unsigned short handle) const;
    std::optional<ComProtocolC> WaitForResponse(const ComProtocolC& request, PortT, unsigned short& handle,
                                                std::chrono::milliseconds timeOut) const;
    void OnMsgEvent(unsigned short handle, unsigned long);

    const std::vector<std::uint16_t> m_vecAddresses;
    std::map<PortT, PortStateT> m_mapPorts;
    OBS::ObserverC m_oMessageObserver{&ComSyncC::OnMsgEvent, this};
};
} // namespace MLK
