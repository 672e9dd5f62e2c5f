#pragma once

#include "Appframe/Settings/Config.h"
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
    void SetPort(unsigned char port) { m_ucPort = port; }
    void SetCommonConfigSetProxy(const CCF::ConfigSetPtrT& set) { m_oConfigSet = set; }
    void SetVisitorDevice(const UTL::RefPtrC<CCF::ITF::DeviceProxyC>& device) { m_oVisitorDevice = device; }
    void SetDeviceProxy(const UTL::RefPtrC<CCF::ITF::DeviceProxyC>& device) { m_oDevice = device; }
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> GetDeviceProxy() const { return m_oDevice; }
    void SetInterfaceConfig(DevicesModelC::DMC_DeviceMgntConfig kind) { m_eInterface = kind; }
    void SetInterfaceConfigID(unsigned short id) { m_unInterfaceId = id; }
    static PortTypeT GetPortType(unsigned char port);

    // 0 radio, 1 phone, 2 cable, 3 cannot serve
    virtual int CheckDevice(DevicesModelC::DMC_DeviceMgntConfig) = 0;

    virtual void SwitchOffPortInterfaces(const CCF::ITF::PortListC&) = 0;
    // Execute(): 0 refused, 1 port usable, 2 usable but its device cannot serve the interface

protected:
    unsigned char GetPort() const { return m_ucPort; }
    const CCF::ConfigSetPtrT& GetCommonConfigSetProxy() const { return m_oConfigSet; }
    const UTL::RefPtrC<CCF::ITF::DeviceProxyC>& GetVisitorDevice() const { return m_oVisitorDevice; }
    DevicesModelC::DMC_DeviceMgntConfig GetInterfaceConfig() const { return m_eInterface; }
    unsigned short GetInterfaceConfigID() const { return m_unInterfaceId; }

private:
    unsigned char m_ucPort = 0;
    CCF::ConfigSetPtrT m_oConfigSet;
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> m_oVisitorDevice;
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> m_oDevice;
    DevicesModelC::DMC_DeviceMgntConfig m_eInterface{};
    unsigned short m_unInterfaceId = 0;
};
class CommonInterFaceCheckC : public UTL::CommandI {
public:
    void SetCommonConfigSetProxy(const CCF::ConfigSetPtrT& set) { m_oConfigSet = set; }

protected:
    const CCF::ConfigSetPtrT& GetCommonConfigSetProxy() const { return m_oConfigSet; }

private:
    CCF::ConfigSetPtrT m_oConfigSet;
};
} // namespace ABL
