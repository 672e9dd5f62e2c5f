#include "Registry/Commands.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/Brinmor/Test/TestLink.h"
#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Baselink/Resources.h"
#include "Baselink/Sensor.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/EditUnits.h"

#include <random>

namespace {
using namespace BMR;
using namespace GUI;
using namespace std::string_literals;
using enum ApplStatusT;
using enum CommandOriginT;

class Commands : public LinkC {
protected:
    static std::string GetLogPath()
    {
        std::string folder;
        CPI::Sensor()->GetPath(CPI::devicePcCard, CPI::ftUserAscii, folder);
        return folder + "BrinmorLog_WMX.txt";
    }

    template <class Settings>
    static Settings Get()
    {
        return Do([] {
            Settings settings;
            EXPECT_TRUE(settings.Get());
            return settings;
        });
    }
};

TEST_F(Commands, TellOfStationInstrumentAndClock)
{
    Begin();
    EXPECT_EQ(Ask(MID_WMX_C_GetApplStatus(), MID_WMX_D_ApplStatus), std::tuple(Ready));
    EXPECT_EQ(Ask(MID_WMX_C_StartApplication()), MID_WMX_E_ApplAlreadyRunning.id);
    EXPECT_EQ(std::get<1>(Ask(MID_WMX_C_GetSoftwareVersion(), MID_WMX_D_SoftwareVersion)), 1U << 24);

    Aim(50, 90, 20);
    EXPECT_TRUE(Until([] {
        const auto telescope = MLK::GetCurrentDirection();
        return telescope && std::abs(telescope->v - 90 * GON) < 1e-6;
    }));
    const auto [hz, v] = Ask(MID_WMX_C_GetAngles(), MID_WMX_D_Angles);
    EXPECT_NEAR(hz / GON, 50, 1e-3);
    EXPECT_NEAR(v / GON, 90, 1e-3);

    rover.Send(MID_GPS_V_StationChanged(static_cast<StationSetupStatusT>(0x1234)));
    const auto [status, method, id, east, north, height, orientation, instrument, accuracy, heightAccuracy] =
        Ask(MID_WMX_C_GetSetupResults(), MID_WMX_D_SetupResults);
    EXPECT_EQ(std::tuple(static_cast<int>(status), east, north, height, instrument),
              std::tuple(0x1234, 2000, 1000, 100, 1.5));

    const auto [roversTime, stationsTime] = Ask(MID_WMX_C_ClockSync(54321.5), MID_WMX_D_ClockSync);
    EXPECT_EQ(roversTime, 54321.5);
    EXPECT_NEAR(stationsTime, Do(EditTimeCtrlC::GetActualTime), 0.001);
    EXPECT_EQ(std::get<0>(Ask(ComProtocolC(MID_WMX_C_ClockSync.id), MID_WMX_D_ClockSync)), 0);
}

TEST_F(Commands, RefuseWhatTheStationDoesNotOffer)
{
    Begin();
    for (const int id : {0x2181, 0x2182, 0x2183, 0x2194, 0x2195})
        EXPECT_EQ(Ask(ComProtocolC(static_cast<U16>(id))), MID_WMX_E_CmdNotPossible.id) << std::hex << id;
    for (const int id : {0x2106, 0x2141, 0x2160, 0x7101})
        EXPECT_EQ(Ask(ComProtocolC(static_cast<U16>(id))), MID_WMX_E_MessageUnknown.id) << std::hex << id;
    rover.Send(MID_GPS_C_GetGpsPosition()); // is passed on to the rover
    rover.Await(MID_GPS_C_GetGpsPosition.id);
}

TEST_F(Commands, KeepToTheLimitsOfTheSettings)
{
    Begin();
    const std::pair<std::vector<ComProtocolC>, bool> cases[] = {
        {{MID_WMX_C_SetReflectorHeight(0), MID_WMX_C_SetReflectorHeight(9.999), MID_WMX_C_SetOperationRange(0, 999),
          MID_WMX_C_SetAtmPpm(-100000), MID_WMX_C_SetGeoPpm(0.5, 9999999, -2000, 99999),
          MID_WMX_C_SetGeoPpm(1.999, -9999999, 1000, -99999), MID_WMX_C_SetRefractiveCorr(true, 6000000, -0.2),
          MID_WMX_C_SetRefractiveCorr(true, 9999999, 0.3), MID_WMX_C_SetLowVisMode(4)},
         true},
        {{MID_WMX_C_SetReflectorHeight(10), MID_WMX_C_SetReflectorHeight(-0.001), MID_WMX_C_SetReflectorHeight(NAN),
          MID_WMX_C_SetOperationRange(250, 250), MID_WMX_C_SetOperationRange(0, 1000), MID_WMX_C_SetAtmPpm(100000),
          MID_WMX_C_SetGeoPpm(2, 0, 0, 0), MID_WMX_C_SetGeoPpm(1, -10000000, 0, 0),
          MID_WMX_C_SetGeoPpm(1, 0, 1000.1, 0), MID_WMX_C_SetGeoPpm(1, 0, 0, 100000),
          MID_WMX_C_SetRefractiveCorr(true, 5999999, 0.13), MID_WMX_C_SetRefractiveCorr(true, 6378000, 0.31),
          MID_WMX_C_SetLowVisMode(5), MID_WMX_C_SetReflector("none"), MID_WMX_C_SetReflector(std::string(40, 'x')),
          ComProtocolC(MID_WMX_C_SetReflectorHeight.id),
          *ComProtocolC::FromBytes(ComProtocolC(MID_WMX_C_SetReflector.id).GetBytes() + "Mini")},
         false}};
    for (const auto& [commands, isAllowed] : cases) {
        for (const auto& command : commands)
            EXPECT_EQ(Ask(command), isAllowed ? MID_WMX_A_Ok.id : MID_WMX_E_ParameterInvalid.id) << command.GetName();
    }
    EXPECT_EQ(Ask(MID_WMX_C_GetReflectorHeight(), MID_WMX_D_ReflectorHeight), std::tuple(9.999));
    EXPECT_EQ(Ask(MID_WMX_C_GetOperationRange(), MID_WMX_D_OperationRange), std::tuple(0, 999));
    EXPECT_EQ(Ask(MID_WMX_C_GetAtmPpm(), MID_WMX_D_AtmPpm), std::tuple(-100000));
    EXPECT_EQ(Ask(MID_WMX_C_GetGeoPpm(), MID_WMX_D_GeoPpm), std::tuple(1.999, -9999999, 1000, -99999));
    EXPECT_EQ(Ask(MID_WMX_C_GetRefractiveCorr(), MID_WMX_D_RefractiveCorr), std::tuple(true, 9999999, 0.3));
    EXPECT_EQ(Ask(MID_WMX_C_GetLowVisMode(), MID_WMX_D_LowVisMode), std::tuple(4));
}

// The link's own settings are borrowed, the rover's choice is the instrument's.
TEST_F(Commands, TheRoversSettingsStayAndTheUsersComeBack)
{
    UseMode(MeasT::EM_Standard, MeasT::AM_On);
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.6F, MeasT::DS_Entered); });
    Begin();
    Command(MID_WMX_C_SetReflectorHeight(2.1));
    auto list = Answer(MID_WMX_C_GetReflectorList());
    MLK::ItemReaderC items(list);
    U16 count = 0;
    ASSERT_TRUE(items.Read(count) && count > 5);
    std::map<std::string, F32> constants;
    for (int i = 0; i < count; ++i) {
        std::string name;
        ASSERT_TRUE(items.Read(name) && items.Read(constants[name]));
    }
    const auto machines = std::ranges::find(constants, 0.0231F, &std::pair<const std::string, F32>::second);
    ASSERT_NE(machines, constants.end());
    for (const auto& [name, constant] : constants) {
        Command(MID_WMX_C_SetReflector(name));
        EXPECT_EQ(Ask(MID_WMX_C_GetReflector(), MID_WMX_D_Reflector), std::tuple(name, constant));
    }
    Command(MID_WMX_C_SetReflector(machines->first));
    EXPECT_EQ(Get<WPI::MeasConfigC>().GetReflectorHeight(), 2.1F);
    EXPECT_EQ(Get<WPI::MeasConfigC>().GetQTKMode(), MeasT::AM_Lock);

    Stop();
    const auto users = Get<WPI::MeasConfigC>();
    EXPECT_TRUE(users.GetReflectorHeight() == 1.6F && users.GetQTKMode() == MeasT::AM_On);
    EXPECT_EQ(users.GetReflector(), UTL::AsciiToUnicode(machines->first));
    Begin();
    EXPECT_EQ(Ask(MID_WMX_C_GetReflectorHeight(), MID_WMX_D_ReflectorHeight), std::tuple(2.1));

    // Not in use, the machine's prism leaves its place in the list to one of the user's.
    Command(MID_WMX_C_SetReflector("Mini Prism"));
    Stop();
    WPI::MeasConfigC::ReflectorDefinitionC machine;
    EXPECT_FALSE(Get<WPI::MeasConfigC>().GetReflectorDef(RSC::LoadTxt(0, TXT::Machine360), machine));
}

