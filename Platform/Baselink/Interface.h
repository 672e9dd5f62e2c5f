#pragma once

#include "Baselink/Device.h"
#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <array>
#include <functional>
#include <memory>
#include <vector>

namespace CCF {
class CommonConfiguratorC;
struct RxVersionInfoT;
} // namespace CCF

// An interface is a use of a port (data output, remote commands, …); a device is what is plugged into the port.
namespace CDV {
// Slots of a port.
enum InterfaceKindT : unsigned char {
    RTME_IN_INTERF = 2,
    EXPORT_JOB_INTERF = 3,
    PPP_INTERF = 4, // internet
    ANTENNA_INTERF = 5,
    POSITION_OUTPUT_INTERF = 6,
    QZF_OUTPUT_INTERF = 7,
    QUORIX_INTERF = 8,
    TLK_INTERF = 9,
    REMOTE_INSTRUMENT_INTERF = 10,
    NUM_INTERF = 11
};

class WriterI {
public:
    virtual ~WriterI();
    virtual RetCodeT write(const unsigned char*, unsigned short unLength) = 0;
};

// Hears what arrives, in the port's own reading thread: pass it on with TaskC::Post.
class ReaderI {
public:
    virtual ~ReaderI();
    virtual void onReceived(const unsigned char*, unsigned short unLength) = 0;
};

class InterfaceBaseC : public BSS::TSK::SysComponentC {
public:
    virtual InterfaceKindT getKind() const = 0;

    // Null disconnects.
    virtual void connectWriter(WriterI*);
    virtual void connectDevice(COM::DevControllerC*);

    // Null for an interface that only writes.
    virtual ReaderI* getReader();
};

namespace COM {
class ChannelC;

// A serial line. `PortN` in section "Ports" of the simulator's settings joins it to `tcp:<number>` (it listens there,
// on the local host only, one partner at a time), to a terminal device by its path, to `file:<path>` (what is written
// is appended there), or, when empty, to nothing: writes then answer 0 and nothing arrives.
class ExtSioPortC : public WriterI {
public:
    explicit ExtSioPortC(unsigned char ucPort);
    ~ExtSioPortC() override;

    // RC_FAILED when what the port is joined to cannot be had. Open already: 0.
    RetCodeT open();
    RetCodeT close();
    bool isOpen() const;

    // The settings name something.
    bool isJoined() const;

    // Where it listens while the settings name nothing; 0 = nowhere. A line that this moves is closed.
    void setTcpPort(unsigned short);

    // The carrier signal of a terminal that has one; on any other line, that a partner is there.
    bool hasCarrier() const;

    // Of a terminal device.
    RetCodeT configure(const PortSettingsT&);

    // Without power nothing is written or heard.
    RetCodeT setPower(bool);
    bool hasPower() const;

    // Null removes it. On another thread than the reading one it waits until a running call has ended.
    void setReader(ReaderI*);

    // 0 also when no partner listens. RC_TIME_OUT when a partner does not take the data.
    RetCodeT write(const unsigned char*, unsigned short unLength) override;

private:
    const std::unique_ptr<ChannelC> m_poChannel;
};

// A line with its device controller in between.
class InBetweenPortC {
public:
    explicit InBetweenPortC(unsigned char ucPort) : m_oLine(ucPort) {}
    ExtSioPortC* getLine() { return &m_oLine; }
    WriterI* getWriter() { return &m_oLine; }
    void setReader(ReaderI* po) { m_oLine.setReader(po); }

private:
    ExtSioPortC m_oLine;
};

// Drives one kind of device on a port.
class DevControllerC {
public:
    explicit DevControllerC(InBetweenPortC* poPort) : m_poPort(poPort) {}
    virtual ~DevControllerC();

    // Radios; else RC_NOT_OFFERED.
    virtual RetCodeT startSwitchToCommandMode();
    virtual RetCodeT endSwitchToCommandMode();
    virtual RetCodeT switchToDataMode();

    // The port's power has come or gone.
    virtual void onPowerChanged(bool) {}

    // When its port takes it over.
    virtual void setDevice(const CCF::ITF::DevicePtrT& poDevice) { m_poDevice = poDevice; }

    // The device is not driven any more.
    virtual RetCodeT release();
    bool isActive() const { return m_bActive; }

protected:
    InBetweenPortC* getPort() const { return m_poPort; }
    const CCF::ITF::DevicePtrT& getDevice() const { return m_poDevice; }

private:
    InBetweenPortC* const m_poPort;
    CCF::ITF::DevicePtrT m_poDevice;
    std::atomic<bool> m_bActive = true;
};

// A device that makes calls, and shows by the carrier that one stands.
class CDDevControllerC : public DevControllerC {
public:
    enum StateT { READY = 0, CONNECTED = 1, SWITCHED_OFF = 2 };

