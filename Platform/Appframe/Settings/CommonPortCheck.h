#pragma once

#include "Baselink/Config.h"
#include "Baselink/Interface.h"
#include "Toolbox/Command.h"
#include "Toolbox/Text.h"

namespace ABL {
// Ports and the devices on them, for the screens. An empty set is the active one.
struct DevicesModelC {
    // What a device is wanted for
    enum DMC_DeviceMgntConfig {
        DMC_RealTime = 1,
        DMC_ExportJob = 3,
        DMC_Internet = 8,
        DMC_Antenna = 10,
        DMC_SerialOutput = 20,
        DMC_Instrument = 21
    };

    // By the id of the interface's record
    static DMC_DeviceMgntConfig GetDeviceMgntConfig(unsigned short interfaceId);

    // Null when the firmware does not run
    static CCF::ITF::CommonInterfControllerC* GetPorts();
    static CCF::ITF::PortListC GetPortList();

    // The number printed on the instrument
    static long GetPortNameNumber(unsigned char port);

    // For a line, "Port 1", and for a column, "1"
    static StringC GetPortName(unsigned char port);
    static StringC GetPortShortName(unsigned char port);

    static StringC GetDeviceTypeAsString(const CCF::ITF::DeviceProxyC*);

    // A built-in one that is missing comes back. Empty: there is none of this name
    static CCF::ITF::DevicePtrT FindDevice(const StringC& name);

    static CCF::ITF::DevicePtrT GetDeviceOnPort(unsigned char port, const CCF::ConfigSetPtrT&);

    // What stands for a network port; empty on another one
    static CCF::ITF::DevicePtrT GetNetPortDevice(unsigned char port);

    // In place of the one that is there; an empty one clears the port
    static bool PutDeviceOnPort(const CCF::ITF::DevicePtrT&, unsigned char port, const CCF::ConfigSetPtrT&);
};

// "May this interface use this port?" The station base layer decides: Execute asks the user where others have to give
// way, switches them off, and answers a ResultT.
class CommonPortCheckC : public UTL::CommandI {
public:
    enum PortTypeT { PT_Serial = 0, PT_Wireless = 1, PT_Network = 2, PT_Unknown = 255 };
    enum ResultT : long { PC_Refused = 0, PC_Usable = 1, PC_WrongDevice = 2 };
    enum DeviceAnswerT { DA_Radio = 0, DA_Phone = 1, DA_Cable = 2, DA_CannotServe = 3 };

    struct RequestT {
        // Of the interface's record
        unsigned short interfaceId = 0;

        unsigned char port = 0;
        CCF::ITF::DevicePtrT device{};
        CCF::ConfigSetPtrT set{};
    };

    // The check that this instrument has; null: none is registered
    static std::unique_ptr<CommonPortCheckC> Create(RequestT);

    static PortTypeT GetPortType(unsigned char port);
    static bool IsNetPort(unsigned char port) { return GetPortType(port) == PT_Network; }

    // Whether the device can serve the interface on this port; nothing is asked or changed
    virtual DeviceAnswerT CheckDevice() const = 0;

protected:
    const RequestT& GetRequest() const { return m_oRequest; }

private:
    RequestT m_oRequest;
};

// Execute answers 1 when the remote-control unit is on in the set
class CommonInterFaceCheckC : public UTL::CommandI {
public:
    void SetCommonConfigSetProxy(const CCF::ConfigSetPtrT& set) { m_oConfigSet = set; }

protected:
    const CCF::ConfigSetPtrT& GetCommonConfigSetProxy() const { return m_oConfigSet; }

private:
    CCF::ConfigSetPtrT m_oConfigSet;
};

struct BluetoothCtrlC {
    static bool IsBluetoothDetected(unsigned char port);
};
} // namespace ABL