TEST_F(Commands, WhatTheRoverChoosesWhileTrackingStays)
{
    UseMode(MeasT::EM_Standard);
    Place("prism P 50 100 30");
    Place("target 50 100");
    Begin();
    Command(MID_WMX_C_StartTracking(false));
    EXPECT_NEAR(std::get<0>(rover.Await(MID_WMX_V_TrackingData)), Do(EditTimeCtrlC::GetActualTime), 0.001);
    EXPECT_EQ(Ask(MID_WMX_C_GetApplStatus(), MID_WMX_D_ApplStatus), std::tuple(Tracking));
    EXPECT_EQ(MID_WMX_E_StateFailure.Unpack(Answer(MID_WMX_C_DownloadLogFile(1))), std::tuple(Tracking));
    const auto machines = RSC::LoadTxt(0, TXT::Machine360);
    Command(MID_WMX_C_SetReflector(UTL::UnicodeToAscii(machines)));
    Command(MID_WMX_C_SetReflectorHeight(2.1));
    Command(MID_WMX_C_StopTracking());
    rover.Await(MID_WMX_V_TrackingStopped);
    const auto config = Get<WPI::MeasConfigC>();
    EXPECT_TRUE(config.GetReflector() == machines && config.GetReflectorHeight() == 2.1F);

    Command(MID_WMX_C_StartTracking(false));
    rover.Await(MID_WMX_V_TrackingStarted);
    Press({KEY_ESC}, L"Main Menu");
    const auto users = Get<WPI::MeasConfigC>();
    EXPECT_TRUE(users.GetQTKMode() == MeasT::AM_Off && users.GetEDMMode() == MeasT::EM_Standard);
}

