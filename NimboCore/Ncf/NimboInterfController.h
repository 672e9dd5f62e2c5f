#pragma once

#include "Baselink/Configurator.h"
#include "Baselink/Interface.h"
#include "Baselink/PortReaders.h"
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

// Of a network port. Whatever its address, it listens on the local host.
struct NetPortCfgT {
    std::uint32_t ulInUse = 1;
    std::array<char, 256> szAddress{};
    std::array<char, 36> szMask{};
    std::uint32_t ulTcpPort = 0; // 0 = none; the simulator's settings go before it
    bool operator==(const NetPortCfgT&) const = default;
};
static_assert(sizeof(NetPortCfgT) == 300);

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

    // Sets or clears the flags given. Without NETWORK_ENABLED all network ports are closed.
    static constexpr unsigned long NETWORK_ENABLED = 1;
    void setNetworkFlags(unsigned long ulFlags, bool bOn);

    // Of an enabled network port, numbered from 1: else RC_NOT_AVAILABLE. RC_FAILED when it cannot listen there.
    RetCodeT setNetPortConfig(unsigned char ucRelPort, const NetPortCfgT&);

    // A network port follows its device.
    RetCodeT updateDevice(const CCF::ITF::DevicePtrT&) override;

    // One port at a time is heard by the scan controller, which begins anew, in place of its interfaces. RC_FAILED for
    // a port that is not there.
    RetCodeT setScanPort(unsigned char ucPort);
    void clearScanPort();
    CDV::ScanControllerC& getScanController() { return m_oScan; }

    // For the correction input that is added from now on; null = none.
    void setFileLogger(std::shared_ptr<CDV::FileLoggerC>);
    void setReplayDispatcher(std::shared_ptr<CDV::ReplayDispatcherC>);

    // Event = the one-wire number of the port from which correction input has been removed.
    OBS::SubjectC* getCorrectionsEndSubject() { return &m_oCorrectionsEndSubject; }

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

    // The code of the last write that failed. A port in download mode, which ends with its link, is passed over.
    RetCodeT sendToRemoteControllers(const unsigned char*, unsigned short unLength);
    void setDownloadMode(unsigned char ucPort, bool bOn);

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

    // Asks through the link again and again until the unit answers. The simulator's own unit does at once.
    void requestRemoteControllerVersion(unsigned char ucPort);
    RetCodeT getRemoteControllerVersion(CCF::RxVersionInfoT&) override;
    std::optional<NDV::LB2::VersionRecordT> getRemoteControllerVersionBytes();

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
    void onLinkData(std::uint8_t uiPort) override;
    void onVersionRecord(std::uint8_t uiPort, const NDV::LB2::VersionRecordT&) override;

private:
    enum ConnectionT { NO_LINK, DETECTED, CONNECTED, WAITING };

    // Guarded by the port controller's mutex.
    struct PortStateT {
        PortStateT(NimboInterfControllerC&, unsigned char ucPort);

        ConnectionT eConnection = NO_LINK;
        bool bAttached = false, bExclusive = false, bDownload = false;
        std::atomic<bool> bDataHeard = false; // since the last look; set without the mutex
        NetPortCfgT oNetConfig;
        DeadlineC oAttachTime, oVersionRetry, oTrafficLook;
        DeadlineC oFarewell; // the port keeps its power while the unit learns that the link has ended
    };

    void onInterfaceArrives(CCF::ITF::AbstractPortC&, CDV::InterfaceKindT) override;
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
    void FollowNetDevices();
    void PrepareCorrections(CCF::ITF::AbstractPortC&);
    void ShowTraffic(unsigned char ucPort);
    void TakeVersion(unsigned char ucPort, const NDV::LB2::VersionRecordT&);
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
    std::atomic<unsigned long> m_ulNetworkFlags = NETWORK_ENABLED;
    std::atomic<bool> m_bDebugPort = false;
    std::optional<NDV::LB2::VersionRecordT> m_ooVersion;
    OBS::SubjectC m_oVersionSubject, m_oCorrectionsEndSubject;
    CDV::ScanControllerC m_oScan;
    std::mutex m_oCorrectionsMutex; // for these two
    std::shared_ptr<CDV::FileLoggerC> m_poLogger;
    std::shared_ptr<CDV::ReplayDispatcherC> m_poReplay;
    std::deque<PortStateT> m_aoStates;
};
} // namespace NCF::ITF
