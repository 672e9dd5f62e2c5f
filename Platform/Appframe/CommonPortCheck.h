#pragma once

#include "Appframe/Config.h"
#include "Baselink/Config.h"
#include "Baselink/Interface.h"
#include "Toolbox/Command.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

namespace ABL {
class CommonInterFaceCheckC;
class CommonPortCheckC;
class DevicesModelC;
} // namespace ABL
namespace CCF::ITF {
class DeviceProxyC;
}

namespace ABL {
class DevicesModelC : public ConfigModelC {
public:
    enum DMC_DeviceMgntConfig {
        DMC_RealTime = 1,
        DMC_ExportJob = 3,
        DMC_Internet = 8,
        DMC_Antenna = 10,
        DMC_SerialOutput = 20,
        DMC_Instrument = 21
    };

    // The number printed on the instrument
    static long GetPortNameNumber(unsigned char port);

    static long GetPortShortNameTextToken(unsigned char port);

    // Null: the port's built-in use
    static StringC GetDeviceTypeAsString(const CCF::ITF::DeviceProxyC*, unsigned char port);
};

// "may this interface use this port?"; the station base layer decides
class CommonPortCheckC : public UTL::CommandI {
public:
    enum PortTypeT { PT_Serial = 0, PT_Wireless = 1, PT_Network = 2, PT_Unknown = 255 };
    void SetPort(unsigned char);
    void SetCommonConfigSetProxy(const CCF::ConfigSetPtrT&);
    void SetVisitorDevice(const UTL::RefPtrC<CCF::ITF::DeviceProxyC>&);
    void SetDeviceProxy(const UTL::RefPtrC<CCF::ITF::DeviceProxyC>&);
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> GetDeviceProxy() const;
    void SetInterfaceConfig(DevicesModelC::DMC_DeviceMgntConfig);
    void SetInterfaceConfigID(unsigned short);
    static PortTypeT GetPortType(unsigned char port);

    // 0 radio, 1 phone, 2 cable, 3 cannot serve
    virtual int CheckDevice(DevicesModelC::DMC_DeviceMgntConfig) = 0;

    virtual void SwitchOffPortInterfaces(const CCF::ITF::PortListC&) = 0;
    // Execute(): 0 refused, 1 port usable, 2 usable but its device cannot serve the interface
};
class CommonInterFaceCheckC : public UTL::CommandI {
public:
    void SetCommonConfigSetProxy(const CCF::ConfigSetPtrT&);
};
} // namespace ABL