TEST_F(Commands, LeaveTheUsersPoleAloneWhileHeIsAtWorkAbove)
{
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.6F, MeasT::DS_Entered); });
    Place("prism P 50 100 30");
    Place("target 50 100");
    Begin();
    Command(MID_WMX_C_SetReflectorHeight(2.1));
    Command(MID_WMX_C_StartTracking(false));
    rover.Await(MID_WMX_V_TrackingData);
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    rover.Await(MID_WMX_V_TrackingStopped);
    EXPECT_EQ(Ask(MID_WMX_C_SetReflectorHeight(3)), MID_WMX_E_CmdFailed.id);
    EXPECT_EQ(Get<WPI::MeasConfigC>().GetReflectorHeight(), 1.6F);

    rover.Forget();
    Press({KEY_ESC}, L"GNSS Link: Tracking");
    rover.Await(MID_WMX_V_TrackingData);
    EXPECT_EQ(Ask(MID_WMX_C_GetReflectorHeight(), MID_WMX_D_ReflectorHeight), std::tuple(2.1));
}

TEST_F(Commands, LeaveWhatTheUserTracksAboveAlone)
{
    const auto follows = [] { return WPI::Sensor()->IsTrackDistance() && WPI::Sensor()->IsTrackTarget(); };
    Place("prism P 50 100 30");
    Place("target 50 100");
    Begin();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    UseMode(MeasT::EM_SyncTracking, MeasT::AM_Lock);
    Press({KEY_F2}, L"30.000 m");
    EXPECT_TRUE(Until(follows));
    for (const auto& command : {MID_WMX_C_StopTracking(), MID_WMX_C_SetBenchingHeight(300),
                                MID_WMX_C_CalcResection(true, 2000, 1000, -9999, 1, 1, 30)})
        EXPECT_EQ(MID_WMX_E_StateFailure.Unpack(Answer(command)), std::tuple(Ready)) << command.GetName();
    Command(MID_WMX_C_StopApplication());
    rover.Await(MID_WMX_V_ApplicationShutdown);
    EXPECT_TRUE(Do(follows));
}