    using DevControllerC::DevControllerC;
    StateT getState() const;

    // With the check a call counts only while the line has its carrier. At once: one without it ends now.
    void setCheckDCD(bool bCheck, bool bAtOnce);

    // Hangs up, if a call stands. The device can call again.
    RetCodeT release() override;

    // Before its power goes it hangs up; without a call it is SWITCHED_OFF until the power is back.
    void onPowerChanged(bool bOn) override;

    // As it was made.
    void reset();

private:
    std::atomic<bool> m_bCheckDCD = false, m_bSwitchedOff = false;
};

// A radio that takes commands or data. The simulator has no modem: it keeps the mode and waits for nothing.
class RadioControllerC : public DevControllerC {
public:
    using DevControllerC::DevControllerC;
    RetCodeT startSwitchToCommandMode() override;
    RetCodeT endSwitchToCommandMode() override;
    RetCodeT switchToDataMode() override;

    // It starts in data mode.
    void onPowerChanged(bool) override { setCommandMode(false); }
    void setCommandMode(bool bOn) { m_bCommandMode = bOn; }
    bool isInCommandMode() const { return m_bCommandMode; }

private:
    std::atomic<bool> m_bCommandMode = false;
};

// A wireless device, which forgets its settings without power.
class LyrenDeviceControllerC : public RadioControllerC {
public:
    using RadioControllerC::RadioControllerC;
    void setDevice(const CCF::ITF::DevicePtrT&) override;

    // Those in force in the device. Under the port controller's mutex.
    CCF::ITF::LyrenDataT& getSettings() { return m_oSettings; }

    // Into the device's proxy, and back from there.
    RetCodeT backupOfflineSettings();
    void reinit();

private:
    CCF::ITF::LyrenDataT m_oSettings;
};
class SelvinDeviceControllerC : public LyrenDeviceControllerC {
public:
    using LyrenDeviceControllerC::LyrenDeviceControllerC;
};
class TorvadDeviceControllerC : public LyrenDeviceControllerC {
public:
    using LyrenDeviceControllerC::LyrenDeviceControllerC;
};
} // namespace COM
} // namespace CDV

namespace CCF::ITF {
struct PortInfoT {
    unsigned char ucPort;
    unsigned char ucKind; // 0 serial, 1 network, 2 other
    unsigned char ucRelPort;
    unsigned char ucBridgeType;
    unsigned char ucRole;
    unsigned short unTextToken, unShortNameTextToken;
};
using PortListC = std::vector<PortInfoT>;

// What IsPortUsed answers: a bit for each interface on the port.
enum PortUseT : unsigned long {
    RTME_IN_USE = 0x10,
    POSITION_OUTPUT_USE = 0x40,
    EXPORT_JOB_USE = 0x80,
    QZF_OUTPUT_USE = 0x100,
    TLK_USE = 0x200,
    QUORIX_USE = 0x400,
    PPP_USE = 0x800,
    ANTENNA_USE = 0x8000,
    REMOTE_INSTRUMENT_USE = 0x10000
};

// The interfaces whose records are the firmware's own.
inline constexpr unsigned short QZF_OUTPUT_RECORD = 2213, QUORIX_RECORD = 2214, TLK_RECORD = 2215,
                                REMOTE_INSTRUMENT_RECORD = 2218;

// Of the interface with this record; 0 for another record.
unsigned long GetPortUseBit(unsigned short unRecordId);

// The bits of that interface and of those that may be on its port together with it.
unsigned long GetPortSharers(unsigned short unRecordId);

// Device id of a port's detection that finds nothing.
inline constexpr unsigned char NO_DEVICE = 255;

// The serial ports that the operating system keeps for itself; 255 = none, as in the simulator.
struct HwConfigT {
    unsigned char ucDebugPort = 255, ucStdIoPort = 255;
};

// The wires of a port beside its data: they tell the accessory that the instrument works with it.
class HardwareLineC {
public:
    // Takes both signals back.
    void reset() { m_bAttached = m_bAccessoryPower = false; }
    void setDeviceAttached(bool bAttached) { m_bAttached = bAttached; }
    bool isDeviceAttached() const { return m_bAttached; }
    void setAccessoryPower(bool bOn) { m_bAccessoryPower = bOn; }
    bool hasAccessoryPower() const { return m_bAccessoryPower; }

private:
    std::atomic<bool> m_bAttached = false, m_bAccessoryPower = false;
};

// A port with its interfaces and its device.
class AbstractPortC {
public:
    virtual ~AbstractPortC();
    AbstractPortC(const AbstractPortC&) = delete;
    AbstractPortC& operator=(const AbstractPortC&) = delete;

