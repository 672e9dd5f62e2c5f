#pragma once

#include "Baselink/Device.h"

// The devices that can be put on the instrument's ports, beside the platform's.
namespace NCF::ITF {
using CCF::ITF::DeviceProxyCollectionC;
using CCF::ITF::DeviceProxyVisitorC;
using CCF::ITF::LyrenDeviceProxyC;
using CCF::ITF::ModemProxyC;
using CCF::ITF::RS232ProxyC;
using DevControllerPtrT = std::unique_ptr<CDV::COM::DevControllerC>;

// A kind of device: its class in the device list and its type.
template <class Base, unsigned short unClass, unsigned short unType>
class DeviceKindC : public Base {
public:
    static constexpr unsigned short PROXY_CLASS = unClass;

    explicit DeviceKindC(DeviceProxyCollectionC* po) requires std::is_constructible_v<Base, DeviceProxyCollectionC*>
        : Base(po)
    {}
    explicit DeviceKindC(DeviceProxyCollectionC* po) : Base(po, unType) {}
    unsigned short getDeviceProxyClass() const override { return unClass; }
    unsigned short getDeviceType() const override { return unType; }
};

// A receiver of data records.
class QzfProxyC : public DeviceKindC<RS232ProxyC, 109, 2000> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
};

// A computer that sends remote commands.
class QuorixProxyC : public DeviceKindC<RS232ProxyC, 110, 2001> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
};

// Radio modems.
class DravelProxyC : public DeviceKindC<ModemProxyC, 111, 2002> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
    DevControllerPtrT createDeviceController(CDV::COM::InBetweenPortC*) const override;
};

class MarnelProxyC : public DeviceKindC<ModemProxyC, 116, 2007> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
    DevControllerPtrT createDeviceController(CDV::COM::InBetweenPortC*) const override;
};

// Radio handles.
class Wavegrip6271ProxyC : public DeviceKindC<ModemProxyC, 112, 2003> {
public:
    explicit Wavegrip6271ProxyC(DeviceProxyCollectionC*);
    void accept(DeviceProxyVisitorC*) override;
    DevControllerPtrT createDeviceController(CDV::COM::InBetweenPortC*) const override;
};

class Wavegrip15ProxyC : public DeviceKindC<ModemProxyC, 115, 2006> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
    DevControllerPtrT createDeviceController(CDV::COM::InBetweenPortC*) const override;
};

class Wavegrip9ProxyC : public DeviceKindC<ModemProxyC, 117, 2008> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
    DevControllerPtrT createDeviceController(CDV::COM::InBetweenPortC*) const override;
};

// Wireless modems.
class SelvinProxyC : public DeviceKindC<LyrenDeviceProxyC, 119, 2010> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
    DevControllerPtrT createDeviceController(CDV::COM::InBetweenPortC*) const override;
};

class TorvadProxyC : public DeviceKindC<LyrenDeviceProxyC, 125, 2016> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
    DevControllerPtrT createDeviceController(CDV::COM::InBetweenPortC*) const override;
};

// Wireless radio handles.
class Wavegrip16ProxyC : public DeviceKindC<LyrenDeviceProxyC, 118, 2009> {
public:
    using DeviceKindC::DeviceKindC;
    void accept(DeviceProxyVisitorC*) override;
};

// Visited as Wavegrip16.
class Wavegrip17ProxyC : public DeviceKindC<Wavegrip16ProxyC, 124, 2015> {
public:
    explicit Wavegrip17ProxyC(DeviceProxyCollectionC*);
};

// A visitor of another class gets visitRadio for Wavegrip6271, Wavegrip15 and Wavegrip9, and visitRS232 for the others.
class NimboDeviceProxyVisitorC : public DeviceProxyVisitorC {
public:
    // Null for a visitor of another class.
    static NimboDeviceProxyVisitorC* getNimboVisitor(DeviceProxyVisitorC*);

    virtual void visitQzf(QzfProxyC* po) { visitRS232(po); }
    virtual void visitQuorix(QuorixProxyC* po) { visitRS232(po); }
    virtual void visitSelvin(SelvinProxyC* po) { visitRS232(po); }
    virtual void visitTorvad(TorvadProxyC* po) { visitRS232(po); }
    virtual void visitWavegrip16(Wavegrip16ProxyC* po) { visitRS232(po); }
    virtual void visitDravel(DravelProxyC* po) { visitRadio(po); }
    virtual void visitMarnel(MarnelProxyC* po) { visitRadio(po); }
    virtual void visitWavegrip6271(Wavegrip6271ProxyC* po) { visitRadio(po); }
    virtual void visitWavegrip15(Wavegrip15ProxyC* po) { visitRadio(po); }
    virtual void visitWavegrip9(Wavegrip9ProxyC* po) { visitRadio(po); }
};

// Makes those devices that the edition of the instrument may have; RC_NOT_AVAILABLE for the others.
class NimboDeviceProxyFactoryC : public CCF::ITF::DeviceProxyFactoryC {
public:
    RetCodeT generateProxy(const CCF::ITF::DeviceHeaderT&, CCF::ITF::DevicePtrT&) override;
    RetCodeT addDefaultProxiesToList(const wchar_t* szName) override;
    bool verifyDeviceType(unsigned short unProxyClass) override;
};
} // namespace NCF::ITF