TEST_F(Commands, TellOfAStationThatTheUserHasSetUpAbove)
{
    Begin();
    for (const bool isNew : {false, true}) {
        rover.Send(MID_GPS_V_StationChanged(StationSetupStatusT::Resection));
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
        if (isNew)
            SetStation(5000, 3000, 100, 1.5F);
        Press({KEY_ESC}, L"GNSS Link: Ready");
        const auto status = std::get<0>(Ask(MID_WMX_C_GetSetupResults(), MID_WMX_D_SetupResults));
        EXPECT_EQ(status, isNew ? StationSetupStatusT::None : StationSetupStatusT::Resection);
    }
    EXPECT_EQ(rover.Await(MID_WMX_V_StationChanged), std::tuple(StationSetupStatusT::None));
}

TEST_F(Commands, TheLogIsWrittenInsideWithoutACard)
{
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    Begin();
    Command(MID_WMX_C_SetLogging(true));
    EXPECT_EQ(Ask(MID_WMX_C_DownloadLogFile(1)), MID_WMX_D_DownloadLogFile.id);
    BSS::HAL::SimulationC::Instance().InsertCard(true);
}

TEST_F(Commands, TheLogIsWrittenFetchedAndDeleted)
{
    Begin();
    EXPECT_EQ(Ask(MID_WMX_C_DownloadLogFile(1)), MID_WMX_E_InstrumentError.id) << "there is none";
    EXPECT_EQ(Ask(MID_WMX_C_DeleteLogFile()), MID_WMX_E_CmdFailed.id);
    Command(MID_WMX_C_SetLogging(true));
    Do([] { UTL_LOG(UTL::LL_APPLFILE, "%s\n", std::string(250, 'x').c_str()); });
    Do([] { UTL_LOG(UTL::LL_APPLFILE, "%s\n", std::string(250, 'y').c_str()); });
    Command(MID_WMX_C_SetLogging(false));

    std::string log, fetched;
    ASSERT_TRUE(BSS::BIO::LoadFile(GetLogPath(), log));
    EXPECT_THAT(log, testing::ContainsRegex("[0-9]{2}\\.[0-9]{2}\\.[0-9]{4} [0-9:]{8}\\.[0-9]{2} - ComInterpret.cpp "
                                            "\\([0-9]+\\): Interpreting Command MID_WMX_C_SetLogging\n"));
    EXPECT_EQ(Ask(MID_WMX_C_DownloadLogFile(2)), MID_WMX_E_ParameterInvalid.id) << "not begun";
    const U16 count = static_cast<U16>(log.size() / 498 + 1);
    for (U16 block = 1; block <= count; ++block) {
        const auto [blocks, bytes] = Ask(MID_WMX_C_DownloadLogFile(block), MID_WMX_D_DownloadLogFile);
        EXPECT_EQ(blocks, count);
        fetched += bytes.bytes;
    }
    EXPECT_EQ(fetched, log);
    for (const U16 block : {U16(0), U16(2), U16(count + 1)})
        EXPECT_EQ(Ask(MID_WMX_C_DownloadLogFile(block)), MID_WMX_E_ParameterInvalid.id);

    Command(MID_WMX_C_SetLogging(true));
    Command(MID_WMX_C_DeleteLogFile());
    Command(MID_WMX_C_TestLink());
    EXPECT_FALSE(std::filesystem::exists(GetLogPath())) << "logging goes on when it is switched on again";
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    EXPECT_EQ(Ask(MID_WMX_C_DeleteLogFile()), MID_WMX_E_CmdFailed.id);
    BSS::HAL::SimulationC::Instance().InsertCard(true);
}