    // 0 serial, 1 network, 2 other.
    virtual unsigned char getKind() const { return 2; }
    unsigned char getPort() const { return m_ucPort; }
    unsigned char getRelPort() const { return m_ucRelPort; }
    unsigned char getRole() const { return m_ucRole; }
    bool isEnabled() const { return m_bEnabled; }
    bool isUsedByOS() const { return m_bUsedByOS; }

    // What its detection has found last.
    unsigned char getDeviceId() const { return m_ucDeviceId; }

    // Of the line or of the network connection; null on a port that has none. One reader at a time: the one set
    // here, else that of the interface of the highest kind; without any the port hears application messages.
    CDV::WriterI* getWriter();
    void setReader(CDV::ReaderI*);

    // Hears the port in place of these, until null is given.
    void setScanReader(CDV::ReaderI*);

    HardwareLineC& getHardwareLine() { return m_oHardwareLine; }

    // Null on a network port.
    virtual CDV::COM::InBetweenPortC* getSerialPort() { return nullptr; }

    // The line or the network connection.
    CDV::COM::ExtSioPortC* getConnection() const { return m_poLine ? m_poLine->getLine() : nullptr; }

    bool hasConfiguredInterface(CDV::InterfaceKindT) const;
    bool hasConfiguredInterface() const;

    // Null when there is none.
    const DevicePtrT& getDevice() const { return m_poDevice; }
    CDV::COM::DevControllerC* getDeviceController() const { return m_poDeviceController.get(); }
    CDV::COM::DevControllerC* getLayer2Controller() const { return m_poLayer2Controller.get(); }

protected:
    explicit AbstractPortC(unsigned char ucRelPort = 0) : m_ucRelPort(ucRelPort) {}
    CDV::COM::InBetweenPortC* getLine() const { return m_poLine.get(); }

    // The port has a line or a network connection.
    bool m_bHasLine = false;

private:
    friend class CommonPortControllerC;
    friend class CommonInterfControllerC;
    void ChooseReader();

    unsigned char m_ucPort = 255, m_ucRole = 0;
    const unsigned char m_ucRelPort;
    std::atomic<bool> m_bEnabled = false, m_bUsedByOS = false;
    std::atomic<unsigned char> m_ucDeviceId = NO_DEVICE;
    CDV::PortSettingsT m_oDefaultSettings;
    CDV::ReaderI *m_poReader = nullptr, *m_poDeviceReader = nullptr, *m_poScanReader = nullptr;
    HardwareLineC m_oHardwareLine;
    unsigned short m_unTextToken = 0xFFFF, m_unShortNameTextToken = 0xFFFF;
    std::unique_ptr<CDV::ReaderI> m_poIdleReader;
    std::unique_ptr<CDV::COM::InBetweenPortC> m_poLine;
    std::unique_ptr<CDV::COM::DevControllerC> m_poDeviceController, m_poLayer2Controller;
    DevicePtrT m_poDevice;
    std::array<std::unique_ptr<CDV::InterfaceBaseC>, CDV::NUM_INTERF> m_apoInterfaces;
};

class SerialPortDataC : public AbstractPortC {
public:
    explicit SerialPortDataC(unsigned char ucRelPort = 0) : AbstractPortC(ucRelPort) {}
    unsigned char getKind() const override { return 0; }
};

// Has a line.
class RealSerialPortDataC : public SerialPortDataC {
public:
    explicit RealSerialPortDataC(unsigned char ucRelPort);
    CDV::COM::InBetweenPortC* getSerialPort() override { return getLine(); }
};

class NetPortDataC : public AbstractPortC {
public:
    explicit NetPortDataC(unsigned char ucRelPort);
    unsigned char getKind() const override { return 1; }
};

// Owns the ports.
class CommonPortControllerC : public BSS::TSK::SysComponentC {
public:
    ~CommonPortControllerC() override;

    // Closes the lines.
    RetCodeT cleanup(BSS::TSK::StopModeT) override;

    // Before the ports are enabled.
    void setDefaultHwConfig(const HwConfigT& oConfig) { m_oHwConfig = oConfig; }
    virtual void setupPorts() = 0;
    virtual void enablePorts() = 0;

