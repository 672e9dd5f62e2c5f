#include "Applications/WMX/Brinmor/ComInterface.h"

#include "Applications/WMX/Brinmor/ComInterpret.h"
#include "Applications/WMX/Brinmor/Envelope.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Obsrecords/Position.h"
#include "Toolbox/Log.h"

namespace BMR {
namespace {
using MLK::KindT;
using MLK::PortT;
using UTL::LL_APPLFILE;

// The cable and the side cover's
constexpr PortT FIRST_PORT = 1, LAST_PORT = 4;

ComProtocolC AsCommandOfStation(ComProtocolC command)
{
    command.SetCmdOrigin(static_cast<U8>(CommandOriginT::Station));
    UTL_LOG(LL_APPLFILE, "Send cmd %s\n", command.GetName());
    return command;
}
} // namespace

ComInterfaceC::ComInterfaceC(ComInterpretC& interpreter)
    : ComSyncC({APPLICATION, ROVER_APPLICATION, 0}), m_oInterpreter(interpreter)
{}

std::uint16_t ComInterfaceC::GetAddress(const ComProtocolC& message) const
{
    return GetEnvelopeAddress(message);
}

// --- What arrives

void ComInterfaceC::ProcessMsg(const ComProtocolC& message, PortT port)
{
    UTL_LOG(UTL::LL_DEBUG, "Processing new message...\n");
    if (port < FIRST_PORT || port > LAST_PORT)
        return;
    m_oDevices.RegisterDevice(message, port);
    const bool isAckWithoutRequest = message.GetKind() == KindT::Acknowledgement && message.GetSequId2() == 0;
    if (ForwardMessage(message) || isAckWithoutRequest)
        return;
    if (CheckMsgRepeat(message, port))
        UTL_LOG(LL_APPLFILE, "Multiple received message discarded (ok, may happen)\n");
    else if (message.GetKind() == KindT::Command)
        InterpretCommand(message, port);
    else
        m_oInterpreter.InterpretNews(message);
}

// True: it is not for this station
bool ComInterfaceC::ForwardMessage(const ComProtocolC& message)
{
    const auto participant = m_oDevices.GetPort(ComDeviceC::Participant);
    if (participant && ComDeviceC::IsForwardedEvent(message))
        SendMsg(message, *participant);
    const auto port = m_oDevices.GetForwardPort(message);
    return port && SendMsg(message, *port);
}

void ComInterfaceC::InterpretCommand(const ComProtocolC& command, PortT port)
{
    const auto reply = m_oInterpreter.InterpretCommand(command);
    if (reply.answer)
        SendResponse(*reply.answer, command, port);
    if (reply.then)
        reply.then();
}

// --- Events

RoverLinkT ComInterfaceC::GetRoverLink() const
{
    if (m_oDevices.GetPort(ComDeviceC::Rover))
        return RoverLinkT::Rover;
    return m_oDevices.GetPort(ComDeviceC::Participant) ? RoverLinkT::Participant : RoverLinkT::None;
}

bool ComInterfaceC::SendToPartner(const ComProtocolC& event)
{
    const auto port =
        m_oDevices.GetPort(GetRoverLink() == RoverLinkT::Rover ? ComDeviceC::Rover : ComDeviceC::Participant);
    return port && SendAsync(event, *port);
}

bool ComInterfaceC::SendEvent(const ComProtocolC& event)
{
    UTL_LOG(LL_APPLFILE, "Send event %s\n", event.GetName());
    return SendToPartner(event);
}

bool ComInterfaceC::SendTrackingData(const WPI::MeasDataC& meas, const SDI::PositionC& at, bool isPredicted)
{
    if (at.GetNumOfDimensions() != 3) {
        UTL_LOG(LL_APPLFILE, "GetNumOfDimensions\n");
        return false;
    }
    if (!meas.IsHorizontalDistValid()) {
        UTL_LOG(LL_APPLFILE, "!MS_IsHorizontalDistValid\n");
        return false;
    }
    WPI::InstrumentSetupC setup;
    const bool hasSetup = setup.Get();
    const F32 accuracy = hasSetup ? setup.GetStationCenteringPositionAccuracy() : 0;
    const F32 heightAccuracy = hasSetup ? setup.GetStationCenteringHeightAccuracy() : 0;
    const U8 present = (accuracy != 0 ? 1 : 0) | (heightAccuracy != 0 ? 2 : 0);
    return SendToPartner(MID_WMX_V_TrackingData(
        meas.GetTimeStamp(), at.GetEast(), at.GetNorth(), at.GetHeight(), present, accuracy, heightAccuracy,
        isPredicted, meas.GetHorizontalAngle(), meas.GetVerticalAngle(), meas.GetSlopeDistance()));
}

bool ComInterfaceC::SendSensorError(U16 source, U16 error, U32 datum)
{
    UTL_LOG(LL_APPLFILE, "Send event MID_WMX_V_SensorError - %d, %d\n", source, error);
    return SendToPartner(MID_WMX_V_SensorError(source, error, datum));
}

bool ComInterfaceC::SendInstrumentMessage(const MLK::ShownMessageT& shown)
{
    constexpr std::size_t MAX_TEXT = 487; // what the other items leave
    return SendEvent(MID_WMX_V_InstrumentMessage(shown.mjd, static_cast<U8>(shown.type), static_cast<U32>(shown.number),
                                                 UTL::UnicodeToAscii(shown.text).substr(0, MAX_TEXT)));
}

// --- Commands to the rover

bool ComInterfaceC::SendGetResectionTargetPointAccuracy()
{
    const auto port = m_oDevices.GetPort(ComDeviceC::Rover);
    return port && SendAsync(AsCommandOfStation(MID_GPS_C_GetResectionTargetPointAccuracy()), *port);
}

std::optional<SDI::PositionC> ComInterfaceC::SendGpsPositionRequest()
{
    constexpr std::chrono::seconds TIME_OUT(1);
    const auto port = m_oDevices.GetPort(ComDeviceC::Rover);
    if (!port)
        return std::nullopt;
    const auto answer = SendSync(AsCommandOfStation(MID_GPS_C_GetGpsPosition()), *port, TIME_OUT, 1);
    const auto items = answer ? MID_GPS_D_GPSPosition.Unpack(*answer) : std::nullopt;
    if (!items || !std::get<0>(*items))
        return std::nullopt;
    const auto [isValid, east, north, height] = *items;
    return SDI::PositionC(SDI::LOCAL_GRID, {north, east, height});
}
} // namespace BMR
