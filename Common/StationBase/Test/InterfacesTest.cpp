#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/System.h"
#include "Common/StationBase/Config/ConfigOutput.h"
#include "Common/StationBase/Config/InterfaceTypes.h"
#include "Common/StationBase/Config/RemoteControlMode.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/Test/TestSettings.h"
#include "Registry/Controllers.h"
#include "Screenkit/Application.h"

#include <fcntl.h>
#include <poll.h>
#include <termios.h>
#include <unistd.h>

namespace {
using namespace GUI;
using namespace WBL;
using ABL::CommonPortCheckC;
using ABL::DevicesModelC;
using CCF::ITF::DeviceProxyVisitorC;

constexpr auto INTERFACES = CMD::Interfaces, STATUS = CMD::InterfacesStatus;

// With a pseudo-terminal at port 1, which the remote commands have at first
class Interfaces : public TestSettingsC {
protected:
    void SetUp() override
    {
        ASSERT_TRUE(m_iTerminal >= 0 && grantpt(m_iTerminal) == 0 && unlockpt(m_iTerminal) == 0);
        BSS::UTI::RegistryC::Instance().SetString("Ports", "Port1",
                                                  m_strTarget.empty() ? ptsname(m_iTerminal) : m_strTarget);
        TestSettingsC::SetUp();
        if (m_strTarget.empty())
            Do([] { Switch(NIT_Quorix, true, 1); });
    }

    ~Interfaces() override { close(m_iTerminal); }

    static void Switch(NIT_InterfaceType type, bool on, unsigned char port)
    {
        const auto model = FindInterfaceType(type)->Load({});
        model->SetInterface(on);
        model->SetPort(port);
        EXPECT_TRUE(model->SaveData());
    }

    static bool IsOn(NIT_InterfaceType type)
    {
        return Do([=] { return FindInterfaceType(type)->Load({})->GetInterface(); });
    }

    // Opens the list on that row
    void OpenAt(unsigned long list, NIT_InterfaceType wanted)
    {
        Open(list);
        for (const auto& type : GetInterfaceTypes()) {
            if (type.type == wanted)
                return;
            if (type.isOffered())
                Press({KEY_DOWN});
        }
    }

    // Port and device
    static StringC Row(const StringC& name)
    {
        const auto texts = Screen().texts;
        const auto row = std::ranges::find_if(texts, [&](const auto& o) { return o.text == name && o.rect.left < 50; });
        return texts.end() - row < 3 ? L"no row" : row[1].text + L" " + row[2].text;
    }

    static void ChooseDevice(const StringC& name)
    {
        Press({KEY_F5}, L"Devices");
        const auto texts = Screen().texts;
        const auto row = std::ranges::find(texts, name, &ScreenStateT::ItemT::text);
        ASSERT_NE(row, texts.end());
        for (const bool down : {true, false})
            HostC::Touch(row->rect.left + 2, row->rect.top + 2, down);
        HostC::WaitIdle(PATIENCE_MS);
        if (Screen().title == L"Devices")
            Cont();
        EXPECT_EQ(Value(L"Device"), name);
    }

    // Up to and with that end
    std::string Receive(std::string_view end) const
    {
        std::string text;
        pollfd terminal{m_iTerminal, POLLIN, 0};
        for (char c = 0; !text.ends_with(end); text += c) {
            if (poll(&terminal, 1, PATIENCE_MS) != 1 || read(m_iTerminal, &c, 1) != 1)
                return "no end: " + text;
        }
        return text;
    }

    void Send(std::string_view text) const
    {
        EXPECT_EQ(write(m_iTerminal, text.data(), text.size()), std::ssize(text));
    }

    static void AwaitKey(short key, const StringC& label)
    {
        Await([&](const auto& screen) { return screen.keys[key] == label; }, label);
    }

