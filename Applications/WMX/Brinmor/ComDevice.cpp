#include "Applications/WMX/Brinmor/ComDevice.h"

namespace BMR {
namespace {
using MLK::KindT;

// The first digit of a message id
enum FamilyT { FAMILY_Rover = 1, FAMILY_Station = 2, FAMILY_Participant = 4 };

int GetFamily(const ComProtocolC& message)
{
    return message.GetMsgId() >> 12;
}

std::optional<ComDeviceC::DeviceT> OfFamily(const ComProtocolC& message)
{
    switch (GetFamily(message)) {
    case FAMILY_Rover:
        return ComDeviceC::Rover;
    case FAMILY_Participant:
        return ComDeviceC::Participant;
    default:
        return std::nullopt;
    }
}

std::optional<ComDeviceC::DeviceT> OfOrigin(const ComProtocolC& message)
{
    switch (static_cast<CommandOriginT>(message.GetCmdOrigin())) {
    case CommandOriginT::Rover:
        return ComDeviceC::Rover;
    case CommandOriginT::Participant:
        return ComDeviceC::Participant;
    default:
        return std::nullopt;
    }
}
} // namespace

// A command comes from its origin, everything else from the one whose family it is of.
void ComDeviceC::RegisterDevice(const ComProtocolC& message, MLK::PortT port)
{
    if (const auto sender = message.GetKind() == KindT::Command ? OfOrigin(message) : OfFamily(message))
        m_aoPorts[*sender] = port;
}

std::optional<MLK::PortT> ComDeviceC::GetPort(DeviceT device) const
{
    return m_aoPorts[device];
}

std::optional<MLK::PortT> ComDeviceC::GetForwardPort(const ComProtocolC& message) const
{
    const auto receiver = message.GetKind() == KindT::Command ? OfFamily(message) : OfOrigin(message);
    return receiver ? GetPort(*receiver) : std::nullopt;
}

// All but the positions
bool ComDeviceC::IsForwardedEvent(const ComProtocolC& message)
{
    const auto id = message.GetMsgId();
    const auto isBetween = [id](U16 first, U16 last) { return id >= first && id <= last; };
    return message.GetCmdOrigin() == 0 &&
           (isBetween(0x2401, 0x2403) || isBetween(0x2411, 0x2414) || id == MID_WMX_V_ResectionResult.id ||
            isBetween(0x2461, 0x2468) || isBetween(0x2471, 0x2472));
}
} // namespace BMR
