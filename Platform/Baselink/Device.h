#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"
#include "Toolbox/Observer.h"
#include "Toolbox/RefCounter.h"

#include <atomic>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace CCF::ITF {
class CommonInterfControllerC;
class DeviceProxyCollectionC;
class DeviceProxyVisitorC;
} // namespace CCF::ITF
namespace CDT::FIL {
class DeviceListC;
}
namespace CDV::COM {
class DevControllerC;
class InBetweenPortC;
} // namespace CDV::COM

namespace CDV {
struct PortSettingsT {
    unsigned long ulBaudRate = 115200;
    unsigned char ucDataBits = 8;
    unsigned char ucParity = 0; // 1 even, 2 odd
    unsigned char ucStopBits = 1;
    bool bFlowControl = false;
    bool bLocal = true; // the modem lines are ignored
    bool operator==(const PortSettingsT&) const = default;
};

// How a device reaches its partner; each kind uses its share.
struct LinkSettingsT {
    unsigned long ulChannel = 1; // radio
    std::wstring strNumber;      // phone
    std::wstring strAddress;     // gateway and network port
    std::wstring strMask;
    unsigned long ulTcpPort = 0;
    bool operator==(const LinkSettingsT&) const = default;
};
} // namespace CDV

namespace CCF::ITF {
// A device that can be put on a port
class DeviceProxyC : public BSS::UTI::RefCounterC {
public:
    explicit DeviceProxyC(DeviceProxyCollectionC* poCollection) : m_poCollection(poCollection) {}
    const std::wstring& getName() const { return m_strName; }
    void setName(const std::wstring& strName) { m_strName = strName; }
    virtual unsigned short getDeviceProxyClass() const = 0;
    virtual unsigned short getDeviceType() const = 0;

    // Calls the visit of its own kind
    virtual void accept(DeviceProxyVisitorC*) = 0;

    // Null for a device that needs none.
    virtual std::unique_ptr<CDV::COM::DevControllerC> createDeviceController(CDV::COM::InBetweenPortC*) const;

    // After the port has taken the controller over.
    virtual void notifyControllerCreated() {}

    // A change is kept when the device is inserted into its collection again.
    CDV::PortSettingsT& getPortSettings() { return m_oPortSettings; }
    CDV::LinkSettingsT& getLinkSettings() { return m_oLinkSettings; }

    // A phone or gateway has reached its partner. The subject tells every change: (1 connected or 0, 0).
    bool isConnected() const { return m_bConnected; }
    void setConnected(bool);
    OBS::SubjectC* getStateEventSubject() { return &m_oStateSubject; }

    // A plain cable, which joins the port to whatever is at its other end.
    bool isBridgeDevice() const { return m_bBridge; }
    void setBridgeDevice(bool bBridge) { m_bBridge = bBridge; }

    // The device data as one line of the device list. RC_FAILED, and nothing changed, for a line that is none.
    virtual std::string saveData() const;
    virtual RetCodeT loadData(std::string_view);

    // On which port it is active; 255 = none.
    bool isActive() const { return m_ucPort != NO_PORT; }
    unsigned char getPortNum() const { return m_ucPort; }

    BSS::TSK::MutexC& getLock() { return m_oLock; }

protected:
    ~DeviceProxyC() override;
    DeviceProxyCollectionC* getCollection() const { return m_poCollection; }

private:
    friend class CommonInterfControllerC;
    static constexpr unsigned char NO_PORT = 255;

    DeviceProxyCollectionC* const m_poCollection;
    std::wstring m_strName;
    CDV::PortSettingsT m_oPortSettings;
    CDV::LinkSettingsT m_oLinkSettings;
    bool m_bBridge = false;
    std::atomic<bool> m_bConnected = false;
    OBS::SubjectC m_oStateSubject;
    std::atomic<unsigned char> m_ucPort = NO_PORT;
    BSS::TSK::MutexC m_oLock;
};

// How every library holds a device
using DevicePtrT = UTL::RefPtrC<DeviceProxyC>;

class RS232ProxyC : public DeviceProxyC {
public:
    using DeviceProxyC::DeviceProxyC;
    unsigned short getDeviceProxyClass() const override { return 1; }
    unsigned short getDeviceType() const override { return 1; }
    void accept(DeviceProxyVisitorC*) override;
    std::unique_ptr<CDV::COM::DevControllerC> createDeviceController(CDV::COM::InBetweenPortC*) const override;

