#include "Baselink/ApplCommunicator.h"
#include "Baselink/GnssAntenna.h"
#include "Baselink/Sensor.h"
#include "NimboCore/Ports/BelosWmxPortController.h"
#include "NimboCore/Ports/DeviceControllers.h"
#include "NimboCore/Ports/NimboInterfController.h"
#include "NimboCore/Ports/NimboPortController.h"
#include "NimboCore/Ports/Test/TestPartner.h"
#include "NimboCore/Settings/Test/TestInstrument.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Sensorik/Common/Test/ReservedPort.h"

namespace {
using namespace NCF;
using namespace NCF::ITF;
using NDV::LB2::Encode;
using testing::ElementsAre;

bool Eventually(const std::function<bool()>& fn)
{
    for (int i = 0; i < 2000 && !fn(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return fn();
}

class Ports : public TestInstrumentC {
protected:
    void StartWithSideCover()
    {
        SetOption("HWOptionKBXHotshoe", true);
        SetOption("HWOptionKBXBluetooth", true);
        Start();
    }

    static NimboInterfControllerC& Interfaces() { return *Configurator().getNimboInterfaceController(); }
    static bool HasPower(unsigned char ucPort) { return Interfaces().getSerialPort(ucPort, false)->hasPower(); }
    static void AttachUnit(bool bAttached) { BSS::HAL::SimulationC::Instance().AttachRemoteControl(bAttached); }

    static RetCodeT Write(unsigned char ucPort, std::string_view str)
    {
        return Interfaces().writeToPort(ucPort, reinterpret_cast<const unsigned char*>(str.data()), str.size());
    }

    template <class Record>
    static RetCodeT Use(unsigned char ucPort, bool bInUse = true)
    {
        return Change<Record>([=](Record& o) {
            o.m_vecItems.resize(1);
            o.m_vecItems[0].m_bInUse = bInUse;
            o.m_vecItems[0].m_uiRS232PortNum = ucPort;
        });
    }

    static NimboPortControllerC& PortController()
    {
        return dynamic_cast<NimboPortControllerC&>(*Interfaces().getPortController());
    }
    static CCF::ITF::DevicePtrT Device(const wchar_t* szName)
    {
        return Interfaces().getDeviceCollection().findByName(szName);
    }

    // Waits for so many bytes.
    static std::string Take(CDV::ScanControllerC& oListener, std::size_t unLength)
    {
        std::string strHeard;
        Eventually([&] { return (strHeard += oListener.take()).size() >= unLength; });
        return strHeard;
    }

    static std::vector<int> List()
    {
        CCF::ITF::PortListC vecInfos;
        Interfaces().getPortList(vecInfos);
        std::vector<int> vecPorts;
        for (const auto& o : vecInfos)
            vecPorts.push_back(o.ucPort);
        return vecPorts;
    }
};

TEST_F(Ports, ComeWithTheSideCover)
{
    Start();
    EXPECT_THAT(List(), ElementsAre(0, 1));
    EXPECT_EQ(Configurator().setGpsMode(true), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(Use<QuorixConfigC>(3), CPI::RC_FAILED);
    EXPECT_TRUE(Interfaces().hasQuorix(1)) << "back where it was";

    BSS::HAL::SimulationC::Instance().FitSideCover(true, false);
    EXPECT_THAT(List(), ElementsAre(0, 1, 3));
    EXPECT_EQ(Use<QuorixConfigC>(3), RC_OK);
    EXPECT_TRUE(HasPower(3) && !Interfaces().hasQuorix(1));
    BSS::HAL::SimulationC::Instance().FitSideCover(true, true);
    EXPECT_THAT(List(), ElementsAre(0, 1, 2, 3, 4, 6, 7, 8));
    EXPECT_EQ(Interfaces().getRelPort(7), 1);
    EXPECT_EQ(Use<QZFOutputConfigC>(4), CPI::RC_FAILED) << "the antenna's own";
    Interfaces().setNetworkFlags(NimboInterfControllerC::NETWORK_ENABLED, false);
    EXPECT_THAT(List(), ElementsAre(0, 1, 2, 3, 4));

    SetOption("HWOptionKBXBluetooth", false);
    Start();
    EXPECT_TRUE(Get<QuorixConfigC>().m_vecItems.empty());
}

// It is put on while the start looks at what the Bluetooth cover has brought.
TEST_F(Ports, ComeWithAnAntennaThatIsPutOnWhileTheyAreBeingMade)
{
    using BSS::HAL::GnssAntennaC;
    SetOption("HWOptionKBXBluetooth", true);
    OBS::ObserverC oFirstDevice(
        [](unsigned short, unsigned long) {
            if (!GnssAntennaC::IsAttached())
                GnssAntennaC::Attach(true);
        },
        OBS::UM_DIRECT);
    Start([&] { oFirstDevice.Attach(Interfaces().getDeviceSubject()); });
    EXPECT_THAT(List(), ElementsAre(0, 1, 2, 3, 4, 6, 7, 8));
    EXPECT_TRUE(PortController().isZephAntennaAttached());
}

TEST_F(Ports, AreSharedOnlyByOutputCommandsAndRemoteControl)
{
    BSS::UTI::RegistryC::Instance().SetString("Ports", "Port0", "/no/such/terminal");
    Start();
    EXPECT_EQ(Use<QZFOutputConfigC>(1), RC_OK);
    EXPECT_EQ(Use<TlkConfigC>(1), RC_OK);
    EXPECT_EQ(Configurator().IsPortUsed(1), CCF::ITF::QZF_OUTPUT_USE | CCF::ITF::TLK_USE | CCF::ITF::QUORIX_USE);
    RemoteInstrumentConfigItemC oItem;
    oItem.m_bInUse = true;
    oItem.m_uiRS232PortNum = 1;
    EXPECT_EQ(Change<RemoteInstrumentConfigC>([&](auto& o) { o.setConfigItem(oItem); }), CPI::RC_FAILED);
    EXPECT_EQ(Use<QuorixConfigC>(0), CPI::RC_FAILED) << "its line cannot be opened";
    EXPECT_EQ(Interfaces().removeInterface(CDV::NUM_INTERF), CPI::RC_FAILED);

    EXPECT_TRUE(Configurator().getRS232Port(1, true));
    EXPECT_FALSE(Configurator().getRS232Port(1, true));
    EXPECT_EQ(Configurator().releaseRS232Port(1), RC_OK);
    EXPECT_TRUE(Configurator().getRS232Port(1, true));
    EXPECT_EQ(Configurator().releaseRS232Port(5), CPI::RC_FAILED);
}

TEST_F(Ports, CarryDataRecordsAndTheirAcknowledgements)
{
    const PartnerC oReceiver(1);
    BSS::UTI::RegistryC::Instance().SetString("Ports", "Port0",
                                              "file:" + std::filesystem::absolute(Path("records.txt")).string());
    std::filesystem::create_directories(Path(""));
    Start();
    ASSERT_EQ(Use<QZFOutputConfigC>(1), RC_OK);
    EventsC oAcknowledged(CMN::CommonSystemAccessorC::getQuorixController()->getAcknowledgeSubject());
    for (const bool bWithCommands : {true, false}) {
        ASSERT_EQ(Use<QuorixConfigC>(1, bWithCommands), RC_OK);
        EXPECT_EQ(Write(1, "110001+A1 \r\n"), RC_OK);
        EXPECT_TRUE(oReceiver.Hears("110001+A1 \r\n"));
        oReceiver.Say("?\r\n");
        EXPECT_EQ(oAcknowledged.Next(), EventsC::EventT(0, 1));
    }
    EXPECT_TRUE(Write(0, "first\n") == RC_OK && Write(0, "second\n") == RC_OK);
    EXPECT_EQ(Load("records.txt"), "first\nsecond\n");
}

TEST_F(Ports, CarryRemoteCommandsInsideTheLinkOfTheRemoteControlUnit)
{
    const auto InLink = [](const std::string& str) { return Encode({NDV::LB2::COMMANDS, str}); };
    ASSERT_EQ(InLink("1000\n"), std::string("\xB2\1\0\5\0"
                                            "1000\n\xDA\x61",
                                            12));
    const PartnerC oUnit(1);
    Start();
    EXPECT_TRUE(oUnit.GetsAnswer());

    ASSERT_EQ(Use<TlkConfigC>(1), RC_OK);
    oUnit.Say("1000\n\xB2\1\1\xFF\xFF" + InLink("9\n").replace(5, 1, "8") + InLink("10") + InLink("00\n"));
    EXPECT_TRUE(oUnit.Hears(InLink("0\r\n"))) << "only whole frames count";
    EXPECT_EQ(Interfaces().sendOnTlkPort(0, 1, nullptr, 0, 0), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(Interfaces().sendOnTlkPort(0, 0, nullptr, 0, 2), CPI::RC_FAILED);

    CPI::ApplCommunicatorC& oMessages = *CPI::Sensor()->GetApplCommunicator();
    unsigned short unHandle = oMessages.GetLatestApplMessageHnd();
    ASSERT_EQ(oMessages.WriteApplMessage(1, {}, "hello", 5), RC_OK);
    const std::string strFrame = oUnit.Hear(5 + 13 + 2);
    EXPECT_EQ(strFrame.substr(0, 7), std::string("\xB2\2\0\15\0AM", 7));
    oUnit.Say(strFrame);
    EXPECT_EQ(oMessages.WaitForNextApplMessage(unHandle, 20000, unHandle), RC_OK);

    ASSERT_EQ(Use<TlkConfigC>(1, false), RC_OK);
    EXPECT_TRUE(oUnit.GetsAnswer());
    ASSERT_EQ(Use<TlkConfigC>(1), RC_OK);
    Interfaces().stop(BSS::TSK::PM_NORMAL);
    EXPECT_TRUE(oUnit.Hears(Encode({NDV::LB2::CLOSING, std::string(50, '\0')})));
}

TEST_F(Ports, SendWholeRecordsOrNoneToAPartnerThatDoesNotRead)
{
    const PartnerC oSlow(1);
    Start();
    const auto Record = [](int i) { return std::string(333, static_cast<char>('a' + i % 26)); };
    int iTaken = 0;
    RetCodeT lCode = RC_OK;
    while (iTaken < 10000 && (lCode = Write(1, Record(iTaken))) == RC_OK)
        ++iTaken;
    EXPECT_EQ(lCode, CPI::RC_OVERFLOW);
    for (int i = 0; i < iTaken; ++i)
        ASSERT_TRUE(oSlow.Hears(Record(i))) << i;
    EXPECT_TRUE(Write(1, "next") == RC_OK && oSlow.Hears("next"));
}

TEST_F(Ports, WatchOverTheRemoteControlUnit)
{
    Start();
    ASSERT_EQ(Use<TlkConfigC>(1), RC_OK);
    EventsC oSystem(&NMN::NimboSystemAccessorC::getNimboSystemController()->getSubject());
    EventsC oVersion(Interfaces().getRemoteControllerVersionSubject());
    CCF::RxVersionInfoT oInfo{};

    Interfaces().requestDeviceDetected(1, 5); // and never attaches
    EXPECT_EQ(oSystem.Next(), EventsC::EventT(1, 1 << 16 | 5));
    EXPECT_EQ(oSystem.Next(), EventsC::EventT(0, 1 << 16));
    EXPECT_FALSE(Interfaces().isRemoteControllerPort(1) || Configurator().getRxVersionInfo(oInfo));
    EXPECT_EQ(Write(1, "lost"), CPI::RC_NOT_OPEN);

    AttachUnit(true);
    EXPECT_EQ(oVersion.Next(), EventsC::EventT(1, 0));
    EXPECT_TRUE(Interfaces().isRemoteControllerPort(1) && Configurator().getRxVersionInfo(oInfo));
    EXPECT_EQ(Write(1, "back"), RC_OK);
    AttachUnit(false);
    EXPECT_EQ(oVersion.Next(), EventsC::EventT(0, 0));
    EXPECT_EQ(Write(1, "mine"), RC_OK) << "it did not speak through the cable";
}

TEST_F(Ports, PowerTheHotShoeWhileItsDeviceIsNeeded)
{
    AttachUnit(true);
    StartWithSideCover();
    EXPECT_EQ(Interfaces().getDeviceIdConnected(2), 7);
    EXPECT_FALSE(HasPower(2));
    ASSERT_EQ(Use<TlkConfigC>(2), RC_OK);
    EXPECT_TRUE(HasPower(2));

    const auto oBegin = std::chrono::steady_clock::now();
    ASSERT_EQ(Use<TlkConfigC>(2, false), RC_OK);
    EXPECT_TRUE(Eventually([] { return !HasPower(2); }));
    EXPECT_GE(std::chrono::steady_clock::now() - oBegin, std::chrono::milliseconds(500)) << "the unit is let go first";
    ASSERT_EQ(Use<QuorixConfigC>(2), RC_OK);
    EXPECT_TRUE(Eventually([] { return HasPower(2); })) << "after its rest";

    SetProperty(207); // an edition without accessories
    Interfaces().reportDevice(2, 7, true);
    EXPECT_FALSE(HasPower(2));
    EXPECT_EQ(Interfaces().setPortUsage(5, true), CPI::RC_NOT_AVAILABLE);
}

TEST_F(Ports, PowerTheAntennaInGnssModeAndForAWhileAfter)
{
    const PartnerC oAntenna(4);
    StartWithSideCover();
    Interfaces().reportDevice(4, 8, true);
    EXPECT_TRUE(Configurator().isZephAntennaAttached() && HasPower(4) && !Configurator().getGpsMode());
    EXPECT_TRUE(oAntenna.Hears("am\r"));

    ASSERT_EQ(Configurator().setGpsMode(true), RC_OK);
    Interfaces().setZephAntennaOffDelay(20);
    EXPECT_TRUE(Configurator().getGpsMode() && HasPower(4));
    ASSERT_EQ(Configurator().setGpsMode(false), RC_OK);
    EXPECT_TRUE(Eventually([] { return !HasPower(4); }));

    ASSERT_EQ(Change<PowerConfigC>([](auto& o) { o.enableGpsModePowerOff(false); }), RC_OK);
    EXPECT_TRUE(HasPower(4));
    ASSERT_EQ(Configurator().resetGpsMode(), RC_OK);
    EXPECT_FALSE(HasPower(4));
    EXPECT_EQ(Configurator().switchRemoteZephAntenna(true), CPI::RC_NOT_AVAILABLE);

    SetProperty(207);
    Change<PowerConfigC>([](auto&) {});
    EXPECT_FALSE(HasPower(4));
}

TEST_F(Ports, OfAFieldControllerTakeTurnsOnOneLine)
{
    struct CorrectionsC : CDV::InterfaceBaseC {
        CDV::InterfaceKindT getKind() const override { return CDV::RTME_IN_INTERF; }
    };
    struct AntennaC : RemoteGpsControllerI {
        explicit AntennaC(BSS::TSK::SemaphoreC& o) : oSwitchedOn(o) {}
        RetCodeT setMode(long lMode) override { return lMode == GPS_ON ? oSwitchedOn.signal() : void(), RC_OK; }
        bool isAntennaAttached() override { return true; }
        BSS::TSK::SemaphoreC& oSwitchedOn;
    };
    Start();
    SensorTypePropertiesC oProperties;
    oProperties.setProperty(oProperties.FIELD_CONTROLLER, true);
    OBS::SubjectC oConnection;
    BSS::TSK::SemaphoreC oSwitchedOn;
    NimboInterfControllerC o(Configurator().getCommandTask());
    o.setSensorTypeProperties(&oProperties);
    o.createPortController();
    auto& oPorts = dynamic_cast<BelosWmxPortControllerC&>(*o.getPortController());
    oPorts.setSensorConnectionSubject(&oConnection);
    o.setRemoteGpsController(std::make_unique<AntennaC>(oSwitchedOn));

    ASSERT_EQ(o.addInterface(0, std::make_unique<CorrectionsC>()), RC_OK);
    EXPECT_EQ(oPorts.conflictCheck(2, CDV::REMOTE_INSTRUMENT_INTERF), RC_OK);
    EXPECT_EQ(oPorts.conflictCheck(2, CDV::QUORIX_INTERF), CPI::RC_FAILED);
    EXPECT_EQ(oPorts.conflictCheck(0, CDV::REMOTE_INSTRUMENT_INTERF), RC_OK); // the corrections give way
    EXPECT_FALSE(o.hasSharedPortCompetition());
    ASSERT_EQ(o.addInterface(2, std::make_unique<NDV::RemoteInstrumentInterfaceC>(nullptr, nullptr, 2)), RC_OK);
    EXPECT_TRUE(o.hasSharedPortCompetition() && o.getSerialPort(2, false)->hasPower());

    ASSERT_EQ(o.setGpsMode(GPS_ON), RC_OK);
    EXPECT_TRUE(o.getSerialPort(0, false)->hasPower() && !o.getSerialPort(2, false)->hasPower());
    EXPECT_EQ(oSwitchedOn.wait(0), CPI::RC_TIME_OUT);
    oConnection.Notify(1); // the instrument is heard again
    EXPECT_EQ(oSwitchedOn.wait(20000), RC_OK);
}

TEST_F(Ports, GetTheControllersOfTheirDevices)
{
    const PartnerC oRadio(1);
    Start();
    CCF::ITF::DeviceProxyCollectionC& oDevices = Interfaces().getDeviceCollection();
    const CCF::ITF::DevicePtrT poDevice = oDevices.findByName(L"Dravel");
    auto& oDravel = dynamic_cast<DravelProxyC&>(*poDevice);
    EXPECT_EQ(oDravel.switchToDataMode(), CPI::RC_NOT_AVAILABLE);

    ASSERT_EQ(Configurator().activateUserConfigSet(L"WMX6271 Dravel"), RC_OK);
    auto* poController = dynamic_cast<NDV::COM::RadioDravelControllerC*>(Interfaces().getDeviceController(1));
    ASSERT_TRUE(poController);
    EXPECT_TRUE(oDravel.startSwitchToCommandMode() == RC_OK && oDravel.endSwitchToCommandMode() == RC_OK &&
                poController->isInCommandMode());
    EXPECT_TRUE(oDravel.switchToDataMode() == RC_OK && !poController->isInCommandMode());
    ASSERT_EQ(Use<TlkConfigC>(1, false), RC_OK);
    EXPECT_EQ(Get<TlkConfigC>().m_vecItems.at(0).m_strDevice, L"Dravel");

    ASSERT_EQ(oDevices.remove(oDevices.findByName(L"Marnel")), RC_OK);
    SetProperty(214); // the road edition
    EXPECT_EQ(oDevices.addFactoryDevices(L"Marnel"), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(oDevices.addFactoryDevices(L"WG15"), RC_OK);
    SetProperty(208);
    CCF::ITF::DevicePtrT poNew;
    EXPECT_EQ(NimboDeviceProxyFactoryC().generateProxy({111, L"Dravel"}, poNew), CPI::RC_NOT_AVAILABLE);
    EXPECT_EQ(NimboDeviceProxyFactoryC().generateProxy({125, L"Torvad"}, poNew), RC_OK);
}

TEST_F(Ports, TellVisitorsTheKindOfTheirDevices)
{
    struct GeneralC : CCF::ITF::DeviceProxyVisitorC {
        void visitRadio(CCF::ITF::RadioProxyC* po) override { vecRadios.push_back(po->getDeviceType()); }
        std::vector<int> vecRadios;
    } oGeneral;
    struct OwnC : NimboDeviceProxyVisitorC {
        void visitRadio(CCF::ITF::RadioProxyC* po) override { vecRadios.push_back(po->getDeviceType()); }
        void visitWavegrip16(Wavegrip16ProxyC* po) override { vecWireless.push_back(po->getDeviceType()); }
        std::vector<int> vecRadios, vecWireless;
    } oOwn;
    Start();
    Start(); // from the list
    for (const CCF::ITF::DevicePtrT& poDevice : Interfaces().getDeviceCollection().getDevices()) {
        poDevice->accept(&oGeneral);
        poDevice->accept(&oOwn);
    }
    EXPECT_THAT(oGeneral.vecRadios, ElementsAre(2003, 2006));
    EXPECT_THAT(oOwn.vecRadios, ElementsAre(2002, 2007, 2003, 2006));
    EXPECT_THAT(oOwn.vecWireless, ElementsAre(2009, 2015));
    auto& oHandle = dynamic_cast<LyrenDeviceProxyC&>(*Interfaces().getDeviceCollection().findByName(L"WG17"));
    EXPECT_EQ(oHandle.getLyrenData(), (CCF::ITF::LyrenDataT{"WG_", 7978, 0, 2, 3, 0, 0, 6}));
}

TEST_F(Ports, AskTheRemoteControlUnitForItsVersion)
{
    const PartnerC oUnit(1);
    Start();
    ASSERT_EQ(Use<TlkConfigC>(1), RC_OK);
    EventsC oVersion(Interfaces().getRemoteControllerVersionSubject());
    Interfaces().setDeviceAttached(1, true);
    Interfaces().requestDeviceDetected(1, 0);
    const std::string strQuery = Encode({3, ""});
    EXPECT_TRUE(oUnit.Hears(strQuery + strQuery)) << "again, until it answers";

    std::string strRecord("\3\0\x0B\1\x2A\0Unit", 10);
    oUnit.Say(Encode({3, std::string(259, '\7')}));
    strRecord.resize(260);
    oUnit.Say(Encode({3, strRecord}));
    ASSERT_EQ(oVersion.Next(), EventsC::EventT(1, 0));
    CCF::RxVersionInfoT oInfo{};
    EXPECT_TRUE(Configurator().getRxVersionInfo(oInfo));
    EXPECT_TRUE(oInfo.ucKind == 3 && oInfo.unVersion == 267 && oInfo.unRelease == 42);
    EXPECT_THAT(Interfaces().getRemoteControllerVersionBytes().value(), testing::ElementsAreArray(strRecord));
}

TEST_F(Ports, TellOfTheUnitsDataAndOfTheirEnd)
{
    const PartnerC oUnit(1);
    Start();
    ASSERT_EQ(Use<TlkConfigC>(1), RC_OK);
    EventsC oTraffic(&NMN::NimboSystemAccessorC::getNimboStatusController()->m_oTLKDataSubject);
    for (int i = 0; i < 2; ++i) {
        oUnit.Say("x");
        EXPECT_EQ(oTraffic.Next(), EventsC::EventT(1, 0));
        EXPECT_EQ(oTraffic.Next(), EventsC::EventT(0, 0));
    }
}

TEST_F(Ports, SendNothingToAUnitThatTakesADownload)
{
    const PartnerC oUnit(1);
    AttachUnit(true);
    Start();
    ASSERT_EQ(Use<TlkConfigC>(1), RC_OK);
    for (const unsigned char ucMessage : {'a', 'b', 'c'}) {
        Interfaces().setDownloadMode(1, ucMessage == 'b');
        EXPECT_EQ(Interfaces().sendToRemoteControllers(&ucMessage, 1), RC_OK);
    }
    EXPECT_TRUE(oUnit.Hears(Encode({NDV::LB2::APPLICATION, "a"}) + Encode({NDV::LB2::APPLICATION, "c"})));
}

TEST_F(Ports, AreScannedOneAtATimeInPlaceOfTheirInterfaces)
{
    auto poVanishing = std::make_unique<PartnerC>(0);
    const PartnerC oComputer(1);
    Start();
    CDV::ScanControllerC& oScan = Interfaces().getScanController();
    ASSERT_EQ(Interfaces().setScanPort(1), RC_OK);
    oComputer.Say("9999\n");
    EXPECT_EQ(Take(oScan, 5), "9999\n");
    EXPECT_EQ(Interfaces().setScanPort(3), CPI::RC_FAILED);

    ASSERT_EQ(Interfaces().setScanPort(0), RC_OK);
    EXPECT_TRUE(oComputer.GetsAnswer());
    poVanishing->Say("station 7");
    EXPECT_EQ(Take(oScan, 9), "station 7");
    poVanishing.reset();
    EXPECT_TRUE(Eventually([] { return !Interfaces().getSerialPort(0, false)->hasCarrier(); }));

    ASSERT_EQ(Interfaces().setScanPort(1), RC_OK);
    Interfaces().clearScanPort();
    EXPECT_TRUE(oComputer.GetsAnswer());
    EXPECT_EQ(oScan.take(), "");
}

TEST_F(Ports, LogCorrectionsAndReplayThemInPlaceOfThePort)
{
    const PartnerC oReference(0);
    CDV::ScanControllerC oEngine;
    Start();
    const std::string strCorrections("\xD3\0\3\r\n\x1A\xFF", 7);
    Interfaces().setFileLogger(std::make_shared<CDV::FileLoggerC>(Path("corrections.log")));
    ASSERT_EQ(Interfaces().addInterface(0, std::make_unique<CDV::CorrectionInputC>(oEngine)), RC_OK);
    oReference.Say(strCorrections);
    EXPECT_EQ(Take(oEngine, 7), strCorrections);
    EXPECT_EQ(Load("corrections.log"), strCorrections);
    EventsC oEnd(Interfaces().getCorrectionsEndSubject());
    ASSERT_EQ(Interfaces().removeInterface(CDV::RTME_IN_INTERF), RC_OK);
    EXPECT_EQ(oEnd.Next(), EventsC::EventT(0, 0));

    const auto poReplay = std::make_shared<CDV::ReplayDispatcherC>(Path("corrections.log"));
    Interfaces().setFileLogger(nullptr);
    Interfaces().setReplayDispatcher(poReplay);
    ASSERT_EQ(Interfaces().addInterface(0, std::make_unique<CDV::CorrectionInputC>(oEngine)), RC_OK);
    EXPECT_FALSE(Interfaces().getInterface(0, CDV::RTME_IN_INTERF)->getReader());
    EXPECT_TRUE(poReplay->dispatch(4) == 4 && poReplay->dispatch(2) == 2);
    EXPECT_EQ(oEngine.take(), strCorrections.substr(0, 6));
    ASSERT_EQ(Interfaces().removeInterface(CDV::RTME_IN_INTERF), RC_OK);
    EXPECT_EQ(poReplay->dispatch(4), 0);
    EXPECT_FALSE(CDV::FileLoggerC("/no/such/folder/log").isGood());
}

TEST_F(Ports, WithABridgeAreOpenOnlyForAnInterface)
{
    const PartnerC oComputer(3);
    StartWithSideCover();
    CCF::ITF::DevicePtrT poBridge;
    EXPECT_EQ(Interfaces().createBridgeDevice(poBridge, 5, 1), CPI::RC_NOT_AVAILABLE);
    ASSERT_EQ(Interfaces().createBridgeDevice(poBridge, 5, 3), RC_OK);
    ASSERT_EQ(Interfaces().attachDevice(3, poBridge), RC_OK);
    const CDV::COM::ExtSioPortC& oLine = *Interfaces().getSerialPort(3, false);
    EXPECT_FALSE(oLine.isOpen());

    ASSERT_EQ(Use<QuorixConfigC>(3), RC_OK);
    EXPECT_TRUE(oComputer.GetsAnswer());
    ASSERT_EQ(Use<QuorixConfigC>(3, false), RC_OK);
    EXPECT_FALSE(oLine.isOpen());
    ASSERT_EQ(Interfaces().releasePortDevice(3), RC_OK);
    EXPECT_TRUE(oLine.isOpen());
}

TEST_F(Ports, HandACallOnWhileItHasItsCarrierAndHangUpWithTheirInterface)
{
    auto poModem = std::make_unique<PartnerC>(1);
    Start();
    const CCF::ITF::DevicePtrT poFirst = Device(L"GSM"), poSecond = UTL::MakeRef<CCF::ITF::PhoneProxyC>(nullptr);
    ASSERT_EQ(Interfaces().attachDevice(1, poFirst), RC_OK);
    ASSERT_EQ(Interfaces().attachDevice(1, poSecond), RC_OK);
    EXPECT_FALSE(poSecond->isConnected()) << "nobody has dialled";
    poSecond->setConnected(true);
    ASSERT_EQ(Interfaces().attachDevice(1, poFirst), RC_OK);
    EXPECT_TRUE(poFirst->isConnected() && !poSecond->isConnected());
    EXPECT_TRUE(Write(1, "on") == RC_OK && poModem->Hears("on"));

    ASSERT_EQ(Interfaces().removeInterface(CDV::QUORIX_INTERF), RC_OK);
    EXPECT_TRUE(poModem->Hears("+++ATH\r") && !poFirst->isConnected());

    poFirst->setConnected(true);
    poModem.reset();
    ASSERT_TRUE(Eventually([] { return !Interfaces().getSerialPort(1, false)->hasCarrier(); }));
    ASSERT_EQ(Interfaces().attachDevice(1, poSecond), RC_OK);
    EXPECT_FALSE(poSecond->isConnected());
}

TEST_F(Ports, OfTheNetworkListenWhereTheirDeviceSays)
{
    const ReservedPortC oPlace, oTaken;
    oTaken.Occupy();
    const auto IsHeard = [&] {
        const int iLine = oPlace.Connect();
        const bool bScanned = Interfaces().setScanPort(7) == RC_OK && ::write(iLine, "net", 3) == 3 &&
                              Take(Interfaces().getScanController(), 3) == "net";
        ::close(iLine);
        return bScanned;
    };
    StartWithSideCover();
    const CCF::ITF::DevicePtrT poDevice = Interfaces().getDeviceCollection().getNetPortDevice(2);
    poDevice->getLinkSettings().ulTcpPort = oPlace.Number();
    ASSERT_EQ(Interfaces().updateDevice(poDevice), RC_OK);
    EXPECT_TRUE(IsHeard());
    Interfaces().setNetworkFlags(2, false);
    EXPECT_TRUE(IsHeard()) << "another flag";
    Interfaces().setNetworkFlags(3, false);
    EXPECT_THROW(oPlace.Connect(), std::runtime_error);
    Interfaces().setNetworkFlags(1, true);
    EXPECT_TRUE(IsHeard());

    EXPECT_EQ(Interfaces().setNetPortConfig(2, {.ulInUse = 0, .ulTcpPort = oPlace.Number()}), RC_OK);
    EXPECT_THROW(oPlace.Connect(), std::runtime_error);
    EXPECT_EQ(Interfaces().setNetPortConfig(2, {.ulTcpPort = oTaken.Number()}), CPI::RC_FAILED);
    EXPECT_EQ(Interfaces().setNetPortConfig(2, {.ulTcpPort = 0x10000}), CPI::RC_INVALID_VALUE);
    EXPECT_EQ(Interfaces().setNetPortConfig(4, {}), CPI::RC_NOT_AVAILABLE);
    Start();
    EXPECT_TRUE(IsHeard());
}

TEST_F(Ports, CanHavePowerOnlyInGnssMode)
{
    StartWithSideCover();
    Interfaces().setZephAntennaOffDelay(0);
    ASSERT_EQ(PortController().setUsageCode(3, NimboPortControllerC::WITH_GNSS), RC_OK);
    ASSERT_EQ(Configurator().setGpsMode(true), RC_OK);
    EXPECT_FALSE(HasPower(3)) << "no interface";
    ASSERT_EQ(Use<QuorixConfigC>(3), RC_OK);
    EXPECT_TRUE(HasPower(3));
    PortController().setUsageCode(3, NimboPortControllerC::AS_IT_IS);
    ASSERT_EQ(Configurator().setGpsMode(false), RC_OK);
    EXPECT_TRUE(HasPower(3));
    PortController().setUsageCode(3, NimboPortControllerC::WITH_GNSS);
    EXPECT_FALSE(HasPower(3));
    EXPECT_EQ(PortController().setUsageCode(1, NimboPortControllerC::WITH_GNSS), CPI::RC_NOT_AVAILABLE);
}

TEST_F(Ports, TellTheirLineOfAnAcceptedHandle)
{
    StartWithSideCover();
    const CCF::ITF::HardwareLineC& oLine = PortController().getPort(2)->getHardwareLine();
    Interfaces().reportDevice(2, 251, true);
    EXPECT_TRUE(oLine.hasAccessoryPower() && !oLine.isDeviceAttached()) << "a test adaptor";
    Interfaces().reportDevice(2, 31, true);
    EXPECT_TRUE(!oLine.hasAccessoryPower() && oLine.isDeviceAttached());
    Interfaces().reportDevice(2, 31, false);
    EXPECT_FALSE(oLine.isDeviceAttached());
    Interfaces().reportDevice(2, 54, true); // of another edition
    EXPECT_FALSE(oLine.isDeviceAttached());
}

TEST_F(Ports, KeepTheSettingsOfAWirelessHandleAndHangUpBeforeThePowerGoes)
{
    using CDV::COM::CDDevControllerC;
    const PartnerC oHandle(2);
    StartWithSideCover();
    const auto Power = [](bool bOn) {
        PortController().setUsageCode(2, bOn ? NimboPortControllerC::SWITCHED_ON : NimboPortControllerC::SWITCHED_OFF);
        return Eventually([=] { return HasPower(2) == bOn; });
    };
    const auto Stored = []() -> auto&
    {
        return dynamic_cast<LyrenDeviceProxyC&>(*Device(L"WG16")).getLyrenData();
    };
    ASSERT_EQ(Interfaces().attachDevice(2, Device(L"WG16")), RC_OK);
    ASSERT_EQ(Interfaces().attachLayer2Device(2, Device(L"GSM")), RC_OK);
    auto& oWireless = dynamic_cast<CDV::COM::LyrenDeviceControllerC&>(*Interfaces().getDeviceController(2));
    auto& oPhone = dynamic_cast<CDDevControllerC&>(*Interfaces().getLayer2DeviceController(2));
    Interfaces().reportDevice(2, 42, true);
    Stored().ulRemotePeers = 2;
    ASSERT_TRUE(Power(true));
    EXPECT_EQ(oWireless.getSettings().ulRemotePeers, 2u);

    oWireless.getSettings().strNamePrefix = "Site_";
    Device(L"GSM")->setConnected(true);
    ASSERT_TRUE(Power(false));
    EXPECT_TRUE(oHandle.Hears("+++ATH\r") && oPhone.getState() == CDDevControllerC::READY);
    ASSERT_TRUE(Power(true) && Power(false));
    EXPECT_EQ(oPhone.getState(), CDDevControllerC::SWITCHED_OFF);
    ASSERT_TRUE(Power(true));
    Interfaces().reportDevice(2, 42, false);
    EXPECT_TRUE(!HasPower(2) && oPhone.getState() == CDDevControllerC::READY) << "begins anew";
    Start();
    EXPECT_EQ(Stored().strNamePrefix, "Site_");
}

TEST_F(Ports, OfAFieldControllerConnectItsAntennaAgainWithASet)
{
    Start();
    ASSERT_EQ(Change<CCF::ZephStnAntennaConfigC>([](auto& o) { o.m_strName = L"Foreign"; }), RC_OK);
    const auto CountActivations = [] {
        int iCount = 0;
        OBS::ObserverC oObserver(
            [&](unsigned short unId, unsigned long) { iCount += unId == CCF::ZephAntennaConfigC::ID; }, OBS::UM_DIRECT);
        oObserver.Attach(Configurator().getNewConfigSubject());
        EXPECT_EQ(Configurator().activateUserConfigSet(L"WMX6271"), RC_OK);
        return iCount;
    };
    const int iOnInstrument = CountActivations();
    SetProperty(SensorTypePropertiesC::FIELD_CONTROLLER);
    EXPECT_EQ(CountActivations(), iOnInstrument + 1);
}
} // namespace
