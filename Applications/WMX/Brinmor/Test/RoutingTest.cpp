#include "Applications/WMX/Brinmor/ComDevice.h"
#include "Applications/WMX/Brinmor/Config.h"
#include "Applications/WMX/Brinmor/Envelope.h"

#include <gtest/gtest.h>

namespace {
using namespace BMR;
using namespace std::string_literals;
using OriginT = CommandOriginT;

ComProtocolC From(OriginT origin, ComProtocolC message)
{
    message.SetCmdOrigin(static_cast<U8>(origin));
    return message;
}

TEST(Envelope, CarriesAMessageAndAPing)
{
    EXPECT_EQ(CreateLB2Ping(), "\x9C\xAE\x0C\x00\x82\x00\x00\xC8\xB2\x00\x8D\x00\x6B\xFD"s);

    // 0x10 + 0xCC + 3 + 0x9E + 0x27 + 8 + 0x10 + 0x11 + 0x24 = 0x1F1
    EXPECT_EQ(GetLB2MessageBlock(MID_WMX_V_TrackingStarted()),
              "\x9C\xAE\x10\x00\xCC\x03\x9E\x27\x08\x00\x10\x11\x24\x00\x00\x00\x0F\xFE"s);
    const auto command = From(OriginT::Rover, MID_GPS_C_SetResectionAngle(1.5));
    EXPECT_EQ(GetLB2MessageBlock(command).substr(6, 2), "\x2C\x33");
    EXPECT_EQ(CreateFromLB2(GetLB2MessageBlock(command))->GetBytes(), command.GetBytes());

    const auto ofParticipant = GetLB2MessageBlock(ComProtocolC(0x4001));
    EXPECT_EQ(ofParticipant.substr(6, 2), "\0\0"s);
    EXPECT_FALSE(CreateFromLB2(ofParticipant) || CreateFromLB2(CreateLB2Ping()));
}

TEST(Messages, HaveTheirBytes)
{
    auto command = From(OriginT::Rover, MID_WMX_C_SetReflectorHeight(1.5));
    command.SetSequId1(17);
    EXPECT_EQ(command.GetBytes(), "\x08\0\x10\x30\x21\x11\0\2\0\0\0\0\0\0\xF8\x3F"s);
    EXPECT_EQ(MID_WMX_A_Ok(command.GetHeader()).GetBytes().substr(8), "\x08\0\x10\x30\x21\x11\0\2"s);
    EXPECT_EQ(MID_GPS_D_GPSPosition(true, 0, 0, 0).GetBytes().substr(8), "\1\0"s + std::string(24, 0));
    EXPECT_EQ(MID_WMX_D_Reflector("Mini", 0.5F).GetBytes().substr(8), "Mini\0\0\0\0\0\x3F"s);
    EXPECT_FALSE(MID_WMX_D_Reflector.Unpack(MID_WMX_D_Reflector("Mini", NAN)));
}

TEST(Routing, SendsToWhomItIsFor)
{
    constexpr MLK::PortT ROVER = 1, PARTICIPANT = 3;
    ComDeviceC devices;
    const auto forRover = From(OriginT::Participant, MID_GPS_C_GetGpsPosition());
    EXPECT_FALSE(devices.GetForwardPort(forRover)) << "no rover yet";

    devices.RegisterDevice(From(OriginT::Station, MID_WMX_C_TestLink()), 2);
    devices.RegisterDevice(From(OriginT::None, MID_WMX_C_TestLink()), 2);
    EXPECT_FALSE(devices.GetPort(ComDeviceC::Rover) || devices.GetPort(ComDeviceC::Participant)) << "a third station";

    devices.RegisterDevice(From(OriginT::Rover, MID_WMX_C_TestLink()), 2);
    devices.RegisterDevice(forRover, PARTICIPANT);
    devices.RegisterDevice(MID_GPS_V_StationChanged({}), ROVER); // the family tells, and the last port counts
    EXPECT_EQ(devices.GetPort(ComDeviceC::Rover), ROVER);

    EXPECT_EQ(devices.GetForwardPort(forRover), ROVER);
    EXPECT_EQ(devices.GetForwardPort(From(OriginT::Rover, ComProtocolC(0x4101))), PARTICIPANT);
    EXPECT_EQ(devices.GetForwardPort(From(OriginT::Participant, MID_GPS_D_GPSPosition(true, 1, 2, 3))), PARTICIPANT);
    for (const auto& own : {From(OriginT::Participant, MID_WMX_C_TestLink()), MID_GPS_V_StationChanged({}),
                            From(OriginT::Station, MID_GPS_D_GPSPosition(true, 1, 2, 3)), ComProtocolC(0x7101)})
        EXPECT_FALSE(devices.GetForwardPort(own)) << own.GetName();
}

TEST(Routing, CopiesTheEventsOfAStationButNotItsPositions)
{
    std::vector<int> copied;
    for (int id = 0x2400; id < 0x2500; ++id) {
        if (ComDeviceC::IsForwardedEvent(ComProtocolC(static_cast<U16>(id))))
            copied.push_back(id);
    }
    EXPECT_EQ(copied, std::vector({0x2401, 0x2402, 0x2403, 0x2411, 0x2412, 0x2413, 0x2414, 0x2450, 0x2461, 0x2462,
                                   0x2463, 0x2464, 0x2465, 0x2466, 0x2467, 0x2468, 0x2471, 0x2472}));
    EXPECT_FALSE(ComDeviceC::IsForwardedEvent(From(OriginT::Rover, MID_WMX_V_TrackingStarted())));
}

TEST(IniFile, SwitchesWhatItNames)
{
    const std::tuple<std::string, bool, bool> cases[] = {{"", false, true},
                                                         {"AutoTracking=true\r\nSubpixel=false\r\n", true, false},
                                                         {"[Link]\nAutoTracking=true\nother=1", true, true},
                                                         {"AutoTracking = true\nSubpixel=yes", false, false},
                                                         {"Subpixel=false", false, false},
                                                         {std::string(250, 'x') + "\nAutoTracking=true\n", false, true},
                                                         {"=\n==\n\0=true\nSubpixel"s, false, true}};
    WmxConfigModelC config;
    for (const auto& [text, autoTracking, subPixel] : cases) {
        config.ReadIniFile(text);
        EXPECT_TRUE(config.autoTracking == autoTracking && config.subPixel == subPixel) << text;
    }
}
} // namespace