    // The one that this proxy made; null while it is not active or its port is joined to nothing.
    CDV::COM::DevControllerC* getController() const;

    // Asked of the controller; RC_NOT_AVAILABLE without one
    virtual RetCodeT startSwitchToCommandMode();
    virtual RetCodeT endSwitchToCommandMode();
    virtual RetCodeT switchToDataMode();
};

// Stands for a module that a port's detection has found, and that passes the line on to a partner. It is in no list,
// and its line is open only while the port has an interface.
class BridgeProxyC : public RS232ProxyC {
public:
    explicit BridgeProxyC(DeviceProxyCollectionC*);
};

class RadioProxyC : public RS232ProxyC {
public:
    using RS232ProxyC::RS232ProxyC;
    void accept(DeviceProxyVisitorC*) override;

    // 0 = answered, which the simulated radio does as soon as it is driven.
    virtual RetCodeT getTransceiverMode(unsigned char& ucMode);
};

using Sorren3ARxoTxoRadioProxyC = RadioProxyC;

// Base of the core's radio modems and radio handles
class ModemProxyC : public RadioProxyC {
public:
    using RadioProxyC::RadioProxyC;
    void accept(DeviceProxyVisitorC*) override;
};

// How a wireless device shows itself to others.
struct LyrenDataT {
    std::string strNamePrefix;
    unsigned long ulDeviceClass = 0, ulMultidrop = 0, ulConnectability = 0, ulDiscoverability = 0, ulServerProfile = 0,
                  ulRemotePeers = 0, ulFeatureMask = 0;
    bool operator==(const LyrenDataT&) const = default;
};

// A wireless device.
class LyrenDeviceProxyC : public RS232ProxyC {
public:
    LyrenDeviceProxyC(DeviceProxyCollectionC* poCollection, unsigned short unDeviceType)
        : RS232ProxyC(poCollection), m_unDeviceType(unDeviceType)
    {}
    unsigned short getDeviceType() const override { return m_unDeviceType; }
    std::unique_ptr<CDV::COM::DevControllerC> createDeviceController(CDV::COM::InBetweenPortC*) const override;

    LyrenDataT& getLyrenData() { return m_oData; }

    // Takes the data over, into the device list too.
    RetCodeT keepLyrenData(const LyrenDataT&);
    std::string saveData() const override;
    RetCodeT loadData(std::string_view) override;

    // The port's detection has found the device.
    bool isAttached() const { return m_bAttached; }
    void setAttached(bool bAttached) { m_bAttached = bAttached; }

private:
    const unsigned short m_unDeviceType;
    LyrenDataT m_oData;
    std::atomic<bool> m_bAttached = false;
};

class PhoneProxyC : public DeviceProxyC {
public:
    using DeviceProxyC::DeviceProxyC;
    unsigned short getDeviceProxyClass() const override { return 12; }
    unsigned short getDeviceType() const override { return 12; }
    void accept(DeviceProxyVisitorC*) override;
    std::unique_ptr<CDV::COM::DevControllerC> createDeviceController(CDV::COM::InBetweenPortC*) const override;

    // The built-in phone can do neither.
    virtual bool isGprsMode() const { return false; }
    virtual bool hasBluetooth() const { return false; }
};

// Stands for a network port, which has no device of its own.
class NetPortProxyC : public DeviceProxyC {
public:
    static constexpr unsigned short PROXY_CLASS = 24;

    using DeviceProxyC::DeviceProxyC;
    unsigned short getDeviceProxyClass() const override { return PROXY_CLASS; }
    unsigned short getDeviceType() const override { return PROXY_CLASS; }
    void accept(DeviceProxyVisitorC*) override;
};

struct DeviceHeaderT {
    unsigned short unProxyClass;
    std::wstring strName;
};

// Makes the devices of a collection: "RS232" and "GSM".
class DeviceProxyFactoryC {
public:
    virtual ~DeviceProxyFactoryC();

