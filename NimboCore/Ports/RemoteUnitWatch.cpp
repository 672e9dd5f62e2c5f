#include "NimboCore/Ports/RemoteUnitWatch.h"

#include "Baselink/Hardware.h"
#include "NimboCore/Ports/NimboInterfController.h"
#include "NimboCore/System/NimboStatusController.h"

namespace NCF::ITF {
namespace {
constexpr unsigned char HOT_SHOE = 2;
constexpr unsigned long ATTACH_TIME = 1500, VERSION_RETRY = 500, TRAFFIC_LOOK = 250; // ms

bool IsUnitThere()
{
    return BSS::HAL::SimulationC::Instance().IsRemoteControlAttached();
}
} // namespace

RemoteUnitWatchC::PortT::PortT(RemoteUnitWatchC& o, unsigned char ucPort)
    : oAttachTime(o.m_oInterfaces.getCommandTask(), o.m_oInterfaces.getPortController()->getMutex(),
                  [&o, ucPort] { o.OnAttachTime(ucPort); }),
      oVersionRetry(o.m_oInterfaces.getCommandTask(), o.m_oInterfaces.getPortController()->getMutex(),
                    [&o, ucPort] { o.requestRemoteControllerVersion(ucPort); }),
      oTrafficLook(o.m_oInterfaces.getCommandTask(), o.m_oInterfaces.getPortController()->getMutex(),
                   [&o, ucPort] { o.ShowTraffic(ucPort); })
{}

void RemoteUnitWatchC::AddPort()
{
    m_aoPorts.emplace_back(*this, static_cast<unsigned char>(m_aoPorts.size()));
}

void RemoteUnitWatchC::OnPort(unsigned char ucPort, const std::function<void(PortT&)>& fn)
{
    m_oInterfaces.OnPort(ucPort, [&](CCF::ITF::AbstractPortC&) {
        fn(m_aoPorts[ucPort]);
        return RC_OK;
    });
}

void RemoteUnitWatchC::BeginLink(unsigned char ucPort)
{
    m_aoPorts[ucPort].eConnection = WAITING;
    if (IsUnitThere())
        FollowRemoteControl(ucPort, true);
}

void RemoteUnitWatchC::EndLink(unsigned char ucPort)
{
    PortT& oPort = m_aoPorts[ucPort];
    oPort.eConnection = NO_LINK;
    oPort.bAttached = oPort.bDataHeard = false;
    oPort.oTrafficLook.Cancel();
    ForgetVersion();
}

void RemoteUnitWatchC::onLinkData(unsigned char ucPort)
{
    if (m_aoPorts[ucPort].bDataHeard.exchange(true))
        return;
    // Later: whoever holds the mutex may wait for the reading thread.
    m_oInterfaces.getCommandTask().Post([=, this] {
        OnPort(ucPort, [&](PortT& oPort) {
            if (oPort.bDataHeard && !oPort.oTrafficLook.IsRunning())
                ShowTraffic(ucPort);
        });
    });
}

// A few times a second while data come, and once more when they have ceased.
void RemoteUnitWatchC::ShowTraffic(unsigned char ucPort)
{
    const bool bData = m_aoPorts[ucPort].bDataHeard.exchange(false);
    if (bData)
        m_aoPorts[ucPort].oTrafficLook.Start(TRAFFIC_LOOK);
    if (NSC::NimboSystemControllerC* poSystem = m_oInterfaces.getSystemController())
        poSystem->getNimboStatusController()->m_oTLKDataSubject.Notify(bData, 0);
}

void RemoteUnitWatchC::FollowRemoteControl(unsigned char ucPort, bool bAttached)
{
    if (bAttached)
        deviceDetected(ucPort, 0);
    setDeviceAttached(ucPort, bAttached);
}

void RemoteUnitWatchC::requestDeviceDetected(unsigned char ucPort, unsigned short unFlag)
{
    m_oInterfaces.getCommandTask().Post([=, this] { deviceDetected(ucPort, unFlag); });
}

void RemoteUnitWatchC::deviceDetected(unsigned char ucPort, unsigned short unFlag)
{
    OnPort(ucPort, [&](PortT& oPort) {
        if (oPort.eConnection != WAITING && oPort.eConnection != DETECTED)
            return;
        oPort.eConnection = DETECTED;
        oPort.bOnHandle = ucPort != HOT_SHOE && IsUnitThere();
        oPort.oAttachTime.Start(ATTACH_TIME);
        TellSystem(1, ucPort << 16 | unFlag);
        if (NDV::TlkInterfaceC* poLink = m_oInterfaces.FindLink(ucPort); poLink && !poLink->isAttached()) {
            poLink->attachToPort(true);
            if (m_oInterfaces.hasQuorix(ucPort))
                m_oInterfaces.addQuorix(ucPort);
        }
        requestRemoteControllerVersion(ucPort);
    });
}

void RemoteUnitWatchC::checkDeviceDetected(unsigned char ucPort)
{
    OnPort(ucPort, [&](PortT& oPort) {
        if (oPort.eConnection == NO_LINK || !IsUnitThere())
            return;
        deviceDetected(ucPort, 0);
        oPort.eConnection = CONNECTED;
    });
}

void RemoteUnitWatchC::setDeviceAttached(unsigned char ucPort, bool bAttached)
{
    OnPort(ucPort, [&](PortT& oPort) {
        oPort.bAttached = bAttached;
        if (!bAttached && oPort.eConnection == DETECTED)
            oPort.oAttachTime.Start(ATTACH_TIME);
    });
}

void RemoteUnitWatchC::OnAttachTime(unsigned char ucPort)
{
    PortT& oPort = m_aoPorts[ucPort];
    if (oPort.eConnection != DETECTED || oPort.bAttached)
        return;
    oPort.eConnection = WAITING;
    if (NDV::TlkInterfaceC* poLink = oPort.bOnHandle ? nullptr : m_oInterfaces.FindLink(ucPort))
        poLink->attachToPort(false);
    ForgetVersion();
    TellSystem(0, ucPort << 16);
}

bool RemoteUnitWatchC::isRemoteControllerPort(unsigned char ucPort)
{
    bool bThere = false;
    OnPort(ucPort, [&](PortT& o) { bThere = o.eConnection == DETECTED || o.eConnection == CONNECTED; });
    return bThere;
}

void RemoteUnitWatchC::requestRemoteControllerVersion(unsigned char ucPort)
{
    constexpr NDV::LB2::VersionRecordT SIMULATED_UNIT{1, 0, 1, 0, 0, 0};
    OnPort(ucPort, [&](PortT& oPort) {
        if (oPort.eConnection != DETECTED || m_ooVersion)
            return;
        if (IsUnitThere())
            return TakeVersion(ucPort, SIMULATED_UNIT);
        if (NDV::TlkInterfaceC* poLink = m_oInterfaces.FindLink(ucPort))
            poLink->queryVersion();
        oPort.oVersionRetry.Start(VERSION_RETRY);
    });
}

void RemoteUnitWatchC::onVersionRecord(unsigned char ucPort, const NDV::LB2::VersionRecordT& aRecord)
{
    m_oInterfaces.getCommandTask().Post([=, this] { TakeVersion(ucPort, aRecord); });
}

void RemoteUnitWatchC::TakeVersion(unsigned char ucPort, const NDV::LB2::VersionRecordT& aRecord)
{
    OnPort(ucPort, [&](PortT& oPort) {
        if (oPort.eConnection != DETECTED || m_ooVersion)
            return;
        m_ooVersion = aRecord;
        m_oVersionSubject.Notify(1, 0);
    });
}

// When no unit is left.
void RemoteUnitWatchC::ForgetVersion()
{
    if (!m_ooVersion || std::ranges::count(m_aoPorts, DETECTED, &PortT::eConnection) > 0)
        return;
    m_ooVersion.reset();
    m_oVersionSubject.Notify(0, 0);
}

std::optional<NDV::LB2::VersionRecordT> RemoteUnitWatchC::getRemoteControllerVersionBytes()
{
    if (!m_oInterfaces.getPortController())
        return std::nullopt;
    const BSS::TSK::GuardC oGuard(m_oInterfaces.getPortController()->getMutex());
    return m_ooVersion;
}

RetCodeT RemoteUnitWatchC::getRemoteControllerVersion(CCF::RxVersionInfoT& oVersion)
{
    const std::optional<NDV::LB2::VersionRecordT> oaRecord = getRemoteControllerVersionBytes();
    if (!oaRecord)
        return CPI::RC_NOT_AVAILABLE;
    const auto Word = [&](std::size_t un) {
        return static_cast<unsigned short>((*oaRecord)[un] | (*oaRecord)[un + 1] << 8);
    };
    oVersion = {oaRecord->front(), Word(2), Word(4)};
    return RC_OK;
}

void RemoteUnitWatchC::TellSystem(unsigned short unEvent, unsigned long ulData)
{
    if (NSC::NimboSystemControllerC* poSystem = m_oInterfaces.getSystemController())
        poSystem->getSubject().Notify(unEvent, ulData);
}
} // namespace NCF::ITF
