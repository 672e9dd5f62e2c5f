#pragma once

#include "Baselink/Device.h"

namespace NCF::ITF {
class DravelProxyC;
class MarnelProxyC;
class NimboDeviceProxyVisitorC;
class QuorixProxyC;
class QzfProxyC;
class SelvinProxyC;
class TorvadProxyC;
class Wavegrip15ProxyC;
class Wavegrip16ProxyC;
class Wavegrip17ProxyC;
class Wavegrip6271ProxyC;
class Wavegrip9ProxyC;
} // namespace NCF::ITF

namespace NCF {
namespace ITF {
using CCF::ITF::LyrenDeviceProxyC;
using CCF::ITF::ModemProxyC;
using CCF::ITF::RS232ProxyC;

// Class 109, type 2000
class QzfProxyC : public RS232ProxyC {
public:
    using RS232ProxyC::RS232ProxyC;
};

// 110, 2001
class QuorixProxyC : public RS232ProxyC {
public:
    using RS232ProxyC::RS232ProxyC;
};

// 111, 2002
class DravelProxyC : public ModemProxyC {
public:
    using ModemProxyC::ModemProxyC;
};

// 112, 2003
class Wavegrip6271ProxyC : public ModemProxyC {
public:
    using ModemProxyC::ModemProxyC;
};

// 115, 2006
class Wavegrip15ProxyC : public ModemProxyC {
public:
    using ModemProxyC::ModemProxyC;
};

// 116, 2007
class MarnelProxyC : public ModemProxyC {
public:
    using ModemProxyC::ModemProxyC;
};

// 117, 2008
class Wavegrip9ProxyC : public ModemProxyC {
public:
    using ModemProxyC::ModemProxyC;
};

// 118, 2009
class Wavegrip16ProxyC : public LyrenDeviceProxyC {
public:
    using LyrenDeviceProxyC::LyrenDeviceProxyC;
};

// 119, 2010
class SelvinProxyC : public LyrenDeviceProxyC {
public:
    using LyrenDeviceProxyC::LyrenDeviceProxyC;
};

// 124, 2015; visited as Wavegrip16
class Wavegrip17ProxyC : public Wavegrip16ProxyC {
public:
    using Wavegrip16ProxyC::Wavegrip16ProxyC;
};

// 125, 2016
class TorvadProxyC : public LyrenDeviceProxyC {
public:
    using LyrenDeviceProxyC::LyrenDeviceProxyC;
};

class NimboDeviceProxyVisitorC : public CCF::ITF::DeviceProxyVisitorC {
public:
    // → visitRS232
    virtual void visitQzf(QzfProxyC*);
    virtual void visitQuorix(QuorixProxyC*);
    virtual void visitSelvin(SelvinProxyC*);
    virtual void visitTorvad(TorvadProxyC*);
    virtual void visitWavegrip16(Wavegrip16ProxyC*);

    // → visitRadio
    virtual void visitDravel(DravelProxyC*);
    virtual void visitMarnel(MarnelProxyC*);
    virtual void visitWavegrip6271(Wavegrip6271ProxyC*);
    virtual void visitWavegrip15(Wavegrip15ProxyC*);
    virtual void visitWavegrip9(Wavegrip9ProxyC*);
};
} // namespace ITF
} // namespace NCF
