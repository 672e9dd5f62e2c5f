#include "NimboCore/Ports/NimboInterfController.h"

#include "Baselink/ApplCommunicator.h"
#include "Baselink/Debug.h"
#include "Baselink/Sensor.h"
#include "NimboCore/Ports/BelosWmxPortController.h"
#include "NimboCore/Ports/NimboPortController.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "NimboCore/System/NimboStatusController.h"
#include "Sensorik/Common/SensorI.h"
#include "Toolbox/Text.h"

#include <cstdio>

namespace NCF::ITF {
using BSS::TSK::GuardC;
using CCF::ITF::AbstractPortC;

namespace {
constexpr unsigned long FAREWELL = 500; // ms
constexpr unsigned char NETWORK = 1;    // kind of port

// Null for an empty slot; another class in it is impossible.
template <class Interface>
Interface* As(CDV::InterfaceBaseC* poInterface)
{
    auto* poWanted = dynamic_cast<Interface*>(poInterface);
    if (poInterface && !poWanted)
        PANIC("false");
    return poWanted;
}
} // namespace

NimboInterfControllerC::PortStateT::PortStateT(NimboInterfControllerC& o, unsigned char ucPort)
    : oFarewell(o.getCommandTask(), o.getPortController()->getMutex(),
                [&o, ucPort] { o.getPortController()->handleInterfaceChanged(ucPort, false); })
{}

NimboInterfControllerC::NimboInterfControllerC(BSS::TSK::TaskC& oTask) : CommonInterfControllerC(oTask) {}

NimboInterfControllerC::~NimboInterfControllerC()
{
    NimboInterfControllerC::stop(BSS::TSK::PM_NORMAL);
}

void NimboInterfControllerC::connect(SEN::ScoI* poAntenna)
{
    m_poAntenna = poAntenna;
    if (BelosWmxPortControllerC* poPorts = GetBelosPorts())
        poPorts->connect(poAntenna);
}

void NimboInterfControllerC::connectDeviceList(CDT::FIL::DeviceListC* poList)
{
    getDeviceCollection().setProxyFactory(&m_oProxyFactory);
    getDeviceCollection().connect(poList);
}

void NimboInterfControllerC::disconnectDeviceList(CDT::FIL::DeviceListC* poList)
{
    getDeviceCollection().disconnect(poList);
}

void NimboInterfControllerC::createPortController()
{
    if (getPortController() || !PANIC_UNLESS(m_poProperties))
        return;
    if (m_poProperties->hasOstrelFeatures()) {
        auto poPorts = std::make_unique<BelosWmxPortControllerC>(getCommandTask());
        if (m_poSystemController)
            poPorts->setSensorConnectionSubject(
                m_poSystemController->getNimboStatusController()->getSensorConnectionSubject());
        poPorts->connect(m_poAntenna);
        setPortController(std::move(poPorts));
    } else {
        setPortController(std::make_unique<NimboPortControllerC>(getCommandTask(), *m_poProperties, m_poBoard));
    }
    const GuardC oGuard(getPortController()->getMutex());
    for (unsigned char ucPort = 0; ucPort < getPortController()->getNumberOfPorts(); ++ucPort) {
        m_aoStates.emplace_back(*this, ucPort);
        m_oUnitWatch.AddPort();
    }
}

RetCodeT NimboInterfControllerC::stop(BSS::TSK::StopModeT eMode)
{
    ForPorts([this](AbstractPortC& oPort) {
        if (NDV::TlkInterfaceC* poLink = FindLink(oPort.getPort()))
            poLink->sendLB2Msg241();
    });
    clearScanPort();
    const RetCodeT lCode = CommonInterfControllerC::stop(eMode);
    ForPorts([this](AbstractPortC& oPort) { m_aoStates[oPort.getPort()].oFarewell.Cancel(); });
    return lCode;
}

NimboPortControllerC* NimboInterfControllerC::GetNimboPorts() const
{
    return dynamic_cast<NimboPortControllerC*>(getPortController());
}

BelosWmxPortControllerC* NimboInterfControllerC::GetBelosPorts() const
{
    return dynamic_cast<BelosWmxPortControllerC*>(getPortController());
}

NDV::QuorixInterfaceC* NimboInterfControllerC::FindQuorix(unsigned char ucPort)
{
    return As<NDV::QuorixInterfaceC>(getInterface(ucPort, CDV::QUORIX_INTERF));
}

NDV::TlkInterfaceC* NimboInterfControllerC::FindLink(unsigned char ucPort)
{
    return As<NDV::TlkInterfaceC>(getInterface(ucPort, CDV::TLK_INTERF));
}

bool NimboInterfControllerC::HasRole(unsigned char ucPort, std::initializer_list<unsigned char> aucRoles) const
{
    const AbstractPortC* poPort = getPortController() ? getPortController()->getPort(ucPort) : nullptr;
    return poPort && std::ranges::count(aucRoles, poPort->getRole()) > 0;
}

RetCodeT NimboInterfControllerC::OnState(unsigned char ucPort, const std::function<void(PortStateT&)>& fn)
{
    return OnPort(ucPort, [&](AbstractPortC&) {
        fn(m_aoStates[ucPort]);
        return RC_OK;
    });
}

// --- Interfaces and devices

RetCodeT NimboInterfControllerC::addInterface(unsigned char ucPort, std::unique_ptr<CDV::InterfaceBaseC> poInterface)
{
    if (HasRole(ucPort, {ROLE_ANTENNA, ROLE_HIDDEN}))
        return CPI::RC_FAILED;
    return CommonInterfControllerC::addInterface(ucPort, std::move(poInterface));
}

void NimboInterfControllerC::onInterfaceArrives(AbstractPortC& oPort, CDV::InterfaceKindT eKind)
{
    if (eKind == CDV::RTME_IN_INTERF)
        PrepareCorrections(oPort);
}

void NimboInterfControllerC::onInterfaceAdded(AbstractPortC& oPort, CDV::InterfaceKindT eKind)
{
    const unsigned char ucPort = oPort.getPort();
    if (oPort.getKind() == NETWORK)
        ApplyNetwork(oPort);
    CommonInterfControllerC::onInterfaceAdded(oPort, eKind); // power first: remote commands may greet at once
    if (eKind == CDV::TLK_INTERF) {
        removeQuorix(ucPort);
        std::printf("TLK added (%d)\n", ucPort);
    }
    if ((eKind == CDV::QUORIX_INTERF || eKind == CDV::TLK_INTERF) && hasQuorix(ucPort))
        addQuorix(ucPort);
    if (eKind == CDV::TLK_INTERF)
        m_oUnitWatch.BeginLink(ucPort);
}

void NimboInterfControllerC::onInterfaceLeaves(AbstractPortC& oPort, CDV::InterfaceKindT eKind)
{
    if (eKind == CDV::QUORIX_INTERF || eKind == CDV::TLK_INTERF)
        removeQuorix(oPort.getPort());
}

void NimboInterfControllerC::onInterfaceRemoved(AbstractPortC& oPort, CDV::InterfaceKindT eKind)
{
    const unsigned char ucPort = oPort.getPort();
    if (unsigned char ucWire;
        eKind == CDV::RTME_IN_INTERF && getPortController()->mapIFCPorts2ZODPorts(ucPort, ucWire) == RC_OK)
        m_oCorrectionsEndSubject.Notify(ucWire, 0);
    if (eKind != CDV::TLK_INTERF)
        return CommonInterfControllerC::onInterfaceRemoved(oPort, eKind);
    std::printf("TLK removed (%d)\n", ucPort);
    m_aoStates[ucPort].bDownload = false;
    m_aoStates[ucPort].oFarewell.Start(FAREWELL);
    m_oUnitWatch.EndLink(ucPort);
    if (hasQuorix(ucPort))
        addQuorix(ucPort);
}

bool NimboInterfControllerC::hasQuorix(unsigned char ucPort)
{
    return getInterface(ucPort, CDV::QUORIX_INTERF) != nullptr;
}

RetCodeT NimboInterfControllerC::addQuorix(unsigned char ucPort)
{
    const RetCodeT lCode = OnPort(ucPort, [&](AbstractPortC& oPort) {
        NDV::QuorixInterfaceC* poQuorix = FindQuorix(ucPort);
        if (!m_poQuorixController || !poQuorix) {
            PANIC("false");
            return CPI::RC_FAILED;
        }
        poQuorix->setQuorixController(m_poQuorixController);
        if (NDV::TlkInterfaceC* poLink = FindLink(ucPort)) {
            std::printf("Quorix(TLK) added (%d)\n", ucPort);
            return poQuorix->open(poLink->getQuorixWriter(), poLink->getQuorixReader());
        }
        std::printf("Quorix %s added (%d)\n", oPort.getKind() == NETWORK ? "ethernet" : "serial", ucPort);
        return poQuorix->open(oPort.getWriter(), [&oPort](CDV::ReaderI* poReader) { oPort.setReader(poReader); });
    });
    return lCode == CPI::RC_NOT_AVAILABLE ? CPI::RC_FAILED : lCode;
}

RetCodeT NimboInterfControllerC::removeQuorix(unsigned char ucPort)
{
    OnState(ucPort, [&](PortStateT&) {
        if (NDV::QuorixInterfaceC* poQuorix = FindQuorix(ucPort); poQuorix && poQuorix->close() == RC_OK)
            std::printf("Quorix removed (%d)\n", ucPort);
    });
    return RC_OK;
}

RetCodeT NimboInterfControllerC::attachDevice(unsigned char ucPort, CCF::ITF::DevicePtrT poDevice)
{
    return HasRole(ucPort, {ROLE_ANTENNA}) ? CPI::RC_FAILED : CommonInterfControllerC::attachDevice(ucPort, poDevice);
}

RetCodeT NimboInterfControllerC::attachLayer2Device(unsigned char ucPort, CCF::ITF::DevicePtrT poDevice)
{
    return HasRole(ucPort, {ROLE_ANTENNA}) ? CPI::RC_FAILED
                                           : CommonInterfControllerC::attachLayer2Device(ucPort, poDevice);
}

RetCodeT NimboInterfControllerC::setPortDefaultSettings(unsigned char ucPort, const CDV::PortSettingsT& oSettings)
{
    if (HasRole(ucPort, {ROLE_ANTENNA, ROLE_BLUETOOTH}))
        return CPI::RC_FAILED;
    return CommonInterfControllerC::setPortDefaultSettings(ucPort, oSettings);
}

void NimboInterfControllerC::getPortList(CCF::ITF::PortListC& vecPorts)
{
    CCF::ITF::PortListC vecAll;
    CommonInterfControllerC::getPortList(vecAll);
    std::ranges::copy_if(vecAll, std::back_inserter(vecPorts), [this](const CCF::ITF::PortInfoT& o) {
        return o.ucKind == NETWORK ? (m_ulNetworkFlags & NETWORK_ENABLED) != 0 : o.ucRole != ROLE_HIDDEN;
    });
}

// --- Network ports

RetCodeT NimboInterfControllerC::ApplyNetwork(AbstractPortC& oPort)
{
    const bool bOpen = (m_ulNetworkFlags & NETWORK_ENABLED) && m_aoStates[oPort.getPort()].oNetConfig.ulInUse;
    return bOpen ? oPort.getConnection()->open() : oPort.getConnection()->close();
}

void NimboInterfControllerC::setNetworkFlags(unsigned long ulFlags, bool bOn)
{
    const unsigned long ulBefore = bOn ? m_ulNetworkFlags.fetch_or(ulFlags) : m_ulNetworkFlags.fetch_and(~ulFlags);
    if (((ulBefore ^ m_ulNetworkFlags) & NETWORK_ENABLED) == 0)
        return;
    ForPorts([this](AbstractPortC& oPort) {
        if (oPort.getKind() == NETWORK)
            ApplyNetwork(oPort);
    });
}

RetCodeT NimboInterfControllerC::setNetPortConfig(unsigned char ucRelPort, const NetPortCfgT& oConfig)
{
    if (!std::in_range<unsigned short>(oConfig.ulTcpPort))
        return CPI::RC_INVALID_VALUE;
    RetCodeT lCode = CPI::RC_NOT_AVAILABLE;
    ForPorts([&](AbstractPortC& oPort) {
        if (oPort.getKind() != NETWORK || oPort.getRelPort() + 1 != ucRelPort)
            return;
        m_aoStates[oPort.getPort()].oNetConfig = oConfig;
        oPort.getConnection()->setTcpPort(static_cast<unsigned short>(oConfig.ulTcpPort));
        lCode = ApplyNetwork(oPort);
    });
    return lCode;
}

RetCodeT NimboInterfControllerC::updateDevice(const CCF::ITF::DevicePtrT& poDevice)
{
    const RetCodeT lCode = CommonInterfControllerC::updateDevice(poDevice);
    if (lCode == RC_OK && poDevice->getDeviceProxyClass() == CCF::ITF::NetPortProxyC::PROXY_CLASS)
        FollowNetDevices();
    return lCode;
}

// A port that cannot listen says so when it is used.
void NimboInterfControllerC::FollowNetDevices()
{
    ForPorts([this](AbstractPortC& oPort) {
        if (oPort.getKind() != NETWORK)
            return;
        const auto ucNumber = static_cast<unsigned char>(oPort.getRelPort() + 1);
        const NetPortCfgT& oBefore = m_aoStates[oPort.getPort()].oNetConfig;
        const CDV::LinkSettingsT oLink = getDeviceCollection().getNetPortDevice(ucNumber)->getLinkSettings();
        NetPortCfgT oConfig{.ulInUse = oBefore.ulInUse, .ulTcpPort = static_cast<std::uint32_t>(oLink.ulTcpPort)};
        UTL::ToUtf8(oLink.strAddress).copy(oConfig.szAddress.data(), oConfig.szAddress.size() - 1);
        UTL::ToUtf8(oLink.strMask).copy(oConfig.szMask.data(), oConfig.szMask.size() - 1);
        if (oConfig != oBefore)
            setNetPortConfig(ucNumber, oConfig);
    });
}

// --- Scan and correction input

RetCodeT NimboInterfControllerC::setScanPort(unsigned char ucPort)
{
    const AbstractPortC* poWanted = getPortController() ? getPortController()->getPort(ucPort) : nullptr;
    if (poWanted && poWanted->isUsedByOS())
        return RC_OK;
    const RetCodeT lCode = OnPort(ucPort, [this](AbstractPortC& oPort) {
        clearScanPort();
        m_oScan.init();
        oPort.setScanReader(&m_oScan);
        return RC_OK;
    });
    return lCode == RC_OK ? RC_OK : CPI::RC_FAILED;
}

void NimboInterfControllerC::clearScanPort()
{
    ForPorts([](AbstractPortC& oPort) { oPort.setScanReader(nullptr); });
}

void NimboInterfControllerC::setFileLogger(std::shared_ptr<CDV::FileLoggerC> poLogger)
{
    const std::lock_guard oGuard(m_oCorrectionsMutex);
    m_poLogger = std::move(poLogger);
}

void NimboInterfControllerC::setReplayDispatcher(std::shared_ptr<CDV::ReplayDispatcherC> poReplay)
{
    const std::lock_guard oGuard(m_oCorrectionsMutex);
    m_poReplay = std::move(poReplay);
}

void NimboInterfControllerC::PrepareCorrections(AbstractPortC& oPort)
{
    auto* poInput = dynamic_cast<CDV::CorrectionInputC*>(getInterface(oPort.getPort(), CDV::RTME_IN_INTERF));
    if (!poInput)
        return;
    const std::lock_guard oGuard(m_oCorrectionsMutex);
    poInput->setLogger(m_poLogger);
    poInput->setReplay(m_poReplay);
}

// --- Writing

CDV::WriterI* NimboInterfControllerC::getPortWriter(unsigned char ucPort)
{
    CDV::WriterI* poWriter = nullptr;
    OnPort(ucPort, [&](AbstractPortC& oPort) {
        NDV::TlkInterfaceC* poLink = FindLink(ucPort);
        poWriter = poLink ? poLink->getQuorixWriter() : oPort.getWriter();
        return RC_OK;
    });
    return poWriter;
}

RetCodeT NimboInterfControllerC::writeToPort(unsigned char ucPort, const unsigned char* pBytes, unsigned short unLength)
{
    return OnPort(ucPort, [&](AbstractPortC&) {
        CDV::WriterI* poWriter = getPortWriter(ucPort);
        return poWriter ? poWriter->write(pBytes, unLength) : CPI::RC_NOT_OPEN;
    });
}

RetCodeT NimboInterfControllerC::writeApplFrame(unsigned char ucPort, const unsigned char* pFrame,
                                                unsigned short unLength)
{
    return OnPort(ucPort, [&](AbstractPortC&) {
        NDV::TlkInterfaceC* poLink = FindLink(ucPort);
        return poLink ? poLink->getWriter()->write(pFrame, unLength) : writeToPort(ucPort, pFrame, unLength);
    });
}

RetCodeT NimboInterfControllerC::sendOnTlkPort(unsigned char ucPortKind, unsigned char ucRelPort,
                                               const unsigned char* pBytes, unsigned short unLength,
                                               unsigned char ucMode)
{
    constexpr unsigned char BESIDE_COMMANDS = 2;
    RetCodeT lCode = CPI::RC_FAILED;
    ForPorts([&](AbstractPortC& oPort) {
        if (oPort.getKind() != ucPortKind || oPort.getRelPort() != ucRelPort || !FindLink(oPort.getPort()))
            return;
        const bool bTaken = hasQuorix(oPort.getPort()) && ucMode != BESIDE_COMMANDS;
        lCode = bTaken ? CPI::RC_NOT_AVAILABLE : oPort.getWriter()->write(pBytes, unLength);
    });
    return lCode;
}

RetCodeT NimboInterfControllerC::sendToRemoteControllers(const unsigned char* pBytes, unsigned short unLength)
{
    RetCodeT lLast = RC_OK;
    ForPorts([&](AbstractPortC& oPort) {
        const bool bListens =
            m_oUnitWatch.isRemoteControllerPort(oPort.getPort()) && !m_aoStates[oPort.getPort()].bDownload;
        NDV::TlkInterfaceC* poLink = bListens ? FindLink(oPort.getPort()) : nullptr;
        if (const RetCodeT lCode = poLink ? poLink->getWriter()->write(pBytes, unLength) : RC_OK; lCode != RC_OK)
            lLast = lCode;
    });
    return lLast;
}

void NimboInterfControllerC::setDownloadMode(unsigned char ucPort, bool bOn)
{
    OnState(ucPort, [bOn](PortStateT& oState) { oState.bDownload = bOn; });
}

CDV::COM::ExtSioPortC* NimboInterfControllerC::getSerialPort(unsigned char ucPort, bool bExclusive)
{
    CDV::COM::ExtSioPortC* poLine = nullptr;
    OnPort(ucPort, [&](AbstractPortC& oPort) {
        if (oPort.getSerialPort() && !(bExclusive && std::exchange(m_aoStates[ucPort].bExclusive, true)))
            poLine = oPort.getConnection();
        return RC_OK;
    });
    return poLine;
}

RetCodeT NimboInterfControllerC::releaseSerialPort(unsigned char ucPort)
{
    if (!getSerialPort(ucPort, false))
        return CPI::RC_FAILED;
    return OnState(ucPort, [](PortStateT& oState) { oState.bExclusive = false; });
}

CDV::WriterI* NimboInterfControllerC::getDebugPortChannel()
{
    return m_bDebugPort ? getSerialPort(1, false) : nullptr;
}

void NimboInterfControllerC::onApplMessage(std::uint8_t uiPort, const std::uint8_t* pData, std::uint16_t unLength)
{
    CPI::Sensor()->GetApplCommunicator()->onReceived(uiPort, pData, unLength);
}

void NimboInterfControllerC::onRemoteControl(bool bAttached)
{
    CommonInterfControllerC::onRemoteControl(bAttached);
    ForPorts([&](AbstractPortC& oPort) {
        if (FindLink(oPort.getPort()))
            m_oUnitWatch.FollowRemoteControl(oPort.getPort(), bAttached);
    });
}

// --- Side cover and GNSS antenna

RetCodeT NimboInterfControllerC::enableKBXPorts()
{
    const RetCodeT lCode = GetNimboPorts() ? GetNimboPorts()->enableKBXPorts() : CPI::RC_NOT_AVAILABLE;
    FollowNetDevices();
    return lCode;
}

RetCodeT NimboInterfControllerC::setPortUsage(unsigned char ucPort, bool bOn)
{
    return GetNimboPorts() ? GetNimboPorts()->setPortUsage(ucPort, bOn) : CPI::RC_NOT_AVAILABLE;
}

void NimboInterfControllerC::setZephAntennaOffDelay(long lDelay)
{
    if (GetNimboPorts())
        GetNimboPorts()->setZephAntennaOffDelay(lDelay);
}

void NimboInterfControllerC::setKBXComPortViaZephAntenna(bool bOn)
{
    if (GetNimboPorts())
        GetNimboPorts()->setKBXComPortViaZephAntenna(bOn);
}

KBXPortAccessorI* NimboInterfControllerC::getKBXPortAccessor() const
{
    return GetNimboPorts();
}

// An antenna behind a shared line is switched on while the line still leads to it, and off when it does again.
RetCodeT NimboInterfControllerC::setGpsMode(long lMode)
{
    auto* poPorts = dynamic_cast<GpsModeControllerI*>(getPortController());
    if (!poPorts) {
        PANIC("false");
        return CPI::RC_NOT_AVAILABLE;
    }
    if (lMode == GPS_ON && m_poAntenna && hasSharedPortCompetition())
        m_poAntenna->switchOn(true);
    const RetCodeT lCode = poPorts->setGpsMode(lMode);
    if (lMode != GPS_ON && m_poAntenna && m_poAntenna->isSwitchedOn())
        m_poAntenna->switchOn(false);
    return lCode;
}

RetCodeT NimboInterfControllerC::setRemoteZephStationMode(long lMode)
{
    if (GetBelosPorts())
        PANIC("E: Not supported operation for BelosPortControllerC: setRemoteZephStationMode");
    return GetNimboPorts() ? GetNimboPorts()->setRemoteZephStationMode(lMode, true) : CPI::RC_NOT_AVAILABLE;
}

bool NimboInterfControllerC::hasSharedPortCompetition() const
{
    return GetBelosPorts() && GetBelosPorts()->isPortSharingActive();
}

void NimboInterfControllerC::setRemoteGpsController(std::unique_ptr<RemoteGpsControllerI> poController)
{
    if (GetBelosPorts())
        GetBelosPorts()->setRemoteGpsController(std::move(poController));
    else if (poController)
        PANIC("E: Not supported operation for NimboPortControllerC: setRemoteGpsController");
}

} // namespace NCF::ITF
