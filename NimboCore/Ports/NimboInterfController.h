#pragma once

#include "Baselink/Configurator.h"
#include "Baselink/Interface.h"
#include "Baselink/PortReaders.h"
#include "NimboCore/Ports/DeviceProxies.h"
#include "NimboCore/Ports/GpsMode.h"
#include "NimboCore/Ports/Interfaces.h"
#include "NimboCore/Ports/RemoteUnitWatch.h"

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

// Binds the instrument's interfaces and devices to its ports. On a port that has the remote-control unit's link, remote
// commands and data records travel inside that link.
class NimboInterfControllerC : public CCF::ITF::CommonInterfControllerC, public NDV::ApplMessageReceiverI {
public:
    explicit NimboInterfControllerC(BSS::TSK::TaskC&);
    ~NimboInterfControllerC() override;

    // --- Before createPortController; only the properties are required

    void setSensorTypeProperties(const SensorTypePropertiesC* po) { m_poProperties = po; }
    void setNioController(NIO::NioControllerC* po) { m_poBoard = po; }
    void setSystemController(NSC::NimboSystemControllerC* po) { m_poSystemController = po; }
    NSC::NimboSystemControllerC* getSystemController() const { return m_poSystemController; }
    void setQuorixController(::COM::QuorixControllerC* po) { m_poQuorixController = po; }
    ::COM::QuorixControllerC* getQuorixController() const { return m_poQuorixController; }
    void setQuorixBaudRate(unsigned long ulBaudRate) { m_ulQuorixBaudRate = ulBaudRate; }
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

    // --- The remote-control unit: see RemoteUnitWatchC

    void requestDeviceDetected(unsigned char ucPort, unsigned short unFlag)
    {
        m_oUnitWatch.requestDeviceDetected(ucPort, unFlag);
    }
    void deviceDetected(unsigned char ucPort, unsigned short unFlag) { m_oUnitWatch.deviceDetected(ucPort, unFlag); }
    void checkDeviceDetected(unsigned char ucPort) { m_oUnitWatch.checkDeviceDetected(ucPort); }
    void setDeviceAttached(unsigned char ucPort, bool bAttached) { m_oUnitWatch.setDeviceAttached(ucPort, bAttached); }
    bool isRemoteControllerPort(unsigned char ucPort) { return m_oUnitWatch.isRemoteControllerPort(ucPort); }
    void requestRemoteControllerVersion(unsigned char ucPort) { m_oUnitWatch.requestRemoteControllerVersion(ucPort); }
    RetCodeT getRemoteControllerVersion(CCF::RxVersionInfoT& oVersion) override
    {
        return m_oUnitWatch.getRemoteControllerVersion(oVersion);
    }
    auto getRemoteControllerVersionBytes() { return m_oUnitWatch.getRemoteControllerVersionBytes(); }
    OBS::SubjectC* getRemoteControllerVersionSubject() { return m_oUnitWatch.getRemoteControllerVersionSubject(); }

    // The link on the port; null when there is none.
    NDV::TlkInterfaceC* FindLink(unsigned char ucPort);
    using CommonInterfControllerC::getCommandTask;
    using CommonInterfControllerC::OnPort;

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
    void onLinkData(std::uint8_t uiPort) override { m_oUnitWatch.onLinkData(uiPort); }
    void onVersionRecord(std::uint8_t uiPort, const NDV::LB2::VersionRecordT& aRecord) override
    {
        m_oUnitWatch.onVersionRecord(uiPort, aRecord);
    }

private:
    // Guarded by the port controller's mutex.
    struct PortStateT {
        PortStateT(NimboInterfControllerC&, unsigned char ucPort);

        bool bExclusive = false, bDownload = false;
        NetPortCfgT oNetConfig;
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
    bool HasRole(unsigned char ucPort, std::initializer_list<unsigned char> aucRoles) const;
    RetCodeT OnState(unsigned char ucPort, const std::function<void(PortStateT&)>&);
    RetCodeT ApplyNetwork(CCF::ITF::AbstractPortC&);
    void FollowNetDevices();
    void PrepareCorrections(CCF::ITF::AbstractPortC&);

    const SensorTypePropertiesC* m_poProperties = nullptr;
    NIO::NioControllerC* m_poBoard = nullptr;
    NSC::NimboSystemControllerC* m_poSystemController = nullptr;
    ::COM::QuorixControllerC* m_poQuorixController = nullptr;
    SEN::ScoI* m_poAntenna = nullptr;
    NimboDeviceProxyFactoryC m_oProxyFactory;
    std::atomic<unsigned long> m_ulQuorixBaudRate = 19200;
    std::atomic<unsigned long> m_ulNetworkFlags = NETWORK_ENABLED;
    std::atomic<bool> m_bDebugPort = false;
    OBS::SubjectC m_oCorrectionsEndSubject;
    CDV::ScanControllerC m_oScan;
    std::mutex m_oCorrectionsMutex; // for these two
    std::shared_ptr<CDV::FileLoggerC> m_poLogger;
    std::shared_ptr<CDV::ReplayDispatcherC> m_poReplay;
    std::deque<PortStateT> m_aoStates;
    RemoteUnitWatchC m_oUnitWatch{*this};
};
} // namespace NCF::ITF
