#include "NimboCore/Ports/DeviceProxies.h"

#include "Baselink/Debug.h"
#include "Baselink/SensorTypeProperties.h"
#include "NimboCore/Ports/DeviceControllers.h"
#include "NimboCore/Settings/Instrument.h"

namespace NCF::ITF {
using CCF::ITF::DevicePtrT;

// --- Visits

namespace {
using Visitor = NimboDeviceProxyVisitorC;

template <class Proxy, class General>
void Accept(Proxy* poProxy, DeviceProxyVisitorC* poVisitor, void (Visitor::*pfnOwn)(Proxy*),
            void (DeviceProxyVisitorC::*pfnGeneral)(General*))
{
    if (Visitor* poOwn = Visitor::getNimboVisitor(poVisitor))
        (poOwn->*pfnOwn)(poProxy);
    else
        (poVisitor->*pfnGeneral)(poProxy);
}

void Trace(const char* szStep)
{
    BSS::DBG::DbgLogFileC("qx27").logPrintf("%s DeviceProxies \n", szStep);
}
} // namespace

Visitor* Visitor::getNimboVisitor(DeviceProxyVisitorC* poVisitor)
{
    return dynamic_cast<Visitor*>(poVisitor);
}

void QzfProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Accept(this, poVisitor, &Visitor::visitQzf, &DeviceProxyVisitorC::visitRS232);
}

void QuorixProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Accept(this, poVisitor, &Visitor::visitQuorix, &DeviceProxyVisitorC::visitRS232);
}

void DravelProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Accept(this, poVisitor, &Visitor::visitDravel, &DeviceProxyVisitorC::visitRS232);
}

void MarnelProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Accept(this, poVisitor, &Visitor::visitMarnel, &DeviceProxyVisitorC::visitRS232);
}

void Wavegrip6271ProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Trace("Wavegrip6271ProxyC:: accept");
    if (Visitor::getNimboVisitor(poVisitor))
        Trace("Wavegrip6271ProxyC:: accept calls visitWavegrip6271");
    Accept(this, poVisitor, &Visitor::visitWavegrip6271, &DeviceProxyVisitorC::visitRadio);
}

void Wavegrip15ProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Accept(this, poVisitor, &Visitor::visitWavegrip15, &DeviceProxyVisitorC::visitRadio);
}

void Wavegrip9ProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Accept(this, poVisitor, &Visitor::visitWavegrip9, &DeviceProxyVisitorC::visitRadio);
}

void SelvinProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Accept(this, poVisitor, &Visitor::visitSelvin, &DeviceProxyVisitorC::visitRS232);
}

void TorvadProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Trace("TorvadProxyC::accept");
    Accept(this, poVisitor, &Visitor::visitTorvad, &DeviceProxyVisitorC::visitRS232);
}

void Wavegrip16ProxyC::accept(DeviceProxyVisitorC* poVisitor)
{
    Trace("Wavegrip16ProxyC::accept");
    if (Visitor::getNimboVisitor(poVisitor))
        Trace("Wavegrip16ProxyC::calls visitWavegrip16");
    Accept(this, poVisitor, &Visitor::visitWavegrip16, &DeviceProxyVisitorC::visitRS232);
}

// --- Construction

Wavegrip6271ProxyC::Wavegrip6271ProxyC(DeviceProxyCollectionC* poCollection) : DeviceKindC(poCollection)
{
    Trace("Wavegrip6271ProxyC:: creating");
}

Wavegrip17ProxyC::Wavegrip17ProxyC(DeviceProxyCollectionC* poCollection) : DeviceKindC(poCollection)
{
    Trace("Wavegrip16ProxyC::created");
}

// --- Controllers

DevControllerPtrT DravelProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<NDV::COM::RadioDravelControllerC>(poPort);
}

DevControllerPtrT MarnelProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<NDV::COM::RadioMarnelControllerC>(poPort);
}

DevControllerPtrT Wavegrip6271ProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<NDV::COM::Wavegrip6271ControllerC>(poPort);
}

DevControllerPtrT Wavegrip15ProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<NDV::COM::Wavegrip15ControllerC>(poPort);
}

DevControllerPtrT Wavegrip9ProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<NDV::COM::Wavegrip6271ControllerC>(poPort);
}

DevControllerPtrT SelvinProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<CDV::COM::SelvinDeviceControllerC>(poPort);
}

DevControllerPtrT TorvadProxyC::createDeviceController(CDV::COM::InBetweenPortC* poPort) const
{
    return std::make_unique<CDV::COM::TorvadDeviceControllerC>(poPort);
}

// --- Factory

