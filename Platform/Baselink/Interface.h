#pragma once

#include "Baselink/Device.h"
#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <memory>
#include <vector>

namespace CCF {
class CommonConfiguratorC;
}
namespace CCF::ITF {
class AbstractPortC;
class BelosPortControllerC;
class CommonInterfControllerC;
class CommonPortControllerC;
class NetPortDataC;
class RealSerialPortDataC;
class SerialPortDataC;
struct PortInfoT;
} // namespace CCF::ITF
namespace CDV {
class InterfaceBaseC;
class ReaderI;
class WriterI;
struct PortSettingsT;
} // namespace CDV
namespace CDV::COM {
class DevControllerC;
class ExtSioPortC;
class InBetweenPortC;
class LyrenDeviceControllerC;
class SelvinDeviceControllerC;
class TorvadDeviceControllerC;
} // namespace CDV::COM
namespace OBS {
class SubjectC;
}

namespace CDV {
// Slots of a port; numbers 2, 4 and 7 to 10 are fixed
enum InterfaceKindT : unsigned char {
    RTME_IN_INTERF = 2,
    PPP_INTERF = 4,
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
class ReaderI {
public:
    virtual ~ReaderI();
    virtual void onReceived(const unsigned char*, unsigned short unLength) = 0;
};
class InterfaceBaseC : public BSS::TSK::SysComponentC {
public:
    virtual InterfaceKindT getKind() const = 0;

    // Null disconnects
    virtual void connectWriter(WriterI*);
    virtual ReaderI* getReader();
    virtual void connectDevice(COM::DevControllerC*);
};
struct PortSettingsT {
    unsigned long ulBaudRate = 115200;
    unsigned char ucDataBits = 8, ucParity = 0 /* 1 even, 2 odd */, ucStopBits = 1;
    bool bFlowControl = false;
};

namespace COM {
// A serial line
class ExtSioPortC : public WriterI {
public:
    RetCodeT open();
    RetCodeT close();
    bool isOpen() const;
    RetCodeT configure(const PortSettingsT&);
    RetCodeT setPower(bool);
    void setReader(ReaderI*);
};

// A line with its device controller in between
class InBetweenPortC {
public:
    ExtSioPortC* getLine();
    WriterI* getWriter();
    void setReader(ReaderI*);
    BSS::TSK::MutexC& getExclusiveLock();
};

// Drives one kind of device on a port
class DevControllerC {
public:
    explicit DevControllerC(InBetweenPortC*);
    virtual ~DevControllerC();

    // Radios; else RC_NOT_OFFERED
    virtual RetCodeT startSwitchToCommandMode();
    virtual RetCodeT endSwitchToCommandMode();
    virtual RetCodeT switchToDataMode();

    virtual RetCodeT release();
    bool isActive() const;
};
class LyrenDeviceControllerC : public DevControllerC {
public:
    using DevControllerC::DevControllerC;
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
    unsigned char ucPort, ucKind /* 0 serial, 1 network, 2 other */, ucRelPort, ucBridgeType, ucRole;
    unsigned short unTextToken;
};
using PortListC = std::vector<PortInfoT>;

class AbstractPortC {
public:
    unsigned char getPort() const, getRelPort() const, getRole() const;
    bool isEnabled() const, isUsedByOS() const;

    // Of the line or of the network connection; one reader at a time
    CDV::WriterI* getWriter();
    void setReader(CDV::ReaderI*);

    // Null on a network port
    CDV::COM::InBetweenPortC* getSerialPort();

    bool hasConfiguredInterface(CDV::InterfaceKindT) const;
    virtual ~AbstractPortC();
};
class SerialPortDataC : public AbstractPortC {};

// Has a line
class RealSerialPortDataC : public SerialPortDataC {
public:
    RealSerialPortDataC(unsigned char ucRelPort, unsigned char ucHardwarePort);
};

class NetPortDataC : public AbstractPortC {
public:
    explicit NetPortDataC(unsigned char ucRelPort);
};

// Owns the ports
class CommonPortControllerC : public BSS::TSK::SysComponentC {
public:
    virtual void setupPorts() = 0;
    virtual void enablePorts() = 0;
    virtual RetCodeT synchronizeDeviceConnected(AbstractPortC*, unsigned char& ucDeviceId);
    virtual void handleInterfaceChanged(unsigned char ucPort, bool bAdded);
    virtual RetCodeT handleDeviceDetectionEvent(unsigned char ucPort, unsigned char ucDeviceId, unsigned char ucStatus);
    virtual RetCodeT mapIFCPorts2ZODPorts(unsigned char ucPort, unsigned char& ucZodPort);

    // 0 = the interface may run there
    virtual RetCodeT conflictCheck(unsigned char ucPort, CDV::InterfaceKindT);

    AbstractPortC* getPort(unsigned char) const;

    // Held for every change of ports, interfaces and devices
    BSS::TSK::MutexC& getMutex();

protected:
    void addPort(std::unique_ptr<AbstractPortC>);
    void enablePort(unsigned char ucPort, unsigned char ucRole);
};

// One radio port and one clip-on port that may be shared
class BelosPortControllerC : public CommonPortControllerC {};

class CommonInterfControllerC : public BSS::TSK::SysComponentContainerC {
public:
    CommonInterfControllerC(BSS::TSK::TaskC&, CommonConfiguratorC*);

    // Makes one and hands it to setPortController
    virtual void createPortController() = 0;

    // Null before
    CommonPortControllerC* getPortController() const;

    virtual RetCodeT addInterface(unsigned char ucPort, std::unique_ptr<CDV::InterfaceBaseC>);

    // From every port
    virtual RetCodeT removeInterface(CDV::InterfaceKindT);

    virtual CDV::InterfaceBaseC* getInterface(unsigned char ucPort, CDV::InterfaceKindT);
    virtual void getPortList(PortListC&);
    virtual RetCodeT writeToPort(unsigned char ucPort, const unsigned char*, unsigned short unLength);
    virtual RetCodeT attachDevice(unsigned char ucPort, DevicePtrT);
    virtual RetCodeT releasePortDevice(unsigned char ucPort);
    virtual CDV::COM::DevControllerC* getDeviceController(unsigned char ucPort);

    // The device on a serial port
    DevicePtrT getRS232PortDevice(unsigned char ucPort);

    virtual RetCodeT getInterfaceType(unsigned long ulConfigId, unsigned char& ucKind);
    RetCodeT conflictCheck(unsigned char ucPort, unsigned long ulConfigId);
    DeviceProxyCollectionC& getDeviceCollection();

    // 255 = none
    unsigned char getDeviceIdConnected(unsigned char ucPort);

    unsigned char getRelPort(unsigned char ucPort);
    bool areNetPortsAvailable();
    void setPortTextToken(unsigned char ucPort, unsigned short);
    void setPortShortNameTextToken(unsigned char ucPort, unsigned short);

    // Event = device id << 8 | port; datum 1 attached, 0 removed
    OBS::SubjectC* getDeviceSubject();

    // (port, kind) when an interface or its device changed
    OBS::SubjectC* getInterfaceSubject();

protected:
    // Sets up and enables its ports
    void setPortController(std::unique_ptr<CommonPortControllerC>);
};
} // namespace CCF::ITF
