#pragma once

#include "Applications/WMX/Brinmor/LinkMessages.h"
#include "Common/MessageLink/ComSync.h"

namespace BMR {
// Who speaks at which port, and who gets what is not for this station
class ComDeviceC {
public:
    enum DeviceT { Participant = 0, Rover = 1 };

    // Each message tells of its sender. Other stations are heard, but nothing is passed on to them.
    void RegisterDevice(const ComProtocolC&, MLK::PortT);

    // None: it has not spoken yet
    std::optional<MLK::PortT> GetPort(DeviceT) const;

    // Where the message is to be sent on to. None: it is for this station, or nobody is there
    std::optional<MLK::PortT> GetForwardPort(const ComProtocolC&) const;

    // An event of another station; the participant gets a copy.
    static bool IsForwardedEvent(const ComProtocolC&);

private:
    std::optional<MLK::PortT> m_aoPorts[2];
};
} // namespace BMR
