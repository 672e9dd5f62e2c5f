#include "Baselink/ApplCommunicator.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Baselink/Sensor.h"
#include "Baselink/Test/TestConfigurator.h"

#include <arpa/inet.h>
#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
// A free port of the local host.
int Connect(unsigned short unPort)
{
    const int iSocket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in oAddress{};
    oAddress.sin_family = AF_INET;
    oAddress.sin_port = htons(unPort);
    oAddress.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(::connect(iSocket, reinterpret_cast<sockaddr*>(&oAddress), sizeof oAddress), 0);
    return iSocket;
}

unsigned short FindFreePort()
{
    const int iSocket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in oAddress{};
    oAddress.sin_family = AF_INET;
    oAddress.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t unLength = sizeof oAddress;
    ::bind(iSocket, reinterpret_cast<sockaddr*>(&oAddress), unLength);
    ::getsockname(iSocket, reinterpret_cast<sockaddr*>(&oAddress), &unLength);
    ::close(iSocket);
    return ntohs(oAddress.sin_port);
}

class InterfaceC : public CDV::InterfaceBaseC, public CDV::ReaderI {
public:
    explicit InterfaceC(CDV::InterfaceKindT eKind, int* piDeleted = nullptr) : m_eKind(eKind), m_piDeleted(piDeleted) {}
    ~InterfaceC() override
    {
        if (m_piDeleted)
            ++*m_piDeleted;
    }
    CDV::InterfaceKindT getKind() const override { return m_eKind; }
    void connectWriter(CDV::WriterI* po) override { m_poWriter = po; }
    void connectDevice(CDV::COM::DevControllerC* po) override { m_poDevice = po; }
    CDV::ReaderI* getReader() override { return this; }
    void onReceived(const unsigned char* p, unsigned short unLength) override
    {
        m_strReceived.append(p, p + unLength);
        m_oReceived.signal();
    }

    const CDV::InterfaceKindT m_eKind;
    int* const m_piDeleted;
    CDV::WriterI* m_poWriter = nullptr;
    CDV::COM::DevControllerC* m_poDevice = nullptr;
    std::string m_strReceived;
    BSS::TSK::SemaphoreC m_oReceived;
};

struct PortsTest : testing::Test {
    PortsTest()
    {
        fs::remove_all("ports");
        CDT::FIL::PathMapC::setRoots(fs::absolute("ports"), fs::absolute("ports/Card"));
        BSS::UTI::RegistryC::Instance().SetFile(fs::absolute("ports/settings.ini"));
        BSS::UTI::RegistryC::Instance().SetString("Ports", "Port1", "tcp:" + std::to_string(unTcpPort));
        oConfigurator.init(BSS::TSK::SM_NORMAL);
        oPorts.createPortController();
    }
    ~PortsTest() override { oConfigurator.cleanup(BSS::TSK::PM_NORMAL); }
    InterfaceC* Add(unsigned char ucPort, CDV::InterfaceKindT eKind)
    {
        auto poInterface = std::make_unique<InterfaceC>(eKind);
        InterfaceC* po = poInterface.get();
        return oPorts.addInterface(ucPort, std::move(poInterface)) == RC_OK ? po : nullptr;
    }
    const unsigned short unTcpPort = FindFreePort();
    TestConfiguratorC<> oConfigurator;
    TestPortsC& oPorts = oConfigurator.m_oPorts;
};
} // namespace

TEST_F(PortsTest, AnInterfaceTalksToItsPartner)
{
    InterfaceC* poInterface = Add(1, CDV::QUORIX_INTERF);
    ASSERT_TRUE(poInterface && poInterface->m_poWriter);
    EXPECT_EQ(poInterface->m_poWriter->write(nullptr, 0), RC_OK); // nobody there yet
    for (int i = 0; i < 2; ++i) {                                 // partners come and go
        const int iPartner = Connect(unTcpPort);
        ASSERT_EQ(::write(iPartner, "%R1Q", 4), 4);
        ASSERT_EQ(poInterface->m_oReceived.wait(10000), RC_OK);
        EXPECT_EQ(oPorts.writeToPort(1, reinterpret_cast<const unsigned char*>("ok"), 2), RC_OK);
        char szAnswer[3] = {};
        EXPECT_EQ(::recv(iPartner, szAnswer, 2, MSG_WAITALL), 2);
        EXPECT_STREQ(szAnswer, "ok");
        ::close(iPartner);
    }
    EXPECT_EQ(poInterface->m_strReceived, "%R1Q%R1Q");
    EXPECT_EQ(oPorts.writeToPort(0, reinterpret_cast<const unsigned char*>("x"), 1), RC_OK); // joined to nothing
    EXPECT_EQ(oPorts.writeToPort(9, reinterpret_cast<const unsigned char*>("x"), 1), CPI::RC_NOT_AVAILABLE);
}

