#pragma once

#include "Baselink/Configurator.h"
#include "Baselink/Interface.h"
#include "NimboCore/Ncf/Deadline.h"
#include "NimboCore/Ncf/DeviceProxies.h"
#include "NimboCore/Ncf/GpsMode.h"
#include "NimboCore/Ndv/Interfaces.h"

#include <deque>

namespace NCF {
class SensorTypePropertiesC;
}
namespace NIO {
class NioControllerC;
}
namespace NSC {
class NimboSystemControllerC;
}
namespace SEN {
class ScoI;
}

namespace NCF::ITF {
class BelosWmxPortControllerC;
class KBXPortAccessorI;
class NimboPortControllerC;

// Binds the instrument's interfaces and devices to its ports, and watches over the remote-control unit. On a port that
// has the unit's link, remote commands and data records travel inside that link.
class NimboInterfControllerC : public CCF::ITF::CommonInterfControllerC, public NDV::ApplMessageReceiverI {
public:
    NimboInterfControllerC(BSS::TSK::TaskC&, CCF::CommonConfiguratorC*);
    ~NimboInterfControllerC() override;

    // --- Before createPortController; only the properties are required

    void setSensorTypeProperties(const SensorTypePropertiesC* po) { m_poProperties = po; }
    void setNioController(NIO::NioControllerC* po) { m_poBoard = po; }
    void setSystemController(NSC::NimboSystemControllerC* po) { m_poSystemController = po; }
    void setQuorixController(::COM::QuorixControllerC* po) { m_poQuorixController = po; }
    ::COM::QuorixControllerC* getQuorixController() const { return m_poQuorixController; }
    void setQuorixBaudRate(unsigned long ulBaudRate) { m_ulQuorixBaudRate = ulBaudRate; }
    unsigned long getQuorixBaudRate() const { return m_ulQuorixBaudRate; }
    void connect(SEN::ScoI*);
    void connectDeviceList(CDT::FIL::DeviceListC*);
    void disconnectDeviceList(CDT::FIL::DeviceListC*);

    void createPortController() override;

    // Takes leave of the remote-control unit first.
    RetCodeT stop(BSS::TSK::StopModeT) override;

    // --- Interfaces and devices. The antenna's port takes neither: RC_FAILED.

    static constexpr unsigned char getNumberOfInterfaceKinds() { return CDV::NUM_INTERF; }
    RetCodeT addInterface(unsigned char ucPort, std::unique_ptr<CDV::InterfaceBaseC>) override;
    RetCodeT attachDevice(unsigned char ucPort, CCF::ITF::DevicePtrT) override;
    RetCodeT attachLayer2Device(unsigned char ucPort, CCF::ITF::DevicePtrT) override;
    RetCodeT setPortDefaultSettings(unsigned char ucPort, const CDV::PortSettingsT&) override;

    // Network ports only while the network is on, which it is at first.
    void getPortList(CCF::ITF::PortListC&) override;
    void setNetworkEnabled(bool);

    // Opens or closes a network port, numbered from 1; RC_NOT_AVAILABLE when there is none.
    RetCodeT setNetPortConfig(unsigned char ucRelPort, bool bInUse);

    bool hasQuorix(unsigned char ucPort);
    RetCodeT addQuorix(unsigned char ucPort);
    RetCodeT removeQuorix(unsigned char ucPort);

    // --- Writing

    // Null unless the port is enabled; good until its interfaces change.
    CDV::WriterI* getPortWriter(unsigned char ucPort);
    RetCodeT writeToPort(unsigned char ucPort, const unsigned char*, unsigned short unLength) override;
    RetCodeT writeApplFrame(unsigned char ucPort, const unsigned char*, unsigned short unLength) override;

    // Past the link, on a port (kind 0 serial, 1 network) that has it: else RC_FAILED. RC_NOT_AVAILABLE while remote
    // commands run there, unless the mode is 2.
    RetCodeT sendOnTlkPort(unsigned char ucPortKind, unsigned char ucRelPort, const unsigned char*,
                           unsigned short unLength, unsigned char ucMode);

    // The code of the last write that failed.
    RetCodeT sendToRemoteControllers(const unsigned char*, unsigned short unLength);

    // Null unless it is an enabled serial port, and for a second exclusive user.
    CDV::COM::ExtSioPortC* getSerialPort(unsigned char ucPort, bool bExclusive);
    RetCodeT releaseSerialPort(unsigned char ucPort);

