#include "Applications/WMX/Brinmor/Envelope.h"

namespace BMR {
namespace {
constexpr char COMMAND_Message = '\xCC', COMMAND_Ping = '\x82';

std::string Word(std::size_t number)
{
    return {static_cast<char>(number), static_cast<char>(number >> 8)};
}

std::string Finish(char command, const std::string& content)
{
    constexpr std::size_t HEAD = 5;
    const auto envelope = "\x9C\xAE" + Word(HEAD + content.size()) + command + content;
    return envelope + Word(ComProtocolC::CalculateChecksum(envelope));
}
} // namespace

std::uint16_t GetEnvelopeAddress(const ComProtocolC& message)
{
    switch (message.GetMsgId() >> 12) {
    case 1:
        return ROVER_APPLICATION;
    case 2:
        return APPLICATION;
    default:
        return 0;
    }
}

std::string GetLB2MessageBlock(const ComProtocolC& message)
{
    return Finish(COMMAND_Message, '\3' + Word(GetEnvelopeAddress(message)) + message.GetBytes());
}

std::string CreateLB2Ping()
{
    return Finish(COMMAND_Ping, {"\0\0\xC8\xB2\0\x8D\0", 7});
}

std::optional<ComProtocolC> CreateFromLB2(std::string_view envelope)
{
    return ComProtocolC::CreateFromLB2(envelope, {ROVER_APPLICATION, APPLICATION});
}
} // namespace BMR