    // RC_NOT_AVAILABLE for unknown classes
    virtual RetCodeT generateProxy(const DeviceHeaderT&, DevicePtrT&);

    // The device data as the device list keeps them.
    virtual RetCodeT loadProxyData(const std::string& strData, DevicePtrT);
    virtual std::string saveProxyData(const DevicePtrT&);

    // Inserts the built-in devices into the collection; null = all. RC_NOT_AVAILABLE when there is none of the name.
    virtual RetCodeT addDefaultProxiesToList(const wchar_t* szName);

    virtual bool verifyDeviceType(unsigned short unProxyClass);

    // The one that uses this factory
    DeviceProxyCollectionC* getCollection() const { return m_poCollection; }

private:
    friend class DeviceProxyCollectionC;
    DeviceProxyCollectionC* m_poCollection = nullptr;
};
} // namespace CCF::ITF

namespace CDT::FIL {
// The file "list.dev": an INI-style text. Section "list" tells its version and the number of devices, each of which has
// a section of its number.
class DeviceListC {
public:
    struct EntryT {
        CCF::ITF::DeviceHeaderT oHeader;
        std::string strData;
        CDV::LinkSettingsT oLink{};
    };

    ~DeviceListC();

    // Also for a file that does not exist yet; RC_FAILED when its folder does not either.
    RetCodeT open(const std::filesystem::path&);

    // There was no file, or not all of it could be read: the built-in devices are due.
    bool isNew() const { return m_bNew; }

    // Keeps the file aside and tells the user; the entries stay.
    void setDamaged();
    const std::vector<EntryT>& getEntries() const { return m_vecEntries; }
    RetCodeT save(std::vector<EntryT>);

private:
    std::filesystem::path m_oPath;
    bool m_bNew = true;
    std::vector<EntryT> m_vecEntries;
};
} // namespace CDT::FIL

namespace CCF::ITF {
// The devices of the instrument, kept in the connected list
class DeviceProxyCollectionC {
public:
    explicit DeviceProxyCollectionC(CommonInterfControllerC* po = nullptr) : m_poInterfController(po) {}
    ~DeviceProxyCollectionC();
    DeviceProxyCollectionC(const DeviceProxyCollectionC&) = delete;
    DeviceProxyCollectionC& operator=(const DeviceProxyCollectionC&) = delete;

    // Empty when there is none.
    DevicePtrT findByName(const std::wstring&) const;
    std::vector<DevicePtrT> getDevices() const;

    // Of network port 1 to 3; a new one until it has been inserted. Empty for another number.
    DevicePtrT getNetPortDevice(unsigned char ucNumber);

    // Null = all.
    RetCodeT addFactoryDevices(const wchar_t* szName = nullptr);

    // Replaces the device of the same name.
    RetCodeT insert(DevicePtrT);

    // RC_NOT_AVAILABLE when it is not there, RC_FAILED while it is active on a port.
    RetCodeT remove(DevicePtrT);

    // Null = the platform's own. Before a list is connected.
    void setProxyFactory(DeviceProxyFactoryC*);

    // Takes the devices of the list over; a new or damaged list gets the built-in ones that it lacks.
    void connect(CDT::FIL::DeviceListC*);
    void disconnect(CDT::FIL::DeviceListC*);
    bool isConnected() const { return m_poList != nullptr; }
    CommonInterfControllerC* getInterfController() const { return m_poInterfController; }

private:
    void Load();
    RetCodeT Save() const;

    CommonInterfControllerC* const m_poInterfController;
    mutable BSS::TSK::MutexC m_oMutex;
    std::vector<DevicePtrT> m_vecDevices;
    std::unique_ptr<DeviceProxyFactoryC> m_poOwnFactory;
    DeviceProxyFactoryC* m_poFactory = nullptr;
    CDT::FIL::DeviceListC* m_poList = nullptr;
    bool m_bLoading = false;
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