TEST_F(Commands, ARepeatIsAnsweredAsBeforeAndBoxesAreMirrored)
{
    Begin();
    auto command = By(Rover, MID_WMX_C_SetReflectorHeight(1.25));
    command.SetSequId1(200);
    rover.Say(command.GetBytes());
    const auto first = rover.AwaitAnswer(200);
    EXPECT_EQ(first.GetCmdOrigin(), 2);
    Do([] { Application().GetConfigModel().SetReflectorHeight(3); });
    rover.Say(command.GetBytes());
    EXPECT_EQ(rover.AwaitAnswer(200).GetBytes(), first.GetBytes());
    EXPECT_EQ(Ask(MID_WMX_C_GetReflectorHeight(), MID_WMX_D_ReflectorHeight), std::tuple(3));

    On([] { ABL::ShowMessage(MSG::AskDelete, StringC(600, 'x')); });
    const auto [time, type, number, text] = rover.Await(MID_WMX_V_InstrumentMessage);
    EXPECT_TRUE(type == MessageDialogC::MT_Question && text.size() == 487) << text;
    EXPECT_NEAR(time, Do(EditTimeCtrlC::GetActualTime), 0.001);
    Command(MID_WMX_C_StopApplication()); // with the box open
    rover.Await(MID_WMX_V_ApplicationShutdown);
    Expect(L"Main Menu");
}

TEST_F(Commands, OnlyAValidAnswerIsTheRoversPosition)
{
    using PositionT = std::optional<SDI::PositionC>;
    const auto ask = [] {
        auto promise = std::make_shared<std::promise<PositionT>>();
        auto position = promise->get_future();
        DesktopC::Post([=] { promise->set_value(Application().GetComInterface().SendGpsPositionRequest()); });
        return position;
    };
    Begin();
    auto silent = ask();
    const auto first = rover.Await(MID_GPS_C_GetGpsPosition.id);
    EXPECT_EQ(first.GetCmdOrigin(), 3);
    rover.Send(By(Station, MID_GPS_D_GPSPosition(true, 7, 8, 9))); // answers nothing
    EXPECT_EQ(rover.Await(MID_GPS_C_GetGpsPosition.id).GetBytes(), first.GetBytes()) << "the repeat";
    EXPECT_FALSE(silent.get());

    for (const bool isValid : {true, false}) {
        auto answered = ask();
        const auto request = rover.Await(MID_GPS_C_GetGpsPosition.id);
        rover.Answer(request, By(Station, MID_GPS_D_GPSPosition(isValid, 1, 2, 3)));
        const auto position = answered.get();
        ASSERT_EQ(position.has_value(), isValid);
        EXPECT_TRUE(!isValid || (position->GetEast() == 1 && position->GetNorth() == 2 && position->GetHeight() == 3));
    }
}