    // Port 1, or null.
    void setDebugPortEnabled(bool bOn) { m_bDebugPort = bOn; }
    CDV::WriterI* getDebugPortChannel();

    // --- The remote-control unit. One that is detected and not attached within 1500 ms loses its link.

    // Later, in the command task.
    void requestDeviceDetected(unsigned char ucPort, unsigned short unFlag);
    void deviceDetected(unsigned char ucPort, unsigned short unFlag);

    // A unit that is there now counts as connected from then on.
    void checkDeviceDetected(unsigned char ucPort);
    void setDeviceAttached(unsigned char ucPort, bool bAttached);
    bool isRemoteControllerPort(unsigned char ucPort);

    // Asks again until the unit answers.
    void requestRemoteControllerVersion(unsigned char ucPort);
    RetCodeT getRemoteControllerVersion(CCF::RxVersionInfoT&) override;

    // Event 1 when the version has become known, 0 when the unit has gone.
    OBS::SubjectC* getRemoteControllerVersionSubject() { return &m_oVersionSubject; }

    // --- Side cover and GNSS antenna, see the port controllers

    RetCodeT enableKBXPorts();
    RetCodeT setPortUsage(unsigned char ucPort, bool bOn);
    void setZephAntennaOffDelay(long lDelay);
    void setKBXComPortViaZephAntenna(bool bOn);
    KBXPortAccessorI* getKBXPortAccessor() const;
    RetCodeT setGpsMode(long lMode);
    RetCodeT setRemoteZephStationMode(long lMode);
    bool hasSharedPortCompetition() const;
    void setRemoteGpsController(std::unique_ptr<RemoteGpsControllerI>);

    void onApplMessage(std::uint8_t uiPort, const std::uint8_t* pData, std::uint16_t unLength) override;

private:
    enum ConnectionT { NO_LINK, DETECTED, CONNECTED, WAITING };

    // Guarded by the port controller's mutex.
    struct PortStateT {
        PortStateT(NimboInterfControllerC&, unsigned char ucPort);

        ConnectionT eConnection = NO_LINK;
        bool bAttached = false, bExclusive = false, bInUse = true;
        DeadlineC oAttachTime, oVersionRetry;
        DeadlineC oFarewell; // the port keeps its power while the unit learns that the link has ended
    };

    void onInterfaceAdded(CCF::ITF::AbstractPortC&, CDV::InterfaceKindT) override;
    void onInterfaceLeaves(CCF::ITF::AbstractPortC&, CDV::InterfaceKindT) override;
    void onInterfaceRemoved(CCF::ITF::AbstractPortC&, CDV::InterfaceKindT) override;
    void onRemoteControl(bool bAttached) override;

    NimboPortControllerC* GetNimboPorts() const;
    BelosWmxPortControllerC* GetBelosPorts() const;
    NDV::QuorixInterfaceC* FindQuorix(unsigned char ucPort);
    NDV::TlkInterfaceC* FindLink(unsigned char ucPort);
    bool HasRole(unsigned char ucPort, std::initializer_list<unsigned char> aucRoles) const;
    RetCodeT OnState(unsigned char ucPort, const std::function<void(PortStateT&)>&);
    RetCodeT ApplyNetwork(CCF::ITF::AbstractPortC&);
    void FollowRemoteControl(unsigned char ucPort, bool bAttached);
    void OnAttachTime(unsigned char ucPort);
    void ForgetVersion();
    void TellSystem(unsigned short unEvent, unsigned long ulData);

    const SensorTypePropertiesC* m_poProperties = nullptr;
    NIO::NioControllerC* m_poBoard = nullptr;
    NSC::NimboSystemControllerC* m_poSystemController = nullptr;
    ::COM::QuorixControllerC* m_poQuorixController = nullptr;
    SEN::ScoI* m_poAntenna = nullptr;
    NimboDeviceProxyFactoryC m_oProxyFactory;
    std::atomic<unsigned long> m_ulQuorixBaudRate = 19200;
    std::atomic<bool> m_bNetwork = true, m_bDebugPort = false;
    std::optional<CCF::RxVersionInfoT> m_ooVersion;
    OBS::SubjectC m_oVersionSubject;
    std::deque<PortStateT> m_aoStates;
};
} // namespace NCF::ITF
