#include "Common/MessageLink/ComSync.h"

#include "Baselink/ApplCommunicator.h"
#include "Baselink/Sensor.h"
#include "Toolbox/Log.h"

namespace MLK {
namespace {
using UTL::LL_APPLFILE;
using UTL::LL_DEBUG;

CPI::ApplCommunicatorC& Channel()
{
    return *CPI::Sensor()->GetApplCommunicator();
}
} // namespace

ComSyncC::ComSyncC(std::vector<std::uint16_t> addresses) : m_vecAddresses(std::move(addresses))
{
    m_oMessageObserver.Attach(Channel().GetApplMessageSubject());
}

bool ComSyncC::SendMsg(const ComProtocolC& message, PortT port)
{
    CPI::ApplMessageInfoC info;
    info.SetApplId(GetAddress(message));
    const auto& bytes = message.GetBytes();
    if (Channel().WriteApplMessage(port, info, bytes.data(), static_cast<unsigned short>(bytes.size())) != RC_OK)
        return false;
    UTL_LOG(LL_DEBUG, "Message sent\n");
    return true;
}

std::optional<ComSyncC::ReceivedT> ComSyncC::ReceiveMsg(unsigned short handle) const
{
    CPI::ApplMessageInfoC info;
    char bytes[ComProtocolC::HEADER + ComProtocolC::MAX_DATA];
    unsigned short length = 0;
    PortT port = 0;
    if (Channel().GetApplMessage(handle, info, bytes, sizeof bytes, length, port) != RC_OK ||
        std::ranges::count(m_vecAddresses, info.GetApplId()) == 0)
        return std::nullopt;
    UTL_LOG(LL_DEBUG, "New message peeked\n");
    auto message = ComProtocolC::FromBytes({bytes, length});
    return message ? std::optional(ReceivedT{std::move(*message), port, info.GetPartner()}) : std::nullopt;
}

void ComSyncC::OnMsgEvent(unsigned short handle, unsigned long)
{
    UTL_LOG(LL_DEBUG, "Message event received\n");
    const auto received = ReceiveMsg(handle);
    if (!received)
        return;
    auto& state = m_mapPorts[received->port];
    if (std::exchange(state.partner, received->partner) != received->partner) {
        state.lastReceived.clear();
        state.lastResponse = ComProtocolC();
    }
    ProcessMsg(received->message, received->port);
}

// 17 to 255, then from 16
std::uint8_t ComSyncC::NextSequId(PortT port)
{
    auto& number = m_mapPorts[port].lastSent;
    return number = number == 255 ? 16 : number + 1;
}

bool ComSyncC::SendAsync(ComProtocolC message, PortT port)
{
    message.SetSequId1(NextSequId(port));
    // Also one that cannot leave now: its request has been carried out, and will be repeated.
    if (message.GetSequId2() != 0)
        m_mapPorts[port].lastResponse = message;
    if (SendMsg(message, port))
        return true;
    UTL_LOG(LL_APPLFILE, "SendAsync: Could not send message to COM port: %d\n", port);
    return false;
}

bool ComSyncC::SendResponse(ComProtocolC answer, const ComProtocolC& request, PortT port)
{
    answer.SetSequId2(request.GetSequId1());
    answer.SetCmdOrigin(request.GetCmdOrigin());
    const bool isSent = SendAsync(answer, port);
    if (isSent)
        UTL_LOG(LL_APPLFILE, "Response %s sent\n", answer.GetName());
    return isSent;
}

bool ComSyncC::CheckMsgRepeat(const ComProtocolC& message, PortT port)
{
    auto& state = m_mapPorts[port];
    const auto number = message.GetSequId1();
    const bool isRepeated = std::exchange(state.lastReceived, message.GetBytes()) == message.GetBytes();
    if (number == 0 || message.IsAnswer())
        return false;
    if (!isRepeated) {
        state.lastResponse = ComProtocolC();
        return false;
    }
    UTL_LOG(LL_APPLFILE, "CheckMsgRepeat: Repeat message\n");
    if (state.lastResponse.GetSequId2() == number && !SendMsg(state.lastResponse, port))
        UTL_LOG(LL_APPLFILE, "CheckMsgRepeat: Could not send message to COM port: %d\n", port);
    return true;
}

std::optional<ComProtocolC> ComSyncC::SendSync(ComProtocolC request, PortT port, std::chrono::milliseconds timeOut,
                                               int repeats)
{
    request.SetSequId1(NextSequId(port));
    auto handle = Channel().GetLatestApplMessageHnd();
    for (int attempt = 1; attempt <= 1 + repeats; ++attempt) {
        if (!SendMsg(request, port)) {
            UTL_LOG(LL_APPLFILE, "SendSync: Could not send message to COM port: %d\n", port);
            return std::nullopt;
        }
        UTL_LOG(LL_APPLFILE, "SendSync: Waiting for %d. response....\n", attempt);
        if (auto response = WaitForResponse(request, port, handle, timeOut))
            return response;
    }
    UTL_LOG(LL_APPLFILE, "SendSync: Timeout! Could not send message\n");
    return std::nullopt;
}

// The handle moves on over the messages that have been looked at.
std::optional<ComProtocolC> ComSyncC::WaitForResponse(const ComProtocolC& request, PortT port, unsigned short& handle,
                                                      std::chrono::milliseconds timeOut) const
{
    using ClockT = std::chrono::steady_clock;
    const auto end = ClockT::now() + timeOut;
    for (auto left = timeOut; left.count() > 0;
         left = std::chrono::ceil<std::chrono::milliseconds>(end - ClockT::now())) {
        if (Channel().WaitForNextApplMessage(handle, static_cast<unsigned long>(left.count()), handle) != RC_OK)
            break;
        const auto received = ReceiveMsg(handle);
        if (!received)
            UTL_LOG(LL_APPLFILE, "SendSync: Invalid response received for sync message!\n");
        else if (received->port == port && received->message.IsAnswer() &&
                 received->message.GetSequId2() == request.GetSequId1())
            return received->message;
    }
    return std::nullopt;
}
} // namespace MLK
