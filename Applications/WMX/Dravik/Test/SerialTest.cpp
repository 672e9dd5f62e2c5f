#include "Applications/WMX/Dravik/ComSerial.h"
#include "NimboCore/Ports/Test/TestPartner.h"

namespace {
using namespace DVK;
using enum ComErrorT;
using Serial = ComSerialC;

TEST(SerialPort, OpensOnceAndKeepsItsSettings)
{
    const PartnerC partner;
    Serial port, second;
    EXPECT_EQ(port.Write("x").error, InvalidHandle);
    EXPECT_EQ(port.GetBaudrate(), -1);
    EXPECT_EQ(port.Close(), None);
    EXPECT_EQ(port.Open("/no/such/terminal", false), NotFound);
    ASSERT_EQ(port.Open(partner.GetDevice(), false), None);
    EXPECT_EQ(port.Open(partner.GetDevice(), false), AlreadyOpen);
    EXPECT_EQ(second.Open(partner.GetDevice(), false), AccessDenied);
    EXPECT_EQ(port.GetEventMask(), 0xC1U);

    // A pseudo-terminal has always eight bits and no parity.
    EXPECT_EQ(port.Setup(19200, 8, Serial::PAR_None, Serial::STOP_Two), None);
    EXPECT_EQ(port.Setup(12345, 8, Serial::PAR_None, Serial::STOP_One), InvalidParameter);
    EXPECT_EQ(std::tuple(port.GetBaudrate(), port.GetDataBits(), port.GetParity(), port.GetStopBits()),
              std::tuple(19200, 8, 0, 2));
    for (const auto kind : {Serial::HandshakeT::Hardware, Serial::HandshakeT::Software, Serial::HandshakeT::Off})
        EXPECT_TRUE(port.SetupHandshaking(kind) == None && port.GetHandshaking() == kind);
    EXPECT_EQ(port.SetupHandshaking(Serial::HandshakeT(3)), InvalidArgument);
    EXPECT_EQ(port.SetupReadTimeouts(Serial::ReadTimeoutT(2)), InvalidArgument);

    char bytes[4];
    EXPECT_EQ(port.Read(bytes, nullptr, 1000).error, InvalidFunction);
    EXPECT_TRUE(port.Read(bytes).count == 0 && port.GetLastError() == None);
    EXPECT_TRUE(port.Write("hello").count == 5 && partner.Hears("hello"));
}

TEST(SerialPort, WaitsWithATimeOutOrInTheBackground)
{
    const PartnerC partner;
    Serial port;
    ASSERT_EQ(port.Open(partner.GetDevice(), true), None);
    EXPECT_EQ(port.WaitEvent(nullptr, 20).error, TimeOut);

    port.SetMask(0);
    port.SetEventChar('\n', true);
    partner.Say("ab");
    EXPECT_EQ(port.WaitEvent(nullptr, 20).error, TimeOut);
    partner.Say("\n");
    EXPECT_EQ(port.WaitEvent().count, Serial::EV_EventChar);

    port.SetupReadTimeouts(Serial::ReadTimeoutT::Blocking);
    char bytes[5];
    EXPECT_EQ(port.Read(bytes, nullptr, 20).error, TimeOut);
    ComOverlappedT later;
    EXPECT_EQ(port.Read(bytes, &later).error, Pending);
    partner.Say("cd");
    EXPECT_EQ(later.get().count, 5U);
    EXPECT_EQ(std::string(bytes, 5), "ab\ncd");
}

TEST(SerialPort, ItsThreadHandsOnPacketsUntilItIsStoppedOrThePartnerGoes)
{
    struct ReceiverC : ComReceiverI {
        void OnDataReceived(std::string_view bytes) override { first.set_value(std::string(bytes)); }
        std::promise<std::string> first;
    };
    for (const bool isStopped : {true, false}) {
        std::optional<PartnerC> partner(std::in_place);
        Serial port;
        ASSERT_EQ(port.Open(partner->GetDevice(), false), None);
        ReceiverC receiver;
        ComReceiveParamsT params{port, receiver};
        std::thread thread([&] { ComReceiveThreadProc(params); });
        partner->Say("1");
        EXPECT_EQ(receiver.first.get_future().get(), "1");
        params.stop = isStopped;
        isStopped ? partner->Say("2") : partner.reset();
        thread.join();
        EXPECT_FALSE(port.IsOpen());
    }
}
} // namespace
