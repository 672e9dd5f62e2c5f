#pragma once

#include "Baselink/ReturnCode.h"
#include "Toolbox/RefCounter.h"

#include <filesystem>
#include <memory>
#include <string>

namespace BSS::TSK {
class MutexC;
}
namespace CCF::ITF {
class CommonInterfControllerC;
class DeviceProxyC;
class DeviceProxyCollectionC;
class DeviceProxyFactoryC;
class DeviceProxyVisitorC;
class LyrenDeviceProxyC;
class ModemProxyC;
class PhoneProxyC;
class RS232ProxyC;
class RadioProxyC;
struct DeviceHeaderT;
} // namespace CCF::ITF
namespace CDT::FIL {
class DeviceListC;
}
namespace CDV {
struct PortSettingsT;
}
namespace CDV::COM {
class DevControllerC;
class InBetweenPortC;
} // namespace CDV::COM

namespace CCF::ITF {
// A device that can be put on a port
class DeviceProxyC : public BSS::UTI::RefCounterC {
public:
    explicit DeviceProxyC(DeviceProxyCollectionC*);
    const std::wstring& getName() const;
    void setName(const std::wstring&);
    virtual unsigned short getDeviceProxyClass() const = 0;
    virtual unsigned short getDeviceType() const = 0;

    // Calls the visit of its own kind
    virtual void accept(DeviceProxyVisitorC*) = 0;

    virtual std::unique_ptr<CDV::COM::DevControllerC> createDeviceController(CDV::COM::InBetweenPortC*) const;
    virtual void notifyControllerCreated();
    CDV::PortSettingsT& getPortSettings();

    // On which port it is active
    bool isActive() const;
    unsigned char getPortNum() const;

    BSS::TSK::MutexC& getLock();
};

// How every library holds a device
using DevicePtrT = UTL::RefPtrC<DeviceProxyC>;

class RS232ProxyC : public DeviceProxyC {
public:
    using DeviceProxyC::DeviceProxyC;

    // The one that this proxy made; null while it is not active
    CDV::COM::DevControllerC* getController() const;

    // Asked of the controller; RC_NOT_AVAILABLE without one
    RetCodeT startSwitchToCommandMode();
    RetCodeT endSwitchToCommandMode();
    RetCodeT switchToDataMode();
};

// 0 = answered
class RadioProxyC : public RS232ProxyC {
public:
    using RS232ProxyC::RS232ProxyC;
    RetCodeT getTransceiverMode(unsigned char& ucMode);
};

using Sorren3ARxoTxoRadioProxyC = RadioProxyC;

// Base of the core's radio modems and radio handles
class ModemProxyC : public RadioProxyC {
public:
    using RadioProxyC::RadioProxyC;
};

class LyrenDeviceProxyC : public RS232ProxyC {
public:
    LyrenDeviceProxyC(DeviceProxyCollectionC*, unsigned short unDeviceType);
};
class PhoneProxyC : public DeviceProxyC {
public:
    using DeviceProxyC::DeviceProxyC;
    bool isGprsMode() const;
};

struct DeviceHeaderT {
    unsigned short unProxyClass;
    std::wstring strName;
};
class DeviceProxyFactoryC {
public:
    virtual ~DeviceProxyFactoryC();

    // RC_NOT_AVAILABLE for unknown classes
    virtual RetCodeT generateProxy(const DeviceHeaderT&, DevicePtrT&);

    virtual RetCodeT loadProxyData(const std::string& strData, DevicePtrT);

    // Null = all
    virtual RetCodeT addDefaultProxiesToList(const wchar_t* szName);

    virtual bool verifyDeviceType(unsigned short unProxyClass);

    // The one that uses this factory
    DeviceProxyCollectionC* getCollection() const;
};
} // namespace CCF::ITF

// The file "list.dev"
namespace CDT::FIL {
class DeviceListC {
public:
    ~DeviceListC();
    RetCodeT open(const std::filesystem::path&);
};
} // namespace CDT::FIL

namespace CCF::ITF {
// The devices of the instrument, kept in the connected list
class DeviceProxyCollectionC {
public:
    // Empty when there is none
    DevicePtrT findByName(const std::wstring&) const;

    RetCodeT addFactoryDevices(const wchar_t* szName = nullptr);
    RetCodeT insert(DevicePtrT);
    RetCodeT remove(DevicePtrT);
    void setProxyFactory(DeviceProxyFactoryC*);
    void connect(CDT::FIL::DeviceListC*);
    void disconnect(CDT::FIL::DeviceListC*);
    CommonInterfControllerC* getInterfController() const;
};

// One operation for each kind of device that the interface screens distinguish
class DeviceProxyVisitorC {
public:
    virtual ~DeviceProxyVisitorC();

    // Does nothing; every visit that is not overridden ends here
    virtual void visitDevice(DeviceProxyC*);

    // → visitDevice
    virtual void visitRS232(RS232ProxyC*);
    virtual void visitBluvane(RS232ProxyC*);

    // → visitDevice
    virtual void visitRx6271(DeviceProxyC*);
    virtual void visitExportJob(DeviceProxyC*);
    virtual void visitTessenRec5(DeviceProxyC*);
    virtual void visitGelmora(DeviceProxyC*);
    virtual void visitMirvaSD3(DeviceProxyC*);
    virtual void visitKorvelBrenvik(DeviceProxyC*);
    virtual void visitTorrin(DeviceProxyC*);
    virtual void visitOmbrel(DeviceProxyC*);

    // → visitDevice
    virtual void visitRadio(RadioProxyC*);

    // → visitRadio
    virtual void visitTolcrestRadio(RadioProxyC*);
    virtual void visitSorren3ARadio(RadioProxyC*);
    virtual void visitSorren2AxRadio(RadioProxyC*);
    virtual void visitSorren2AxeRadio(RadioProxyC*);
    virtual void visitTolcrestRFMRadio(RadioProxyC*);
    virtual void visitTalvor5Radio(RadioProxyC*);
    virtual void visitArvaleRadio(RadioProxyC*);
    virtual void visitArvaleRxoRadio(RadioProxyC*);
    virtual void visitFenix3RRadio(RadioProxyC*);
    virtual void visitFenix3XRadio(RadioProxyC*);

    // → visitRadio
    virtual void visitModem(ModemProxyC*);

    // → visitModem
    virtual void visitInternalModem(ModemProxyC*);
    virtual void visitKivra23(ModemProxyC*);

    // → visitDevice
    virtual void visitConnectDevice(DeviceProxyC*);

    // → visitConnectDevice
    virtual void visitCDDevice(DeviceProxyC*);
    virtual void visitZephRelay(DeviceProxyC*);
    virtual void visitNetPortDevice(DeviceProxyC*);

    // → visitConnectDevice
    virtual void visitPhone(PhoneProxyC*);

    // → visitPhone
    virtual void visitPhoneUS(PhoneProxyC*);
    virtual void visitPhoneCdma(PhoneProxyC*);
    virtual void visitPhoneUMTS(PhoneProxyC*);
};
} // namespace CCF::ITF