TEST_F(PortsTest, InterfacesGiveWayButForTheRemoteInstrument)
{
    ASSERT_TRUE(Add(2, CDV::QUORIX_INTERF));
    int iDeleted = 0;
    EXPECT_EQ(oPorts.addInterface(2, std::make_unique<InterfaceC>(CDV::QUORIX_INTERF, &iDeleted)), CPI::RC_FAILED);
    EXPECT_EQ(iDeleted, 1);
    using namespace CCF::ITF;
    for (const auto unRecord :
         {QZF_OUTPUT_RECORD, REMOTE_INSTRUMENT_RECORD, CCF::ExportJobConfigC::ID, CCF::ZephAntennaConfigC::ID})
        EXPECT_EQ(oPorts.conflictCheck(2, unRecord), RC_OK) << unRecord;
    EXPECT_EQ(oPorts.conflictCheck(8, QZF_OUTPUT_RECORD), CPI::RC_NOT_AVAILABLE);
    EXPECT_TRUE(oPorts.getInterface(2, CDV::QUORIX_INTERF));
    oPorts.removeInterface(CDV::QUORIX_INTERF);
    EXPECT_FALSE(oPorts.getInterface(2, CDV::QUORIX_INTERF));
    ASSERT_TRUE(Add(2, CDV::REMOTE_INSTRUMENT_INTERF));
    EXPECT_EQ(oPorts.conflictCheck(2, REMOTE_INSTRUMENT_RECORD), RC_OK);
    EXPECT_EQ(oPorts.conflictCheck(2, QZF_OUTPUT_RECORD), CPI::RC_FAILED);

    PortListC vecPorts;
    oPorts.getPortList(vecPorts);
    ASSERT_EQ(vecPorts.size(), 4u);
    EXPECT_EQ(vecPorts[3].ucKind, 1);
    EXPECT_EQ(vecPorts[3].ucRelPort, 1);
}

TEST_F(PortsTest, DevicesAreKeptAndPutOnPorts)
{
    CCF::ITF::DeviceProxyCollectionC& oDevices = oPorts.getDeviceCollection();
    CDT::FIL::DeviceListC oList;
    ASSERT_EQ(oList.open(fs::absolute("ports/list.dev")), RC_OK);
    oDevices.connect(&oList);
    const CCF::ITF::DevicePtrT poDevice = oDevices.findByName(L"RS232");
    ASSERT_TRUE(poDevice && oDevices.findByName(L"GSM"));
    poDevice->getPortSettings().ulBaudRate = 9600;
    oDevices.insert(poDevice);
    EXPECT_EQ(oDevices.remove(oDevices.findByName(L"GSM")), RC_OK);

    InterfaceC* poInterface = Add(1, CDV::QZF_OUTPUT_INTERF);
    CCF::PortDeviceConfigC oConfig;
    EXPECT_EQ(oConfig.setDeviceActiveOnPort(poDevice, 1), RC_OK);
    EXPECT_EQ(oConfig.activate(), RC_OK);
    EXPECT_EQ(oPorts.getRS232PortDevice(1), poDevice);
    EXPECT_EQ(poDevice->getPortNum(), 1);
    EXPECT_TRUE(poInterface->m_poDevice);
    EXPECT_EQ(oDevices.remove(poDevice), CPI::RC_FAILED);
    oConfig.setDeviceInactive(poDevice);
    EXPECT_EQ(oConfig.activate(), RC_OK);
    EXPECT_FALSE(poDevice->isActive() || poInterface->m_poDevice);
    oDevices.disconnect(&oList);

    CCF::ITF::DeviceProxyCollectionC oNext;
    CDT::FIL::DeviceListC oSameList;
    oSameList.open(fs::absolute("ports/list.dev"));
    oNext.connect(&oSameList);
    ASSERT_TRUE(oNext.findByName(L"RS232"));
    EXPECT_EQ(oNext.findByName(L"RS232")->getPortSettings().ulBaudRate, 9600u);
    EXPECT_FALSE(oNext.findByName(L"GSM"));
}