    // What is plugged in by the port's own detection; RC_NOT_AVAILABLE without one.
    virtual RetCodeT synchronizeDeviceConnected(AbstractPortC*, unsigned char& ucDeviceId);
    virtual void handleInterfaceChanged(unsigned char ucPort, bool bAdded);

    // Status 1 attached, 0 removed.
    virtual RetCodeT handleDeviceDetectionEvent(unsigned char ucPort, unsigned char ucDeviceId, unsigned char ucStatus);
    virtual RetCodeT mapIFCPorts2ZODPorts(unsigned char ucPort, unsigned char& ucZodPort);

    // 0 = the interface may run there, if need be in place of others. Only the remote instrument never gives way.
    virtual RetCodeT conflictCheck(unsigned char ucPort, CDV::InterfaceKindT);

    // Null when there is none of the number.
    AbstractPortC* getPort(unsigned char) const;
    unsigned char getNumberOfPorts() const { return static_cast<unsigned char>(m_vecPorts.size()); }

    // Held for every change of ports, interfaces and devices.
    BSS::TSK::MutexC& getMutex() { return m_oMutex; }

protected:
    // The ports get their numbers in this order.
    void addPort(std::unique_ptr<AbstractPortC>);

    // Opens the line.
    void enablePort(unsigned char ucPort, unsigned char ucRole);

    // True, and the port is marked, when the operating system keeps it.
    bool leaveToOS(unsigned char ucPort);

    // The answer of a detection line: device id << 8 | 35 for a device, else 0. Line 5 has the radio handle while the
    // simulated remote control is attached.
    static unsigned short readHardwareDevice(unsigned char ucLine);

private:
    HwConfigT m_oHwConfig;
    BSS::TSK::MutexC m_oMutex;
    std::vector<std::unique_ptr<AbstractPortC>> m_vecPorts;
};

// One radio port and one clip-on port that may be shared.
class BelosPortControllerC : public CommonPortControllerC {
public:
    static constexpr unsigned char CLIP_ON_PORT = 0, RADIO_PORT = 2;

    // Serial ports 0 to 2.
    void setupPorts() override;
    void enablePorts() override;

    // Refuses one of the two shared ports while the other is in use.
    RetCodeT conflictCheck(unsigned char ucPort, CDV::InterfaceKindT) override;

    // The internal radio is being set up, and keeps the line meanwhile.
    void setInternalRadioAccessStatus(bool bAccess);
    bool isInternalRadioAccess() const { return m_bInternalRadioAccess; }

    // 2 while the clip-on device is being set up.
    void handleCliponOperationMode(unsigned char ucState) { m_ucCliponState = ucState; }
    unsigned char getCliponState() const { return m_ucCliponState; }

    // The port that has the shared line.
    virtual char getSharedPortState() = 0;

    // Only that one of the two has power.
    void configureSharedPort();
    void handleInterfaceChanged(unsigned char, bool) override { configureSharedPort(); }

private:
    std::atomic<bool> m_bInternalRadioAccess = false;
    std::atomic<unsigned char> m_ucCliponState = 0;
};

// Binds interfaces and devices to ports.
class CommonInterfControllerC : public BSS::TSK::SysComponentContainerC {
public:
    explicit CommonInterfControllerC(BSS::TSK::TaskC&);
    ~CommonInterfControllerC() override;

    // Removes all interfaces first.
    RetCodeT stop(BSS::TSK::StopModeT) override;

    // Makes one and hands it to setPortController.
    virtual void createPortController() = 0;

    // Null before.
    CommonPortControllerC* getPortController() const { return m_poPortController.get(); }

    // Connects the interface with the port's writer, reader and device. An interface that cannot be added is deleted:
    // RC_NOT_AVAILABLE without such an enabled port, RC_FAILED when the port has one of its kind or cannot be opened.
    virtual RetCodeT addInterface(unsigned char ucPort, std::unique_ptr<CDV::InterfaceBaseC>);

    // From every port, whose device hangs up.
    virtual RetCodeT removeInterface(CDV::InterfaceKindT);

    // Null when there is none.
    virtual CDV::InterfaceBaseC* getInterface(unsigned char ucPort, CDV::InterfaceKindT);

    // The enabled ports.
    virtual void getPortList(PortListC&);
    virtual RetCodeT writeToPort(unsigned char ucPort, const unsigned char*, unsigned short unLength);

    // The frame of an application message, for which a link on the port may have a channel of its own.
    virtual RetCodeT writeApplFrame(unsigned char ucPort, const unsigned char* pFrame, unsigned short unLength)
    {
        return writeToPort(ucPort, pFrame, unLength);
    }

