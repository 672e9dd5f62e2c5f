#pragma once

#include "Applications/WMX/Brinmor/ComDevice.h"
#include "Common/MessageLink/LinkApplication.h"

namespace SDI {
class PositionC;
}
namespace WPI {
class MeasDataC;
}

namespace BMR {
class ComInterpretC;

enum class RoverLinkT { None = 0, Rover = 1, Participant = 2 };

// The station's line to the rover and to a further participant: hears their messages, passes on what is for the other,
// and sends the events. These go to the rover, or to the participant while there is no rover. Each of them is known
// from its first message on.
class ComInterfaceC : private MLK::ComSyncC {
public:
    explicit ComInterfaceC(ComInterpretC&);

    RoverLinkT GetRoverLink() const;

    // False: nobody is there, or the line takes nothing
    bool SendEvent(const ComProtocolC&);
    bool SendTrackingData(const WPI::MeasDataC&, const SDI::PositionC&, bool isPredicted);
    bool SendSensorError(U16 source, U16 error, U32 datum);
    bool SendInstrumentMessage(const MLK::ShownMessageT&);

    // Its answer goes to the interpreter.
    bool SendGetResectionTargetPointAccuracy();

    // Where the rover is now; waits up to two seconds. None: no answer, or it has no valid position
    std::optional<SDI::PositionC> SendGpsPositionRequest();

private:
    void ProcessMsg(const ComProtocolC&, MLK::PortT) override;
    std::uint16_t GetAddress(const ComProtocolC&) const override;
    bool ForwardMessage(const ComProtocolC&);
    void InterpretCommand(const ComProtocolC&, MLK::PortT);
    bool SendToPartner(const ComProtocolC& event);

    ComInterpretC& m_oInterpreter;
    ComDeviceC m_oDevices;
};
} // namespace BMR