TEST_F(Commands, ShutdownOnlyWhenNothingElseRuns)
{
    Begin();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::SearchWindows); });
    EXPECT_EQ(Ask(MID_WMX_C_Shutdown()), MID_WMX_E_CmdFailed.id);
    Press({KEY_ESC}, L"GNSS Link: Ready");
    Press({KEY_PROG}, L"Programs");
    EXPECT_EQ(Ask(MID_WMX_C_Shutdown()), MID_WMX_E_CmdFailed.id) << "the user has a menu open";
    Press({KEY_ESC}, L"GNSS Link: Ready");
    m_bEndsItself = true;
    Command(MID_WMX_C_Shutdown());
    rover.Await(MID_WMX_V_ApplicationShutdown);
    EXPECT_EQ(AwaitOff(), 0);
}

// The participant speaks through the remote-control link on the side cover's port.
class TwoPorts : public Commands {
protected:
    TwoPorts() { BSS::UTI::RegistryC::Instance().SetDword("Configuration", "HWOptionKBXBluetooth", 1); }

    void SetUp() override
    {
        Commands::SetUp();
        Do([] {
            NCF::TlkConfigC link;
            link.get();
            link.m_vecItems.resize(1);
            link.m_vecItems[0].m_bInUse = true;
            link.m_vecItems[0].m_uiRS232PortNum = 3;
            EXPECT_EQ(link.activate(), CPI::RC_OK);
        });
    }

    PeerC participant{3, APPLICATION};
};

TEST_F(TwoPorts, EachTalksWithTheStationAndThroughItWithTheOther)
{
    Begin();
    EXPECT_EQ(participant.Ask(By(Participant, MID_WMX_C_TestLink())).GetMsgId(), MID_WMX_A_Ok.id);

    // A question to the rover, and its answer
    const auto number = participant.Send(By(Participant, MID_GPS_C_GetGpsPosition()));
    const auto question = rover.Await(MID_GPS_C_GetGpsPosition.id);
    EXPECT_EQ(question.GetSequId1(), number) << "as it was sent";
    rover.Answer(question, By(Participant, MID_GPS_D_GPSPosition(true, 1, 2, 3)));
    EXPECT_EQ(MID_GPS_D_GPSPosition.Unpack(participant.AwaitAnswer(number)), std::tuple(true, 1, 2, 3));

    // The station's events go to the rover alone.
    Do([] { Application().GetComInterface().SendEvent(MID_WMX_V_MinDist()); });
    rover.Await(MID_WMX_V_MinDist.id);
    rover.Send(MID_WMX_V_MaxDist());
    EXPECT_EQ(participant.Next().GetMsgId(), MID_WMX_V_MaxDist.id);
}

TEST_F(TwoPorts, NothingOnTheLinesDoesHarm)
{
    Begin();
    std::mt19937 random(38);
    const auto noise = [&](std::size_t length) {
        std::string bytes(length, 0);
        std::ranges::generate(bytes, [&] { return static_cast<char>(random() % 3 == 0 ? random() % 3 : random()); });
        return bytes;
    };
    for (int i = 0; i < 1500; ++i) {
        const auto id = static_cast<U16>(random() % 4 == 0 ? random() : 0x2100 + random() % 0x98);
        const auto& peer = i % 2 ? rover : participant;
        if (id != MID_WMX_C_StopApplication.id && id != MID_WMX_C_Shutdown.id)
            peer.Say(i % 7 == 0 ? noise(random() % 20) : ComProtocolC(id).GetBytes() + noise(random() % 200));
        if (i % 50 == 0)
            peer.SayRaw(noise(random() % 40));
        if (i % 20 == 0)
            Command(MID_WMX_C_TestLink());
    }
    // What the last commands have begun comes to its end.
    const auto isBusy = [this] {
        const auto status = std::get<0>(Ask(MID_WMX_C_GetApplStatus(), MID_WMX_D_ApplStatus));
        return status != Ready && status != Tracking;
    };
    for (int tries = 0; isBusy() && tries < 500; ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
}
} // namespace