namespace {
// Empty when none of them has the class.
template <class... Proxies>
DevicePtrT MakeOneOf(unsigned short unClass, DeviceProxyCollectionC* poCollection)
{
    DevicePtrT poDevice;
    ((Proxies::PROXY_CLASS == unClass ? void(poDevice = UTL::MakeRef<Proxies>(poCollection)) : void()), ...);
    return poDevice;
}

struct DefaultDeviceT {
    CCF::ITF::DeviceHeaderT oHeader;
    std::vector<PropertyT> vecNotWith;
    CDV::PortSettingsT oSettings;
    bool bBridge = false;
    CCF::ITF::LyrenDataT oWireless{};
};

std::vector<DefaultDeviceT> GetDefaultDevices()
{
    const CDV::PortSettingsT oModem{}, oHandle{.bLocal = false};
    const CCF::ITF::LyrenDataT oWirelessModem{"Ravn_"}, oWirelessHandle{"WG_", 7978, 0, 2, 3, 0, 0, 6};
    return {{{QzfProxyC::PROXY_CLASS, L"RS232 QZF"}, {}, {.ulBaudRate = 9600, .ucDataBits = 7, .ucParity = 1}, true},
            {{QuorixProxyC::PROXY_CLASS, L"RS232 Quorix"}, {}, {.ulBaudRate = 19200}, true},
            {{DravelProxyC::PROXY_CLASS, L"Dravel"}, {PROP_REMOTE, PROP_ROAD_EDITION, PROP_NO_ACCESSORIES}, oModem},
            {{MarnelProxyC::PROXY_CLASS, L"Marnel"}, {PROP_REMOTE, PROP_ROAD_EDITION, PROP_NO_SEARCH_UNIT}, oModem},
            {{SelvinProxyC::PROXY_CLASS, L"Selvin"},
             {PROP_REMOTE, PROP_ROAD_EDITION, PROP_NO_APPLICATIONS},
             oModem,
             false,
             oWirelessModem},
            {{Wavegrip6271ProxyC::PROXY_CLASS, L"WG6271"}, {PROP_NO_ACCESSORIES, PROP_ROAD_EDITION}, oHandle},
            {{Wavegrip15ProxyC::PROXY_CLASS, L"WG15"}, {PROP_NO_GNSS}, oHandle},
            {{Wavegrip16ProxyC::PROXY_CLASS, L"WG16"}, {PROP_NO_GNSS}, oHandle, false, oWirelessHandle},
            {{Wavegrip17ProxyC::PROXY_CLASS, L"WG17"}, {PROP_NO_GNSS}, oHandle, false, oWirelessHandle},
            {{TorvadProxyC::PROXY_CLASS, L"Torvad"}, {PROP_NO_GNSS}, oModem, false, oWirelessModem}};
}
} // namespace

bool NimboDeviceProxyFactoryC::verifyDeviceType(unsigned short unProxyClass)
{
    switch (unProxyClass) {
    case DravelProxyC::PROXY_CLASS:
    case Wavegrip6271ProxyC::PROXY_CLASS:
    case Wavegrip16ProxyC::PROXY_CLASS:
        return !CCF::HasProperty(PROP_NO_APPLICATIONS);
    case QzfProxyC::PROXY_CLASS:
    case QuorixProxyC::PROXY_CLASS:
    case Wavegrip15ProxyC::PROXY_CLASS:
    case MarnelProxyC::PROXY_CLASS:
    case SelvinProxyC::PROXY_CLASS:
    case Wavegrip17ProxyC::PROXY_CLASS:
    case TorvadProxyC::PROXY_CLASS:
        return true;
    case Wavegrip9ProxyC::PROXY_CLASS: // no longer offered
        return false;
    default:
        return DeviceProxyFactoryC::verifyDeviceType(unProxyClass);
    }
}

RetCodeT NimboDeviceProxyFactoryC::generateProxy(const CCF::ITF::DeviceHeaderT& oHeader, DevicePtrT& poDevice)
{
    if (!verifyDeviceType(oHeader.unProxyClass))
        return CPI::RC_NOT_AVAILABLE;
    const DevicePtrT poOwn =
        MakeOneOf<QzfProxyC, QuorixProxyC, DravelProxyC, MarnelProxyC, Wavegrip6271ProxyC, Wavegrip15ProxyC,
                  Wavegrip16ProxyC, Wavegrip17ProxyC, SelvinProxyC, TorvadProxyC>(oHeader.unProxyClass,
                                                                                  getCollection());
    if (!poOwn)
        return DeviceProxyFactoryC::generateProxy(oHeader, poDevice);
    poOwn->setName(oHeader.strName);
    poDevice = poOwn;
    return RC_OK;
}

RetCodeT NimboDeviceProxyFactoryC::addDefaultProxiesToList(const wchar_t* szName)
{
    RetCodeT lCode = DeviceProxyFactoryC::addDefaultProxiesToList(szName);
    for (const DefaultDeviceT& o : GetDefaultDevices()) {
        DevicePtrT poDevice;
        if ((szName && o.oHeader.strName != szName) || std::ranges::any_of(o.vecNotWith, CCF::HasProperty) ||
            !getCollection() || generateProxy(o.oHeader, poDevice) != RC_OK)
            continue;
        poDevice->getPortSettings() = o.oSettings;
        poDevice->setBridgeDevice(o.bBridge);
        if (auto* poWireless = dynamic_cast<LyrenDeviceProxyC*>(poDevice.Get()))
            poWireless->getLyrenData() = o.oWireless;
        lCode = getCollection()->insert(poDevice);
    }
    return lCode;
}

} // namespace NCF::ITF