    // For a talk with the port's device: the reader hears the port in place of all others, until null is given.
    RetCodeT setDeviceReader(unsigned char ucPort, CDV::ReaderI*);

    // The port is enabled, and what it is joined to can be had.
    bool isPortAccessable(unsigned char ucPort);

    // Keeps the device's changed settings, and brings them into force on its port.
    virtual RetCodeT updateDevice(const DevicePtrT&);

    // For the device of this id that the detection of a serial port has found; else RC_NOT_AVAILABLE.
    RetCodeT createBridgeDevice(DevicePtrT&, unsigned char ucDeviceId, unsigned char ucPort);

    // Only a joined port gets a device controller. A device that makes calls takes over the call of the one before,
    // if the carrier is still there.
    virtual RetCodeT attachDevice(unsigned char ucPort, DevicePtrT);
    virtual RetCodeT releasePortDevice(unsigned char ucPort);
    virtual CDV::COM::DevControllerC* getDeviceController(unsigned char ucPort);

    // A second device behind the port's own, such as a gateway; interfaces do not see it.
    virtual RetCodeT attachLayer2Device(unsigned char ucPort, DevicePtrT);
    virtual RetCodeT detachLayer2Device(unsigned char ucPort);
    virtual CDV::COM::DevControllerC* getLayer2DeviceController(unsigned char ucPort);

    // What a serial port has without a device.
    virtual RetCodeT setPortDefaultSettings(unsigned char ucPort, const CDV::PortSettingsT&);

    // RC_NOT_AVAILABLE while no remote-control unit has answered.
    virtual RetCodeT getRemoteControllerVersion(RxVersionInfoT&) { return CPI::RC_NOT_AVAILABLE; }

    // Asks the ports what is plugged in, and tells of what has come or gone.
    void synchronizeDevices();

    // A port's detection has found a device or lost it.
    void reportDevice(unsigned char ucPort, unsigned char ucDeviceId, bool bAttached);

    // The device on a serial port.
    DevicePtrT getRS232PortDevice(unsigned char ucPort);

    // RC_NOT_AVAILABLE for a record that is no interface's.
    virtual RetCodeT getInterfaceType(unsigned long ulConfigId, unsigned char& ucKind);
    RetCodeT conflictCheck(unsigned char ucPort, unsigned long ulConfigId);
    DeviceProxyCollectionC& getDeviceCollection() { return m_oDevices; }

    // 7 for the radio handle; 255 = none.
    unsigned char getDeviceIdConnected(unsigned char ucPort);

    // 255 for an unknown port.
    unsigned char getRelPort(unsigned char ucPort);
    bool areNetPortsAvailable();
    void setPortTextToken(unsigned char ucPort, unsigned short);
    void setPortShortNameTextToken(unsigned char ucPort, unsigned short);

    // Event = device id << 8 | port; datum 1 attached, 0 removed.
    OBS::SubjectC* getDeviceSubject() { return &m_oDeviceSubject; }

protected:
    // Sets up and enables its ports.
    void setPortController(std::unique_ptr<CommonPortControllerC>);

    BSS::TSK::TaskC& getCommandTask() const { return m_oCommandTask; }

    // Runs the function on the port under the mutex; RC_NOT_AVAILABLE when there is no such enabled port.
    RetCodeT OnPort(unsigned char ucPort, const std::function<RetCodeT(AbstractPortC&)>&);
    void ForPorts(const std::function<void(AbstractPortC&)>&);

    // Under the mutex; the first before the interface hears the port. The second and the last tell the port controller.
    virtual void onInterfaceArrives(AbstractPortC&, CDV::InterfaceKindT) {}
    virtual void onInterfaceAdded(AbstractPortC&, CDV::InterfaceKindT);
    virtual void onInterfaceLeaves(AbstractPortC&, CDV::InterfaceKindT) {}
    virtual void onInterfaceRemoved(AbstractPortC&, CDV::InterfaceKindT);

    // The simulated remote control has come or gone; in the command task.
    virtual void onRemoteControl(bool bAttached);

private:
    void RemoveFromPort(AbstractPortC&, CDV::InterfaceKindT);
    void ReleaseDevice(AbstractPortC&);
    void OnHardware(unsigned short unEvent, unsigned long ulAttached);

    BSS::TSK::TaskC& m_oCommandTask;
    std::unique_ptr<CommonPortControllerC> m_poPortController;
    DeviceProxyCollectionC m_oDevices{this};
    OBS::SubjectC m_oDeviceSubject;
    OBS::ObserverC m_oHardwareObserver{&CommonInterfControllerC::OnHardware, this};
};
} // namespace CCF::ITF