TEST_F(PortsTest, RemoteControlIsDetected)
{
    BSS::TSK::SemaphoreC oHeard;
    unsigned short unHeard = 0;
    OBS::ObserverC oObserver(
        [&](unsigned short unEvent, unsigned long) {
            unHeard = unEvent;
            oHeard.signal();
        },
        OBS::UM_DIRECT);
    oObserver.Attach(oPorts.getDeviceSubject());
    EXPECT_EQ(oPorts.getDeviceIdConnected(2), 255);
    BSS::HAL::SimulationC::Instance().AttachRemoteControl(true);
    EXPECT_EQ(oHeard.wait(10000), RC_OK);
    EXPECT_EQ(unHeard, 7 << 8 | 2);
    EXPECT_EQ(oPorts.getDeviceIdConnected(2), 7);
    BSS::HAL::SimulationC::Instance().AttachRemoteControl(false);
    EXPECT_EQ(oHeard.wait(10000), RC_OK);
}

TEST(Visitor, GoesToTheMoreGeneralVisit)
{
    struct VisitorC : CCF::ITF::DeviceProxyVisitorC {
        void visitDevice(CCF::ITF::DeviceProxyC*) override { strVisited += "device "; }
        void visitRadio(CCF::ITF::RadioProxyC* po) override
        {
            strVisited += "radio ";
            DeviceProxyVisitorC::visitRadio(po);
        }
        std::string strVisited;
    } oVisitor;
    const auto poModem = UTL::MakeRef<CCF::ITF::ModemProxyC>(nullptr);
    poModem->accept(&oVisitor);
    oVisitor.visitKivra23(poModem.Get());
    UTL::MakeRef<CCF::ITF::PhoneProxyC>(nullptr)->accept(&oVisitor);
    EXPECT_EQ(oVisitor.strVisited, "radio device radio device device ");
}

TEST_F(PortsTest, ApplicationMessagesArriveWhole)
{
    CPI::ApplCommunicatorC& oCommunicator = *CPI::Sensor()->GetApplCommunicator();
    const int iPartner = Connect(unTcpPort);
    InterfaceC* poInterface = Add(1, CDV::TLK_INTERF);
    ASSERT_EQ(::write(iPartner, "!", 1), 1);
    ASSERT_EQ(poInterface->m_oReceived.wait(10000), RC_OK); // the partner is there
    oPorts.removeInterface(CDV::TLK_INTERF);

    CPI::ApplMessageInfoC oInfo;
    oInfo.SetApplId(10140);
    ASSERT_EQ(oCommunicator.WriteApplMessage(1, oInfo, "hello", 5), RC_OK);
    unsigned char aFrame[13];
    ASSERT_EQ(::recv(iPartner, aFrame, sizeof aFrame, MSG_WAITALL), 13);

    // back again, in pieces, behind a damaged one and other bytes
    std::string strSent(aFrame, aFrame + sizeof aFrame);
    strSent = "xAM" + strSent.substr(0, 7) + "AMx" + strSent.substr(10) + "A" + strSent;
    const unsigned short unBefore = oCommunicator.GetLatestApplMessageHnd();
    unsigned short unHandle = 0, unLength = 0, unPort = 0;
    EXPECT_EQ(oCommunicator.WaitForNextApplMessage(unBefore, 0, unHandle), CPI::RC_TIME_OUT);
    for (const char c : strSent)
        ASSERT_EQ(::send(iPartner, &c, 1, 0), 1);
    ASSERT_EQ(oCommunicator.WaitForNextApplMessage(unBefore, 10000, unHandle), RC_OK);
    ::close(iPartner);
    EXPECT_EQ(unHandle, oCommunicator.GetLatestApplMessageHnd());
    char szText[6] = {};
    EXPECT_EQ(oCommunicator.GetApplMessage(unHandle, oInfo, szText, 4, unLength, unPort), CPI::RC_OVERFLOW);
    EXPECT_EQ(oCommunicator.GetApplMessage(unHandle, oInfo, szText, 5, unLength, unPort), RC_OK);
    EXPECT_STREQ(szText, "hello");
    EXPECT_EQ(unPort, 1);
    EXPECT_EQ(oCommunicator.GetApplMessage(unHandle + 1, oInfo, szText, 5, unLength, unPort), CPI::RC_NOT_AVAILABLE);

    const unsigned uiPartner = oInfo.GetPartner();
    const int iNext = Connect(unTcpPort);
    ASSERT_EQ(::send(iNext, aFrame, sizeof aFrame, 0), 13);
    ASSERT_EQ(oCommunicator.WaitForNextApplMessage(unHandle, 10000, unHandle), RC_OK);
    ::close(iNext);
    EXPECT_EQ(oCommunicator.GetApplMessage(unHandle, oInfo, szText, 5, unLength, unPort), RC_OK);
    EXPECT_NE(oInfo.GetPartner(), uiPartner);
}