    const int m_iTerminal = posix_openpt(O_RDWR | O_NOCTTY);
    std::string m_strTarget;
};

TEST_F(Interfaces, FormatAndBaudRateArriveAtTheTerminal)
{
    OpenAt(INTERFACES, NIT_QzfOutput);
    Press({KEY_F3});
    EXPECT_FALSE(IsEditable(L"Port") || IsEditable(L"QZF Format"));
    Choose(L"Use Interface", L"Yes");
    Choose(L"Protocol", L"None");
    Choose(L"QZF Format", L"Pt,E,N,Ht,Date");
    ChooseDevice(L"RS232 QZF");
    Cont();
    EXPECT_EQ(Row(L"QZF Output"), L"1 RS232 QZF");
    EXPECT_EQ(Row(L"QuorIX Mode"), L"1 RS232 QZF");
    Press({KEY_F4});
    Choose(L"Baud Rate", L"38400");
    Press({KEY_F1, KEY_F1});
    termios line{};
    ASSERT_EQ(tcgetattr(m_iTerminal, &line), 0);
    EXPECT_EQ(cfgetospeed(&line), B38400);

    Do([] { AppMgntC::ShowController(ABL::ControllerFactoryContainerC::CreateController(CTR::Survey)); });
    AimAt(30, 40, 2);
    Measure();
    const auto record = Receive(",2.000,");
    EXPECT_TRUE(record.ends_with(",30.000,40.000,2.000,")) << record;
}

TEST_F(Interfaces, QuitKeepsTheDeviceAndOnlyFittingOnesAreListed)
{
    OpenAt(INTERFACES, NIT_ExportJob);
    Press({KEY_F3});
    Choose(L"Use Interface", L"Yes");
    Press({KEY_F5}, L"GSM");
    EXPECT_FALSE(Screen().Contains(L"Dravel") || Screen().Contains(L"RS232 QZF"));
    Press({KEY_ESC});
    ChooseDevice(L"GSM");
    Quit();
    EXPECT_FALSE(DevicesModelC::GetDeviceOnPort(1, {}));
    EXPECT_EQ(Row(L"Export Job"), L"- -");
}

TEST_F(Interfaces, OthersGiveWayOnlyWhenTheUserAgreesToAll)
{
    Do([] { EnableTLKMode(); });
    OpenAt(INTERFACES, NIT_ExportJob);
    Press({KEY_F5});
    Answer(L"QuorIX Mode, TLK Mode", L"YES");
    Answer(L"remote control", L"NO");
    EXPECT_TRUE(IsOn(NIT_Quorix) && IsOn(NIT_Tlk) && !IsOn(NIT_ExportJob));
    EXPECT_EQ(Do([] { return ABL::CommandFactoryContainerC::ExecuteCommand(CMD::PortOfRemoteControl); }), 1);

    Press({KEY_F5});
    Answer(L"port is used by", L"YES");
    Answer(L"remote control", L"YES");
    EXPECT_FALSE(IsOn(NIT_Quorix) || IsOn(NIT_Tlk));
    EXPECT_EQ(Row(L"Export Job"), L"1 RS232"); // the radio cannot export
    Cont();

    // No lock without the unit
    Open(CMD::ToggleTlk);
    Answer(L"Export Job", L"NO");
    EXPECT_EQ(InForce().GetQTKMode(), MeasT::AM_Off);
    Open(CMD::ToggleTlk);
    Answer(L"Export Job", L"YES");
    EXPECT_TRUE(IsOn(NIT_Tlk) && !IsOn(NIT_ExportJob));
    EXPECT_EQ(InForce().GetQTKMode(), MeasT::AM_Lock);
}

TEST_F(Interfaces, RemoteCommandsStayOnUnderARemoteApplication)
{
    OpenAt(INTERFACES, NIT_Quorix);
    Press({KEY_F3});
    Choose(L"Use Interface", L"No");
    auto& status = *CMN::CommonSystemAccessorC::getCommonSystemController()->getCommonStatusController();
    Do([&] { status.setRemoteControllerApp(9); });
    Cont();
    Answer(L"remote application", L"OK");
    EXPECT_EQ(Screen().title, L"QuorIX Mode");
    Press({KEY_ESC, KEY_F5});
    Answer(L"remote application", L"OK");
    EXPECT_TRUE(IsOn(NIT_Quorix));
}

TEST_F(Interfaces, RadioIsInCommandModeWhileItsChannelIsSet)
{
    const auto isInCommandMode = [] {
        return dynamic_cast<CDV::COM::RadioControllerC&>(*DevicesModelC::GetPorts()->getDeviceController(1))
            .isInCommandMode();
    };
    OpenAt(INTERFACES, NIT_Tlk);
    Press({KEY_F5, KEY_F4});
    Answer(L"Dravel to command mode", L"OK");
    EXPECT_TRUE(isInCommandMode());
    Fill(L"Channel", L"12");
    Cont();
    EXPECT_FALSE(isInCommandMode());
    Cont();

    SwitchOff();
    SwitchOn();
    OpenAt(STATUS, NIT_Tlk);
    Press({KEY_F5});
    EXPECT_EQ(Value(L"Channel"), L"12");
    EXPECT_EQ(DevicesModelC::FindDevice(L"Marnel")->getLinkSettings().ulChannel, 1u);
}

TEST_F(Interfaces, PhoneDialsAndHangsUp)
{
    OpenAt(INTERFACES, NIT_Quorix);
    Press({KEY_F3});
    ChooseDevice(L"GSM");
    Press({KEY_F1, KEY_SHIFT, KEY_F4});
    Answer(L"Number must be entered", L"OK");
    Press({KEY_F4});
    Fill(L"Number", L"0711234");
    Press({KEY_F1, KEY_SHIFT, KEY_F4});
    EXPECT_TRUE(Receive("4\r").ends_with("ATD0711234\r"));
    Send("ATD0711234\r\r\nBUSY\r\n");
    Answer(L"BUSY", L"OK");

    Press({KEY_SHIFT, KEY_F4});
    Receive("4\r");
    Send("\r\nCONNECT 9600\r\n");
    AwaitKey(FncKeys::SHF4, L"DISCO");
    Press({KEY_SHIFT, KEY_F4});
    EXPECT_EQ(Receive("+++"), "+++");
    Send("\r\nOK\r\n");
    EXPECT_EQ(Receive("\r"), "ATH\r");
    EXPECT_EQ(Screen().keys[FncKeys::SHF4], L"DISCO");
    Send("\r\nOK\r\n");
    AwaitKey(FncKeys::SHF4, L"CONEC");
}

// Visited as the kind that the test names
struct AnyRadioC : CCF::ITF::ModemProxyC {
    using VisitT = std::function<void(DeviceProxyVisitorC&, AnyRadioC*)>;
    explicit AnyRadioC(VisitT visit) : ModemProxyC(nullptr), m_fnVisit(std::move(visit)) {}
    void accept(DeviceProxyVisitorC* visitor) override { m_fnVisit(*visitor, this); }
    VisitT m_fnVisit;
};

TEST_F(Interfaces, DevicesServeWhereTheyFit)
{
    using enum CommonPortCheckC::DeviceAnswerT;
    using V = DeviceProxyVisitorC;
    constexpr auto OUTPUT = NCF::QZFOutputConfigC::ID, EXPORT = CCF::ExportJobConfigC::ID,
                   REAL_TIME = CCF::RtmeInConfigC::ID, INTERNET = CCF::SerialNetConfigC::ID,
                   ANTENNA = CCF::ZephAntennaConfigC::ID, LINK = NCF::RemoteInstrumentConfigC::ID;
    const auto named = DevicesModelC::FindDevice;
    const auto kind = [](AnyRadioC::VisitT visit) { return CCF::ITF::DevicePtrT(new AnyRadioC(std::move(visit))); };
    const struct {
        CCF::ITF::DevicePtrT device;
        unsigned short use;
        unsigned char port;
        CommonPortCheckC::DeviceAnswerT onInstrument, onController;
    } cases[] = {{named(L"RS232"), EXPORT, 1, DA_Cable, DA_Cable},
                 {named(L"RS232"), EXPORT, 2, DA_Cable, DA_CannotServe},
                 {named(L"RS232"), LINK, 3, DA_CannotServe, DA_Cable},
                 {named(L"RS232"), INTERNET, 1, DA_CannotServe, DA_CannotServe},
                 {named(L"RS232 QZF"), EXPORT, 1, DA_CannotServe, DA_Cable},
                 {named(L"GSM"), INTERNET, 2, DA_Phone, DA_CannotServe},
                 {named(L"Dravel"), OUTPUT, 3, DA_Radio, DA_CannotServe},
                 {named(L"Selvin"), LINK, 1, DA_CannotServe, DA_Radio},
                 {named(L"WG6271"), OUTPUT, 2, DA_Radio, DA_CannotServe},
                 {named(L"WG17"), OUTPUT, 1, DA_CannotServe, DA_CannotServe},
                 {kind(&V::visitSorren2AxRadio), REAL_TIME, 1, DA_CannotServe, DA_CannotServe},
                 {kind(&V::visitSorren2AxRadio), REAL_TIME, 0, DA_Radio, DA_Radio},
                 {kind(&V::visitTalvor5Radio), LINK, 1, DA_CannotServe, DA_Radio},
                 {kind(&V::visitInternalModem), LINK, 2, DA_Cable, DA_Radio},
                 {kind(&V::visitZephRelay), REAL_TIME, 2, DA_Cable, DA_CannotServe},
                 {kind(&V::visitOmbrel), ANTENNA, 2, DA_Cable, DA_CannotServe},
                 {kind(&V::visitRx6271), OUTPUT, 1, DA_CannotServe, DA_CannotServe}};
    for (const bool isController : {false, true}) {
        Give(CCF::PROP_REMOTE, isController);
        for (const auto& o : cases)
            EXPECT_EQ(CommonPortCheckC::Create({o.use, o.port, o.device})->CheckDevice(),
                      isController ? o.onController : o.onInstrument)
                << &o - cases;
    }
}

TEST_F(Interfaces, RemoteInstrumentIsSetFromTheMessageAndKeepsItsPort)
{
    Set("bConnected", 0);
    EXPECT_TRUE(Until([] { return !CheckSensorConnection(false); }));
    On([] { CheckSensorConnection(true); });
    Expect(L"is lost");
    EXPECT_EQ(std::ranges::count(Screen().keys, L"CONF"), 0) << "its own sensor has no port to choose";
    Answer(L"is lost", L"OK");
    Give(CCF::PROP_REMOTE);
    On([] { CheckSensorConnection(true); });
    Answer(L"is lost", L"CONF");
    EXPECT_EQ(Screen().title, L"Instrument Interface");
    EXPECT_EQ(Value(L"Protocol"), L"RS232 QuorIX");
    Choose(L"Port", L"Port 1");
    Cont();
    Answer(L"QuorIX Mode", L"YES");

    OpenAt(INTERFACES, NIT_QzfOutput);
    EXPECT_EQ(Row(L"Instrument"), L"1 WMX");
    Press({KEY_F5});
    Answer(L"used by the remote instrument", L"OK");
    EXPECT_FALSE(IsOn(NIT_QzfOutput));
}

TEST_F(Interfaces, StatusOfADeviceThatHasGoneEndsTheScreen)
{
    Do([] { EnableTLKMode(); });
    OpenAt(STATUS, NIT_Tlk);
    Do([] { DevicesModelC::PutDeviceOnPort({}, 1, {}); });
    Press({KEY_F5});
    Answer(L"Configure real-time mode first", L"OK");
    EXPECT_EQ(Screen().title, L"Main Menu");
}

TEST_F(Interfaces, FixedCommandPortGetsItsCable)
{
    Give(CCF::PROP_FIXED_COMMAND_PORT);
    Do([] { Switch(NIT_Quorix, false, 1); });
    OpenAt(INTERFACES, NIT_Quorix);
    EXPECT_EQ(Row(L"QuorIX Mode"), L"1 RS232 Quorix");
    EXPECT_EQ(Screen().keys[FncKeys::F5], L"");
    Press({KEY_F3});
    EXPECT_EQ(Value(L"Baud Rate"), L"19200");
}

class BrokenPort : public Interfaces {
protected:
    BrokenPort() { m_strTarget = "/dev/no-such-line"; }
};

TEST_F(BrokenPort, IsRefusedBeforeAnythingIsSwitchedOff)
{
    if (Screen().modal)
        Press({KEY_ENTER});
    OpenAt(INTERFACES, NIT_ExportJob);
    Press({KEY_F5});
    Answer(L"cannot be reached", L"OK");
    EXPECT_FALSE(IsOn(NIT_ExportJob));
}

class SideCover : public Interfaces {
protected:
    SideCover()
    {
        Fit("HWOptionKBXHotshoe", true);
        Fit("HWOptionKBXBluetooth", true);
    }
};

TEST_F(SideCover, NetworkPortsHaveTheirOwnAddressAndGoWithTheInternet)
{
    Do([] { Switch(NIT_Internet, true, 3); });
    OpenAt(INTERFACES, NIT_ExportJob);
    Press({KEY_F3});
    Choose(L"Use Interface", L"Yes");
    Choose(L"Port", L"NET2");
    Cont();
    EXPECT_EQ(Row(L"Export Job"), L"NET2 Internet");
    EXPECT_EQ(Row(L"Internet"), L"3(BT) <Port 3>");
    EXPECT_EQ(Row(L"ZephStation"), L"no row");
    Press({KEY_F4});
    Fill(L"IP Address", L"10.0.0.7");
    Press({KEY_F1, KEY_F1});

    OpenAt(STATUS, NIT_ExportJob);
    EXPECT_EQ(Row(L"ZephStation"), L"- -");
    Press({KEY_F5});
    EXPECT_EQ(Value(L"IP Address"), L"10.0.0.7");
    EXPECT_EQ(DevicesModelC::GetNetPortDevice(6)->getLinkSettings().strAddress, L"0.0.0.0");
    Press({KEY_F1, KEY_DOWN, KEY_DOWN, KEY_F3}, L"Not connected");
    Press({KEY_F1, KEY_F1});

    OpenAt(INTERFACES, NIT_Internet);
    Press({KEY_F5});
    EXPECT_FALSE(IsOn(NIT_Internet) || IsOn(NIT_ExportJob));
}

TEST_F(SideCover, AllOnNetworkPortsGoWithTheInternetHoweverItIsSwitchedOff)
{
    for (const bool isOnItsScreen : {false, true}) {
        Do([] {
            Switch(NIT_Internet, true, 3);
            Switch(NIT_ExportJob, true, 6);
            Switch(NIT_PositionOutput, true, 7);
        });
        OpenAt(INTERFACES, NIT_Internet);
        Press({isOnItsScreen ? KEY_F3 : KEY_F5});
        if (isOnItsScreen) {
            Choose(L"Use Interface", L"No");
            Cont();
        }
        EXPECT_FALSE(IsOn(NIT_Internet) || IsOn(NIT_ExportJob) || IsOn(NIT_PositionOutput)) << isOnItsScreen;
        EXPECT_TRUE(IsOn(NIT_Quorix)) << "on the cable";
        Cont();
    }

    // It was off before
    Do([] { Switch(NIT_ExportJob, true, 6); });
    OpenAt(INTERFACES, NIT_Internet);
    Press({KEY_F3});
    Cont();
    EXPECT_TRUE(IsOn(NIT_ExportJob));
}

TEST_F(SideCover, InternetGoesThroughAPhone)
{
    OpenAt(INTERFACES, NIT_Internet);
    Press({KEY_F3});
    Choose(L"Use Interface", L"Yes");
    ChooseDevice(L"GSM");
    Cont();
    Answer(L"QuorIX Mode", L"YES");
    EXPECT_EQ(Row(L"Internet"), L"1 GSM");
    EXPECT_TRUE(IsOn(NIT_Internet) && !IsOn(NIT_Quorix));
}

TEST_F(SideCover, PlainInterfacesStoreByContAndShowItAgain)
{
    Give(CCF::PROP_REMOTE);
    for (const auto& [type, title] : {std::pair(NIT_ZephAntenna, L"ZephAntenna"),
                                      {NIT_ExportJob, L"Export Job"},
                                      {NIT_RealTime, L"Real-Time Mode"},
                                      {NIT_Internet, L"Internet"}})
    {
        SCOPED_TRACE(UTL::ToUtf8(title));
        OpenAt(INTERFACES, type);
        for (const bool isKept : {false, true}) {
            Press({KEY_F3});
            EXPECT_EQ(Screen().title, title);
            Choose(L"Use Interface", L"Yes");
            Choose(L"Port", L"Port 3(BT)");
            isKept ? Cont() : Quit();
            EXPECT_EQ(IsOn(type), isKept);
        }
        Press({KEY_F3});
        EXPECT_EQ(Value(L"Use Interface"), L"Yes");
        EXPECT_EQ(Value(L"Port"), L"Port 3(BT)");
        Choose(L"Use Interface", L"No");
        Cont();
        EXPECT_FALSE(IsOn(type));
        Cont();
    }
}

TEST_F(SideCover, RadioHandleThatIsNotThereIsAskedAgain)
{
    Do([] {
        DevicesModelC::PutDeviceOnPort(DevicesModelC::FindDevice(L"WG6271"), 2, {});
        Switch(NIT_Tlk, true, 2);
    });
    OpenAt(INTERFACES, NIT_Tlk);
    Press({KEY_F4});
    Answer(L"WG6271 is not ready", L"RETRY");
    Answer(L"WG6271 is not ready", L"ABORT");
    EXPECT_EQ(Screen().title, L"Interfaces");
}
} // namespace
